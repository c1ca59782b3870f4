// The definition of a premium: whose movements earn it, in which periods, and what their groups of products give. It is
// stored in HIZMETPRIMTANIM, its groups and tiers in HIZMETTUTARKAPSAMEKR.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/kinds.h"
#include "module/invoice/lines/line_record.h"

enum TPrimBelgeTipi : uint8_t { pbtSiparis, pbtFatura };
enum TDonemTipi : uint8_t { dtAylik, dt3Aylik, dt6Aylik, dtYillik, dtOzel, dtGenel };
enum AlisSatis : uint8_t { asAlis, asSatis };
enum MatrahTurleri : uint8_t { mtNetCiro, mtBrutCiro, mtIskontoCiro };
enum StokKisitTipleri : uint8_t {
    sktStokKodu,
    sktCariSaticiKodu,
    sktUreticiKodu,
    sktGrupKodu,
    sktKod1,
    sktKod2,
    sktKod3,
    sktKod4,
    sktKod5,
    sktAdvanced,
    sktAll
};
enum CariKisitBilgileri : uint8_t {
    cktCariKodu,
    cktGrupKodu,
    cktKod1,
    cktKod2,
    cktKod3,
    cktKod4,
    cktKod5,
    cktAdvanced
};
enum ControlFieldTypes : uint8_t { cftCiro, cftMiktar };

// Their letters in the tables; another letter reads as the first one.
inline constexpr char AlisSatisKod[] = "AS", MatrahKod[] = "NBI", DegerKod[] = "CM", IskontoKod[] = "OT";
inline constexpr char AlisSatisGCKod[] = "GC";  // goods of our purchases come in, those of our sales go out
inline AlisSatis TersAlisSatis(AlisSatis direction) { return direction == asAlis ? asSatis : asAlis; }

struct TUrunGrubuKalemBilgi {           // a tier
    double AltSinir = 0, UstSinir = 0;  // it begins one above the tier before it
    double Iskonto = 0;                 // percentage or amount
    bool GrupHesaplamaSifirlansin = false;
};

struct TUrunGrubuBilgi {  // a group of products
    StokKisitTipleri KisitTipi = sktStokKodu;
    QString StokRaporKodu;
    ControlFieldTypes DegerTipi = cftCiro;
    TIskTipi IskontoTipi = itOran;
    bool IskontoAdetBazinda = false, IskontoKademeli = false, KotaVar = false;
    int OlcuBirimi = 0;
    std::vector<TUrunGrubuKalemBilgi> Araliklar;  // by upper bound, at least one

    bool SabitBedelliUrunGrubu() const { return !KotaVar && IskontoTipi == itTutar && !IskontoAdetBazinda; }
    // What its premium depends on
    bool CiroKritik() const { return DegerTipi == cftCiro || IskontoTipi == itOran; }
    bool MiktarKritik() const { return DegerTipi == cftMiktar || (IskontoTipi == itTutar && IskontoAdetBazinda); }
    SqlPiece ToSql() const;  // on STSABIT, and on STHAR as far as the user wrote a condition of his own
    QString ToString() const;
};

struct TPrimTanim {
    QString PrimKodu, Aciklama, GrupKodu;
    CariKisitBilgileri CariKisitTipi = cktCariKodu;
    QString CariRaporKodu;
    AlisSatis Tipi = asAlis;
    QDateTime BasTarih, BitTarih;
    int KacKereHesaplanacak = 0;
    MatrahTurleri MatrahTuru = mtNetCiro;
    int IskontoKademe = 0;
    bool FaturaKisitiVarMi = false, FarkliKisitToplamiUygulansin = false, FarkliGrupSinirDegerDahilEdilsin = false;
    bool Dovizli = false;
    int DovizTipi = 0;
    QString FaturaStokKodu;
    std::vector<TUrunGrubuBilgi> UrunGruplari;

    TDonemTipi DonemTipi() const;
    SqlPiece GetCariKisitSql() const;  // on CASABIT
    QString GetCariKisitAsString() const;
};

std::optional<TPrimTanim> PrimTanimOku(const QString& code);
// One that can be calculated; else a refusal names it.
TPrimTanim NeededPrimTanim(const QString& code);

TAltFat PrimFaturaTipiBul(TPrimBelgeTipi document, AlisSatis direction);
QString AlisSatisAdi(AlisSatis direction);
QString FatTipAdi(TFatTip type);
QString AltFatAdi(TAltFat kind);
QString FtIrSipAdi(QChar code);  // of a stored letter; X: producer receipt
