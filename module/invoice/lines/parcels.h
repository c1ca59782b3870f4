// The state of an entry form whose editor holds a mixed parcel: its contents go through the same editor.
#pragma once
#include "module/invoice/lines/line_record.h"
#include <vector>
class TGnlFat;
class TXQuery;

struct TKarmaKoliForm {
    bool &FKalemEditeGirme, &FTranBaslatma;  // true while the contents are stored
    TGnlKalem &FGnlKalem, &FEskiKalem;       // the line in the editor, and as it was
    TGnlKalem*& FAktifKalem;                 // the line of the document; null: a new one
    TXQuery& EkrQ;                           // the rows of the lines
};

// New lines that are stored together or not at all; the row of the first is open already. The flag for a parcel is that
// of whoever stores them.
void StoreLinesTogether(TGnlFat& document, const std::vector<TGnlKalem>& lines, TKarmaKoliForm& form);

// The contents of a parcel take prices and discounts anew from its line, in memory; all else of them stays.
void RepriceParcel(TGnlFat& document, const TGnlKalem& line, TAltFat orderKind);
