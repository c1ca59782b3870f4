/*
 * Matches the captions of a shown result with the columns that the report defines and describes
 * the shown ones as JSON. Name and type are looked up separately through the same search. One
 * caption without a field name and without a fallback stops the whole description with an
 * exception.
 */
#include "module/data/report_columns.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include <QJsonObject>

static const TReportColumn* Find(const std::vector<TReportColumn>& report, const QString& caption)
{
    // The first match wins. Only the defined caption is converted, so a plain caption finds a
    // Turkish one, but not the other way round.
    const auto found = std::find_if(report.begin(), report.end(),
        [&](const TReportColumn& one) { return caption == one.caption || caption == TurkishToAscii(one.caption); });
    // Points into the caller's vector, so it holds only while that is unchanged.
    return found == report.end() ? nullptr : &*found;
}

QString FindReportColumnName(const std::vector<TReportColumn>& report, const QString& caption, const QString& ifUnknown)
{
    const TReportColumn* column = Find(report, caption);
    // The fallback also serves a column that is defined with an empty field name.
    const QString name = column && !column->field.isEmpty() ? column->field : ifUnknown;
    if (name.isEmpty())
        throw std::runtime_error((GetModuleMessageText(-7493) + ' ' + caption).toStdString());
    return name.toUpper();  // of a database column: no Turkish rules
}

TFieldType FindReportColumnDataType(const std::vector<TReportColumn>& report, const QString& caption)
{
    const TReportColumn* column = Find(report, caption);
    return column ? column->type : ftUnknown;
}

static const char* TypeName(TFieldType type, bool detailed)
{
    switch (type) {
    case ftSmallint:
    case ftInteger:
    case ftWord: return detailed ? "System.Int32" : "Integer";
    case ftFloat:
    case ftFMTBcd: return detailed ? "System.Double" : "Double";
    case ftDateTime: return detailed ? "System.DateTime" : "DateTime";
    // Takes in ftUnknown, so a column that the report lacks is described as text.
    default: return detailed ? "System.String" : "Text";
    }
}

QJsonArray GetReportColumnsJson(
    const std::vector<TReportColumn>& report, const std::vector<TShownColumn>& shown, bool detailed)
{
    QJsonArray columns;
    for (const TShownColumn& column : shown) {
        // Looked up for the short form too, which does not show it: an unknown column raises in
        // both.
        const QString field = FindReportColumnName(report, column.caption, column.fieldIfUnknown);
        const QString caption = column.captionInstead.isEmpty() ? column.caption : column.captionInstead;
        const QString type = TypeName(FindReportColumnDataType(report, column.caption), detailed);
        // "Index" is the number of columns already in the array, so it starts at 0.
        if (detailed)
            columns.append(QJsonObject{
                {"Caption", caption}, {"Index", columns.size()}, {"FieldType", type}, {"FieldName", field}});
        else
            columns.append(QJsonObject{{"name", caption}, {"type", type}});
    }
    return columns;
}
