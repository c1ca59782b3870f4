/*
 * Two small modal windows around the note of an answer. AskAnswerNote opens an empty memo and
 * hands back the typed text, while ShowAppResponseNote opens a read-only memo that its constructor
 * fills through the facade by uuid.
 */
#include "module/edoc/screens/documents/note_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/ui/framework/modal.h"

std::optional<QString> AskAnswerNote(TComponent* owner, const QString& caption)
{
    const auto form = NewDialog<TfrmRedKabulAcik>(owner, caption, QString());
    // Confirming an empty memo gives an empty string, not nullopt, so a caller can tell it from
    // giving up. Cancel and the mrAbort button both end as nullopt.
    return form->ShowModal() == mrOk ? std::optional(form->memAcik->Text()) : std::nullopt;
}

void ShowAppResponseNote(const QString& uuid)
{
    const ProgramScope program(1, 81);
    // Without a uuid there is nothing to look up, so no window opens.
    if (!uuid.isEmpty())
        ShowModalForm<TfrmAppRespInfo>(nullptr, uuid);
}

TfrmRedKabulAcik::TfrmRedKabulAcik(TComponent* owner, const QString& caption, const QString& note)
    : TKorForm(owner, "frmRedKabulAcik", {.width = 520, .height = 260, .catalogue = 1})
{
    Position = poScreenCenter;
    SetCaption(caption);
    memAcik->SetText(note);
    btntamam->ModalResult = mrOk;
    MakeCancelButton(*btnIptal);
    btnVazgec->ModalResult = mrAbort;
}

TfrmAppRespInfo::TfrmAppRespInfo(TComponent* owner, const QString& uuid)
    : TKorForm(owner, "frmAppRespInfo", {.tag = 31528, .width = 520, .height = 260, .catalogue = 1})
{
    Position = poScreenCenter;
    AciklamaMemo->SetReadOnly(true);
    AciklamaMemo->SetText(GetEFaturaFacade().ResponseNote(uuid));
    btnTamam->ModalResult = mrOk;
    btnTamam->Cancel = true;
}
