// The price of the line in the editor, in its currency and in lira: the one times the rate (rate.h) is the other. Who
// types one of the three changes another. 10 dollars at a rate of 30 are 300 lira. Then
//
//     typed               what gives way
//     12 dollars          the lira: 360
//     the rate 33         the lira: 330. Where there are lira alone, the foreign price does: 9.09 dollars
//     330 lira            what the header's field Sabitle names, whose caption says "keep": the foreign price (11
//                         dollars), the rate (33), or these lira (300 again, once foreign price or rate are left)
//     another currency    currency_change.cpp says what the line costs in that
//
// In the row:
//     STHAR_BF       the price in lira
//     STHAR_DOVTIP   the currency; 0: lira alone
//     STHAR_DOVFIAT  the price in that
//     FIYATESASI     which of them was said; the others follow by the rate (PriceBasis, lines/list_prices.h)
#pragma once
#include "module/invoice/form/editor/editor_fields.h"
struct TListPrice;

class TCurrencyFields : public TEditorFields {
public:
    explicit TCurrencyFields(TGnlFatFrm& entry);

    // Which currency lines may have
    bool LinesMayHaveOne() const;
    int OfOtherExportLines() const;  // all of an export have one; 0: there is no other line yet, or they are in lira
    bool StaysInLira(bool goodsAreForeign) const;  // the line, because its field is closed
    void OpenFields();                             // for the goods that the line has got

    // The prices
    double ToLira(const TListPrice& price) const;
    void EnsureRateAndLira();  // of a line that has got a currency, whichever way
    // "typed": the user has just typed the lira. Else he only passed them, or the program has set them.
    void SettleAfterLira(bool typed);
    void PricesFromSaid(const TListPrice& said);  // both, at the rate in its field
    void ShowBasis(const TListPrice& price);      // in the row: what was said of it, and in which currency
    void DovFiyatExit(TComponent*);
private:
    bool PrepareToSettle();
    void SettlePrices(bool foreignTyped);
    void LiraFromForeign();

    void DovFiyatEnter(TComponent*);
    void DovKurEnter(TComponent*);
    void DovKurExit(TComponent*);
    void dovOTVFiyatExit(TComponent*);
};
