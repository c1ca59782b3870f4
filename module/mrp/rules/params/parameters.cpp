/*
 * Fills one TMrpPar from two cached parameter rows, that of planning and that of production.
 * Switches, numbers and dates are taken over as the row gives them, while letters go through small
 * helpers that turn an unexpected letter into a defined value. The result is a plain copy, so a
 * later refresh of the cache does not reach a TMrpPar that somebody already holds.
 */
#include "module/mrp/rules/params/parameters.h"
#include "module/core/settings/param_rows.h"

// For switches whose default is on: 'E' is passed as the default letter, and either case of it
// counts. Any other letter turns the switch off.
static bool IsOnUnlessOff(const CachedRows& row, const char* field) { return row.Flag(field, 'E').toUpper() == 'E'; }

static TPlanlamaYontemi Method(QChar code)
{
    // Only the second letter, 'K' in either case, means planning for all orders together. 'S'
    // gives 0 and an unknown letter gives -1, and both end at planning by order, so the -1 is
    // never cast to the enumeration.
    return IndexOfCode(code, PlanlamaYontemiCodes) == pySiparisBazindaDegil ? pySiparisBazindaDegil : pySiparisBazinda;
}

static TKapasitePlanVerisi CapacitySource(QChar code)
{
    // Compares exactly, without folding case as Method does: 'C' and 'K' pick the schedule and the
    // capacity tables, and every other letter means the recipe.
    return code == 'C' ? kpvCizelge : code == 'K' ? kpvKapasite : kpvRecete;
}

