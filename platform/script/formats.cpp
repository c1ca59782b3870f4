/*
 * Turns text typed by people into numbers and dates and back, by the rules of a small table of
 * locales. Each thread has a current locale, which the number functions and DateText look up for
 * themselves, while ParseDate is handed the one for its month names and day order. Parsing gives
 * an empty optional for text it cannot read, but CheckedDate raises Overflow for a date out of
 * range. ParseDate cuts the time out first, then sorts the rest into numbers and a month name.
 */
#include "platform/script/formats.h"
#include "platform/script/value.h"
#include <QRegularExpression>
#include <charconv>

// The order counts: Turkish() and the Current() of a new thread take the first entry, and a bare
// "en" finds en-us because it stands before en-gb.
static constexpr TScriptLocale Locales[] = {
    {1055, "tr-tr", ',', '.', "dd.MM.yyyy", "d MMMM yyyy dddd", "HH:mm:ss", "%1 ₺", Qt::Monday},
    {1033, "en-us", '.', ',', "M/d/yyyy", "dddd, MMMM d, yyyy", "h:mm:ss AP", "$%1", Qt::Sunday},
    {2057, "en-gb", '.', ',', "dd/MM/yyyy", "dd MMMM yyyy", "HH:mm:ss", "£%1", Qt::Monday},
    {1031, "de-de", ',', '.', "dd.MM.yyyy", "dddd, d. MMMM yyyy", "HH:mm:ss", "%1 €", Qt::Monday},
    {1036, "fr-fr", ',', u'\u00a0', "dd/MM/yyyy", "dddd d MMMM yyyy", "HH:mm:ss", "%1 €", Qt::Monday},
    {1040, "it-it", ',', '.', "dd/MM/yyyy", "dddd d MMMM yyyy", "HH:mm:ss", "%1 €", Qt::Monday},
    {1049, "ru-ru", ',', u'\u00a0', "dd.MM.yyyy", "d MMMM yyyy", "H:mm:ss", "%1 ₽", Qt::Monday},
    {1068, "az-az", ',', '.', "dd.MM.yyyy", "d MMMM yyyy", "HH:mm:ss", "%1 ₼", Qt::Monday}};

const TScriptLocale& TScriptLocale::Turkish() { return Locales[0]; }

const TScriptLocale* TScriptLocale::Find(int id)
{
    const auto found = std::ranges::find(Locales, id, &TScriptLocale::Id);
    return found == std::end(Locales) ? nullptr : found;
}

const TScriptLocale* TScriptLocale::Find(const QString& name)
{
    const QString key = script::Key(name);
    for (const TScriptLocale& locale : Locales)
        if (key == locale.Name || key == QLatin1StringView(locale.Name, 2))
            return &locale;
    return nullptr;
}

// Gives the pointer itself, so assigning to the result changes the locale of this thread and no
// other.
const TScriptLocale*& TScriptLocale::Current()
{
    static thread_local const TScriptLocale* current = Locales;
    return current;
}

