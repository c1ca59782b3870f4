// Types, arrays, errors, code at run time, and the user.
#include "platform/script/library/library.h"
#include "platform/script/machine.h"
#include "platform/script/operators.h"

namespace script {
namespace {
// A thin handle on the error state of a machine. Each use of Err in a script makes a new one, and
// all of them read and write the same state.
class ErrObject : public TScriptObject {
public:
    explicit ErrObject(Machine& of) : held(&of), state(of.err) {}
    // The address of the shared state, not of this handle, so that two handles from one machine
    // count as the same object.
    const void* Identity() const override { return &state; }
    const TScriptMembers& Members() const override
    {
        using Text = std::optional<QString>;
        static const TScriptMembers members("ErrObject",
            {{"Number", [](ErrObject& e) { return e.state.Number; }, [](ErrObject& e, int n) { e.state.Number = n; }},
                {"Description", [](ErrObject& e) { return e.state.Description; },
                    [](ErrObject& e, QString text) { e.state.Description = text; }},
                {"Source", [](ErrObject& e) { return e.state.Source; },
                    [](ErrObject& e, QString text) { e.state.Source = text; }},
                {"HelpFile", [](ErrObject& e) { return e.state.HelpFile; },
                    [](ErrObject& e, QString text) { e.state.HelpFile = text; }},
                {"HelpContext", [](ErrObject& e) { return e.state.HelpContext; },
                    [](ErrObject& e, int n) { e.state.HelpContext = n; }},
                {"Clear", [](ErrObject& e) { e.state = {}; }},
                {"Raise",
                    [](ErrObject& e, int number, Text source, Text description, Text file, std::optional<int> context) {
                        // An argument left out keeps what the state already holds. The help fields
                        // are written to the state here, while number, source and description
                        // travel in the exception.
                        e.state.HelpFile = file.value_or(e.state.HelpFile);
                        e.state.HelpContext = context.value_or(e.state.HelpContext);
                        e.Throw(number, source.value_or(e.state.Source), description.value_or(e.state.Description));
                    }}},
            "Number");
        return members;
    }
private:
    [[noreturn]] static void Throw(int number, const QString& source, const QString& description)
    {
        // Negative numbers pass, as scripts raise their own errors from vbObjectError:
        // vbObjectError + 1 is -2147221503.
        if (number == 0 || number > 65535)
            Raise(InvalidCall);
        // An empty description is replaced by the usual one for the number, and an empty source by
        // the one that the engine's own errors bear.
        throw EScriptError(number, description.isEmpty() ? Describe(number) : description,
            source.isEmpty() ? MakeError(InvalidCall).Source : source);
    }
    // Holds the machine, because state refers to a part of it.
    const TScriptValue held;
    TScriptErrorState& state;
};

class Reference : public TScriptObject {  // to a procedure, from GetRef
public:
    // Follows both pointers of the routine unchecked, so it may only be given a Global of the kind
    // Routine; GetRef sees to that.
    Reference(Machine& of, const Global& routine)
        : held(&of), machine(of), procedure(*routine.procedure), code(*routine.code)
    {}
    // Two references to one procedure count as the same object.
    const void* Identity() const override { return &procedure; }
    const TScriptMembers& Members() const override
    {
        static const TScriptMembers members("Object",
            {{"Call",
                [](Reference& r, TScriptArgs args) {
                    // Must have a name: an unnamed Entry would end with its own statement, before
                    // the call is made.
                    const Machine::Entry entry(r.machine);
                    return r.machine.Call(r.procedure, r.code, nullptr, args);
                }}},
            "Call");
        return members;
    }
private:
    const TScriptValue held;
    Machine& machine;
    const Procedure& procedure;
    Linked& code;
};

TScriptValue GetRef(Machine& machine, const QString& name)
{
    const Global* global = machine.FindDeclared(Key(name));
    // A name that is unknown and one that is declared as something else fail alike.
    if (!global || global->kind != Global::Routine)
        Raise(InvalidCall, "GetRef");
    return new Reference(machine, *global);
}

// A mistake in such a text is one of the statement that runs it.
TScriptValue RunText(Machine& machine, const QString& text, bool isExpression, bool global)
{
    // Local text is compiled for the caller's procedure, takes over its explicitOnly setting and
    // runs in its frame. Global text gets none of the three. The frame is read before Run, and
    // there must be one.
    Frame& caller = *machine.current;
    try {
        return machine.Run(Compile({text, isExpression, global ? nullptr : caller.procedure,
                               !global && caller.code->program->explicitOnly}),
            global ? nullptr : &caller);
    } catch (EScriptError& error) {
        // Also clears the place of an error raised while the text runs, since Run is inside the
        // try. The error is caught by reference, so the bare throw passes on the changed one.
        error.Place = {};
        throw;
    }
}

QString TypeName(const TScriptValue& value)
{
    // Indexed by the type number, so the order is fixed. "Nothing" stands at the place of objects,
    // as one that is set has answered with its own name before. Arrays and Byte lie beyond the end
    // of the table and must be tested first.
    static constexpr const char* names[] = {"Empty", "Null", "Integer", "Long", "Single", "Double", "Currency", "Date",
        "String", "Nothing", "Error", "Boolean"};
    if (value.IsObject() && value.RawObject())
        return value.RawObject()->TypeName();
    return value.IsArray() ? "Variant()" : value.Type() == vbByte ? "Byte" : names[value.Type()];
}

// Functions that ask for a type look through an object to its default member, where it has one.
TScriptValue Inner(const TScriptValue& value)
{
    const TScriptObject* object = value.IsObject() ? value.RawObject() : nullptr;
    try {
        return object && object->Has({}) ? value.Plain() : value;
    } catch (const EScriptError& error) {
        // A default member that wants arguments cannot be read like this; the object then stands
        // for itself. Other errors from reading it go on to the script.
        if (error.Number != WrongArguments)
            throw;
        return value;
    }
}

bool IsNumeric(const TScriptValue& value)
{
    // A text counts if it can be read as a number, and Empty counts too. Dates are shut out by
    // name, since they are kept as real numbers.
    return value.Type() == vbString
        ? ParseNumber(value.RawText()).has_value()
        : value.Type() != vbDate
            && (value.IsEmpty() || value.IsWhole() || value.IsReal() || value.Type() == vbCurrency);
}

int SizeOf(const TScriptValue& array, std::optional<int> dimension)
{
    // The copy needs a name, as sizes refers into the array that it holds.
    const TScriptValue plain = array.Plain();
    const std::vector<int>& sizes = plain.ToArray().Sizes;
    // Dimensions count from 1, and 1 is taken when none is given. An array without sizes fails for
    // every dimension.
    if (dimension.value_or(1) < 1 || dimension.value_or(1) > int(sizes.size()))
        Raise(SubscriptOutOfRange);
    return sizes[size_t(dimension.value_or(1) - 1)];
}

void Erase(TScriptArgs arrays)
{
    for (int i = 0; i < arrays.Count(); i++) {
        TScriptValue& variable = arrays[i];
        // Flag and sizes are copied out before the variable is overwritten. An array of fixed size
        // is replaced by a fresh one of the same sizes, any other by one without sizes. The flag
        // is then set again on the new value.
        const bool fixed = variable.FixedSize;
        const std::vector<int> sizes = variable.ToArray().Sizes;
        variable = TScriptValue(fixed ? new TScriptArray(sizes) : new TScriptArray);
        variable.FixedSize = fixed;
    }
}

int SetLocale(Machine& machine, const TScriptValue& wanted)
{
    const TScriptValue given = wanted.Plain();
    // A text that reads as a number is looked up as a number, any other by name. Zero means the
    // host's locale if there is a host; without one it is looked up like other numbers.
    const TScriptLocale* locale = !IsNumeric(given) ? TScriptLocale::Find(given.ToText())
        : given.ToInt() == 0 && machine.host
        ? machine.host->Locale
        : TScriptLocale::Find(given.ToInt());
    if (!locale)
        Raise(UnknownLocale);
    // Reached only with a known locale, so a failed call changes nothing. The current locale and
    // the machine's own have to change together; the result is the number of the one before.
    TScriptLocale::Current() = locale;
    return std::exchange(machine.locale, locale)->Id;
}

// A copy of the function: the host may go while the user thinks.
template <class F> F Dialog(const Machine& machine, F TScriptHost::*function, const char* name)
{
    // The tests run from left to right, so the host is looked into only when there is one. A
    // missing handler is refused just like a ban on dialogs, under the name of the function
    // called.
    if (!machine.host || !machine.host->AllowUI || !(machine.host->*function))
        Raise(PermissionDenied, name);
    return machine.host->*function;
}

TScriptMembers GeneralFunctions(const TScriptMembers& before)
{
    using Value = TScriptValue;
    using Text = std::optional<QString>;
    // Most questions about a type go through Inner, but TypeName and IsObject look at the value
    // itself, so that an object is still seen as one.
    return {"",
        {{"VarType", [](Value v) { return Integer(Inner(v).Type()); }},
            {"TypeName", [](Value v) { return TypeName(v); }}, {"IsArray", [](Value v) { return Inner(v).IsArray(); }},
            {"IsEmpty", [](Value v) { return Inner(v).IsEmpty(); }},
            {"IsNull", [](Value v) { return Inner(v).IsNull(); }}, {"IsObject", [](Value v) { return v.IsObject(); }},
            {"IsNumeric", [](Value v) { return IsNumeric(Inner(v)); }},
            {"IsDate",
                [](Value v) {
                    v = Inner(v);
                    return v.Type() == vbDate || (v.Type() == vbString && ParseDate(v.RawText()));
                }},
            {"Array",
                [](TScriptArgs args) {
                    std::vector<Value> items;
                    for (int i = 0; i < args.Count(); i++)
                        items.push_back(args[i]);
                    return items;
                }},
            {"LBound", [](Value array, std::optional<int> dimension) { return SizeOf(array, dimension) * 0; }},
            {"UBound", [](Value array, std::optional<int> dimension) { return SizeOf(array, dimension) - 1; }},
            {"Erase", [](TScriptArgs arrays) { Erase(arrays); }},
            {"Err", [](Machine& m, TScriptArgs args) { return ItemOf(new ErrObject(m), args); }},
            {"Eval", [](Machine& m, QString text) { return RunText(m, text, true, false); }},
            {"Execute", [](Machine& m, QString text) { RunText(m, text, false, false); }},
            {"ExecuteGlobal", [](Machine& m, QString text) { RunText(m, text, false, true); }},
            {"GetRef", [](Machine& m, QString name) { return GetRef(m, name); }},
            // A script has no way to files or processes but those that the program shows it.
            {"CreateObject",
                [](QString name, Text server) {
                    // Names are compared after Key(), so the script may write them in any case.
                    // Naming a server is refused even for the two known classes.
                    if (!server.value_or("").isEmpty()
                        || (Key(name) != u"scripting.dictionary" && Key(name) != u"vbscript.regexp"))
                        Raise(CannotCreateObject, name);
                    return Key(name) == u"vbscript.regexp" ? NewRegExp() : NewDictionary();
                }},
            {"GetObject", [](TScriptArgs) { Raise(CannotCreateObject); }},
            {"LoadPicture", [](TScriptArgs) { Raise(PermissionDenied, "LoadPicture"); }},
            {"GetLocale", [](Machine& m) { return m.locale->Id; }},
            {"SetLocale", [](Machine& m, Value locale) { return SetLocale(m, locale); }},
            {"ScriptEngine", [] { return "VBScript"; }}, {"ScriptEngineMajorVersion", [] { return 5; }},
            {"ScriptEngineMinorVersion", [] { return 8; }}, {"ScriptEngineBuildVersion", [] { return 1; }},
            {"MsgBox",
                [](Machine& m, QString prompt, std::optional<int> buttons, Text title, TScriptArgs) {
                    return Dialog(m, &TScriptHost::OnMsgBox, "MsgBox")(prompt, buttons.value_or(0), title.value_or(""));
                }},
            {"InputBox",
                [](Machine& m, QString prompt, Text title, Text proposed, TScriptArgs) {
                    const Text typed = Dialog(m, &TScriptHost::OnInputBox, "InputBox")(
                        prompt, title.value_or(""), proposed.value_or(""));
                    // No answer from the host becomes Empty, while a text of no length stays a
                    // text, so a script can tell the two apart.
                    return typed ? Value(*typed) : Value();
                }}},
        nullptr, &before};
}
}

const TScriptMember* Builtin(const QString& key)
{
    // Built once, at the first call, from the inside out: each group receives the one before it,
    // from numbers through texts and dates to the general functions. A new group has to be added
    // to this chain to be found.
    static const TScriptMembers all = GeneralFunctions(DateFunctions(TextFunctions(NumberFunctions())));
    return all.Find(key);
}
}
