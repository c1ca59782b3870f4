#include "module/core/messages/catalogue.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/entry_form.h"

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

void TGnlFatFrm::ForgetRefusal(TComponent*, TWinControl*, TWinControl* now)
{
    if (!refused || now == refused.get())
        return;
    refused = nullptr;
    UstSB->SetSimplePanel(false);
    UstSB->SetFontColor(clDefault);
}
