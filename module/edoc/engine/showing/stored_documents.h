// A stored e-document by its table and key: its text, and the traces of printing it.
#pragma once
#include "module/invoice/document/links/edocument_records.h"

QByteArray StoredXml(TEBelge kind, int key);  // empty without such a row

struct TStoredDocumentName {
    QString officialNumber, customer;
    bool isReceived = false;
};
TStoredDocumentName NameOfStored(TEBelge kind, int key);

bool ConfirmReprint(TEBelge kind);  // the user wants to be asked before a second print
void MarkEArchivePrinted(int key);
void MarkProducerReceiptPrinted(int key);

// Where the company logs prints. The second is for runs over lists; an error is logged in the place of the print.
void LogEDocumentPrint(TEBelge kind, int key, const QString& printer);
void LogPrintOfRun(TEBelge kind, int key, const QString& printer, const QString& error = {});
