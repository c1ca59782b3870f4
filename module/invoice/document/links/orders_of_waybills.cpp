#include "module/invoice/document/links/orders_of_waybills.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/stored_lines.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/base/errors.h"
#include <map>
#include <numeric>

namespace {
struct TOrderedGoods {  // a row that was set aside, or a line of the invoice that may deliver it
    int key = 0, place = 0;
    QString waybill, stock, variant, order;
    double pieces = 0;
    bool mayBeDivided = false, isTyped = false;
    bool HasSameGoods(const TOrderedGoods& line) const { return line.stock == stock && line.variant == variant; }
    bool IsForSameOrder(const TOrderedGoods& row) const
    {
        return HasSameGoods(row) && row.order == order && row.place == place;
    }
};
using TGoodsOfOrders = std::vector<TOrderedGoods>;
struct TServedOrder {  // so many pieces of a line deliver what this row of a waybill has brought for its order
    int line = 0;
    TOrderedGoods row;
    double pieces = 0;
};
}

static TGoodsOfOrders ReadGoods(
    const SqlPiece& pieces, const SqlPiece& condition, const SqlPiece& mayBeDivided = {"false"})
{
    TGoodsOfOrders goods;
    const CachedRows rows(Database().run(
        Sql("select inckeyno,fisno,stok_kodu,yapkod,sthar_sipnum,stra_sipkont,%1 pieces, %3 divisible, not exists "
            "(select from tblkalemdetay d where d.refinckeyno=i.inckeyno and d.tablotipi=1 and d.gelenmiktar>0) typed "
            "from tblsthar i where %2 order by inckeyno",
            pieces, condition, mayBeDivided)
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back({rows.Integer("inckeyno", row), rows.Integer("stra_sipkont", row), rows.Text("fisno", row),
            rows.Text("stok_kodu", row), rows.Text("yapkod", row), rows.Text("sthar_sipnum", row),
            rows.Float("pieces", row), rows.Text("divisible", row) == "t", rows.Text("typed", row) == "t"});
    return goods;
}

static SqlPiece RowsSetAside(const TGnlFat& invoice)  // of its waybills
{
    return {Sql("sube_kodu=%1 and sthar_ftirsip=%2 and sthar_aciklama=%3 and irsaliye_no=%4", int(invoice.FSube_Kodu),
        SetAsideKinds(invoice.IsSatisTarafi())[0], invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No)};
}

static double PiecesOf(const TGoodsOfOrders& rows)
{
    return std::accumulate(
        rows.begin(), rows.end(), 0.0, [](double sum, const TOrderedGoods& row) { return sum + row.pieces; });
}

static std::vector<TGoodsOfOrders> ByOrderLine(const TGoodsOfOrders& delivered)
{
    std::vector<TGoodsOfOrders> orders;
    for (const TOrderedGoods& row : delivered) {
        const auto order = std::ranges::find_if(
            orders, [&](const TGoodsOfOrders& rows) { return row.IsForSameOrder(rows[0]); });
        (order == orders.end() ? orders.emplace_back() : *order).push_back(row);
    }
    return orders;
}

namespace {
// Lines of the invoice that have no order yet take those of goods that waybills have delivered.
class TTakingLines {
public:
    TTakingLines(TGoodsOfOrders& invoiceLines, std::vector<TServedOrder>& taken) : lines(invoiceLines), served(taken) {}

    bool TakeWhole(const TOrderedGoods& row, double pieces)  // by a line that has just so many
    {
        return TakeBySmallest(row, pieces, [=](double has) { return std::abs(has - pieces) < 1e-8; });
    }
    bool TakeAmongOthers(const TOrderedGoods& row, double pieces)  // by one that has more
    {
        return TakeBySmallest(row, pieces, [=](double has) { return has > pieces; });
    }
    double TakeInParts(const TOrderedGoods& row, double pieces)  // by several; answers what is left
    {
        for (TOrderedGoods& line : lines)
            if (pieces > 1e-8 && IsFree(row, line))
                pieces -= Take(row, line, pieces);
        return pieces;
    }
private:
    static bool IsFree(const TOrderedGoods& row, const TOrderedGoods& line)
    {
        return line.order.isEmpty() && line.pieces > 1e-8 && row.HasSameGoods(line);
    }
    double Take(const TOrderedGoods& row, TOrderedGoods& line, double pieces)
    {
        const double taken = line.mayBeDivided ? std::min(pieces, line.pieces) : line.pieces;
        served.push_back({line.key, row, taken});
        line.pieces -= taken;
        return taken;
    }
    bool TakeBySmallest(const TOrderedGoods& row, double pieces, const auto& suits)
    {
        TOrderedGoods* found = nullptr;
        for (TOrderedGoods& line : lines)
            if (IsFree(row, line) && suits(line.pieces) && (!found || line.pieces < found->pieces))
                found = &line;
        return found && Take(row, *found, pieces) > 0;
    }
    TGoodsOfOrders& lines;
    std::vector<TServedOrder>& served;
};
}

// All that one order line gets may stand in one line of the invoice, or waybill by waybill, or among further goods that
// came with the invoice, or in several lines. A line that fits goes first, and much before little: each finds its own.
// Answers the rows that find none.
static TGoodsOfOrders GoodsWithoutLine(
    const TGoodsOfOrders& delivered, TGoodsOfOrders& lines, std::vector<TServedOrder>& served)
{
    TTakingLines taking(lines, served);
    std::vector<TGoodsOfOrders> orders = ByOrderLine(delivered);
    std::erase_if(orders, [&](const TGoodsOfOrders& rows) { return taking.TakeWhole(rows[0], PiecesOf(rows)); });
    for (TGoodsOfOrders& rows : orders)
        std::erase_if(rows, [&](const TOrderedGoods& row) { return taking.TakeWhole(row, row.pieces); });
    std::erase_if(orders, [](const TGoodsOfOrders& rows) { return rows.empty(); });
    std::ranges::stable_sort(orders, std::greater(), PiecesOf);
    std::erase_if(orders, [&](const TGoodsOfOrders& rows) { return taking.TakeAmongOthers(rows[0], PiecesOf(rows)); });
    TGoodsOfOrders left;
    for (const TGoodsOfOrders& rows : orders)
        if (taking.TakeInParts(rows[0], PiecesOf(rows)) > 1e-8)
            left.insert(left.end(), rows.begin(), rows.end());
    return left;
}

// Whoever typed a line finds it as it was, unless several orders wait for its goods.
static bool StaysWhole(const TOrderedGoods& line, const std::vector<TServedOrder>& served)
{
    return !line.mayBeDivided || (line.isTyped && std::ranges::count(served, line.key, &TServedOrder::line) < 2);
}

// Of a line that delivers only some of its pieces for an order, those become a line of their own, where it may be
// divided.
static void Serve(TGnlFat& invoice, const TGoodsOfOrders& lines, const std::vector<TServedOrder>& served)
{
    std::map<int, double> left;
    for (const TOrderedGoods& line : lines)
        left[line.key] = StaysWhole(line, served) ? 0 : line.pieces;
    QHash<int, const TOrderedGoods*> whole;  // lines that stay as they are
    bool isDivided = false;
    for (const auto& [line, row, pieces] : served) {
        if (pieces > left[line] - 1e-8) {
            if (!whole.contains(line))
                whole[line] = &row;
            continue;
        }
        const int part = DivideStoredLine(invoice, line, pieces,
            {LinesOfInvoice(invoice), "sthar_gcmik",
                Sql("'sthar_sipnum',%1,'stra_sipkont',%2,'yedek13',%3", row.order, row.place, row.key)});
        if (TSeriListesi lots = LoadLineSerials(line); !lots.empty()) {
            const TSeriListesi ofPart = TakeSerials(lots, pieces);
            ReplaceLineSerials({{line, lots}, {part, ofPart}});
        }
        left[line] -= pieces;
        isDivided = true;
    }
    const auto column = [&](auto text) { return ArrayCell(whole.keys(), text); };
    Database().run(Bind(
        "update tblsthar l set sthar_sipnum=d.number,stra_sipkont=d.place,yedek13=d.row from unnest(%1::int[],"
        "%2::text[],%3::int[],%4::int[]) d (line,number,place,row) where l.inckeyno=d.line",
        column([](int line) { return QString::number(line); }), column([&](int line) { return whole[line]->order; }),
        column([&](int line) { return QString::number(whole[line]->place); }),
        column([&](int line) { return QString::number(whole[line]->key); })));
    if (isDivided)
        return RaiseVersions("TBLSTHAR", LinesOfInvoice(invoice));  // whoever has it open, also here, reads it again
    FollowInMemory(invoice, [&](TGnlKalem& line) {
        if (const TOrderedGoods* row = whole.value(line.IncKeyNo)) {
            line.STra_SIPNUM = row->order;
            line.STra_SIPKONT = row->place;
            line.OrderOfWaybill = row->key;
        }
    });
}

// The row of a waybill gets the order of that line, for as many pieces as the line has.
static TServedOrder HandOrder(const TGnlFat& invoice, const TOrderedGoods& row, const TOrderedGoods& line)
{
    const SqlPiece waybill{Sql(
        "sube_kodu=%1 and fisno=%2 and sthar_aciklama=%3", int(invoice.FSube_Kodu), row.waybill, invoice.Ust.Cari.Kod)};
    TServedOrder served{line.key, row, std::min(row.pieces, line.pieces)};
    served.row.order = line.order;
    served.row.place = line.place;
    if (row.mayBeDivided && row.pieces > line.pieces + 1e-8)
        served.row.key = DivideStoredLine(invoice, row.key, line.pieces,
            {waybill, "f_yedek3",
                Sql("'irs_inckeyno',0,'stra_irskont',(select max(stra_irskont)+1 from tblsthar where %1),"
                    "'sthar_sipnum',%2,'stra_sipkont',%3",
                    waybill, line.order, line.place)});
    else  // what is left of its line is for none, or for another order: they don't come together again
        Database().runMany(std::vector{Sql("update tblsthar set sthar_sipnum=%1, stra_sipkont=%2 where inckeyno=%3",
                                           line.order, line.place, row.key)
                                           .toStdString(),
            Sql("update tblsthar w set irs_inckeyno=0, (sira,stra_irskont)=(select max(sira)+1,max(stra_irskont)+1 "
                "from tblsthar where %1) where inckeyno=%2 and exists (select from tblsthar where %1 and "
                "sira=w.sira and inckeyno<>%2)",
                waybill, row.key)
                .toStdString()});
    return served;
}

// What lines of the invoice deliver of orders by themselves, rows that were set aside for it have brought: these get
// the orders, as many pieces as the lines have, and are divided where they have more. So are the lines; those that must
// stay whole wait until all of them was brought, unless the invoice goes. Answers what the lines deliver for the rows.
static std::vector<TServedOrder> HandOrders(const TGnlFat& invoice, TGoodsOfOrders lines, bool invoiceGoes)
{
    if (lines.empty())
        return {};
    TGoodsOfOrders rows = ReadGoods({"f_yedek3"},
        {Sql("%1 and yedek13=-1 and coalesce(sthar_sipnum,'')=''", RowsSetAside(invoice))},
        {Sql("%1 and coalesce(f_yedek4,0)=0 and not exists (select from tblseritra where stra_inc=i.inckeyno)",
            MayBeDivided())});
    const auto isBrought = [&](const TOrderedGoods& line) {
        double pieces = 0;
        for (const TOrderedGoods& row : rows)
            pieces += row.HasSameGoods(line) ? row.pieces : 0;
        return pieces > line.pieces - 1e-8;
    };
    if (!invoiceGoes)
        std::erase_if(lines, [&](const TOrderedGoods& line) { return !line.mayBeDivided && !isBrought(line); });
    std::vector<TServedOrder> served;
    for (const bool fits : {true, false})  // a line that fits goes first
        for (TOrderedGoods& row : rows)
            for (TOrderedGoods& line : lines) {
                if (row.pieces <= 1e-8 || line.pieces <= 1e-8 || !row.HasSameGoods(line)
                    || (fits && std::abs(row.pieces - line.pieces) >= 1e-8))
                    continue;
                const TServedOrder& each = served.emplace_back(HandOrder(invoice, row, line));
                row.pieces -= each.row.key == row.key ? row.pieces : each.pieces;
                line.pieces -= each.pieces;
            }
    return served;
}

static TGoodsOfOrders LinesWithOrders(const TGnlFat& invoice)  // that no waybill has brought so far
{
    TGoodsOfOrders lines = ReadGoods({kPiecesOfRow},
        {Sql("%1 and sthar_sipnum<>'' and coalesce(i_yedek8,0)<>255 and coalesce(yedek13,0)=0 and "
             "coalesce(irs_inckeyno,0)=0",
            LinesOfInvoice(invoice))},
        MayBeDivided());
    for (TOrderedGoods& line : lines)
        line.mayBeDivided = line.mayBeDivided && !line.isTyped;
    return lines;
}

void HandOrdersToWaybills(const TGnlFat& invoice) { HandOrders(invoice, LinesWithOrders(invoice), true); }

static void TellUndelivered(const TGnlFat& invoice, const TOrderedGoods& row, bool mustDeliver)
{
    const auto told = [&](const QString& text) {
        return text.arg(row.waybill, row.stock, FormatAmount(row.pieces), row.order);
    };
    if (mustDeliver)
        RaiseWarning(told(Msg(21991, "Waybill %1 delivers %3 of the stock %2 for order %4")));
    if (invoice.FHata)
        invoice.FHata->Ekle(false, 21992, 0, THataTip::htBilgi,
            told(Msg(21992, "Waybill %1 has delivered %3 of the stock %2 for order %4")));
}

void DeliverOrders(TGnlFat& invoice, const QStringList& added)
{
    const bool sale = invoice.IsSatisTarafi();
    if (const TGoodsOfOrders own = sale ? TGoodsOfOrders() : LinesWithOrders(invoice); !own.empty())
        if (const std::vector<TServedOrder> served = HandOrders(invoice, own, false); !served.empty())
            Serve(invoice, own, served);
    LeaveOrders(invoice);
    const TGoodsOfOrders delivered = ReadGoods({"f_yedek3"},
        {Sql("%1 and yedek13=-1 and sthar_sipnum<>'' and stra_sipkont>0 and coalesce(i_yedek8,0)<>255",
            RowsSetAside(invoice))});
    if (delivered.empty())
        return;
    const TGoodsOfOrders lines = ReadGoods({kPiecesOfRow},
        {Sql("%1 and coalesce(irs_inckeyno,0)=0", LinesOfInvoice(invoice))}, sale ? SqlPiece{"false"} : MayBeDivided());
    TGoodsOfOrders free = lines;
    std::vector<TServedOrder> served;
    for (const TOrderedGoods& row : GoodsWithoutLine(delivered, free, served)) {
        const bool mustDeliver = sale && added.contains(row.waybill);
        const bool named =  // goods that came with the invoice are among them
            std::ranges::any_of(lines, [&](const TOrderedGoods& line) { return row.IsForSameOrder(line); })
            || std::ranges::any_of(served, [&](const TServedOrder& each) { return row.IsForSameOrder(each.row); });
        if (mustDeliver || !named)
            TellUndelivered(invoice, row, mustDeliver);
    }
    if (!served.empty())
        Serve(invoice, lines, served);
}

void LeaveOrders(TGnlFat& invoice)
{
    const auto left = Database().run(
        Sql("update tblsthar set sthar_sipnum=null,stra_sipkont=0,yedek13=0 where %1 and yedek13 in (select inckeyno "
            "from tblsthar where %2)",
            LinesOfInvoice(invoice), RowsSetAside(invoice))
            .toStdString());
    if (left->affected())
        FollowInMemory(invoice, [](TGnlKalem& line) {
            if (line.OrderOfWaybill > 0) {
                line.STra_SIPNUM.clear();
                line.STra_SIPKONT = line.OrderOfWaybill = 0;
            }
        });
}
