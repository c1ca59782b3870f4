/*
 * Ties the script of a form to the form's components, events and menu. Start compiles the text,
 * gives the script its names, runs the code outside procedures and then hooks each procedure whose
 * name fits an event. From then on such an event goes to a hook, which runs the program's own
 * handler and then hands over to Call. Call runs the procedure and either tells the user of a
 * failure or raises it to whoever set off the event. When the form is destroyed, the closing
 * procedure runs and the host ends before the form's own handler.
 */
#include "suite/scripts/form_script.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/window_menu.h"
#include "module/ui/reports/result/base_report_form.h"
#include "module/ui/scripting/core_objects.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/query_objects.h"
#include "module/ui/scripting/wrappers/wrappers.h"
#include "platform/system/error_log.h"
#include "platform/ui/controls/list.h"

namespace {
// In lower case, because they are compared with names that the script side has already lowered.
const QString FormsName = "korvanform", MenuProcedure = "mnkullaniciislemleri_onclick";

// Also a part of a frame, where the form itself has none of that name.
TComponent* ComponentNamed(TComponent& owner, const QString& name)
{
    if (TComponent* own = owner.FindComponent(name))
        return own;
    // Goes depth first, and the first match wins. An owned form is not entered, so its fields do
    // not answer to the names of this form's script.
    for (int i = 0; i < owner.ComponentCount(); i++)
        if (TComponent& part = *owner.Components(i); part.ComponentCount() && !dynamic_cast<TForm*>(&part))
            if (TComponent* found = ComponentNamed(part, name))
                return found;
    return nullptr;
}

bool NamesForm(const TForm& form, const QString& key)
{
    return key == FormsName || key == script::Key(form.ClassName());
}

struct TNamedEvent {
    TComponent* component = nullptr;  // null: the name fits none
    QByteArray event{};
};

TNamedEvent EventNamed(TBasisKorForm& form, const QString& procedure)
{
    // The last "_on" divides the name, so a component may have one in its own: "txt_online_onexit"
    // is cut at 10 into "txt_online" and "onexit". Without "_on" the cut is -1, and with nothing
    // before it 0; neither names a component.
    const qsizetype cut = procedure.lastIndexOf("_on");
    if (cut < 1)
        return {};
    const QString name = procedure.left(cut);
    const QByteArray event = procedure.mid(cut + 1).toUtf8();
    TComponent* component = NamesForm(form, name) ? &form : ComponentNamed(form, name);
    // The event must exist on the component and be a TNotifyEvent, the one kind of handler a hook
    // can stand in for.
    const bool fits = component && component->FindProp(event)
        && component->Prop(event).metaType() == QMetaType::fromType<TNotifyEvent>();
    return {fits ? component : nullptr, event};
}

// A component that was not found gives an invalid value, and one that holds a password does not
// give its content.
QVariant ReadableValue(const TComponent* component)
{
    return !component ? QVariant() : HoldsPassword(*component) ? QString("") : GetComponentValue(*component);
}

class TScriptedForm : public KorTComponent {
public:
    TScriptedForm(TBasisKorForm& form, TFormScript& of) : KorTComponent(form, Table()), engine(&of) {}
private:
    TBasisKorForm& Form() const { return As<TBasisKorForm>(); }
    QVariant GetData(const TScriptValue& asked) const  // a value by its name, or one of three by number
    {
        constexpr int Caption = 12, SupportsCustomMenu = 13, AlwaysFalse = 15;
        // A text asks the form itself. Among the numbers, 12 gives the caption and 15 gives false,
        // while an unlisted one such as 14 gives an invalid value and no error.
        if (asked.Type() == vbString)
            return Form().GetData(asked.ToText());
        switch (asked.ToInt()) {
        case Caption: return Form().Caption();
        case SupportsCustomMenu: return Form().GetData("ScriptSupportCustomMenu");
        case AlwaysFalse: return false;
        default: return {};
        }
    }
    void BuildCustomMenu(const TScriptValue& given, bool separate = false) const  // an array, or a list of texts
    {
        QStringList items;
        for (const TScriptValue& item : given.IsArray() ? given.ToArray().Items : given.ToObject().Enumerate())
            items += item.ToText();
        if (!engine)
            RaiseGone();
        engine->BuildCustomMenu(items, separate);
    }
    static const TScriptMembers& Table()
    {
        using T = TScriptedForm;
        const auto find = [](T& o, QString name) { return GetKorvanCOMLayer(o.Form().FindFormComponent(name)); };
        static const TScriptMembers members("IKorvanDataBridge",
            {{"FindFormComponent", find}, {"GetComponentByNameEx", find},
                SCRIPT_GET(T, "GetComponents", WrapComponents(GetComponents(o.Form()))),
                {"GetComponentValueByName",
                    [](T& o, QString name) { return ReadableValue(o.Form().FindFormComponent(name)); }},
                {"GetComponentValue", [](T&, KorTComponent& of) { return ReadableValue(&of.Component()); }},
                {"GetComponentName",
                    [](T&, KorTComponent& of) {
                        // A form answers with its class name, which is also what NamesForm goes
                        // by.
                        const TComponent& component = of.Component();
                        return dynamic_cast<const TForm*>(&component) ? component.ClassName() : component.Name();
                    }},
                {"GetComponentCaption",
                    [](T&, KorTComponent& of) {
                        return HoldsPassword(of.Component()) ? QString() : GetComponentCaption(of.Component());
                    }},
                {"GetData", [](T& o, TScriptValue asked) { return o.GetData(asked); }},
                {"SetData",
                    [](T& o, TScriptValue name, QVariant value) {
                        // A name that is not a text is passed over without an error.
                        if (name.Type() == vbString)
                            o.Form().SetData(name.ToText(), value);
                    }},
                {"GetSelfValue", [](int value) { return value; }},
                {"AllowHook", [](TScriptValue, TScriptValue) { return true; }},
                {"IsObjectOfClass",
                    [](T&, KorTComponent& object, KorTComponent& sample) {
                        return object.Component().InheritsFrom(sample.Component().ClassName().toUtf8());
                    }},
                {"BuildCustomMenu",
                    [](T& o, TScriptValue items, std::optional<bool> separate) {
                        o.BuildCustomMenu(items, separate.value_or(false));
                    }},
                SCRIPT_GET(T, "RemoveCustomMenu", o.BuildCustomMenu(std::vector<TScriptValue>())),
                WRAPPED_PAIR(TForm, Caption), WRAPPED_CALL(TForm, Close)},
            nullptr, &WinControlMembers());
        return members;
    }
    // The script's object may outlive the engine, so this reference is tested before use.
    const TRef<TFormScript> engine;
};

// The components as names of the script. One is looked for when the script first uses its name.
class TNamesOfForm : public TScriptObject {
public:
    TNamesOfForm(TBasisKorForm& of, TScriptValue wrapped) : form(&of), wrapper(std::move(wrapped)) {}
    const TScriptMembers& Members() const override { return ComponentMembers(); }
    bool Has(const QString& key) const override { return form && (NamesForm(*form, key) || Find(key)); }
    TScriptValue Invoke(const QString& key, TScriptAccess access, TScriptArgs args) override
    {
        // The names are fixed: a script may change a component's properties, but not put something
        // else under its name.
        if (access != saGet)
            script::Raise(script::IllegalAssignment, key);
        if (!Has(key))
            RaiseGone();
        return script::ItemOf(NamesForm(*form, key) ? wrapper : GetKorvanCOMLayer(Find(key)), args);
    }
private:
    TComponent* Find(const QString& key) const
    {
        // Remembers what was found, but not that nothing was. An empty reference, whether from a
        // failed search or a component since destroyed, is searched again, so components made
        // later are found too.
        TRef<TComponent>& known = found[key];
        if (!known)
            known = ComponentNamed(*form, key);
        return known;
    }
    const TRef<TBasisKorForm> form;
    const TScriptValue wrapper;
    mutable std::map<QString, TRef<TComponent>> found;
};

// A type of its own, so that a hook can tell the script's refusal from a fault in the script and
// put the focus back only for the former.
struct ERefusedByScript : EKorvanWarning {
    using EKorvanWarning::EKorvanWarning;
};

void Tell(const std::exception& error)
{
    LogError("script", error.what());
    ShowMessageDialog(error.what(), mkError);
}
}

