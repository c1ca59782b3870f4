// The orders, waybills and invoices that the stock movements of a document tie together.
#pragma once
#include "module/invoice/document/header_record.h"
struct TGnlKalem;

struct TBaglantiDetay {
    QString SiparisNo, IrsaliyeNo, FaturaNo;
    QDateTime Tarih;
    double Miktar = 0;
};
bool HasLinkDetails(TAltFat kind);
// Of a line a row for each movement; without one a row for each document, and no quantities.
std::vector<std::unique_ptr<TBaglantiDetay>> ReadLinkDetails(const TUstBilgiler& document, const TGnlKalem* line);
