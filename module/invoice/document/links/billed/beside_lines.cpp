/*
 * Adjusts the stored lines of an invoice to waybills that it bills without a link from line to
 * line. BillBesideLines cuts the links that lines still have and marks the waybill rows behind
 * them as billed beside. FollowWarehouses sets the unlinked lines against those goods, then moves
 * or divides lines until their warehouses agree. Both work on the database rows first: the one
 * repeats its change in the lines in memory, the other raises the versions so that they are read
 * again.
 */
#include "module/invoice/document/links/billed/beside_lines.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/invoice/document/links/billed/stored_lines.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/stock/serials/serial_writer.h"
#include <map>

void BillBesideLines(TGnlFat& invoice, const QStringList& waybills)
{
    // Picks the linked lines for which one of the given waybills still has the same stock and
    // variant. A line whose l_yedek9 names another row is compared by the stock of that row. The
    // warehouse may differ only where lines may be divided, and a line with rows in tblseritra is
    // left as it is.
    const QString statement = Sql(
        "select inckeyno, irs_inckeyno from tblsthar i where %1 and exists (select from tblsthar w where "
        "w.inckeyno=i.irs_inckeyno and w.sthar_ftirsip in ('B','F')) and exists (select from tblsthar w join tblsthar "
        "whole on whole.inckeyno=case when i.l_yedek9>0 then i.l_yedek9 else i.inckeyno end where "
        "w.sube_kodu=i.sube_kodu and w.sthar_ftirsip='4' and w.sthar_aciklama=i.sthar_aciklama and w.fisno in %2 and "
        "w.stok_kodu=whole.stok_kodu and coalesce(w.yapkod,'')=coalesce(whole.yapkod,'') and (w.depo_kodu=i.depo_kodu "
        "or %3) and (w.sthar_gcmik>0 or w.l_yedek9=-1 and w.sthar_gcmik2>0)) and not exists (select from tblseritra "
        "where stra_inc=i.inckeyno)",
        LinesOfInvoice(invoice), waybills, MayBeDivided());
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
    // The lines in memory must lose the same fields as the rows above, or they would still name a
    // waybill that the database no longer knows for them.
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
    // Goods of waybills have 0 as their line; only those read from the invoice carry a row here.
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

// Shares the serials of a divided line between it and its new part. For each lot its entries are
// brought to the front and the wanted pieces taken from them; what is left of them, and the other
// lots, stay with the line. A line without serials needs nothing.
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
    // Both lists are handed over in one call, so the part must already have its row.
    ReplaceLineSerials({{line, left}, {part, given}});
}

void FollowWarehouses(TGnlFat& invoice)
{
    // Gives a row for each lot with its own pieces, or one row with the whole quantity where a
    // line has no lots. Lines that still have a link are left out, and none is read where lines
    // may not be divided, so that nothing moves then. The order by sira lets earlier lines choose
    // first.
    const QString ofLines = Sql(
        "select i.inckeyno line, i.depo_kodu, i.stok_kodu, coalesce(i.yapkod,'') variant, s.seri_no lot, "
        "coalesce(s.miktar,i.sthar_gcmik) pieces from tblsthar i left join tblseritra s on s.stra_inc=i.inckeyno and "
        "s.miktar>0 where i.inckeyno in (select inckeyno from tblsthar i where %1 and coalesce(irs_inckeyno,0)=0 and "
        "%2) order by i.sira, s.inckeyno",
        LinesOfInvoice(invoice), MayBeDivided());
    const QString ofWaybills = Sql(
        "select 0 line, warehouse depo_kodu, stock stok_kodu, variant, s.seri_no lot, "
        "sum(coalesce(s.aktarilan_miktar,pieces)) pieces from %1 left join tblseritra s on s.stra_inc=key and "
        "s.aktarilan_miktar>0 where beside and whole group by 2, 3, 4, 5 order by 2",
        GoodsAside(invoice));
    std::vector<TLyingGoods> lines = ReadLyingGoods(ofLines), billed = ReadLyingGoods(ofWaybills);
    // The sum over the lots of a line, needed below to tell whether all of it moves or only a
    // part.
    std::map<int, double> stored;
    for (const TLyingGoods& line : lines)
        stored[line.line] += line.pieces;
    std::map<std::pair<int, int>, TLots> moved;  // lines, and the warehouses where some of their goods are
    // Four passes, from the best match to the loosest: same lot and warehouse, same lot elsewhere,
    // another lot in the same warehouse, then whatever is left. A line of 10 in warehouse 1, with
    // 6 pieces lying there and 4 in warehouse 2, all without lots, uses up the 6 first and has
    // only 4 noted as moved.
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
                    // Pieces that stay where they are count as placed too, otherwise a later pass
                    // would move them.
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
        // A line is divided as long as some of it remains; the last share takes the row itself
        // along. Of 10 pieces with 4 for warehouse 2 and 6 for warehouse 3, the 4 become a new
        // part, 6 remain stored, and the row then moves to warehouse 3 whole.
        if (pieces < stored[line] - 1e-8) {
            const int part = DivideStoredLine(invoice, line, pieces,
                {LinesOfInvoice(invoice), "sthar_gcmik", QString("'depo_kodu',%1").arg(warehouse)});
            GiveLots(line, part, lots);
        } else {
            Database().run(Sql("update tblsthar set depo_kodu=%1 where inckeyno=%2", warehouse, line).toStdString());
        }
        stored[line] -= pieces;
    }
    RaiseVersions("TBLSTHAR", LinesOfInvoice(invoice));  // whoever has it open, also here, reads it again
    // Comes after the dividing, since the new parts are rows that need their dates as well.
    DateByWaybills(invoice);
}