// Stands in the place of a component's handler, and runs that one first.
class TFormScript::THook : public TComponent {
public:
    // The engine owns the hook, so the reference to it holds as long as the hook lives.
    THook(TFormScript& of, QString name, const TNotifyEvent& programs, TFailure onFailure)
        : TComponent(&of), engine(of), procedure(std::move(name)), own(programs), failure(onFailure)
    {}
    TNotifyEvent Handler() { return Method(this, &THook::Run); }
private:
    void Run(TComponent* sender)
    {
        // Both the program's handler and the script may free the form, so hook, sender and field
        // are held by references that notice it.
        const TRef<THook> alive(this);
        const TRef<TComponent> senderAlive(sender);
        const TRef<TWinControl> left(procedure.endsWith("_onexit") ? dynamic_cast<TWinControl*>(sender) : nullptr);
        if (auto* box = dynamic_cast<TComboBox*>(sender); box && !own && procedure.endsWith("_onselect"))
            box->OnChange(box);  // as the box does while nobody hears OnSelect
        else
            own(sender);
        // The program has refused the field itself, or the script has set off its own event.
        if (!alive || !senderAlive || (left && left->Focused()) || std::exchange(running, true))
            return;
        // The running flag is taken last in the test above, so a run that returned there leaves it
        // alone. An event that the script sets off on the same hook still runs the program's
        // handler, but not the procedure again. The hook may be gone by the end, hence the
        // question.
        const auto done = qScopeGuard([&] {
            if (alive)
                running = false;
        });
        try {
            // Passes a copy of the name, because the script may free this hook, and its member
            // with it, while Call still uses the reference.
            engine.Call(QString(procedure), sender, failure);
        } catch (const ERefusedByScript&) {
            // The script has refused the field's content, so the user is taken back to it. The
            // exception goes on, to end the action that moved the focus.
            if (left)
                left->SetFocus();
            throw;
        }
    }
    TFormScript& engine;
    const QString procedure;
    const TNotifyEvent own;
    const TFailure failure;
    bool running = false;
};

