// The calculation of a producer receipt, on plain values.
#pragma once
#include "module/edoc/engine/producer/parameters.h"
#include "module/ui/designs/design_data.h"

struct MustKalem_Yapi {
    QString Stok_Kodu, KalemAdi, Birim;
    double StHar_GCMik = 0, StHar_MalFisk = 0;  // the quantity that is paid for, and the free one
    double StHar_BF = 0, StHar_NF = 0;
    double BirimAgirlik = 0;
    double NakliyetTut = 0, KalemStopaj = 0;  // the stock's own rate of income tax, and that tax
    TDesignRow Columns;                       // all that is only shown
};

struct OzelKesinti_Yapi : OzelKesParam_Yapi {
    double Tutar = 0;
};

struct VadeBolum_Yapi {  // an instalment
    int Gun = 0;
    QString Proje_Kodu;
    double Tutar = 0, Oran = 0;
    QDateTime Vade;
};

struct MustFis_Yapi {
    QString FATIRS_NO, cari_kodu, Proje_Kodu, ODEKOD;
    QDateTime tarih;
    int odemegunu = 0;
    int I_YEDEK8 = 0;       // the kind: 2, 3 and 4 pay no Bağkur; 5 keeps the stored amount
    int KESINTI_DAHIL = 0;  // 1: the prices include the deductions
    double BRUTTUTAR = 0, stopaj = 0, FON = 0, borsa = 0, avans = 0, BAGKURno = 0, mera = 0, OZELKESTOP = 0;
    double DahilMatrah = 0;   // the caller's: what the farmer is to get when the deductions are included
    double BorsaFazlasi = 0;  // of the fee, above its ceiling
    double OdenecekTutar = 0, ToplamMiktar = 0, ToplamAgirlik = 0;
    int FATKALEM_ADEDI = 0;
    std::vector<OzelKesinti_Yapi> OzelKesintiler;
    std::vector<VadeBolum_Yapi> VadeAgaci;  // by days
    TDesignRow Columns;                     // all that is only shown
};

struct TProducerRules {
    PARAM_Yapi Prm;
    TOzelKesParams SpecialDeductions;  // those of this receipt; included prices are reduced by the general ones
    int AmountDecimals = 2, PriceDecimals = 2;
    bool BagkurApplies = true;
    bool KeepsBorsa = false, KeepsBagkur = false;  // amounts that were typed stay while the receipt does not change
};

// Nothing falls on a value below the first band.
long double BandedBorsaAmount(const PARAM_Yapi& prm, long double value);
long double BandedBorsaRate(const PARAM_Yapi& prm, long double value);  // in hundredths of a per cent
// What is left of a price that includes the deductions.
double DeductedUnitPrice(const TProducerRules& rules, double price, int receiptKind);

// Sums the lines up to the first without a stock code. Without Compute the official deductions stay as they are.
void CalculateProducerReceipt(
    MustFis_Yapi& header, std::vector<MustKalem_Yapi>& lines, bool Compute, const TProducerRules& rules);
