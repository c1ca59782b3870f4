/*
 * Lets the user pick an export type and, if the caller demands it, holds back OK until a reference
 * is typed.
 */
#include "module/invoice/dialogs/export/export_type_dialog.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"

TIhrTipSecimi::TIhrTipSecimi(TComponent* owner, bool referenceNeeded)
    : TKorForm(owner, "IhrTipSecimi", {.tag = 3693, .width = 420, .height = 150, .catalogue = 1}),
      fPrmExportRef(referenceNeeded)
{
    IhtTipi->SetStyle(csDropDownList);
    IhtTipi->Items.AddStrings(ExportTypeTexts());
    IhtTipi->SetItemIndex(0);
    OKBtn->Default = true;
    MakeCancelButton(*IptalBtn);
}

// Without it the user can go back or cancel, but not on.
void TIhrTipSecimi::edtExportRefNoExit(TComponent*)
{
    // During the exit ActiveControl is already the next control, so only the step to OK is
    // stopped.
    if (LacksReference() && ActiveControl() == OKBtn)
        FocusLater(edtExportRefNo);
}

void TIhrTipSecimi::OKBtnClick(TComponent*)
{
    // Tested again, because OK is the default button and Enter presses it without leaving the
    // reference field.
    if (LacksReference()) {
        ShowMessageDialog(Msg(9236, "The export reference is missing."), mkNotice);
        return FocusLater(edtExportRefNo);
    }
    ModalResult = mrOk;
}
