// What the register of reduced VAT is told of a voucher: once for each document in it.
#pragma once
#include "module/edoc/engine/booking/proposal.h"
#include "module/invoice/document/links/linked_records.h"

struct TIndKDVDekont {
    TIndKDVKayit Kayit;
    int SIRA_NO = 0;  // the first line that it hears of
    QString FISNO;
    QChar Tur = 'M';  // S: stocks are among the lines
};
// Lines of one document follow each other. They are stored already.
std::vector<TIndKDVDekont> IndKDVDekontKayitlari(const std::vector<TFaturaDekoTraItem>& lines);

void IndKdvDekontKaydi(const std::vector<TFaturaDekoTraItem>& lines);  // nothing where there is no such register
