/*
 * Turns the options of a capacity plan into JSON text and back. JsonFields pairs each key with its
 * member in one list, so that writing and reading cannot drift apart, and the JsonNames overloads
 * supply the texts for enumerations. Deserialize starts from fresh options and lets the fields
 * that are found replace the defaults.
 */
#include "module/mrp/rules/capacity/options.h"
#include "module/mrp/rules/params/json_fields.h"

// The unnamed parameter serves to choose the overload by the type of the enumeration; its value is
// not used.
static constexpr std::array<const char*, 5> JsonNames(TPeriodType)
{
    return {"ptYear", "ptQuarter", "ptMonth", "ptWeek", "ptDay"};
}
// The texts stand in the order of the enumerators, kdpGeriDengeYap at 0 and kdpDengeYapma at 1. An
// enumerator that is added or moved needs the same change here, or texts and values no longer
// belong together.
static constexpr std::array<const char*, 2> JsonNames(TKapDengePol) { return {"kdpGeriDengeYap", "kdpDengeYapma"}; }
static constexpr std::array<const char*, 4> JsonNames(TKapBolmePol2)
{
    return {"kbpFarkliPeriyodMakine", "kbpFarkliPeriyod", "kbpFarkliMakine", "kbpBolme"};
}
static constexpr std::array<const char*, 3> JsonNames(TKapPlanKaynakVeri)
{
    return {"kpkRecete", "kpkCizelge", "kpkBasitRota"};
}
static constexpr std::array<const char*, 4> JsonNames(TOprBilType)
{
    return {"obtBilesen", "obtOperasyon", "obtHepsi", "obtBilesenAndYanUrun"};
}

// The visitor gets each member by reference, so it can read or set it. A member that is added to
// TCapacityOptions needs a line here too: without it the value is lost on the way through JSON,
// and the options read back compare unequal to those written.
template <class F> static void JsonFields(TCapacityOptions& options, F&& field)
{
    field("startDate", options.fStartDate);
    field("endDate", options.fEndDate);
    field("periodType", options.fPeriodType);
    field("raporPeriodType", options.fRaporPeriodType);
    field("ileriUretimPlanlama", options.fIleriUretimPlanlama);
    field("useMPSData", options.fUseMPSData);
    field("kapasiteDengelemePol", options.fKapasiteDengelemePol);
    field("kapasiteBolmePol", options.fKapasiteBolmePol);
    field("kapasitePlanKaynakVeri", options.fKapasitePlanKaynakVeri);
    // This key keeps the leading f that the other keys drop. Keys belong to the stored format: if
    // one is renamed, texts written before lose that value and fall back to the default.
    field("fIleriKisit", options.fFIleriKisit);
    field("fazlaMesaiKullan", options.fFazlaMesaiKullan);
    field("ekVardiyaKullan", options.fEkVardiyaKullan);
    field("vardiyaTaslakNo", options.fVardiyaTaslakNo);
    field("vardiyaPlaniTaslak_Id", options.fVardiyaPlaniTaslak_Id);
    field("isemdahil1", options.fISEMDAHIL1);
    field("isemdahil2", options.fISEMDAHIL2);
    field("isemharic1", options.fISEMHARIC1);
    field("isemharic2", options.fISEMHARIC2);
    field("bastar", options.fBASTAR);
    field("bittar", options.fBITTAR);
    field("fabrika_kodu", options.fFABRIKA_KODU);
    field("baslangicTarihiOncesiBelgelerDahilEdilsin", options.fBaslangicTarihiOncesiBelgelerDahilEdilsin);
    field("isemriRecKontrol", options.fIsemriRecKontrol);
    field("istKodu1", options.fIstKodu1);
    field("istKodu2", options.fIstKodu2);
    field("makKodu1", options.fMakKodu1);
    field("makKodu2", options.fMakKodu2);
    field("sipNo1", options.fSipNo1);
    field("sipNo2", options.fSipNo2);
    field("stokKodu1", options.fStokKodu1);
    field("stokKodu2", options.fStokKodu2);
    field("opKodu1", options.fOpKodu1);
    field("opKodu2", options.fOpKodu2);
    field("receSistemineGecis", options.fReceSistemineGecis);
    // The underscore at the end is part of the key, as it is of the member.
    field("mpsEngine_", options.fMpsEngine_);
    field("freezePeriodLength", options.fFreezePeriodLength);
    field("receteyeHammaddeGetir", options.fReceteyeHammaddeGetir);
    field("forIsemriRec", options.fForIsemriRec);
    field("forAltRec", options.fForAltRec);
    field("forIup", options.fForIup);
    field("receteEngineOprBilType", options.fReceteEngineOprBilType);
    field("revizyonKontrol", options.fRevizyonKontrol);
    field("sadeceArdisikPeriyotlar", options.fSadeceArdisikPeriyotlar);
    field("tumSeviyeler", options.fTumSeviyeler);
    field("personelVardiyalariDahil", options.FPersonelVardiyalariDahil);
}

QString TCapacityOptions::Serialize() const { return json_fields::WrittenFields(*this).Text(); }

TCapacityOptions TCapacityOptions::Deserialize(const QString& json)
{
    // Built with the member initializers of the struct, for example ptYear for the period type and
    // kdpGeriDengeYap for the balancing, which remain where the text has no such key.
    TCapacityOptions options;
    json_fields::ReadFields(options, ParseJson(json).toObject());
    return options;
}
