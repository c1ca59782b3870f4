// What the register of reduced VAT is told of an invoice: a purchase once, a sale once for each rate below 18 %.
#pragma once
#include "module/invoice/document/document.h"
#include "platform/system/suite_libraries.h"

struct TIndKDVKayit {
    QDateTime Tarih;
    QString Seri, No, CariIsim, KimlikNo, VergiDairesi, Donem;  // period: "202403"
    double EkDeger = 0, KkegMatrah = 0;
    bool Satis = false;
    double KdvOrani = 0;  // of a sale, with the goods at that rate
    QString Mallar, Miktarlar;
};
std::vector<TIndKDVKayit> IndKDVKayitlari(const TGnlFat& Fat);

// The company's parameters want records of such documents: vouchers or invoices, of sales or purchases. What is
// registered for export matters among sales invoices alone.
bool IndKDVParametreVarMi(bool Dekont, bool Satis, bool IhrKayitli = false);

// The dialogs of the register are a library of the suite. Null: it is missing, and the user was told.
void IndKDVYokUyarisi();
template <class Signature> Signature* IndKDVGirisi(const char* name)
{
    Signature* const enter = GetModuleDLLProc<Signature>("IndKDV", name);
    if (!enter)
        IndKDVYokUyarisi();
    return enter;
}
