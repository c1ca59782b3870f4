// Special consumption tax (ÖTV) of goods. A price that holds VAT holds this tax, too, and its VAT; any other price
// holds neither.
#pragma once
#include "module/core/settings/declared_params.h"
class TGnlFat;
struct TGnlKalem;

extern const TSpecialParam SpecialTaxWithoutWeight;

bool BearsSpecialTax(const TGnlFat& document, const TGnlKalem& line);  // it falls due there
bool WaivesSpecialTax(const TGnlFat& document);                        // by its special code 2
bool HasTaxInCost(const TGnlFat& document);  // purchases may take it into the cost of the goods; their returns follow
long double TaxedUnits(const TGnlKalem& line);                  // in a piece, where the tax is an amount
void KeepSpecialTax(TGnlKalem& line, const TGnlKalem& source);  // as the goods bear it there, whatever their card says
// Where bands of prices tell the rate: that of its price in this document stands from now on, whatever the price
// becomes.
void KeepBand(const TGnlFat& document, TGnlKalem& line);
void BearTaxShare(TGnlKalem& line, long double share);  // of whatever price it gets; 0: it bears none
// What the goods would bear there at that price, as the document says prices; 0 where the tax is an amount.
long double TaxShareAt(const TGnlFat& document, TGnlKalem line, long double price);

// What a piece bears in a document whose totals have not seen it yet, in lira; 0 where no price ever holds the tax.
// "price" is without VAT and discounts, and holds the tax or not.
long double SpecialTaxOfPiece(const TGnlFat& document, const TGnlKalem& line, long double price, bool holdsTax);

// Net prices of purchases may hold the tax: what such a price leaves for the goods.
double WithoutTaxInCost(const TGnlFat& document, const TGnlKalem& line, double net);

struct TRise {
    long double price, tax;  // what of the special tax comes on top
};
// A piece of a stored line, had it another price, as the document says prices: its discounts hold for the difference,
// too. "isNet": that price is without VAT, and nothing comes off it any more; so is the rise.
TRise RiseOfPiece(const TGnlFat& document, const TGnlKalem& line, long double price, bool isNet = false);
