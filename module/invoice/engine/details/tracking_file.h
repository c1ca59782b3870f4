// The file of the drug tracking system (PTS): carriers within carriers, which hold lists of serial numbers.
#pragma once
#include <QDateTime>
#include <QStringList>
#include <vector>
class QIODevice;

struct TProduct {
    QString GTIN, LotNumber;
    QDateTime ProductionDate, ExpirationDate;
    QString SerialNumber;

    QStringList Values() const;  // as the columns of DrugRows stand
};
constexpr int LongestTrackingText = 50;

// The Values of one product for each serial number. The file comes from outside: one that is broken, huge or nested
// beyond reason, or that declares entities, raises EKorvanWarning with the reason.
std::vector<QStringList> ReadTrackingFile(QIODevice& file);
