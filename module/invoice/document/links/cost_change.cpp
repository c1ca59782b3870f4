/*
 * Carries a changed purchase cost on to what was valued by it. The constructor has to run before
 * the receipt is written: it finds the earliest day concerned, the customers' returns whose cost
 * was worked out, and the stocks that slips and transfers have moved. Follow runs after the write,
 * in the same transaction, and values those returns anew; the moved stocks wait for the commit.
 * For a receipt that changes no costs both lists stay empty, and Follow does nothing.
 */
#include "module/invoice/document/links/cost_change.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/params.h"
#include "module/stock/cost_prices.h"

// Equal to two decimals: 12.501 and 12.50 are the same cost, 12.51 is another.
bool TCostChange::TReturned::Costs(double other) const { return RoundToDecimals(cost - other, 2) == 0; }

// The cost as of the day of the original sale, not of the return, and in the branch of the return,
// which BranchScope sets for the length of the call.
double TCostChange::TReturned::CostNow(TStocksRead& stocks) const
{
    const BranchScope there(branch);
    return GetStokBakiyeFiyat(GetFatParam(afAFat).MALIYET_TIPI, {.StokKodu = stock, .Tarih = sold.startOfDay()}, pieces,
        0, {}, {rows}, true, &stocks);
}

// The first four kinds count whatever their type, the two sales kinds only as returns.
static bool ChangesCosts(const TGnlFat& document)
{
    const bool comes = OneOf(document.FAltFat, {afAFat, afAIrs, afAmbarG, afDepo}),
               goesBack = OneOf(document.FAltFat, {afSFat, afSIrs}) && IsReturn(document.Ust.Tipi);
    return (comes || goesBack) && !SaveLeavesUnfinished(document);
}

TCostChange::TCostChange(TGnlFat& receipt) : receipt(receipt)
{
    if (!ChangesCosts(receipt))
        return;
    const TUstBilgiler& u = receipt.Ust;
    // The earliest of the new date, the stored one and the lines' waybill dates; empty dates are
    // passed over. An invoice moved from 5 to 10 March with a waybill of 1 March gives 1 March.
    since = u.Tarih.date();  // the goods came, or were to have come
    const auto begin = [&](const QDateTime& day) { since = IsZeroDate(day) ? since : std::min(since, day.date()); };
    begin(receipt.EskiUst.Tarih);
    // Deleted and stored rows are looked up by key in tblsthar, so that a stock which the save
    // takes off a line is followed too. After the write that stock could no longer be found there.
    QSet<int> rows = receipt.FGnlKalemler.SilinenSatirlar;
    for (const TGnlKalemPtr& line : receipt.FGnlKalemler.KlmList()) {
        begin(line->Irsaliyetar);
        rows += line->IncKeyNo;
    }
    // For transfers and returns this puts "false" into the first half of the query: no customer
    // returns are collected then, only moved stocks.
    const bool purchase = receipt.FAltFat != afDepo && !IsReturn(u.Tipi);
    TXQuery q;
    // The first half gives returns whose sale and whose own goods day are both on or after that
    // day, with the keys of all rows of the stock in the same document. The second half gives one
    // row with key 0 for each stock moved by kinds '8' and '9'. Order by column 8 puts the oldest
    // return first, which Follow relies on.
    for (q.RecSQL(Sql(
             "with goods as materialized (select stok_kodu from tblstsabit where stok_kodu in %1 union"
             " select stok_kodu from tblsthar where inckeyno in %4)"
             " select m.inckeyno, m.sube_kodu, m.stok_kodu, d.iadefaturatarihi, m.sthar_gcmik, coalesce(m.sthar_iaf, "
             "0),"
             " (select string_agg(o.inckeyno::text, ',') from tblsthar o where o.stok_kodu=m.stok_kodu and"
             " (o.sube_kodu, o.sthar_ftirsip, o.fisno, o.sthar_aciklama) ="
             " (m.sube_kodu, m.sthar_ftirsip, m.fisno, m.sthar_aciklama)) as own, m.sthar_tarih"
             " from tblsthar m join tblkalemdetay d on d.refinckeyno=m.inckeyno and d.tablotipi=1"
             " where m.stok_kodu in (select * from goods) and m.sthar_gckod='G' and m.sthar_ftirsip in"
             " ('2', '4') and d.iadefaturano is not null and d.iadefaturatarihi>=%2 and"
             " k_goods_day(m.sthar_tarih, m.sthar_ftirsip, m.irsaliye_no, m.irsaliye_tarih)>=%2 and %3"
             " union all select distinct 0, 0, stok_kodu, null::timestamp, 0, 0, '', null::timestamp from tblsthar"
             " where stok_kodu in (select * from goods) and sthar_ftirsip in ('8', '9') and"
             " (sthar_iaf>0 or sthar_bf=0) and"
             " sthar_tarih>=%2 order by 8, 1",
             StocksOf(receipt.FGnlKalemler), since.startOfDay(), SqlPiece{purchase ? "true" : "false"},
             SqlPiece{KeyList(rows)}));
         !q.Eof(); q.Next()) {
        if (!q.Fields(0).AsInteger()) {
            moved += q.Fields(2).AsString();
            continue;
        }
        TReturned one{q.Fields(0).AsInteger(), q.Fields(1).AsInteger(), q.Fields(2).AsString(),
            q.Fields(3).AsDateTime().date(), q.Fields(4).AsFloat(), q.Fields(5).AsFloat(), {}};
        for (const QString& row : q.Fields(6).AsString().split(','))
            one.rows += row.toInt();
        returned.push_back(std::move(one));
    }
    TStocksRead stocks;
    // Tells worked-out costs from typed ones while the old prices still stand. A stored 12.50 that
    // still comes out as 12.50 was worked out and stays in the list; a stored 13 beside it was
    // typed and drops out. A cost of 0 stays as not yet valued.
    std::erase_if(returned, [&](const TReturned& one) { return one.cost != 0 && !one.Costs(one.CostNow(stocks)); });
    QStringList keys;
    for (const TReturned& one : returned)
        keys += QString::number(one.key);
    if (!keys.isEmpty())
        HoldHeaders("TBLSTHAR", {"L.INCKEYNO In (" + keys.join(',') + ')'});
}

