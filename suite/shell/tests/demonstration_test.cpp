// What a newcomer sees who starts the program where there is no display, in a data folder of its own.
#include "platform/base/check.h"
#include "platform/system/paths.h"
#include <QProcess>
#include <QTemporaryDir>

int main()
{
    const QTemporaryDir data;
    qputenv("KORVAN_DATA", data.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QProcess shell;
    shell.setProcessChannelMode(QProcess::MergedChannels);
    shell.start(GetProgramDir() + "shell", QStringList());
    CHECK(shell.waitForFinished(-1) && shell.exitStatus() == QProcess::NormalExit && shell.exitCode() == 0);
    const QString told = QString::fromUtf8(shell.readAll()), words = told.simplified();
    for (const char* customer : {"Ortak Pazarlama Ltd. Şti.", "Demo Ticaret A.Ş."})
        CHECK(words.contains(QString("DMF000000000001 %1 2.400,00 100,00 115,00 399,00 2.584,00").arg(customer)));
    CHECK(words.count("STK-001 Masa lambası 10 100,00 85,50 %20 STK-002 Ofis koltuğu 4 250,00 237,50 %20 "
                      "STK-003 Zeytinyağı 1 lt 5 80,00 76,00 %10 Cari hareket")
        == 2);  // sold, and bought
    if (failures)
        std::printf("%s\n", qUtf8Printable(told));
    return failures;
}
