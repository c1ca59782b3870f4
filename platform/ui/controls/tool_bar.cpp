#include "platform/ui/controls/tool_bar.h"
#include "platform/base/property_table.h"

PUBLISH(TToolBar, TWinControl, PAIR(TToolBar, ShowCaptions))
PUBLISH(TToolButton, TControl, PAIR(TToolButton, Caption), PAIR(TToolButton, Style), PAIR(TToolButton, Down),
    PAIR(TToolButton, ImageIndex), FIELD(TToolButton, Grouped),
    PROP(TToolButton, "MenuItem", static_cast<TComponent*>(c.MenuItem()),
        c.SetMenuItem(dynamic_cast<TMenuItem*>(v.value<TComponent*>()))))

void TToolButton::Click()
{
    if (!Enabled() || style == tbsSeparator || style == tbsDivider)
        return;
    const auto press = [this] {
        if (style == tbsCheck)
            SetDown(!down || Grouped);
        if (OnClick)
            OnClick(this);
        else if (menuItem)
            menuItem->Click();
    };
    if (OfField)
        press();
    else
        AfterLeaving(press);
}

void TToolButton::SetDown(bool on)
{
    if (on == down)
        return;
    down = on;
    Changed(TChange::Checked);
    if (!on || !Grouped || !Parent())
        return;
    const auto& row = Parent()->Controls();  // a group is a run of neighbours
    const auto self = std::ranges::find(row, this);
    auto release = [](TControl* other) {
        auto* button = dynamic_cast<TToolButton*>(other);
        if (!button || !button->Grouped || button->style != tbsCheck)
            return false;
        button->SetDown(false);
        return true;
    };
    for (auto at = self + 1; at != row.end() && release(*at); ++at) {
    }
    for (auto at = self; at != row.begin() && release(*--at);) {
    }
}

void TToolButton::SetMenuItem(TMenuItem* item)
{
    menuItem = TRef<TMenuItem>(item);
    if (!item)
        return;
    SetCaption(item->Caption);
    SetHint(item->Hint);
    SetImageIndex(item->ImageIndex);
    SetEnabled(item->Enabled);
    SetVisible(item->Visible);
    if (item->Checked)
        SetDown(true);
}
