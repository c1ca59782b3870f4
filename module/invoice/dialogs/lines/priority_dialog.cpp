#include "module/invoice/dialogs/lines/priority_dialog.h"

Tisemrinoform::Tisemrinoform() : TKorForm(nullptr, "isemrinoform", {.width = 300, .height = 70, .border = bsDialog})
{
    SetCaption("Alternatif Öncelik Girişi");
    Oncelik->SetText("0");
    Oncelik->SelectAll();
}

void Tisemrinoform::golge_textEnter(TComponent*)
{
    bool whole = false;
    Oncelik->Text().toInt(&whole);
    if (whole)
        ModalResult = mrOk;
    else
        Oncelik->SetFocus();
}

int AskAlternativePriority()
{
    auto* dialog = TForm::New<Tisemrinoform>();
    dialog->ShowModal();
    const int priority = dialog->Oncelik->Text().toInt();
    dialog->Free();
    return priority;
}
