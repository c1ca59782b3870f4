/*
 * Finds the next free number for maintenance documents and their rows. Plain numbers come from the
 * highest stored one, counted up by NumarayiArttir; numbers of a series are counted behind their
 * prefix by YeniNumara, and BakimEmriNoTamamla decides which way a typed number goes. Nothing is
 * reserved here, so the lock must be held before a number is asked for.
 */
#include "module/maintenance/rules/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "platform/base/errors.h"
#include <QRegularExpression>

static constexpr int BakimNoUzunlugu = 15;

// The company is part of the lock's name, so companies do not wait for one another.
TBakimNumaraKilidi::TBakimNumaraKilidi() : AppLock(Database(), "BAKIMNO_" + NeededSession().Login().company) {}

void TransactionSonundaBirak(std::optional<TBakimNumaraKilidi>& lock)
{
    // The callback keeps a reference, so the optional must outlive the transaction. Its flag is
    // ignored: the lock goes whichever way the transaction ended.
    if (lock)
        Database().atEnd([&lock](bool) { lock.reset(); });
}

// ---- Counting

namespace {
struct TCharacterClass {
    char16_t first, last;
    bool Has(QChar letter) const { return letter >= QChar(first) && letter <= QChar(last); }
};
}

// Works from the last sign and carries to the left by calling itself: "199" gives "200". With
// letters "19" gives "1A" and "1Z" gives "20".
QString NumarayiArttir(const QString& text, bool withLetters)
{
    static constexpr TCharacterClass classes[] = {{u'0', u'9'}, {u'A', u'Z'}};
    if (text.isEmpty())
        return QString(QChar(classes[0].first)) + '1';  // every place was at its end: the number gets another one
    const QString before = text.chopped(1);
    const QChar letter = text.back();
    for (int i = 0; i <= int(withLetters); i++)
        if (classes[i].Has(letter)) {
            if (letter != QChar(classes[i].last))
                return before + QChar(letter.unicode() + 1);
            if (i < int(withLetters))
                return before + QChar(classes[i + 1].first);
            // When the leftmost place overflows the text grows by one: "99" becomes "100", and so
            // does "ZZ" with letters.
            return before.isEmpty() ? "1" + QString(QChar(classes[0].first))
                                    : NumarayiArttir(before, withLetters) + QChar(classes[0].first);
        }
    return before + QChar(classes[0].first);  // a sign that does not count
}

QString MaxNumarayiArttir(const QString& table, const QString& column, const SqlPiece& where, TNumaraSayimi counting)
{
    const QString condition = where.text.trimmed();
    const CachedRows last(Database().run(Sql("select max(%1) numara from %2%3", SqlPiece{column}, SqlPiece{table},
        SqlPiece{condition.isEmpty() ? QString() : " where " + condition})
                                             .toStdString()));
    const QString number = last.Text("NUMARA").trimmed();
    // An empty result lets the caller choose its own first number.
    if (number.isEmpty())
        return {};
    if (counting != TNumaraSayimi::PlainNumber)
        return NumarayiArttir(number, counting == TNumaraSayimi::Letters);
    // Going through a number drops leading zeros: "0041" becomes "42" here, but "0042" when
    // counted as digits.
    bool isNumber = false;
    const qlonglong value = number.toLongLong(&isNumber);
    if (!isNumber)
        RaiseWarning(Msg(41000, "The number %1 cannot be counted up").arg(number));
    return QString::number(value + 1);
}

// ---- Documents

static QString FirstNumber() { return QString("1").rightJustified(BakimNoUzunlugu, '0'); }

static QString StartingNumber(char kind)
{
    return CachedRows(Database().run("select numara from makblgno where seri is null and sube_kodu = $1 and tip = $2",
                          {std::to_string(NeededSession().Branch()), std::string(1, kind)}))
        .Text("NUMARA");
}

// The company may let its numbers begin higher.
static QString NextDocument(const QString& table, const QString& column, char kind)
{
    // Compared as text, which matches the order of numbers when both have the same width. If 43
    // would be next and the company begins at 100, the result is 100; after that 101 wins over
    // 100. An empty text loses against any other.
    const QString next = std::max(MaxNumarayiArttir(table, column), StartingNumber(kind));
    return next.isEmpty() ? FirstNumber() : next;
}

