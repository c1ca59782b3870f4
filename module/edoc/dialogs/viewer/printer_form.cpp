/*
 * Fills the print dialog and, on OK alone, copies the controls into the public fields that the
 * caller reads after closing.
 */
#include "module/edoc/dialogs/viewer/printer_form.h"
#include "module/core/messages/catalogue.h"

TPrinterAyarForm::TPrinterAyarForm(TComponent* owner, TCopies copies)
    : TKorForm(owner, "PrinterAyarForm", {.tag = 31466, .border = bsDialog, .catalogue = 1})
{
    // The order must follow TChoice, because the item index is cast to it: 0 is ChoosePrinter, 1
    // is SetUpPage.
    rgSecim->Items.Add(Msg(4633, "Choose the printer"));
    rgSecim->Items.Add(Msg(4634, "Set up the page"));
    rgSecim->ShowItemIndex(ChoosePrinter);
    edtNusha->TypeOfField = taInteger;
    edtNusha->SetText("1");
    grpNusha->SetVisible(copies == WithCopies);
    btnTamam->Default = true;
    btnIptal->ModalResult = mrCancel;
    btnVazgec->ModalResult = mrAbort;
    btnVazgec->Cancel = true;  // Esc prints nothing
}

void TPrinterAyarForm::rgSecimClick(TComponent*) { grpNusha->SetEnabled(rgSecim->ItemIndex() == ChoosePrinter); }

void TPrinterAyarForm::btnTamamClick(TComponent*)
{
    PrinterDeger = TChoice(rgSecim->ItemIndex());
    // Zero and negative numbers count as one copy.
    NushaSayisi = std::max(edtNusha->AsInteger(), 1);
    Harmanla = chkHarmanla->Checked();
    ModalResult = mrOk;
}
