// Rules that keep the dates of a report draft current: "the first day of this month", "today less seven days".
#pragma once
#include <QDateTime>
#include <QString>
#include <vector>

enum TDatePolicy : uint8_t {
    dtpNone,
    dtpFirstDayofWeek,
    dtpLastDayofWeek,
    dtpFirstDayofMonth,
    dtpLastDayofMonth,
    dtpFirstDayofYear,
    dtpLastDayofYear,
    dtpDayofMonth,
    dtpDayofWeek,
    dtpToday
};
// What the constant means: nothing, the number of a day, days to add, days to take off.
enum TDayPolicy : uint8_t { dpNone, dpConst, dpPozitif, dpNegative };

class TRaporTaslakDinamikTarih {
public:
    // Where the date goes: into a control of the pre-query form, or into value number Tag of a restriction row.
    QString ControlName, ControlClassName, Description;
    int KisitLbIndx = -1;
    int Tag = 0;

    TDatePolicy DatePolicy() const { return datePolicy; }
    void SetDatePolicy(TDatePolicy policy);  // another one forgets day policy and constant
    TDayPolicy DayPolicy() const { return dayPolicy; }
    void SetDayPolicy(TDayPolicy policy);
    int ConstValue() const { return constValue; }
    void SetConstValue(int value);  // at most 31 or 7 as the number of a day; a negative one is ignored
    bool NamesADay() const { return datePolicy == dtpDayofMonth || datePolicy == dtpDayofWeek; }

    // A Sunday counts to the week that follows it. A day that the month or week lacks becomes the nearest that it has.
    QDateTime Calculate(const QDateTime& base) const;

    static QString DatePolicyToString(TDatePolicy policy);
    static QString DayPolicyToString(TDayPolicy policy);
    bool operator==(const TRaporTaslakDinamikTarih&) const = default;
private:
    QDateTime DayOf(const QDateTime& base) const;
    TDatePolicy datePolicy = dtpNone;
    TDayPolicy dayPolicy = dpNone;
    int constValue = 0;
};

struct TRaporTaslakDinamikTarihList : std::vector<TRaporTaslakDinamikTarih> {
    QString Serialize() const;
    static TRaporTaslakDinamikTarihList Deserialize(const QString& json);  // of a damaged text what can be read
};