// Texts go to the receipt's list as information; without a list they are dropped.
static void LetGoodsFollow(const TGnlFat& receipt, const QStringList& stocks, const QDate& since)
{
    const auto tell = [&](const QString& text) {
        if (receipt.FHata)
            receipt.FHata->Ekle(false, 21998, 0, THataTip::htBilgi, text);
    };
    try {
        const TFollowedCosts told = FollowCosts(stocks, since);
        for (const QString& text : told.kept + told.posted)
            tell(text);
    } catch (const std::exception& error) {  // the receipt is saved, whatever becomes of them
        tell(QString::fromUtf8(error.what()));
    }
}

void TCostChange::Follow() const
{
    // The callback holds copies of the stocks and the day, as this object may be gone by the
    // commit. It touches the receipt only while its query lives, and after a rollback it does
    // nothing.
    if (!moved.isEmpty())
        receipt.FQuery.DataBase().atEnd([document = &receipt, alive = TRef<TXQuery>(&receipt.FQuery), stocks = moved,
                                            since = since](bool committed) {
            if (committed && alive)
                LetGoodsFollow(*document, stocks, since);
        });
    // A fresh one: what the constructor read dates from before the write and would give the old
    // costs again.
    TStocksRead stocks;
    for (const TReturned& one : returned) {
        const double cost = one.CostNow(stocks);
        // No cost found, or the same to two decimals: the row keeps what it has.
        if (cost <= 0 || one.Costs(cost))
            continue;
        stocks.ChangeCost(one.stock, one.key, cost - one.cost);  // for those that came back later
        RaiseVersions("TBLSTHAR", {Sql("L.INCKEYNO = %1", one.key)});
        // The right-hand sides see the old row, so firma_dovmal grows in proportion: with a cost
        // from 10 to 12, 5 becomes 6. An old cost of 0 makes the quotient null, and coalesce
        // leaves the amount as it was.
        Database().run(
            Sql("update tblsthar set firma_dovmal = coalesce(firma_dovmal * %2 / nullif(sthar_iaf, 0), firma_dovmal),"
                " sthar_iaf = %2 where inckeyno = %1",
                one.key, cost)
                .toStdString());
    }
}
