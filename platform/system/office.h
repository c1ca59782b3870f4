// LibreOffice, where it is installed, turns workbooks and letters into other formats.
#pragma once
#include <QString>

bool OfficeWrites(const QString& format);  // its parts for workbooks and for letters are installed one by one
// Into a folder of the caller's own, under the same name with the format as its ending. Empty: that did not work.
QString ConvertWithOffice(const QString& file, const QString& format, const QString& folder);
