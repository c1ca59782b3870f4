/*
 * Turns the result of a capacity plan into rows for the grids: work that has its place, work that
 * has none, and schedule lines that change their period. The names of the stocks are read once for
 * the whole plan and then passed to each of the functions that build rows, which make no query
 * themselves. The model refers to periods, centers and requirements by index, and a negative index
 * or limit means none, so these are checked before they are used.
 */
#include "module/mrp/screens/capacity/capacity_rows.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/mrp/dialogs/pages/capacity_pages.h"
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/params/rows.h"

// Collects the codes from the items and the errors, because a stock without a routing may appear
// only among the errors. The set keeps each code once, and one query fetches all names.
TStokAdlari NamesOfStocks(const TCapacityModel& model)
{
    std::set<TTextId> codes;
    for (const TCapacityContainerItem& item : model.Items)
        codes.insert(item.Stok.stock);
    for (const TCapacityError& error : model.Errors)
        codes.insert(error.Stok.stock);
    const auto result = Database().run("select stok_kodu, stok_adi from stsabit where stok_kodu = any($1::text[])",
        {ArrayCell(codes, [&](TTextId code) { return model.Ids.Text(code); })});
    std::unordered_map<QString, QString> found;
    // The columns are read one after the other, in the order of the select.
    for (TRowReader row(*result); row.Next();) {
        const QString code = row.Text();
        found[code] = row.Text();
    }
    TStokAdlari names;
    // A code without a row in the table gets an empty name here, not an error.
    for (const TTextId code : codes)
        names[code] = found[model.Ids.Text(code)];
    return names;
}

// Looks up by the code alone; variants of a stock share its name.
static QString NameOf(const TStokAdlari& names, TStockKey stock)
{
    const auto found = names.find(stock.stock);
    return found == names.end() ? QString() : found->second;
}

// An operation without a name, or with an empty one, is shown by its code.
static QString OperationName(const TCapacityModel& model, TTextId code)
{
    const auto found = model.OperationNames.find(code);
    return found == model.OperationNames.end() || found->second.isEmpty() ? model.Ids.Text(code) : found->second;
}

template <class TRow>
static void ShowStock(TRow& row, const TCapacityModel& model, const TStokAdlari& names, TStockKey stock)
{
    row.StokKodu = model.Ids.Text(stock.stock);
    row.YapKod = model.Ids.Text(stock.variant);
    row.StokAdi = NameOf(names, stock);
}

// A negative station, center or last period in the place sets no limit. With station 2 and periods
// 3 to 5, only work on that station in these three periods is listed.
TSatirlar<TIsSatiri> WorkAt(const TCapacityModel& model, const TStokAdlari& names, const TCapacityPlace& place)
{
    std::vector<const TCapacityContainerItem*> work;
    for (const TCapacityContainerItem& item : model.Items) {
        // Work that is not placed must be left out before its center and period are used as an
        // index below.
        if (!item.processed() || (place.Center >= 0 && item.CapacityCenter != place.Center))
            continue;
        const TCapacityCenter& center = model.Centers[size_t(item.CapacityCenter)];
        const bool atStation = place.Station < 0 || center.StationId == model.Stations[size_t(place.Station)].StationId;
        const bool inTime = place.Periods.last < 0
            || (place.Periods.first <= item.Period && item.Period <= place.Periods.last);
        if (atStation && inTime)
            work.push_back(&item);
    }
    // By period, then by center. The sort is stable, so work that agrees in both keeps the order
    // of the plan.
    std::ranges::stable_sort(
        work, {}, [](const TCapacityContainerItem* item) { return std::pair(item->Period, item->CapacityCenter); });

    TSatirlar<TIsSatiri> rows;
    for (const TCapacityContainerItem* item : work) {
        const TCapacityCenter& center = model.Centers[size_t(item->CapacityCenter)];
        // The list owns the row through a pointer, so the reference stays good while it is filled
        // in.
        TIsSatiri& row = *rows.emplace_back(std::make_unique<TIsSatiri>());
        row.Tarih = model.Periods[size_t(item->Period)].StartTime.startOfDay();
        row.Istasyon = center.StationId;
        row.Makine = getMachineName(center);
        ShowStock(row, model, names, item->Stok);
        row.Operasyon = OperationName(model, item->OpKodu);
        row.Miktar = item->UsedQuantity;
        // Seconds become hours: 5000 s are shown as 1.39.
        row.Sure = RoundToDecimals(item->UsedCapacity / 3600, 2);
        row.Mamul = model.Ids.Text(item->Mamul.stock);
    }
    return rows;
}

