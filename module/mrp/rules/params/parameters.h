// How a company plans, from the one row of MRP2PARAM and two switches of URMPAR.
#pragma once
#include "module/mrp/rules/params/periods.h"

// The order follows the letters in PlanlamaYontemiCodes, 'S' then 'K'; the conversion compares a
// letter's position there with these values.
enum TPlanlamaYontemi : uint8_t { pySiparisBazinda, pySiparisBazindaDegil };  // for each customer order, or for all
// Chosen by letter: 'C' is the schedule, 'K' the capacity tables, anything else the recipe.
enum TKapasitePlanVerisi : uint8_t { kpvRecete, kpvCizelge, kpvKapasite };  // recipe, machine schedule, capacity tables
// Chosen by a flag of its own, where '1' means by department and everything else by work centre.
enum TIUPGanttMachineViewType : uint8_t { igmvtWorkCenter, igmvtDepartment };
// what a schedule sums up: stocks, or what their cards have in common
enum TKumuleTipType : uint8_t { ktStokKodu, ktGrupKodu, ktKod1, ktKod2, ktKod3, ktKod4, ktKod5, ktUrunGrubu };
// the field of a line in which an order to a supplier keeps its revision
enum TRevTutSaha : uint8_t {
    // The values are indexes into RevTutSahaFieldNames, so both lists change together. This one
    // has the empty name, as there is no field to read or write.
    rtsHicbiri,
    // Names and fields are shifted here: rtsEkAlan1 stands for EKALAN and rtsEkAlan2 for EKALAN1.
    rtsEkAlan1,
    rtsEkAlan2,
    // From here on the value is the number of the description plus 2: 3 is ACIKLAMA1 and 12 is
    // ACIKLAMA10.
    rtsSatirAciklama1,
    rtsSatirAciklama2,
    rtsSatirAciklama3,
    rtsSatirAciklama4,
    rtsSatirAciklama5,
    rtsSatirAciklama6,
    rtsSatirAciklama7,
    rtsSatirAciklama8,
    rtsSatirAciklama9,
    rtsSatirAciklama10
};

// The position of a letter is its TPlanlamaYontemi: 'S' at 0, 'K' at 1.
inline constexpr std::string_view PlanlamaYontemiCodes = "SK";
// Indexed by TKumuleTipType, so ktKod1 with value 2 gives KOD_1. The setting holds that number
// itself, so putting a new value in the middle would change what stored settings mean.
inline constexpr const char* KumuleTipFieldNames[] = {
    "STOK_KODU", "GRUP_KODU", "KOD_1", "KOD_2", "KOD_3", "KOD_4", "KOD_5", "URUN_GRUBU"};
// Indexed by TRevTutSaha; callers have to treat the empty first name as no field.
inline constexpr const char* RevTutSahaFieldNames[] = {"", "EKALAN", "EKALAN1", "ACIKLAMA1", "ACIKLAMA2", "ACIKLAMA3",
    "ACIKLAMA4", "ACIKLAMA5", "ACIKLAMA6", "ACIKLAMA7", "ACIKLAMA8", "ACIKLAMA9", "ACIKLAMA10"};

