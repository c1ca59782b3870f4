// Sales waybills that an invoice with lines of its own bills afterwards. They carry its number (S_YEDEK1). Under the
// setting IRSBAGLAVESIL they are set aside instead: the invoice moves their goods, and the customer owes only it.
#pragma once
#include "module/invoice/document/document.h"

struct TLinkableWaybill {
    QString number;
    QDateTime date;
    bool linked = false;  // to this invoice; else to none
};
std::vector<TLinkableWaybill> ReadLinkableWaybills(const TUstBilgiler& invoice);  // by number
QStringList LinkedWaybills(const TUstBilgiler& invoice);
bool HasLinkedWaybills(const TGnlFat& document);  // in the tables

bool LinkingDropsAccountMovements();  // the user is asked first

// Inside a transaction. Raises when somebody else has linked, invoiced or cancelled one of the new ones.
void LinkWaybills(TGnlFat& invoice, const QStringList& before, const QStringList& now);
// The same for a saved invoice, as a deed of its own. "before" is what the user saw.
void StoreWaybillLinks(TGnlFat& invoice, const QStringList& before, const QStringList& now);
