/*
 * Shows the text of a movement in a small modal window and returns what stands in it, without
 * looking at how the window was closed.
 */
#include "module/banking/dialogs/cheques/movement_note.h"
#include "module/ui/framework/modal.h"

THarAcikForm::THarAcikForm(TComponent* owner, const QString& note)
    : TKorForm(owner, "HarAcikForm", {.tag = 35203, .border = bsDialog, .catalogue = 1})
{
    Position = poScreenCenter;
    BorderIcons = {};
    HAcik->SetText(note);
}

QString HareketAciklamasiGir(const QString& Aciklama)
{
    const auto form = NewDialog<THarAcikForm>(nullptr, Aciklama);
    form->ShowModal();
    return form->HAcik->Text();
}
