// The print log: one row of DZNBASIMLOG for each print or preview.
#pragma once
#include <QString>

struct TPrintLogEntry {
    QString key, printer, error;  // no error: it was printed
    int designType = -1, designNo = -1;
    int pages = 0, copies = 1;
};
void WriteDznBasimLog(const TPrintLogEntry& entry);  // raises when it cannot be written

enum TPrintLogTag : uint8_t {
    plYerKodu,
    plNo,
    plTip,
    plStok,
    plCari,
    plAy,
    plKasaKodu,
    plKeside,
    plCekSenet,
    plSeriNo,
    plYil,
    plKamyonPlaka,
    plGelirGider,
    plEFatura
};
QString PrintLogKeyTag(TPrintLogTag tag, const QString& value);  // "<NO>A12</NO>"; a key is a row of these
