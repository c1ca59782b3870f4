// The package on a computer that has nothing else of the program: no sources, no build folder, no compiler. What a
// newcomer sees there who starts it without a display.
#include "platform/base/check.h"
#include "platform/system/paths.h"
#include <QProcess>
#include <QTemporaryDir>

static QStringList Words(const char* text) { return QString(text).split(' '); }

static QString Run(const QStringList& command)
{
    QProcess program;
    program.setProcessChannelMode(QProcess::MergedChannels);
    program.start(command[0], command.sliced(1));
    const bool done = program.waitForFinished(-1) && program.exitStatus() == QProcess::NormalExit
        && program.exitCode() == 0;
    const QString told = QString::fromUtf8(program.readAll());
    CHECK(done);
    if (!done)
        std::printf("%s:\n%s\n", qUtf8Printable(command.join(' ')), qUtf8Printable(told));
    return told;
}

int main()
{
    const QTemporaryDir folder;
    Run({"cmake", "--install", GetProgramDir(), "--prefix", folder.path()});

    // An ordinary user, whose home is empty and goes with him.
    QFile users(folder.filePath("users"));
    CHECK(users.open(QIODevice::WriteOnly) && users.write("ayse:x:1000:1000::/home/ayse:/bin/sh\n") > 0);
    users.close();
    const QStringList computer =
        Words("bwrap --unshare-all --die-with-parent --uid 1000 --gid 1000 --clearenv"
              " --setenv PATH /usr/bin --setenv HOME /home/ayse --tmpfs /home/ayse"
              " --setenv ASAN_OPTIONS detect_leaks=0"  // the list of known ones is no part of the package
              " --ro-bind /usr /usr --tmpfs /usr/lib/gcc --tmpfs /usr/include"
              " --symlink usr/bin /bin --symlink usr/lib /lib --symlink usr/lib64 /lib64"
              " --proc /proc --dev /dev --tmpfs /tmp --ro-bind /etc /etc --ro-bind")
        + QStringList{users.fileName(), "/etc/passwd", "--ro-bind", folder.path(), "/program"};
    const QString told = Run(computer + QStringList{"/program/bin/korvan"}), words = told.simplified();
    for (const char* customer : {"Ortak Pazarlama Ltd. Şti.", "Demo Ticaret A.Ş."})
        CHECK(words.contains(QString("DMF000000000001 %1 2.400,00 100,00 115,00 399,00 2.584,00").arg(customer)));
    CHECK(words.count("STK-001 Masa lambası 10 100,00 85,50 %20 STK-002 Ofis koltuğu 4 250,00 237,50 %20 "
                      "STK-003 Zeytinyağı 1 lt 5 80,00 76,00 %10 Cari hareket")
        == 2);  // sold, and bought
    if (failures)
        std::printf("%s\n", qUtf8Printable(told));
    return failures;
}
