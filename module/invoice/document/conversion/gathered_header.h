// The header of a document that a bulk run gathers from several sources.
#pragma once
#include "module/invoice/document/kinds.h"
class TGnlFat;

// Parties and terms. Each source overwrites what the one before it gave.
void TakeSourceHeader(TGnlFat& made, const TGnlFat& source);

// A waybill of the wholesale market says only that it is one; its invoice sells the goods. For single documents, too.
THalFatTip MarketTypeFor(TAltFat kind, THalFatTip ofSource);
