// What a run of material planning calculates with, and what comes out of it: plain values, without a database. Stocks,
// recipes and plan lines are found by their index.
#pragma once
#include "module/mrp/rules/dates/loading_days.h"
#include "module/mrp/rules/dates/order_policy.h"
#include "module/mrp/rules/dates/work_calendars.h"
#include "module/mrp/rules/params/ids.h"

namespace mrp {

// ---- Stocks and who supplies them

struct TTarihliMiktar {
    QDate Tarih{};
    double Miktar = 0;
};

struct TStokCari {           // a supplier, or the company's own production
    TTextId CariKodu = 0;    // none: own production, or a supplier who is not known yet
    double Oran = 100;       // his share in percent
    TSiparisKurali Kural{};  // least order and lots
    TYuklemeKurali Yukleme{};
    bool SipIsEmri = false;     // gets a work order and no purchase order
    bool Fason = false;         // a subcontractor, to whom the materials go
    bool Fason_Isemri = false;  // one who gets work orders
    char HaberPer = 'G';        // A month, H week, else day: when he has to know of an order, and how long before
    TTeslimSuresi Haber{};

    // When suppliers are chosen by capacity: what he can deliver in a period (A month, C quarter, H week, G day, else
    // year), and what has been ordered from him already.
    char PeryotTipi = 'A';
    double Kapasite = 0;
    std::vector<TTarihliMiktar> Siparisler{};
};

struct TAcikBelgeler {  // what is to come on a day: of orders to suppliers, work orders and purchase requests
    QDate Tarih{};
    double Siparis = 0, IsEmri = 0, Talep = 0;
};

struct TStokMas {  // a stock that is planned, in one variant
    TStockKey Stok{};
    int Aile = -1;                              // the record of all variants, under which this one is planned
    bool MAMULMU = false;                       // has a recipe
    bool OtomatikUretim = false;                // produced together with what needs it
    double FORMUL_TOPLAMI = 1;                  // pieces for which the quantities of its recipe hold
    double ASGARI_STOK = 0, AZAMI_STOK = 0;     // the least and the most to be kept of it
    TTeslimSuresi Uretim{};                     // UretimSuresi, UretimMiktari
    double DEPBAK = 0;                          // in the depots
    std::vector<TAcikBelgeler> AcikBelgeler{};  // by day; of the kinds that count, from AcikBelgeBaslangici on
    std::vector<TStokCari> CariList{};          // who comes first is asked first
};

// ---- Recipes

struct TAlternatifMadde {  // may take the place of a material
    int Stok = -1;
    int Recete = -1;
    int Oncelik = 0;
    double Planlama_Orani = 0;  // percent
    double Miktar = 1;
    bool Miktar_Kat_Sabit = true;  // Miktar stands for that of the material; else it is multiplied with it
    double SabitFire = 0;
};

// A line of a recipe. A line that a revision changes stands there twice: as it is until that day, and as it is from
// then on. Parts of configured products and of revisions by number are lines like all others.
struct THamMadde {
    int Stok = -1;           // index of the stock; lines of stocks that are not planned are left out
    int Recete = -1;         // by which the part is made itself when this recipe asks for it; none: it is not made
    double Miktar = 0;       // for FORMUL_TOPLAMI pieces of the product
    bool MiktarSab = false;  // for any quantity of it
    double FireOrani = 0;    // scrap as a share of the quantity
    double SabitFire = 0;    // and for each work order

    // B: the first by Oncelik that lie in stock, as far as they reach; Y: the first that lies there in full; O: all by
    // their shares; H: only this one
    char MrpAltPol = 'H';
    int Oncelik = 0;
    double PLOran = 0;
    std::vector<TAlternatifMadde> Alternatifler{};  // those of the policy, by Oncelik

