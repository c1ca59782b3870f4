/*
 * Copies the current row of a query into a JSON object and writes such an object back into the
 * row's fields. On the way out the field's type decides the kind of JSON value; on the way in Set
 * receives a variant, except that dates are parsed from ISO text first.
 */
#include "module/data/dataset/row_json.h"
#include "module/core/format/dates.h"

static QJsonValue ValueOf(const TField& field)
{
    switch (field.DataType()) {
    case ftSmallint:
    case ftInteger:
    case ftWord:
    case ftAutoInc:
    case ftLargeint: return field.AsInteger();
    case ftBoolean: return field.AsBoolean();
    case ftFloat:
    case ftFMTBcd: return field.AsFloat();
    case ftDate:
    case ftTime:
    case ftDateTime:
        // Undefined, unlike a JSON null, makes QueryFieldsToJson leave the member out.
        return IsZeroDate(field.AsDateTime())
            ? QJsonValue(QJsonValue::Undefined)
            : field.AsDateTime().toString(Qt::ISODate);
    default: return field.AsString();
    }
}

QJsonObject QueryFieldsToJson(TXQuery& query, const QStringList& fields)
{
    QJsonObject json;
    const auto write = [&](const TField& field) {
        if (const QJsonValue value = ValueOf(field); !value.isUndefined())
            json[field.FieldName()] = value;
    };
    // With a list given this loop ends at once, and the names below decide.
    for (int i = 0; fields.isEmpty() && i < query.FieldCount(); i++)
        write(query.Fields(i));
    for (const QString& name : fields)
        if (const TField* field = query.FindField(name))
            write(*field);
    return json;
}

QString QueryFieldsToJsonText(TXQuery& query)
{
    return QString::fromUtf8(QJsonDocument(QueryFieldsToJson(query)).toJson(QJsonDocument::Compact));
}

void JsonToQueryFields(TXQuery& query, const QJsonObject& json)
{
    for (auto member = json.begin(); member != json.end(); ++member) {
        TField* field = query.FindField(member.key());
        if (!field || query.MasterFields.IndexOf(member.key()) >= 0)
            continue;
        const bool date = field->DataType() == ftDate || field->DataType() == ftTime || field->DataType() == ftDateTime;
        // A JSON null goes to Set even for a date, whereas a text that yields a zero date leaves
        // the old value standing.
        if (!date || member->isNull())
            field->Set(member->toVariant());
        else if (const QDateTime value = QDateTime::fromString(member->toString(), Qt::ISODate); !IsZeroDate(value))
            field->Set(value);
    }
}

bool HasBlobField(TXQuery& query)
{
    // Looks at the column types alone, so the current row does not matter.
    for (int i = 0; i < query.FieldCount(); i++)
        if (const TFieldType type = query.Fields(i).DataType(); type == ftBlob || type == ftMemo)
            return true;
    return false;
}