namespace script {
// --- numbers

static std::optional<long double> ParseRadix(QStringView text)
{
    const QChar radix = text[1].toUpper();
    bool good = false;
    const uint value = text.mid(2).toUInt(&good, radix == u'H' ? 16 : 8);
    // The 32 bits are read as signed: &HFFFFFFFF is -1, but &HFFFF is 65535.
    return good && (radix == u'H' || radix == u'O') ? std::optional<long double>(int32_t(value)) : std::nullopt;
}

// Takes off a sign before or after the number, or the brackets of bookkeepers.
static bool TakeMinus(QStringView& text)
{
    if (text.startsWith(u'(') && text.endsWith(u')') && text.size() > 1) {
        text = text.sliced(1).chopped(1).trimmed();
        return true;
    }
    // Only one sign is taken off: "-5-" leaves "5-", which Digits then refuses.
    const bool minus = text.startsWith(u'-') || text.endsWith(u'-');
    if (text.startsWith(u'-') || text.startsWith(u'+'))
        text = text.sliced(1).trimmed();
    else if (text.endsWith(u'-') || text.endsWith(u'+'))
        text = text.chopped(1).trimmed();
    return minus;
}

// The number as C writes it; empty when it is none. Group signs count for nothing, wherever they stand.
static std::string Digits(QStringView text)
{
    const TScriptLocale& locale = *TScriptLocale::Current();
    std::string digits = TakeMinus(text) ? "-" : "";
    // The place after a minus. Until a digit or a decimal sign is added, group signs and exponent
    // letters are refused, so digits.back() below has a character to look at. In the Turkish
    // locale "1.234,5-" becomes "-1234.5".
    const size_t start = digits.size();
    for (const QChar c : text)
        if (c >= u'0' && c <= u'9')
            digits += c.toLatin1();
        else if (c == locale.Decimal)
            digits += '.';
        else if (digits.size() == start)
            return {};
        else if (c.toUpper() == u'E' || c.toUpper() == u'D')
            digits += 'e';
        else if ((c == u'+' || c == u'-') && digits.back() == 'e')
            digits += c.toLatin1();
        else if (c != locale.Group)
            return {};
    return digits;
}

template <class Number> static std::optional<Number> ParseAs(QStringView text)
{
    text = text.trimmed();
    if (text.size() > 2 && text[0] == u'&')
        return ParseRadix(text);
    const std::string digits = Digits(text);
    Number value = 0;
    const auto [end, failure] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    // The whole text must be used up: in the Turkish locale "1,2,3" becomes "1.2.3", where reading
    // stops at the second point, so it is no number.
    return failure == std::errc() && end == digits.data() + digits.size() ? std::optional(value) : std::nullopt;
}

std::optional<long double> ParseExactNumber(QStringView text) { return ParseAs<long double>(text); }
std::optional<double> ParseNumber(QStringView text) { return ParseAs<double>(text); }

QString NumberText(double value, int digits)
{
    // A negative zero equals 0 and is replaced by it, so that no "-0" is written.
    return QString::number(value == 0 ? 0 : value, 'G', digits).replace('.', TScriptLocale::Current()->Decimal);
}

QString CurrencyText(int64_t scaled)
{
    // Negated as unsigned, since the lowest int64_t has no positive counterpart. -12500 gives 1
    // and "2500", written "-1,25" with a decimal comma; without the padding 10005 would come out
    // as 1,5.
    const uint64_t size = scaled < 0 ? -uint64_t(scaled) : uint64_t(scaled);
    QString text = (scaled < 0 ? "-" : "") + QString::number(size / CurrencyScale);
    QString fraction = QString::number(size % CurrencyScale).rightJustified(4, '0');
    while (fraction.endsWith('0'))
        fraction.chop(1);
    return fraction.isEmpty() ? text : text + QChar(TScriptLocale::Current()->Decimal) + fraction;
}

// --- dates

constexpr int SecondsOfDay = 24 * 60 * 60;

double CheckedDate(double date)
{
    // Written as a negation so that NaN is refused too.
    if (!(date > -657435 && date < 2958466))
        Raise(Overflow);
    return date;
}

double DateValueOf(const QDateTime& moment)
{
    const double days = double(DayZero.daysTo(moment.date()));
    const double time = moment.time().msecsSinceStartOfDay() / 1000 / double(SecondsOfDay);
    // Before day zero the time is subtracted: 06:00 on 29 December 1899 is -1 - 0.25 = -1.25.
    return days < 0 ? days - time : days + time;
}

QDateTime MomentOf(double date)
{
    // The way back: -1.25 is cut to day -1, and the distance of 0.25 is 21600 seconds, 06:00.
    // Rounding may reach 86400 seconds, which addSecs carries into the next day.
    const double days = std::trunc(CheckedDate(date));
    return QDateTime(DayZero.addDays(qint64(days)), QTime(0, 0), Qt::UTC)
        .addSecs(std::llround(std::abs(date - days) * SecondsOfDay));
}

int FullYear(int year) { return year < 0 || year > 99 ? year : year + (year < 30 ? 2000 : 1900); }

// Takes the time out of the text: midnight where it has none, an invalid one where it has a wrong one.
static QTime TakeTime(QString& text)
{
    // A bare number is no time: it needs a colon with minutes, or am or pm, so the 5 of "5 May" is
    // left for the date.
    static const QRegularExpression clock(R"((\d{1,2})(?::(\d{1,2})(?::(\d{1,2}))?\s*([ap]m)?|\s*([ap]m))(?!\w))",
        QRegularExpression::CaseInsensitiveOption);
    const auto match = clock.match(text);
    if (!match.hasMatch())
        return {0, 0};
    int hour = match.captured(1).toInt();
    const QString half = Key(match.captured(4) + match.captured(5));
    // 12 am becomes 0 and 12 pm stays 12. An hour above 12 ignores the half, so "15:00 pm" is
    // 15:00.
    if (!half.isEmpty() && hour <= 12)
        hour = hour % 12 + (half == u"pm" ? 12 : 0);
    const QTime time(hour, match.captured(2).toInt(), match.captured(3).toInt());
    text.remove(match.capturedStart(), match.capturedLength());
    return time;
}

// English names count beside those of the locale; 0 means that none matched.
static int MonthNamed(const QString& word, const TScriptLocale& locale)
{
    for (const QLocale& names : {locale.Names(), QLocale::c()})
        for (int month = 1; month <= 12; month++)
            for (const auto length : {QLocale::LongFormat, QLocale::ShortFormat})
                if (word.compare(names.monthName(month, length), Qt::CaseInsensitive) == 0)
                    return month;
    return 0;
}

// The locale's order of day and month is tried first, then the other.
static QDate DateOfParts(std::vector<int> numbers, int namedMonth, bool monthFirst)
{
    const auto day = [](int year, int month, int dayOfMonth) { return QDate(FullYear(year), month, dayOfMonth); };
    const int thisYear = QDate::currentDate().year();
    if (namedMonth) {
        // 31 divides days from years: "May 24" is a day of this year, "May 45" is 1 May 1945.
        if (numbers.size() == 1)
            return numbers[0] > 31 ? day(numbers[0], namedMonth, 1) : day(thisYear, namedMonth, numbers[0]);
        if (numbers.size() != 2)
            return {};
        return numbers[0] > 31 ? day(numbers[0], namedMonth, numbers[1]) : day(numbers[1], namedMonth, numbers[0]);
    }
    if (numbers.size() == 2 && std::max(numbers[0], numbers[1]) > 31)
        return day(std::max(numbers[0], numbers[1]), std::min(numbers[0], numbers[1]), 1);
    if (numbers.size() == 2)
        numbers.push_back(thisYear);
    if (numbers.size() != 3)
        return {};
    if (numbers[0] > 31)
        return day(numbers[0], numbers[1], numbers[2]);
    // The flag serves as an index: 3/4/2024 gives month 3 and day 4 when monthFirst is set, else
    // month 4 and day 3. With it set, 13/5/2024 has no valid month, and the exchange gives 13 May.
    const QDate usual = day(numbers[2], numbers[!monthFirst], numbers[monthFirst]);
    return usual.isValid() ? usual : day(numbers[2], numbers[monthFirst], numbers[!monthFirst]);
}

std::optional<double> ParseDate(QStringView given, const TScriptLocale& locale)
{
    static const QRegularExpression separators(R"([\s./,-]+)");
    constexpr int Longest = 80;
    // Negative numbers must stop here, since the minus is also a separator: "-1,5" would pass as a
    // day and a month.
    if (given.trimmed().isEmpty() || given.size() > Longest || ParseNumber(given).value_or(0) < 0)
        return {};
    QString text = given.toString();
    const QTime time = TakeTime(text);
    std::vector<int> numbers;
    int month = 0;
    for (const QString& word : text.split(separators, Qt::SkipEmptyParts)) {
        bool isNumber = false;
        if (const int number = word.toInt(&isNumber); isNumber)
            numbers.push_back(number);
        else if (month || !(month = MonthNamed(word, locale)))
            return {};
    }
    // A time alone falls on day zero, so "18:00" gives 0.75.
    const bool onlyTime = text.trimmed().isEmpty();
    const QDate date = onlyTime ? DayZero : DateOfParts(numbers, month, locale.ShortDate[0] == 'M');
    if (!date.isValid() || !time.isValid() || date.year() < 100 || date.year() > 9999)
        return {};
    return DateValueOf(QDateTime(date, time, Qt::UTC));
}

QString DateText(double date)
{
    const TScriptLocale& locale = *TScriptLocale::Current();
    const QDateTime moment = MomentOf(date);
    const QString day = moment.date().toString(locale.ShortDate), time = moment.time().toString(locale.LongTime);
    // Day zero stands for no date, so 0.75 is written as a time alone. This test comes first, so 0
    // is written as midnight and not as a day.
    if (moment.date() == DayZero)
        return time;
    return moment.time() == QTime(0, 0) ? day : day + ' ' + time;
}
}
