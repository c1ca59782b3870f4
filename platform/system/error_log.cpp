#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <cstdio>
#include <mutex>

QString WithoutSecrets(QString text)
{
    static const QRegularExpression named(
        R"(\b(password|passwd|pwd|sslpassword|passfile|şifre|sifre)\s*=\s*('(\\.|[^'])*'|"[^"]*"|\{[^}]*\}|[^\s;&]+))",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    static const QRegularExpression address(R"((\w+://)[^\s/@]+@)");
    return text.replace(named, "\\1=***").replace(address, "\\1***@");
}

void LogError(const QString& place, const QString& text)
{
    constexpr qint64 largest = 4 << 20;  // then the file moves aside, so that it never fills the disk
    static std::mutex writing;
    std::lock_guard lock(writing);
    QString entry = WithoutSecrets(place + ": " + text);
    entry = QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss ") + entry.replace('\n', "\n    ") + '\n';
    QDir().mkpath(DataFolder());
    const QString name = DataFolder() + "errors.log";
    if (QFileInfo(name).size() > largest) {
        QFile::remove(name + ".1");
        QFile::rename(name, name + ".1");
    }
    QFile file(name);
    if (!file.open(QIODevice::Append, QFile::ReadOwner | QFile::WriteOwner) || file.write(entry.toUtf8()) < 0)
        std::fputs(entry.toUtf8().constData(), stderr);
}
