// A voucher line on its way to what it writes outside the voucher tables: a customer, bank or stock movement, and the
// ledger lines of its account and its taxes. All of it runs in the caller's transaction. A refusal is an
// EKorvanWarning; after any failure UyariNo holds the text for the user and the provider holds no line.
#pragma once
#include "module/banking/rules/vouchers/voucher_line.h"
#include "module/invoice/posting/ledger/provider.h"
#include "module/stock/serials/serial_records.h"
#include "platform/base/dataset.h"
#include <span>
class CachedRows;

struct TVoucherProject {  // a project's part of a line
    struct TAmounts {
        double Plain = 0, Taxed = 0;  // for a line without a VAT rate, and for one that has it
        double Vat = 0;
    };
    QString ProjeKodu{}, RefKodu{};
    TAmounts Local{}, Foreign{};
};

struct TVoucherDueDate {
    int Days = 0;  // after the value date
    double Percent = 0, Amount = 0;
};

class TGenelDekont {
public:
    TDekotraItem DekoTra;
    std::shared_ptr<const CachedRows> DekontPrm, MuhaPrm;  // the rows of DEKOPRM and MUHAPRM
    QString enrefkey, eski_Enref;                          // the line's posting key, and that before a change
    TDataSetState islem = dsInsert;
    bool YeniKayitTipi = true;  // the ledger has nothing of it yet

    double stopaj_deger = 0, ssdf_deger = 0;  // withheld income tax, and the fund that goes with it
    QString stopaj_heskod, ssdf_heskod;
    int ydtip = 0;  // currency and rate for a line that has none
    double ydkur = 0;
    std::vector<TVoucherProject> prkalemleri;  // of a new line; the first is the line itself
    std::vector<TVoucherDueDate> VadelerList;  // a movement for each
    TSeriListesi StokSeriList;
    int Depo_Kodu = 0;
    bool ReferansVar = false;  // the ledger gets the line's reference code
    bool SipIadeMi = false;    // of the order that a customer line names: it is a return, and its kind
    int SipTipi = 0;
    QString IslemTipi;
    QChar OnayTip;
    int OnayNum = 0;
    bool MT940DosyaAcikKullanilsin = false;  // descriptions are MuhAcik, the words of the bank's statement
    QString MuhAcik, BnkYedek15;

    QString UyariNo;
    QList<int> IncKeynoList;  // gets the keys of the customer movements

    // With tekfis the ledger lines wait in the caller's provider, and nothing is removed. Without it the line takes the
    // place of what its earlier key had written, and is posted by itself.
    void Cari_Entegre_Kaydet(bool tekfis, TBaseARProvider* ARPTekFis, bool CariBankaSadeceMuhasebeKaydet = false);

    void CariHarSil(const QString& EntKey) const;  // these two take the movements whose keys begin so
    void BankaHarSil(const QString& EntKey) const;
    void StokHarSil(const QString& EntKey) const;
    int StokHarIncKeyNoBul() const;  // 0: the line has no stock movement
};

// As Cari_Entegre_Kaydet with tekfis for each line, with a few statements for all of them.
void SaveVoucherLines(std::span<TGenelDekont> lines, TBaseARProvider& ledger, bool ledgerOnly = false);

bool DekontTevkifatVar();  // vouchers withhold VAT
bool DekontTevkifatUygulanir(const CachedRows& DekontPrm, double withheld);
