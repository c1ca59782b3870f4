// Files as a whole. All raise EKorvanWarning with the path and the reason.
#pragma once
#include <QString>

// Of a write that has just failed, whatever library did it: that the disk is full, and what to do; else the reason
// given.
QString WhyNotWritten(const QString& reason);
QByteArray ReadWholeFile(const QString& file);
void WriteWholeFile(const QString& file, const QByteArray& content);  // all or nothing
inline constexpr qsizetype MostUnpacked = 500'000'000;
QByteArray ReadZipMember(const QString& file, const char* name);                        // empty: there is none
void WriteZipMember(const QString& file, const char* name, const QByteArray& content);  // into an archive that exists
// As qUncompress, but gives up where the content grows beyond reason. Empty: it is damaged, or too large.
QByteArray Uncompressed(const QByteArray& packed, qsizetype most = MostUnpacked);
