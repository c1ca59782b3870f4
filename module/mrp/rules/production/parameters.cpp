/*
 * Turns the stored production settings of the company into typed values. InitUrmPar takes the
 * cached row of PRM_URETIM and fills a TUrmPar from it, asking InitProjeler first so that settings
 * of features the tables do not know stay off. Two further switches live outside that row as
 * special parameters, each with its own function.
 */
#include "module/mrp/rules/production/parameters.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/dialect.h"

TProjeler InitProjeler()
{
    // On Oracle and AS400 these two features stay off at any version. Elsewhere version 8.0.3 has
    // IsEmriKalemDestegi but not yet AlternatifRecete. The other two fields keep their defaults,
    // which depend on the version alone.
    const bool newer = !IsOracleOrAS400Database();
    TProjeler known;
    known.AlternatifRecete = newer && IsVersionAtLeast(8, 0, 4);
    known.IsEmriKalemDestegi = newer && IsVersionAtLeast(8, 0, 2);
    return known;
}

static TReceteGetirmePolitikasi RecipePolicy(int stored)
{
    // Any number but 1 and 2 means that the recipe is fetched, so an unexpected value such as 7
    // does not end up as an enum value without a name.
    return stored == 1 ? receteGetirilmesin : stored == 2 ? receteGetirmeIcinOnayAlinsin : receteGetirilsin;
}

