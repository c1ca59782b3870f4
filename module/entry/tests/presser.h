// Works a form as somebody who tries everything: presses all that can be pressed, each thing once.
#pragma once
#include "module/core/session/session.h"
#include "module/entry/main_data_module.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QSet>

// Drives the forms of a program by pressing one button, tool button or menu item at a time.
// PressAll runs the program again and again with the same TPresser, whose set of names outlives
// the forms, so a button that closed the form is passed over in the next round and the rest get
// their turn. Forms that come up through the prepared answers during a press are worked by the
// same presser. FillIn can put something into empty fields first, and CloseAll clears the screen
// between rounds.
class TPresser {
public:
    // Each thing once, by its name; false: nothing was left. The form may close under it.
    bool PressNext(TForm& form)
    {
        // Gathered anew in each call, since the last press may have added, hidden or destroyed
        // components.
        std::vector<TComponent*> parts;
        Collect(form, parts);
        for (TComponent* part : parts) {
            auto* item = dynamic_cast<TMenuItem*>(part);
            // Holds the class of the form, not the instance, so a form opened a second time is
            // recognised. The caption tells apart menu items whose names do not.
            const QString name = form.ClassName() + '.' + part->Name() + (item ? item->Caption : QString());
            if (pressed.contains(name))
                continue;
            // Noted before the press: the press may open a form whose handler calls PressNext
            // again, and the same thing must not be pressed there once more.
            pressed += name;
            if (item)
                form.Guard([&] { Choose(form, *item); });
            else
                form.Guard([&] { form.Click(*dynamic_cast<TControl*>(part)); });
            ProcessMessages();
            // Leaves after one press, because the pointers in parts may be dangling by now.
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
            // A control must be showing, usable and one of the two button kinds. What is not a
            // control counts if it is a menu item with a handler and no items below it; one that
            // merely opens a submenu is left out.
            if (control ? control->Showing() && control->Usable()
                        && (dynamic_cast<const TButton*>(control) || dynamic_cast<const TToolButton*>(control))
                        : item && item->Items().empty() && item->OnClick)
                parts.push_back(part);
            Collect(*part, parts);
        }
    }
    static void Choose(TForm& form, TMenuItem& item)  // from its menu, which sets the states of its items as it opens
    {
        // Climbs from a submenu to the menu at the top, since it is the popup menu itself that has
        // to be opened.
        TMenuItems* menu = item.Parent();
        while (auto* above = dynamic_cast<TMenuItem*>(menu))
            menu = above->Parent();
        if (auto* popup = dynamic_cast<TPopupMenu*>(menu)) {
            // Opens the menu on the control that carries it, or on the form when none in the tab
            // order does.
            const std::vector<TWinControl*> controls = form.TabOrderList();
            const auto owner = std::ranges::find(controls, popup, &TControl::PopupMenu);
            popup->Open(owner == controls.end() ? &form : *owner);
        }
        // Checked after the opening, when the states are up to date. One disabled or hidden item
        // on the way up is enough to make this one unreachable; it still counts as pressed and is
        // not tried again.
        for (const TMenuItem* each = &item; each; each = dynamic_cast<TMenuItem*>(each->Parent()))
            if (!each->Enabled || !each->Visible)
                return;
        item.Click();
    }
    QSet<QString> pressed;
};

// Goes through the tab order by index and asks for the list again at each step, because filling a
// field can show, hide or disable others, or close the form. Fields that already hold text keep
// it.
inline void FillIn(TForm& form)
{
    const TRef<TForm> alive(&form);
    for (size_t i = 0; alive && form.Visible() && i < form.TabOrderList().size(); i++) {
        auto* field = dynamic_cast<TTextControl*>(form.TabOrderList()[i]);
        if (!field || !field->Showing() || !field->Usable() || !field->Text().isEmpty())
            continue;
        form.Guard([&] {
            form.FocusControl(field);
            form.Key(VK_F2, ssCtrl);  // the first of its picker
        });
        // The picker gave nothing, so a plain 1 is typed, and the tab leaves the field.
        if (alive && field->Text().isEmpty())
            form.Guard([&] { form.Type("1\t"); });
        ProcessMessages();
    }
}

inline void CloseAll()
{
    // Goes on only while the number of forms shrinks. With 3 forms, then 2, then still 2 after a
    // Free, it stops instead of looping for ever.
    for (size_t before = SIZE_MAX; !Screen().Forms().empty() && Screen().Forms().size() < before;) {
        before = Screen().Forms().size();
        Screen().Forms().back()->Free();
        ProcessMessages();
    }
}

// All of a program, with something in each field or as it opens. "told" hears what boxes say; he agrees to everything.
// "opened" happens before the first button.
inline void PressAll(const TProgramRow& program, bool filled = true,
    const std::function<void(const QString&)>& told = {}, const std::function<void()>& opened = {})
{
    TPresser presser;
    int depth = 0;
    const TPreparedAnswers answers({.Form =
                                        [&](TForm& form) {
                                            const TRef<TForm> alive(&form);
                                            // Nesting of forms opened by presses within forms:
                                            // levels 0, 1 and 2 are pressed through, a form at
                                            // level 3 is merely closed. That bounds forms that
                                            // keep opening one another.
                                            const int within = depth++;
                                            for (int i = 0; within < 3 && i < 30 && alive && form.Visible()
                                                 && !form.ModalResult && presser.PressNext(form);
                                                 i++) {
                                            }
                                            depth--;
                                            // A form that already has a result is on its way out;
                                            // another one must be closed here, since its presses
                                            // are used up.
                                            if (alive && !form.ModalResult)
                                                form.Close();
                                            return true;
                                        },
        .Question =
            [&](const QString& text, int kind) {
                if (told)
                    told(text);
                return IsQuestion(kind) ? int(mrYes) : int(mrOk);
            },
        .Dialog = [](TCommonDialog&) { return int(mrCancel); }});
    // The caller must have a session in force.
    auto& module = TFaturaMainForm::Of(NeededSession());
    bool more = true;
    // If button A closes the form and B is left, the first round ends with more still true; the
    // second skips A, presses B, finds nothing else and clears more, which ends the loop.
    for (int time = 0; more && time < 12; time++) {  // again for what is left, when a button has closed it
        try {
            module.Run(program.module, program.program);
            ProcessMessages();
        } catch (const EKorvanWarning&) {  // he may not even look
            break;
        }
        // Held by a reference that notices destruction, as filling or pressing may free the form.
        const TRef<TForm> form = Screen().ActiveForm();
        if (!form)
            break;
        if (filled)
            FillIn(*form);
        if (opened)
            opened();
        for (int i = 0; more && i < 60 && form && form->Visible(); i++)
            more = presser.PressNext(*form);
        CloseAll();
    }
    module.Free();
}
