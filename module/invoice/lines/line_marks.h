// Marks that the lines of a document have left on the records of others.
#pragma once
#include <QList>
#include <QString>
#include <string>
class TGnlFat;
struct TUstBilgiler;

struct TLinePlaces {
    QList<int> keys, places;  // INCKEYNO and SIRA of the same rows
};

// Inside the transaction that deletes these rows, while their notes are still there: reservations for work orders are
// given up; lines of loadings, of other branches' orders and of the maintenance system wait for a document again; what
// was an expense of a maintenance order is none; what is no longer bought for a customer waits for a supplier again,
// and an offer that is no longer ordered is open.
void ReleaseLineMarks(const TGnlFat& document, const TLinePlaces& lines);
// Orders of other branches that these lines of a transfer serve, or all of it, are held before the transfer itself, as
// whoever sends their goods does.
void HoldOrdersSentBy(const QString& transfer, const QList<int>& lines = {});
// So are those of customers for which an order to a supplier buys, and offers that are closed for an order.
void HoldOrdersServed(const TGnlFat& document, const QList<int>& lines = {});
// The statement by which the customers' lines behind these lines of it, or behind all, wait for a supplier again.
std::string ReopenBought(const TGnlFat& purchase, const QList<int>& lines = {});
// And the one by which the offers and requests that an order took are open again.
std::string ReopenOffers(const TGnlFat& order, const QList<int>& lines = {});
// Condition for the materials of maintenance orders, in TBLBKMSBISSTOKTRA, of which this slip or purchase request was
// made.
QString MaterialsOnDocument(const TUstBilgiler& header);
// The statement by which the loading lines behind these lines, or behind all, wait for a document again.
QString ReopenLoadings(const TGnlFat& document, const QList<int>& places = {});
// A document that comes back out of the archive delivers its loadings once more. EKorvanWarning: another one does so.
void TakeLoadingsAgain(const TGnlFat& restored);
