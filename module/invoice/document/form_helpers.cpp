/*
 * Applies a user's field rights to the controls of entry forms, and gives small aids for focus,
 * status text and checks of input. A right is found by the control's name and beats both the
 * caller's default and the lock tag. The tag holds back defaults alone, so SetControlLockTag has
 * to run before the defaults are applied.
 */
#include "module/invoice/document/form_helpers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/questions.h"

// ---- Fields as the user's rights leave them

static const TFieldRight* RightOf(const TControl* control, const TFieldRights* rights)
{
    // Find gets the name in capitals, whatever case the form uses; without a rights set no control
    // has a right.
    return rights ? rights->Find(control->Name().toUpper()) : nullptr;
}

// A control with a tag keeps its state: a right has fixed it.
static bool SetDefaultState(TWinControl* control, bool on)
{
    if (control->Tag)
        return false;
    control->SetEnabled(on);
    control->TabStop = on;
    return true;
}

void ApplyControlRight(TWinControl* Kontrol, bool Varsayilan, const TFieldRights* Haklar)
{
    if (!Kontrol)
        return;
    // A check box takes the default even when it is tagged, and its TabStop stays as it was.
    if (const TFieldRight* right = RightOf(Kontrol, Haklar))
        Kontrol->SetEnabled(right->Enabled);
    else if (dynamic_cast<TCheckBox*>(Kontrol))
        Kontrol->SetEnabled(Varsayilan);
    else
        SetDefaultState(Kontrol, Varsayilan);
}

// The right of a field holds for the field; its picker follows the field's own state.
void ApplyPickerRight(TRehberBtn* Dugme, bool Varsayilan, const TFieldRights* Haklar)
{
    TWinControl* field = Dugme ? Dugme->LUCustomEdit.get() : nullptr;
    if (!Dugme)
        return;
    // A right of the picker itself leaves the field alone. With neither right, a tagged field
    // keeps its state and so does its button, because SetDefaultState returns false.
    if (const TFieldRight* right = RightOf(Dugme, Haklar))
        Dugme->SetEnabled(right->Enabled);
    else if (const TFieldRight* ofField = field ? RightOf(field, Haklar) : nullptr)
        field->SetEnabled(ofField->Enabled);
    else if (!field || SetDefaultState(field, Varsayilan))
        Dugme->SetEnabled(Varsayilan);
}

void SetControlVisibleRight(TWinControl* Kontrol, bool Varsayilan, const TFieldRights* Haklar)
{
    if (!Kontrol)
        return;
    const TFieldRight* right = RightOf(Kontrol, Haklar);
    // Where a rights set exists but does not name the control, the visibility stays as it is.
    if (right || !Haklar)
        Kontrol->SetVisible(right ? right->Visible : Varsayilan);
}

bool RecordTreeHasCode(TWinControl* Kontrol, const TFieldRights* Haklar) { return Kontrol && RightOf(Kontrol, Haklar); }
void SetControlLockTag(TWinControl* Kontrol, bool Kilit) { Kontrol->Tag = Kilit; }

// ---- Focus and messages

void FocusAndSelect(TWinControl* Kontrol, bool Sec)
{
    if (!Kontrol || !Kontrol->CanFocus())
        return;
    Kontrol->SetFocus();
    if (auto* edit = dynamic_cast<TCustomEdit*>(Kontrol); edit && Sec)
        edit->SelectAll();
}

void SetStatusText(TStatusBar* Hedef, const QString& Metin)
{
    if (Hedef)
        Hedef->SetSimpleText(Metin);
}

void WarnCodeMismatch(const TGnlFatNo& a, const TGnlFatNo& b)
{
    if (a != b)
        ShowMessageDialog(
            a + ' ' + Msg(1563, "was used in the meantime. The document") + ' ' + b + ' ' + Msg(1564, "."), mkError);
}

bool IsValidIntegerText(const QString& Metin)
{
    bool whole = true;
    // Empty text passes. 12.5 fails, and so does 9223372036854775808, one above the 64-bit limit.
    if (!Metin.isEmpty())
        Metin.toLongLong(&whole);
    if (!whole)
        ShowMessageDialog(Msg(5717, "Only whole numbers can be entered here."), mkWarning);
    return whole;
}
