// By which terms a document withholds VAT: as it was agreed on its day, whatever codes, settings and limits say since.
// Another day or another code asks them again. A supplier's e-invoice has said it, whatever day it is booked on.
// Private to the files withh*.cpp.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_record.h"
#include <QJsonObject>

// Where the header keeps them (HeaderJson).
inline constexpr char kShareOfDocument[] = "WithheldShare",  // with the limit, the day and the code that they hold for
    kSharesOfLines[] = "WithheldAsBilled",                   // the same, where each line has its own
    kBelowLimit[] = "WithheldBelowLimit",                    // however little it is
    kAsSent[] = "WithheldAsSent",                            // by the e-invoice of the supplier
    kOfWhole[] = "WithheldOfWhole";                          // all that the document was made of has one

bool IsWithholdingCost(const PARAM& prm);  // the second extra cost holds what is withheld
bool CorrectsInvoice(const TUstBilgiler& header);
bool IsWithholdingCode(const TGnlFat& document, const QString& code);
QString DayAndCode(const TUstBilgiler& header);
QJsonObject KeptTerms(const TGnlFat& document);  // none: for another day or code
QJsonObject TermsOfDay(const TGnlFat& document, const TWithheldShare& share);
TWithheldShare ShareOfDay(const TGnlFat& document);
TWithheldShare AgreedShare(const TGnlFat& document);  // else that of the day
double WithheldByShare(const TGnlFat& document);      // of the goods
