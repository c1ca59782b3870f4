// Where goods are scanned, a new line that equals one of the document adds its quantity to that one.
#pragma once
#include "module/invoice/document/document.h"
#include <functional>

// The place of the line that takes it; -1: it becomes a line of its own. What a condition gives follows the sum: lines
// are compared by their terms for one piece.
int EqualLineIndex(
    TGnlFat& document, const TGnlKalem& typed, const std::function<void(TGnlKalem& line)>& takeTermsOfOne);
TGnlKalem MergedLine(TGnlKalem line, const TGnlKalem& typed);
