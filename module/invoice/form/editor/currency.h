// The currency of the line in the editor, its price there, and the rate between that and lira. Of the three the one
// that was typed last stays, and the header says which of the others gives way.
//
// In the row:
//     STHAR_BF       the price in lira
//     STHAR_DOVTIP   the currency; 0: lira alone
//     STHAR_DOVFIAT  the price in that
//     FIYATESASI     which of them was said; the others follow by the rate (PriceBasis, lines/list_prices.h)
// The rate stands in no column, but in its field (DovKur).
//
// What it remembers stands in form/visits.h, where each thing is forgotten with what it belongs to:
//     the stock      RateOfDay: read once
//     the line       CurrencyBefore: that of the line before its field was entered
//                    CurrencyOfRate, ForeignAsItCame: whose rate the field shows, and the price that came with it
//                    LiraOfForeign: its lira, where they were worked out of the currency that it left
//     the document   YDovtip, LastRate: what the next line is offered
#pragma once
#include "module/invoice/form/editor/editor_fields.h"
struct TListPrice;

class TCurrencyFields : public TEditorFields {
public:
    explicit TCurrencyFields(TGnlFatFrm& entry);
    bool IsOfLines() const;                // lines of this document may name one
    int OfExport() const;                  // all its lines have one; 0: there is no other line yet, or they are in lira
    void Follow();                         // another one stands in the row
    bool StaysInLira(bool foreign) const;  // the line, whose goods may be priced in a foreign one
    void OpenFields();                     // for the goods that the line has got

    // The rate
    QDateTime RateDay() const;
    double RateOn(const QDateTime& day, int currency);
    double RateOfLine();  // read once for the goods that are typed
    double RateToOffer() { return IsOfLine(form.LastRate) ? form.LastRate.rate : RateOfLine(); }  // of the line before
    void TakeRate(double rate);                                                                   // with both prices
    bool RenewRate();  // false: it is the same
    void ShowRate(const QString&);

    // The prices
    double InLira(const TListPrice&);
    void FollowLira(bool typed);                  // the foreign price or the rate gives way
    void PricesFromSaid(const TListPrice& said);  // both, at the rate in its field
    void ShowBasis(const TListPrice& price);      // in the row: what was said of it, and in which currency
    void DovFiyatExit(TComponent*);
private:
    bool ShowsStoredRate() const;
    bool IsOfLine(const TKnownRate& known) const;  // of its currency, day and customer
    QString RateCustomer() const;
    double ShownRate() const;
    void GiveRate(double rate);
    void FollowRate();

    bool MaySettle();
    void SettlePrices(bool foreignTyped);
    void LiraFromForeign();
    void PricesAtRenewedRate();

    bool MayStand(int currency);
    void TakeForeign(int currency);
    void TakeAnother(int currency);
    TListPrice SaidBefore();
    TListPrice KeptPrice(const TListPrice& said, bool isListed);
    void LeaveInLira();
    void ReturnToLira();
    void OfferInLira(const TListPrice& foreign);
    void NoteLeftPrice(const TListPrice& foreign, bool saidInLira);

    void DovTipEnter(TComponent*);
    void DovTipExit(TComponent*);
    void DovKurEnter(TComponent*);
    void DovKurExit(TComponent*);
    void DovFiyatEnter(TComponent*);
    void dovOTVFiyatExit(TComponent*);
    void DovBTarExit(TComponent*);
};
