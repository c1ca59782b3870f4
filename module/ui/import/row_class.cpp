/*
 * Turns the cells of one imported row into typed text and JSON. Cells and Columns run in parallel,
 * so the cell at index i belongs to the column at index i. ImportCellText gives a cell as text,
 * ControlValues pairs such texts with the names of controls, and JsonData wraps those pairs.
 * ExJSon instead passes on the values of columns that carry an Extra element.
 */
#include "module/ui/import/row_class.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include <QJsonArray>
#include <QJsonDocument>

QString TImportField::DisplayTitle() const
{
    if (Properties.Title.isEmpty())
        return Name;
    return Properties.Optional ? Properties.Title : Properties.Title + "(*)";
}

QString ImportCellText(const QVariant& value, const TImportField& field)
{
    if (value.typeId() == QMetaType::QDateTime)
        return (field.Properties.CalendarType == kfcdDateTime ? DateTimeText : DateText)(value.toDateTime());
    if (value.typeId() != QMetaType::Double)
        return value.toString();
    // 0.75 of a day is 64,800 seconds, shown as 18:00:00. A fraction is rounded to whole seconds.
    if (field.Kind == ikTime)
        return QTime(0, 0).addSecs(qRound(value.toDouble() * 86'400)).toString("HH:mm:ss");
    return FormatAmount(value.toDouble(), {.thousands = false});
}

QVariant ImportCell(const TBaseExcel& row, const QString& field)
{
    if (!row.Columns)
        return {};
    // For an unknown name find stops at the end, so the index equals the number of columns. Like a
    // cell missing from a short row, that lies past the cells, and value() gives an invalid
    // QVariant.
    return row.Cells.value(std::ranges::find(*row.Columns, field, &TImportField::Name) - row.Columns->begin());
}

static QJsonValue JsonValueOf(const QVariant& value, TImportKind kind)
{
    switch (kind) {
    case ikText: return value.toString();
    // 5 February 2026 becomes 46058. An empty date becomes 0.
    case ikDate: return value.isValid() ? DateOf(1899, 12, 30).daysTo(value.toDateTime()) : 0;  // as a workbook counts
    default: return value.toDouble();
    }
}

QJsonObject ExJSon(const TBaseExcel& row)
{
    QJsonArray controls;
    for (qsizetype i = 0; i < row.Cells.size(); i++) {
        const TImportField& field = (*row.Columns)[size_t(i)];
        if (field.Extra.isEmpty())
            continue;
        QJsonObject element = field.Extra;
        element["RefControlValue"] = JsonValueOf(row.Cells[i], field.Kind);
        element["IncludedField"] = field.Properties.InculededField;
        controls += element;
    }
    return controls.isEmpty() ? QJsonObject() : QJsonObject{{"Controls", controls}};
}

std::vector<TControlValue> TFormExcelData::ControlValues() const
{
    std::vector<TControlValue> values;
    for (qsizetype i = 0; i < Cells.size(); i++) {
        const TImportField& field = (*Columns)[size_t(i)];
        const TKorFieldProperties& column = field.Properties;
        // Three things drop a cell: it is empty, its column is not included, or its column names
        // no control.
        if (Cells[i].isValid() && column.InculededField && !column.RefControlName.isEmpty())
            values.push_back({column.RefControlName, ImportCellText(Cells[i], field), column.ControlPropName});
    }
    return values;
}

QString TFormExcelData::JsonData() const
{
    QJsonArray controls;
    for (const TControlValue& value : ControlValues())
        controls += QJsonObject{{"PropName", value.PropName}, {"Value", value.Value}, {"Name", value.Name}};
    return QString::fromUtf8(QJsonDocument(QJsonObject{{"Controls", controls}}).toJson(QJsonDocument::Compact));
}
