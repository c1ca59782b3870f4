// What of pasted rows a grid did not take, told to the user.
#pragma once
#include <QStringList>

class TLeftOut {
public:
    // rows of the clipboard, from 0; no title: there is no such column
    void Cell(size_t row, const QString& title, const QString& text);
    void RowsFrom(size_t row, bool listEnds);       // and all after it
    void Column(const QString& title);              // nothing can be typed into it
    bool Empty() const { return parts.isEmpty(); }  // but for columns
    const QStringList& Columns() const { return columns; }
    QString Text(bool othersTaken) const;  // the first of them
    QString ColumnsText() const;
private:
    QStringList parts, columns;
};
