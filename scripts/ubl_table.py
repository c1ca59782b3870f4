#!/usr/bin/env python3
"""ubl_table.py FOLDER > module/edoc/rules/model/ubl_table.inc

Writes the table of UBL elements from the OASIS UBL 2.1 schemas; FOLDER is their xsdrt."""
import re
import sys
import textwrap
from pathlib import Path
from xml.etree import ElementTree

XSD = '{http://www.w3.org/2001/XMLSchema}'
DOCUMENTS = ['Invoice', 'CreditNote', 'DespatchAdvice', 'ReceiptAdvice', 'ApplicationResponse']
OCCURRENCE = {('1', '1'): '', ('0', '1'): '?', ('0', 'unbounded'): '*', ('1', 'unbounded'): '+'}
VALUES = {'Amount': 'amount', 'BinaryObject': 'binary', 'Date': 'date', 'Indicator': 'flag', 'Measure': 'measure',
          'Numeric': 'number', 'Percent': 'number', 'Quantity': 'quantity', 'Rate': 'rate', 'Time': 'time'}
folder = Path(sys.argv[1])


def schema(name):
    return ElementTree.parse(folder / f'{name}-2.1.xsd').getroot()


def plain(name):
    return name.split(':')[-1].removesuffix('Type')


contents, children = {}, {}
basic = schema('common/UBL-CommonBasicComponents')
bases = {kind.get('name'): plain(kind[0][0].get('base')) for kind in basic.findall(XSD + 'complexType')}
for element in basic.findall(XSD + 'element'):
    contents['cbc:' + element.get('name')] = VALUES.get(bases[element.get('type')], 'text')
for root in [schema('common/UBL-CommonAggregateComponents')] + [schema('maindoc/UBL-' + name) for name in DOCUMENTS]:
    for element in root.findall(XSD + 'element'):
        contents['cac:' + element.get('name')] = plain(element.get('type'))
    for kind in root.findall(XSD + 'complexType'):
        children[plain(kind.get('name'))] = [e for e in kind.iter(XSD + 'element') if e.get('ref') != 'ext:UBLExtensions']

source = (folder / 'maindoc/UBL-Invoice-2.1.xsd').read_text()
notice = re.search(r'Copyright Notice ===== -->\s*<!--(.*?)-->', source, re.S).group(1)
print('// Written by scripts/ubl_table.py; do not edit. Derived from the schemas of')
print('// OASIS Universal Business Language (UBL) 2.1 OS, 04 November 2013.')
print('// Copyright (c) OASIS Open 2013. All Rights Reserved.')
for paragraph in re.split(r'\n\s*\n', notice.strip()):
    print('//\n' + textwrap.fill(' '.join(paragraph.split()), 120, initial_indent='// ', subsequent_indent='// '))
print('''//
// A type and its children in their order. A child is name:content, with ? for at most once, * for any number and + for
// at least once. The content is a type, or in small letters the kind of a value.''')
reached = list(DOCUMENTS)
for name in reached:
    words = []
    for child in children[name]:
        content = contents[child.get('ref')]
        words.append(f"{child.get('ref')[4:]}:{content}{OCCURRENCE[child.get('minOccurs'), child.get('maxOccurs')]}")
        if content in children and content not in reached:
            reached.append(content)
    lines = textwrap.wrap(' '.join(words), 110)
    print(f'{{"{name}",\n' + '\n'.join(f'    "{line} "' for line in lines) + '},')
