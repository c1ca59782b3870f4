// Invoices travel between companies as {"FATURALAR": [invoice, ...]}.
#pragma once
#include "module/bulk/engine/transfer/invoice_rows.h"
#include <QJsonObject>

struct TExportedFile {
    QString name;  // an existing file stays: the new one has date and time in its name
    int AktarilanBelgeSayisi;
};
// Writes the chosen ones, all or none. EKorvanWarning says why not.
TExportedFile ExportDoc(const TFaturaDataList& invoices, const QString& file);

struct TImportNumbering {
    QString Seri;                      // a letter, or the three of an e-invoice series
    bool KaynakBelgeNoKullan = false;  // an invoice keeps its number where that is free
};

class TImportFatManager {
public:
    // EKorvanWarning: it is no transfer file. A row whose invoice was imported before, and is still there, names it.
    void DosyaAl(const QString& file);
    void Yenile();
    // Makes an invoice of each chosen row, in a transaction of its own; the row tells how it went. Answers how many.
    int ImportDoc(const TImportNumbering& numbering);
    TFaturaDataList FaturaImportList;
private:
    void FindImported();
    std::vector<QJsonObject> elements;  // one for each row
};
