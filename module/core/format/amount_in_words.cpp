/*
 * Puts amounts into words in Turkish, Azerbaijani or English. InWords rounds and splits an amount,
 * Whole takes a number apart into groups of three digits, and Group words one of them from the
 * table of the language. These helpers expect amounts without a sign; the public functions put the
 * sign in front, choose the language and add the currency. Amounts of 1e15 and more are given in
 * figures.
 */
#include "module/core/format/amount_in_words.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include <QStringList>
#include <cmath>

namespace {
// Ones, tens and teens are indexed by the digit itself, so teens[2] is twelve and teens[0] stays
// empty. The two flags tell whether "one" is spoken before hundred and thousand: 1000 is "BİN" but
// "OneThousand".
struct TWords {
    const char *ones[10], *tens[10], *teens[10];
    const char* hundred;
    const char* groups[5];  // by the number of groups that follow: nothing, thousand, million ...
    bool oneBeforeHundred, oneBeforeThousand;
};

constexpr TWords Turkish = {{"SIFIR", "BİR", "İKİ", "ÜÇ", "DÖRT", "BEŞ", "ALTI", "YEDİ", "SEKİZ", "DOKUZ"},
    {"", "ON", "YİRMİ", "OTUZ", "KIRK", "ELLİ", "ALTMIŞ", "YETMİŞ", "SEKSEN", "DOKSAN"},
    {"", "ONBİR", "ONİKİ", "ONÜÇ", "ONDÖRT", "ONBEŞ", "ONALTI", "ONYEDİ", "ONSEKİZ", "ONDOKUZ"}, "YÜZ",
    {"", "BİN", "MİLYON", "MİLYAR", "TRİLYON"}, false, false};
constexpr TWords English = {{"Zero", "One", "Two", "Three", "Four", "Five", "Six", "Seven", "Eight", "Nine"},
    {"", "Ten", "Twenty", "Thirty", "Forty", "Fifty", "Sixty", "Seventy", "Eighty", "Ninety"},
    {"", "Eleven", "Twelve", "Thirteen", "Fourteen", "Fifteen", "Sixteen", "Seventeen", "Eighteen", "Nineteen"},
    "Hundred", {"", "Thousand", "Million", "Billion", "Trillion"}, false, true};
constexpr TWords Azerbaijani = {  // its words bring their own blanks
    {"", "BİR", "İKİ", "ÜÇ", "DÖRD", "BEŞ", "ALTI", "YEDDİ", "SƏKKİZ", "DOQQUZ"},
    {"", "ON ", "İYİRMİ ", "OTUZ ", "QIRX ", "ƏLLİ ", "ALTMIŞ ", "YETMİŞ ", "SƏKSƏN ", "DOXSAN "},
    {"", "ON BİR", "ON İKİ", "ON ÜÇ", "ONDÖRD", "ONBEŞ", "ON ALTI", "ON YEDDİ", "ON SƏKKİZ", "ON DOQQUZ"}, " YÜZ ",
    {"", " MİN ", " MİLYON ", " MİLYARD ", " TRİLLİON "}, true, true};

constexpr double Largest = 1e15;  // beyond it a double no longer holds every whole number

// 112 in Turkish gives "YÜZ", without a one before it, then "ONİKİ" from the teens.
QString Group(const TWords& words, int value)  // 1 to 999
{
    const int hundreds = value / 100, tens = value / 10 % 10, ones = value % 10;
    QString text;
    if (hundreds)
        text = QString(hundreds > 1 || words.oneBeforeHundred ? words.ones[hundreds] : "") + words.hundred;
    // An exact ten goes on to the tens table, where teens has no word for it.
    if (tens == 1 && ones)
        return text + words.teens[ones];
    return text + words.tens[tens] + (ones ? words.ones[ones] : "");
}

// Expects 0 or more and less than 1e15, as there are names for five groups. Groups are taken from
// the right and put in front: 1012 gives "ONİKİ", then "BİN" before it. A group of zeros adds
// nothing, not even its name: 1000005 is "BİRMİLYONBEŞ".
QString Whole(const TWords& words, int64_t value)
{
    // Zero has no group to word, so the loop would leave it empty. The Azerbaijani table holds an
    // empty word here.
    if (value == 0)
        return words.ones[0];
    QString text;
    for (int place = 0; value; place++, value /= 1000)
        if (const int group = int(value % 1000))
            text.prepend((place == 1 && group == 1 && !words.oneBeforeThousand ? QString() : Group(words, group))
                + words.groups[place]);
    return text;
}

// A rounding that fills the fraction carries into the whole number: 9,999 is ten.
QString InWords(const TWords& words, int decimals, double amount)
{
    const double rounded = RoundToDecimals(amount, decimals), whole = std::trunc(rounded);
    // Fraction digits as a whole number: 12,05 with two decimals gives 5, and 12,5 gives 50.
    // Rounding is needed because the difference of two doubles is rarely exact.
    const int64_t parts = std::llround((static_cast<long double>(rounded) - whole) * std::pow(10.0L, decimals));
    // A fraction that rounds down to nothing is still spoken: 12,001 with two decimals gives
    // "ONİKİ,SIFIR". One that carries is not, since the whole number has changed, and a whole
    // amount gets none.
    const QString fraction =
        decimals > 0 && (parts || (amount != whole && whole == std::trunc(amount))) ? Whole(words, parts) : QString();
    return Whole(words, int64_t(whole)) + (fraction.isEmpty() ? QString() : NumberSigns().decimal + fraction);
}

QString InTurkish(int decimals, double amount)
{
    // Without a session the words are Turkish.
    const TBasisClass* session = CurrentSession();
    return InWords(session && session->State().AktifKorvanDilNo == 4 ? Azerbaijani : Turkish, decimals, amount);
}

// Fifteen decimals at most keep the fraction, as a whole number, well within 64 bits.
int Usable(int decimals) { return std::clamp(decimals, 0, 15); }
}

