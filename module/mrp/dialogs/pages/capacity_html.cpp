/*
 * Turns a capacity model into the HTML of the planning pages: charts of stations or machines, and
 * a table of periods by station. ReportPeriods first gathers the model's periods into days or
 * longer spans. The chart pages describe each row as a TChartRow, and ChartPage makes both the
 * table row and the chart data from it; the table page builds its cells directly. Links carry
 * commands such as IstasyonChartClick_7_4, whose numbers are positions in the model's lists of
 * periods, stations and centers. Nothing is kept between calls.
 */
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/mrp/dialogs/pages/capacity_pages.h"
#include "module/mrp/dialogs/pages/page.h"
#include "module/mrp/rules/capacity/figures.h"
#include <algorithm>
#include <numeric>

// Neighbouring periods with the same number are joined into one span of positions. If the first
// three days belong to one week and the next seven to another, the spans are 0 to 2 and 3 to 9.
// Only the last span is compared, so the model's periods must be in order of time. No periods give
// an empty list.
std::vector<TReportPeriod> ReportPeriods(const TCapacityModel& model, TPeriodType fRaporPeriodType)
{
    std::vector<TReportPeriod> shown;
    for (int i = 0; const TCapacityPeriodItem& period : model.Periods) {
        const bool single = fRaporPeriodType == ptDay;
        const TPeriodNo no = single ? period.No : GetPeriodNoOfDate(fRaporPeriodType, period.StartTime);
        if (single || shown.empty() || shown.back().no != no)
            shown.push_back({{i, i}, no, period.StartTime});
        // Closes the span at the present position, and only then moves on. A span that was just
        // added begins and ends here.
        shown.back().periods.last = i++;
    }
    return shown;
}

