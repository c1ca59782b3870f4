/*
 * Converts values between three forms: the QVariant of the program, the cell, which is the text
 * the database reads and prints, and the literal inside a statement. CellOf goes towards the
 * database and raises a warning naming the field when a value does not fit; TextOf, ValueOf and
 * the functions they share come back from it. CompareCells and SameValue work on cells directly,
 * by the type of the column. A cell without content means NULL throughout, and each function has
 * its own answer to it. Cells hold numbers with a point and dates with the year first, whatever
 * form the user sees.
 */
#include "module/data/dataset/cells.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include <QRegularExpression>
#include <charconv>

// Without this the C library looks for the time zone's file anew with every date: 3 microseconds instead of 0.3.
static const bool kZoneNamed = qEnvironmentVariableIsSet("TZ") || qputenv("TZ", ":/etc/localtime");

TFieldType FieldTypeOf(db::ColumnType type)
{
    switch (type) {
    case db::ColumnType::Text: return ftString;
    case db::ColumnType::Integer: return ftInteger;
    case db::ColumnType::Number: return ftFloat;
    case db::ColumnType::DateTime: return ftDateTime;
    case db::ColumnType::Boolean: return ftBoolean;
    case db::ColumnType::Blob: return ftBlob;
    }
    return ftUnknown;
}

// ---- From the program to the database

[[noreturn]] static void DoesNotFit(const db::Column& column, const QString& text)
{
    RaiseWarning(
        QString("%1 alanına \"%2\" yazılamaz.").arg(QString::fromStdString(column.name).toUpper(), text.left(60)));
}

static std::string Shortest(double value)
{
    if (std::abs(value) < 1e15 && value == std::trunc(value))
        return std::to_string((long long)value);
    // In fixed form the largest double has 309 digits, and very small ones have still more behind
    // the point.
    char digits[400];
    // + 0.0: no minus zero
    return {digits, std::to_chars(digits, std::end(digits), value + 0.0, std::chars_format::fixed).ptr};
}

static std::string NumberText(const QVariant& value, const db::Column& column)
{
    switch (value.typeId()) {
    case QMetaType::Bool: return std::string(1, value.toBool() ? '1' : '0');
    case QMetaType::Int: return std::to_string(value.toInt());
    case QMetaType::Double:
    case QMetaType::Float: {
        const double number = value.toDouble();
        // Infinity and NaN would otherwise become texts that are no numbers.
        if (!std::isfinite(number))
            DoesNotFit(column, value.toString());
        // Whole-number columns round halves away from zero: 2.5 becomes "3" and -2.5 becomes "-3".
        return Shortest(column.type == db::ColumnType::Integer ? std::round(number) : number);
    }
    default:
        // Texts must not take this way although Qt could convert them: they may carry the user's
        // decimal sign, which TextToFloat below understands.
        if (value.typeId() != QMetaType::QString && value.canConvert<qlonglong>())
            return std::to_string(value.toLongLong());
    }
    try {  // typed, in the user's form
        const double number = TextToFloat(value.toString());
        return Shortest(column.type == db::ColumnType::Integer ? std::round(number) : number);
    } catch (const EKorvanWarning&) {
        // The warning of the parser does not know the column, so it is replaced by one that names
        // it.
        DoesNotFit(column, value.toString());
    }
}

// "2026-02-03 10:11:12": each row has several, and Qt reads the format anew for each.
static std::string MomentText(const QDateTime& moment)
{
    int year = 0, month = 0, day = 0;
    moment.date().getDate(&year, &month, &day);
    // Other years do not fit the four places of the template below.
    if (year < 0 || year > 9999)
        return moment.toString("yyyy-MM-dd HH:mm:ss").toStdString();
    const QTime time = moment.time();
    std::string text = "0000-00-00 00:00:00";
    // Writes the digits from right to left, ending at position "last"; the zeros of the template
    // stay in front. put(6, 2) changes only position 6, and the month reads "02".
    const auto put = [&](size_t last, int number) {
        for (; number; number /= 10)
            text[last--] = char('0' + number % 10);
    };
    put(3, year), put(6, month), put(9, day);
    put(12, time.hour()), put(15, time.minute()), put(18, time.second());
    return text;
}

