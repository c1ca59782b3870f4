// What the programs share that open, close or approve documents.
#pragma once
#include <functional>

class TRadioGroup;

void OfferOpenAndClose(TRadioGroup& choice, bool closeFirst);  // item 0 opens, item 1 closes

// Runs the work, which is all or nothing, if the user may change records in the current program. He reads that it is
// done, or why not.
bool RunStateChange(const std::function<void()>& work);
