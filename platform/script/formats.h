// Numbers and dates as the user of a script writes them.
#pragma once
#include <QDateTime>
#include <QLocale>
#include <optional>

struct TScriptLocale {
    int Id;            // as GetLocale answers
    const char* Name;  // "tr-tr"
    char16_t Decimal, Group;
    const char *ShortDate, *LongDate, *LongTime;  // patterns of QLocale
    const char* Money;                            // %1 is the amount
    Qt::DayOfWeek FirstDay;
    QLocale Names() const { return QLocale(QString(Name).replace('-', '_')); }

    static const TScriptLocale& Turkish();
    static const TScriptLocale* Find(int id);
    static const TScriptLocale* Find(const QString& name);
    static const TScriptLocale*& Current();  // of the script that runs in this thread
};

namespace script {
constexpr int CurrencyScale = 10000;
std::optional<long double> ParseExactNumber(QStringView text);
std::optional<double> ParseNumber(QStringView text);
QString NumberText(double value, int digits);
QString CurrencyText(int64_t scaled);

// A date counts days from here; its fraction is the time of the day, also before that day.
inline const QDate DayZero(1899, 12, 30);
double CheckedDate(double date);  // raises outside the years 100 to 9999
double DateValueOf(const QDateTime& moment);
QDateTime MomentOf(double date);  // to the second, in a zone without summer time
int FullYear(int year);           // 29 is 2029, 30 is 1930
std::optional<double> ParseDate(QStringView text, const TScriptLocale& locale = *TScriptLocale::Current());
QString DateText(double date);
}