static db::Cell DateText(const QVariant& value, const db::Column& column)
{
    QDateTime date = value.toDateTime();
    if (value.typeId() == QMetaType::QString) {
        const QString text = value.toString().trimmed();
        // The time begins at a blank or "T" that a digit follows. Without one, blank is -1, and
        // left(-1) gives the whole text as the date.
        const qsizetype blank = text.indexOf(QRegularExpression("[ T]\\d"));
        const std::optional<QDateTime> day = ParseDate(text.left(blank));
        // At most eight characters are read, so fractions of a second fall away. In "03.02.2026
        // 10:11" the blank is at 10 and the length is 16; the difference of 6 means hours and
        // minutes only. With seconds it is 9, or 8 for "9:05:07".
        const QTime time = blank < 0
            ? QTime(0, 0)
            : QTime::fromString(text.mid(blank + 1, 8), text.size() - blank > 6 ? "H:m:s" : "H:m");
        if (!day || !time.isValid())
            DoesNotFit(column, text);
        date = *day;
        if (time != QTime(0, 0))
            date.setTime(time);
    }
    // The program's empty date is stored as NULL.
    if (IsZeroDate(date))
        return {};
    return MomentText(date);
}

// The order of the tests counts: first what is no value for any column, then large objects, then
// the empty text, and only then the type of the column. What is left at the end is a text column,
// where the type of the value decides the form.
db::Cell CellOf(const QVariant& value, const db::Column& column)
{
    if (!value.isValid() || value.isNull())
        return {};
    if (value.typeId() == QMetaType::QChar && value.toChar().unicode() == 0)
        return {};
    // Stands before the test for empty texts, so an empty large object is stored with length zero
    // and not as NULL.
    if (column.type == db::ColumnType::Blob)
        return value.typeId() == QMetaType::QByteArray
            ? value.toByteArray().toStdString()
            : value.toString().toStdString();
    if (value.typeId() == QMetaType::QString && value.toString().isEmpty())
        return {};
    switch (column.type) {
    case db::ColumnType::Integer:
    case db::ColumnType::Number: return NumberText(value, column);
    case db::ColumnType::DateTime: return DateText(value, column);
    case db::ColumnType::Boolean:
        // Texts go through BooleanOf, because Qt's toBool would take "H" for true.
        return std::string(1,
            (value.typeId() == QMetaType::QString ? BooleanOf(value.toString().toStdString()) : value.toBool())
                ? 't'
                : 'f');
    default: break;
    }
    std::string text;
    switch (value.typeId()) {
    case QMetaType::Bool: text.assign(1, value.toBool() ? 'E' : 'H'); break;
    case QMetaType::Double:
    case QMetaType::Float: text = Shortest(value.toDouble()); break;
    case QMetaType::QDateTime:
    case QMetaType::QDate: text = MomentText(value.toDateTime()); break;
    case QMetaType::QByteArray: text = value.toByteArray().toStdString(); break;
    default: text = value.toString().toStdString();
    }
    // The size counts characters, and 0 means no limit. In UTF-8 the bytes that continue a
    // character begin with the bits 10 and are not counted: "ağa" has 4 bytes but 3 characters and
    // fits into a size of 3. The cheap test by bytes spares most texts the counting.
    if (column.size && int(text.size()) > column.size)  // bytes are at least as many as characters
        if (std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }) > column.size)
            RaiseWarning(QString("%1 alanına en fazla %2 karakter yazılabilir.")
                             .arg(QString::fromStdString(column.name).toUpper())
                             .arg(column.size));
    return text;
}

// ---- From the database to the program

static std::string_view WithoutZeros(std::string_view number)
{
    // Without a point the zeros belong to the number: "100" must stay.
    if (number.find('.') == number.npos)
        return number;
    // The last character that is not a zero ends the number: "12.500" becomes "12.5", while
    // "12.000" becomes "12." and loses its point below.
    number.remove_suffix(number.size() - 1 - number.find_last_not_of('0'));
    if (number.back() == '.')
        number.remove_suffix(1);
    return number;
}