QString YaziIleParaTr(int decimals, double amount)
{
    // Written as a negation so that NaN, for which each comparison is false, also goes out in
    // figures.
    if (!(std::abs(amount) < Largest))
        return FormatAmount(amount);
    // The sign comes from the rounded amount: -0,001 with two decimals gets no "EKSİ".
    const bool negative = RoundToDecimals(amount, Usable(decimals)) < 0;
    return (negative ? QString("EKSİ") : QString()) + InTurkish(Usable(decimals), std::abs(amount));
}

QString YaziIleParaEn(bool withFraction, int decimals, double amount)
{
    if (!(std::abs(amount) < Largest))
        return FormatAmount(amount);
    if (amount == 0)
        return {};
    const QString sign = amount < 0 ? "Minus" : "";
    const double size = std::abs(amount);
    // Worded as numbers when decimals are given, when no fraction is wanted or when there is none;
    // what remains is read digit by digit below.
    if (!withFraction || decimals > 0 || size == std::trunc(size))
        return sign + InWords(English, withFraction ? Usable(decimals) : 0, size);
    QString text = sign + Whole(English, int64_t(size)) + NumberSigns().decimal;
    // The shortest text that gives the same double back, so 12.05 yields "05" and not a tail of
    // binary digits. QString::number writes a point whatever the locale.
    for (const QChar digit : QString::number(size, 'f', QLocale::FloatingPointShortest).section('.', 1))
        text += English.ones[digit.digitValue()];
    return text;
}

QString YaziIleParaWithFraction(double amount)
{
    // Rounded to hundredths before the split, so 12,999 becomes 13 with no hundredths instead of
    // 12 with 100.
    const double rounded = RoundToDecimals(amount, 2), whole = std::trunc(rounded),
                 hundredths = RoundToDecimals((std::abs(rounded) - std::abs(whole)) * 100, 0);
    // The currency names need a session, which YaziIleParaTr can do without.
    const TSessionState& state = NeededSession().State();
    // At -0,50 the whole part is zero and YaziIleParaTr sees no sign, so it is added here; at
    // -12,50 it comes from there.
    QString text = (rounded < 0 && whole == 0 ? QString("EKSİ") : QString()) + YaziIleParaTr(0, whole) + ' '
        + state.TamParaBr + ' ';
    if (hundredths)
        text += YaziIleParaTr(0, hundredths) + ' ' + state.OndalikliParaBr;
    return text;
}
