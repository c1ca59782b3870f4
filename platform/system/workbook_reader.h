// Tables out of files that a spreadsheet wrote: .xlsx, .xls where LibreOffice is installed, and texts by tabs,
// semicolons or commas.
#pragma once
#include <QString>
#include <QVariant>
#include <vector>

struct TReadSheet {
    QString name;
    std::vector<QVariantList> rows;  // text, number, date, yes or no; nothing for an empty cell
    int above = 0;                   // rows of the sheet that were left out before the first of these
};
// raises with the reason for a file that is none of these, or too large
std::vector<TReadSheet> ReadWorkbook(const QString& file);
