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
    bool mayBeDivided = false;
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

static SqlPiece OwnLines(const TGnlFat& invoice)
{
    return {Sql("sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4", int(invoice.FSube_Kodu),
        AltFatKod[invoice.FAltFat], invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod)};
}

static TGoodsOfOrders ReadGoods(
    const SqlPiece& pieces, const SqlPiece& condition, const SqlPiece& mayBeDivided = {"false"})
{
    TGoodsOfOrders goods;
    const CachedRows rows(Database().run(
        Sql("select inckeyno,fisno,stok_kodu,yapkod,sthar_sipnum,stra_sipkont,%1 pieces, %3 divisible from tblsthar i "
            "where %2 order by inckeyno",
            pieces, condition, mayBeDivided)
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back({rows.Integer("inckeyno", row), rows.Integer("stra_sipkont", row), rows.Text("fisno", row),
            rows.Text("stok_kodu", row), rows.Text("yapkod", row), rows.Text("sthar_sipnum", row),
            rows.Float("pieces", row), rows.Text("divisible", row) == "t"});
    return goods;
}

// A line "i" stays whole where rows beside it don't tell which of its pieces they are for.
static SqlPiece MayBeDivided()
{
    QString beside;
    if (db::CatalogueOf("tbldephar"))
        beside = " and not exists (select from tbldephar where stharinc=i.inckeyno)";
    for (const char* table : {"tblidisdetay", "tblyattesvikdetay", "tblefatilacdetay"})
        beside +=
            QString(" and not exists (select from %1 d where d.refinckeyno=i.inckeyno and d.tablotipi=1)").arg(table);
    return {"coalesce(i.l_yedek9,0)=0 and coalesce(i.sthar_malfisk,0)=0 and coalesce(i.exportmik,0)=0 and "
            "k_cost_voucher(array[i.inckeyno]) is null"
        + beside};
}

// Whoever typed a line finds it as it was.
static SqlPiece MayServeInParts()
{
    return {Sql("%1 and exists (select from tblkalemdetay d where d.refinckeyno=i.inckeyno and d.tablotipi=1 and "
                "d.gelenmiktar>0)",
        MayBeDivided())};
}

// So many pieces of a stored line get one of their own, behind the others, with their share of what the line bears.
// Answers its row.
struct TDivision {
    SqlPiece document;  // its lines
    const char* quantity;
    QString changes;  // of the new line: columns and values for jsonb_build_object
};
static int DivideStoredLine(const TGnlFat& invoice, int line, double pieces, const TDivision& how)
{
    const int money = invoice.NDSVal[ndstTutar];
    const auto shares = [](const char* row, const std::vector<std::pair<const char*, int>>& columns) {
        QStringList taken, left;
        for (const auto& [column, decimals] : columns) {
            const QString share =
                QString("trim_scale(round(coalesce(%1.%2,0)*share,%3))").arg(row, column).arg(decimals);
            taken += QString("'%1',%2").arg(column, share);
            left += QString("%1=%1-%2").arg(column, share);
        }
        return std::pair(SqlPiece{taken.join(',')}, SqlPiece{left.join(',')});
    };
    const auto [ofLine, leftOfLine] = shares("l",
        {{how.quantity, 8}, {"sthar_gcmik2", invoice.NDSVal[ndstMiktar]}, {"masrafpayi1", money},
            {"masrafpayi2", money}, {"masrafpayi3", money}});
    const auto [ofDetail, leftOfDetail] = shares(
        "d", {{"gelenmiktar", 8}, {"gekaptutar", money}, {"gekapambalajtutar", money}});
    const auto next = [](const char* table) { return QString::fromStdString(db::CatalogueOf(table)->sequence); };
    const QString statement = Sql(
        "with part as materialized (select inckeyno line, nextval(%1)::int made, %2::numeric/%11 share, "
        "(select max(sira)+1 from tblsthar where %3) place from tblsthar where inckeyno=%4), lines as (insert into "
        "tblsthar select copy.* from part join tblsthar l on l.inckeyno=line, jsonb_populate_record(l, "
        "jsonb_build_object('inckeyno',made,'sira',place,%5,%6)) copy), details as (insert into "
        "tblkalemdetay select copy.* from part join tblkalemdetay d on d.refinckeyno=line and d.tablotipi=1, "
        "jsonb_populate_record(d, jsonb_build_object('inckeyno',nextval(%7),'refinckeyno',made,%8)) copy), own as "
        "(insert into tblstharsahaek select copy.* from part join tblstharsahaek o on o.refinckeyno=line, "
        "jsonb_populate_record(o, jsonb_build_object('refinckeyno',made)) copy), kept as (update tblkalemdetay d "
        "set %9 from part where d.refinckeyno=line and d.tablotipi=1) update tblsthar l set %10 from part where "
        "l.inckeyno=line returning made",
        next("tblsthar"), pieces, how.document, line, SqlPiece{how.changes}, ofLine, next("tblkalemdetay"), ofDetail,
        leftOfDetail, leftOfLine, SqlPiece{how.quantity});
    return CachedRows(Database().run(statement.toStdString())).Integer("made");
}

// All that one order line gets may stand in one line of the invoice, or waybill by waybill, or among further goods that
// came with the invoice, or in several lines. A line that fits goes first, and much before little: each finds its own.
// Answers the rows that find none.
static TGoodsOfOrders GoodsWithoutLine(
    const TGoodsOfOrders& delivered, TGoodsOfOrders& lines, std::vector<TServedOrder>& served)
{
    const auto isFree = [](const TOrderedGoods& row, const TOrderedGoods& line) {
        return line.order.isEmpty() && line.pieces > 1e-8 && row.HasSameGoods(line);
    };
    const auto take = [&](const TOrderedGoods& row, TOrderedGoods& line, double pieces) {
        const double taken = line.mayBeDivided ? std::min(pieces, line.pieces) : line.pieces;
        served.push_back({line.key, row, taken});
        line.pieces -= taken;
        return taken;
    };
    const auto give = [&](const TOrderedGoods& row, double pieces, bool more) {
        TOrderedGoods* found = nullptr;
        for (TOrderedGoods& line : lines)
            if (isFree(row, line) && (more ? line.pieces > pieces : std::abs(line.pieces - pieces) < 1e-8)
                && (!found || line.pieces < found->pieces))
                found = &line;
        return found && take(row, *found, pieces) > 0;
    };
    const auto all = [](const TGoodsOfOrders& rows) {
        return std::accumulate(
            rows.begin(), rows.end(), 0.0, [](double sum, const TOrderedGoods& row) { return sum + row.pieces; });
    };
    std::vector<TGoodsOfOrders> orders;  // what each order line got
    for (const TOrderedGoods& row : delivered) {
        const auto order = std::ranges::find_if(
            orders, [&](const TGoodsOfOrders& rows) { return row.IsForSameOrder(rows[0]); });
        (order == orders.end() ? orders.emplace_back() : *order).push_back(row);
    }
    std::erase_if(orders, [&](const TGoodsOfOrders& rows) { return give(rows[0], all(rows), false); });
    for (TGoodsOfOrders& rows : orders)
        std::erase_if(rows, [&](const TOrderedGoods& row) { return give(row, row.pieces, false); });
    std::erase_if(orders, [](const TGoodsOfOrders& rows) { return rows.empty(); });
    std::ranges::stable_sort(orders, std::greater(), all);
    std::erase_if(orders, [&](const TGoodsOfOrders& rows) { return give(rows[0], all(rows), true); });
    TGoodsOfOrders left;
    for (const TGoodsOfOrders& rows : orders) {
        double missing = all(rows);
        for (TOrderedGoods& line : lines)
            if (missing > 1e-8 && isFree(rows[0], line))
                missing -= take(rows[0], line, missing);
        if (missing > 1e-8)
            left.insert(left.end(), rows.begin(), rows.end());
    }
    return left;
}

// The lines were changed where they are stored. Whoever has the invoice open reads it again, and this object knows.
static void FollowInMemory(TGnlFat& invoice, const auto& change)
{
    RaiseVersions("TBLSTHAR", OwnLines(invoice));
    if (invoice.FSurum)
        NoteHeaderWritten(invoice, invoice.Ust, *invoice.FSurum + 1, false);
    for (const TKalemListesi* list : {&invoice.FGnlKalemler.KlmList(), &invoice.FGnlKalemler.YedKlmList()})
        for (const TGnlKalemPtr& line : *list)
            change(*line);
}

// Of a line that delivers only some of its pieces for an order, those become a line of their own, where it may be
// divided.
static void Serve(TGnlFat& invoice, const TGoodsOfOrders& lines, const std::vector<TServedOrder>& served)
{
    std::map<int, double> left;
    for (const TOrderedGoods& line : lines)
        left[line.key] = line.mayBeDivided ? line.pieces : 0;
    QHash<int, const TOrderedGoods*> whole;  // lines that stay as they are
    bool isDivided = false;
    for (const auto& [line, row, pieces] : served) {
        if (pieces > left[line] - 1e-8) {
            if (!whole.contains(line))
                whole[line] = &row;
            continue;
        }
        const int part = DivideStoredLine(invoice, line, pieces,
            {OwnLines(invoice), "sthar_gcmik",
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
        return RaiseVersions("TBLSTHAR", OwnLines(invoice));  // whoever has it open, also here, reads it again
    FollowInMemory(invoice, [&](TGnlKalem& line) {
        if (const TOrderedGoods* row = whole.value(line.IncKeyNo)) {
            line.STra_SIPNUM = row->order;
            line.STra_SIPKONT = row->place;
            line.OrderOfWaybill = row->key;
        }
    });
}

// What lines of the invoice deliver of orders by themselves, rows that were set aside for it have brought: these get
// the orders, as many pieces as the lines have, and are divided where they have more. So are the lines; those that must
// stay whole wait until all of them was brought, unless the invoice goes. Answers what the lines deliver for the rows.
static std::vector<TServedOrder> HandOrders(const TGnlFat& invoice, TGoodsOfOrders lines, bool invoiceGoes)
{
    std::vector<TServedOrder> served;
    if (lines.empty())
        return served;
    TGoodsOfOrders rows = ReadGoods({"f_yedek3"},
        {Sql("sube_kodu=%1 and sthar_ftirsip=%2 and sthar_aciklama=%3 and irsaliye_no=%4 and yedek13=-1 and "
             "coalesce(sthar_sipnum,'')=''",
            int(invoice.FSube_Kodu), SetAsideKinds(invoice.IsSatisTarafi())[0], invoice.Ust.Cari.Kod,
            invoice.Ust.FatIrs_No)},
        {Sql("%1 and coalesce(f_yedek4,0)=0 and not exists (select from tblseritra where stra_inc=i.inckeyno)",
            MayBeDivided())});
    const auto hand = [&](TOrderedGoods& row, TOrderedGoods& line) {
        const SqlPiece waybill{Sql("sube_kodu=%1 and fisno=%2 and sthar_aciklama=%3", int(invoice.FSube_Kodu),
            row.waybill, invoice.Ust.Cari.Kod)};
        const QString order = Sql("'sthar_sipnum',%1,'stra_sipkont',%2", line.order, line.place);
        TServedOrder& each = served.emplace_back(line.key, row, std::min(row.pieces, line.pieces));
        if (row.mayBeDivided && row.pieces > line.pieces + 1e-8)
            each.row.key = DivideStoredLine(invoice, row.key, line.pieces,
                {waybill, "f_yedek3",
                    Sql("'irs_inckeyno',0,'stra_irskont',(select max(stra_irskont)+1 from tblsthar where %1),%2",
                        waybill, SqlPiece{order})});
        else  // what is left of its line is for none, or for another order: they don't come together again
            Database().runMany(std::vector{Sql("update tblsthar set sthar_sipnum=%1, stra_sipkont=%2 where inckeyno=%3",
                                               line.order, line.place, row.key)
                                               .toStdString(),
                Sql("update tblsthar w set irs_inckeyno=0, (sira,stra_irskont)=(select max(sira)+1,max(stra_irskont)+1 "
                    "from tblsthar where %1) where inckeyno=%2 and exists (select from tblsthar where %1 and "
                    "sira=w.sira and inckeyno<>%2)",
                    waybill, row.key)
                    .toStdString()});
        each.row.order = line.order;
        each.row.place = line.place;
        row.pieces -= each.row.key == row.key ? row.pieces : each.pieces;
        line.pieces -= each.pieces;
    };
    const auto isBrought = [&](const TOrderedGoods& line) {
        double pieces = 0;
        for (const TOrderedGoods& row : rows)
            pieces += row.HasSameGoods(line) ? row.pieces : 0;
        return pieces > line.pieces - 1e-8;
    };
    if (!invoiceGoes)
        std::erase_if(lines, [&](const TOrderedGoods& line) { return !line.mayBeDivided && !isBrought(line); });
    for (const bool fits : {true, false})  // a line that fits goes first
        for (TOrderedGoods& row : rows)
            for (TOrderedGoods& line : lines)
                if (row.pieces > 1e-8 && line.pieces > 1e-8 && row.HasSameGoods(line)
                    && (!fits || std::abs(row.pieces - line.pieces) < 1e-8))
                    hand(row, line);
    return served;
}

static TGoodsOfOrders LinesWithOrders(const TGnlFat& invoice)  // that no waybill has brought so far
{
    return ReadGoods({kPiecesOfRow},
        {Sql("%1 and sthar_sipnum<>'' and coalesce(i_yedek8,0)<>255 and coalesce(yedek13,0)=0 and "
             "coalesce(irs_inckeyno,0)=0",
            OwnLines(invoice))},
        MayServeInParts());
}

void HandOrdersToWaybills(const TGnlFat& invoice) { HandOrders(invoice, LinesWithOrders(invoice), true); }

void DeliverOrders(TGnlFat& invoice, const QStringList& added)
{
    const bool sale = invoice.IsSatisTarafi();
    if (const TGoodsOfOrders own = sale ? TGoodsOfOrders() : LinesWithOrders(invoice); !own.empty())
        if (const std::vector<TServedOrder> served = HandOrders(invoice, own, false); !served.empty())
            Serve(invoice, own, served);
    LeaveOrders(invoice);
    const TGoodsOfOrders delivered = ReadGoods({"f_yedek3"},
        {Sql("sthar_sipnum<>'' and stra_sipkont>0 and coalesce(i_yedek8,0)<>255 and sube_kodu=%1 and sthar_ftirsip=%2 "
             "and "
             "sthar_aciklama=%3 and irsaliye_no=%4 and yedek13=-1",
            int(invoice.FSube_Kodu), SetAsideKinds(sale)[0], invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No)});
    if (delivered.empty())
        return;
    const TGoodsOfOrders lines = ReadGoods({kPiecesOfRow},
        {Sql("%1 and coalesce(irs_inckeyno,0)=0", OwnLines(invoice))}, sale ? SqlPiece{"false"} : MayServeInParts());
    TGoodsOfOrders free = lines;
    std::vector<TServedOrder> served;
    for (const TOrderedGoods& row : GoodsWithoutLine(delivered, free, served)) {
        const auto told = [&](const QString& text) {
            return text.arg(row.waybill, row.stock, FormatAmount(row.pieces), row.order);
        };
        if (sale && added.contains(row.waybill))
            RaiseWarning(told(Msg(21991, "Waybill %1 delivers %3 of the stock %2 for order %4")));
        const bool named =  // goods that came with the invoice are among them
            std::ranges::any_of(lines, [&](const TOrderedGoods& line) { return row.IsForSameOrder(line); })
            || std::ranges::any_of(served, [&](const TServedOrder& each) { return row.IsForSameOrder(each.row); });
        if (!named && invoice.FHata)
            invoice.FHata->Ekle(false, 21992, 0, THataTip::htBilgi,
                told(Msg(21992, "Waybill %1 has delivered %3 of the stock %2 for order %4")));
    }
    if (!served.empty())
        Serve(invoice, lines, served);
}

void LeaveOrders(TGnlFat& invoice)
{
    const auto left = Database().run(
        Sql("update tblsthar set sthar_sipnum=null,stra_sipkont=0,yedek13=0 where %1 and yedek13 in (select inckeyno "
            "from tblsthar where sube_kodu=%2 and sthar_ftirsip=%3 and sthar_aciklama=%4 and irsaliye_no=%5)",
            OwnLines(invoice), int(invoice.FSube_Kodu), SetAsideKinds(invoice.IsSatisTarafi())[0], invoice.Ust.Cari.Kod,
            invoice.Ust.FatIrs_No)
            .toStdString());
    if (left->affected())
        FollowInMemory(invoice, [](TGnlKalem& line) {
            if (line.OrderOfWaybill > 0) {
                line.STra_SIPNUM.clear();
                line.STra_SIPKONT = line.OrderOfWaybill = 0;
            }
        });
}

void BillBesideLines(TGnlFat& invoice, const QStringList& waybills)
{
    const QString statement = Sql(
        "select inckeyno, irs_inckeyno from tblsthar i where %1 and exists (select from tblsthar w where "
        "w.inckeyno=i.irs_inckeyno and w.sthar_ftirsip in ('B','F')) and exists (select from tblsthar w join tblsthar "
        "whole on whole.inckeyno=case when i.l_yedek9>0 then i.l_yedek9 else i.inckeyno end where "
        "w.sube_kodu=i.sube_kodu and w.sthar_ftirsip='4' and w.sthar_aciklama=i.sthar_aciklama and w.fisno in %2 and "
        "w.stok_kodu=whole.stok_kodu and coalesce(w.yapkod,'')=coalesce(whole.yapkod,'') and (w.depo_kodu=i.depo_kodu "
        "or %3) and (w.sthar_gcmik>0 or w.l_yedek9=-1 and w.sthar_gcmik2>0)) and not exists (select from tblseritra "
        "where stra_inc=i.inckeyno)",
        OwnLines(invoice), waybills, MayBeDivided());
    const CachedRows rows(Database().run(statement.toStdString()));
    if (!rows.Found())
        return;
    QStringList lines, madeOf;  // rows of the waybills; others that were joined in a line name that one, too
    for (int row = 0; row < rows.RowCount(); row++) {
        lines += rows.Text("inckeyno", row);
        madeOf += rows.Text("irs_inckeyno", row);
    }
    const CachedRows beside(Database().run(
        Sql("with freed as (update tblsthar set irs_inckeyno=0, irsaliye_no=null, irsaliye_tarih=null, stra_irskont=0, "
            "sthar_sipnum=null, stra_sipkont=0 where inckeyno in (%1)) update tblsthar set yedek13=-1 where "
            "sube_kodu=%2 and sthar_ftirsip in ('B','F') and sthar_aciklama=%3 and irsaliye_no=%4 and (inckeyno in "
            "(%5) or yedek13 in (%5)) returning inckeyno",
            SqlPiece{lines.join(',')}, int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No,
            SqlPiece{madeOf.join(',')})
            .toStdString()));
    QStringList rowsBeside;
    for (int row = 0; row < beside.RowCount(); row++)
        rowsBeside += beside.Text("inckeyno", row);
    if (!rowsBeside.isEmpty())  // beside lines they are of the other kind
        WaybillParking(invoice, WaybillParking::Parts).GiveBack(rowsBeside);
    FollowInMemory(invoice, [&](TGnlKalem& line) {
        if (!lines.contains(QString::number(line.IncKeyNo)))
            return;
        line.Irsaliyeno.clear();
        line.Irsaliyetar = {};
        line.STra_SIPNUM.clear();
        line.Irs_Inckeyno = line.Stra_IrsKont = line.STra_SIPKONT = 0;
    });
}

namespace {
struct TLyingGoods {  // of a line, or of the waybills that the invoice bills beside its lines
    int line = 0, warehouse = 0;
    QString stock, variant, lot;
    double pieces = 0;  // those that have found no place yet
    bool IsSame(const TLyingGoods& other) const { return stock == other.stock && variant == other.variant; }
};
using TLots = std::map<QString, double>;  // pieces without a lot have none
}

static std::vector<TLyingGoods> ReadLyingGoods(const QString& statement)
{
    std::vector<TLyingGoods> goods;
    const CachedRows rows(Database().run(statement.toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        goods.push_back({rows.Integer("line", row), rows.Integer("depo_kodu", row), rows.Text("stok_kodu", row),
            rows.Text("variant", row), rows.Text("lot", row), rows.Float("pieces", row)});
    return goods;
}

static void GiveLots(int line, int part, const TLots& lots)
{
    TSeriListesi left = LoadLineSerials(line), given;
    if (left.empty())
        return;
    for (const auto& [lot, pieces] : lots) {
        const auto others = std::ranges::stable_partition(
            left, [&](const TSeri_Rec& each) { return each.SeriNo == lot; });
        TSeriListesi same(left.begin(), others.begin());
        const TSeriListesi taken = TakeSerials(same, pieces);
        given.insert(given.end(), taken.begin(), taken.end());
        same.insert(same.end(), others.begin(), others.end());
        left = same;
    }
    ReplaceLineSerials({{line, left}, {part, given}});
}

void FollowWarehouses(TGnlFat& invoice)
{
    const QString ofLines = Sql(
        "select i.inckeyno line, i.depo_kodu, i.stok_kodu, coalesce(i.yapkod,'') variant, s.seri_no lot, "
        "coalesce(s.miktar,i.sthar_gcmik) pieces from tblsthar i left join tblseritra s on s.stra_inc=i.inckeyno and "
        "s.miktar>0 where i.inckeyno in (select inckeyno from tblsthar i where %1 and coalesce(irs_inckeyno,0)=0 and "
        "%2) order by i.sira, s.inckeyno",
        OwnLines(invoice), MayBeDivided());
    const QString ofWaybills = Sql(
        "select 0 line, w.depo_kodu, w.stok_kodu, coalesce(w.yapkod,'') variant, s.seri_no lot, "
        "sum(coalesce(s.aktarilan_miktar,w.f_yedek3)) pieces from tblsthar w left join tblseritra s on "
        "s.stra_inc=w.inckeyno and s.aktarilan_miktar>0 where w.sube_kodu=%1 and w.sthar_ftirsip='B' and "
        "w.sthar_aciklama=%2 and w.irsaliye_no=%3 and w.yedek13=-1 group by 2, 3, 4, 5 order by 2",
        int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No);
    std::vector<TLyingGoods> lines = ReadLyingGoods(ofLines), billed = ReadLyingGoods(ofWaybills);
    std::map<int, double> stored;
    for (const TLyingGoods& line : lines)
        stored[line.line] += line.pieces;
    std::map<std::pair<int, int>, TLots> moved;  // lines, and the warehouses where some of their goods are
    for (const bool sameLot : {true, false})
        for (const bool stays : {true, false})
            for (TLyingGoods& line : lines)
                for (TLyingGoods& lying : billed) {
                    const double both = std::min(line.pieces, lying.pieces);
                    if (both <= 1e-8 || !line.IsSame(lying) || (sameLot && line.lot != lying.lot)
                        || (stays && line.warehouse != lying.warehouse))
                        continue;
                    if (line.warehouse != lying.warehouse)
                        moved[{line.line, lying.warehouse}][line.lot] += both;
                    line.pieces -= both;
                    lying.pieces -= both;
                }
    if (moved.empty())
        return;
    for (const auto& [to, lots] : moved) {
        const auto& [line, warehouse] = to;
        double pieces = 0;
        for (const auto& [lot, some] : lots)
            pieces += some;
        if (pieces < stored[line] - 1e-8) {
            const int part = DivideStoredLine(
                invoice, line, pieces, {OwnLines(invoice), "sthar_gcmik", QString("'depo_kodu',%1").arg(warehouse)});
            GiveLots(line, part, lots);
        } else {
            Database().run(Sql("update tblsthar set depo_kodu=%1 where inckeyno=%2", warehouse, line).toStdString());
        }
        stored[line] -= pieces;
    }
    RaiseVersions("TBLSTHAR", OwnLines(invoice));  // whoever has it open, also here, reads it again
    DateByWaybills(invoice);
}

static void DateInvoice(int branch, TAltFat invoice, const QString& number, const QString& customer)
{
    const QChar kind(AltFatKod[invoice]);
    Database().run(Bind("call k_date_billed_goods(%1, %2, %3, %4)", branch, kind, number, customer));
    if (GetFatParam(invoice).IRS_TARIHI_KALSIN == 'E')  // as lines that were made of waybills
        Database().run(Bind(
            "update tblsthar l set sthar_tarih=coalesce(maltarihi,h.tarih) from tblfatuirs h where l.sube_kodu=%1 and "
            "sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4 and coalesce(irs_inckeyno,0)=0 and "
            "h.sube_kodu=l.sube_kodu and h.ftirsip=sthar_ftirsip and h.fatirs_no=fisno and h.cari_kodu=sthar_aciklama "
            "and sthar_tarih<>coalesce(maltarihi,h.tarih)",
            branch, kind, number, customer));
    if (NeededSession().Company().SeriTakibi != 'E')
        return;
    const CachedRows rows(Database().run(
        Bind("select inckeyno from tblsthar where sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4",
            branch, kind, number, customer)));
    QList<int> lines;
    for (int row = 0; row < rows.RowCount(); row++)
        lines += rows.Integer("inckeyno", row);
    RefreshLineSerials(lines);
}

void DateByWaybills(const TGnlFat& invoice)
{
    DateInvoice(invoice.FSube_Kodu, invoice.FAltFat, invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod);
}

void DateInvoicesOf(const TGnlFat& waybill)
{
    const bool sale = waybill.FAltFat == afSIrs;
    const CachedRows invoices(Database().run(
        Sql("select distinct irsaliye_no number from tblsthar where sube_kodu=%1 and sthar_ftirsip in %2 and fisno=%3 "
            "and sthar_aciklama=%4 and irsaliye_no<>'' order by 1",
            int(waybill.FSube_Kodu), SetAsideKinds(sale), waybill.Ust.FatIrs_No, waybill.Ust.Cari.Kod)
            .toStdString()));
    for (int row = 0; row < invoices.RowCount(); row++)
        DateInvoice(waybill.FSube_Kodu, sale ? afSFat : afAFat, invoices.Text("number", row), waybill.Ust.Cari.Kod);
}
