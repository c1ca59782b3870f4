/*
 * Turns shift plans or station calendars into working seconds for capacity planning. Load decides
 * once which source applies, and CalculateCapacity then asks the shift plans if they were loaded
 * and the calendars otherwise. The calendars are read for the dates in the options only, so
 * periods outside them have no capacity there.
 */
#include "module/mrp/rules/calendar/capacity_time.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/mrp/rules/params/rows.h"
#include <algorithm>

double TShiftLengths::SecondsOf(int VARDIYASAY) const
{
    double hours = 0;
    for (size_t shift = 0; shift < VARDIYASURE.size() && int(shift) < VARDIYASAY; shift++)
        hours += VARDIYASURE[shift] * ESZAMAN_OP[shift];
    return hours * 3600;
}

TCapacityShiftPlanEngine TCapacityShiftPlanEngine::Load(TCapacityOptions& options)
{
    TCapacityShiftPlanEngine engine;
    engine.personnel = options.FPersonelVardiyalariDahil;
    if (options.fKapasitePlanKaynakVeri == kpkCizelge) {
        engine.shiftPlans = TERPShiftPlanEngine::Load(options.fVardiyaPlaniTaslak_Id, options.fFazlaMesaiKullan);
        if (!engine.shiftPlans->HasPlans() && options.fReceSistemineGecis) {
            engine.shiftPlans.reset();
            options.fKapasitePlanKaynakVeri = kpkRecete;
        }
    }
    // Reached for any other source, and also after the fallback above has dropped the empty plans.
    if (!engine.shiftPlans)
        engine.ReadCalendars(options);
    return engine;
}

void TCapacityShiftPlanEngine::ReadCalendars(const TCapacityOptions& options)
{
    const std::string between = " between '" + options.fStartDate.toString(Qt::ISODate).toStdString() + "' and '"
        + options.fEndDate.toString(Qt::ISODate).toStdString() + "'";
    // Rows with a null station stand for the factory. There a shift with people counts as one
    // operation, without people as none. The columns are read by position below, so both halves of
    // each union and the reading loops must keep the same order.
    const auto read = Database().runMany(std::vector<std::string>{
        "select istkodu, vardiya1sure, vardiya2sure, vardiya3sure, vardiya4sure, std_vardiya1_eszaman_op,"
        " std_vardiya2_eszaman_op, std_vardiya3_eszaman_op, std_vardiya4_eszaman_op from istasyon"
        " union all select null, vardiya1sure, vardiya2sure, vardiya3sure, vardiya4sure, (vardiya1kisisay > 0)::int,"
        " (vardiya2kisisay > 0)::int, (vardiya3kisisay > 0)::int, (vardiya4kisisay > 0)::int from mrp2param",
        "select istkodu, tarih, vardiyasay, tip from istasyon_genel_takvim where tarih" + between
            + " union all select null, tarih, vardiyasayi, 1 from genel_takvim where tarih" + between});

    std::map<QString, TShiftLengths> shifts;
    TRowReader lengths(*read[0]);
    while (lengths.Next()) {
        TShiftLengths& station = shifts[UpperCaseForDB(lengths.Text())];
        for (double& hours : station.VARDIYASURE)
            hours = lengths.Number();
        for (double& operations : station.ESZAMAN_OP)
            operations = lengths.Number();
    }

    TRowReader days(*read[1]);
    while (days.Next()) {
        const QString station = UpperCaseForDB(days.Text());
        const QDate day = days.Day();
        const int count = days.Whole(), ofFactory = days.Whole();
        // Needs the shift lengths read above. A day marked as the factory's takes the factory's
        // lengths but stays in the station's calendar; a station without lengths gets 0 seconds.
        calendars[station][day] = shifts[ofFactory ? QString() : station].SecondsOf(count);
    }
}

double TCapacityShiftPlanEngine::CalculateCapacity(const TERPWorkCentre& centre, QDate first, QDate last) const
{
    if (shiftPlans)
        return shiftPlans->WorkingSeconds(first, last, centre);
    if (centre.RelatedType == ertProductionResource && !personnel)
        return 0;
    // An empty station code finds the factory's calendar. A station that has no calendar days gets
    // 0 and does not fall back on the factory.
    const auto found = calendars.find(UpperCaseForDB(centre.StationCode.trimmed()));
    if (found == calendars.end())
        return 0;
    double seconds = 0;
    // Days without an entry add nothing; both ends of the range count.
    for (auto day = found->second.lower_bound(first); day != found->second.end() && day->first <= last; ++day)
        seconds += day->second;
    return seconds;
}

double TCapacityShiftPlanEngine::CalculateCapacity(
    const TCapacityCenter& center, const TCapacityPeriodItem& period) const
{
    // A dummy machine has no code of its own, so its station and type have to decide.
    const QString machine = center.DummyMachine() ? QString() : QString::number(center.MachineId);
    return CalculateCapacity(
        {ertMachine, machine, center.StationId, center.MachineType}, period.StartTime, period.EndTime);
}