void TFormScript::Start(const QString& text)
{
    const TRef<TFormScript> alive(this);
    try {
        // Compiled before the host is made: a text that does not compile leaves no host, and Call
        // then does nothing.
        const TCompiledScript script = CompiledScript(text);
        host.emplace(true);
        host->AddObject("KorvanComponents", new TNamesOfForm(*form, new TScriptedForm(*form, *this)), true);
        host->Execute(script);
        if (!alive)
            return;
        for (const QString& procedure : ProceduresOf(script))
            Hook(procedure);
    } catch (const EAbort&) {
        // EAbort is the silent exception, so nothing is told. As with other failures here, the
        // form keeps its own OnDestroy and the opening procedure is not called.
        return;
    } catch (const std::exception& error) {
        return Tell(error);
    }
    // Set before the opening procedure, which may already close the form. Nothing of this object
    // is touched after that call.
    formsOwnDestroy = std::exchange(form->OnDestroy, Method(this, &TFormScript::FormGoes));
    Call("OnKorScrSys_FormAcilis", form, TFailure::Told);
}

// What fails while a form opens is only told: an administrator must get in to repair it.
void TFormScript::Hook(const QString& procedure)
{
    auto* report = dynamic_cast<TBasisRaporForm*>(form.get());
    // The two events of a report have fixed names without a component. Any other procedure goes
    // through EventNamed, and one that fits nothing, such as a helper, is left for the script's
    // own use.
    TNotifyEvent* ofReport = !report             ? nullptr
        : procedure == "onkorscrsys_raporacilis" ? &report->OnKorScrSys_RaporAcilis
        : procedure == "onkorscrsys_raporkapanis"
        ? &report->OnKorScrSys_RaporKapanis
        : nullptr;
    if (ofReport)
        *ofReport = (new THook(*this, procedure, *ofReport, TFailure::Told))->Handler();
    else if (const auto [component, event] = EventNamed(*form, procedure); component) {
        // The form's own events and onenter only tell, while something like "edit1_onexit" raises,
        // so that the script can stop what the user is doing.
        const TFailure failure = component == form || event == "onenter" ? TFailure::Told : TFailure::Raised;
        auto* hook = new THook(*this, procedure, component->Prop(event).value<TNotifyEvent>(), failure);
        component->SetProp(event, QVariant::fromValue(hook->Handler()));
    }
}