QString TextOf(CellView cell, db::ColumnType type)
{
    if (!cell)
        return {};
    if (type == db::ColumnType::DateTime) {
        const QDateTime date = DateOf(cell);
        // A moment at midnight is shown as a day alone, so a time of exactly 00:00:00 cannot be
        // told from no time.
        return date.toString(date.time() == QTime(0, 0) ? "dd.MM.yyyy" : "dd.MM.yyyy HH:mm:ss");
    }
    if (type != db::ColumnType::Number)
        return QString::fromUtf8(cell->data(), qsizetype(cell->size()));
    QString text = QString::fromLatin1(QLatin1StringView(WithoutZeros(*cell)));
    // Just the decimal sign is exchanged; no thousands are grouped. With a comma as the sign,
    // "12.500" is shown as "12,5".
    return text.replace('.', NumberSigns().decimal);
}

// Reads short numbers by hand and leaves the others to from_chars. "-12.50" gives whole 1250 and
// decimals 2, thus 1250 / 100 and, with the sign, -12.5. No value and an empty text both count as
// 0.
long double NumberOf(CellView cell)
{
    if (!cell)
        return 0;
    const char* first = cell->data();
    const char* const last = first + cell->size();
    while (first < last && *first == ' ')
        first++;
    long long whole = 0;  // nearly all numbers are short: 18 digits with a point among them
    const char* at = first;
    const bool negative = at < last && *at == '-';
    at += negative;
    // -1 until the point is met, then the number of digits behind it.
    int decimals = -1;
    const char* const digits = at;
    // Eighteen digits always fit into a long long, so "whole" cannot overflow.
    for (; at < last && at - digits < 18; at++)
        if (*at >= '0' && *at <= '9') {
            whole = whole * 10 + (*at - '0');
            decimals += decimals >= 0;
        } else if (*at == '.' && decimals < 0)
            decimals = 0;
        else
            break;
    // Zeros beyond the eighteen characters change nothing behind a point, but before one they
    // would, hence the condition.
    if (decimals >= 0)  // divisions leave long tails of zeros
        while (at < last && *at == '0')
            at++;
    static constexpr long double kPowers[] = {1, 1e1L, 1e2L, 1e3L, 1e4L, 1e5L, 1e6L, 1e7L, 1e8L, 1e9L, 1e10L, 1e11L,
        1e12L, 1e13L, 1e14L, 1e15L, 1e16L, 1e17L, 1e18L};
    if (at == last) {
        const long double value = decimals > 0 ? whole / kPowers[decimals] : whole;
        return negative ? -value : value;
    }
    long double value = 0;
    // For longer numbers and those with an exponent. When nothing can be read, the value stays 0.
    std::from_chars(first, last, value);
    return value;
}

static QDateTime ReadDate(std::string_view text)
{
    // Reads digits at fixed places and stops at the end of the text, so "2026-02-03" alone has 0
    // for hour, minute and second.
    const auto number = [&](size_t from, size_t length) {
        int value = 0;
        for (size_t i = from; i < from + length && i < text.size(); i++)
            value = value * 10 + (text[i] - '0');
        return value;
    };
    const QDate date(number(0, 4), number(5, 2), number(8, 2));
    if (!date.isValid())
        return {};
    const QDateTime moment(date, QTime(number(11, 2), number(14, 2), number(17, 2)));
    return moment.isValid() ? moment : date.startOfDay();  // an hour that the clock skipped in spring
}

// Local time is dear to make, and the same dates stand beside and below each other.
QDateTime DateOf(CellView cell)
{
    if (!cell || cell->size() < 10)
        return {};
    // Holds the last text with its date, one for each thread, so no lock is needed.
    static thread_local struct {
        std::string text;
        QDateTime date;
    } last;
    if (last.text != *cell)
        last = {std::string(*cell), ReadDate(*cell)};
    return last.date;
}

bool BooleanOf(CellView cell)
{
    // The first character alone decides: "t", "E" and "1" are true; "f", "H", "0", an empty text
    // and no value are false.
    return cell && !cell->empty() && std::string_view("tTeEyY1").find((*cell)[0]) != std::string_view::npos;
}