// Without "renew" the answer comes from the cache, which is cheap enough for a screen but may be
// older than the database. A run passes true to plan by the current settings.
TMrpPar InitMrpPar(bool renew)
{
    // Both rows are refreshed, and before they are fetched below; otherwise this call would still
    // build its answer from the rows as they were cached before.
    if (renew) {
        RefreshParamQuery(PRM_MRP);
        RefreshParamQuery(PRM_URETIM);
    }
    // These two locals hold what the references on the next line point to, so they have to stay in
    // scope until the whole struct is built.
    const auto mrpRow = GetCachedParamQuery(PRM_MRP), productionRow = GetCachedParamQuery(PRM_URETIM);
    const CachedRows &mrp = *mrpRow, &production = *productionRow;
    // Designated initialisers must stand in the order in which TMrpPar declares its fields, so a
    // new field goes to the same place in both. One that is left out here compiles and silently
    // keeps its default. SURETIPI feeds two switches: 0 sets the one for minutes, 1 the one for
    // hours, and any other number leaves both off. The period types use 'A', a month, as their
    // default letter.
    return {
        .MrpIcinSaticiSiparisiYerineSatinAlmaTalebiOlusturulsun = production.IsOn("MRPTALEPOLUS"),
        .MrpIcinSaticiSiparisindeRevizyonTakibiVarMi = production.IsOn("C_YEDEK10"),
        .SiparisBazindaRezervasyonSistemi = mrp.IsOn("MRP_REZERVASYON_SISTEMI"),
        .SiparisBazindaSaticiSiparisiVePlanlama = mrp.IsOn("SATICIMUSSIPBAZPLAN"),
        .SiparisSatiriBazindaSaticiSiparisiVePlanlama = mrp.IsOn("SATICIMUSSIPSATIRBAZPLAN"),
        .SaticiSiparisindeMusteriSiparisiBilgilerininTutulacagiSaha = mrp.Integer("SATICIMUSSIPBILGISAHA"),
        .SiparisMamulBazindaIsemriVePlanlama = mrp.IsOn("ISEMMAMULBAZINDA"),
        .SiparisSatiriBazindaIsemriVePlanlama = mrp.IsOn("SIPSATIRBAZINDAPLANLAMA"),
        .RecetesiOlmayanStoklariMGPyeDahilEt = mrp.IsOn("RECETESIZSTKMGPAL"),
        .MGPdenIsEmriOlusturmadaDuzeltmeYapilsin = mrp.IsOn("MGPDENISEMRINIDUZELT"),
        .MGPOlusturmadaSaticiBelirlemeYontemi = mrp.IsOn("SATICISECMEYONTEMI"),
        .SaticiSiparisiDengelemeUygulamasiKullanilsin = mrp.IsOn("SAT_SIP_DENGELE"),
        .IsemriDengelemeUygulamasiKullanilsin = mrp.IsOn("ISEMRI_DENGELE"),
        .MGPOlusturmadaIsEmirleriIcinFabrikaTakvimiKontrolEdilsin = mrp.IsOn("ISEMRITAKVIMKONTROL"),
        .MGPOlusturmadaSaticiSiparisleriIcinFirmaTakvimiKontrolEdilsin = mrp.IsOn("SIPARISTAKVIMKONTROL"),
        .MusteriSiparisiSiralamaKriterininTutulacagiSaha = mrp.Integer("SIRALAMA_KRITERI"),
        .MusteriSiparisOnceligiIcinPlanlamaKayitlarinaBakilsin = mrp.IsOn("PLAN_SIRALAMA_KRITERI"),
        .VarsayilanSaticiSiparisiPlanlamaYontemi = Method(mrp.Flag("VARSAYILAN_SATSIP_YONTEM", 'S')),
        .VarsayilanIsEmriPlanlamaYontemi = Method(mrp.Flag("VARSAYILAN_ISEMRI_YONTEM", 'S')),
        .DengelemeEkranindaGirisDepoKontroluYapilsin = IsOnUnlessOff(mrp, "DENGE_URETDEPO"),
        .KapasitePlanVerisi = CapacitySource(mrp.Flag("KAPASITE_PLAN_VERISI", 'R')),
        .IleriUretimPlanlama = mrp.IsOn("TEZGAH_CIZELGE"),
        .IleriUretimPlanlamaRezervasyonlarKontrolEdilsin = mrp.IsOn("CIZELGE_REZERVASYON_KONTROL"),
        .BirinciVardiyaBaslangici = mrp.Date("VARDIYA1BAS"),
        .BirinciVardiyaToplamSure = mrp.Float("VARDIYA1SURE"),
        .BirinciVardiyaCalisanKisiSayisi = mrp.Float("VARDIYA1KISISAY"),
        .IkinciVardiyaBaslangici = mrp.Date("VARDIYA2BAS"),
        .IkinciVardiyaToplamSure = mrp.Float("VARDIYA2SURE"),
        .IkinciVardiyaCalisanKisiSayisi = mrp.Float("VARDIYA2KISISAY"),
        .UcincuVardiyaBaslangici = mrp.Date("VARDIYA3BAS"),
        .UcuncuVardiyaToplamSure = mrp.Float("VARDIYA3SURE"),
        .UcuncuVardiyaCalisanKisiSayisi = mrp.Float("VARDIYA3KISISAY"),
        .SureTipiKayitlarDakikaOlarakGirilsin = mrp.Integer("SURETIPI") == 0,
        .SureTipiKayitlarSaatOlarakGirilsin = mrp.Integer("SURETIPI") == 1,
        .TahminDegeriPeriyotTipi = PeriodTypeOf(mrp.Flag("FORECAST_PERIYOT_TIPI", 'A')),
        .KumulasyonBilgisi = mrp.Integer("FORECAST_KUMULE_BILGISI"),
        .TahminiCarpanSahasi = mrp.Integer("FORECAST_CARPAN"),
        .AUPDegeriPeriyotTipi = PeriodTypeOf(mrp.Flag("MPS_PERIYOT_TIPI", 'A')),
        .AUPMiktariHesaplanirkenAzamiStokDikkateAlinsin = mrp.IsOn("AZAMI_STOK_BAK"),
        .AUPMiktariHesaplanirkenFabrikaKapasitesiDikkateAlinsin = mrp.IsOn("KAPASITE_BAK"),
        .TahminlemeHazirlikVerileriniYenidenHesaplamaDestegi = mrp.IsOn("FORECAST_MISSING"),
        .TahminlemeHareketliOrtalamaUzunlugu = mrp.Integer("FORECAST_HAR_UZUNLUK"),
        .TahminlemeSezonPeriyotUzunlugu = mrp.Integer("FORECAST_SEZON_DONEM"),
        .TahminlemeAykiriDegerlerAyiklansin = mrp.IsOn("FORECAST_OUTLIER"),
        .AUPKumuleTipi = TKumuleTipType(mrp.Integer("MPS_KUMULE_TIPI")),
        .IhtiyacBelirlemeYontemi = mrp.Integer("MPS_IHTIYAC_BELIRLEME"),
        .DuzlemeYontemi = mrp.Integer("MPS_DUZLEME"),
        .SiparisParcalama = mrp.Integer("MPS_SIPARIS_PARCALAMA"),
        .BackwardDuzlemeIcinSiparisDuzlemeYontemi = mrp.Integer("MPS_BACKWARD_SIPARIS_DUZLEME"),
        .DondurulacakPeriyotSayisi = mrp.Integer("MPS_DONDURULACAK_PERIYOT"),
        .DuzlemePeriyotSayisi = mrp.Integer("MPS_DUZLEME_PERIYOT"),
        .RecetesiOlmayanStoklariAnaUretimPlaninaDahilEt = IsOnUnlessOff(mrp, "RECETESI_OLMAYANLAR_DAHIL"),
        .ReworklerMGPyeDahilEt = IsOnUnlessOff(mrp, "MGP_REWORKLER_DAHIL"),
        .Ihtiyaclar_sadece_ardisik_periyotlara_bolunebilsin = IsOnUnlessOff(mrp, "SADECE_ARDISIK_PERIYOTLAR"),
        .IUPGanttMakineGorunumTipi = mrp.Flag("IUP_GANTT_MAKGORUNUM_TIPI") == '1' ? igmvtDepartment : igmvtWorkCenter,
        .MGPYanUrunUygulamasi = IsOnUnlessOff(mrp, "MGP_YANURUN"),
        .MusteriSipTesMiktariTahminlemeMiktarlarindanDusulsun = mrp.IsOn("TESMIK_TAHMIKDEN_DUSULSUN"),
    };
}