QString YeniBakimEmriNo() { return NextDocument("TBLBKMTALEP", "BELGENO", '6'); }
QString YeniArizaTalepNo() { return NextDocument("TBLFAILUREPREQUISITION", "CODE", '7'); }

// Unlike orders and failure requests, records have no starting number in makblgno.
QString YeniBakimKayitNo()
{
    const QString next = MaxNumarayiArttir("TBLBKMTRA", "BELGENO");
    return next.isEmpty() ? FirstNumber() : next;
}

QString YeniNumara(TNumaraliTablo table, const QString& prefix)
{
    // Indexed by TNumaraliTablo, so the rows must stand in the order of that enum.
    static constexpr struct {
        const char *table, *column;
    } numbered[] = {{"TBLBKMSBIS", "SIRANO"}, {"TBLBKMSBSTOK", "SIRANO"}, {"TBLBKMSBPER", "SIRANO"},
        {"TBLBKMSBISSTOKTRA", "SIRANO"}, {"TBLBKMSBISPERTRA", "SIRANO"}, {"TBLBKMTALEP", "BELGENO"},
        {"TBLBKMTRA", "BELGENO"}, {"TBLBKMSOZMAS", "SOZLESMENO"}, {"TBLFAILUREPREQUISITION", "CODE"},
        {"TBLBKMSB", "BKMKODU"}};
    const auto [name, column] = numbered[table];
    if (prefix.isEmpty())
        return NextDocument(name, column, '6');

    // A long prefix keeps as many of its signs as leave the whole length for the count.
    const QString series = prefix.left(std::max<qsizetype>(0, BakimNoUzunlugu - prefix.size()));
    // "AB" stays whole and leaves 13 digits. A prefix of 10 signs is cut to 5 and leaves 10; one
    // of 15 or more leaves no series at all. The width never falls below 8.
    const qsizetype width = BakimNoUzunlugu - series.size();
    // The range narrows the search, but how texts sort depends on the collation, so the series is
    // compared again. The pattern admits only tails of exactly width digits, for which the highest
    // text is also the highest number.
    const CachedRows last(Database().run(Sql("select max(substr(%1, %2)) numara from %3 where %1 between %4 and %5"
                                             " and left(%1, %6) = %7 and substr(%1, %2) ~ %8",
        SqlPiece{column}, int(series.size()) + 1, SqlPiece{name}, series + QString(width, '0'),
        series + QString(width, '9'), int(series.size()), series, QString("^[0-9]{%1}$").arg(width))
                                             .toStdString()));
    // A series without rows reads as 0 and so begins at 1. After a tail ending in 41, the next
    // ends in 42, filled with zeros to the same width.
    const QString next = QString::number(last.Text("NUMARA").toLongLong() + 1).rightJustified(width, '0');
    // Padding never shortens: 13 nines plus one have 14 digits, which would break the fixed
    // length.
    if (next.size() > width)
        RaiseWarning(Msg(41001, "The series %1 has no free number left").arg(series));
    return series + next;
}

// Digits alone are only filled up; whether that number is taken is not asked here. Zeros alone go
// on to YeniNumara, where 15 signs leave no series, so the highest number made of digits is
// counted up. An empty text gets the next plain number.
QString BakimEmriNoTamamla(const QString& No)
{
    static const QRegularExpression digits("^[0-9]+$");
    if (No.size() >= BakimNoUzunlugu)
        return No;
    QString number = No;
    if (digits.match(No).hasMatch()) {
        number = No.rightJustified(BakimNoUzunlugu, '0');
        if (number != QString(BakimNoUzunlugu, '0'))
            return number;
    }
    for (QChar& letter : number)  // ASCII alone: "i" becomes "I" in every language
        if (letter >= 'a' && letter <= 'z')
            letter = QChar(letter.unicode() - 'a' + 'A');
    return YeniNumara(ntBakimEmri, number);
}
