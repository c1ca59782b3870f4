// The quantity of the line in the editor, in whichever field somebody types it, and what follows from it: the terms of
// the line, and what it takes from orders and from the stock.
#pragma once
#include "module/invoice/form/editor/editor_fields.h"

class TQuantityFields : public TEditorFields {
public:
    explicit TQuantityFields(TGnlFatFrm& entry);
    void Bind();                    // to the column that the header asks for
    void Leave(TComponent* field);  // another one than that of the quantity: what goes by it is asked again
private:
    void Enter(TComponent*);
    void EnterSecond(TComponent* field);  // the second quantity, or the parcels
    void Change(TComponent*);
    void LeaveSecond(TComponent*);
    void LeaveParcels();
    bool HasNothing() const;
    bool IsMissing() const;
    bool GoesToFreeGoods() const;
    void TakeDimensions();
    void TakeExtraText();
    void NoteTyped(bool changed);
    void TakeTerms(bool left);
    void TakeGoods(bool changed);
    bool AskCostGroup();  // false: the user left it

    // units.cpp
    void TakePieces();
    void TakeNet();
};
