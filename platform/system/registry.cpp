/*
 * Reads and writes settings in korvan.ini, looks for switches on the command line, and names the
 * computer and the user. Each access to a setting opens the file through a QSettings of its own,
 * while the arguments are read once and kept.
 */
#include "platform/system/registry.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include <QFile>
#include <QSettings>
#include <QSysInfo>
#include <pwd.h>
#include <unistd.h>

static QString File() { return DataFolder() + "korvan.ini"; }

QString MachineSetting(const QString& key, const QString& missing)
{
    const QString value = QSettings(File(), QSettings::IniFormat).value(key).toString().trimmed();
    // A setting that is there but blank counts as missing.
    return value.isEmpty() ? missing : value;
}

void SetMachineSetting(const QString& key, const QString& value)
{
    QSettings settings(File(), QSettings::IniFormat);
    settings.setValue(key, value);
    // Writes at once, so that status() can report a failure; the destructor would write too late
    // for that.
    settings.sync();
    if (settings.status() != QSettings::NoError)
        RaiseWarning(
            QString("\"%1\" dosyasına yazılamadı. ").arg(File()) + WhyNotWritten("Klasörün yazma iznini denetleyin."));
}

bool HasCommandLineSwitch(const QString& name)
{
    static const QList<QByteArray> arguments = [] {  // the module does not see main()
        QFile line("/proc/self/cmdline");
        // The arguments are separated by zero bytes; mid(1) drops the program's own name.
        return line.open(QIODevice::ReadOnly) ? line.readAll().split('\0').mid(1) : QList<QByteArray>();
    }();
    return std::any_of(arguments.begin(), arguments.end(), [&](const QByteArray& argument) {
        QString given = QString::fromLocal8Bit(argument).trimmed();
        // Strips all leading signs, so "--Demo" and "/demo" both match "DEMO".
        while (given.startsWith('-') || given.startsWith('/'))
            given.remove(0, 1);
        return given.compare(name, Qt::CaseInsensitive) == 0;
    });
}

QString ComputerName() { return QSysInfo::machineHostName().trimmed().toUpper(); }

QString SystemLoginName()
{
    passwd entry{}, *found = nullptr;
    std::array<char, 4096> texts;
    // A user without an entry, as happens in containers, gets the number as a name. The entry's
    // texts lie in the local buffer, so the name is copied out before returning.
    if (getpwuid_r(geteuid(), &entry, texts.data(), texts.size(), &found) != 0 || !found)
        return QString::number(geteuid());
    return QString::fromLocal8Bit(found->pw_name).toUpper();
}
