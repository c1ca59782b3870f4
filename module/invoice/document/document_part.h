// A part of a document: one of its subjects, with what it holds and what it does. The document owns it, and it uses the
// records of the document as its own.
#pragma once
#include "module/invoice/document/document.h"

class TDocumentPart {
public:
    TDocumentPart(const TDocumentPart&) = delete;
protected:
    explicit TDocumentPart(TGnlFat& whole) : document(whole) {}

    TGnlFat& document;
    TUstBilgiler& Ust = document.Ust;
    TUstBilgiler& EskiUst = document.EskiUst;
    TGnlKalemler& FGnlKalemler = document.FGnlKalemler;
    const PARAM& Prm = document.Prm;
    const TAltFat& FAltFat = document.FAltFat;
    TFlagler& Flagler = document.Flagler;
    int& FSube_Kodu = document.FSube_Kodu;
    THataForm*& FHata = document.FHata;
    TXQuery& FQuery = document.FQuery;
    TXQuery& FQuery2 = document.FQuery2;
};
