/*
 * Turns the wizard's settings into compact JSON and back, and keeps that text in the database,
 * where Read finds it by its key. Title, class and source are stored in columns of their own as
 * well as in the text, but Read builds the template from the text alone.
 */
#include "module/ui/import/import_template.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// The stored text is ASCII, so it reads the same in every code page.
static QString WithEscapes(const QString& json)
{
    QString plain;
    for (const QChar c : json)
        plain += c.unicode() < 128 ? QString(c) : QString("\\u%1").arg(int(c.unicode()), 4, 16, QChar('0'));
    return plain;
}

QString TImportTemplate::Serialize() const
{
    QJsonArray rows;
    for (const TSettingsGridRow& row : SettingsGridRows)
        rows += QJsonObject{{"COLUMNNAME", row.ColumnName}, {"EXCELCOLUMNNAME", row.ExcelColumnName},
            {"SELECTED", row.Selected}, {"DEFVALUE", row.DefValue}};
    const QJsonObject all{{"NAME", Name}, {"SOURCE", Source}, {"HASHEADER", HasHeader}, {"SHEET", Sheet},
        {"INCORRECTRECORDSPOLICY", InCorrectRecordsPolicy}, {"ONLYNEWRECORDS", OnlyNewRecords},
        {"CLASSNAME", ClassName}, {"SETTINGSGRIDROWS", rows}};
    return WithEscapes(QString::fromUtf8(QJsonDocument(all).toJson(QJsonDocument::Compact)));
}

std::optional<TImportTemplate> TImportTemplate::DeSerialize(const QString& json)
{
    const QJsonDocument all = QJsonDocument::fromJson(json.toUtf8());
    // Only text that is no JSON object is refused. A missing entry becomes false, 0 or empty, and
    // an unknown source counts as isExcel.
    if (!all.isObject())
        return {};
    TImportTemplate read{.Name = all["NAME"].toString(),
        .Source = all["SOURCE"].toInt() == isFastEntry ? isFastEntry : isExcel,
        .HasHeader = all["HASHEADER"].toBool(),
        .Sheet = all["SHEET"].toString(),
        .InCorrectRecordsPolicy = all["INCORRECTRECORDSPOLICY"].toInt(),
        .OnlyNewRecords = all["ONLYNEWRECORDS"].toBool(),
        .ClassName = all["CLASSNAME"].toString()};
    for (const QJsonValue& row : all["SETTINGSGRIDROWS"].toArray())
        read.SettingsGridRows.push_back({row["COLUMNNAME"].toString(), row["EXCELCOLUMNNAME"].toString(),
            row["SELECTED"].toBool(), row["DEFVALUE"].toString()});
    return read;
}

void TImportTemplate::Save() const
{
    // Each call inserts a row; an existing template is not updated.
    TXQuery().Execute(
        Sql("INSERT INTO TBLIMPORTTEMPLATE (TITLE, CLASSNAME, IMPORTTYPE, SETTINGS) VALUES (%1, %2, %3, %4)", Name,
            ClassName, int(Source), Serialize()));
}

std::optional<TImportTemplate> TImportTemplate::Read(int key)
{
    TXQuery stored;
    // The caller gets nothing both for an unknown key and for a stored text that can't be read.
    if (!stored.RecSQL(Sql("SELECT SETTINGS FROM IMPORTTEMPLATE WHERE INCKEYNO = %1", key)))
        return {};
    return DeSerialize(stored.Fields(0).AsString());
}