    QDate BasTar{}, BitTar{};  // the days of need on which the line holds, both included; none: no limit
    int Revizyon = -1;         // the line of this recipe that follows on it
    char MrpPol = 'H';  // while this one holds, B uses up what is left of it, Y takes it only when all of it is there
};

struct TRecete {
    int Mamul = -1;  // index of the stock
    std::vector<THamMadde> Hammaddeler{};
};

// ---- The run

struct TPlanSatiri {  // in the order in which the plan wants to be served
    int Stok = -1;
    int Recete = -1;  // with its revision, alternative recipe and configuration
    QDate Tarih{};
    double Miktar = 0;
    TTextId SipNo = 0;
    int SipKont = 0;
    bool BAKIYE_KONTROL = false;  // what lies in stock counts for this line, although it doesn't for others
};

struct TAyarlar {
    QDate BasTar{};            // nothing can be had before
    bool MamulKontrol = true;  // what lies in stock counts for planned products, and for what they are made of
    bool BakiyeKontrol = true;
    bool MinimumStokBakiye = false;     // the least to be kept is needed, too
    bool MaxStokTamamla = false;        // and who lacks some is filled up to the most
    bool KapasiteyeGoreSatici = false;  // SATICISECMEYONTEMI K: suppliers get what they can deliver; else their share
    bool DetayliRapor = false;  // for which plan lines each stock is needed; always known for the two that follow
    bool IsemMamul = false, SipSatir = false;  // a work order for each planned product; and for each order line of it
    bool SatMusSip = false, SatMusSipSatir = false;  // the same for orders to suppliers
    bool TalepOlustur = false;                       // MRPTALEPOLUS: purchase requests in place of orders
    bool OtoRecIsemriUret = false;  // OTORECISEMRIURETME E: products that are made by themselves get work
                                    // orders, too, when another product needs them

    bool IsDetayli() const { return DetayliRapor || IsemMamul || SatMusSip; }
};

struct TGirdi {
    TAyarlar Ayarlar;
    std::vector<TStokMas> Stoklar;
    std::vector<TRecete> Receteler;
    std::vector<TPlanSatiri> Plan;
};

// ---- What comes out

struct TMRP {  // a stock on a day on which it is needed
    int Stok = -1;
    QDate Tarih{};
    double UretMik = 0;                                         // needed
    double BrutGerek = 0;                                       // with what is to be kept
    double DevStok = 0, DevSip = 0, DevTalep = 0, DevIsEm = 0;  // brought forward
    double NetGerek = 0;                                        // lacking
    double BugunSipGiris = 0, BugunIsemGiris = 0;  // planned receipts; the latter with the open work orders
    double BugunBakiye = 0;                        // left
    QString Aciklama{};

    double DevBakiye() const { return DevStok + DevSip + DevTalep + DevIsEm; }
    double BugunGiris() const { return BugunSipGiris + BugunIsemGiris; }
};

struct TDetail {  // what a stock is needed for. A planned product is needed for itself.
    int Ham = -1, Mam = -1;
    QDate HamTar{}, MamTar{};
    double HamMik = 0, MamMik = 0;
    double IsEmMik = 0;  // of the day's new orders and work orders
    QDate Hata{};        // when it is needed on a day that is over
    int Tepe = -1;       // plan line
};

struct TMrpSip {  // a proposal
    int Stok = -1;
    QDate Tarih{};  // on which it is loaded, or ready
    double SipMik = 0;
    TTextId Satici_Kodu = 0;
    char Sip_Isemri = 'S';                    // S order, T request, I work order
    QDate SipTar{}, TesTar{}, HaberTar{};     // needed, there, to be ordered
    bool YukleGec = false, HaberGec = false;  // those days are over
    int Tepe = -1;        // plan line for which it is; none: for the stock itself on Tarih, without an order
    int TepeSipKont = 0;  // its order line, when each of them gets a proposal
};

struct TSonuc {
    std::vector<TMRP> MRP;        // stock after stock, each with its days ascending
    std::vector<TDetail> Detail;  // in the same order; empty unless IsDetayli
    std::vector<TMrpSip> MrpSip;
    std::vector<QString> Uyarilar;  // sentences for the user: what was left out, and why
};

}  // namespace mrp
