/*
 * Turns a query about serials into SQL conditions, reads balances, history and totals with them,
 * and picks serials from the balances. Receipts (G) count as plus and other movements as minus,
 * and the conditions for stock, variant and branch are shared, so a change to one reaches several
 * queries. ReadSerialBalances returns serials that may not be picked as well, with flags;
 * PickSerials then passes over them. The production tree is read on its own, from the stock and
 * serial that each component row names.
 */
#include "module/stock/serials/serial_balances.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/stock/serials/serial_rules.h"

// Which movements of its stock are those of the variant. A lot that came before there were any may hold all of them.
static QString OfVariant(const TSeriSorgusu& wanted)
{
    // ReadSerialBalances compares this very text to choose the plain sum, so both places must
    // change together.
    if (wanted.YapKod.isEmpty() || !SerialParameter("YAPKODSERI"))
        return "true";
    // The outer parentheses matter, as callers join this with "and". The columns have no alias and
    // are taken from the caller's table.
    return Sql("(stra_inc in (select inckeyno from tblsthar where stok_kodu=%1 and yapkod=%2) or seri_no in"
               " (select r.seri_no from tblseritra r left join tblsthar h on h.inckeyno=r.stra_inc where r.stok_kodu=%1"
               " and r.gckod='G' and coalesce(h.yapkod,'')=''))",
        wanted.StokKodu, wanted.YapKod);
}

static QString OfStockAndVariant(const TSeriSorgusu& wanted)
{
    return Sql("stok_kodu=%1 and %2", wanted.StokKodu, SqlPiece{OfVariant(wanted)});
}

static int BranchOfSerials(const TSeriSorgusu& wanted)
{
    return wanted.Sube < 0 ? NeededSession().Branch() : wanted.Sube;
}

static QString CountedMovements(const TSeriSorgusu& wanted)
{
    QString condition = Sql("stok_kodu=%1 and sube_kodu=%2 and %3", wanted.StokKodu, BranchOfSerials(wanted),
        SqlPiece{wanted.only.isEmpty() ? CountedSerials({wanted.StokKodu}) : "kayit_tipi in ('A','D')"});
    // A negative depot means all of them; 0 is a depot like others.
    if (wanted.Depo >= 0)
        condition += Sql(" and depokod=%1", wanted.Depo);
    if (!wanted.HucreKodu.isEmpty())
        condition += Sql(" and yedek1=%1", wanted.HucreKodu);
    if (wanted.Tarih.isValid() && SerialParameter("TARIHSEL"))
        condition += Sql(" and tarih<=%1", wanted.Tarih);
    // A null would make "not in" null and drop the row, so movements without a key are compared as
    // -1 and stay in.
    if (!wanted.without.isEmpty())
        condition += " and coalesce(stra_inc,-1) not in " + KeyList(wanted.without);
    if (!wanted.only.isEmpty())
        condition += " and stra_inc in " + KeyList(wanted.only);
    // A serial qualifies through a receipt of the project, and then all its movements count,
    // whatever project they name. An empty project that was set finds receipts without one; an
    // unset one puts no limit.
    if (wanted.project)
        condition += Sql(
            " and seri_no in (select r.seri_no from tblseritra r left join tblsthar h on h.inckeyno=r.stra_inc"
            " where r.stok_kodu=%1 and r.gckod='G' and coalesce(h.proje_kodu,'')=coalesce(%2,''))",
            wanted.StokKodu, *wanted.project);
    // Put in parentheses, so that an "or" in the caller's text cannot undo the conditions before
    // it.
    if (!wanted.condition.isEmpty())
        condition += " and (" + wanted.condition + ')';
    return condition;
}

