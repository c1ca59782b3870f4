/*
 * Turns the saved master schedule or the plan of materials into the requirements of a capacity
 * model, and writes moved schedule lines back to the database. Both sources pass the same
 * restriction of stocks and hand each quantity to AddRequirement, which places it in the periods
 * of the plan. Reading the schedule also keeps its lines and its state in the engine. Saving
 * compares that state with the database, so it needs an earlier read of the schedule through the
 * same object.
 */
#include "module/mrp/engine/capacity/input.h"
#include "module/conditions/stored_filter.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/mrp/engine/schedule/saving.h"
#include "module/mrp/rules/params/backups.h"
#include "module/mrp/rules/params/rows.h"
#include "platform/base/errors.h"

// Gives a condition that can stand after "and" in either query; without a restriction it is
// "true", so the statement stays whole. The column is pasted in as text and has to be a name from
// the code.
static SqlPiece OfRestrictedStocks(const TCapacityOptions& options, const QString& column)
{
    const QString restriction = options.fFIleriKisit.section("--<", 0, 0).trimmed();  // the builder's rows may follow
    if (restriction.isEmpty())
        return {"true"};
    // The restriction becomes part of the statement instead of a bound value, so it has to pass
    // this check before it is used.
    if (!IsStoredFilter(restriction, "STOKANA"))
        RaiseWarning(Msg(39434, "The restriction of stocks is not valid").arg(restriction));
    return {column + " in (select stok_kodu from stokana where " + restriction + ')'};
}

void TCapacityInputEngine::InitializeRequirementItems(TCapacityModel& model, const TCapacityOptions& options)
{
    // Cleared before anything is read, so a restriction that is refused leaves the model without
    // requirements. After a read of the plan of materials Lines() is empty.
    model.Requirements.clear();
    lines.clear();
    if (options.fUseMPSData) {
        ReadSchedule(model, options);
        return;
    }
    // Sums for each day; the map below adds up the days of one period. The unit is no part of the
    // grouping and therefore needs min(), and the left join keeps products that have no stock
    // record.
    const auto result = Database().run(
        Sql("select p.mamul_kodu, p.yapkod, p.tarih, coalesce(p.sira, 0), sum(p.miktar), min(s.olcu_br1)"
            " from mrpplan p left join stsabit s on s.stok_kodu = p.mamul_kodu where %1 and %2 group by 1, 2, 3, 4",
            TMRPPlants::Load().PlantCondition(options.fFABRIKA_KODU, "p.fabrika_kodu"),
            OfRestrictedStocks(options, "p.mamul_kodu"))
            .toStdString());
    // Sorted by period, then priority, then product: a product of week 23 with priority 5 comes
    // before one of week 24 with priority 0.
    std::map<std::tuple<TPeriodNo, int, TStockKey>, double> planned;  // in the order in which it is placed
    for (TRowReader row(*result); row.Next();) {
        // Braces evaluate from left to right, so the code and the variant are read in the order of
        // the columns. Arguments in parentheses would not promise that.
        const TStockKey product{row.Code(model.Ids), row.Code(model.Ids)};
        const TPeriodNo period = GetPeriodNoOfDate(options.fPeriodType, row.Day());
        const int priority = row.Whole();
        planned[{period, priority, product}] += row.Number();
        model.Stocks[product].OlcuBr1 = row.Code(model.Ids);
    }
    int number = 0;
    for (const auto& [what, quantity] : planned) {
        const auto& [period, priority, product] = what;
        number++;
        // The plan of materials may reach further than this one. Lines of the schedule are told where they do.
        const bool later = !model.Periods.empty()
            && PeriodStartOfNo(options.fPeriodType, period) > model.Periods.back().EndTime;
        // Both period types are that of the plan, as the dates have been turned into its periods
        // already, so the quantity is not spread. While the model has no periods, every
        // requirement stays selected.
        AddRequirement(model, options.fPeriodType,
            {.Id = number, .SiraNo = number, .Mamul = product, .Period = period, .Miktar = quantity, .Secim = !later},
            options.fPeriodType);
    }
}

