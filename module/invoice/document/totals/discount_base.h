// The amount that a general discount is a part of, as the last calculation left it.
#pragma once
class TGnlFat;

// What the ones before it leave of the goods, in lira or in the currency of the document.
long double BaseOfGeneralDiscount(const TGnlFat& document, int number, bool foreign = false);