// Sums the movements by serial, and by note or all fields where asked; without these, rows that
// differ in them merge into one. The row shown is the first receipt of the variant, or the first
// movement if it has no receipt.
std::vector<TSeriBakiye> ReadSerialBalances(const TSeriSorgusu& wanted)
{
    QString group = "seri_no";
    if (wanted.bySecondNumber)
        group += ",acik1";
    if (wanted.byAllFields)
        group += ",acik2,acik3,seri_no_3,seri_no_4,aciklama_4,aciklama_5,son_kullanma_tarihi,barkod";
    // The restriction does not filter: it becomes a flag on each row, so that callers can still
    // show a serial that is not allowed.
    const QString restriction = SerialRestriction();
    // The caller's order goes first, then the company's, then the date of the first receipt.
    const QString order = wanted.order.isEmpty() ? SerialPickOrder() : wanted.order;
    const QString price = wanted.withPrice ? "(select sthar_bf from tblsthar where inckeyno=seritra.stra_inc)" : "0";
    // Movements of other variants stay in the sum of the lot. With 6 of its own and 4 in the whole
    // lot, 4 are left; with 10 in the lot, 6 are left and 4 belong to others. A lot with no
    // movement of the variant gives null, which the comparison with 0 drops.
    const QString own = OfVariant(wanted);
    // Of a variant there is never more than the whole lot still holds: others may have left out of it.
    const QString left =
        own == "true" ? "sum(net)" : "case when bool_or(own) then least(sum(net) filter (where own), sum(net)) end";
    // The movements are only summed up; all else is read of the first receipt of those that are left.
    // The limit keeps that a look-up by key: planned as a join, each parallel worker would sum up everything again.
    const QString sql = Sql(
        "select seritra.*, abs(b.bakiye) bakiye, b.lot-b.bakiye others, %1 fiyat, case when %2 then 'E' end serbest,"
        " case when b.giris>%7 or yedek1 is not null and (stra_inc is null or exists (select 1 from tbldephar d"
        "  where d.stharinc=seritra.stra_inc and d.htur='C')) then 'E' end yolda"
        " from (select %8 bakiye, sum(net) lot, min(tarih) filter (where own and gckod='G') giris,"
        "  coalesce(min(inckeyno) filter (where own and gckod='G'), min(inckeyno)) ilk"
        "  from (select *, case gckod when 'G' then miktar else -miktar end net, %9 own from tblseritra seritra"
        "   where %3) seritra group by %4) b"
        " cross join lateral (select * from tblseritra where inckeyno=b.ilk limit 1) seritra"
        " where b.bakiye %5 0 order by %6, seri_no, acik1",
        SqlPiece{price}, SqlPiece{restriction.isEmpty() ? "true" : restriction}, SqlPiece{CountedMovements(wanted)},
        SqlPiece{group}, SqlPiece{wanted.only.isEmpty() ? ">" : "<>"}, SqlPiece{order.isEmpty() ? "b.giris" : order},
        SqlPiece{wanted.Tarih.isValid() ? SQLDateLiteral(wanted.Tarih) : "null"}, SqlPiece{left}, SqlPiece{own});
    const CachedRows rows(Database().run(sql.toStdString()));

    std::vector<TSeriBakiye> stock;
    stock.reserve(size_t(rows.RowCount()));
    for (int row = 0; row < rows.RowCount(); row++) {
        TSeriBakiye each{SerialOfRow(rows, row), rows.Float("FIYAT", row), rows.IsOn("SERBEST", row)};
        // Where movements are named in "only", balances below 0 are kept as well and come without
        // their sign: an issue of 3 is listed as 3.
        each.serial.Miktar = rows.Float("BAKIYE", row);
        // The row stands for a sum, so the keys of the receipt that it was read from must not
        // remain in it.
        each.serial.Yedek4 = each.serial.IrsInc = each.serial.SiraNo = 0;
        // A serial first received after the wanted date is flagged too, so it is listed but not
        // picked. Without a date that comparison is null and flags nothing.
        each.pickable = each.allowed && !rows.IsOn("YOLDA", row);
        each.others = rows.Float("OTHERS", row);
        stock.push_back(std::move(each));
    }
    return stock;
}

// Goes through the candidates until the quantity is reached: 7 out of 5 and 4 gives 5 and 2. A
// stock that falls short gives less, and a quantity of 0 or below gives nothing.
TSeriListesi PickSerials(const std::vector<TSeriBakiye>& stock, double quantity, TPickOrder order, int decimals,
    const std::function<bool(const QString&)>& allowed)
{
    std::vector<std::pair<qint64, const TSeri_Rec*>> candidates;  // with the day on which they expire
    for (const auto& [serial, price, permitted, pickable, others] : stock)
        if (pickable && (!allowed || allowed(serial.SeriNo))) {
            // Serials without an expiry date get the largest value and so come last in Fefo. In
            // other orders all get it, and the list stays as it was read.
            const bool expires = order == TPickOrder::Fefo && !IsZeroDate(serial.SKT);
            candidates.emplace_back(expires ? serial.SKT.date().toJulianDay() : INT64_MAX, &serial);
        }
    // A stable sort keeps the order of reading among serials that expire on the same day.
    if (order == TPickOrder::Fefo)
        std::ranges::stable_sort(candidates, [](const auto& a, const auto& b) { return a.first < b.first; });
    TSeriListesi picked;
    double needed = RoundToDecimals(quantity, decimals);
    for (const auto& [day, candidate] : candidates) {
        if (needed <= 0)
            break;
        const double taken = RoundToDecimals(std::min(needed, candidate->Miktar), decimals);
        // A balance smaller than the decimals allow rounds to 0 and would add an empty row.
        if (taken <= 0)
            continue;
        picked.push_back(*candidate);
        picked.back().Miktar = taken;
        needed = RoundToDecimals((long double)needed - taken, decimals);
    }
    return picked;
}

