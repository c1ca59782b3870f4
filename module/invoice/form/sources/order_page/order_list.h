// Open orders and waybills from which a new document can be made: a row a document, or a row a line.
#pragma once
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/document.h"
#include "platform/ui/grid/grid_rows.h"

struct TSiparisListesiData {
    bool Selected = false;
    QDateTime Tarih;
    QString BelgeNo, Tip, CariKodu, CariIsmi;  // Tip: of an order, for home or abroad
    int KN = 0;                                // number of the line in its document
    QDateTime TeslimTarih;
    QString UreticiKodu, StokKodu, StokIsmi, YapKod, YapAcik;
    double Miktar = 0, TeslimMiktar = 0, KalanMiktar = 0;  // without free goods; a parcel counts in its second quantity
    double MalFazMiktar = 0, MalFazTeslimMiktar = 0, MalFazKalanMiktar = 0, Miktar2 = 0;
    int DepoKodu = 0, VadeGunu = 0, DovTip = 0;
    double BrutFiyat = 0, DovTutar = 0;  // both for one unit
    QString SB;                          // S: the goods were set aside for the order
    QString EkAlan1, EkAlan2, RefKod, StharSipNum;
    QString TesCariKod, TesCariIsim, KosulKod, ProjeKodu, Plasiyer, Aciklama, Kod2;
    int BaglantiNo = 0;  // contract
    int LineKey = 0;     // 0: the row is a whole document
    int EBelge = 0, EBelgeTip = 0;
    TSharedTerms Terms{};
};
GRID_FIELDS(TSiparisListesiData, GRID_FIELD(Selected, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(Tarih, .msg = 2318, .width = 114), GRID_FIELD(BelgeNo, .msg = 1114, .width = 152),
    GRID_FIELD(Tip, .msg = 1257, .width = 80), GRID_FIELD(CariKodu, .msg = 943, .width = 90),
    GRID_FIELD(CariIsmi, .msg = 1122, .width = 170), GRID_FIELD(KN, .msg = 996, .width = 76, .hidden = true),
    GRID_FIELD(StokKodu, .msg = 500, .width = 100), GRID_FIELD(StokIsmi, .msg = 1575, .width = 170),
    GRID_FIELD(YapKod, .msg = 2983, .width = 90), GRID_FIELD(Miktar, .msg = 501, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(TeslimMiktar, .msg = 993, .width = 84, .nds = ndstMiktar),
    GRID_FIELD(KalanMiktar, .msg = 994, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(MalFazMiktar, .msg = 1576, .width = 108, .hidden = true, .nds = ndstMiktar),
    GRID_FIELD(MalFazKalanMiktar, .msg = 2039, .width = 146, .nds = ndstMiktar),
    GRID_FIELD(BrutFiyat, .msg = 505, .width = 100, .nds = ndstFiyat), GRID_FIELD(DovTip, .msg = 513, .width = 100),
    GRID_FIELD(DepoKodu, .msg = 508, .width = 106), GRID_FIELD(TeslimTarih, .msg = 519, .width = 118),
    GRID_FIELD(TesCariKod, .msg = 1967, .width = 136, .hidden = true),
    GRID_FIELD(TesCariIsim, .msg = 4811, .width = 170, .hidden = true), GRID_FIELD(KosulKod, .msg = 1907, .width = 106),
    GRID_FIELD(ProjeKodu, .msg = 1588, .width = 104), GRID_FIELD(BaglantiNo, .msg = 1999, .width = 80, .hidden = true),
    GRID_FIELD(Plasiyer, .msg = 518, .width = 90), GRID_FIELD(Aciklama, .msg = 731, .width = 160),
    GRID_FIELD(StharSipNum, .msg = 5488, .width = 152), GRID_FIELD(YapAcik, .msg = 3053, .width = 140),
    GRID_FIELD(UreticiKodu, .msg = 861, .width = 100),
    GRID_FIELD(MalFazTeslimMiktar, .msg = 1577, .width = 156, .nds = ndstMiktar),
    GRID_FIELD(Miktar2, .msg = 502, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(DovTutar, .msg = 1614, .width = 100, .nds = ndstDovFiyat),
    GRID_FIELD(VadeGunu, .msg = 892, .width = 106), GRID_FIELD(SB, .msg = 1828, .width = 50),
    GRID_FIELD(EkAlan1, .msg = 1619, .width = 110), GRID_FIELD(EkAlan2, .msg = 1368, .width = 110),
    GRID_FIELD(RefKod, .msg = 1344, .width = 110))
using TOpenDocuments = std::vector<std::unique_ptr<TSiparisListesiData>>;

enum class TOrderSorting { Number, DeliveryDate, Condition, DocumentDate, StockCode, StockName };

struct TOpenDocumentQuery {
    TAltFat source, target;              // what is listed, and what is to be made of it
    bool lines = false;                  // a row a line
    QString number, customer, delivery;  // empty: any
    TOrderSorting sorting = TOrderSorting::Number;
    bool alsoExceeded = false;  // also orders of which more was delivered than may be
    QString stocks{};           // a query of stock codes, from AskStockRestriction
};
TOpenDocuments OpenDocuments(TXQuery& q, const PARAM& prm, const TOpenDocumentQuery& wanted);

// Why a row may not go into one document with those that are chosen: a message; 0: it may.
int WhyNotWithChosen(const TOpenDocuments& list, const TSiparisListesiData& row, const PARAM& prm, TAltFat target);

// The rules of that which hold for a whole list, whatever is chosen.
int WhyNotInOneList(const TSiparisListesiData& one, const TSiparisListesiData& other, const PARAM& prm, TAltFat target);

struct TPickedDocument {
    QString number, customer;
    QSet<int> lines;         // their keys; none: all that is open
    QSet<QString> places{};  // of those, the lines for these delivery customers; none: for any
};
