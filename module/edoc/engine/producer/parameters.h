// The parameters of producer receipts, of the session's branch. Flags are 'E' or 'H'.
#pragma once
#include <QString>
#include <vector>

enum TKesOranTipi { otYuzde, otBinde };        // per cent, per mille
enum TKesintiTip { ktUrunBedel, ktResmiKes };  // of the goods' price, or of what the official deductions leave

struct OzelKesParam_Yapi {  // a deduction that the company has defined
    QString Kesinti_Adi;
    int Kesinti_Inckeyno = 0;
    QString Muh_Kodu;
    TKesOranTipi Oran_Tipi = otYuzde;
    double Oran = 0;
    TKesintiTip Kesinti_Tipi = ktUrunBedel;
    double Kesinti_Tavan = 0;  // its ceiling; 0 is one too

    long double Share() const { return Oran / (Oran_Tipi == otBinde ? 1000.0L : 100.0L); }
};
using TOzelKesParams = std::vector<OzelKesParam_Yapi>;

struct TFeeBand {
    enum TKind { Percent, PerMille, Fixed };
    int Oran = Percent;
    double OranDeger = 0;
};

struct PARAM_Yapi {
    double STOPAJ = 0, BORSA = 0;  // per cent
    double FON = 0;                // per cent of the income tax
    double mera = 0;               // per mille
    double BAGKUR_ORANI = 0;
    int BAGKUR_OND = 1;            // its divisor
    QChar MBAZ_SORAN = 'H';        // each stock card has its own rate of income tax
    QChar Yedek6 = 'H';            // no income tax falls on the advance
    QChar CARIDE_BOLUNSUN = 'H';   // the net amount is split over the payment plan
    double Borsa_Tavan_Deger = 0;  // ceiling of the exchange fee; 0 is one too
    int Yedek1 = 0;                // 1: the fee falls on what the other deductions leave
    int AralikBorsa = 0;           // 1: it has three bands, which begin above these values:
    double AltDeger = 0, AraDeger = 0, UstDeger = 0;
    TFeeBand Alt, Ara, Ust;
    TOzelKesParams OzelKesList;
    bool EMustahsil = false;  // e-producer receipts are in use
    QString EMustBirimKod;    // their series

    // For the module that enters and posts the receipts.
    QString STOPAJ_MUHASEBE_KODU, FON_MUHASEBE_KODU, BORSA_MUHASEBE_KODU, BAGKUR_KODU, mera_muhasebe_kodu;
    QChar ZEYTIN = 'H', IRSALIYE = 'H', TUTARDAN_BIRIM_FIATA = 'H', Yedek7 = 'H', emanetsirano = 'H';
    QChar Irssakla = 'H', Ekaciklama = 'H', C_Yedek3 = 'H';
    int MALBAZSTOPAJMUHKOD = 0;
    bool FiyatSifirGecilsin = false;

    long double BagkurPercent() const { return BAGKUR_OND > 0 ? (long double)BAGKUR_ORANI / BAGKUR_OND : 0; }
};

PARAM_Yapi ReadMustPrm();  // a branch that has none gets the default row
// Those of the project where the company keeps them by project, else all.
TOzelKesParams ReadSpecialDeductions(const QString& ProjeKodu = {});
// False for a farmer who is marked as free of it in the column of CASABITEK that a setting names. Raises EKorvanWarning
// when there is no such column.
bool IsBagkurApplicable(const QString& CariKod);
