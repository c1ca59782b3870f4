// What a printed maintenance order shows.
#pragma once
#include <QDateTime>
#include <QString>

// Holds the values of one printed maintenance order as nested plain structs: TMakBkmDnzRec
// contains machine, worker and failure code, and the first two contain a station each, which may
// differ. Numbers start at 0, while texts, letters and dates start null, so a part that was not
// read is simply empty.
struct TIstasyon {
    int ISLETME_KODU = 0;
    QString ISTKODU, ISTISIM, DEPARTMAN;
    double ISCILIK_MAL = 0, GENELURETIM_MAL = 0, SETUPSURE = 0, URETSURE = 0;
    double HEDEF_KUYRUK_SURE = 0, ORT_KUYRUK_SURE = 0, MAX_KUYRUK_SURE = 0, MAX_KUYRUK_IZNI = 0;
    double STD_VARDIYA1_ESZAMAN_OP = 0, MAX_VARDIYA1_ESZAMAN_OP = 0, STD_VARDIYA2_ESZAMAN_OP = 0;
    double MAX_VARDIYA2_ESZAMAN_OP = 0, STD_VARDIYA3_ESZAMAN_OP = 0, MAX_VARDIYA3_ESZAMAN_OP = 0;
    double STD_VARDIYA4_ESZAMAN_OP = 0, MAX_VARDIYA4_ESZAMAN_OP = 0;
    QDateTime VARDIYA1BAS, VARDIYA2BAS, VARDIYA3BAS, VARDIYA4BAS;
    double VARDIYA1SURE = 0, VARDIYA2SURE = 0, VARDIYA3SURE = 0, VARDIYA4SURE = 0;
};

struct TMakBkmMakine {
    QString SIRKETKODU, DEMIR_KODU, DEMIR_ISMI, OPKODU;
    double BIRIMMALIYET = 0, SETUPSURE = 0, URETSURE = 0;
    QChar DURUM, ONCELIK;
    QString ACIKLAMA, GRUP;
    int ONEMDERECESI = 0;
    QString MAKSERINO, MASRAFKODU;
    TIstasyon Istasyon;
};

struct TMrpIsci {
    QString SICILNO, ISYERI, ISIM, GOREVKODU;
    double BIRIMMALIYET = 0;
    QChar DURUM;
    QString GRUP;
    TIstasyon Istasyon;
};

struct TArizaKod {
    QString KODU;
    QChar AKTIF;
    QString ACIKLAMA;
    QChar SUREDAHIL;
};

// Must stay an aggregate, without constructors, because it is built with designated initialisers.
struct TMakBkmDnzRec {
    int SUBE_KODU = 0;
    QString BELGENO;
    QDateTime TLPBASTAR, BKMBASTAR, BITTAR;
    // DURUMU is the order's own state in words; the DRM fields come from the bkmdurum row that the
    // order points to.
    QString DURUMU, TLPACIKLAMA, BKMACIKLAMA, DRMKODU, DRMACIKLAMA;
    QChar DRMISDEFAULT, DRMAKTIF;
    TMakBkmMakine Makine;  // empty for a resource
    TMrpIsci Isci;
    TArizaKod ArizaKod;
};
