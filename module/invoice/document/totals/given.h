// What somebody said of the totals (TGivenTotals): that a share of the VAT is withheld, and the VAT that a supplier's
// paper shows. Each calculation follows it.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/totals/withholding_codes.h"

inline TGivenTotals& GivenOf(const TGnlFat& document) { return document.TevkifatQ->Given; }

bool FollowGiven(TGnlFat& document);  // true: another amount is withheld, and the total is to be calculated with it

// -1 in the second extra cost: the share of the VAT, whatever the VAT will be. Below the limit nothing is withheld.
void WithholdShare(TGnlFat& document);
void KeepWithheldShare(TGnlFat& document);  // in the header, with the share and the limit of its day
void ReadWithheldShare(TGnlFat& document);  // of a stored document; older ones tell it by their amounts
bool WithholdsShare(const QString& externalRefId);
bool WithholdSameShare(const QString& externalRefId, const QString& other);
double WithheldAboveLimit(const TUstBilgiler& source);  // of one that stands below it
// At the share of the delivery. The limit is that of the invoice.
void WithholdAsDelivered(TGnlFat& invoice, const TUstBilgiler& waybill);

// What comes back, and what a price changes afterwards, withholds the part of its VAT that its invoice withheld,
// however little it is. Where VAT is withheld by line, the codes of the lines say so.
struct TWithheldShare {
    double part = 0, whole = 0;
    QChar code{};  // special code 2, which e-invoices need
};
TWithheldShare WithheldShareOf(const TGnlFat& invoice);
// What only some of the sources withheld follows their lines, where these tell the whole amount.
void WithholdAsSources(TGnlFat& made, bool conditions = false);
void WithholdAsBilled(TGnlFat& document, TGnlKalem& line, const TWithheldShare& share);

void TakeVatOfPaper(TGnlFat& document, double vat);
void KeepStatedVat(TGnlFat& document);  // of a text: its VAT stands where all else is calculated as it says
// By rate, as the lines yield it.
double VatOfRates(const TGnlFat& document);
// Others round line by line, so a kurus a line, or a cent of the document's currency, is rounding. More is a slip.
bool IsMoreThanRounding(const TGnlFat& document, long double difference);
