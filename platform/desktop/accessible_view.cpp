// What screen readers, and programs that test, learn of a control: its role, a name, and what it holds.
#include "platform/desktop/view.h"
#include "platform/system/registry.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"
#include <QAccessibleWidget>

namespace {
// Programs that were started with the switch find controls by the names that forms give them; people hear captions.
bool ForPrograms()
{
    // The command line is looked at once, at the first question; the answer then holds until the
    // program ends.
    static const bool on = HasCommandLineSwitch("UIAUTOMATION");
    return on;
}

// Takes the first of these that there is: the control's caption, the caption of a label that
// points to it, its hint, its name. The "&" that marks a shortcut key is not to be read out:
// "&Print" becomes "Print".
QString Spoken(const TControl& control)
{
    if (!control.Caption().isEmpty())
        return QString(control.Caption()).remove('&');
    // Only labels with the same parent are searched, and the first that names this control as its
    // focus decides.
    if (control.Parent())
        for (const TControl* sibling : control.Parent()->Controls())
            if (const auto* label = dynamic_cast<const TLabel*>(sibling); label && label->FocusControl == &control)
                return QString(label->Caption()).remove('&');
    return control.Hint().isEmpty() ? control.Name() : control.Hint();
}

// Keeps no control of its own but asks the view at each call, so it doesn't hold a pointer to one
// that is gone from the view. Only the role is settled once, when the object is made.
struct Accessible : QAccessibleWidget {
    // Null when the view shows nothing, so callers have to test it. The const is cast away because
    // setText changes the control.
    TControl* Control() const { return const_cast<TControl*>(static_cast<View*>(widget())->Shown()); }
    explicit Accessible(View* view) : QAccessibleWidget(view, RoleOf(view->Shown())) {}
    static QAccessible::Role RoleOf(const TControl* control)
    {
        static const std::pair<const char*, QAccessible::Role> roles[] = {{"TComboBox", QAccessible::ComboBox},
            {"TTextControl", QAccessible::EditableText}, {"TButton", QAccessible::PushButton},
            {"TSpeedButton", QAccessible::PushButton}, {"TCheckBox", QAccessible::CheckBox},
            {"TRadioButton", QAccessible::RadioButton}, {"TLabel", QAccessible::StaticText},
            {"TCustomGrid", QAccessible::Table}, {"TPageControl", QAccessible::PageTabList},
            {"TForm", QAccessible::Window}};
        // The first name that fits wins, and descendants count as their ancestor. A class that
        // descends from two of these gets the role of the earlier one, so the order of the table
        // matters.
        for (auto& [name, role] : roles)
            if (control && control->InheritsFrom(name))
                return role;
        return QAccessible::Grouping;
    }
    QString text(QAccessible::Text kind) const override
    {
        TControl* control = Control();
        if (!control)
            return {};
        auto* check = dynamic_cast<TCheckBox*>(control);
        if (kind == QAccessible::Name) {
            // A check box with a caption goes by it even when programs ask.
            if (!ForPrograms() || (check && !control->Caption().isEmpty()))
                return Spoken(*control);
            // The tag tells apart controls that share a name: "Edit" with tag 3 is found as
            // "Edit_3", with tag 0 as "Edit".
            return control->Tag > 0 ? control->Name() + '_' + QString::number(control->Tag) : control->Name();
        }
        if (kind == QAccessible::Description)
            return control->Hint();
        if (kind != QAccessible::Value)
            return {};
        const TWinControl* window = control->AsWindow();
        // setText takes the same two words, so a value that was read from a check box can be
        // written back.
        return check ? check->Checked() ? "True" : "False" : window ? window->Text() : control->Caption();
    }
    void setText(QAccessible::Text kind, const QString& text) override
    {
        TControl* control = Control();
        // Whatever can't be set is passed over in silence: a view without a control, one that the
        // user couldn't use either, or a text other than the value.
        if (!control || kind != QAccessible::Value || !control->Usable() || !control->Form())
            return;
        control->Form()->Guard([&] {
            // Such a list holds nothing but its items, so a text that isn't among them leaves the
            // choice as it was. Combo boxes of other styles go on to the next branch.
            if (auto* combo = dynamic_cast<TComboBox*>(control); combo && combo->Style() == csDropDownList) {
                if (const auto item = combo->Items.Lines().indexOf(text); item >= 0)
                    combo->SetItemIndex(int(item));
            } else if (auto* edit = dynamic_cast<TTextControl*>(control); edit && !edit->ReadOnly()) {
                edit->SetText(text);
            } else if (auto* check = dynamic_cast<TCheckBox*>(control)) {
                // "True", "true" and "1" check the box. "False" and "0" clear it, and so does a
                // text that is no number, for which toInt gives 0.
                check->SetChecked(text.compare("true", Qt::CaseInsensitive) == 0 || text.toInt());
            }
        });
    }
    QAccessible::State state() const override
    {
        QAccessible::State state = QAccessibleWidget::state();
        const TControl* control = Control();
        // Replaces what Qt found out about the widget, since the control decides. A view that
        // shows nothing counts as disabled.
        state.disabled = !control || !control->Usable();
        if (auto* check = dynamic_cast<const TCheckBox*>(control)) {
            state.checkable = true;
            state.checked = check->Checked();
        }
        auto* edit = dynamic_cast<const TTextControl*>(control);
        state.readOnly = edit && edit->ReadOnly();
        return state;
    }
};
}

void InstallAccessibleViews()
{
    // Qt takes a plain function pointer here, so the lambda can't capture anything. Null leaves
    // the object to Qt's other factories.
    QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
        // Views have no meta object of their own. The browser engine's objects have no type to ask for: that would end
        // the program.
        auto* view = object->metaObject() == &QWidget::staticMetaObject ? dynamic_cast<View*>(object) : nullptr;
        return view ? new Accessible(view) : nullptr;
    });
}
