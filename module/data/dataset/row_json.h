// Rows and plain objects as JSON, for plug-ins, links and services. Names of columns stand in capitals, dates travel as
// ISO texts, fields without a value are left out.
#pragma once
#include "module/data/dataset/xquery.h"
#include "platform/ui/grid/grid_rows.h"
#include <QJsonDocument>
#include <QJsonObject>

// of the current row; no list: all of them
QJsonObject QueryFieldsToJson(TXQuery& query, const QStringList& fields = {});
QString QueryFieldsToJsonText(TXQuery& query);
// Into the current row, by name. Key fields, dates that are none and names that the row lacks are left alone.
void JsonToQueryFields(TXQuery& query, const QJsonObject& json);
bool HasBlobField(TXQuery& query);

// Objects of a class with GRID_FIELDS: the same table serves lists and services.
struct TJsonUtilGenerics {
    template <class Row> static QString Marshal(const Row& row)
    {
        QJsonObject json;
        for (const TGridField& field : GridFieldsOf(&row))
            json[QLatin1StringView(field.name)] = QJsonValue::fromVariant(field.get(&row));
        return QString::fromUtf8(QJsonDocument(json).toJson(QJsonDocument::Compact));
    }
    template <class Row> static std::unique_ptr<Row> UnMarshal(const QString& text)  // null when it is no JSON object
    {
        const QJsonDocument json = QJsonDocument::fromJson(text.toUtf8());
        if (!json.isObject())
            return nullptr;
        auto row = std::make_unique<Row>();
        for (const TGridField& field : GridFieldsOf(row.get()))
            if (const QJsonValue value = json[QLatin1StringView(field.name)]; !value.isUndefined())
                field.set(row.get(), value.toVariant());
        return row;
    }
};
