#include "module/edoc/engine/incoming/invoice/received_kind.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/rules/codes/price_difference.h"

TReceivedKind::TReceivedKind(const UblNode& invoice, bool showsPriceDifference)
    : profile(invoice.text("ProfileID")), type(invoice.text("InvoiceTypeCode")),
      isReturn(InvoiceTypeNumber(type) == eftIade), exportRegistered(type == "IHRACKAYITLI"),
      isPriceDifference(showsPriceDifference || (!exportRegistered && SaysPriceDifference(invoice)))
{
    if (isReturn)
        for (const UblNode& number : invoice.all("BillingReference/InvoiceDocumentReference/ID"))
            returnedInvoices += number.text();
}
