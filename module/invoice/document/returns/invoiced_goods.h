// What an invoice has billed of some goods, what has come back of them, and what it therefore has left. For the files
// beside it.
#pragma once
#include "module/core/format/numbers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/lines/line_record.h"

namespace returned {
struct TGoods {
    QString stock, variant;
    TReturnableLine row;
    int place = 0, currency = 0, unit = 1;
    bool parcel = false;  // its goods have the price
    bool inParcel = false, gift = false;
    bool heldVat = false;              // its document's prices
    bool sent = false;                 // came back by an e-document of ours, which stays as it is
    long double pieces = 0, free = 0;  // the free ones are among them
    // paid for the others, with VAT and without withheld income tax; the same in the line's currency
    long double value = 0, foreign = 0;
    double price = 0;              // of one, before its discounts
    long double rounding = 0;      // what these may be off
    long double taxOfFree = 0;     // special tax of the free ones, with VAT
    bool holdsSpecialTax = false;  // the value: that of purchases may be a part of their cost
    // Pieces whose price an invoice of a price difference has changed since, and what they all cost more, or less.
    long double repriced = 0, rise = 0, foreignRise = 0;
    // Special tax: a rate that comes on top of the value, or an amount that is this part of it, whatever a piece costs.
    double taxOnTop = 0, taxInValue = 0;
};
using TGoodsList = std::vector<TGoods>;

struct TInvoice {
    QString number, official;
    QDateTime day;
    bool heldVat = false;                 // its prices
    double importCosts = 1;               // raise its prices so many times; the supplier got none of them
    TGoodsList billed, returned, stored;  // stored: lines of the document at hand, as they were before

    bool Is(const QString& name) const { return name == official || Bare(name) == Bare(number); }
    static QString Bare(QString number)
    {
        while (number.startsWith('0'))
            number.remove(0, 1);
        return number;
    }
};

// What the pieces that came back have cost at most, and what was given for them.
struct TAccount {
    long double held = 0, back = 0, cost = 0, credited = 0, rounding = 0;
    int currency = 0;  // of the money
    bool HoldsPieces(int decimals) const { return RoundToDecimals(back - held, decimals) <= 0; }
    bool HoldsMoney() const { return credited - cost <= rounding; }
};

struct TAsking {  // whose invoices, and the lines of which return are its own
    TAsking(const TGnlFat& returning)
        : kind(KindOfReturnedInvoice(returning.FAltFat)), own(returning.FAltFat), customer(returning.Ust.Cari.Kod),
          number(returning.Ust.FatIrs_No), branch(returning.FSube_Kodu), decimals(returning.NDSVal[ndstFiyat])
    {}
    TAsking(TAltFat invoice, const QString& code, int inBranch, int priceDecimals)
        : kind(invoice), own(invoice), customer(code), branch(inBranch), decimals(priceDecimals)
    {}
    TAltFat kind, own;
    QString customer, number;
    int branch, decimals;
};

inline bool NamesInvoice(const TGnlKalem& line) { return !line.KalemDetay.IadeFaturaNo.isEmpty(); }
int UnitOf(const TGnlKalem& line);
TGoods GoodsOf(const TGnlFat& document, const TGnlKalem& line);
// Of a stored line; "number" reads its columns.
TGoods StoredGoods(const QString& stock, double taxes, int decimals, const std::function<double(const char*)>& number);
SqlPiece StoredColumns(const char* isTaxed = "h.kdv<>0");

// At several prices the dearest pieces go first: nobody gets more for eight than eight of them can have cost. What was
// sent has credited no more than that, though the invoice was put right since.
TAccount AccountOf(const TGoodsList& billed, const TGoodsList& back, bool inLira = false);
QString Pieces(long double quantity);
QString Money(long double amount, int currency);
TGoodsList Of(const TGoodsList& lines, const QString& stock);
long double PiecesOf(const TGoodsList& lines, const QString& variant);
// A variant of which more comes back than the invoice has, where it names them. "known" are pieces of this return that
// have been saved.
QString ExceededVariant(
    const TGoodsList& billed, const TGoodsList& others, const TGoodsList& now, const TGoodsList& known, int decimals);
TGoodsList Joined(TGoodsList lines, const TGoodsList& more);
// Lines below 0: what the customer gave back with the invoice, against what it bills. It is not there to come back, and
// came from other invoices, unless this one bills the same at its price.
void SettleExchanged(TGoodsList& billed);

// Lines l that name one of the invoices n: its own number with any zeros before it, or the official one. Of these
// stocks; none: of all. Those of waybills that return invoices have taken hold nothing: "all" has them as well.
SqlPiece ReturningLines(TAltFat invoice, const QStringList& stocks = {}, bool all = false);
SqlPiece NamedInvoices(const TAsking& asking, const QStringList& names);
SqlPiece OwnFirst(const TAsking& asking);
std::vector<TInvoice> ReadInvoices(const TAsking& asking, const QStringList& names, const QStringList& stocks);

// What an invoice takes from a waybill has come back already: it stands there until this save sets it aside.
void TakeOff(TGoodsList& returned, int waybillLine, long double pieces);
// What the other lines of the document bring back.
void TakeTyped(TInvoice& invoice, const TGnlFat& document, const QString& stock, const TGnlKalem* replaced);
// What the lines of an invoice have left. Each return took from the line that it names, and what this has not got from
// the others.
TGoodsList LeftOf(const TInvoice& invoice, const QString& stock);
// A free piece that comes back was a free one, though it is typed beside what was paid for: it stands in no other's
// place.
void TakeFreePieces(TGoodsList& billed, TGoods& back);
// Among those that have any left one that suits best.
inline const TGoods& FirstLeft(const TGoodsList& lines, const auto& suits)
{
    const TGoods* first = nullptr;
    for (const TGoods& line : lines)
        if (line.pieces > 0 && (!first || suits(line) > suits(*first)))
            first = &line;
    return first ? *first : lines[0];
}
}