namespace {
// The tolerance keeps a ratio that exceeds 100 by no more than a calculation error from counting
// as overload.
bool IsOverloaded(double ratio) { return ratio > 100 + CapacityTolerance; }

// A text of the catalogue and what it names, on a line of a tooltip.
QString HintLine(int message, const QString& text) { return GetModuleMessageText(message, 16) + " : " + text; }

// The hint is escaped here, but `html` goes in as it is, so callers must escape plain text
// themselves. The four texts are filled in by one call: with one call after another, a percentage
// such as %85 inside a text would be taken for a placeholder.
QString Link(const QString& command, const QString& hint, const QString& html, const char* style = "")
{
    return QString(R"(<a href="%1" title="%2" class="%4">%3</a>)")
        .arg(command, hint.toHtmlEscaped(), html, QString(style));
}

QString Warning(bool on, int message)
{
    return on ? QString(R"(<span class="warn" title="%1">&#9888;</span> )")
                    .arg(GetModuleMessageText(message, 16).toHtmlEscaped())
              : QString();
}

// How much of the whole time is used, as a ring that is full at 100.
QString Ring(double ratio)
{
    // Rounded to two decimals before it is rounded up, so 62.3 shows 63 but 100.001 still shows
    // 100. The arc stops at 100 while the text goes on, so 137 is a full ring with %137 in it. The
    // path length of 100 lets the percentage serve directly as the length of the dash.
    const double percent = std::ceil(RoundToDecimals(ratio, 2));
    return QString(R"(<svg class="ring %1" viewBox="0 0 40 40"><circle r="16" cx="20" cy="20" pathLength="100"/>)"
                   R"(<circle r="16" cx="20" cy="20" pathLength="100" stroke-dasharray="%2 100"/>)"
                   R"(<text x="20" y="23">%%3</text></svg>)")
        .arg(QString(IsOverloaded(ratio) ? "over" : ""), QString::number(std::min(percent, 100.0)),
            QString::number(percent));
}

// A row of a page with charts: who it is about, how busy he is altogether, and a line over the periods.
struct TChartRow {
    QString title;    // HTML
    QString command;  // opens his details; none: nothing does
    QString hint;
    double ratio = 0;
    // Called from ChartPage after all rows have been gathered, so whatever it refers to has to
    // outlive the loop that made the row.
    std::function<double(const TReportPeriod&)> ratioOf;
    QString clicked;  // what a click on a point opens: "%1" is the period
};

// Each row adds one entry to `charts` and one chart cell to the table, in the same order. The two
// lists must stay in step, as neither carries a key of the other.
QString ChartPage(const TCapacityModel& model, TPeriodType type, const QString& title, const QString& who, bool back,
    const std::vector<TChartRow>& rows)
{
    const std::vector<TReportPeriod> periods = ReportPeriods(model, type);
    QString html;
    TJsonArray charts;
    for (const TChartRow& row : rows) {
        // Looks at the single spans, not at the whole time: a row that is 60 altogether still gets
        // the warning when one week reaches 130.
        bool overloaded = false;
        TJsonArray points;
        for (const TReportPeriod& period : periods) {
            const double ratio = row.ratioOf(period);
            overloaded |= IsOverloaded(ratio);
            // The position of the span's first period fills the gap in `clicked`:
            // IstasyonChartClick_%1_4 becomes IstasyonChartClick_7_4 for a span that begins at 7.
            points.Add(TJsonObject{{"day", period.day.toString(Qt::ISODate)}, {"ratio", RoundToDecimals(ratio, 2)},
                {"label", QString("%1 / %2").arg(period.no.year).arg(period.no.number)},
                {"link", row.clicked.arg(period.periods.first)}});
        }
        // The single quotes around the colour are removed, since the JSON text brings its own.
        charts.Add(TJsonObject{{"color", getColorOfRatio(row.ratio).remove('\'')}, {"points", points}});
        const QString details = "Makine detayları için tıklayınız";
        html += QString("<tr><th>%1%2</th><td>%3</td><td><div class=\"chart\"></div></td></tr>\n")
                    .arg(Warning(overloaded, 3879),
                        row.command.isEmpty() ? row.title : Link(row.command, row.hint, row.title),
                        row.command.isEmpty() ? Ring(row.ratio) : Link(row.command, details, Ring(row.ratio)));
    }
    TJsonObject data{{"charts", charts}, {"periodText", Msg(16, 3565, "Period")}, {"dateText", Msg(16, 151, "Date")}};
    // front() and back() need at least one period. The limits leave a day free on both sides:
    // periods from the 3rd to the 7th give the 2nd and the 8th.
    if (!model.Periods.empty()) {
        data.Add("min", model.Periods.front().StartTime.addDays(-1).toString(Qt::ISODate));
        data.Add("max", model.Periods.back().StartTime.addDays(1).toString(Qt::ISODate));
    }
    // The table grows by 28 pixels for each period of the model, whatever the spans: 30 periods
    // give 1640.
    const QString body =
        QString(R"(<header>%1%2<h1>%3</h1></header>
<table style="width: %4px"><tr><th>%5</th><th>Kapasite</th><th>%6</th></tr>
%7</table>)")
            .arg(back ? Link("Geri", "Geri", "&#8592;", "button") : QString(),
                Link("Yenile", "Yeniden Yükle", "&#8635;", "button"), title.toHtmlEscaped(),
                QString::number(28 * model.Periods.size() + 800), who,
                Msg(16, 3878, "Use of capacity by period").toHtmlEscaped(), html);
    return PlanningPage("capacity", data, body);
}

struct TColors {
    const char *background, *text;
};
TColors ColorsOfCell(double ratio)
{
    // The first level above the ratio wins, so they must stand in rising order. 11.99 takes the
    // first pair and 12 the second; from 84 to 100 the darkest green holds, and beyond that red.
    static constexpr struct {
        double below;
        TColors colors;
    } levels[] = {{12, {"#d4f1c3", "#498b21"}}, {24, {"#aee48e", "#498b22"}}, {36, {"#9cde74", "#498b23"}},
        {48, {"#7bd247", "#ffffff"}}, {60, {"#66bf2f", "#ffffff"}}, {72, {"#5eae2b", "#ffffff"}},
        {84, {"#549d27", "#ffffff"}}};
    for (const auto& [below, colors] : levels)
        if (ratio < below)
            return colors;
    return {ratio <= 100 ? "#498b21" : "#fc0001", "#ffffff"};
}

QString Cell(double ratio, const char* style, const QString& html)
{
    // Rounded first, so that the colour fits a figure of two decimals: 11.996 is coloured as 12,
    // and 100.004 is not yet red.
    const auto [background, text] = ColorsOfCell(RoundToDecimals(ratio, 2));
    return QString(R"(<td class="%1" style="background-color: %2; color: %3">%4</td>)")
        .arg(QString(style), QString(background), QString(text),
            QString(html).replace("<a ", QString(R"(<a style="color: %1" )").arg(text)));  // a link has its own colour
}

// Without a day the line of the date is left out, as for a heading that stands for the whole time.
QString StationHint(const TStation& station, const QDate* day = nullptr)
{
    QStringList lines{HintLine(2949, station.StationId), HintLine(4131, station.StationName)};
    if (day)
        lines += HintLine(151, DateText(day->startOfDay()));
    return lines.join('\n');
}
}

