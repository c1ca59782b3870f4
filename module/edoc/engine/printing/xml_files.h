// Stored e-invoices and e-waybills as XML files, each named by its UUID.
#pragma once
#include <QString>
#include <QStringList>
#include <functional>
#include <vector>

struct TXmlToSave {
    int Key = 0;  // of TBLEFATURA
    QString Number, UUID, EnvelopeId;
};
// A file of an earlier run is written over. What fails is answered, and the others go on. `saved` hears the count so
// far, and ends the run with false.
QStringList SaveXmlFiles(
    const std::vector<TXmlToSave>& documents, const QString& folder, const std::function<bool(int count)>& saved);
