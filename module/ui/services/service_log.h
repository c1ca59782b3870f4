// What was said to an outside service and what it answered: a text file for each log, user and day, in the data folder.
#pragma once
#include <QString>

class TMarketPlaceLog {
public:
    // Kinds: any of "INFO", "ERROR", "REQUEST" and "RESPONSE" in one text. Empty: nothing is written, and no file made.
    TMarketPlaceLog(const QString& aLogName, const QString& aLogType);
    const QString& LogFile() const { return fLogFile; }

    // A line that cannot be written is lost: the request that it tells of has gone out, and stands.
    void InfoLog(const QString& info, const QString& infoDetail) const;
    void ErrorLog(const QString& error, const QString& errorDetail) const;
    void RequestLog(const QString& process, const QString& processEndpoint, const QString& request) const;
    void ResponseLog(const QString& process, const QString& processEndpoint, const QString& response) const;
private:
    void WriteLogLine(const char* kind, const char* label, const QString& subject, const QString& detail) const;
    QString fLogType, fLogFile;
};

QString UnescapeTurkishChars(QString json);  // other escapes stay
