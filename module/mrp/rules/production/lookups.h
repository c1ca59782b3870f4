// Questions about recipes and work orders, each one read of the database.
#pragma once
#include <QString>

struct TAlternatifSorgusu {
    QString MamulKodu, MamYapKod, BilesenKodu, BilYapKod, OpNo;  // a component of a product, in this operation
    int Oncelik = 0;                                             // above 0: only alternatives with this priority
    bool OncelikliOlanlar = true;  // those that have a priority; else those that have a share
};
// Statement for the materials that may take the place of a component, the first choice first. Column A tells for what a
// row is defined: a the product and the operation, b the product, c the operation, d everything.
QString AlternatifMalzemeSQL(const TAlternatifSorgusu& Sorgu);
bool HasAlternatifRecete(const QString& MamulKodu, const QString& MamYapKod);

struct TRecUstIE {  // the place of a work order below another one
    QString UstIsEmri;
    int Sira = 0;
};
TRecUstIE GetUstIsEmriBilgisi(const QString& IsEmriNo);  // empty: there is no such work order
// "HataGoster" tells the user what was not found
QString GetAltIsEmriNo(const TRecUstIE& Yer, bool HataGoster);

struct TKalemKontrolu {
    QString StokKodu{}, YapKod{};  // none: any
    bool HataGoster = false;
    bool KapaliKontrol = false;  // a closed work order is none, unless production may go on with it
};
// Does the work order make this stock? A phantom that its product consumes belongs to it.
bool IsEmriGecerliMi(const QString& IsEmriNo, const TKalemKontrolu& Kontrol = {});
bool SiparisKalemGecerliMi(const QString& SipNo, int SipKont, const TKalemKontrolu& Kontrol = {});  // key 0: any line
