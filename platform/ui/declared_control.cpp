// A control as its form declares it: with its events, its label and its picker button.
#include "platform/ui/control.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/questions.h"

QString LabelNameOf(const QString& fieldName)
{
    // Numbered fields share one label: "Name__1" and "Name__2" both lose three characters and give
    // "Name_L", as "Name" does.
    const bool numbered = fieldName.contains("__") && fieldName.back().isDigit();
    return (numbered ? fieldName.chopped(3) : fieldName) + "_L";
}

char16_t FoldedKey(char16_t typed)
{
    const char16_t upper = QChar(typed).toUpper().unicode();
    return upper == u'İ' || typed == u'ı' ? u'I' : upper;
}

char16_t AccessKey(const QString& caption)
{
    // The bound leaves out a '&' at the very end, which has no letter after it. "Save && E&xit"
    // passes over the pair and answers 'X'.
    for (qsizetype i = 0; i + 1 < caption.size(); i++)
        if (caption[i] == '&') {
            if (caption[++i] != '&')  // "&&" is a plain "&"
                return FoldedKey(caption[i].unicode());
        }
    return 0;
}

TPartMaker PartMaker{[](TComponent* owner, const char* name) { return new TLabel(owner, name); },
    [](TComponent* owner, const char* name, TWinControl&, const TPickerDef*) -> TControl* {
        return new TSpeedButton(owner, name);
    }};

TComponent* OwnerOfParts(TWinControl* parent)
{
    // Stops at the nearest parent that owns its parts, or at the topmost one, so the answer is
    // never null.
    while (parent->Parent() && !parent->OwnsParts())
        parent = parent->Parent();
    return parent;
}

void SetupControl(TControl* control, TWinControl* parent, const TDef& def, TComponent** member)
{
    TComponent* owner = control->Owner();
    control->Member = member;
    control->Declare(def);
    const std::pair<const char*, const THandler&> events[] = {{"OnEnter", def.enter}, {"OnExit", def.exit},
        {"OnChange", def.change}, {"OnClick", def.click}, {"OnDblClick", def.dblclick}};
    // Events without a handler are skipped, so a control needs to know only those its form
    // declares.
    for (const auto& [event, handler] : events)
        if (handler.fn) {
            control->SetProp(
                event, QVariant::fromValue(handler.Of(owner)));  // raises where the control has no such event
            owner->Publish(handler);
        }
    TWinControl* window = control->AsWindow();
    if (window && window->IsField() && (def.label || def.text)) {
        const QString name = LabelNameOf(control->Name());
        // An existing component of that name is kept, so the second of several numbered fields
        // adds no second label.
        if (!owner->FindComponent(name)) {
            TLabel* label = PartMaker.Label(owner, name.toLatin1());
            label->Tag = def.label;
            label->SetCaption(InLanguage(QString::fromUtf8(def.text)));
            label->FocusControl = window;
            label->SetParent(parent);
        }
    }
    control->SetParent(parent);
    // The picker is made after the control has its parent and is put beside it, into the same
    // parent.
    if (def.button && window)
        PartMaker.Picker(owner, def.button, *window, def.lookup)->SetParent(parent);
}
