// A stored e-document by its table and key: its text, and the traces of printing it.
#pragma once
#include "module/invoice/document/links/edocument_records.h"

QByteArray StoredXml(TEBelge kind, int key);  // empty without such a row

struct TStoredDocumentName {
    QString officialNumber, customer;
    bool isSale = false;
};
TStoredDocumentName NameOfStored(TEBelge kind, int key);

bool ConfirmReprint(TEBelge kind);  // the user wants to be asked before a second print
void MarkEArchivePrinted(int key);
void MarkProducerReceiptPrinted(int key);
void LogEDocumentPrint(TEBelge kind, int key, const QString& printer);  // where the company logs prints
