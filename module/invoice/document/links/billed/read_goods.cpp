/*
 * Reads what a stored purchase bills, what waybills have given it, which of their rows are open,
 * and which lots were typed for it. The server adds up both sides by stock, variant and parcel
 * mark, and the difference becomes what is lacking or too many. As the lines come from the tables,
 * changes that are not saved yet don't count.
 */
#include "module/invoice/document/links/billed/read_goods.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/stored_lines.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/params/param_record.h"

SqlPiece HaveCome(const TGnlFat& invoice)
{
    // The names key, joined, beside, stock and variant are columns of GoodsAside, so the condition
    // fits statements that select from that. Goods beside the lines pass without a look at the
    // lines, as none was made of them.
    return {Sql("(beside or exists (select from tblsthar where %1 and irs_inckeyno in (key, joined) and "
                "stok_kodu=stock and coalesce(yapkod,'')=variant))",
        LinesOfInvoice(invoice))};
}

// The e-invoice had sent 10, of which 8 came, and the line says 8 by now: at the same price the purchase bills 10 all
// the same, as no other invoice asks for the rest. But where waybills are billed in parts, they keep what is given up.
static SqlPiece BilledByLines(const TGnlFat& invoice)
{
    const SqlPiece countsSent{invoice.Prm.IrsaliyeParcalama == 'E' ? "false" : "true"};
    // PostgreSQL's greatest passes over nulls: where the filter lets no detail through, the pieces
    // of the lines stand. In the example they are greatest(8, 10) = 10, and 8 if the price differs
    // or countsSent is false.
    return {Sql("(select stok_kodu as stock, coalesce(yapkod,'') as variant, coalesce(l_yedek9,0)=-1 as is_parcel, "
                "greatest(sum(%1), sum(d.gelenmiktar) filter (where %2 and abs(d.gelenfiyat - case when sthar_dovtip>0 "
                "then sthar_dovfiat else sthar_bf end) < 0.0000001)) as pieces from (select * from tblsthar where %3) "
                "line left join tblkalemdetay d on d.refinckeyno=line.inckeyno and d.tablotipi=1 group by 1, 2, 3)",
        SqlPiece{kStockOfRow}, countsSent, LinesOfInvoice(invoice))};
}

static SqlPiece GivenByWaybills(const TGnlFat& invoice)
{
    // What parcels hold counts with the loose goods, and just the parcels themselves stand apart.
    // The lines are grouped the same way, or the two sides would not meet in the join.
    return {
        Sql("(select stock, variant, parcel=-1 as is_parcel, sum(pieces) as pieces from %1 where %2 group by 1, 2, 3)",
            GoodsAside(invoice), HaveCome(invoice))};
}

TBilledGoods ReadBilledGoods(const TGnlFat& invoice)
{
    // A full join, as goods may be on one side alone: those billed and never given are lacking,
    // those given and not billed are too many.
    const CachedRows rows(Database().run(Sql(
        "select stock, variant, is_parcel, coalesce(billed.pieces, 0) as billed, coalesce(given.pieces, 0) as given "
        "from %1 billed full join %2 given using (stock, variant, is_parcel)",
        BilledByLines(invoice), GivenByWaybills(invoice))
                                             .toStdString()));
    TBilledGoods goods;
    for (int row = 0; row < rows.RowCount(); row++) {
        const TGoodsCode code(rows.Text("stock", row), rows.Text("variant", row));
        // Differences below the decimals of quantities vanish: with 2 decimals, 10 billed and
        // 9.998 given leave 0, which goes into neither map.
        const double lacking = RoundToDecimals(
            rows.Float("billed", row) - rows.Float("given", row), invoice.NDSVal[ndstMiktar]);
        // PostgreSQL writes a boolean as t or f. Parcels given beyond what is billed are not
        // noted; their contents are, among the goods.
        const bool isParcel = rows.Text("is_parcel", row) == "t";
        if (lacking > 0)
            (isParcel ? goods.lackingParcels : goods.lacking)[code] = lacking;
        else if (lacking < 0 && !isParcel)
            goods.tooMany[code] = -lacking;
    }
    return goods;
}

std::vector<TOpenGoods> ReadOpenGoods(const TGnlFat& invoice, const QStringList& waybills)
{
    // TGoodsToTake goes by this order. False sorts before true: WaybillsForOthers last, and within
    // a waybill the rows with an order number after those without.
    const QString statement = Sql(
        "select inckeyno, l_yedek9 parcel, fisno, sthar_tarih, stok_kodu, yapkod, %1 pieces, %2 free from tblsthar "
        "where %3 order by fisno in %4, sthar_tarih, fisno, sthar_sipnum is not null, sira",
        SqlPiece{kStockOfRow}, SqlPiece{kFreeOfRow}, OpenRows(invoice, waybills), WaybillsForOthers(invoice, waybills));
    const CachedRows rows(Database().run(statement.toStdString()));
    std::vector<TOpenGoods> open;
    for (int row = 0; row < rows.RowCount(); row++)
        open.push_back({rows.Integer("inckeyno", row), rows.Integer("parcel", row), rows.Text("fisno", row),
            rows.Date("sthar_tarih", row), {rows.Text("stok_kodu", row), rows.Text("yapkod", row)},
            rows.Float("pieces", row), rows.Float("free", row)});
    return open;
}

std::map<int, double> ReadTypedLots(const TGnlFat& invoice, const std::vector<TOpenGoods>& open)
{
    std::map<int, double> lots;
    // With an empty map ReserveLots reserves nothing, and the order of the rows alone decides.
    if (NeededSession().Company().SeriTakibi != 'E')
        return lots;
    // Lots are added up by the waybill row that their serial belongs to: 3 and 4 pieces of two
    // lots from one row make 7 for it.
    const CachedRows rows(
        Database().run(Bind("select s.stra_inc row, sum(t.pieces) pieces from k_typed_lots(%1::int[], '{}', %2, %3, "
                            "%4) t join tblseritra s on s.inckeyno=t.serial group by 1",
            ArrayCell(open, [](const TOpenGoods& row) { return QString::number(row.key); }), invoice.Ust.FatIrs_No,
            AltFatKod[invoice.FAltFat], SetAsideKinds(invoice.IsSatisTarafi())[0])));
    for (int row = 0; row < rows.RowCount(); row++)
        lots[rows.Integer("row", row)] = rows.Float("pieces", row);
    return lots;
}
