// The six discounts of the line in the editor, and its payment term, which may earn one.
#pragma once
#include "module/invoice/form/editor/editor_fields.h"

class TDiscountFields : public TEditorFields {
public:
    explicit TDiscountFields(TGnlFatFrm& entry);
    TTextControl* Field(int n) const;  // null: the layout has none
    void ShowFirst();
    void FollowRate(double rate);  // of the line: an amount in its currency is worth something else
    void TakeFirst();              // as its field shows it
    void FollowTerm();             // the condition has a rate for each number of days
    void FollowLegalPrice();
    void LeaveKind(TTextControl* field, int n);  // -1 to -3: of the document
private:
    TTextControl* KindField(int n) const;
    int NumberOf(const TComponent* field) const;  // of a discount or its kind
    bool IsForeign() const;
    double First() const;
    double RateFromAmount(int n);
    void RateExit(TComponent* field);
    void RateKeyPress(TComponent* field, char16_t& key);  // "/" turns the amount typed into a rate
    void KindExit(TComponent* field);
    void IskDovTipExit(TComponent*);
    void TutarmiClick(TComponent*);
    void TutarmiExit(TComponent*);
    void OdegunExit(TComponent*);
    void vadetarExit(TComponent*);
};
