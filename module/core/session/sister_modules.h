// Sessions of the suite's personnel and fixed-asset modules, as far as shared code works for them.
#pragma once
#include "module/core/session/session.h"
#include "platform/base/value_types.h"
#include <QDateTime>

class TPG_VClass {  // personnel: works for a site instead of a branch
public:
    TPG_VClass(const QString& site, int unit) : IsYeri(site.left(8)), Isletme_Kodu(unit) {}
    const QString IsYeri;
    const int Isletme_Kodu;
    bool MerkezMi = false;  // the site is the head office
    bool ParamLoaded = false;
    bool SesliUyari = false, Yedek5 = false;  // warnings sound; a spare switch
    QString SmtpPassword;
    TNDSVal NDSVal;
    void InitNDSVals(int year, bool wholeYear);  // before 2005 amounts had no decimals
    // of the site; a missing row changes nothing
    void ParamDoldur(TSessionState& state, TKorvanBaseDbConnection& connection);
};

struct TIslemHesKodu {
    QString IslemTipi, Kaynak, Hedef;
};                  // "?" is any character of the account
class TDG_VClass {  // fixed assets
public:
    explicit TDG_VClass(const QString& company) : Sirket_Kodu(company) {}
    const QString Sirket_Kodu;
    static constexpr uint8_t NotLoaded = 254;
    uint8_t Firma_Dov_Tipi = 0, Doviz_Cevrim = NotLoaded;  // the company's currency; how it is converted
    int SonDegerYil = 0, SonDegerAy = 0;                   // of the last revaluation
    int cari_yil = 0, MaliBasAy = 0, DonemSayisi = 0;
    QChar Entegre = 'H', AylikAmortisman = 'H';  // posted to the ledger; depreciated monthly
    bool EskiKistalyum = false, MikMuhaAktarilsin = false;
    QDateTime EnfMuhDevTar;  // inflation accounting: the day of the transfer, and its currency
    uint8_t EnfMuhDovTipi = 0;
    bool ParamLoaded() const { return Doviz_Cevrim != NotLoaded; }
    std::vector<TIslemHesKodu> IslemHesKodlari;  // accounts that change with the operation type, of the ledger company
    void FillIslemHesKodlari(const db::Login& ledger, int branch);
};
