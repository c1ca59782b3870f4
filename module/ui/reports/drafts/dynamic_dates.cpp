/*
 * Computes a date from a base date and a rule, names the policies for display, and turns a list of
 * rules into JSON text and back. Calculate lets DayOf pick the day by the date policy, then shifts
 * it by the constant when the day policy adds or subtracts. The setters depend on each other: a
 * new date policy clears the day policy and the constant, and the limit on the constant depends on
 * both policies, so they are called in the order date policy, day policy, constant.
 */
#include "module/ui/reports/drafts/dynamic_dates.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

void TRaporTaslakDinamikTarih::SetDatePolicy(TDatePolicy policy)
{
    // Setting the same policy again keeps the day policy and the constant.
    if (policy != datePolicy)
        SetDayPolicy(dpNone);
    datePolicy = policy;
}

void TRaporTaslakDinamikTarih::SetDayPolicy(TDayPolicy policy)
{
    dayPolicy = policy;
    if (policy == dpNone)
        constValue = 0;
}

void TRaporTaslakDinamikTarih::SetConstValue(int value)
{
    if (value < 0)
        return;
    // The limit holds only for the number of a day: 45 becomes 7 for a day of the week, but stays
    // 45 as days to add.
    const bool isDay = NamesADay() && dayPolicy == dpConst;
    constValue = isDay ? std::min(value, datePolicy == dtpDayofMonth ? 31 : 7) : value;
}

QDateTime TRaporTaslakDinamikTarih::DayOf(const QDateTime& base) const
{
    const QDate day = base.date();
    // Qt numbers Monday 1 to Sunday 7, and the remainder turns Sunday into 0. Wednesday 15.05.2024
    // moves by 1 - 3 = -2 days to the 13th, Sunday 19.05.2024 by 1 - 0 = 1 day to the 20th.
    const QDateTime monday = base.addDays(1 - day.dayOfWeek() % 7);
    const auto ofMonth = [&](int number) { return QDate(day.year(), day.month(), number); };
    switch (datePolicy) {
    case dtpNone: break;
    case dtpFirstDayofWeek: return monday;
    case dtpLastDayofWeek: return monday.addDays(6);
    case dtpFirstDayofMonth: return ofMonth(1).startOfDay();
    case dtpLastDayofMonth: return ofMonth(day.daysInMonth()).endOfDay();
    case dtpFirstDayofYear: return QDate(day.year(), 1, 1).startOfDay();
    case dtpLastDayofYear: return QDate(day.year(), 12, 31).endOfDay();
    // Day 31 gives the 28th in February 2025; a constant still at 0 gives the first.
    case dtpDayofMonth: return ofMonth(std::clamp(constValue, 1, day.daysInMonth())).startOfDay();
    case dtpDayofWeek: return monday.date().addDays(std::max(constValue, 1) - 1).startOfDay();
    case dtpToday: return Today();
    }
    return base;
}

QDateTime TRaporTaslakDinamikTarih::Calculate(const QDateTime& base) const
{
    // dpConst adds nothing here, since the number of a day is used up in DayOf.
    return DayOf(base).addDays(dayPolicy == dpPozitif ? constValue : dayPolicy == dpNegative ? -constValue : 0);
}

QString TRaporTaslakDinamikTarih::DatePolicyToString(TDatePolicy policy)
{
    switch (policy) {
    case dtpNone: break;
    case dtpFirstDayofWeek: return Msg(-6794, "First day of the week");
    case dtpLastDayofWeek: return Msg(-6795, "Last day of the week");
    case dtpFirstDayofMonth: return Msg(-6796, "First day of the month");
    case dtpLastDayofMonth: return Msg(-4377, "Last day of the month");
    case dtpFirstDayofYear: return Msg(-6797, "First day of the year");
    case dtpLastDayofYear: return Msg(-6798, "Last day of the year");
    case dtpDayofMonth: return Msg(-6799, "Fixed day of the month");
    case dtpDayofWeek: return "Haftanın Sabit Günü";
    case dtpToday: return Msg(-6344, "Today");
    }
    return Msg(-6793, "As saved");
}

QString TRaporTaslakDinamikTarih::DayPolicyToString(TDayPolicy policy)
{
    switch (policy) {
    case dpNone: break;
    case dpConst: return Msg(-6790, "Fixed day");
    case dpPozitif: return Msg(-6791, "Add days");
    case dpNegative: return Msg(-6792, "Subtract days");
    }
    return Msg(-6789, "None");
}

QString TRaporTaslakDinamikTarihList::Serialize() const
{
    QJsonArray rules;
    for (const TRaporTaslakDinamikTarih& rule : *this)
        rules.append(QJsonObject{{"ControlName", rule.ControlName}, {"ClassName", rule.ControlClassName},
            {"Description", rule.Description}, {"DatePolicy", rule.DatePolicy()}, {"DayPolicy", rule.DayPolicy()},
            {"ConstValue", rule.ConstValue()}, {"KisitLbIndx", rule.KisitLbIndx}, {"Tag", rule.Tag}});
    const QJsonDocument document(QJsonObject{{"DINAMIKTARIH", rules}});
    QString ascii;
    // Characters outside ASCII stand only inside JSON strings, where an escape means the same. One
    // beyond 16 bits is written as its two surrogates, as JSON expects.
    for (const QChar c : QString::fromUtf8(document.toJson(QJsonDocument::Compact)))
        ascii += c.unicode() < 128 ? QString(c) : QString::asprintf("\\u%04X", c.unicode());
    return ascii;
}

TRaporTaslakDinamikTarihList TRaporTaslakDinamikTarihList::Deserialize(const QString& json)
{
    TRaporTaslakDinamikTarihList list;
    for (const QJsonValue stored : QJsonDocument::fromJson(json.toUtf8())["DINAMIKTARIH"].toArray()) {
        // A negative number wraps to a large unsigned one, so the upper bound alone refuses it
        // too. A missing policy reads as 0, which is a valid one.
        const unsigned date = unsigned(stored["DatePolicy"].toInt()), day = unsigned(stored["DayPolicy"].toInt());
        if (!stored.isObject() || date > dtpToday || day > dpNegative)
            break;
        TRaporTaslakDinamikTarih& rule = list.emplace_back();
        rule.ControlName = stored["ControlName"].toString();
        rule.ControlClassName = stored["ClassName"].toString();
        rule.Description = stored["Description"].toString();
        rule.SetDatePolicy(TDatePolicy(date));
        rule.SetDayPolicy(TDayPolicy(day));
        rule.SetConstValue(stored["ConstValue"].toInt());
        rule.KisitLbIndx = stored["KisitLbIndx"].toInt();
        rule.Tag = stored["Tag"].toInt();
    }
    return list;
}
