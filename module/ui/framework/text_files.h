// Texts written into files for the user. Where the program runs on a server and the user sits at a browser, the file is
// offered to him as a download instead of being written where only the server finds it.
#pragma once
#include "platform/base/string_list.h"
#include <QStringConverter>
class TControl;

// direct: always to the given path
struct TTextFile {
    bool direct = false;
    QStringConverter::Encoding encoding = QStringConverter::Utf8;
};

struct TStringsControler {
    static QString ChangeFileFolderToWeb(const QString& file);  // where the text really goes
    static void DownloadFile(const QString& file);              // nothing on an ordinary desktop
    // raises with the reason
    static void SaveStringsTo(const TStrings& lines, const QString& file, const TTextFile& how = {});
    static void SaveToFile(const QString& text, const QString& file, const TTextFile& how = {});
    // lines of a memo, items of a list
    static void SaveToFile(const TControl& control, const QString& file, const TTextFile& how = {});
};
