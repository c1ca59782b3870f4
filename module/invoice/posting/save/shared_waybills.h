#pragma once
#include <QStringList>
class TGnlFat;

// After the commit of a purchase whose e-invoice names waybills that others bill, too, and of such a waybill. What it
// gave back may be what these lack, and what it lacks they may hold, although other waybills of theirs have it.
void ShareWaybillsAnew(TGnlFat& saved);

// Before the purchase of a received e-invoice is made, where its waybills lack goods that others have taken: these take
// theirs from further waybills that they name. False: those have none either.
bool LeaveWaybillsTo(TGnlFat& purchase, const QStringList& waybills);

// As soon as the open transaction, which ties a stored one to its e-document, is committed.
void ShareWaybillsOnceTied(const TGnlFat& document);
