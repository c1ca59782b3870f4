// How the need of a stock on a day is balanced with documents. The need (TMRPSipProcessData) holds a link to each thing
// that covers some of it: stock in the depots, an order, a purchase request, a work order; there already, or to be
// made. A document (TSonucMRPProcessBaseData) knows which needs use it, and with that what has to become of it.
#pragma once
#include "module/mrp/rules/run/records.h"
#include <memory>

class TMRPSipProcessData;
class TSonucMRPProcessBaseData;

enum TBelgeTipi : char { btDepo = 'D', btIsemri = 'I', btSiparis = 'S', btTalep = 'T' };

struct TBaglantiBaseDataRec {  // something that covers a need
    TBelgeTipi BelgeTipi = btDepo;
    double Miktar = 0;  // of the need
    QDate TeslimTarihi{};
    TTextId CariKoduRec = 0;
    TTextId IsemriNoRec = 0;
    int SatSip_InckeyNo = 0;                  // the line of an order or a request; 0: not written yet
    int YeniBelgeNo = 0;                      // counts the documents to be made; 0 or less: one that is there
    double YeniYaratilanMiktar = 0;           // that it is made, or made larger, by
    double ToplamBelgeMiktari = 0;            // of the whole document
    QDate BildirimTar{};                      // when it has to be ordered
    bool YukleGec = false, HaberGec = false;  // the days of loading and of ordering are over

    bool MiktarArtirimBaglantisi = false;             // makes a document larger
    bool MiktarArtirimdanKullanimBaglantisi = false;  // uses what another need made it larger by
    bool DevirdenGelenYeniBelgeKullanimi = false;     // uses a new document of an earlier need
    double PlanMiktari = 0, PlandanKullanilanMiktar = 0;
    bool PlandanKullanimDevirMi = false;  // what it uses of the plan was left over by an earlier need

    const mrp::TStokCari* StokCari = nullptr;  // the terms under which it was chosen
    TSonucMRPProcessBaseData* SonucMRPProcessData = nullptr;

    bool IsSupply() const { return BelgeTipi == btSiparis || BelgeTipi == btTalep; }
    bool ChangesQuantity() const { return MiktarArtirimBaglantisi || MiktarArtirimdanKullanimBaglantisi; }
    bool IsPlanned() const { return YeniBelgeNo <= 0 && !ChangesQuantity(); }
};

class TMRPSipProcessData {
public:
    using TLinks = std::vector<TBaglantiBaseDataRec*>;

    TStockKey Stok{};
    double Miktar = 0, YedirilenMiktar = 0;  // needed, and given to it already
    QDate IhtiyacTarihi{};
    TTextId TepeSipNo = 0;  // the customer's order line for which it is
    int TepeSipKont = 0;
    // Of its documents; "Yeni": those that are to be made.
    double StokMiktar = 0, SiparisMiktar = 0, YeniSipMiktar = 0, TalepMiktar = 0, YeniTalepMiktar = 0, IsemriMiktar = 0,
           YeniIsemriMiktar = 0;
    bool BelgeEslesmeLotSizeMiktarFazlaligindan = false;  // a document is larger than needed because of its lots,
    bool BelgeEslesmeMinSipMiktenDolayi = false;          // or of the least order
    std::function<void(TMRPSipProcessData&, TBaglantiBaseDataRec&)> OnBeforeDestroyBaglantiBaseData;

    TMRPSipProcessData() = default;
    TMRPSipProcessData(const TMRPSipProcessData&) = delete;
    ~TMRPSipProcessData() { KullanimlariIptalEt(false); }

    const std::vector<std::unique_ptr<TBaglantiBaseDataRec>>& KarsilamaListesi() const { return links; }
    // NewSonucData: the link makes its document, or makes it larger, by SiparisMiktari.
    TBaglantiBaseDataRec& BaglantiEkle(
        const TBaglantiBaseDataRec& BaglantiData, bool NewSonucData, double SiparisMiktari);
    void BelgeMiktarArttir(TBelgeTipi BelgeTipi, double Quantity, bool YeniBelge);
    void BelgeMiktarAzalt(TBelgeTipi BelgeTipi, double Quantity, bool YeniBelge);  // not below 0
    void KullanimlariIptalEt(bool BelgeleriSifirla);                               // frees all links

    // null: there is none
    TBaglantiBaseDataRec* FindBaglantiData(TBelgeTipi BelgeTipi, int SatSip_InckeyNo) const;
    TBaglantiBaseDataRec* FindNewBaglantiData(TBelgeTipi BelgeTipi, int YeniBelgeNo) const;
    TBaglantiBaseDataRec* GetIsemriBaglanti() const;
    TLinks GetIsEmriBaglantiList() const;
    TLinks GetYeniSipTalepListesi() const;  // those that are made or made larger

