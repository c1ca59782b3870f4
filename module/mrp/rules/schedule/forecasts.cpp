/*
 * Spreads the amount of a forecast line over the periods of a stock and keeps, beside the total,
 * the lines that make it up. AddForecast compares the schedule's kind of period with the line's: a
 * longer one takes the line whole, an equal one is matched by number, shorter ones share it.
 * Percentages rest on the finished totals, so SetForecastPercents has to run after the last
 * AddForecast.
 */
#include "module/mrp/rules/schedule/forecasts.h"
#include "module/mrp/rules/schedule/periods.h"

namespace mps {

static void AddShare(TStockItem& stock, int index, const TDetailItem& line, double amount)
{
    // A share outside the schedule is dropped, not moved to a neighbouring period.
    if (index < 0)
        return;
    TForecastItem& forecast = stock.Periods[size_t(index)].Forecast;
    forecast.Amount += amount;
    forecast.Details.push_back(line);
    forecast.Details.back().Amount = amount;
}

// As many days as each week has of it.
static void SpreadOverWeeks(TStockItem& stock, const TDetailItem& line)
{
    // Both ends count. 100 from a Wednesday to the Friday of the next week are 10 days: 5 fall
    // into each week, which gives 50 and 50.
    const auto days = double(line.startDate.daysTo(line.endDate) + 1);
    for (QDate monday = line.startDate.addDays(1 - line.startDate.dayOfWeek()); monday <= line.endDate;
         monday = monday.addDays(7)) {
        const QDate first = std::max(monday, line.startDate), last = std::min(monday.addDays(6), line.endDate);
        AddShare(stock, GetPeriodIndexByDate(stock.Periods, monday), line,
            line.Amount * double(first.daysTo(last) + 1) / days);
    }
}

static void SpreadEvenly(TStockItem& stock, const TDetailItem& line)
{
    const TPeriodType kind = stock.Params.PeriodType;
    // The count covers the line's whole period, even where the schedule has only a part of it:
    // with a count of 3, 300 gives shares of 100, and those outside are lost.
    const int count = PeriodCountBetween(
        kind, PeriodStartOfNo(line.periodType, line.period), PeriodEndOfNo(line.periodType, line.period));
    for (int i = 0; i < count; i++) {
        const QDate day = PeriodDateRange(kind, line.startDate.year(), i, line.startDate.startOfDay()).date();
        AddShare(stock, GetPeriodIndexByDate(stock.Periods, day), line, line.Amount / count);
    }
}

void AddForecast(TStockItem& stock, const TDetailItem& line)
{
    const TPeriodType kind = stock.Params.PeriodType;
    // Kinds are ordered from long to short, so the smaller value is the longer period.
    if (kind < line.periodType)
        AddShare(stock, GetPeriodIndexByDate(stock.Periods, line.startDate), line, line.Amount);
    else if (kind > line.periodType)
        kind == ptWeek ? SpreadOverWeeks(stock, line) : SpreadEvenly(stock, line);
    else if (const int index = GetPeriodIndexByYearPeriod(stock.Periods, line.period); index >= 0) {
        if (stock.Params.KumuleTip == ktStokKodu)  // a corrected line counts in the place of the first one
            stock.Periods[size_t(index)].Forecast.Amount = 0;
        AddShare(stock, index, line, line.Amount);
    }
}

void SetForecastPercents(TStockItem& stock)
{
    if (stock.Params.KumuleTip == ktStokKodu)
        return;
    for (TPeriodItem& period : stock.Periods)
        for (TDetailItem& detail : period.Forecast.Details)
            if (IsPositive(period.Forecast.Amount) && IsPositive(detail.Amount))
                detail.Percent = detail.Amount * 100 / period.Forecast.Amount;
}

}  // namespace mps
