/*
 * Feeds the two grids of a schedule straight from its lines and keeps them scrolled alike. Show
 * collects pointers into the engine's stock list, and Get and Set work on those very lines, so
 * Show has to be called again before that list goes. A negative column tag picks a fixed column;
 * any other is the index of a period.
 */
#include "module/mrp/screens/schedule/schedule_rows.h"
#include "module/mrp/dialogs/pages/mps_chart.h"
#include "module/mrp/rules/schedule/planning.h"

void TPeriodGrid::ScrollHorizontally(int first)
{
    TKorvanCxGrid::ScrollHorizontally(first);
    // The neighbour moves only if it stands elsewhere, and by the base method, so that it does not
    // call back here.
    if (const int now = Horizontal().first; Beside && Beside->Horizontal().first != now)
        Beside->TKorvanCxGrid::ScrollHorizontally(now);
}

void TScheduleRows::Show(mps::TMPSEngine* shown)
{
    schedule = shown;
    lines.clear();
    if (shown)
        for (auto& [key, line] : shown->StockList())
            lines.push_back(&line);
}

QVariant TScheduleRows::Get(int rec, const TGridCol& col) const
{
    const mps::TStockItem& line = *lines.at(size_t(rec));
    switch (col.Tag) {
    case scCode: return schedule->Ids.Text(line.Key.stock);
    case scName: return line.StockName;
    case scVariant: return schedule->Ids.Text(line.Key.variant);
    case scUnit: return line.OlcuBrName;
    case scOnHand: return line.OnHand;
    default: return line.Periods.at(size_t(col.Tag)).MPS;
    }
}

void TScheduleRows::Set(int rec, const TGridCol& col, const QVariant& value)
{
    mps::TStockItem& line = *lines.at(size_t(rec));
    if (value.isValid())
        mps::EditMPS(line, int(col.Tag), value.toDouble());
    else
        line.Periods.at(size_t(col.Tag)).UserEdit = false;
}

// No rows without a Line, which lets Get use it unchecked.
int TFigureRows::Count() const { return Line ? int(MpsChartSeries.size()) : 0; }

QVariant TFigureRows::Get(int rec, const TGridCol& col) const
{
    const TMpsChartSeries& figure = MpsChartSeries.at(size_t(rec));
    if (col.Tag == scFigure)
        return GetModuleMessageText(figure.message, 16);
    return figure.value(Line->Periods.at(size_t(col.Tag)));
}