void TCapacityInputEngine::ReadSchedule(TCapacityModel& model, const TCapacityOptions& options)
{
    // Taken before the lines are read: a change between the two steps then makes the save refuse,
    // where the other order would let it pass unnoticed.
    scheduleAsRead = mps::SavedScheduleState();
    // The lateral join finds at most one row of terms for a line: the latest that has begun when
    // the schedule starts, with undated terms last. "on true" keeps lines without terms. A lot
    // size of 0 or null counts as 1, and policy 'K' gives no lot at all.
    const auto result = Database().run(Sql(
        "select t.inckeyno, t.stok_kodu, t.yapkod, m.mps_periyot_tipi, t.yilkodu, t.periyot, t.yilperiyot, t.miktar,"
        " s.olcu_br1, terms.minsiparismiktari, terms.lot from mpstra t left join mpsmas m on m.inckeyno = t.mpsmasid"
        " left join stsabit s on s.stok_kodu = t.stok_kodu"
        " left join lateral (select c.oncelik, c.minsiparismiktari, case when c.siparis_politika <> 'K' then"
        " coalesce(nullif(c.lot_size, 0), 1) end lot from caristok c where c.stok_kodu = t.stok_kodu and c.cari_kod is "
        "null"
        " and c.yapkod is not distinct from t.yapkod and (c.bastar is null or c.bastar <= m.baslama_tarihi) order by "
        "c.bastar desc nulls last limit 1) terms on true"
        " where t.miktar > 0 and %1 order by t.yilkodu, t.periyot, terms.oncelik, t.inckeyno",
        OfRestrictedStocks(options, "t.stok_kodu"))
                                           .toStdString());
    for (TRowReader row(*result); row.Next();) {
        TMpsRecord line;
        line.IncKeyNo = row.Whole();
        line.Stok = {row.Code(model.Ids), row.Code(model.Ids)};
        line.PeriodType = PeriodTypeOf(QChar(row.Letter('G')));
        line.Period.year = row.Whole();
        line.Period.number = row.Whole();
        line.YilPeriyot = row.Whole();
        line.Miktar = row.Number();
        TStokKoduRecord& stock = model.Stocks[line.Stok];
        stock.OlcuBr1 = row.Code(model.Ids);
        // These are the last two columns, so leaving them unread shifts nothing.
        if (options.fMpsEngine_) {
            stock.MinSip = row.Number();
            stock.LotSize = row.Number();
        }
        lines.push_back(line);
        // The line is in the list already, so SiraNo starts at 1 and is its place in Lines() plus
        // one. The line's own period type goes along because a schedule of months has to be spread
        // over a plan of weeks.
        AddRequirement(model, options.fPeriodType,
            {.Id = line.IncKeyNo,
                .SiraNo = int(lines.size()),
                .Mamul = line.Stok,
                .Period = line.Period,
                .Miktar = line.Miktar},
            line.PeriodType);
    }
}

// Several records may carry the same IncKeyNo when a line was split. The former line is deleted as
// a whole, so the caller has to pass all of its parts, also the one that stays in its period.
bool TCapacityInputEngine::SaveMpsTraRec(const std::vector<TMpsRecord>& moved) const
{
    if (moved.empty())
        return false;
    // Each array has one element for each moved line, in the same order; unnest puts them together
    // again by position.
    const auto numbers = [&](auto value) {
        return ArrayCell(moved, [&](const TMpsRecord& line) { return QString::number(value(line)); });
    };
    const auto days = [&](auto dayOfNo) {
        return ArrayCell(
            moved, [&](const TMpsRecord& line) { return dayOfNo(line.PeriodType, line.Period).toString(Qt::ISODate); });
    };
    const db::Cell replaced = numbers([](const TMpsRecord& line) { return line.IncKeyNo; });

    // Declared before the transaction and so released after it: nobody gets the lock while the new
    // lines are still uncommitted. The comparison with the state as read follows under the lock.
    const TPlanningLock lock(TMRPPlants::Load(), {});
    db::Transaction transaction(Database());
    mps::CheckSavedSchedule(scheduleAsRead);
    BackupMpsMas();
    // Copies the former line and scales its other quantities: of 60 pieces with a miktar2 of 6, a
    // part of 20 gets 6 * 20 / 60 = 2. The division relies on ReadSchedule taking only lines above
    // zero.
    Database().run(
        "insert into tblmpstra (isletme_kodu, sube_kodu, mpsmasid, kod, stok_kodu, yapkod, olcubr_miktar2,"
        " kumuletip, useredit, kayit_tipi, kayityapankul, kayittarihi, yilkodu, periyot, yilperiyot, miktar,"
        " miktar2, kulmiktar, baslama_tarihi, bitis_tarihi)"
        " select t.isletme_kodu, t.sube_kodu, t.mpsmasid, t.kod, t.stok_kodu, t.yapkod, t.olcubr_miktar2,"
        " t.kumuletip, t.useredit, t.kayit_tipi, k_kullanici(), localtimestamp, r.year, r.period, r.count,"
        " r.quantity, t.miktar2 * r.quantity / t.miktar, t.kulmiktar * r.quantity / t.miktar, r.first, r.last"
        " from unnest($1::int[], $2::int[], $3::int[], $4::int[], $5::numeric[], $6::date[], $7::date[])"
        " r (line, year, period, count, quantity, first, last) join tblmpstra t on t.inckeyno = r.line",
        {replaced, numbers([](const TMpsRecord& line) { return line.Period.year; }),
            numbers([](const TMpsRecord& line) { return line.Period.number; }),
            numbers([](const TMpsRecord& line) { return line.YilPeriyot; }),
            ArrayCell(moved, [](const TMpsRecord& line) { return FloatToSQLStr(line.Miktar); }), days(PeriodStartOfNo),
            days(PeriodEndOfNo)});
    // What the former lines followed from says nothing about the new ones.
    Database().run("delete from tblmpstradetail where mpstraid = any($1::int[])", {replaced});
    // Last, because the insert takes its values from these rows. The copies have numbers of their
    // own and are not hit.
    Database().run("delete from tblmpstra where inckeyno = any($1::int[])", {replaced});
    transaction.commit();
    return true;
}
