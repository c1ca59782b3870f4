// What a restriction builder's picker offers: the values that a column has.
#pragma once
#include <QString>

// Table, column and condition are the program's own text. "chosen" stays when the user gives up.
void PickColumnValue(const QString& table, const QString& column, const QString& caption, QString& chosen,
    const QString& condition = "1 = 1");
