// Works a form as somebody who tries everything: presses all that can be pressed, each thing once.
#pragma once
#include "module/ui/framework/programs.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/screen.h"
#include <QSet>

class TPresser {
public:
    // Each thing once, by its name; false: nothing was left. The form may close under it.
    bool PressNext(TForm& form)
    {
        std::vector<TComponent*> parts;
        Collect(form, parts);
        for (TComponent* part : parts) {
            auto* item = dynamic_cast<TMenuItem*>(part);
            const QString name = form.ClassName() + '.' + part->Name() + (item ? item->Caption : QString());
            if (pressed.contains(name))
                continue;
            pressed += name;
            if (item)
                form.Guard([&] { Choose(form, *item); });
            else
                form.Guard([&] { form.Click(*dynamic_cast<TControl*>(part)); });
            ProcessMessages();
            return true;
        }
        return false;
    }
    qsizetype Pressed() const { return pressed.size(); }
private:
    static void Collect(TComponent& owner, std::vector<TComponent*>& parts)
    {
        for (int i = 0; i < owner.ComponentCount(); i++) {
            TComponent* part = owner.Components(i);
            const auto* control = dynamic_cast<TControl*>(part);
            const auto* item = dynamic_cast<TMenuItem*>(part);
            if (control ? control->Showing() && control->Usable()
                        && (dynamic_cast<const TButton*>(control) || dynamic_cast<const TToolButton*>(control))
                        : item && item->Items().empty() && item->OnClick)
                parts.push_back(part);
            Collect(*part, parts);
        }
    }
    static void Choose(TForm& form, TMenuItem& item)  // from its menu, which sets the states of its items as it opens
    {
        TMenuItems* menu = item.Parent();
        while (auto* above = dynamic_cast<TMenuItem*>(menu))
            menu = above->Parent();
        if (auto* popup = dynamic_cast<TPopupMenu*>(menu)) {
            const std::vector<TWinControl*> controls = form.TabOrderList();
            const auto owner = std::ranges::find(controls, popup, &TControl::PopupMenu);
            popup->Open(owner == controls.end() ? &form : *owner);
        }
        for (const TMenuItem* each = &item; each; each = dynamic_cast<TMenuItem*>(each->Parent()))
            if (!each->Enabled || !each->Visible)
                return;
        item.Click();
    }
    QSet<QString> pressed;
};
