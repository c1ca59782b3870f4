#include "module/invoice/form/windows/error_list_form.h"
#include "platform/ui/clipboard.h"

TErrorListForm::TErrorListForm(TComponent* owner, const std::vector<THataKayit>& list)
    : TKorForm(owner, "HataForm", {.tag = 2606, .width = 440, .height = 260, .border = bsDialog, .catalogue = 1}),
      messages(list)
{
    Position = poScreenCenter;
    KeyPreview = true;
    Image->SetBounds({12, 12, 32, 32});
    memAciklama->SetBounds({56, 12, 372, 150});
    memAciklama->SetReadOnly(true);
    memAciklama->TabStop = false;  // Enter closes the window
    memAciklama->SetScrollBars(ssVertical);
    HataNo_L->SetBounds({12, 60, 40, 18});
    for (int left = 56; TEdit * code : {HataKod1.get(), hatakod2.get()}) {
        LabelOf(code)->SetBounds({left, 175, 44, 18});
        code->SetBounds({left + 48, 172, 70, 24});
        code->SetReadOnly(true);
        left += 140;
    }
    GeriBtn->SetBounds({56, 216, 100, 28});
    IleriBtn->SetBounds({164, 216, 100, 28});
    TamamBtn->SetBounds({328, 216, 100, 28});
    TamamBtn->ModalResult = mrOk;
    TamamBtn->Default = TamamBtn->Cancel = true;
}

TControl* TErrorListForm::LabelOf(const TEdit* field)
{
    return dynamic_cast<TControl*>(FindComponent(LabelNameOf(field->Name())));
}

void TErrorListForm::DoShow()
{
    TKorForm::DoShow();
    const auto stops = std::ranges::find_if(
        messages, [](const THataKayit& message) { return message.HataTip != THataTip::htBilgi; });
    ShowMessage(stops == messages.end() ? 0 : int(stops - messages.begin()));
    SetActiveControl(TamamBtn);
}

void TErrorListForm::ShowMessage(int newIndex)
{
    static constexpr const char* kIcons[] = {"dialog-information", "dialog-warning", "dialog-error"};
    index = std::clamp(newIndex, 0, int(messages.size()) - 1);
    const THataKayit& message = messages[size_t(index)];
    Image->SetPicture(kIcons[int(message.HataTip)]);
    memAciklama->SetText(message.Aciklama);
    for (const auto& [code, field] :
        {std::pair(message.HataKod1, HataKod1.get()), {message.HataKod2, hatakod2.get()}}) {
        field->SetText(QString::number(code));
        field->SetVisible(code);
        LabelOf(field)->SetVisible(code);
    }
    HataNo_L->SetCaption(QString("%1 / %2").arg(index + 1).arg(messages.size()));
    for (TControl* turning :
        {static_cast<TControl*>(HataNo_L), static_cast<TControl*>(GeriBtn), static_cast<TControl*>(IleriBtn)})
        turning->SetVisible(messages.size() > 1);
    GeriBtn->SetEnabled(index > 0);
    IleriBtn->SetEnabled(index + 1 < int(messages.size()));
}

void TErrorListForm::KeyPress(char16_t& key)
{
    if (key == 3)  // Ctrl+C: the whole text
        TClipboard::SetAsText(memAciklama->Text());
    TKorForm::KeyPress(key);
}

int TErrorWindow::ShowModal(const std::vector<THataKayit>& list)
{
    const auto* form = dynamic_cast<const TBasisKorForm*>(owner);
    if (list.empty() || (form && form->ImportDataFlag))
        return 0;
    TErrorListForm* window = TForm::New<TErrorListForm>(owner, list);
    const int answer = window->ShowModal();
    window->Free();
    return answer;
}
