// An invoice with lines of its own takes goods of its waybills: those that it bills, no more and no less. This divides
// what it bills among their rows; it reads and writes nothing.
#pragma once
#include "module/invoice/lines/waybills/waybill_parking.h"

using TGoodsCode = std::pair<QString, QString>;  // stock and variant
using TPiecesOfGoods = std::map<TGoodsCode, double>;

struct TBilledGoods {                        // beside what waybills have given the invoice
    TPiecesOfGoods lacking, lackingParcels;  // billed, and not given yet; what parcels hold is among the goods
    TPiecesOfGoods tooMany;                  // given, and not billed any more
};

struct TOpenGoods {  // a row of a waybill
    int key = 0, parcel = 0;
    QString waybill;
    QDateTime day;
    TGoodsCode goods;
    double pieces = 0, free = 0;

    bool IsLoose() const { return parcel == 0; }
    bool IsParcel() const { return parcel == -1; }
    bool IsIn(const TOpenGoods& other) const { return parcel == other.key; }
};

struct TTakenGoods {
    const TOpenGoods* row = nullptr;
    double pieces = 0;
    TWaybillPart Part() const { return {row->key, pieces, std::max(0.0, pieces - (row->pieces - row->free))}; }
};

class TGoodsToTake {
public:
    // Rows that come first are taken first.
    TGoodsToTake(const std::vector<TOpenGoods>& rows, const TBilledGoods& billed, int decimals);

    void ReserveParcels();                                 // they came as such, whatever else brought the same goods
    void ReserveLots(const std::map<int, double>& typed);  // pieces by row: the invoice names just these
    std::vector<TTakenGoods> Take();
private:
    std::vector<const TOpenGoods*> ContentsOf(const TOpenGoods& parcel) const;
    double ShareBilled(const std::vector<const TOpenGoods*>& contents);
    void Reserve(const TOpenGoods& row, double pieces);
    void TakeLoose(const TOpenGoods& row);
    void TakeParcel(const TOpenGoods& parcel);

    const std::vector<TOpenGoods>& open;
    TPiecesOfGoods left, parcelsLeft;  // of what is billed, for rows that nothing is reserved for
    std::map<int, double> reserved;    // by row
    std::vector<TTakenGoods> taken;
    const int decimals;
};
