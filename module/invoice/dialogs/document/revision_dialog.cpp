/*
 * Shows the next revision number, today's date and the notes of the last revision, and takes a
 * note for the new one. Revise opens the dialog modally and reports true only after TamamBtnClick
 * has received a backup number from MakeRevision. The dialog works on the caller's document by
 * reference, so that document must outlive it.
 */
#include "module/invoice/dialogs/document/revision_dialog.h"
#include "module/core/format/dates.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/revisions.h"
#include "platform/ui/questions.h"

TGnlBelgeRevizyon::TGnlBelgeRevizyon(TComponent* owner, TGnlFat& revised)
    : TKorForm(owner, "GnlBelgeRevizyon", {.width = 600, .height = 280, .border = bsDialog, .catalogue = 1}),
      document(revised)
{
    SetCaption("Belge Revizyon");
    Position = poScreenCenter;
    // The new number is one above the last: after revision 2 the dialog offers 3. With a last
    // number of 0 it offers 1, and the field for earlier notes stays hidden.
    const TRevision last = LastRevision(document.Ust);
    number = last.number + 1;
    txtRevno->SetText(QString::number(number));
    txtRevtarih->SetText(DateText(Today()));
    OncekiNotlar->SetText(last.notes.trimmed());
    OncekiNotlar->SetVisible(last.number > 0);
    for (TTextControl* shown : std::initializer_list<TTextControl*>{txtRevno, txtRevtarih, OncekiNotlar}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
    SetActiveControl(REVACIK);
}

bool TGnlBelgeRevizyon::Revise(TComponent* owner, TGnlFat& document)
{
    auto* dialog = New<TGnlBelgeRevizyon>(owner, document);
    const bool made = dialog->ShowModal() == mrOk;
    dialog->Free();
    return made;
}

void TGnlBelgeRevizyon::TamamBtnClick(TComponent*)
{
    const QString backup = MakeRevision(document, number, REVACIK->Text());
    document.FHata->Kontrol();
    // An empty backup number means that no revision was made. The dialog then stays open with the
    // note still in it, and Revise returns false if the user cancels.
    if (backup.isEmpty())
        return;
    ShowMessageDialog(backup + " nolu Belge ile Yedeklendi ", mkNotice);
    ModalResult = mrOk;
}
