// Rows of a result, read column after column in the order of the select list, or by name. NULL reads as empty, 0 or the
// default.
#pragma once
#include "module/mrp/rules/params/ids.h"
#include "platform/database/connection.h"
#include <QDateTime>
#include <algorithm>
#include <charconv>
#include <stdexcept>

// a day as a bound value; none is NULL
inline db::Cell DayCell(QDate day)
{
    return day.isValid() ? db::Cell(day.toString(Qt::ISODate).toStdString()) : db::Cell();
}

class TRowReader {  // while (rows.Next()) { const TTextId stock = rows.Code(ids); const double quantity =
                    // rows.Number(); }
public:
    explicit TRowReader(const db::Result& pResult) : result(pResult) {}
    bool Next()
    {
        column = 0;
        return ++row < result.rows();
    }
    TRowReader& operator[](std::string_view name)  // this column is the next one
    {
        const auto columns = result.columns();
        const auto found = std::ranges::find(columns, name, &db::Column::name);
        if (found == columns.end())
            throw std::out_of_range("no column " + std::string(name));
        column = size_t(found - columns.begin());
        return *this;
    }
    std::string_view Raw() { return result.text(row, column++).value_or(std::string_view()); }
    QString Text()
    {
        const std::string_view text = Raw();
        return QString::fromUtf8(text.data(), qsizetype(text.size()));
    }
    TTextId Code(TTextIds& ids) { return ids.Of(Raw()); }
    char Letter(char byDefault = 'H')  // a code of one letter, in capitals
    {
        const std::string_view text = Raw();
        const char letter = text.empty() || text[0] < ' ' ? byDefault : text[0];
        return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter;
    }
    bool IsOn(char byDefault = 'H') { return Letter(byDefault) == 'E'; }
    template <class T = double> T Number()
    {
        const std::string_view text = Raw();
        T value{};
        std::from_chars(text.data(), text.data() + text.size(), value);
        return value;
    }
    int Whole() { return int(Number()); }
    QDate Day()  // invalid for none, and for 1 January 1900 and before, which older rows hold instead
    {
        const std::string_view text = Raw();  // "2026-02-05 00:00:00"
        if (text.size() < 10)
            return {};
        const auto part = [&](size_t from, size_t count) {
            int value = 0;
            std::from_chars(text.data() + from, text.data() + from + count, value);
            return value;
        };
        const QDate day(part(0, 4), part(5, 2), part(8, 2));
        return day > QDate(1900, 1, 1) ? day : QDate();
    }
    QTime Time()  // of the day; midnight for none
    {
        const std::string_view text = Raw();  // "2020-01-01 08:30:00"
        const QTime time = text.size() < 19 ? QTime() : QTime::fromString(QString::fromLatin1(text.substr(11, 8)));
        return time.isValid() ? time : QTime(0, 0);
    }

private:
    const db::Result& result;
    size_t row = size_t(-1), column = 0;
};
