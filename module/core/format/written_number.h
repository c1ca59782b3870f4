// A number as people write it, whether it is typed, pasted or imported.
#pragma once
#include <QString>
#include <optional>

// The point of "1.234,50" and "1.234" divides thousands: three digits stand after it. Otherwise it is the decimal
// sign, as in "450.50", "0.125" and "1234.567". The same goes for the comma where the point is the decimal sign.
// "1,234.50" and "1,234,567" can only be meant the other way around, and are read so.
struct TWrittenNumber {
    bool negative = false;
    QString digits{};      // without signs; none in "-"
    qsizetype whole = -1;  // so many stand before the decimal sign; -1: there is none
};
std::optional<TWrittenNumber> ReadWrittenNumber(const QString& text);  // nothing: it is no number
