// LibreOffice, where it is installed, turns workbooks into other formats.
#pragma once
#include <QString>

bool HasOffice();
// Into a folder of the caller's own, under the same name with the format as its ending. Empty: that did not work.
QString ConvertWithOffice(const QString& file, const QString& format, const QString& folder);
