// A received e-invoice that stands for what was typed: a purchase, a voucher or a cash record; and the kinds of series.
#pragma once
#include <memory>
#include <QString>
class TGnlFat;
class THataForm;

enum class TSeriesKind { EInvoice, EArchive, Export };
bool CheckSeriesKind(const QString& series, TSeriesKind kind);  // false: it belongs to another kind

// The key is that of TBLEFATURA. All raise EKorvanWarning when the e-invoice is gone or stands for another record.
std::unique_ptr<TGnlFat> LinkIncomingEInvoiceToPurchase(  // null: there is no such purchase
    const QString& number, const QString& customer, int key, THataForm* errors = nullptr);
QString LinkIncomingEInvoiceToVoucher(  // answers its official number
    const QString& series, const QString& number, const QString& customer, int key, bool showMessage);
void LinkIncomingEInvoiceToDocument(
    const QString& number, const QString& customer, int key, int lineNumber, bool showMessage);

void UnlinkIncomingEInvoiceFromVoucher(const QString& series, const QString& number, bool showMessage);