// The order of the tests matters. The first two kinds keep their own reason whatever the date; for
// the others, a date before the first period explains more than the kind does.
static QString ReasonOf(const TCapacityModel& model, const TCapacityError& error)
{
    if (error.ProcessErrType == cetType3)
        return Msg(39826, "No routing, or no machine for it");
    if (error.ProcessErrType == cetType5)
        return Msg(39828, "Not all of the line has a place, so it stays");
    if (model.Requirements[size_t(error.Requirement)].PlanTarih < model.Periods.front().StartTime)
        return Msg(39829, "Wanted before the plan begins");
    return error.ProcessErrType == cetType4
        ? Msg(39827, "No period and no machine takes it")
        : Msg(39825, "A part of it has no place");
}

// The errors of a plan tell once for each stock what is wrong. Here all work that waits is listed; and stocks that
// nobody knows how to make, with as many as all that is wanted of their products needs.
TSatirlar<TYerlesmeyenSatiri> WorkWithoutPlace(const TCapacityModel& model, const TStokAdlari& names)
{
    // The sum over all selected requirements of a product, by which an error told only once is
    // scaled up.
    std::unordered_map<TStockKey, double> wanted;
    for (const TCapacityRequirementItem& requirement : model.Requirements)
        if (requirement.Secim)
            wanted[requirement.Mamul] += requirement.Miktar;
    std::vector<TCapacityError> all;
    // Errors of other kinds are skipped, since the work behind them is listed from the items below
    // and would appear twice.
    for (const TCapacityError& error : model.Errors)
        if (error.ProcessErrType == cetType3 || error.ProcessErrType == cetType5) {
            all.push_back(error);
            const TCapacityRequirementItem& told = model.Requirements[size_t(error.Requirement)];
            // If a requirement of 10 products lacks 20 of a part and 35 products are wanted in
            // all, 20 * 35 / 10 = 70 are missing. The test for a positive quantity keeps the
            // division from a zero.
            if (error.ProcessErrType == cetType3 && told.Miktar > 0)
                all.back().Miktar *= wanted[told.Mamul] / told.Miktar;
        }
    // An item without a requirement is left out: the rows below use that index to find the date
    // and the product.
    for (const TCapacityContainerItem& item : model.Items)
        if (!item.processed() && item.Requirement >= 0)
            all.push_back(
                {item.ProcessErrType, item.Requirement, item.Stok, item.OpKodu, item.OpNo, item.TotalQuantity});

    TSatirlar<TYerlesmeyenSatiri> rows;
    for (const TCapacityError& error : all) {
        const TCapacityRequirementItem& requirement = model.Requirements[size_t(error.Requirement)];
        TYerlesmeyenSatiri& row = *rows.emplace_back(std::make_unique<TYerlesmeyenSatiri>());
        row.Neden = ReasonOf(model, error);
        row.Tarih = requirement.PlanTarih.startOfDay();
        ShowStock(row, model, names, error.Stok);
        row.Operasyon = OperationName(model, error.OpKodu);
        row.Miktar = error.Miktar;
        row.Mamul = model.Ids.Text(requirement.Mamul.stock);
    }
    return rows;
}

TSatirlar<TTasinanSatiri> MovedLines(const TCapacityPlanning& planning, const TStokAdlari& names)
{
    // The original lines by their key, to compare the old period with the new one.
    std::unordered_map<int, const TMpsRecord*> lineOf;
    for (const TMpsRecord& line : planning.Lines())
        lineOf[line.IncKeyNo] = &line;
    TSatirlar<TTasinanSatiri> rows;
    for (const TMpsRecord& moved : planning.Moved()) {
        // Throws if a moved line has no original; each one has to come from the lines that were
        // loaded.
        const TMpsRecord& line = *lineOf.at(moved.IncKeyNo);
        // If 60 of a line of 100 go from period 5 to period 4 and 40 remain, only the 60 are
        // listed.
        if (moved.Period == line.Period)  // a part of it stays
            continue;
        TTasinanSatiri& row = *rows.emplace_back(std::make_unique<TTasinanSatiri>());
        ShowStock(row, planning.Model(), names, moved.Stok);
        row.Miktar = moved.Miktar;
        // Each date is the first day of its period, reckoned with the kind of period of its own
        // record.
        row.EskiTarih = PeriodStartOfNo(line.PeriodType, line.Period).startOfDay();
        row.YeniTarih = PeriodStartOfNo(moved.PeriodType, moved.Period).startOfDay();
    }
    return rows;
}
