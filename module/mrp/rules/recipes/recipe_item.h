// A line of a recipe as documents and production vouchers use it: how much is taken from which depot, made on the way,
// and what that costs. One kind of record; its "Sinif" decides how each question is answered.
#pragma once
#include "module/mrp/rules/recipes/levels.h"
#include "platform/base/value_types.h"
#include <QDateTime>

enum TOperasyonBilesen : uint8_t { obOperasyon, obBilesen, obHepsi, obYanUrun };
enum THangiDepo : uint8_t { htVerilen, htTumDepolar };       // the given depot, or all
enum TAlternativeType : uint8_t { atUretim, atDAT, atACF };  // whose policy of alternatives holds

struct TUretimBaseParam {  // the recipe that is wanted
    QDateTime Tarih{};
    int PrmDepo = 0;
    bool PrmUseSelfDepo = false;  // a material that has a depot of its own comes from there
    QString Sthar_SipNo{};        // a work order whose own recipe comes first
    QString PrmMamulKodu{}, PrmMamulYapKodu{};
    double PrmMiktar = 0;
    QString PrmSetNo{};  // revision
    int PrmOncelik = 0;  // of the alternative materials; 0: as the recipe says
    THangiDepo HangiDepo = htVerilen;
    bool YariMamStoktanKullan = false;
    TOperasyonBilesen PrmOprBil = obBilesen;
    int PrmAltRecNo = 0;
    bool UskAsgariLimitKontrol = false;
};
struct TDATReceteParam : TUretimBaseParam {
    bool YariMamulGetir = false;  // materials of the parts that are made by themselves, in their place
    bool IsEmriBakiyeTakibi = false;
    TAlternativeType AlternatifTipi = atDAT;
    int UstSubeKodu = 0;
    QString IsemriNo{};
};

enum TReceteSinifi : uint8_t {
    rsHammadde,
    rsFiktifHammadde,      // of a phantom
    rsAlternatifHammadde,  // in the place of another material
    rsAltBakiyeHammadde,   // the same, chosen by balance
    rsYariMamul,           // from here on made by themselves
    rsFiktifUretim,        // the phantom's product itself
    rsFiktifYariMamul,
    rsAlternatifYariMamul,
    rsAltBakiyeYariMamul,
    rsYanUrun  // comes out beside the product
};

struct TReceteKalem {
    QString Ham_Kodu, HamYapKod{};
    double SarfMiktari = 0;  // what is used for the wanted products
    QChar OprBil = 'B';      // B a material, O an operation, Y a by-product
    TReceteSinifi Sinif = rsHammadde;

    // as the recipe has it
    int IncKeyNo = 0, UstReceteId = 0;
    TInckeynoSource IncKeyNoSource = isStokUrm;
    QString MamulKodu{}, MamulYapKod{}, OperasyonNo{};
    QString ReceteYapKod{};  // the variant whose recipe it is; none: that of all
    double Miktar = 0;       // for as many products as MamulFormulToplami
    double MamulFormulToplami = 1;
    bool MiktarSabitle = false;   // the same for any number of products
    double FireMiktari = 0;       // scrap: below 1 a share, else a quantity
    double SabitFireMiktari = 0;  // scrap of a batch
    QChar StokMaliyet = 'S';
    QChar USKPolitika = 'H', DATPolitika = 'H', ACFPolitika = 'H', MRPPolitika = 'H';
    bool OncelikDegissin = false;
    double PlanlamaOrani = 0;
    int Oncelik = 0;
    QString GecSonSetNo{};
    QDate GecTar{};
    QChar GecSonDurum = 'E';
    int Bilesen_Alternatif_Kodu = 0, Mamul_Alternatif_Kodu = 0;
    bool FiktifMi = false;
    QString SarfMamul_Kodu{};  // of a phantom: the product that consumes it
    bool OnemliStok = true;
    QString Istkodu{};
    double OpMik = 0, Setupsure = 0, Uretsure = 0;
    int IsEmriRec_DepoKodu = 0;
    QString IsEmriRec_SeriNo{};

    // from the cards of the material and the product
    bool OTOMATIK_URETIM = false, MamulMu = false, Kilitli = false;
    double AlisFiyati = 0;
    QString HammaddeStokAdi{}, HammaddeYapKodAdi{}, HammaddeOlcuBirimi{};
    QString MamulStokAdi{}, MamulYapKodAdi{}, MamulOlcuBirimi{};
    bool GirisSeriVar = false, CikisSeriVar = false, SerilerOtomatik = false, CikisSerilerOtomatik = false;

