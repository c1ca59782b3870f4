// Sessions of the suite's personnel and fixed-asset modules, as far as shared code works for them.
#pragma once
#include "module/core/session/session.h"
#include "platform/base/value_types.h"

class TPG_VClass {  // personnel: works for a site instead of a branch
public:
    TPG_VClass(const QString& site, int unit) : IsYeri(site.left(8)), Isletme_Kodu(unit) {}
    const QString IsYeri;
    const int Isletme_Kodu;
    bool MerkezMi = false;  // the site is the head office
    bool ParamLoaded = false;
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
    std::vector<TIslemHesKodu> IslemHesKodlari;  // accounts that change with the operation type, of the ledger company
    void FillIslemHesKodlari(const db::Login& ledger, int branch);
};
