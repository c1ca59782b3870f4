// Whether a document has the shape that UBL-TR asks for. Sums and code lists are not looked at.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include <QStringList>

// What is missing, stands too often or has a value of the wrong kind, a sentence each, with the element's path:
// "Invoice/InvoiceLine[2]/Item/Name". Needs no file.
QStringList UblFindings(const UblNode& document);

// The findings of the authority's schemas, where a user has put them into the folder XSD beside the program (the
// folders maindoc and common of their package). None without that folder; a file missing in it raises EKorvanWarning.
QStringList SchemaFindings(UblKind, const QByteArray& xml);
QStringList SchemaFindings(UblKind, const QByteArray& xml, const QString& folder);

// The document's XML, after both checks. Raises EKorvanWarning with the findings.
QByteArray ValidatedXml(const UblNode& document);
