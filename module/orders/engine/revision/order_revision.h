// A revision replaces an order or an offer by one with a new number. The lines keep their numbers and are closed in the
// old document; deliveries, dispatches and what they took of an offer or a request go with them.
#pragma once
#include "module/invoice/document/header_record.h"
class TGnlFat;

struct TOrderRevision {
    TGnlFatNo number;
    QDateTime firstLoading{};  // lines that are loaded earlier stay behind; invalid: none does
    bool closedLines = false;  // go too, and stay closed
};
// True: the object stands for the new document. False: nothing was written, and its error list says why.
bool ReviseOrder(TGnlFat& document, const TOrderRevision& revision);

struct TRevisedLine {
    QString FisNo;
    QDateTime Tarih;
    QString StokKodu, StokAdi;
    double Miktar = 0;
};
// The line of this number in the orders that this one replaced, the latest first.
std::vector<std::unique_ptr<TRevisedLine>> EarlierRevisionsOf(const TUstBilgiler& order, int line);
