/*
 * Shows a small modal window that starts with today's date and returns the entered day as
 * formatted text, replacing an entry that cannot be parsed.
 */
#include "module/invoice/dialogs/lines/expiry_dialog.h"
#include "module/core/format/dates.h"
#include "module/ui/framework/modal.h"

TfrmMiyad::TfrmMiyad() : TKorForm(nullptr, "frmMiyad", {.width = 260, .height = 70, .border = bsDialog})
{
    SetCaption("Miyad");
    edtMiyad->SetEditMask(GetDateEditMask());
    edtMiyad->SetDate(Today());
}

QString AskMiyadDate()
{
    const auto dialog = NewDialog<TfrmMiyad>();
    dialog->ShowModal();
    return DateText(ParseDate(dialog->edtMiyad->Text()).value_or(Today()));
}