TUrmPar InitUrmPar(bool refresh)
{
    // Must come before the row is taken, or the caller would get the old values. The result is a
    // copy: a TUrmPar that someone still holds does not follow a later refresh.
    if (refresh)
        RefreshParamQuery(PRM_URETIM);
    // Held in a variable for the whole function, because row refers to what it points to.
    const auto cached = GetCachedParamQuery(PRM_URETIM);
    const CachedRows& row = *cached;
    const TProjeler known = InitProjeler();
    // E and M both switch the tracking on; the letter itself is passed on too, for callers that
    // must tell them apart.
    const QChar reservation = row.Flag("USK_ISEMRIBAKTAKIP");
    // Designated initializers must follow the order of the fields in TUrmPar, so a new field needs
    // the same place in both. One that is left out here silently keeps its default. Settings that
    // depend on "known" are off, or '0' for the alternative recipe field, when the feature is
    // missing, whatever the row holds.
    return {
        .MaliyetTipi = row.Flag("MAL_CINS1", 'A'),
        .IkameMaliyetTipi = row.Flag("MAL_CINS2", 'A'),
        .IEReceteSakla = row.IsOn("REC_SAKLA"),
        .KatiMaddeUyg = row.IsOn("C_YEDEK7"),
        .EksiBakiyeKont = row.IsOn("C_YEDEK1"),
        .FireUyg = row.IsOn("C_YEDEK8"),
        .EksiBakiyedeIslemiDurdur = row.IsOn("C_YEDEK2"),
        .EkAlanKull = row.IsOn("C_YEDEK9"),
        .UretimFislerindeSeriTakibi = row.IsOn("C_YEDEK3"),
        .ReceteFormulToplaminaTamamlanacak = row.IsOn("C_YEDEK6"),
        .IkinciMiktarGirilecek = row.IsOn("C_YEDEK4"),
        .UretimYapilanDepoKodu = row.Integer("URETDEPO"),
        .UretimdeIEKont = row.IsOn("C_YEDEK5"),
        .USKdaBarkodluIslem = row.IsOn("BARKODLUISLEM"),
        .USKdaIsEmrineAitMalzemelerinBakiyeTakibi = reservation == 'E' || reservation == 'M',
        .USKdaIsEmrineAitMalzemelerinBakiyeTakibiChr = reservation,
        .UretimCikislardaFIFOSeriOlsun = row.Flag("LDEPO_1", '0') == '1',
        .UretimCikislardaFEFOSeriOlsun = row.IsOn("FEFO_SERI"),
        .IEneBagliUretimdeFazlaUretimYapilabilsin = row.IsOn("ISFAZLAURYAP"),
        .FazlaUretimOrani = row.Float("FAZLAURORAN"),
        .DepTransVeAmbarCikFisIEAitMalzemelerinBakiyeTakibi = row.IsOn("DAT_ISEMRIBAKTAKIP"),
        .ReceteKaydindeMiktarinOtomatikGelecegiAlan = row.Text("MIKDEFALAN"),
        .USKRaporlarindaBakiyeVeMaliyetGosterilsin = row.IsOn("USK_RAP_BAK_GOSTER"),
        .IERecetesiSaklanirkenTekSeviyeSakla = row.IsOn("REC_TEKSEVIYE_SAKLA"),
        .USKdaTekSeviyeReceteKullan = row.IsOn("USK_TEKSEVIYE_KULLAN"),
        .MaliyetSifirOldugundaAlisFiyat1eGoreMaliyetHesapla = row.IsOn("MALIYET_ALISFIYAT1"),
        .USKdaTarihselBakiyeyeBakilsin = row.IsOn("TARIHSELBAKIYE"),
        .IEneBagliUSKGirilmisseIlgiliIEIptalEdilmesin = row.IsOn("ISEMRINE_BAGLI_USK"),
        .RezervasyonUAKUSKVarsaIETarihiDegistirilmesin = row.IsOn("ISEMRI_TARIH_POLITIKASI"),
        .IEMiktariGuncellemePolitikasi = row.Flag("ISEMRI_MIKTARI_POLITIKASI", 'R'),
        .KilitliMamKoduKont = known.KilitliBilesen && row.IsOn("KILITLI_MAMUL"),
        .KilitliBilKont = known.KilitliBilesen && row.IsOn("KILITLI_BILESEN"),
        .IEKalemUygulamasi = known.IsEmriKalemDestegi && row.IsOn("USTISEMRIKULLANIMI"),
        .AlternatifReceteninMusteriSiparisindeTutulacagiAlan =
            known.AlternatifRecete ? row.Flag("ALTRECALAN", '0') : QChar('0'),
        .SipeBagliFazlaUretimIEYapilabilsin = row.IsOn("ISFAZLASIPURYAP"),
        .YayimlandiIsemrMiktarDegismesin = row.IsOn("YAYIMLANDI_ISEMRI_DEGIS"),
        .YayimlandiIsemrTarihDegismesin = row.IsOn("YAYIMLANDI_ISEMRI_DEGIS_TARIH"),
        .BaglantiliIsemirleriKapatilsin = row.IsOn("ISEMRI_BAG_KAPAT"),
        .UskAsgariLimitKontrol = row.IsOn("USK_ASGARI_STOK_KONTROL"),
        .BelgeSerileriGetirilsin = row.IsOn("BELGESERIGETIR"),
        .FireDetayGirilsin = row.IsOn("FIREDETAY"),
        .DetayliFireTanimi = row.IsOn("ARALIKLIFIRETANIMI"),
        .DAT_TRANSFER_ONAYI = row.IsOn("DAT_TRANSFER_ONAYI"),
        .IsEmriStPlanDepoKodu = row.IsOn("DEPO_STPLAN"),
        .Oto_Kaynak_Gir = row.IsOn("OTO_KAY_GIR"),
        .BaglantiliIsemirleriSilinsin = row.IsOn("REFISEMRI_SIL"),
        .MALIYETYUZDEKULLAN = row.IsOn("MALIYETYUZDEKULLAN"),
        .FireDepoKullan = row.IsOn("FIREDEPOKULLAN"),
        .FireDepoFisSeri = row.Text("FIREDEPO_FISSERISI"),
        .KULLANICIBAZINDAANLIKPLANLAMA = row.IsOn("KULBAZANLIKPLAN"),
        .SuskReceteGetirmePolitikasi = RecipePolicy(row.Integer("SUSK_RECGETIRMEPOL")),
        .FarkliSeviyelerdeTekrarliBilesenKullanilamasin = row.IsOn("BILESENUYUMTEST"),
        .SIPKONTROL = row.IsOn("SIPKONTROL"),
    };
}

static const TSpecialParam workOrdersOfBranch{
    "URETIM", "IEREHBERSUBEKISIT", 44108, "Lists of work orders show those of the own branch alone."};

bool IsEmriRehberSubeKisiti(bool force)
{
    // With the setting on, a company marked MerkezMi still sees all branches unless "force" is
    // given. The session is needed only when the setting is on and "force" is not given.
    return workOrdersOfBranch.IsOn() && (force || !NeededSession().Company().MerkezMi);
}

static const TSpecialParam materialsRounded{
    "MRP", "HM_NDS_MIKTAR_DIKKATEAL", 44109, "Planned materials are rounded to the company's decimals"};

// Tells only the setting; the rounding itself is left to the caller.
bool IsHmNdsMiktarDikkateAl() { return materialsRounded.IsOn(); }
