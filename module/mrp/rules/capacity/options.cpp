#include "module/mrp/rules/capacity/options.h"
#include "platform/system/json.h"
#include <QJsonObject>

// Each member with its name and, for a choice, the last one that there is.
template <class Options, class F> static void EachOption(Options& options, F member)
{
    member("startDate", options.fStartDate);
    member("endDate", options.fEndDate);
    member("periodType", options.fPeriodType, ptDay);
    member("raporPeriodType", options.fRaporPeriodType, ptDay);
    member("ileriUretimPlanlama", options.fIleriUretimPlanlama);
    member("useMPSData", options.fUseMPSData);
    member("kapasiteDengelemePol", options.fKapasiteDengelemePol, kdpDengeYapma);
    member("kapasiteBolmePol", options.fKapasiteBolmePol, kbpBolme);
    member("kapasitePlanKaynakVeri", options.fKapasitePlanKaynakVeri, kpkBasitRota);
    member("fIleriKisit", options.fFIleriKisit);
    member("fazlaMesaiKullan", options.fFazlaMesaiKullan);
    member("ekVardiyaKullan", options.fEkVardiyaKullan);
    member("vardiyaTaslakNo", options.fVardiyaTaslakNo);
    member("vardiyaPlaniTaslak_Id", options.fVardiyaPlaniTaslak_Id);
    member("isemdahil1", options.fISEMDAHIL1);
    member("isemdahil2", options.fISEMDAHIL2);
    member("isemharic1", options.fISEMHARIC1);
    member("isemharic2", options.fISEMHARIC2);
    member("bastar", options.fBASTAR);
    member("bittar", options.fBITTAR);
    member("fabrika_kodu", options.fFABRIKA_KODU);
    member("baslangicTarihiOncesiBelgelerDahilEdilsin", options.fBaslangicTarihiOncesiBelgelerDahilEdilsin);
    member("isemriRecKontrol", options.fIsemriRecKontrol);
    member("istKodu1", options.fIstKodu1);
    member("istKodu2", options.fIstKodu2);
    member("makKodu1", options.fMakKodu1);
    member("makKodu2", options.fMakKodu2);
    member("sipNo1", options.fSipNo1);
    member("sipNo2", options.fSipNo2);
    member("stokKodu1", options.fStokKodu1);
    member("stokKodu2", options.fStokKodu2);
    member("opKodu1", options.fOpKodu1);
    member("opKodu2", options.fOpKodu2);
    member("receSistemineGecis", options.fReceSistemineGecis);
    member("mpsEngine_", options.fMpsEngine_);
    member("freezePeriodLength", options.fFreezePeriodLength);
    member("receteyeHammaddeGetir", options.fReceteyeHammaddeGetir);
    member("forIsemriRec", options.fForIsemriRec);
    member("forAltRec", options.fForAltRec);
    member("forIup", options.fForIup);
    member("receteEngineOprBilType", options.fReceteEngineOprBilType, obtBilesenAndYanUrun);
    member("revizyonKontrol", options.fRevizyonKontrol);
    member("sadeceArdisikPeriyotlar", options.fSadeceArdisikPeriyotlar);
    member("tumSeviyeler", options.fTumSeviyeler);
    member("personelVardiyalariDahil", options.FPersonelVardiyalariDahil);
}

struct TOptionWriter {
    TJsonObject& object;
    void operator()(const char* name, const auto& value) { object.Add(name, value); }
    void operator()(const char* name, QDate value) { object.Add(name, IsoDateText(value.startOfDay())); }
    void operator()(const char* name, auto value, auto /*last*/) { object.Add(name, int(value)); }
};

struct TOptionReader {  // what is missing or makes no sense stays as it is in fresh options
    const QJsonObject& object;
    void operator()(const char* name, bool& value) { value = object[name].toBool(); }
    void operator()(const char* name, int& value) { value = object[name].toInt(); }
    void operator()(const char* name, QString& value) { value = object[name].toString(); }
    void operator()(const char* name, QDate& value) { value = DateOfIsoText(object[name].toString()).date(); }
    template <class Choice> void operator()(const char* name, Choice& value, Choice last)
    {
        const int chosen = object[name].toInt(-1);
        if (chosen >= 0 && chosen <= int(last))
            value = Choice(chosen);
    }
};

QString TCapacityOptions::Serialize() const
{
    TJsonObject object;
    EachOption(*this, TOptionWriter{object});
    return object.Text();
}

TCapacityOptions TCapacityOptions::Deserialize(const QString& json)
{
    TCapacityOptions options;
    const QJsonObject object = ParseJson(json).toObject();
    EachOption(options, TOptionReader{object});
    return options;
}
