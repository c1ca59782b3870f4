// Lines of orders, waybills, requests and offers that a new line may still take over.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/lines/parcels.h"
#include <QScopeGuard>
#include <map>
#include <set>

struct TSipKalanSorgu {
    TXQuery* Q = nullptr;
    bool Transaction = false;  // the rows stay locked until the caller's transaction ends
    TGnlFatNo GnlSipNo;        // none of these: any
    QString StokKod, PlasKod;
    QStringList Stoklar;         // one of these; none: any
    int SipKontNo = -1;          // line number
    bool TesMik = false;         // only lines that something was delivered of
    TAltFat SipAltFat = afSSip;  // or what invoices hold of waybills
    bool HTurControl = true;     // without closed lines
    bool KoliStok = true;        // parcels and single lines, not what the parcels hold
    int BaglantiNo = 0;          // contract
    bool MasterBilesen = false;  // parcels with what they hold
    TCariKodu TesCariKod, CariKod;
    TFatTip FaturaTipi = ftBos;  // with TipKontrol: export, or domestic
    bool TipKontrol = false;
    int Inckey_No = 0;           // with a number and without a line number: this line, and what the parcel holds
    bool TumParcali = false;     // of all branches
    bool Local_Depo = false;     // depot transfers are counted apart: what they delivered
    bool SilmeKontrol = false;   // transfers count as well
    bool PlanKontrol = true;     // without planned lines
    bool SipIhrTipKont = false;  // open orders of either side of the border
};

struct TSipKalanKalem {
    TText<35> StokKodu;
    TText<15> FisNo;
    int KontNo = 0, DepoKodu = 0;
    double Miktar = 0, MalFazlasi = 0;            // what the line holds, without its free goods, and these
    double KalanMiktar = 0, KalanMalFazlasi = 0;  // misleading names: see Delivered
    double SevkKalanMiktar = 0;                   // of it on dispatches
    int IncKeyNo = 0;
    double BirimFiyat = 0;
    QDateTime TeslimTarihi;
    QChar SipTuru, HTur;
    int LYedek9 = 0;  // -1 a parcel, above 0 the key of the parcel that holds the line
    double FiyatNet = 0, Kdv = 0;
    int BaglantiNo = 0;
    double GenIsk1 = 0, GenIsk2 = 0, GenIsk3 = 0;
    QDateTime Tarih;
    TText<15> YapKod;
    TText<255> YapAcik;
    TText<15> ProjeKodu;
    int Sira = 0;
    bool KdvDahil = false;                            // the prices of its document hold VAT
    double Delivered() const { return KalanMiktar; }  // of them, or waits on a dispatch
    double DeliveredFree() const { return KalanMalFazlasi; }
    double Acik() const { return Miktar - Delivered(); }
    double AcikMalFazlasi() const { return MalFazlasi - DeliveredFree(); }
};
struct TSipKalanListe : std::vector<TSipKalanKalem> {};  // by number, line, stock and warehouse

// What an order has left for whoever delivers it, or gives goods back to a document that was made of it. The surplus
// that the customer takes counts, and a closed line has nothing left. Less than 0: more was delivered.
struct TOrderLeft {
    QString stock;
    double ordered = 0, delivered = 0, left = 0;
    bool bearsCosts = false;
};
using TOrderPlace = std::pair<QString, int>;  // number and line
// Of these lines those that have less left than they are to give. One that is gone has nothing.
std::map<TOrderPlace, TOrderLeft> OrdersWithLess(
    TGnlFat& document, int branch, const std::map<TOrderPlace, double>& wanted);

// Steps of conditions count on all that was ordered, whatever part of it a document delivers or bills. What left
// without an order counts as its waybill had it.
class TWholeOrders {
public:
    TWholeOrders() = default;
    TWholeOrders(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines);  // read at once
    double Of(const TGnlKalem& line) const;  // what it holds itself, where no order holds more
    auto Held(TGnlKalem& line) const         // by the line, until the end of the block
    {
        return qScopeGuard([&line, goods = std::exchange(Goods(line), Of(line))] { Goods(line) = goods; });
    }
private:
    void ReadOrders(const TGnlFat& document, const std::set<TOrderPlace>& places);
    void ReadWaybills(const TGnlFat& document, const std::set<TOrderPlace>& places);
    std::map<TOrderPlace, double> ordered, delivered;
};
