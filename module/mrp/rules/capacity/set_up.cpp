/*
 * Fills a capacity model with its periods, machines, operation names and the working time of each
 * machine in each period. InitializeContainers comes after InitializePeriods and
 * InitializeMachines, because it makes and fills one container for every pair of center and period
 * that they left in the model.
 */
#include "module/mrp/rules/capacity/set_up.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/rules/params/rows.h"
#include "platform/base/errors.h"
#include <algorithm>

void InitializePeriods(TCapacityModel& model, const TCapacityOptions& options)
{
    const TPeriodType kind = options.fPeriodType;
    const int count = PeriodCountBetween(kind, options.fStartDate, options.fEndDate);
    model.Periods.clear();
    // The first period begins on the start date, even in the middle of a calendar period: a
    // monthly plan from 10 March has 10 to 31 March, then all of April. The last one runs to its
    // calendar end, even past fEndDate.
    for (QDate start = options.fStartDate; int(model.Periods.size()) < count;) {
        const TPeriodNo number = GetPeriodNoOfDate(kind, start);
        const QDate end = PeriodEndOfNo(kind, number);
        model.Periods.push_back({number, start, end});
        start = end.addDays(1);
    }
    ReSetForFreezeMpsPeriods(model, options);
}

// Sets the flag both ways, so it can run again after the length has changed. A length of 2 freezes
// periods 0 and 1; 0 freezes none.
void ReSetForFreezeMpsPeriods(TCapacityModel& model, const TCapacityOptions& options)
{
    for (size_t i = 0; i < model.Periods.size(); i++)
        model.Periods[i].Freeze = int(i) < options.fFreezePeriodLength;
}

// Only the first character counts. An empty code, "0" and "1" give type 0, and "3" gives 2.
static TERPMachineType MachineTypeOf(const QString& code, const QString& machine)
{
    const int number = code.isEmpty() ? 0 : IndexOfCode(code[0], "0123456789");
    if (number < 0)
        RaiseWarning(Msg(39400, "Machine %1 has an unknown type: %2. Please correct its card.").arg(machine, code));
    return TERPMachineType(std::max(0, number - 1));  // 0 and 1 are the same
}

void InitializeMachines(TCapacityModel& model, const TCapacityOptions& options)
{
    const SqlPiece machines{
        options.fKapasitePlanKaynakVeri == kpkCizelge ? "mrpmakine_for_cizelge" : "mrpmakine_for_kapasite"};
    // The left join and the coalesce keep stations without a machine. The reads below take the
    // columns in exactly this order, so both must change together.
    QString statement = Sql(
        "select i.istkodu, i.istisim, m.inckeyno, m.demir_kodu, m.demir_ismi, m.makinetipi,"
        " m.makinesayisi, m.islemcisayisi, m.uretmiktari, m.cari_kod"
        " from istasyon i left join %1 m on m.istkodu = i.istkodu"
        " where coalesce(m.durum, 'A') = 'A'",
        machines);
    // A bound on the machine code also drops stations without a machine, since a comparison with
    // null is not true.
    if (!options.fMakKodu1.isEmpty())
        statement += Sql(" and m.demir_kodu >= %1", options.fMakKodu1);
    if (!options.fMakKodu2.isEmpty())
        statement += Sql(" and m.demir_kodu <= %1", options.fMakKodu2);
    const auto rows = Database().run((statement + " order by i.istkodu, m.inckeyno").toStdString());

    bool subcontractors = false;
    int withoutMachines = 0;
    for (TRowReader row(*rows); row.Next();) {
        TCapacityCenter center;
        center.StationId = row.Text();
        center.StationName = row.Text();
        center.MachineId = row.Whole();
        center.ItemName = row.Text();
        center.ItemDescription = row.Text();
        center.MachineType = MachineTypeOf(row.Text(), center.ItemName);
        const int count = std::max(1, row.Whole());  // of the same kind
        center.ProcessorCount = std::max(1, row.Whole());
        // The number is read first on purpose: behind a false IsSubcontractor() it would be
        // skipped, and FasonCari would read the wrong column.
        center.CapacitatedFason = row.Number() > 0 && center.IsSubcontractor();
        center.FasonCari = row.Text();
        if (center.DummyMachine())
            center.ItemName = QString("Dummy Makine %1").arg(++withoutMachines);
        subcontractors |= center.IsSubcontractor();
        // A single machine keeps the default Copy, while three of a kind become centers with Copy
        // 1, 2 and 3. RoutingOn looks centers up by machine and Copy, so both must number them
        // alike.
        if (count == 1)
            model.AddCenter(center);
        else
            for (center.Copy = 1; center.Copy <= count; center.Copy++)
                model.AddCenter(center);
    }
    if (!subcontractors)
        return;
    const auto logistics = TERPSubcontractorLogisticEngine::Load();
    for (TCapacityCenter& center : model.Centers)
        if (center.IsSubcontractor())
            center.Logistics = logistics.Of(center.MachineId);
}

void InitializeOperations(TCapacityModel& model)
{
    const auto rows = Database().run("select opkodu, opisim from operations_katalog");
    for (TRowReader row(*rows); row.Next();) {
        // The code needs its own statement: in a single assignment the right side, the name, would
        // be read before the index.
        const TTextId code = row.Code(model.Ids);
        model.OperationNames[code] = row.Text();
    }
}

void InitializeContainers(TCapacityModel& model, const TWorkingTime& workingTime)
{
    model.MakeContainers();
    for (int i = 0; i < int(model.Centers.size()); i++) {
        const TCapacityCenter& center = model.Centers[size_t(i)];
        for (int period = 0; period < int(model.Periods.size()); period++) {
            const double seconds = workingTime(center, model.Periods[size_t(period)]);
            double& capacity = model.Container(i, period).TotalCapacity;
            // Three processors with 28800 seconds each give 86400. An unlimited subcontractor
            // keeps 0 where he does not work, so that PeriodWithTime still passes over such
            // periods.
            capacity = center.MachineType == emtMultipleProcessor ? seconds * center.ProcessorCount
                : center.ControlForInfFason() && seconds > 0
                ? UnlimitedCapacity
                : seconds;
        }
    }
}
