#include "platform/ui/controls/button.h"
#include "platform/base/property_table.h"
#include "platform/ui/form.h"

PUBLISH(TButton, TWinControl, PAIR(TButton, Caption), FIELD(TButton, ModalResult), FIELD(TButton, Default),
    FIELD(TButton, Cancel))
PUBLISH(TBitBtn, TButton, PAIR(TBitBtn, Glyph))
PUBLISH(TSpeedButton, TControl, PAIR(TSpeedButton, Caption), PAIR(TSpeedButton, Down), PAIR(TSpeedButton, Glyph),
    PAIR(TSpeedButton, Flat), FIELD(TSpeedButton, GroupIndex), FIELD(TSpeedButton, AllowAllUp))
PUBLISH(TCheckBox, TWinControl, PAIR(TCheckBox, Caption), PAIR(TCheckBox, Checked), PAIR(TCheckBox, State),
    PAIR(TCheckBox, Alignment), FIELD(TCheckBox, AllowGrayed))
PUBLISH(TRadioButton, TWinControl, PAIR(TRadioButton, Caption), PAIR(TRadioButton, Checked))

bool TButton::GivesUp() const { return Cancel || ModalResult == mrCancel; }

void TButton::Click()
{
    if (!Enabled())
        return;
    const auto press = [this] {
        if (ModalResult && Form())
            Form()->ModalResult = ModalResult;
        OnClick(this);
    };
    if (GivesUp())
        press();
    else
        AfterLeaving(press);
}

bool TButton::KeyAction(uint16_t key, unsigned shift)
{
    if (shift || (key != VK_SPACE && key != VK_RETURN))
        return false;
    Click();
    return true;
}

void TSpeedButton::Click()
{
    if (!Enabled())
        return;
    const auto press = [this] {
        if (GroupIndex)
            SetDown(!down || !AllowAllUp);
        OnClick(this);
    };
    if (OfField)
        press();
    else
        AfterLeaving(press);
}

void TSpeedButton::SetDown(bool on)
{
    if (!GroupIndex || on == down)
        return;
    down = on;
    Changed(TChange::Checked);
    if (on && Parent())
        for (TControl* other : Parent()->Controls())
            if (auto* button = dynamic_cast<TSpeedButton*>(other);
                button && button != this && button->GroupIndex == GroupIndex)
                button->SetDown(false);
}

void TCheckBox::ShowState(TCheckBoxState newState)
{
    if (newState == state)
        return;
    state = newState;
    Changed(TChange::Checked);
}

void TCheckBox::SetState(TCheckBoxState newState)
{
    if (newState == state)
        return;
    ShowState(newState);
    OnClick(this);
}

void TCheckBox::Toggle()
{
    SetState(state == cbChecked ? cbUnchecked : state == cbUnchecked && AllowGrayed ? cbGrayed : cbChecked);
}

bool TCheckBox::KeyAction(uint16_t key, unsigned shift)
{
    if (shift || key != VK_SPACE)
        return false;
    Click();
    return true;
}

void TRadioButton::SetChecked(bool on)
{
    if (on == checked)
        return;
    checked = on;
    TabStop = on;  // Tab goes to the chosen one of a group; all are stops until there is one
    Changed(TChange::Checked);
    if (!on)
        return;
    if (Parent())
        for (TControl* other : Parent()->Controls())
            if (auto* button = dynamic_cast<TRadioButton*>(other); button && button != this) {
                button->SetChecked(false);
                button->TabStop = false;
            }
    OnClick(this);
}

bool TRadioButton::KeyAction(uint16_t key, unsigned shift)
{
    if (shift)
        return false;
    if (key == VK_SPACE)
        return Click(), true;
    const int step = key == VK_DOWN || key == VK_RIGHT ? 1 : key == VK_UP || key == VK_LEFT ? -1 : 0;
    if (!step || !Parent())
        return false;
    std::vector<TRadioButton*> group;
    for (TWinControl* other : Parent()->TabList())
        if (auto* button = dynamic_cast<TRadioButton*>(other); button && (button == this || button->CanFocus()))
            group.push_back(button);
    const size_t at = size_t(std::ranges::find(group, this) - group.begin());
    TRadioButton* next = group[(at + group.size() + size_t(step)) % group.size()];
    if (next->SetFocus())
        next->SetChecked(true);
    return true;
}