// Serials without movements are missing from the result. Expiry date and barcode are read over all
// depots of the branch, while receipts count for the wanted depot alone.
QHash<QString, TSeriGecmisi> ReadSerialHistory(const TSeriSorgusu& wanted, const QStringList& serials)
{
    const CachedRows rows(Database().run(
        Sql("select seri_no, min(son_kullanma_tarihi) skt, min(barkod) filter (where gckod='G') barkod,"
            " count(*) filter (where gckod='G' and depokod=%1) giris from tblseritra"
            " where %2 and sube_kodu=%3 and seri_no in %4 and coalesce(stra_inc,-1) not in %5 group by seri_no",
            wanted.Depo, SqlPiece{OfStockAndVariant(wanted)}, BranchOfSerials(wanted), serials,
            SqlPiece{KeyList(wanted.without + QList<int>{0})})
            .toStdString()));
    QHash<QString, TSeriGecmisi> known;
    for (int row = 0; row < rows.RowCount(); row++)
        known[rows.Text("SERI_NO", row)] = {
            rows.Date("SKT", row), rows.Text("BARKOD", row), rows.Integer("GIRIS", row) > 0};
    return known;
}

// No depot is asked, so the date changes wherever the stock and variant have the serial.
void UpdateExpiryDate(const TSeriSorgusu& of, const QStringList& serials, const QDateTime& date)
{
    Database().run(Sql("update seritra set son_kullanma_tarihi=%1 where seri_no in %2 and %3", date, serials,
        SqlPiece{OfStockAndVariant(of)})
                       .toStdString());
}

std::vector<TSeriToplami> ReadSerialTotals(const QString& stock)
{
    // A serial with 5 in and 5 out is settled and left out; one with 5 in and 2 out stays. ways=1
    // keeps a serial that moved in one direction, even if its quantities add up to 0.
    const CachedRows rows(Database().run(
        "select * from (select seri_no, coalesce(sum(miktar) filter (where gckod='G'),0) giris,"
        " coalesce(sum(miktar) filter (where gckod<>'G'),0) cikis, count(distinct gckod) ways"
        " from tblseritra where stok_kodu=$1 and sube_kodu=$2 group by seri_no) s"
        " where giris<>cikis or ways=1 order by seri_no",
        {stock.toStdString(), std::to_string(NeededSession().Branch())}));
    std::vector<TSeriToplami> totals;
    for (int row = 0; row < rows.RowCount(); row++)
        totals.push_back({rows.Text("SERI_NO", row), rows.Float("GIRIS", row), rows.Float("CIKIS", row)});
    return totals;
}

// Production (type C) receives a serial that names itself, and issues components that name it and its stock.
std::vector<TUretimSerisi> ReadProductionTree(const QString& stock, const QString& serial)
{
    // Walks down from the product and returns the components that were not themselves made of
    // others: if A is made of B and C, and B of D, the result is C and D. "union" drops rows
    // already found, so serials that name each other in a circle do not loop forever. Quantities
    // are those booked on the component's row, not multiplied along the way.
    const CachedRows rows(Database().run(
        "with recursive moved as not materialized"
        "  (select * from tblseritra where sube_kodu=$3 and belgetip='C' and kayit_tipi<>'P'),"
        " used as not materialized (select * from moved c where gckod='C' and exists (select 1 from moved p"
        "  where p.gckod='G' and p.stok_kodu=c.haracik and p.seri_no=c.karsiseri and p.karsiseri=p.seri_no)),"
        " tree as (select inckeyno, stok_kodu, seri_no, acik1, miktar from used where haracik=$1 and karsiseri=$2"
        "  union select c.inckeyno, c.stok_kodu, c.seri_no, c.acik1, c.miktar from tree t"
        "  join used c on c.haracik=t.stok_kodu and c.karsiseri=t.seri_no)"
        " select * from tree t where not exists (select 1 from used c where c.haracik=t.stok_kodu"
        "  and c.karsiseri=t.seri_no) order by inckeyno",
        {stock.toStdString(), serial.toStdString(), std::to_string(NeededSession().Branch())}));
    std::vector<TUretimSerisi> components;
    for (int row = 0; row < rows.RowCount(); row++)
        components.push_back({rows.Text("STOK_KODU", row), rows.Text("SERI_NO", row), rows.Text("ACIK1", row),
            rows.Float("MIKTAR", row)});
    return components;
}
