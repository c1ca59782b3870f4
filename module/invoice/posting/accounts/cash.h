// The cash of documents that are paid at once.
#pragma once
#include <QDateTime>
#include <vector>
class TGnlFat;

// What the document has in the cash is answered by opposite rows, and both are no longer valid.
struct TCashTakenBack {  // out of a register, on the day of the document
    QString code;
    QDateTime day;
};
std::vector<TCashTakenBack> TakeBackCash(const TGnlFat& document);
// Once all is written: somebody may have spent the money meanwhile, and some registers refuse to fall below a limit.
void NeedCashTakenBack(const TGnlFat& document, const std::vector<TCashTakenBack>& taken);
