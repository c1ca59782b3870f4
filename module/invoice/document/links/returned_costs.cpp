/*
 * Carries a corrected purchase price on to the stored cost of customer returns that were valued
 * from it. The constructor runs before the receipt is saved: it collects returns of the receipt's
 * stocks from the earliest day concerned on, and keeps those whose stored cost is what CostNow
 * still works out. Follow repeats that calculation behind the save and writes the costs that have
 * become different. Both steps leave out the same rows, so that their results can be compared.
 */
#include "module/invoice/document/links/returned_costs.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/params.h"
#include "module/stock/cost_prices.h"

bool TReturnedCosts::TReturned::Costs(double other) const { return RoundToDecimals(cost - other, 2) == 0; }

double TReturnedCosts::TReturned::CostNow() const
{
    const BranchScope there(branch);
    return GetStokBakiyeFiyat(
        GetFatParam(afAFat).MALIYET_TIPI, {.StokKodu = stock, .Tarih = sold.startOfDay()}, pieces, 0, {}, {rows});
}

TReturnedCosts::TReturnedCosts(const TGnlFat& receipt)
{
    const TUstBilgiler& u = receipt.Ust;
    if (!OneOf(receipt.FAltFat, {afAFat, afAIrs, afAmbarG}) || IsReturn(u.Tipi) || SaveLeavesUnfinished(receipt))
        return;
    // Taking the earliest of the old date, the new one and those of the waybills covers a receipt
    // that is moved: from the 10th to the 5th, returns count from the 5th.
    QDateTime since = u.Tarih;  // the goods came, or were to have come
    const auto begin = [&since](const QDateTime& day) { since = IsZeroDate(day) ? since : std::min(since, day); };
    begin(receipt.EskiUst.Tarih);
    for (const TGnlKalemPtr& line : receipt.FGnlKalemler.KlmList())
        begin(line->Irsaliyetar);
    TXQuery q;
    for (q.RecSQL(Sql("select m.inckeyno, m.sube_kodu, m.stok_kodu, d.iadefaturatarihi, m.sthar_gcmik, m.sthar_iaf,"
                      " (select string_agg(o.inckeyno::text, ',') from tblsthar o where o.stok_kodu=m.stok_kodu and"
                      " (o.sube_kodu, o.sthar_ftirsip, o.fisno, o.sthar_aciklama) ="
                      " (m.sube_kodu, m.sthar_ftirsip, m.fisno, m.sthar_aciklama)) as own"
                      " from tblsthar m join tblkalemdetay d on d.refinckeyno=m.inckeyno and d.tablotipi=1"
                      " where m.stok_kodu in %1 and m.sthar_gckod='G' and m.sthar_ftirsip in ('2', '4') and"
                      " m.sthar_iaf>0 and d.iadefaturano is not null and d.iadefaturatarihi>=%2 and"
                      " k_goods_day(m.sthar_tarih, m.sthar_ftirsip, m.irsaliye_no, m.irsaliye_tarih)>=%2"
                      " order by m.sthar_tarih, m.inckeyno",
             StocksOf(receipt.FGnlKalemler), since));
         !q.Eof(); q.Next()) {
        TReturned one{q.Fields(0).AsInteger(), q.Fields(1).AsInteger(), q.Fields(2).AsString(),
            q.Fields(3).AsDateTime().date(), q.Fields(4).AsFloat(), q.Fields(5).AsFloat(), {}};
        for (const QString& row : q.Fields(6).AsString().split(','))
            one.rows += row.toInt();
        returned.push_back(std::move(one));
    }
    // With returns 1, 2 and 3 of one stock, 1 leaves out the rows of 2 and 3, and 2 leaves out 3.
    // This has to come before the filter below: a return that drops out of the list must still be
    // left out of the earlier ones.
    for (size_t i = 0; i < returned.size(); i++)  // each was valued before the next one came
        for (size_t later = i + 1; later < returned.size(); later++)
            if (returned[later].stock == returned[i].stock)
                returned[i].rows += returned[later].key;
    // A stored cost that this calculation does not give was not made by it, so it is not followed.
    std::erase_if(returned, [](const TReturned& one) { return !one.Costs(one.CostNow()); });
    QStringList keys;
    for (const TReturned& one : returned)
        keys += QString::number(one.key);
    if (!keys.isEmpty())
        HoldHeaders("TBLSTHAR", {"L.INCKEYNO In (" + keys.join(',') + ')'});
}

void TReturnedCosts::Follow() const
{
    for (const TReturned& one : returned) {
        const double cost = one.CostNow();
        if (cost <= 0 || one.Costs(cost))
            continue;
        RaiseVersions("TBLSTHAR", {Sql("L.INCKEYNO = %1", one.key)});
        // The right-hand sides read the row as it was: when a cost of 10 becomes 12, a
        // FIRMA_DOVMAL of 5 becomes 6. The constructor read only costs above zero, so the divisor
        // is not zero.
        Database().run(
            Sql("update tblsthar set firma_dovmal = firma_dovmal * %2 / sthar_iaf, sthar_iaf = %2 where inckeyno = %1",
                one.key, cost)
                .toStdString());
    }
}
