// Makes drafts of saved documents and of the rows of the API tables. Set its options, then convert as many as you
// like; each call answers the XML of a draft that is stored, or raises EKorvanWarning and has stored nothing.
//
//     TEfaturaManager manager;
//     manager.FaturaToEfatura("DMF000000000001");
#pragma once
#include "module/edoc/engine/exchange/xml_manager.h"
#include "module/edoc/engine/ubl/document_converter.h"

class TEfaturaManager : public TDocumentConverter, public TXmlManager {
public:
    TEfaturaManager();
    QByteArray FaturaToEfatura(
        const QString& fatirsNo, int sube_kodu = -1);  // of kind AltFat; -1: the session's branch
    QByteArray IrsaliyeToEFatura(int incKeyNo);        // a waybill of TBLEIRSMAS

    TEDocStore Store(int apiKey = 0);  // for a builder to end with
};

bool CreateEDocumentsInThread();
