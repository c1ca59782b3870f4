// Who puts the lot of a receipt right, or deletes it, leaves what was sold of it under a lot that never came. He is
// told which documents have it.
#pragma once
#include "module/stock/serials/serial_records.h"
#include <map>
#include <QHash>
#include <QString>
class TGnlFat;
class TKorBatchInsertUpdate;

class TLotChange {
public:
    TLotChange(TGnlFat& document, TKorBatchInsertUpdate& asked);  // before it is written, to be asked with others
    void Tell(bool typed) const;  // after that: in a box, if a user did it, else as a note
private:
    TGnlFat& document;
    QString lots;  // that it has brought: a condition
    QHash<QString, double> before;
};

// An invoice may have brought the lots of goods that came with a waybill. What it no longer bills of them waits on that
// waybill again, with its lots.
class TLeftLots {
public:
    TLeftLots(const TGnlFat& invoice, TKorBatchInsertUpdate& asked);  // before its save
    void GiveBack();                                                  // after it, when the waybills have their goods
private:
    std::map<QString, TSeriListesi> Lots() const;  // by goods, on lines of its own
    const TGnlFat& invoice;
    QStringList waybills;
    std::map<QString, TSeriListesi> left;
};
