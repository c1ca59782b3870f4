/*
 * Cuts the time of a schedule into whole periods and finds them again by date, by span or by
 * number. WorkingDays supplies the days from which BuildLinePeriods tells the periods that suit
 * for production; the result is in date order without gaps, and the searches answer with indexes
 * into it. Orders and forecasts refer to periods by these indexes, so the list must not be
 * reordered or shortened afterwards.
 */
#include "module/mrp/rules/schedule/periods.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/calendar/shifts.h"
#include "platform/base/errors.h"
#include <algorithm>
#include <set>

namespace mps {

std::vector<QDate> WorkingDays(const TMrpPar& par, QDate start, QDate end)
{
    if (par.IleriUretimPlanlama)
        return TERPShiftPlanEngine::Load(0, true, true).WorkingDayListBetweenDates(start, end);
    // Days without a shift are left out by the query; both ends belong to the range.
    const CachedRows rows(Database().run(
        "select tarih from genel_takvim where tarih between $1 and $2 and vardiyasayi > 0 order by tarih",
        {start.toString(Qt::ISODate).toStdString(), end.toString(Qt::ISODate).toStdString()}));
    std::vector<QDate> days;
    for (int i = 0; i < rows.RowCount(); i++)
        days.push_back(rows.Date("TARIH", i).date());
    return days;
}

std::vector<TPeriodItem> BuildLinePeriods(
    const TMPSParams& params, QDate start, QDate end, std::span<const QDate> workingDays)
{
    const TPeriodType kind = params.PeriodType;
    const int count = PeriodCountBetween(kind, start, end);
    // A negative count has to stop here, as it would become a huge size in the resize below.
    if (count < 0)
        RaiseWarning(Msg(39301, "The schedule would end on %1, before it begins on %2")
                         .arg(DateText(end.startOfDay()), DateText(start.startOfDay())));
    // One working day is enough to make its whole period suitable.
    std::set<TPeriodNo> working;
    for (const QDate day : workingDays)
        working.insert(GetPeriodNoOfDate(kind, day));

    std::vector<TPeriodItem> periods;
    periods.resize(size_t(count));
    for (int i = 0; i < count; i++) {
        TPeriodItem& period = periods[size_t(i)];
        // The number comes from any day within the period, and the limits from the number. A
        // monthly schedule from 10 March therefore begins on 1 March, and the next round starts on
        // 1 April.
        period.No = GetPeriodNoOfDate(kind, start);
        period.PeriodMinDate = PeriodStartOfNo(kind, period.No);
        period.PeriodMaxDate = PeriodEndOfNo(kind, period.No);
        period.Freeze = i < params.FreezePeriods;
        // The test for an empty set keeps a missing calendar from making every period unsuitable.
        period.SuitableForMPS = working.empty() || working.contains(period.No);
        start = period.PeriodMaxDate.addDays(1);
    }
    return periods;
}

template <class F> static int IndexOfFirst(TPeriods periods, F fits)
{
    const auto found = std::ranges::find_if(periods, fits);
    return found == periods.end() ? -1 : int(found - periods.begin());
}

int GetPeriodIndexByDate(TPeriods periods, QDate aDate)
{
    return IndexOfFirst(periods,
        [&](const TPeriodItem& period) { return period.PeriodMinDate <= aDate && aDate <= period.PeriodMaxDate; });
}

int GetPeriodIndexByDates(TPeriods periods, QDate aStartDate, QDate aEndDate)
{
    // A period that is only partly covered does not count: in a monthly schedule, 10 March to 31
    // May finds April.
    return IndexOfFirst(periods, [&](const TPeriodItem& period) {
        return aStartDate <= period.PeriodMinDate && period.PeriodMaxDate <= aEndDate;
    });
}

int GetPeriodIndexByYearPeriod(TPeriods periods, TPeriodNo wanted)
{
    return IndexOfFirst(periods, [&](const TPeriodItem& period) { return period.No == wanted; });
}

QString PeriodTitle(TPeriodType kind, TPeriodNo period)
{
    const QString name = kind == ptYear ? Msg(16, 593, "Year")
        : kind == ptQuarter             ? Msg(16, 1641, "Quarter")
        : kind == ptMonth               ? Msg(16, 706, "Month")
        : kind == ptWeek                ? Msg(16, 592, "Week")
                                        : Msg(16, 716, "Day");
    return QString("%1 / %2.%3").arg(period.year).arg(period.number).arg(name);
}

}  // namespace mps
