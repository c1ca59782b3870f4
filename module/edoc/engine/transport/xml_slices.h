// Pieces of an XML text as they were written. A parser gives the meaning, but not the bytes that a signature covers.
#pragma once
#include <QByteArray>
#include <string_view>
#include <vector>

// The children of the elements at this path below the root; names are without prefixes. The text must be well-formed,
// in UTF-8 and without a DTD. A child that relies on its ancestors' namespaces gets their declarations, so that it can
// stand alone; any other is left as it is.
std::vector<QByteArray> XmlSlices(const QByteArray& xml, const std::vector<std::string_view>& path);

QByteArrayView WithoutXmlDeclaration(const QByteArray& xml);
