// A book as files. Everything here raises with the reason, and leaves no half file. A text stays a text in every
// format, also when it begins with "=".
#pragma once
#include "module/ui/reports/book/cells.h"
#include <QJsonObject>

QString WithEnding(const QString& file, const QString& ending);  // in place of the one that it has

void WriteXlsx(const TWorkbook& book, const QString& file);
// The old format needs LibreOffice; without it the file holds XLSX, which spreadsheets open too.
void WriteXls(const TWorkbook& book, const QString& file);
void WriteHtml(const TWorkbook& book, const QString& file);
void WriteSheetText(const TWorkbook& book, const TBookSheet& sheet, const QString& file, QChar separator);
// xlsx, xltx, xls, xlt, htm, html, xml; csv and txt hold the given sheet alone
void WriteBookByEnding(const TWorkbook& book, const TBookSheet& sheet, const QString& file);

QString CompactJson(const QJsonObject& object, bool ascii);  // on one line; ascii: other letters and "/" are escaped

// The book's own file: an XLSX with one more member, from which it is read back whole. Of any other workbook the values
// are read.
void SaveBook(const TWorkbook& book, const QString& file);
void LoadBook(TWorkbook& book, const QString& file);
