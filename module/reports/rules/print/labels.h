// Labels of a document's lines. Their designs see the list "Etiketler".
#pragma once
#include "module/ui/designs/design_data.h"
class TGnlFat;

enum class TLabelOf : unsigned char {
    Line,     // the barcode of its size and unit, or else its code
    Serials,  // one for each of its serial numbers
    Depot     // with the warehouse and its first serial number
};
TDesignData LabelData(const TGnlFat& document, int line, TLabelOf kind);  // raises when there is none
bool PrintLineLabels(const TGnlFat& document, int line, TLabelOf kind);   // line -1: all. False: nothing was printed
