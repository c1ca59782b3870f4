// The style sheet that travels inside a document, as an additional document reference.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"

// Call it when the document has its ID, its date and its other references. A file is read and encoded once, and again
// when it has changed. Raises EKorvanWarning when it cannot be read, or is no
// style sheet.
void EmbedStyleSheet(UblNode document, const QString& file);

bool IsStyleSheetReference(const UblNode& additionalDocumentReference);
QByteArray EmbeddedStyleSheet(const UblNode& document);  // empty when it has none