    // of the fetch
    double MamulMiktari = 0, TumMamulMiktari = 0, MamulFireMiktari = 0;
    int SarfDepo = 0;
    double AlternatifSarfMikForBilesen = 0;  // in the quantity of the material whose place it takes
    double SarfFireMiktari = 0;              // a share
    double UretimMiktari = 0;                // of the part itself
    double SarfBakiye = 0, UretimBakiye = 0, MinStokMiktari = 0;
    int YMamSiraNo = 0;
    TNDSVal NDSVal{};

    // costs of one unit: of the material, of making it, and the line's share in the product's
    double BirimSarfMaliyet = 0, BirimUretimMaliyet = 0, BirimMamulMaliyet = 0, FiktifMamulMaliyet = 0;

    bool IsEmrindenMi() const { return IncKeyNoSource == isIsEmriRec; }
    bool IsYariMamul() const { return Sinif >= rsYariMamul && Sinif <= rsAltBakiyeYariMamul; }
    bool IsOtomatikRecete() const { return IsYariMamul() && OTOMATIK_URETIM && !IsEmrindenMi(); }
    bool IsSameMaterial(const QString& code, const QString& variant) const;
    bool IsOfProduct(const QString& code, const QString& variant) const  // what is defined for that holds for the line
    {
        return code == MamulKodu && (variant == MamulYapKod || variant == ReceteYapKod);
    }
    double ToplamSarfMiktari() const { return SarfMiktari + SabitFireMiktari; }
    double TumSarfMiktari() const;

    QString BalanceKod() const { return Sinif == rsFiktifUretim ? SarfMamul_Kodu : Ham_Kodu; }
    QString SarfHammaddeKodu() const { return Sinif == rsFiktifUretim ? MamulKodu : Ham_Kodu; }
    QString SarfHammaddeYapKod() const { return Sinif == rsFiktifUretim ? MamulYapKod : HamYapKod; }
    double GetCurrentBalance() const;  // what the line adds to the balance of its stock
    double BakiyeKullanimMiktari(double CurrentBalance, bool pYMStoktanKullan, bool pYMGirdiCikti) const;

    // In this order, once MamulMiktari is known. What would divide by 0 raises a warning that names the stock.
    void PrepareSarfMiktar();
    void PrepareSarfDepo(const TUretimBaseParam& parameter);
    void PrepareSarfFireMiktar(bool FireUygulamasi, bool OzelPrmFireMik);
    void PrepareUretimMiktar(double CurrentBalance, bool StoktanKullan, bool FireVar);
    void SetBalance(double Balance);

    double MaliyetSarfAdedi() const;  // whose cost is that of the stock
    void InitBirimSarfMaliyet() { BirimSarfMaliyet = Sinif == rsFiktifUretim ? 0 : AlisFiyati; }
    void PrepareMaliyet(double Maliyet);  // of making one unit of the part
    void PrepareFiktifMamMaliyet(std::vector<TReceteKalem>& ReceteList) const;

    // as reports of production show the line
    QString RaporMamulKodu() const;
    QString RaporMamulAdi() const;
    QString RaporMamulYapKod() const { return IsYariMamul() ? HamYapKod : MamulYapKod; }
    QString RaporMamulYapKodAdi() const { return IsYariMamul() ? HammaddeYapKodAdi : MamulYapKodAdi; }
    QString RaporOlcuBirimi() const { return Sinif == rsFiktifUretim ? MamulOlcuBirimi : HammaddeOlcuBirimi; }
    double RaporUretimMiktar() const;
    double RaporUretimFire() const;
    double RaporUretimFireMik() const;
    double RaporNetSarfMiktari() const { return (1 - SarfFireMiktari) * SarfMiktari; }
    double RaporNetFireMiktari() const { return SarfMiktari * SarfFireMiktari + SabitFireMiktari; }
    double RaporToplamTutar() const;
    QString Aciklama() const;
};

// OtorecBakma: every part that is a product counts as made by itself.
TReceteSinifi ReceteSinifi(const TReceteKalem& Recete, bool OtorecBakma = false);
TReceteSinifi AlternatifReceteSinifi(const TReceteKalem& Recete, QChar Politika, bool OtorecBakma = false);

// a / b; a warning that names the stock instead of a division by 0
double RecipeQuotient(double dividend, double divisor, const QString& stock);