// The script may free its form, and this with it.
void TFormScript::Call(const QString& procedure, TComponent* sender, TFailure failure)
{
    // A negative count means that there is no host or no such procedure. Callers may therefore ask
    // for procedures that the script need not have.
    const int count = host ? host->ParameterCount(procedure) : -1;
    if (count < 0)
        return;
    // Runs on every way out from here, also when an exception leaves.
    const auto settled = qScopeGuard(RecalculateWrittenBooks);
    std::vector<TScriptValue> arguments;
    // The sender goes only to a procedure that takes parameters, so a handler may be written with
    // or without one.
    if (count)
        arguments.push_back(GetKorvanCOMLayer(sender));
    try {
        // Two levels are needed, because a catch does not see what its neighbour throws: the inner
        // one translates script errors, the outer one decides between telling and raising. Once
        // the script has run, only locals and parameters are used, as this object may be gone.
        try {
            TApprovalsOfRun approvals;
            host->TScriptHost::Run(procedure, arguments);
            // Reached only when the procedure ended without an exception.
            approvals.End();
        } catch (const EScriptError& error) {
            if (error.Description.startsWith(RaisedByScript))  // meant for the user: no line and no number
                throw ERefusedByScript(error.what());
            throw EScriptFailed(error);
        }
    } catch (const EKorvanWarning& error) {
        if (failure == TFailure::Raised)
            throw;
        Tell(error);
    } catch (const EScriptStopped&) {
        // A stopped script gives no message here. Under Raised, Abort also ends the action that
        // set off the event.
        if (failure == TFailure::Raised)
            Abort();
    }
}

// The entries stand in the window's menu, and in the form's own: beside its items, or in their place.
void TFormScript::BuildCustomMenu(const QStringList& items, bool separate)
{
    if (!form->GetData("ScriptSupportCustomMenu").toBool())
        return;
    const TNotifyEvent click = Method(this, &TFormScript::MenuClick);
    if (auto* menu = dynamic_cast<TPencereMenu*>(form->SystemMenu.get()))
        menu->BuildCustomMenu(items, click);
    // The old entries go first, so repeated calls do not pile up, and an empty list simply removes
    // them. Without a menu of the form to stand beside, the entries appear only in the window's
    // menu.
    RemoveCustomMenu();
    if (items.isEmpty() || (!separate && !form->PopupMenu()))
        return;
    customMenu = new TPopupMenu(this, "pmCustomPerForm");
    // Belongs to customMenu even when it is shown in the form's own menu, so freeing customMenu
    // takes it away in both cases.
    auto* group = new TMenuItem(customMenu.get(), "mnKullaniciIslemleri");
    group->Caption = GetModuleMessageText(-16);
    // The Tag is the place in the list, counted from 0, by which the script can tell the entries
    // apart.
    for (int i = 0; i < items.size(); i++)
        group->Add(items[i], click)->Tag = i;
    formsOwnMenu = form->PopupMenu();
    if (separate)
        form->SetPopupMenu(customMenu.get());
    // After the possible exchange above, this is either the new menu or the form's own.
    form->PopupMenu()->Add(group);
}

void TFormScript::RemoveCustomMenu()
{
    if (!customMenu)
        return;
    // The form's menu is put back only if ours is still in place; one set in the meantime stays.
    if (form->PopupMenu() == customMenu.get())
        form->SetPopupMenu(formsOwnMenu.get());
    customMenu->Free();
}

void TFormScript::MenuClick(TComponent* item) { Call(MenuProcedure, item, TFailure::Raised); }

void TFormScript::FormGoes(TComponent* sender)
{
    // The closing procedure comes first, while the host is there and the form's own handler has
    // not yet run.
    Call("OnKorScrSys_FormKapanis", sender, TFailure::Told);
    host.reset();  // while the form is whole: the script's objects may have last words
    formsOwnDestroy(sender);
}

// Lists procedures that look like handlers but would never be hooked. With no edit9 on the form,
// "edit9_onexit" is listed, while a helper without "_on" is not.
QStringList UnfitProcedures(TBasisKorForm& form, const TCompiledScript& script)
{
    QStringList unfit = ProceduresOf(script);
    unfit.removeIf([&](const QString& name) {
        return !name.contains("_on") || name == MenuProcedure || EventNamed(form, name).component;
    });
    return unfit;
}
