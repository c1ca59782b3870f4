// The taxes of an invoice of the API tables: its rows of taxes, or what follows from its rates. For this folder.
#pragma once
#include "module/edoc/engine/records/api_invoice.h"
#include "module/edoc/engine/ubl/shape.h"

class TApiTaxes {
public:
    TApiTaxes(TEDocConversion& conversion, const TGnlEFatura& source);
    void WriteOfDocument(UblNode invoice);
    void WriteOfLine(UblNode node, const TEFaturaKalem& line);  // the node has its quantity and price

private:
    struct TTaxes {
        std::vector<TUblSubtotal> Owed, Withheld;
    };
    TUblExemption ExemptionOf(const QString& reason, const QString& code) const;
    TUblSubtotal SubtotalOf(const TEfaturaUstTax& row) const;
    bool IsWithholding(const TEfaturaUstTax& row) const;
    TTaxes HeaderRows() const;
    TTaxes HeaderRates() const;
    TTaxes LineRows(const TEFaturaKalem& line) const;
    TTaxes LineRates(const TEFaturaKalem& line, double taxable) const;

    TEDocConversion& conversion;
    const TGnlEFatura& source;
    const TEFaturaUst& header;
    const bool older, fromRows;
    QHash<int, std::vector<const TEfaturaKalemTax*>> rowsOfLines;
};
