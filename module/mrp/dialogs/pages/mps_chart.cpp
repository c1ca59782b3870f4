/*
 * Turns the schedule of a stock into the data of a chart page. CreateChart lists the periods with
 * their start and label, adds the values of each entry in the series table and hands both to
 * PlanningPage. The same table gives the lines their order, colours and names.
 */
#include "module/mrp/dialogs/pages/mps_chart.h"
#include "module/core/messages/catalogue.h"
#include "module/mrp/dialogs/pages/page.h"

#define VALUE(member) [](const mps::TPeriodItem& period) { return period.member; }
// The place in this table is what CreateChart compares with visible and what hideSerie takes, so
// an entry put in front of CATP would shift both 6 and 7.
const std::array<TMpsChartSeries, 8> MpsChartSeries{{{"FCT", "#005d63", 3640, VALUE(Forecast.Amount)},
    {"COR", "#00a19c", 1949, VALUE(CustomerOrder)}, {"ACOR", "#400099", 3641, VALUE(AdjustedCustomerOrder)},
    {"AR", "#ffae5d", 3642, VALUE(AdjustedRequirement)}, {"PA", "#9778d3", 3643, VALUE(ProjectAvailable)},
    {"ATP", "#0063a8", 3782, VALUE(ATP)}, {"CATP", "#fd4f00", 3639, VALUE(CumulatedATP)},
    {"MPS", "#4ec1ea", 3651, VALUE(MPS)}}};
#undef VALUE

// Indexed by the value of TPeriodType in PeriodLabel, so the order has to follow that enumeration.
const std::array<int, 5> PeriodTypeMessages{593, 1641, 706, 592, 716};

static QString PeriodLabel(TPeriodNo period, TPeriodType shownAs)
{
    if (shownAs == ptYear)
        return QString::number(period.year);
    return QString("%1 / %2.%3")
        .arg(period.year)
        .arg(period.number)
        .arg(GetModuleMessageText(PeriodTypeMessages[shownAs], 16));
}

QString CreateChart(mps::TMPSEngine& engine, TStockKey StockItemKey, bool forOrder)
{
    const mps::TStockItem& stock = engine.Stock(StockItemKey);
    const TPeriodType shownAs = InitMrpPar().AUPDegeriPeriyotTipi;
    const int visible = forOrder ? MpsChartCumulatedATP : MpsChartMPS;
    TJsonArray periods, series;
    for (const mps::TPeriodItem& period : stock.Periods)
        periods.Add(TJsonObject{{"start", PeriodStartOfNo(stock.Params.PeriodType, period.No).toString(Qt::ISODate)},
            {"label", PeriodLabel(period.No, shownAs)}});
    // i counts along with the series, so just one line starts switched on: 7, MPS, or for an order
    // 6, CATP.
    for (int i = 0; const TMpsChartSeries& each : MpsChartSeries)
        series.Add(TJsonObject{{"code", each.code}, {"color", each.color}, {"show", i++ == visible},
            {"name", GetModuleMessageText(each.message, 16)}, {"values", TJsonArray::Of(stock.Periods, each.value)}});
    const TJsonObject data{{"periods", periods}, {"series", series}, {"periodText", Msg(16, 3565, "Period")},
        {"valueText", Msg(16, 508, "Quantity")}};
    return PlanningPage("schedule", data, R"(    <div id="PeriodChart"></div>)");
}
