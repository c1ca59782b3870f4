// The currency of the line in the editor, its price there, and the rate between that and lira. Of the three the one
// that was typed last stays, and the header says which of the others gives way.
//
// What it remembers stands in form/visits.h, where each thing is forgotten with what it belongs to:
//     the stock      RateOfDay: read once
//     the line       fTempDovTip: its currency before the field was entered
//                    RateOf, PriceOfRate: whose rate the field shows, and the price that came with it
//                    LiraOfForeign: its lira, where they were worked out of the currency that it left
//     the document   YDovtip, LastRate: what the next line is offered
#pragma once
#include "module/invoice/form/editor/editor_fields.h"
struct TListPrice;

class TCurrencyFields : public TEditorFields {
public:
    explicit TCurrencyFields(TGnlFatFrm& entry);
    bool IsOfLines() const;                // lines of this document may name one
    void Follow();                         // another one stands in the row
    bool StaysInLira(bool foreign) const;  // the line, whose goods may be priced in a foreign one
    void OpenFields();                     // for the goods that the line has got
    void DovFiyatExit(TComponent* field);

    QDateTime RateDay() const;
    double RateOn(const QDateTime& day, int currency);
    double RateOfLine();  // read once for the goods that are typed
    double RateToOffer() { return IsOfLine(form.LastRate) ? form.LastRate.rate : RateOfLine(); }  // of the line before
    void TakeRate(double rate);                                                                   // with both prices
    int OfExport() const;  // all its lines have one currency; 0: there is no other line yet, or they are in lira
    bool RenewRate();      // false: it is the same
    void ShowRate(const QString&);

    double InLira(const TListPrice&);
    void TakePriceInLira(bool typed);            // the foreign one or the rate gives way
    void TakeSaidPrice(const TListPrice& said);  // at the rate in its field
    void ShowBasis(const TListPrice& price);     // in the row: what was said of it, and in which currency
private:
    bool ShowsStoredRate() const;
    bool IsOfLine(const TKnownRate& known) const;  // of its currency, day and customer
    QString RateCustomer() const;
    TListPrice SaidBefore();
    void SettlePrices(bool typed);
    double ShownRate() const;
    void GiveRate(double rate);
    void FollowRate();
    void TakePriceAtRate();
    void TakeRenewedRate();
    bool MayStand(int currency);
    void TakeForeign(int currency);
    void TakeAnother(int currency);
    TListPrice KeptPrice(const TListPrice& said, bool isListed);
    void LeaveInLira();
    void ReturnToLira();
    void OfferInLira(const TListPrice& foreign);
    void NoteLeftPrice(const TListPrice& foreign, bool saidInLira);
    void DovTipEnter(TComponent*);
    void DovTipExit(TComponent*);
    void DovKurEnter(TComponent*);
    void DovFiyatEnter(TComponent* field);
    void dovOTVFiyatExit(TComponent*);
    void DovBTarExit(TComponent*);
};
