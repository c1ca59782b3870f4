#include "module/ui/services/service_log.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QFile>
#include <QThread>
#include <sys/file.h>

TMarketPlaceLog::TMarketPlaceLog(const QString& aLogName, const QString& aLogType) : fLogType(aLogType)
{
    if (fLogType.isEmpty())
        return;
    const QString folder = DataFolder() + "KorvanLogs/" + aLogName;
    const QString name = NeededSession().State().KorvanUserName + '-' + DateText(QDateTime::currentDateTime());
    QDir().mkpath(folder);
    fLogFile = folder + '/' + ReplaceFileNameChars(name) + ".txt";
    QFile(fLogFile).open(QIODevice::Append);
}

void TMarketPlaceLog::InfoLog(const QString& info, const QString& infoDetail) const
{
    WriteLogLine("INFO", "Bilgi", info, infoDetail);
}

void TMarketPlaceLog::ErrorLog(const QString& error, const QString& errorDetail) const
{
    WriteLogLine("ERROR", "Hata", error, errorDetail);
}

void TMarketPlaceLog::RequestLog(const QString& process, const QString& processEndpoint, const QString& request) const
{
    WriteLogLine("REQUEST", "İstek", process + ' ' + processEndpoint, request);
}

void TMarketPlaceLog::ResponseLog(const QString& process, const QString& processEndpoint, const QString& response) const
{
    WriteLogLine("RESPONSE", "Cevap", process + ' ' + processEndpoint, response);
}

// Writers of a day's file take turns, or two of them would both begin it. One that waits for half a second writes all
// the same: a line is one write after the last, so that lines do not mix, and no shipment waits for a log.
static void TakeTurn(const QFile& file)
{
    for (int tries = 0; tries < 50 && flock(file.handle(), LOCK_EX | LOCK_NB) != 0; tries++)
        QThread::msleep(10);
}

void TMarketPlaceLog::WriteLogLine(
    const char* kind, const char* label, const QString& subject, const QString& detail) const
{
    QFile file(fLogFile);
    if (!fLogType.contains(kind) || !file.open(QIODevice::Append | QIODevice::Unbuffered))
        return;
    TakeTurn(file);
    const QString line = label + QDateTime::currentDateTime().toString(" - yyyy-MM-dd HH:mm:ss.zzz ") + subject + " -- "
        + UnescapeTurkishChars(detail) + "\r\n";
    file.write(QByteArray(file.size() == 0 ? "\xEF\xBB\xBF" : "") + line.toUtf8());
}

QString UnescapeTurkishChars(QString json)
{
    for (const QChar letter : QStringView(u"çğıöşüÇİĞÖŞÜ"))
        json.replace(QString("\\u%1").arg(uint(letter.unicode()), 4, 16, QChar('0')), letter, Qt::CaseInsensitive);
    return json;
}