// The order of the fields binds InitMrpPar, which names them in the same sequence. A
// default-constructed value is not a company's setting: it has every switch off and periods of a
// year, where InitMrpPar falls back to a month and to some switches being on.
struct TMrpPar {  // AUP is the master schedule, MGP the material plan
    // This switch and the next come from the row of production; all the other fields come from the
    // row of planning.
    bool MrpIcinSaticiSiparisiYerineSatinAlmaTalebiOlusturulsun = false;
    bool MrpIcinSaticiSiparisindeRevizyonTakibiVarMi = false;
    bool SiparisBazindaRezervasyonSistemi = false;
    bool SiparisBazindaSaticiSiparisiVePlanlama = false;
    bool SiparisSatiriBazindaSaticiSiparisiVePlanlama = false;
    int SaticiSiparisindeMusteriSiparisiBilgilerininTutulacagiSaha = 0;
    bool SiparisMamulBazindaIsemriVePlanlama = false;
    bool SiparisSatiriBazindaIsemriVePlanlama = false;
    bool RecetesiOlmayanStoklariMGPyeDahilEt = false;
    bool MGPdenIsEmriOlusturmadaDuzeltmeYapilsin = false;
    bool MGPOlusturmadaSaticiBelirlemeYontemi = false;
    bool SaticiSiparisiDengelemeUygulamasiKullanilsin = false;
    bool IsemriDengelemeUygulamasiKullanilsin = false;
    bool MGPOlusturmadaIsEmirleriIcinFabrikaTakvimiKontrolEdilsin = false;
    bool MGPOlusturmadaSaticiSiparisleriIcinFirmaTakvimiKontrolEdilsin = false;
    int MusteriSiparisiSiralamaKriterininTutulacagiSaha = 0;
    bool MusteriSiparisOnceligiIcinPlanlamaKayitlarinaBakilsin = false;
    TPlanlamaYontemi VarsayilanSaticiSiparisiPlanlamaYontemi = pySiparisBazinda;
    TPlanlamaYontemi VarsayilanIsEmriPlanlamaYontemi = pySiparisBazinda;
    // One of the switches that InitMrpPar reads as on unless the row says otherwise, although it
    // starts as false here.
    bool DengelemeEkranindaGirisDepoKontroluYapilsin = false;
    TKapasitePlanVerisi KapasitePlanVerisi = kpvRecete;
    bool IleriUretimPlanlama = false;
    bool IleriUretimPlanlamaRezervasyonlarKontrolEdilsin = false;
    QDateTime BirinciVardiyaBaslangici;
    double BirinciVardiyaToplamSure = 0;
    double BirinciVardiyaCalisanKisiSayisi = 0;
    QDateTime IkinciVardiyaBaslangici;
    double IkinciVardiyaToplamSure = 0;
    double IkinciVardiyaCalisanKisiSayisi = 0;
    QDateTime UcincuVardiyaBaslangici;
    double UcuncuVardiyaToplamSure = 0;
    double UcuncuVardiyaCalisanKisiSayisi = 0;
    // Comes from the same number as the next switch, so the two are never on together, but both
    // can be off.
    bool SureTipiKayitlarDakikaOlarakGirilsin = false;
    bool SureTipiKayitlarSaatOlarakGirilsin = false;
    // A letter outside PeriodTypeCodes arrives here as ptUnknown, which lies beyond ptDay; the
    // same holds for AUPDegeriPeriyotTipi.
    TPeriodType TahminDegeriPeriyotTipi = ptYear;
    int KumulasyonBilgisi = 0;
    int TahminiCarpanSahasi = 0;
    TPeriodType AUPDegeriPeriyotTipi = ptYear;
    bool AUPMiktariHesaplanirkenAzamiStokDikkateAlinsin = false;
    bool AUPMiktariHesaplanirkenFabrikaKapasitesiDikkateAlinsin = false;
    bool TahminlemeHazirlikVerileriniYenidenHesaplamaDestegi = false;
    int TahminlemeHareketliOrtalamaUzunlugu = 0;
    int TahminlemeSezonPeriyotUzunlugu = 0;
    bool TahminlemeAykiriDegerlerAyiklansin = false;
    // Also an index into KumuleTipFieldNames.
    TKumuleTipType AUPKumuleTipi = ktStokKodu;
    int IhtiyacBelirlemeYontemi = 0;
    int DuzlemeYontemi = 0;
    int SiparisParcalama = 0;
    int BackwardDuzlemeIcinSiparisDuzlemeYontemi = 0;
    int DondurulacakPeriyotSayisi = 0;
    int DuzlemePeriyotSayisi = 0;
    bool RecetesiOlmayanStoklariAnaUretimPlaninaDahilEt = false;
    bool ReworklerMGPyeDahilEt = false;
    bool Ihtiyaclar_sadece_ardisik_periyotlara_bolunebilsin = false;
    TIUPGanttMachineViewType IUPGanttMakineGorunumTipi = igmvtWorkCenter;
    bool MGPYanUrunUygulamasi = false;
    bool MusteriSipTesMiktariTahminlemeMiktarlarindanDusulsun = false;
};

// The company's; "renew" reads them from the database again, as each run does.
TMrpPar InitMrpPar(bool renew = false);
