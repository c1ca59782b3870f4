// A received e-invoice that stands for a voucher or a cash record, not for a purchase; and the kinds of series.
#pragma once
#include <QString>

enum class TSeriesKind { EInvoice, EArchive, Export };
bool CheckSeriesKind(const QString& series, TSeriesKind kind);  // false: it belongs to another kind

// The key is that of TBLEFATURA. Both raise EKorvanWarning when the e-invoice is gone or stands for another record.
QString LinkIncomingEInvoiceToVoucher(  // answers its official number
    const QString& series, const QString& number, const QString& customer, int key, bool showMessage);
void LinkIncomingEInvoiceToDocument(
    const QString& number, const QString& customer, int key, int lineNumber, bool showMessage);

void UnlinkIncomingEInvoiceFromVoucher(const QString& series, const QString& number, bool showMessage);
