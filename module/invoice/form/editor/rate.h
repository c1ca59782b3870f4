// The rate of the line in the editor: what one unit of its currency costs in lira. It stands in no column, but in its
// field (DovKur).
//
//     there is none of its currency        it gets that of the line before, else that of its day (ProposeIfMissing)
//     currency or price are typed again    it becomes that of its day as it is by now (Renew)
//     typed, or agreed elsewhere           it stays with its currency
//
// What it remembers stands in form/visits.h, where each thing is forgotten with what it belongs to:
//     the stock      RateOfDay: read once
//     the line       CurrencyOfRate: whose rate the field shows
//                    ForeignAsItCame: the foreign price that came with it. 1,000 lira at 34 are 29.41 dollars: as
//                    long as nobody changes these, the lira stay 1,000
//     the document   LastRate: what the next line is offered
#pragma once
#include "module/invoice/form/editor/editor_fields.h"

class TLineRate : public TEditorFields {
public:
    explicit TLineRate(TGnlFatFrm& entry);

    // Of a day
    QDateTime Day() const;  // whose rates the line goes by
    double On(const QDateTime& day, int currency) const;
    double Of(int currency) const { return On(Day(), currency); }
    double OfLine();  // of its day; read once for the goods that are typed
    double Proposed() { return IsOfLine(form.LastRate) ? form.LastRate.rate : OfLine(); }

    // In its field
    double Shown() const;
    void Clear();
    void SetWithPrices(double rate);  // both prices stand in the row, and stay
    bool ProposeIfMissing();          // false: there was one
    bool Renew();                     // false: it is the same
    void Change(double rate);
    void NoteForNextLine();
    void ConvertDiscountAndSpecialTax();  // where they were said in the currency of the line
private:
    QString Customer() const;
    bool IsOfLine(const TKnownRate& known) const;  // of its currency, day and customer
    bool IsAsStored() const;
    void DovBTarExit(TComponent*);
};