QString CreateHTMLForSonuc(const TCapacityModel& model, TPeriodType fRaporPeriodType)
{
    // Subcontractors without a limit are always busy: they tell the least.
    std::vector<size_t> order(model.Stations.size());
    // Positions are sorted instead of the stations, because the commands below need each station's
    // place in the model.
    std::iota(order.begin(), order.end(), size_t(0));
    // Stations with at least one other center come first, and both groups keep their order. A
    // station without centers counts as the second group, since all_of holds for an empty list.
    std::ranges::stable_partition(order, [&](size_t station) {
        return !std::ranges::all_of(model.Stations[station].MakList,
            [&](int center) { return model.Centers[size_t(center)].ControlForInfFason(); });
    });
    std::vector<TChartRow> rows;
    for (const size_t i : order) {
        // Refers into the model, so the function stored in the row may still use it after the
        // loop. The position would be gone by then and is therefore put into the texts at once.
        const TStation& station = model.Stations[i];
        const QString number = QString::number(i);
        rows.push_back({.title = station.StationId.toHtmlEscaped(),
            .command = "IstasyonDetail_" + number,
            .hint = StationHint(station),
            .ratio = calculateStationCapacityRatio(model, station.StationId),
            .ratioOf =
                [&](const TReportPeriod& period) {
                    return calculateStationPeriodListCapacityRatio(model, station.StationId, period.periods);
                },
            .clicked = "IstasyonChartClick_%1_" + number});
    }
    // Without a command ChartPage shows the title and the ring as plain content, but the points of
    // the chart can still be clicked.
    rows.push_back({.title = Msg(16, 3877, "Whole factory").toHtmlEscaped(),
        .ratio = calculateFactoryCapacityRatio(model),
        .ratioOf =
            [&](const TReportPeriod& period) { return calculatePeriodItemListCapacityRatio(model, period.periods); },
        .clicked = "FabrikaChartClick_%1"});
    return ChartPage(model, fRaporPeriodType, "Kapasite Raporu", "İstasyon", false, rows);
}

