// Zip files in memory. Those from outside are hostile: a name is only a text, and a size is not believed.
#pragma once
#include <QString>
#include <stdexcept>

struct EZipError : std::runtime_error {
    enum Reason { NoZip, NotOneFile, Unreadable, TooLarge };
    explicit EZipError(Reason reason) : runtime_error("zip"), reason(reason) {}
    Reason reason;
};

struct TZipMember {
    QString name;
    QByteArray content;
};

QByteArray ZipOf(const TZipMember& member);                           // the same bytes for the same member
TZipMember OnlyMemberOf(const QByteArray& zip, qsizetype mostBytes);  // raises EZipError
uint32_t Crc32(const QByteArray& bytes);                              // the checksum of zip files
