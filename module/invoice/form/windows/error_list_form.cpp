#include "module/invoice/form/windows/error_list_form.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/layout/wrapped_text.h"

TErrorListForm::TErrorListForm(TComponent* owner, const std::vector<THataKayit>& list)
    : TKorForm(owner, "HataForm", {.tag = 2606, .border = bsDialog, .catalogue = 1}), messages(list)
{
    Position = poOwnerFormCenter;
    KeyPreview = true;
    CanDoSaveFormLayout = false;
    memAciklama->SetReadOnly(true);
    memAciklama->SetColor(clBtnFace);
    memAciklama->TabStop = false;  // Enter closes the window
    for (TEdit* code : {HataKod1.get(), hatakod2.get()})
        code->SetReadOnly(true);
    Arrange();
    TamamBtn->ModalResult = mrOk;
    TamamBtn->Default = TamamBtn->Cancel = true;
}

// As every other message box: the sign, the text beside it, the buttons below. The longest text decides the size.
void TErrorListForm::Arrange()
{
    constexpr int margin = 18, left = 58, padding = 22, lineHeight = 18, button = 92, step = button + 8;
    const bool several = messages.size() > 1;
    const bool coded = std::ranges::any_of(
        messages, [](const THataKayit& one) { return one.HataKod1 || one.HataKod2; });
    int width = several || coded ? 360 : 240, lines = 1;
    for (const THataKayit& message : messages)
        for (const QString& line : QString(message.Aciklama).split('\n'))
            width = std::clamp(TextWidth(line) + padding + 6, width, 540);
    for (const THataKayit& message : messages)
        lines = std::clamp(WrappedLines(message.Aciklama, width - padding), lines, 20);

    Image->SetBounds({margin, margin, 32, 32});
    memAciklama->SetBounds({left, lines == 1 ? margin + 4 : margin - 4, width, lines * lineHeight + 8});
    int top = std::max(memAciklama->Top() + memAciklama->Height(), margin + 32) + 14;
    for (int x = left + 6; TEdit * code : {HataKod1.get(), hatakod2.get()}) {
        LabelOf(code)->SetBounds({x, top + 3, 44, 18});
        code->SetBounds({x + 48, top, 70, 24});
        x += 140;
    }
    top += coded ? 36 : 0;
    const int right = left + width;
    HataNo_L->SetBounds({margin, top + 5, 60, 18});
    GeriBtn->SetBounds({std::max(right - button - 2 * step, 0), top, button, 28});
    IleriBtn->SetBounds({right - button - step, top, button, 28});
    TamamBtn->SetBounds({right - button, top, button, 28});
    SetBounds(0, 0, right + margin, top + 28 + 14);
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
    static constexpr int kTitles[] = {-9204, -9203, -9202};
    SetCaption(GetModuleMessageText(kTitles[int(message.HataTip)]));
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
    if (list.empty())
        return 0;
    if (form && form->ImportDataFlag) {
        Unshown.insert(Unshown.end(), list.begin(), list.end());
        return 0;
    }
    TErrorListForm* window = TForm::New<TErrorListForm>(owner, list);
    const int answer = window->ShowModal();
    window->Free();
    return answer;
}
