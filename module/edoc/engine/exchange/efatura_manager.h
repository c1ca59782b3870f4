// Makes drafts of saved documents and of the rows of the API tables. Set its options, then convert as many as you
// like; each call answers the XML of a draft that is stored, or raises EKorvanWarning and has stored nothing.
//
//     TEfaturaManager manager;
//     manager.FaturaToEfatura("DMF000000000001");
//
// The other way, it makes purchases of received documents.
#pragma once
#include "module/edoc/engine/api/test_documents.h"
#include "module/edoc/engine/exchange/xml_manager.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/invoice/document/error_list.h"
#include "module/edoc/engine/ubl/document_converter.h"

class TEfaturaManager : public TDocumentConverter, public TXmlManager {
public:
    TEfaturaManager();
    QByteArray FaturaToEfatura(
        const QString& fatirsNo, int sube_kodu = -1);  // of kind AltFat; -1: the session's branch
    QByteArray IrsaliyeToEFatura(int incKeyNo);        // a waybill of TBLEIRSMAS

    QByteArray FaturaToEfatura(int incKeyNo);                // an invoice of TBLEFATMAS; with IsEArsiv, of TBLEARSIVMAS
    QByteArray MustahsilToEfatura(const QString& fatirsNo);  // a producer receipt

    // A waiting copy of a loaded document in the API tables, under the next number of its series. Answers its key.
    int CreateTestFatura(const TGnlFat& invoice) { return WriteTestDocument(invoice); }
    int CreateTestIrsaliye(const TGnlFat& waybill) { return WriteTestDocument(waybill); }

    TEDocStore Store(int apiKey = 0);  // for a builder to end with

    // As TIncomingImport tells. They make a purchase invoice and a purchase waybill, whatever AltFat says.
    std::unique_ptr<TGnlFat> EfaturaToFatura(
        const QString& envelopeId, int key, const QString& supplier = {}, bool isEArchive = false);
    std::unique_ptr<TGnlFat> EirsaliyeToIrsaliye(
        const QString& envelopeId, int key, const QString& supplier, TEirsMiktarFlag quantity);
    static TIncomingHeader EfaturaToAraTablo(const QByteArray& xml) { return ::EfaturaToAraTablo(xml); }
    bool Unattended = false;  // nobody is asked
    QString Missing;          // why the last purchase waits for its user; empty: it is booked
    // Why an import gave no purchase. The purchases use this list as long as they live.
    THataForm& GetHataForm() { return HataForm ? *HataForm : ownErrors; }

private:
    THataForm ownErrors;
    QHash<QString, QString> producerDesigns;  // by customer
};

// The design that the customer's card names for this family, as "number;preview;name"; empty when it names none.
QString GetDesignName(const QString& customer, TEDocDesignType type);

bool CreateEDocumentsInThread();
