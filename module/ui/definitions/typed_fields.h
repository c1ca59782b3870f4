// Asks before a form closes over fields that were typed and not saved, or a dialog over what was not confirmed. For
// forms whose fields belong to no record; the others have TTypedRecord.
#pragma once
#include "platform/base/component.h"
class TBasisKorForm;

class TTypedFields : public TComponent {
public:
    explicit TTypedFields(TBasisKorForm& form);
    void Begin();  // what they show now is stored
    bool Typed() const { return Shown() != begun; }
private:
    void Ready(TComponent*) { Begin(); }
    void Ask(TComponent*, bool& allowed);
    QStringList Shown() const;
    TBasisKorForm& form;
    QStringList begun;
};
