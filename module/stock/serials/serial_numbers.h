// Serial numbers that the system gives. A drawn number is used up, whether or not its document is saved.
#pragma once
#include <QDateTime>
#include <QStringList>

struct TSeriNumarasi {
    QString prefix{};  // each has a counter of its own
    QString stock{};
    QDateTime date{};
    bool advance = true;  // false: only the parts in front of the counter
};
// By the numbering definition of the stock; without one out of prefix, stock, date and counter, as the parameters say.
// Two users never get the same.
QStringList NextSerialNumbers(const TSeriNumarasi& wanted, int count);
inline QString NextSerialNumber(const TSeriNumarasi& wanted) { return NextSerialNumbers(wanted, 1).value(0); }
