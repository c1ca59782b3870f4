// From the rows of a widget to what its script call carries, and to its list.
#include "module/core/format/numbers.h"
#include "module/ui/dashboards/engine/dashboard.h"

namespace {
// Reads the source of a widget and writes its rows as the data of a script call, for tables and
// charts also as a list. BuildWidgetData first checks the definition, then refreshes the data set
// with the widget's filter and passes the rows to SingleValue, Gauge, Table or Chart, as
// GraphTypeCode decides. The numbers of gauges and charts go through ScriptNumber, which keeps up
// to 15 digits and turns infinity and NaN into 0, since their printed forms are no numbers to a
// script.
QString ScriptNumber(double value) { return std::isfinite(value) ? QString::number(value, 'g', 15) : "0"; }
QString TwoDecimals(double value) { return FormatAmount(value, {.decimals = 2, .fixed = true, .thousands = false}); }
QString Bracketed(const QStringList& parts) { return '[' + parts.join(',') + ']'; }

// The fields whose numbers are drawn; none when the definition lacks them.
QStringList ValueFields(const TGorsel& widget)
{
    const QStringList bars = widget.SAHALAR1.split(',', Qt::SkipEmptyParts);
    const QStringList line = widget.SAHALAR2.split(',', Qt::SkipEmptyParts);
    switch (GraphTypeCode(widget)) {
    case wcBarGroups: return bars;
    case wcLine: return line.mid(0, 1);
    // "A,B" in SAHALAR1 with "C" in SAHALAR2 draws A as bars and C as the line; B is left out. On
    // an empty list mid gives an empty list, where first() would need an element.
    case wcBarsAndLine: return bars.mid(0, 1) + line.mid(0, 1);
    default: return bars.mid(0, 1);
    }
}

// Asked before the source is read, so an incomplete definition costs no query. It also makes
// front() valid on the value fields in SingleValue, Gauge and FinishSeriesData. A table needs no
// fields, as it takes its columns from the rows.
bool HasData(const TGorsel& widget)
{
    switch (GraphTypeCode(widget)) {
    case wcNoChart:
    case wcWebPage: return false;
    case wcTable: return true;
    case wcValue:
    case wcGauge: return !ValueFields(widget).isEmpty();
    default: return !ValueFields(widget).isEmpty() && !widget.BASLIK_SAHASI.isEmpty();
    }
}

QString FirstLabel(const TGorsel& widget, const TWidgetRows& rows)
{
    return widget.BASLIK_SAHASI.isEmpty() ? QString() : rows.Text(0, rows.Field(widget.BASLIK_SAHASI));
}

QString SingleValue(const TGorsel& widget, const TWidgetRows& rows)
{
    const int field = rows.Field(ValueFields(widget).front());
    const double value = rows.Number(0, field);
    // The type of the column decides the form: a Number gets two decimals, an Integer none, and
    // another type is shown with the label before it.
    switch (rows.Type(field)) {
    case db::ColumnType::Number: return ScriptText(TwoDecimals(value));
    case db::ColumnType::Integer: return ScriptText(ScriptNumber(value));
    default: return ScriptText(FirstLabel(widget, rows) + ' ' + TwoDecimals(value));
    }
}

QString Gauge(const TGorsel& widget, const TWidgetRows& rows)
{
    QStringList parts{
        ScriptNumber(rows.Number(0, rows.Field(ValueFields(widget).front()))), ScriptText(FirstLabel(widget, rows))};
    // The script gets the marks by position: minimum, maximum, then the second value of the green,
    // yellow and red bands. The first values are not sent.
    for (const double mark : {widget.GOSTERGE_MINSDEGER, widget.GOSTERGE_MAKSDEGER, widget.GOSTERGE_YESILDEGER2,
             widget.GOSTERGE_SARIDEGER2, widget.GOSTERGE_KIRMIZIDEGER2})
        parts += ScriptNumber(mark);
    return parts.join(',');
}

// An empty value keeps its place: the later ones would stand under the wrong titles.
QString Table(const TWidgetRows& rows, TGridData_Rec& list)
{
    constexpr int mostColumns = 10;
    // The limit holds for the list as well as for the call, and AddWidgetStr takes its column
    // titles from these names.
    list.SutunIsim = rows.FieldNames().mid(0, mostColumns);
    QStringList items;
    for (int row = 0; row < rows.Count(); row++) {
        QStringList& line = list.SutunDeger.emplace_back();
        // The row number, counted from 1, goes to the script alone, so an item has one part more
        // than its line in the list.
        QStringList item{QString::number(row + 1)};
        for (int field = 0; field < list.SutunIsim.size(); field++) {
            line += rows.Text(row, field);
            item += ScriptText(line.back());
        }
        items += Bracketed(item);
    }
    return items.join(',');
}

QString FormatWidgetItem(TGraphTypeCode code, const QString& label, double value, const QString& series)
{
    // The label A with the value 5 gives ['A',5], but [5,'A'] for horizontal bars, whose values
    // run along the x axis. A line has an empty third part where groups name their series.
    switch (code) {
    case wcHorizontalBars: return Bracketed({ScriptNumber(value), ScriptText(label)});
    case wcLine: return Bracketed({ScriptText(label), ScriptNumber(value), "''"});
    case wcBarGroups: return Bracketed({ScriptText(label), ScriptNumber(value), ScriptText(series)});
    default: return Bracketed({ScriptText(label), ScriptNumber(value)});
    }
}

// Pies and plain bars take their items as they are; all others a list of series.
QString FinishSeriesData(TGraphTypeCode code, const std::vector<QStringList>& series)
{
    if (code == wcPie || code == wcDonut || code == wcBars)
        return series.front().join(',');
    QStringList parts;
    for (const QStringList& items : series)
        parts += Bracketed(items);
    return parts.join(',');
}

QString Chart(const TGorsel& widget, const TWidgetRows& rows, TGridData_Rec& list)
{
    const TGraphTypeCode code = GraphTypeCode(widget);
    const QStringList names = ValueFields(widget);
    // The label is the first column, and the value fields follow in the order in which they are
    // drawn.
    list.SutunIsim = QStringList{widget.BASLIK_SAHASI} + names;
    const int label = rows.Field(widget.BASLIK_SAHASI);
    // The lines must exist with their label before the loop over the fields, which reads the label
    // from front() and appends one value for each field.
    for (int row = 0; row < rows.Count(); row++)
        list.SutunDeger.push_back({rows.Text(row, label)});
    std::vector<QStringList> series;
    for (const QString& name : names) {
        const int field = rows.Field(name);
        QStringList& items = series.emplace_back();
        for (int row = 0; row < rows.Count(); row++) {
            QStringList& line = list.SutunDeger[size_t(row)];
            const double value = rows.Number(row, field);
            items += FormatWidgetItem(code, line.front(), value, name);
            line += TwoDecimals(value);
        }
    }
    return FinishSeriesData(code, series);
}
}

QString TDWEngine::BuildWidgetData(int sekmeId, int graphId, TExportList& exports)
{
    TGorsel* widget = GetGorsel(graphId);
    if (!widget || !HasData(*widget))
        return {};
    // A lookup with [] could add an entry while another thread searches the map for its own
    // widget; find leaves it unchanged.
    const auto filter = filters.find(graphId);
    widget->VERISETI.Refresh(filter == filters.end() ? QStringList() : filter->second);
    const TWidgetRows& rows = widget->VERISETI.Dataset;
    // A source that gave no fields at all has nothing to draw. Fields without rows go on and give
    // an empty table or chart.
    if (rows.FieldNames().isEmpty())
        return {};

    const TGraphTypeCode code = GraphTypeCode(*widget);
    if (code == wcValue)
        return SingleValue(*widget, rows);
    if (code == wcGauge)
        return Gauge(*widget, rows);
    // Single values and gauges have returned by now, so they leave no entry in exports.
    TGridData_Rec list;
    const QString data = code == wcTable ? Table(rows, list) : Chart(*widget, rows, list);
    exports[ExportKey(sekmeId, graphId)] = std::move(list);
    return data;
}