QVariant ValueOf(CellView cell, db::ColumnType type)
{
    if (!cell)
        return {};
    switch (type) {
    case db::ColumnType::Integer: {
        long long value = 0;
        std::from_chars(cell->data(), cell->data() + cell->size(), value);
        // An int where it fits, as callers may look at the type: 5 comes as int, 3000000000 as
        // long long.
        return value == int(value) ? QVariant(int(value)) : QVariant(value);
    }
    case db::ColumnType::Number: return double(NumberOf(cell));
    case db::ColumnType::DateTime: return DateOf(cell);
    case db::ColumnType::Boolean: return BooleanOf(cell);
    case db::ColumnType::Blob: return QByteArray(cell->data(), qsizetype(cell->size()));
    default: return TextOf(cell, type);
    }
}

std::partial_ordering CompareCells(CellView a, CellView b, db::ColumnType type)
{
    // false sorts before true, so the cell without a value is the greater one, and two such cells
    // are equal.
    if (!a || !b)
        return !a <=> !b;
    // As texts, "10" would stand before "9".
    if (type == db::ColumnType::Integer || type == db::ColumnType::Number)
        return NumberOf(a) <=> NumberOf(b);
    if (type == db::ColumnType::Text)
        return TurkishOrder(*a, *b);
    // Dates need no conversion: with the year first and leading zeros, the order of the text is
    // the order of time.
    return *a <=> *b;
}

bool SameValue(CellView a, CellView b, db::ColumnType type)
{
    if (a == b)
        return true;
    if (a && b && type == db::ColumnType::Text) {  // blanks at the end belong to fixed lengths
        while (a->ends_with(' '))
            a->remove_suffix(1);
        while (b->ends_with(' '))
            b->remove_suffix(1);
        return *a == *b;
    }
    // Finds values equal that are written differently, such as the numbers "1.5" and "1.50". A
    // value and no value stay different.
    return CompareCells(a, b, type) == 0;
}

// ---- Inside statements

static void AppendQuoted(std::string& sql, std::string_view text)
{
    sql += '\'';
    for (size_t from = 0;;) {
        const size_t quote = text.find('\'', from);
        // Copies up to and including the quote, and the line after the test adds the second one:
        // 5' becomes '5'''.
        sql.append(text, from, quote == text.npos ? text.npos : quote + 1 - from);
        if (quote == text.npos)
            break;
        sql += '\'';
        from = quote + 1;
    }
    sql += '\'';
}

static std::string Hex(std::string_view bytes)
{
    std::string text(bytes.size() * 2, 0);
    for (size_t i = 0; i < bytes.size(); i++) {
        // A char may be signed; without the cast, a byte from 0x80 on would give a negative index.
        text[2 * i] = "0123456789abcdef"[uint8_t(bytes[i]) >> 4];
        text[2 * i + 1] = "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

db::Cell BlobParameter(CellView bytes, TDataBaseType kind)
{
    if (!bytes)
        return {};
    // The bytes 01 AB become the text "\x01ab", which the server reads back as two bytes.
    return kind == dtPostgreSQL ? "\\x" + Hex(*bytes) : std::string(*bytes);  // parameters travel as texts there
}

// Writes the cell for the given database. Numbers go in without quotes, so such a cell must really
// hold a number, as it does when it comes from CellOf or from a number column.
void AppendLiteral(std::string& sql, CellView cell, db::ColumnType type, TDataBaseType kind)
{
    if (!cell)
        sql += "NULL";
    else if (type == db::ColumnType::Integer || type == db::ColumnType::Number)
        sql += *cell;
    else if (type == db::ColumnType::DateTime && kind == dtOracle) {
        sql += "TO_DATE(";
        AppendQuoted(sql, *cell);
        sql += ",'YYYY-MM-DD HH24:MI:SS')";
    } else if (type == db::ColumnType::DateTime
        && kind == dtMsSQL) {  // the one form that no language setting turns around
        std::string date(*cell);
        // A text of ten characters is a day alone and has no place for the "T".
        if (date.size() > 10)
            date[10] = 'T';
        AppendQuoted(sql, date);
    } else if (type == db::ColumnType::Blob) {
        // The bytes 01 AB give 0x01ab, HEXTORAW('01ab') or '\x01ab'.
        const char* const frame[] = {kind == dtMsSQL ? "0x"
                : kind == dtOracle                   ? "HEXTORAW('"
                                                     : "'\\x",
            kind == dtMsSQL        ? ""
                : kind == dtOracle ? "')"
                                   : "'"};
        sql += frame[0] + Hex(*cell) + frame[1];
    } else
        AppendQuoted(sql, *cell);
}
