// Special consumption tax (ÖTV) of goods. A price that holds VAT holds this tax, too, and its VAT; any other price
// holds neither.
#pragma once
#include "module/core/settings/declared_params.h"
class TGnlFat;
struct TGnlKalem;

extern const TSpecialParam SpecialTaxWithoutWeight;

bool BearsSpecialTax(const TGnlFat& document, const TGnlKalem& line);  // it falls due there
bool WaivesSpecialTax(const TGnlFat& document);                        // by its special code 2
long double TaxedUnits(const TGnlKalem& line);                         // in a piece, where the tax is an amount
void KeepSpecialTax(TGnlKalem& line, const TGnlKalem& source);  // as the goods bear it there, whatever their card says
// Where bands of prices tell the rate: that of its price in this document stands from now on, whatever the price
// becomes.
void KeepBand(const TGnlFat& document, TGnlKalem& line);

// What a piece bears in a document whose totals have not seen it yet, in lira; 0 where no price ever holds the tax.
// "price" is without VAT and discounts, and holds the tax or not.
long double SpecialTaxOfPiece(const TGnlFat& document, const TGnlKalem& line, long double price, bool holdsTax);
