#include "platform/base/check.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QFile>
#include <QFileInfo>
#include <sys/stat.h>

int main()
{
    struct stat folder;
    CHECK(stat(GetTempFolder().toLocal8Bit(), &folder) == 0 && (folder.st_mode & 0777) == 0700);
    const QString one = NewTempFile("Fatura 1/2.pdf"), two = NewTempFile("Fatura 1/2.pdf"),
                  outside = NewTempFile("../../x");
    CHECK(one != two && QFileInfo(one).fileName() == "Fatura 1_2.pdf"
        && QFileInfo(outside).absoluteFilePath().startsWith(GetTempFolder()));
    QFile file(one);
    CHECK(file.open(QIODevice::WriteOnly));
    CHECK(
        AddTrailingBackslash("/a") == "/a/" && AddTrailingBackslash("/a/") == "/a/" && AddTrailingBackslash("") == "");

    qputenv("KORVAN_DATA", GetTempFolder().toLocal8Bit());
    CHECK(MachineSetting("database/host", "none") == "none");
    SetMachineSetting("database/host", "/şube;1");
    CHECK(MachineSetting("database/host") == "/şube;1" && !HasCommandLineSwitch("DEBUG"));
    return failures;
}
