// The e-document that a trade document is on paper.
#pragma once
#include "module/invoice/document/document.h"

struct TPrintedEDocument {
    QString Title, Number, Ettn, SquareCode;  // empty: the document has no e-document
    QString Warning;                          // why the paper does not count as one
    QString Plate, Carrier, Drivers;          // of a waybill
    QDateTime Departure;
};
TPrintedEDocument EDocumentOf(const TGnlFat& document);  // of what the company sends out
