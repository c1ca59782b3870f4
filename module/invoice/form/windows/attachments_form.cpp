#include "module/invoice/form/windows/attachments_form.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_record.h"

TfrmBelgeEkleme::TfrmBelgeEkleme(TComponent* owner, const QString& code, TTableType type)
    : TKorForm(owner, "frmBelgeEkleme", {.tag = 9104, .width = 640, .height = 420, .border = bsDialog, .catalogue = 1})
{
    Position = poScreenCenter;
    Belgeler->SetTableType(type);
    Belgeler->SetCode(code);
    btnok->SetKorButtonType(kbtnOk);
    btnok->Default = btnok->Cancel = true;
    btnok->ModalResult = mrOk;
}

void ShowLineAttachments(TComponent* owner, const TGnlFat& Fat, const TGnlKalem& Kalem)
{
    const int type = Fat.GetProformaMi() ? 0 : KalemEvrakTipi(Fat.Ust.FtIrSip);
    if (!type)
        return;
    auto* form = TForm::New<TfrmBelgeEkleme>(
        owner, BelgeEvrakKodu(Fat.Ust) + '_' + QString::number(Kalem.IncKeyNo), TTableType(type));
    form->ShowModal();
    form->Free();
}
