// The price of the line in the editor, in lira, and the fields that go with it: its kind, the amount that it makes, and
// at what returned goods enter the stock.
#pragma once
#include "module/invoice/form/editor/editor_fields.h"

class TPriceFields : public TEditorFields {
public:
    explicit TPriceFields(TGnlFatFrm& entry);
    void FiyatExit(TComponent* field);
    void ShowAmount();
    void OfferKind();  // that its list has
    void TakeOfKind();
    void FillUnitList();  // in which unit it is meant
    void CheckAgainstLastPurchase(TXQuery*, const QString& stock, const QString& variant);
private:
    void FiyatEnter(TComponent* field);
    void FiyatTipiExit(TComponent*);
    bool OfferOfKind(int kind);
    void TutarExit(TComponent*);
    void IadeMlytExit(TComponent*);
};
