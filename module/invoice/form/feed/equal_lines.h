// Where goods are scanned, a new line that equals one of the document adds its quantity to that one.
#pragma once
#include "module/invoice/document/document.h"

// The place of the line that takes it; -1: it becomes a line of its own. Under a condition free goods follow the sum.
int EqualLineIndex(TGnlFat& document, const TGnlKalem& typed, bool freeGoodsFollow);
TGnlKalem MergedLine(TGnlKalem line, const TGnlKalem& typed);
