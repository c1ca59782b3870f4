// What a capacity plan is asked: its horizon, where its figures come from, and how it moves work that does not fit.
#pragma once
#include "module/mrp/rules/params/periods.h"
#include "module/mrp/rules/recipes/levels.h"

enum TKapDengePol : uint8_t { kdpGeriDengeYap, kdpDengeYapma };  // earlier periods take what does not fit, or nobody
enum TKapBolmePol2 : uint8_t {                                   // how an operation is split
    kbpFarkliPeriyodMakine,                                      // over periods and machines
    kbpFarkliPeriyod,
    kbpFarkliMakine,
    kbpBolme  // not at all
};
enum TKapPlanKaynakVeri : uint8_t { kpkRecete, kpkCizelge, kpkBasitRota };  // recipes, shift plans, simple routings

struct TCapacityOptions {
    QDate fStartDate, fEndDate;
    TPeriodType fPeriodType = ptYear, fRaporPeriodType = ptYear;  // in which it plans, and which it shows
    bool fIleriUretimPlanlama = false;
    bool fUseMPSData = false;  // plans the saved master schedule, else the material plan
    TKapDengePol fKapasiteDengelemePol = kdpGeriDengeYap;
    TKapBolmePol2 fKapasiteBolmePol = kbpFarkliPeriyodMakine;
    TKapPlanKaynakVeri fKapasitePlanKaynakVeri = kpkRecete;
    QString fFIleriKisit;  // a condition on stock cards
    bool fFazlaMesaiKullan = false, fEkVardiyaKullan = false;
    QString fVardiyaTaslakNo;  // the set of shift plans
    int fVardiyaPlaniTaslak_Id = 0;
    QString fISEMDAHIL1, fISEMDAHIL2, fISEMHARIC1, fISEMHARIC2;  // work orders from, to; and which of them not
    QDate fBASTAR, fBITTAR;                                      // dates of their documents
    QString fFABRIKA_KODU;
    bool fBaslangicTarihiOncesiBelgelerDahilEdilsin = false;
    QString fIsemriRecKontrol;
    QString fIstKodu1, fIstKodu2, fMakKodu1, fMakKodu2, fSipNo1, fSipNo2, fStokKodu1, fStokKodu2, fOpKodu1, fOpKodu2;
    bool fReceSistemineGecis = false;
    bool fMpsEngine_ = false;  // the schedule's products are made in whole lots, and no less than their minimum order
    int fFreezePeriodLength = 0;  // so many periods keep their end products
    bool fReceteyeHammaddeGetir = false;
    bool fForIsemriRec = false, fForAltRec = false, fForIup = false;
    TOprBilType fReceteEngineOprBilType = obtBilesen;
    bool fRevizyonKontrol = false;
    bool fSadeceArdisikPeriyotlar = false;  // the work of a requirement lies in consecutive periods
    bool fTumSeviyeler = false;
    bool FPersonelVardiyalariDahil = false;

    bool operator==(const TCapacityOptions&) const = default;
    QString Serialize() const;                                 // JSON
    static TCapacityOptions Deserialize(const QString& json);  // what it lacks is as in fresh options
};
