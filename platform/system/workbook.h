// Tables as files that a spreadsheet opens.
#pragma once
#include <QString>
#include <QVariant>
#include <functional>
#include <vector>

struct TSheetColumn {
    QString title;
    int width = 64;     // pixels
    int decimals = -1;  // of numbers; -1: as many as there are
};
struct TSheet {
    QString name;
    std::vector<TSheetColumn> columns;
    int rows = 0;
    std::function<QVariant(int row, int column)> value;  // text, number, date, yes or no; nothing for an empty cell
};
// What a spreadsheet takes for the name of a sheet: some signs and a long one it refuses.
QByteArray SheetName(const QString& title, const QString& otherwise);
// A text of a list or a report that is a day, "05.02.2026", so that it can be sorted and filtered as one; else invalid.
QDate DayInText(const QString& text);
// .xlsx; raises with the reason when it cannot be written
void WriteWorkbook(const QString& file, const TSheet& sheet);
// .txt by tabs, .html
void WriteTextTable(const QString& file, const TSheet& sheet, const std::function<QString(int row, int column)>& text);