QString CreateHTMLForIstasyonDetail(const TCapacityModel& model, TPeriodType fRaporPeriodType, int station)
{
    // at() throws for a position the model does not have, so callers check the number first.
    const TStation& shown = model.Stations.at(size_t(station));
    std::vector<TChartRow> rows;
    for (const int center : shown.MakList) {
        const QString name = getMachineName(model.Centers[size_t(center)]),
                      description = getMachineDescription(model.Centers[size_t(center)]);
        QStringList title{name}, hint{HintLine(1626, name)};
        if (!description.isEmpty()) {
            title += description;
            hint += HintLine(2667, description);
        }
        const QString number = QString::number(center);
        // The line break becomes a tag only after escaping. The other way round the tag itself
        // would be escaped and shown as text.
        rows.push_back({.title = title.join('\n').toHtmlEscaped().replace('\n', "<br>"),
            .command = "MakineDetail_" + number,
            .hint = hint.join('\n'),
            .ratio = calculateCapacityCenterCapacityRatio(model, center),
            .ratioOf =
                [&model, center, fRaporPeriodType](const TReportPeriod& period) {
                    // By day each span holds a single period, so its first position says
                    // everything. The center is captured by value because the loop variable ends
                    // with each round.
                    return fRaporPeriodType == ptDay
                        ? calculateCapacityCenterPeriodCapacityRatio(model, center, period.periods.first)
                        : calculateCapacityCenterPeriodListCapacityRatio(model, center, period.periods);
                },
            .clicked = "MakineChartClick_%1_" + number});
    }
    // The sum of the station has no details of its own; its points open the station's place in
    // that span.
    rows.push_back({.title = "Istasyon Toplamı",
        .ratio = calculateStationCapacityRatio(model, shown.StationId),
        .ratioOf =
            [&](const TReportPeriod& period) {
                return calculateStationPeriodListCapacityRatio(model, shown.StationId, period.periods);
            },
        .clicked = QString("IstasyonChartClick_%1_") + QString::number(station)});
    return ChartPage(model, fRaporPeriodType, shown.StationId + " İstasyonu Kapasite Raporu", "Makine", true, rows);
}

// One line for each span and one column for each station, with the factory in front. The lines are
// made before the headings, because a heading warns of an overload in any span and that is known
// only at the end.
QString CreateHTMLForSonuc2(const TCapacityModel& model, TPeriodType fRaporPeriodType)
{
    const std::vector<TReportPeriod> periods = ReportPeriods(model, fRaporPeriodType);
    std::vector<bool> stationOver(model.Stations.size());
    bool factoryOver = false;
    QString lines;
    for (const TReportPeriod& period : periods) {
        // Commands name a span by the position of its first period, which is how the receiver
        // finds it again.
        const QString first = QString::number(period.periods.first), day = DateText(period.day.startOfDay());
        QString cells;
        bool periodOver = false;
        for (size_t i = 0; const TStation& station : model.Stations) {
            const double ratio = calculateStationPeriodListCapacityRatio(model, station.StationId, period.periods);
            cells += Cell(ratio, "",
                Link(QString("IstasyonChartClick_%1_%2").arg(first).arg(i), StationHint(station, &period.day),
                    '%' + FormatNDSValue(ratio, 2)));
            periodOver |= IsOverloaded(ratio);
            stationOver[i] = stationOver[i] || IsOverloaded(ratio);
            i++;
        }
        // Worked out from the model for the whole factory and not from the ratios of the stations.
        // It can be below 100 while a station in the same line is over.
        const double whole = calculatePeriodItemListCapacityRatio(model, period.periods);
        factoryOver |= IsOverloaded(whole);
        lines += "<tr><td>" + Warning(periodOver, 3880) + Link("FabrikaChartClick_" + first, day, day, "name") + "</td>"
            + Cell(whole, "factory", '%' + FormatNDSValue(whole, 2)) + cells + "</tr>\n";
    }
    QString heads = QString(R"(<td><button id="turn">%1 &#8631;</button></td><td class="factory">%2%3</td>)")
                        .arg(Msg(16, 3876, "Swap rows and columns").toHtmlEscaped(), Warning(factoryOver, 3879),
                            Msg(16, 2782, "Factory").toHtmlEscaped());
    for (size_t i = 0; const TStation& station : model.Stations) {
        heads += "<td>" + Warning(stationOver[i], 3879)
            + Link(QString("IstasyonDetail_%1").arg(i), StationHint(station), station.StationId.toHtmlEscaped(), "name")
            + "</td>";
        i++;
    }
    return PlanningPage("capacityTable", {}, "<table>\n<tr>" + heads + "</tr>\n" + lines + "</table>");
}