    double KalanMiktar() const { return std::max(0.0, Miktar - YedirilenMiktar); }
    double GereksinimMiktari() const { return Miktar - (StokMiktar + SiparisMiktar + TalepMiktar); }
    double MamulGereksinimMiktari() const;
    double ToplamBelgeMiktari() const { return SiparisMiktar + TalepMiktar + IsemriMiktar; }
    double GetYeniYaratilanToplamBelgeMiktari() const;
    double GetYeniYaratilanToplamBelgeMiktari(TBelgeTipi BelgeTipi) const;
    double GetYeniYaratilanFasonMiktari() const;
    double GetYeniYaratilanFasonCariMiktari(TTextId CariKodu) const;
    double GetYeniAcilacakIsemriMiktari() const;
    double GetFasonIsemriBelgeMikari() const;
    double GetPlanlananMiktar(TBelgeTipi BelgeTipi) const;
    double GetDevredenGirisMiktar() const;  // what earlier days left to it

    // Whether the document has to be larger than its needs; the two marks above tell why.
    bool KontrolMinsipMikAndLotSize(const TSonucMRPProcessBaseData& SonucData);

private:
    struct TSums {
        double &all, &made;
    };
    TSums SumsOf(TBelgeTipi kind);
    TLinks Chosen(const auto& fits) const;
    double Sum(const auto& fits, double TBaglantiBaseDataRec::*value) const;
    std::vector<std::unique_ptr<TBaglantiBaseDataRec>> links;
};

enum class TSiparisSonuc : uint8_t {
    ssUpdate,
    ssDelete,
    ssInsert,
    ssCancelInsert,  // it was to be made, and nobody needs it
    ssReserved,      // stays as it is, for those who use it
    ssNone
};

struct TKullanimData {  // what a need uses of a document
    TMRPSipProcessData* MRPSipData = nullptr;
    QDate KullanimTarihi{};
    double KullanimMiktari = 0;
    int PlanItemIndex = -1;
    std::vector<int> CapacityContainerItemList{};  // where its work was placed
};

class TSonucMRPProcessBaseData {
public:
    TStockKey Stok{};
    TTextId FInitBelgeNo = 0;                           // the number under which it was read; none: it is to be made
    QDate EskiTeslimTarihi{}, OnerilenTeslimTarihi{};   // as read, and as the plan wants it
    double SiparisMiktari = 0, EskiSiparisMiktari = 0;  // its quantity, now and as read
    double OnerilenMiktar = 0, TeslimMiktari = 0;       // used by needs, and delivered
    double YoldakiMiktar = 0, YoldakiKullanilmisMiktar = 0;                // on its way, and used of that
    double AyrilmisMiktar = 0;                                             // set aside
    double ToplamKapasitePlanMik = 0;                                      // planned on machines
    const mrp::TStokCari *StokCari = nullptr, *GecerliPolitika = nullptr;  // its terms, and those in force now
    std::vector<TKullanimData> MRPSipList{};

    double KullanilabilirMiktar() const { return std::max(0.0, SiparisMiktari - TeslimMiktari); }
    double KalanMiktar() const { return std::max(0.0, KullanilabilirMiktar() - OnerilenMiktar); }
    double YolKullanilabilirMiktar() const { return YoldakiMiktar - YoldakiKullanilmisMiktar; }
    double OnerilenToplamMiktar() const { return TeslimMiktari + AyrilmisMiktar + OnerilenMiktar + YoldakiMiktar; }
    bool MiktariArtmamisMevcutBelge() const { return FInitBelgeNo && SiparisMiktari <= EskiSiparisMiktari; }
    TSiparisSonuc SiparisSonuc() const;  // what has to become of it

    void YeniKullanimEkle(TKullanimData KullanimData) { MRPSipList.push_back(std::move(KullanimData)); }
    void KullanimlariIptalEt(const TMRPSipProcessData& MRPSipData);  // this need uses it no longer

    // Questions about the planned quantities that needs take of it.
    bool PlandanKullanilanMiktarDevirMi(const TMRPSipProcessData& MRPSipData) const;  // a need of another day does
    struct TPlanUse {
        TMRPSipProcessData* need = nullptr;
        TBaglantiBaseDataRec* link = nullptr;
    };
    TPlanUse SonPlanBaglantisiniGetir() const;  // the last one; null: nobody does
private:
    TPlanUse LastPlanUse(const auto& fits) const;
};
