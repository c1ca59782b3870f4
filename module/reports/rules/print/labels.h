// Labels of a document's lines. Their designs see the list "Etiketler".
#pragma once
class TGnlFat;

enum class TLabelOf : unsigned char {
    Line,     // its code as a barcode
    Serials,  // one for each of its serial numbers
    Depot     // with the warehouse and its first serial number
};
bool PrintLineLabels(const TGnlFat& document, int line, TLabelOf kind);  // line -1: all. False: nothing was printed
