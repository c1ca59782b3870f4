#include "module/invoice/form/windows/export_type_dialog.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/header_access.h"

QStringList ExportTypeTexts()
{
    QStringList terms;
    for (const int term : {1884, 1885, 1886, 1887, 1888, 2028, 2029, 2333, 3582, 3583, 2379, 3584, 3585, 3586, 3587,
             3588, 3589, 3590, 3649, 5275})
        terms.append(FormText(term));
    return terms;
}

TIhrTipSecimi::TIhrTipSecimi(TComponent* owner, bool referenceNeeded)
    : TKorForm(owner, "IhrTipSecimi", {.width = 420, .height = 150}), fPrmExportRef(referenceNeeded)
{
    SetCaption(Msg(3693, "Choice of the import / export type"));
    IhtTipi->SetStyle(csDropDownList);
    for (const QString& term : ExportTypeTexts())
        IhtTipi->Items.Add(term);
    IhtTipi->SetItemIndex(0);
    OKBtn->Default = true;
    IptalBtn->Cancel = true;
    IptalBtn->ModalResult = mrCancel;
}

void TIhrTipSecimi::OKBtnClick(TComponent*)
{
    if (fPrmExportRef && TextOf(edtExportRefNo).isEmpty()) {
        ShowMessageDialog(FormText(9236), mkNotice);
        return FocusAndSelect(edtExportRefNo, true);
    }
    ModalResult = mrOk;
}
