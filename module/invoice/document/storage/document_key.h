// Kind, number and customer are the key of a document. Many tables hold it.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"

// Inside a transaction: all rows that belong to the document "from", and all references to it, get the key of "to". The
// kind stays. Its header row takes over official number, delivery customer and contract of "to" as well. Postings keep
// the old key: the next save of the document replaces them.
void MoveDocumentKey(TGnlFat& document, const TUstBilgiler& from, const TUstBilgiler& to);
