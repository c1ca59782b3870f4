// What maintenance records are, and in which state. The database holds the ordinal numbers.
#pragma once
#include <QString>
#include <cstdint>

enum TMakineBakimRefTip : uint8_t {  // what a maintenance row belongs to, or was made from
    mbrtNone,
    mbrtSablon,       // a template
    mbrtPlan,         // a plan
    mbrtBakimKayit,   // the record of an order that follows a template
    mbrtUretimAkis,   // a production flow
    mbrtSozlesme,     // a contract
    mbrtBakimEmir,    // an order
    mbrtBakimTalep,   // a failure request
    mbrtOtonomBakim,  // autonomous maintenance
};
enum TMakTip : uint8_t { mtMakine, mtKaynak };  // a machine (MRPMAKINE) or a resource (URETKAYNAK)
enum TBakimEmriDurumu : uint8_t { bedrmKapandi, bedrmIlkEmir, bedrmDevamEdiyor };
enum TBakimEmriKategorisi : uint8_t { bekDuzelticiOnleyici, bekAriza, bekOnleyici, bekIyilestirme };
enum TBakimEmriIslemDurumu : uint8_t { idAcik, idKapali };
enum TBakimEmriIslemStoguHareketTipi : uint8_t { shtBilgi, shtHizmetKaydi, shtUretimSarf, shtStokCikisi };

// From the database. A number that is none of them reads as the usual kind.
TMakineBakimRefTip RefTipOf(int code);
TMakTip MakTipOf(int code);
TBakimEmriDurumu BakimEmriDurumuOf(int code);
TBakimEmriKategorisi BakimEmriKategorisiOf(int code);
TBakimEmriIslemDurumu IslemDurumuOf(int code);
TBakimEmriIslemStoguHareketTipi HareketTipiOf(int code);

// As the user reads them.
QString BakimEmriDurumuMetni(TBakimEmriDurumu state);
QString BakimEmriKategorisiMetni(TBakimEmriKategorisi category);
QString IslemDurumuMetni(TBakimEmriIslemDurumu state);
QString HareketTipiMetni(TBakimEmriIslemStoguHareketTipi kind);
const char* MakineTablosu(TMakTip kind);  // the view of machines, or that of resources

// Programs of the maintenance module: rights, locks and approvals go by them.
constexpr int MakBkmModulu = 43, BakimEmriProgrami = 4;
