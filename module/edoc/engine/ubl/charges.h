// Discounts and costs of a document: those that its header lists, and the costs spread over its lines.
#pragma once
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/edoc/engine/ubl/shape.h"

std::vector<TAllowanceCharge> BuildDocumentAllowanceCharges(const TGnlFat& document, const TDesignValues& design);
long double DiscountTotal(const TUstBilgiler& header);
long double ExtraCostTotal(const TGnlFat& document);   // without what is withheld, and without the accommodation tax
long double TaxedExtraCosts(const TGnlFat& document);  // those that bear VAT, or would at home

// Sub-cost lines and the extra costs 1 and 2, or freight and insurance of an export's dossier, as charges of the lines
// that are shown, by weight; goods without one weigh 1 a unit. The first charge takes what rounding leaves.
class TLineExtraCosts {
public:
    TLineExtraCosts(const TGnlFat& document, const TEDocConversion& conversion, std::span<const TKalemSiraInfo> shown);
    std::vector<TAllowanceCharge> OfLine(int lineIndex) const { return charges.value(lineIndex); }
private:
    QHash<int, std::vector<TAllowanceCharge>> charges;
};
