// Each line bears its share of the extra costs in its document's header (MasrafPayi), and takes it along wherever its
// goods go. All lines together bear what the header says; of a waybill also those that invoices hold.
#pragma once
#include "module/invoice/document/header_record.h"
class TGnlFat;
struct PARAM;
struct TGnlKalem;

bool HasCosts(const TUstBilgiler& header);
QString CostName(const PARAM& prm, int cost);
// Inside the transaction that has written header and lines: the lines share what the header says.
void ShareCosts(TAltFat kind, int branch, const QString& number, const QString& customer);
// The other way round: the header gets what the lines bear that the document has.
void TakeCostsOfLines(const TGnlFat& document, TUstBilgiler& header);
// Two parts of a line, or two lines, become one: its pieces, levies and costs.
void JoinLines(TGnlKalem& line, const TGnlKalem& part, bool withSecondQuantity);
