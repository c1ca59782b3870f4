// What a company calls its postings, where a library of its own words them.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"

bool HasOwnTexts();
// For a record of the session's program. The given text where there is no other.
QString GetCariMuhAciklama(uint8_t Tur, TDataSet& Kayit, const QString& Metin);

class TKendiMetinleri {  // the same for a document
public:
    explicit TKendiMetinleri(TGnlFat& Fat) : Fat(Fat) {}
    QString Al(uint8_t Tur, const QString& Metin);  // the given text where there is no other
private:
    TGnlFat& Fat;
    std::unique_ptr<TXQuery> BaslikSatiri;  // the header as a row, for the library
};
