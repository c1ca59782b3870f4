// The documents that a transport carries. One transport carries a document; a waybill that was invoiced meanwhile is
// still the same one.
#pragma once
#include "module/core/sql/conditions.h"
#include <memory>
#include <vector>

enum class TCarriedKind : uint8_t { Waybills, Transfers, Invoices, All };

struct TTransportDocument {  // a row of the form's lists
    bool Secim = false;      // marked by the user
    int SiraNo = 0;
    QChar BelgeTipi;  // its open kind, as FTIRSIP has it
    QString BelgeTipiAdi, BelgeNo, CariKod, CariAdi;
    QDateTime Tarih;
    double GenelToplam = 0, Miktar = 0;  // the quantity of those that are carried already
};
using TTransportDocuments = std::vector<std::unique_ptr<TTransportDocument>>;

struct TTransportDocumentFilter {
    bool incoming = true;
    TCarriedKind kind = TCarriedKind::Waybills;
    TDateBounds dates;
    TTextBounds numbers, customers;
};
// On the headers of the session's branch: which of them can travel that way.
SqlPiece CarriedKindCondition(bool incoming, TCarriedKind kind);
TTransportDocuments ListFreeDocuments(const TTransportDocumentFilter& filter);  // those that no transport carries
TTransportDocuments ListCarriedDocuments(const QString& transport);

// Both are whole transactions. Adding answers what another transport has taken meanwhile; it is left out.
QStringList AddCarriedDocuments(const QString& transport, const std::vector<TTransportDocument*>& documents);
void RemoveCarriedDocuments(const QString& transport, const std::vector<TTransportDocument*>& documents);

// What the documents tell of the way. Costs are for a unit of distance or weight.
struct TTransportMeasures {
    double distance = 0, weight = 0, unitCost = 0;
};
TTransportMeasures MeasureTransport(const QString& transport, bool incoming, const QString& vehicle);
double FreightOfDocuments(const QString& transport);  // the sum of what the documents themselves charge for it

struct TStoredTransport {
    QString postingKey;
    QDateTime changed;
};
// Nobody else changes the transport or what it carries until the transaction ends. EKorvanWarning: it is gone.
TStoredTransport LockTransport(const QString& transport);
