// The state of an entry form whose editor holds a mixed parcel: its contents go through the same editor.
#pragma once
#include "module/invoice/lines/line_record.h"
class TXQuery;

struct TKarmaKoliForm {
    bool &FKalemEditeGirme, &FTranBaslatma;             // true while the contents are stored
    TGnlKalem &FGnlKalem, &FEskiKalem;                  // the line in the editor, and as it was
    TGnlKalem*& FAktifKalem;                            // the line of the document; null: a new one
    TXQuery& EkrQ;                                      // the rows of the lines
};
