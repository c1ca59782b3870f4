/*
 * Asks for a whole number in a small modal window, with 0 proposed, and returns it.
 */
#include "module/invoice/dialogs/lines/priority_dialog.h"
#include "module/core/format/numbers.h"

Tisemrinoform::Tisemrinoform() : TKorForm(nullptr, "isemrinoform", {.width = 300, .height = 70, .border = bsDialog})
{
    SetCaption("Alternatif Öncelik Girişi");
    Oncelik->TypeOfField = taInteger;
    Oncelik->SetAlignment(taRightJustify);
    Oncelik->SetText("0");
    Oncelik->SelectAll();
}

void Tisemrinoform::golge_textEnter(TComponent*)
{
    // Focus arriving here means the entry is finished; text that is no whole number sends it back.
    bool whole = false;
    Oncelik->Text().toInt(&whole);
    if (whole)
        ModalResult = mrOk;
    else
        Oncelik->SetFocus();
}

int AskAlternativePriority()
{
    // The deleter frees the form even when LocalStrToInt raises.
    const std::unique_ptr<Tisemrinoform, void (*)(Tisemrinoform*)> dialog(
        TForm::New<Tisemrinoform>(), [](Tisemrinoform* form) { form->Free(); });
    dialog->ShowModal();
    return LocalStrToInt(dialog->Oncelik->Text());
}
