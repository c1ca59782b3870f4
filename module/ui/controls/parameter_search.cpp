/*
 * Builds a search over the captions of a form. The frame collects the captions of visible controls
 * once, when it is made, and hands them to the combo box, which narrows its list while somebody
 * types. Enter or the button leads to FindControl, which opens the pages around the control, moves
 * the focus and starts a timer that blinks the caption. Controls made or shown later are not
 * found.
 */
#include "module/ui/controls/parameter_search.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/turkish.h"

TSmartComboBox::TSmartComboBox(TComponent* owner, const char* name) : TComboBox(owner, name) { DropDownCount = 14; }

void TSmartComboBox::SetStoredItems(const QStringList& all)
{
    stored = all;
    Items.SetText(all.join('\n'));
}

void TSmartComboBox::Change()
{
    TComboBox::Change();
    if (Items.IndexOf(Text()) >= 0)  // chosen, not typed
        return;
    // Without a typed word all_of holds for every caption, so the full list comes back. The order
    // of the words does not matter.
    const QStringList words = SearchText(Text()).split(' ', Qt::SkipEmptyParts);
    QStringList found;
    for (const QString& caption : stored)
        if (const QString text = SearchText(caption);
            std::all_of(words.begin(), words.end(), [&](const QString& word) { return text.contains(word); }))
            found += caption;
    Items.SetText(found.join('\n'));
    SetDroppedDown(!found.isEmpty());
}

bool TSmartComboBox::PopupKey(uint16_t key, unsigned shift)
{
    if (key != VK_RETURN || Text().isEmpty())
        return TComboBox::PopupKey(key, shift);
    // The caption goes into the field before OnFind, whose handler reads the text. With nothing
    // marked, the first item is taken.
    if (Items.IndexOf(Text()) < 0 && Items.Count())
        SetText(Items[std::max(Highlighted(), 0)]);
    SetDroppedDown(false);
    OnFind(this);
    return true;
}

TfrmParamSearchFrame::TfrmParamSearchFrame(TForm& form, TWinControl& panel) : TFrame(&form, "frmParamSearch")
{
    // Before the frame gets its parent, so that its own label is not collected.
    Collect(form);
    SetParent(&panel);
    SetAlign(alClient);
    btnParamSearch->SetKorButtonType(kbtnRehber);
    btnParamSearch->SetGlyph("edit-find");
    SearchCombo->SetHint(GetModuleMessageText(-7296));
    SearchCombo->SetShowHint(true);
    SearchCombo_L->SetCaption(SearchCombo->Hint());
    SearchCombo->OnFind = Method(this, &TfrmParamSearchFrame::SearchComboFind);
    QStringList captions;
    for (const TParamControlInfo& one : controls)
        if (!captions.contains(one.caption))
            captions += one.caption;
    SearchCombo->SetStoredItems(captions);
    Timer1->SetInterval(200);
    Timer1->SetEnabled(false);
    Timer1->OnTimer = Method(this, &TfrmParamSearchFrame::Timer1Timer);
}

void TfrmParamSearchFrame::Collect(TWinControl& box)
{
    for (TControl* control : box.Controls()) {
        // A hidden container is left out with everything in it.
        if (!control->Visible())
            continue;
        const bool captioned = dynamic_cast<TLabel*>(control) || dynamic_cast<TCheckBox*>(control)
            || dynamic_cast<TRadioButton*>(control) || dynamic_cast<TGroupBox*>(control);
        if (const QString caption = QString(control->Caption()).remove('&').trimmed(); captioned && !caption.isEmpty())
            controls.push_back({caption, control});
        if (TWinControl* window = control->AsWindow())
            Collect(*window);
    }
}

bool TfrmParamSearchFrame::FindControl(const QString& caption)
{
    // Of several equal captions the first whose control still exists wins.
    const auto found = std::find_if(controls.begin(), controls.end(),
        [&](const TParamControlInfo& one) { return one.control && SearchText(one.caption) == SearchText(caption); });
    if (caption.trimmed().isEmpty() || found == controls.end())
        return false;
    TControl* control = found->control;
    // Pages may be nested, so each one around the control is opened, and this before the focus is
    // tried.
    for (TWinControl* around = control->Parent(); around; around = around->Parent())
        if (auto* page = dynamic_cast<TTabSheet*>(around); page && page->PageControl())
            page->PageControl()->SetActivePage(page);
    const auto* label = dynamic_cast<TLabel*>(control);
    if (TWinControl* field = label ? label->FocusControl.get() : control->AsWindow(); field && field->CanFocus())
        field->SetFocus();
    if (control->Parent())
        control->Parent()->Reveal(*control);
    if (blinking)
        blinking->SetFontColor(clDefault);
    blinking = control;
    blinking->SetFontColor(clRed);
    ticks = 0;
    Timer1->SetEnabled(true);
    return true;
}

void TfrmParamSearchFrame::Timer1Timer(TComponent*)  // three times in a bit more than a second
{
    // Ticks 1, 3 and 5 show red, 2, 4 and 6 the default, and the seventh stops the timer.
    if (!blinking || ++ticks > 6)
        return Timer1->SetEnabled(false);
    blinking->SetFontColor(ticks % 2 ? clRed : clDefault);
}

void AddParamSearchPanel(TForm& form)
{
    // A panel that already holds something is left alone, so a second call adds no second search.
    if (auto* panel = dynamic_cast<TWinControl*>(form.FindComponent("pnlParamSearch")); panel && !panel->ControlCount())
        new TfrmParamSearchFrame(form, *panel);
}
