#include "platform/system/json.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <cmath>
#include <cstring>

static void Write(QByteArray& text, const QString& string)
{
    static constexpr char special[] = "\"\\/\b\t\n\f\r", letters[] = "\"\\/btnfr";
    text += '"';
    for (const QChar c : string) {
        const char16_t code = c.unicode();
        if (const char* found = code && code < 128 ? std::strchr(special, char(code)) : nullptr) {
            text += '\\';
            text += letters[found - special];
        } else if (code < ' ' || code >= 128)
            text += "\\u" + QByteArray::number(code, 16).rightJustified(4, '0');
        else
            text += char(code);
    }
    text += '"';
}

static QByteArray NumberText(double number)
{
    if (!std::isfinite(number))
        return "null";
    return QByteArray::number(number, 'G', 15).replace("E-0", "E-").replace("E+0", "E").replace("E+", "E");
}

static void Write(QByteArray& text, const QJsonValue& value)
{
    char before = 0;
    const auto next = [&](char open) {
        text += before ? ',' : open;
        before = ',';
    };
    switch (value.type()) {
    case QJsonValue::Object: {
        const QJsonObject members = value.toObject();
        for (auto member = members.begin(); member != members.end(); ++member) {
            next('{');
            Write(text, member.key());
            text += ':';
            Write(text, QJsonValue(member.value()));
        }
        text += before ? "}" : "{}";
        return;
    }
    case QJsonValue::Array:
        for (const QJsonValue& each : value.toArray()) {
            next('[');
            Write(text, each);
        }
        text += before ? "]" : "[]";
        return;
    case QJsonValue::String: return Write(text, value.toString());
    case QJsonValue::Double: text += NumberText(value.toDouble()); return;
    case QJsonValue::Bool: text += value.toBool() ? "true" : "false"; return;
    default: text += "null";
    }
}

TJson::TJson(const QJsonValue& value) : text() { Write(text, value); }

void TJson::Append(const QByteArray& part)
{
    const char closing = text.back();
    text.chop(1);
    if (text.size() > 1)
        text += ',';
    text += part;
    text += closing;
}

TJsonObject::TJsonObject(std::initializer_list<std::pair<QString, TJson>> members)
{
    text = "{}";
    for (const auto& [name, value] : members)
        Add(name, value);
}

TJsonObject& TJsonObject::Add(const QString& name, const TJson& value)
{
    Append(TJson(name).text + ':' + value.text);
    return *this;
}

TJsonArray& TJsonArray::Add(const TJson& item)
{
    Append(item.text);
    return *this;
}

// Where the first value ends: after its closing bracket or quote, or with its word.
static qsizetype EndOfValue(const QByteArray& text)
{
    int depth = 0;
    bool quoted = false;
    for (qsizetype at = 0; at < text.size(); at++) {
        const char c = text[at];
        if (quoted && c == '\\')
            at++;
        else if (c == '"')
            quoted = !quoted;
        else if (!quoted)
            depth += (c == '{' || c == '[') - (c == '}' || c == ']');
        if (!quoted && depth <= 0 && std::strchr("\"}], \t\r\n", c))
            return at + (c != ',');
    }
    return text.size();
}

QJsonValue ParseJson(const QByteArray& utf8)
{
    const QByteArray text = utf8.mid(utf8.startsWith("\xEF\xBB\xBF") ? 3 : 0).trimmed();
    return QJsonDocument::fromJson('[' + text.left(EndOfValue(text)) + ']').array().at(0);
}

QString JsonAsText(const QJsonValue& value)
{
    return value.isString() || value.isNull() || value.isUndefined() ? value.toString() : JsonText(value);
}

qint64 JsonAsInteger(const QJsonValue& value)
{
    return value.isString() ? value.toString().trimmed().toLongLong() : value.toInteger();
}

QString IsoDateText(const QDateTime& date) { return date.toString("yyyy-MM-ddTHH:mm:ss.zzz") + 'Z'; }

QDateTime DateOfIsoText(const QString& text)
{
    QDateTime date = QDateTime::fromString(text, Qt::ISODateWithMs);
    if (date.timeSpec() != Qt::LocalTime)
        date = date.toUTC();
    return date.isValid() ? QDateTime(date.date(), date.time()) : QDateTime();
}
