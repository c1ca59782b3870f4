#include "module/core/messages/catalogue.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/entry_form.h"
#include "platform/ui/chosen_field.h"

// The field keeps the focus, and the status line says why until the focus moves on.
void TGnlFatFrm::RefuseField(TWinControl* field, int why)
{
    refused = field;
    FocusAndSelect(field, true);
    UstSB->SetSimpleText(GetModuleMessageText(why, 1));
    UstSB->SetSimplePanel(true);
    UstSB->SetFontColor(clMaroon);
    OnChangedFocus = Method(this, &TGnlFatFrm::ForgetRefusal);
}

// Whoever clicks into another field of the line types there what belongs there. The line asks again as it is confirmed.
bool TGnlFatFrm::AskForMissing(TWinControl* field, int why)
{
    const TWinControl* const next = ChosenOr(field);
    if (next != field && next->IsField() && _KalemGrp->Contains(next))
        return false;
    RefuseField(field, why);
    return true;
}

// A barcode that came while the cursor stood in a number of the line: no amount has its 12 or 13 digits. Larger numbers
// are refused with the line.
bool TGnlFatFrm::RefuseScan(TDBNumber* field)
{
    const double number = field && field->Field() ? AsShown(*field->Field()).AsFloat() : 0;
    if (number < 1e11 || number >= 1e13)
        return false;
    field->Field()->Set(0);
    RefuseField(field, 22308);
    return true;
}

void TGnlFatFrm::ForgetRefusal(TComponent*, TWinControl*, TWinControl* now)
{
    if (!refused || now == refused.get())
        return;
    refused = nullptr;
    UstSB->SetSimplePanel(false);
    UstSB->SetFontColor(clDefault);
}

bool TGnlFatFrm::Refuse(TWinControl* field, int message)
{
    RefuseField(field, message);
    return false;
}

bool TGnlFatFrm::ControlOrderCheck(const TWinControl* left) const
{
    return left && ActiveControl() && TabPosition(ActiveControl()) > TabPosition(left);
}

void TGnlFatFrm::OpenPicker(TWinControl* field, bool on)
{
    if (!field)
        return;
    for (TControl* part : field->Parent()->Controls())
        if (auto* picker = dynamic_cast<TRehberBtn*>(part); picker && picker->LUCustomEdit == field)
            picker->SetEnabled(on);
}
