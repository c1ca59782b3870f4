// What somebody said of the totals (TGivenTotals): that a share of the VAT is withheld, and the VAT that a supplier's
// paper shows. Each calculation follows it.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/lines/line_record.h"

inline TGivenTotals& GivenOf(const TGnlFat& document) { return document.Withholding.TevkifatQ.Given; }

void FollowVatOfPaper(TGnlFat& document);
bool FollowWithheldShare(
    TGnlFat& document);  // true: another amount is withheld, and the total is to be calculated with it

// -1 in the second extra cost: the share of the VAT, whatever the VAT will be. Below the limit nothing is withheld.
void WithholdShare(TGnlFat& document);
void KeepWithheldShare(TGnlFat& document);  // in the header, with the share and the limit of its day
void ReadWithheldShare(TGnlFat& document);  // of a stored document; older ones tell it by their amounts
bool WithholdsShare(const QString& externalRefId);

// What comes back, and what a price changes afterwards, withholds the part of its VAT that its invoice withheld,
// however little it is. Where VAT is withheld by line, the codes of the lines say so.
TWithheldShare WithheldShareOf(const TGnlFat& invoice);
TWithheldShare WithheldShareOf(const TGnlFat& invoice, const TGnlKalemDetay& line);
void WithholdAsBilled(TGnlFat& document, TGnlKalem& line, const TGnlFat& invoice, const TGnlKalemDetay& billed);

// What is made of other documents withholds as each of them says, below their limits, too: its own is what counts. The
// lines bring their shares along. Goods that were delivered keep theirs, others are withheld by the terms of the day.
void TellWithheldShare(TGnlFat& document);              // by the lines that were read; a typed amount is no share
bool WithholdAsSources(TGnlFat& made, bool delivered);  // it has its totals; true: they are to be calculated again
// The lines of an e-invoice have the shares that its sender names. If they come to the amount that he withholds, it
// follows them from now on; else it stays an amount. True: the totals are to be calculated again.
bool WithholdAsSent(TGnlFat& document, double tolerance);
void WithholdAmount(TGnlFat& document, double amount);  // as if somebody had typed it
// One line that somebody types; "source" holds the line that it is of.
void WithholdAsSource(TGnlFat& document, TGnlKalem& line, TGnlFat& source, bool delivered);
// What is typed beside them is withheld by the terms of the day if they all are. Each calculation works it out anew:
// who goes on in a stored document forgets it first.
void WithholdTypedLines(const TGnlFat& document);
void ForgetSharesOfTyped(TGnlFat& document);
// Where they take the place of all that the document was made of, it has a share of its own, as they had.
void KeepShareWithoutSources(const TGnlFat& document);
// Another day counts for what wasn't delivered before, another code for all that is withheld.
void RenewSharesOfLines(TGnlFat& document);

void TakeVatOfPaper(TGnlFat& document, double vat);
void ReadVatOfPaper(
    TGnlFat& document);  // of a stored document, finished or not: each calculation keeps it in the header
void KeepStatedVat(TGnlFat& document);  // of a text: its VAT stands where all else is calculated as it says
void AddToRates(TGnlFat& document, long double difference);  // the one with the most VAT takes it: they still add up
double RoundingOfLine(const TGnlFat& document);  // at most: the last digit, and a hundredth where that is finer
// Others round line by line, so a kurus a line, or a cent of the document's currency, is rounding. More is a slip.
bool IsMoreThanRounding(const TGnlFat& document, long double difference);
