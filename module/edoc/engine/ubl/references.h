// The documents that an e-document names: orders, waybills, returned invoices, receipts, and what a design adds.
#pragma once
#include "module/edoc/engine/ubl/shape.h"
#include <map>

UblNode MakeOrderReference(const QString& orderNumber, const QDateTime& issueDate);
UblNode MakeOrderLineReference(const QString& lineId, const UblNode& orderReference);  // which may be none
UblNode MakeDespatchLineReference(int lineId, const QString& waybill, const QDateTime& date);

// The customer's orders behind the lines of a document, read with one statement. A false node is no reference.
class TOrderReferences {
public:
    TOrderReferences(const TGnlFat& document, const TDesignValues& design);
    UblNode OfInvoice() const;   // OrderReference: the design's order, else that of the first line that has one
    UblNode OfDespatch() const;  // the same for an e-waybill
    UblNode OfLine(int lineIndex, bool enabled) const;     // OrderLineReference
    std::optional<QDateTime> DateOf(int lineIndex) const;  // of the line's order; nothing: it has none that exists
private:
    UblNode OfDocument(const QDateTime& lineDate) const;
    UblNode FindLineOrderReference(int lineIndex, const QDateTime& issueDate) const;
    const TGnlFat& document;
    const TDesignValues& design;
    std::map<std::pair<QString, QString>, QDateTime> dates;  // by customer and number
};

// The waybills that delivered the lines; those of an export invoice are read with one statement.
class TDespatchReferences {
public:
    TDespatchReferences(const TGnlFat& document, const TDesignValues& design);
    void AddTo(UblNode invoice) const;    // a DespatchDocumentReference for each waybill
    UblNode OfLine(int lineIndex) const;  // DespatchLineReference; may be none

    struct TWaybillLine {
        QString Number;
        QDateTime Date;
        int LineId = 0;
        bool OfDesign = false;
    };
private:
    std::vector<TWaybillLine> waybills;  // one for each line
};
QString ShortenDocumentNumber(const QString& number);  // to as many digits as a setting says

// The cash register's receipt, the invoices that goods are returned from, and one that the design names.
void FillBillingReferences(UblNode invoice, const TGnlFat& document, const TDesignValues& design);

// AdditionalDocumentReference: those of the design, and the two that tell how an e-archive invoice stands and travels.
void AddDesignDocumentReferences(UblNode invoice, const TDesignValues& design, bool isEArsiv);
void AddEArchiveReferences(UblNode invoice, const TEDocOptions& options);
void AddPlainDesignReferences(UblNode document, const TDesignValues& design);  // without schemes and descriptions
void BuildReceiptDocumentReferences(UblNode invoice, const TDesignValues& design);
