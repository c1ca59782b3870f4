/*
 * Writes one check note to a set of e-documents, changes it or takes it away. The constructor
 * loads the present note, and whether there is one decides which buttons are offered. Both buttons
 * end in Write, which stores the note and closes the form with mrOk, the result that ShowCheckForm
 * reports as true.
 */
#include "module/edoc/screens/documents/check_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/modal.h"

bool ShowCheckForm(TComponent* owner, int program, const TCokluSecimler& documents, TCheckedKind kind)
{
    const ProgramScope inForce(1, program);
    // Without documents no form is shown, and the answer is false.
    return !documents.empty() && ShowModalForm<TKontrolEdildi>(owner, documents, kind) == mrOk;
}

TKontrolEdildi::TKontrolEdildi(TComponent* owner, const TCokluSecimler& documents, TCheckedKind kind)
    : TKorForm(owner, "KontrolEdildi", {.width = 460, .border = bsDialog, .catalogue = 1}), documents(documents),
      kind(kind)
{
    Position = poScreenCenter;
    const QString note = CheckNoteOf(documents, kind);
    txtAciklama->SetText(note);
    btnReject->SetVisible(!note.isEmpty());
    btnApprove->Default = true;
    MakeCancelButton(*btnIptal);
    const QString title = Msg(3747, "Checked");
    SetCaption(documents.size() == 1 ? title + " - " + documents[0].fGibFatirsNo : title);
}

void TKontrolEdildi::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    // btnReject is visible only if there is a note already, so approving then means changing it.
    if (btnReject->Visible())
        btnApprove->SetCaption(Msg(3750, "Change the note"));
}

void TKontrolEdildi::btnApproveClick(TComponent*)
{
    const QString note = txtAciklama->Text().trimmed();
    // An empty note is what btnReject writes to take the mark away, so a blank entry is replaced
    // by a standard text.
    Write(note.isEmpty() ? Msg(3749, "Checked") : note);
}

void TKontrolEdildi::Write(const QString& note)
{
    WriteCheckNote(documents, kind, note);
    ModalResult = mrOk;
}
