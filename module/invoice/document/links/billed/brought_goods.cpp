/*
 * Works out from waybill rows what a purchase may take over from them: pieces that have lots, the
 * warehouse of a stock, and the deliveries that make up a line. LotsBeside and PiecesByDelivery
 * look up the waybills billed beside the invoice themselves, while WarehousesOfWaybills is given
 * its list. Without waybills each of them returns an empty result before it builds a statement.
 */
#include "module/invoice/document/links/billed/brought_goods.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/lines/line_list.h"

QHash<QString, double> LotsBeside(const TGnlFat& invoice)
{
    QHash<QString, double> pieces;
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return pieces;
    // Counts the open rows of the waybills together with the rows that this invoice already bills
    // beside its lines. A stock without lots drops out in the join and has no entry in the result.
    const QString statement = Sql(
        "select stock, sum(s.miktar) pieces from (select inckeyno as key, stok_kodu as stock from tblsthar where %1 "
        "union all select key, stock from %2 where beside) goods join tblseritra s on s.stra_inc=key group by stock",
        OpenRows(invoice, waybills), GoodsAside(invoice));
    const CachedRows rows(Database().run(statement.toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        pieces[rows.Text("stock", row)] = rows.Float("pieces", row);
    return pieces;
}

QHash<QString, int> WarehousesOfWaybills(const TGnlFat& invoice, const QStringList& waybills)
{
    QHash<QString, int> warehouses;
    if (waybills.isEmpty())
        return warehouses;
    // The having clause admits a stock only with a single warehouse, so max merely picks that one
    // value.
    const QString statement = Sql("select stok_kodu, max(depo_kodu) warehouse from tblsthar where %1 group by "
                                  "stok_kodu having count(distinct depo_kodu)=1",
        OpenRows(invoice, waybills));
    const CachedRows rows(Database().run(statement.toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        warehouses[rows.Text("stok_kodu", row)] = rows.Integer("warehouse", row);
    return warehouses;
}

std::vector<TDelivery> PiecesByDelivery(const TGnlFat& invoice, const TGnlKalem& line)
{
    const QStringList waybills = WaybillsBeside(invoice);
    if (waybills.isEmpty())
        return {};
    // What a line has had of a waybill came together, whatever it was called.
    const QString statement = Sql(
        "select sum(sthar_gcmik) pieces, depo_kodu warehouse from tblsthar where %1 and stok_kodu=%2 and "
        "coalesce(yapkod,'')=%3 and not exists (select from tblsthar where inckeyno=%4 and malsirasi>0) group by fisno "
        "in %5, sthar_tarih, depo_kodu order by fisno in %5, sthar_tarih, depo_kodu",
        OpenRows(invoice, waybills), line.STra_KOD, line.Yapkod, line.IncKeyNo, WaybillsForOthers(invoice, waybills));
    // Waybills from WaybillsForOthers sort last, as false comes before true, so the line uses up
    // the rest first. If the stored line has a malsirasi above 0, no rows come back and all its
    // pieces end in the last entry below.
    const CachedRows days(Database().run(statement.toStdString()));
    double others = 0;  // lines that come before have them
    for (const TGnlKalemPtr& other : invoice.FGnlKalemler.KlmList())
        if (other->Sira < line.Sira && other->STra_KOD == line.STra_KOD && other->Yapkod == line.Yapkod
            && other->Irsaliyeno.isEmpty())
            others += other->STra_GCMIK;
    std::vector<TDelivery> deliveries;
    double left = line.STra_GCMIK;
    // Earlier lines use up the oldest deliveries first. With 6 pieces for them, deliveries of 5
    // and 8, and a line of 10, the first delivery has nothing free and leaves 1 to deduct; the
    // second has 7 free. The line gets these 7, and 3 remain that no waybill has brought.
    for (int row = 0; row < days.RowCount() && left > 0; row++) {
        const double came = days.Float("pieces", row), free = std::max(0.0, came - others);
        others = std::max(0.0, others - came);
        if (free > 0)
            left -= deliveries.emplace_back(std::min(left, free), days.Integer("warehouse", row)).pieces;
    }
    // Rounding to the decimals of quantities keeps a tiny remainder of the subtractions from
    // becoming a delivery of its own.
    left = RoundToDecimals(left, invoice.NDSVal[ndstMiktar]);
    if (left > 0)
        deliveries.emplace_back(left, line.DEPO_KODU);
    return deliveries;
}
