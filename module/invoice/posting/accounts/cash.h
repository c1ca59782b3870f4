// The cash of documents that are paid at once.
#pragma once
#include <QString>
class TGnlFat;

// What the document has in the cash is answered by opposite rows, and both are no longer valid.
void TakeBackCash(const TGnlFat& document);
