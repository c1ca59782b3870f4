// JSON for other programs: compact, plain ASCII ("\u015f", "\/"), members in the order in which they were added.
// Reading is Qt's; ParseJson forgives what services send beside the value.
#pragma once
#include <QDateTime>
#include <QJsonValue>
#include <vector>

class TJson {  // any value, already written
public:
    TJson() = default;  // null
    TJson(const QJsonValue& value);
    TJson(const QString& text) : TJson(QJsonValue(text)) {}
    TJson(const char* text) : TJson(QString(text)) {}
    TJson(bool value) : TJson(QJsonValue(value)) {}
    TJson(double value) : TJson(QJsonValue(value)) {}
    TJson(int value) : TJson(qint64(value)) {}
    TJson(qint64 value) : text(QByteArray::number(value)) {}
    QString Text() const { return QString::fromLatin1(text); }
protected:
    void Append(const QByteArray& part);  // before the closing bracket
    QByteArray text = "null";
    friend class TJsonObject;
    friend class TJsonArray;
};

class TJsonObject : public TJson {  // TJsonObject{{"ID", 7}, {"TITLE", title}}.Text()
public:
    TJsonObject(std::initializer_list<std::pair<QString, TJson>> members = {});
    TJsonObject& Add(const QString& name, const TJson& value);
};

class TJsonArray : public TJson {
public:
    TJsonArray() { text = "[]"; }
    template <class List, class F = std::identity> static TJsonArray Of(const List& list, F itemOf = {})
    {
        TJsonArray array;
        for (const auto& each : list)
            array.Add(std::invoke(itemOf, each));
        return array;
    }
    TJsonArray& Add(const TJson& item);
};

inline QString JsonText(const QJsonValue& value) { return TJson(value).Text(); }  // Qt's objects sort their members

// The first whole value, also a bare text or number; what follows it is ignored. Undefined when there is none.
QJsonValue ParseJson(const QByteArray& utf8);
inline QJsonValue ParseJson(const QString& text) { return ParseJson(text.toUtf8()); }
QString JsonAsText(const QJsonValue& value);    // a text as it is, null as nothing, anything else as JSON
qint64 JsonAsInteger(const QJsonValue& value);  // also from a text of digits; else 0

// "2025-03-01T09:30:00.000Z": the clock's reading as it stands, with no change of zone.
QString IsoDateText(const QDateTime& date);
QDateTime DateOfIsoText(const QString& text);  // the reading in UTC where it names a zone; null when it is no date
