// The e-document that a trade document is on paper.
#pragma once
#include "module/invoice/document/document.h"

struct TPrintedEDocument {
    QString Title, Number, Ettn, SquareCode;  // empty: the document has no e-document
    QString Warning;                          // why the paper does not count as one
    QString Plate, Carrier, Drivers;          // of a waybill
    QDateTime Departure;
    // What was sent about the parties, by the names of a design's fields ("Cari.Adres"), and what their goods were
    // called, by code in the order of the lines. Empty until it was sent: cards change, and a sent document doesn't.
    std::map<std::string, QString> Parties;
    QHash<QString, QStringList> Goods;
};
TPrintedEDocument EDocumentOf(const TGnlFat& document);  // of what the company sends out
