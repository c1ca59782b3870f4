/*
 * Evaluates, calls and assigns through the nodes of a script's expression tree. Variable returns a
 * pointer to storage or null; on null a node falls back to a computed value or, for a Name, to
 * Use. Call passes its arguments through Arguments and ends in After, which copies changed array
 * items back. Put hands on the assigned value as the last argument, and Storage finds the array to
 * change in place for nested indexes. The order of evaluation matters, because evaluating a part
 * may run script that changes variables.
 */
#include "platform/script/expressions.h"
#include "platform/script/library/library.h"
#include "platform/script/machine.h"

namespace script {
namespace {
// A variable is handed over itself. An item of an array is copied in and back, since the array may change meanwhile.
class Arguments {
public:
    // values gets its full size here and does not grow, since places and items point into it.
    // Arguments are evaluated from left to right. last, the value of an assignment, goes behind
    // them without being copied.
    Arguments(Frame& frame, const Expressions& given, TScriptValue* last = nullptr) : values(qsizetype(given.size()))
    {
        for (qsizetype i = 0; i < values.size(); i++) {
            const Expression& argument = *given[size_t(i)];
            TScriptValue* variable = argument.Variable(frame);
            if (!variable && !TakeItem(frame, argument, values[i]))
                values[i] = argument.Value(frame);
            places.push_back(variable ? variable : &values[i]);
        }
        if (last)
            places.push_back(last);
    }
    operator TScriptArgs() const { return {places.data(), size_t(places.size())}; }

    // The result is a parameter, so the call has ended before the copies go back. An untouched
    // copy is skipped, or it would undo what the call wrote to the array directly. The array may
    // have been replaced or shortened meanwhile, hence the checks on its type and size.
    TScriptValue After(TScriptValue result)
    {
        for (Item& item : items)
            if (!item.copy->SameAs(item.before) && item.array->IsArray()
                && item.place < item.array->ToArray().Items.size())
                item.array->ArrayToChange().Items[item.place] = *item.copy;
        return result;
    }
private:
    bool TakeItem(Frame& frame, const Expression& argument, TScriptValue& copy)
    {
        if (argument.depth == 1 || typeid(argument) != typeid(Apply))
            return false;
        const auto& apply = static_cast<const Apply&>(argument);
        TScriptValue* array = apply.target->Variable(frame);
        // The name of the running function is left out, since brackets after it call the function
        // again.
        if (!array || !array->IsArray() || apply.args.empty() || apply.target->IsResult())
            return false;
        const size_t place = PlaceIn(*array, Arguments(frame, apply.args));
        copy = array->ToArray().Items[place];
        items.push_back({array, place, &copy, copy});
        return true;
    }
    struct Item {
        TScriptValue* array;
        size_t place;
        TScriptValue* copy;
        TScriptValue before;
    };
    QVarLengthArray<TScriptValue, 4> values;
    QVarLengthArray<TScriptValue*, 5> places;
    std::vector<Item> items;
};

const Expressions NoArguments;

std::vector<TScriptValue> PlainValues(Frame& frame, const Expressions& given)
{
    std::vector<TScriptValue> values;
    for (const Expression* argument : given)
        values.push_back(argument->Value(frame).Plain());
    return values;
}
}

TScriptValue Expression::Call(Frame& frame, const Expressions& args) const
{
    const TScriptValue target = Value(frame);
    Arguments given(frame, args);
    return given.After(target.IsObject() ? target.ToObject().Invoke({}, saGet, given) : ItemOf(target, given));
}

void Expression::Put(Frame& frame, const Expressions* args, TScriptValue value, TScriptAccess access) const
{
    if (!args)
        Raise(IllegalAssignment);
    if (access == saLet && value.IsObject())  // no script may run once the array has been found
        value = value.Plain();
    // The indexes are worked out before Storage looks for the array, so that the reference it
    // returns is used at once. spare holds the value where there is no variable.
    std::vector<TScriptValue> given = PlainValues(frame, *args);
    given.push_back(std::move(value));
    TScriptValue spare;
    PutItem(Storage(frame, spare), access, TScriptArgList(given));
}

TScriptValue& Expression::Storage(Frame& frame, TScriptValue& spare) const
{
    TScriptValue* variable = Variable(frame);
    return variable ? *variable : spare = Value(frame);
}

// --- names

// A name that nobody declared is a new variable: of the procedure that uses it, else of the script.
TScriptValue* Name::OuterVariable(Frame& frame, bool create) const
{
    // Names already added to this frame come first, then globals, then built-in names. A global
    // that is no variable gives null and is left to Use.
    if (frame.added)
        if (const auto found = frame.added->find(key); found != frame.added->end())
            return &found->second;
    if (Global* known = frame.machine.Find(*frame.code, global))
        return known->kind == Global::Variable ? &known->value : nullptr;
    if (builtin || builtinConstant)
        return nullptr;
    // Declared passes create and so gets past the rule that variables must be declared.
    if (!create && frame.code->program->explicitOnly)
        Raise(UndefinedVariable, spelled);
    if (!frame.procedure)
        return &frame.machine.Declare(key).value;
    return slot >= 0 ? frame.places[slot] : &frame.Added(key);
}

TScriptValue* Name::Variable(Frame& frame) const
{
    switch (kind) {
    case Local:
    case Result: return frame.places[slot];
    case Field: return &frame.self->fields[size_t(slot)];
    case Outer: return OuterVariable(frame, false);
    default: return nullptr;
    }
}

TScriptValue& Name::Declared(Frame& frame) const
{
    TScriptValue* variable = kind == Outer ? OuterVariable(frame, true) : Variable(frame);
    if (!variable)
        Raise(IllegalAssignment, spelled);
    return *variable;
}

// Whatever is no variable.
TScriptValue Name::Use(Frame& frame, TScriptAccess access, TScriptArgs args) const
{
    if (kind == Routine)
        return frame.self->Use(*member, spelled, access, args);
    Machine& machine = frame.machine;
    Global* known = kind == Outer ? machine.Find(*frame.code, global) : nullptr;
    if (known && known->kind == Global::MemberOfValue)
        return TScriptValue(known->value).ToObject().Invoke(key, access, args);
    // Made on first use. The function is copied, so it survives a change to make while it runs;
    // make is cleared afterwards, so one that throws is tried again next time.
    if (known && known->make) {
        known->value = std::function(known->make)();
        known->make = nullptr;
    }
    if (access != saGet) {
        TScriptValue object = known ? known->value
            : kind == Outer && key == u"err"
            ? builtin->Get(machine, {}, key)
            : constant;
        // An assignment to something that is no variable has to go to an object. Set with the
        // value alone would replace the name itself and is refused.
        if (!object.IsObject() || (access == saSet && args.Count() == 1))
            Raise(IllegalAssignment, spelled);
        PutItem(object, access, args);
        return {};
    }
    if (kind == Constant)
        return ItemOf(constant, args);
    // Callers ask Variable first. With no global known it returns null here just for built-in
    // names, so one of the two pointers is set.
    if (!known)
        return builtin ? builtin->Get(machine, args, spelled) : ItemOf(*builtinConstant, args);
    if (known->kind == Global::ClassName)
        Raise(TypeMismatch, spelled);
    if (known->kind == Global::Routine)
        return machine.Call(*known->procedure, *known->code, nullptr, args);
    return ItemOf(known->value, args);
}

TScriptValue Name::Value(Frame& frame) const
{
    if (kind == Local)
        return *frame.places[slot];
    const TScriptValue* variable = Variable(frame);
    return variable ? *variable : Use(frame, saGet, {});
}

TScriptValue Name::Call(Frame& frame, const Expressions& args) const
{
    TScriptValue* variable = kind == Result ? nullptr : Variable(frame);
    Arguments given(frame, args);
    if (kind == Result)  // with brackets, its own name calls the function again
        return given.After(frame.machine.Call(*frame.procedure, *frame.procedureCode, frame.self, given));
    if (!variable)
        return given.After(Use(frame, saGet, given));
    // The copy holds the object while it runs, even if the script assigns to the variable.
    if (variable->IsObject())
        return given.After(TScriptValue(*variable).ToObject().Invoke({}, saGet, given));
    if (!variable->IsArray())
        Raise(TypeMismatch, spelled);
    return ItemOf(*variable, given);
}

void Name::Put(Frame& frame, const Expressions* args, TScriptValue value, TScriptAccess access) const
{
    TScriptValue* variable = Variable(frame);
    if (variable && !args) {
        *variable = access == saLet && !value.IsObject() ? std::move(value) : Assignable(value, access);
        return;
    }
    const Arguments given(frame, args ? *args : NoArguments, &value);
    if (!variable)
        Use(frame, access, given);
    else if (variable->IsArray() || variable->IsObject())
        PutItem(*variable, access, given);
    else
        Raise(TypeMismatch, spelled);
}

// --- objects

TScriptValue Me::Value(Frame& frame) const
{
    // Outside a class, the machine itself stands for Me.
    return frame.self ? static_cast<TScriptObject*>(frame.self) : &frame.machine;
}

TScriptValue New::Value(Frame& frame) const
{
    // A class of the script goes before the built-in one, even when it is called RegExp.
    const Global* known = frame.machine.FindDeclared(className->key);
    if (known && known->kind == Global::ClassName)
        return frame.machine.Create(*known);
    if (className->key != u"regexp")
        Raise(UndefinedClass, className->spelled);
    return NewRegExp();
}

TScriptValue Member::Object(Frame& frame) const
{
    // With no object written, the value of With is used. If there is neither, the error is
    // UnqualifiedReference; if the value is no object or an empty reference, it is ObjectRequired,
    // with the name where a plain name was written.
    TScriptValue value = object ? object->Value(frame) : frame.with ? *frame.with : TScriptValue();
    if (!value.IsObject() || !value.RawObject()) {
        const auto* name = dynamic_cast<const Name*>(object);
        Raise(object || frame.with ? ObjectRequired : UnqualifiedReference, name ? name->spelled : QString());
    }
    return value;
}

TScriptValue Member::Call(Frame& frame, const Expressions& args) const
{
    // held keeps the object alive while the arguments are evaluated and the call runs.
    const TScriptValue held = Object(frame);
    Arguments given(frame, args);
    return given.After(held.RawObject()->Invoke(key, saGet, given));
}

void Member::Put(Frame& frame, const Expressions* args, TScriptValue value, TScriptAccess access) const
{
    const TScriptValue held = Object(frame);
    if (access == saSet && !value.IsObject())
        Raise(ObjectRequired);
    held.RawObject()->Invoke(key, access, Arguments(frame, args ? *args : NoArguments, &value));
}

void Apply::Put(Frame& frame, const Expressions* more, TScriptValue value, TScriptAccess access) const
{
    // For a(1)(2) = v the outer node passes (2) to the node a(1), which comes here with more set
    // and lets its own Storage find the inner array.
    if (more)
        Expression::Put(frame, more, std::move(value), access);
    else
        target->Put(frame, &args, std::move(value), access);
}

// rows(1)(2) = value changes the inner array where it lies.
TScriptValue& Apply::Storage(Frame& frame, TScriptValue& spare) const
{
    // The innermost target decides: unless it is a variable holding an array, the whole expression
    // is evaluated into spare.
    const Expression* root = target;
    while (const auto* outer = dynamic_cast<const Apply*>(root))
        root = outer->target;
    const TScriptValue* variable = root->IsResult() ? nullptr : root->Variable(frame);
    if (!variable || !variable->IsArray())
        return spare = Value(frame);
    // Indexes come before the search for outer, since script run by them could change the array
    // that the reference points into.
    std::vector<TScriptValue> indexes = PlainValues(frame, args);
    const TScriptArgList given(indexes);
    TScriptValue& outer = target->Storage(frame, spare);
    if (!outer.IsArray())
        return spare = ItemOf(outer, given);
    const size_t item = PlaceIn(outer, given);
    return outer.ArrayToChange().Items[item];
}

// --- operators

TScriptValue Binary::Value(Frame& frame) const
{
    // The left value is copied before the right side runs, so a call there cannot change it.
    const TScriptValue a = left->Value(frame);
    return operation(a, right->Value(frame));
}

// Literals decide: x = 5 compares as numbers, x = "5" as texts and x = y by NumberIsLess. A number
// outweighs a text, so 5 = "5" is AsNumbers. A literal of type vbEmpty counts as no literal.
Mixed HowToCompare(const Expression* a, const Expression* b)
{
    const auto written = [](const Expression* side) {
        const auto* literal = dynamic_cast<const Literal*>(side);
        return literal ? literal->value.Type() : vbEmpty;
    };
    const auto isNumber = [](TVarType type) { return type != vbEmpty && type != vbString; };
    if (isNumber(written(a)) || isNumber(written(b)))
        return Mixed::AsNumbers;
    return written(a) == vbString || written(b) == vbString ? Mixed::AsTexts : Mixed::NumberIsLess;
}

Comparison::Comparison(Test accepts, const Expression* a, const Expression* b)
    : test(accepts), left(a), right(b), mixed(HowToCompare(a, b))
{}

TScriptValue Comparison::Value(Frame& frame) const
{
    const TScriptValue a = left->Value(frame);
    const std::partial_ordering order = Compare(a, right->Value(frame), mixed);
    // Where there is no order the result is Null, not False.
    return order == std::partial_ordering::unordered ? TScriptValue::Null() : TScriptValue(test(order));
}

// In "text = text & more" the variable lets go of its text first, which then grows where it lies.
TScriptValue Concatenation::Join(Frame& frame, TScriptValue* replaced) const
{
    QVarLengthArray<QString, 8> texts;
    int64_t length = 0;
    for (const Expression* part : parts)
        if (const TScriptValue value = part->Value(frame).Plain(); !value.IsNull()) {
            texts.push_back(value.ToText());
            length += texts.back().size();
        }
    // Null parts were skipped above, so the result is Null just when no other part was found.
    if (texts.empty())
        return TScriptValue::Null();
    CheckTextLength(length);
    // Dropped after the parts are read and the length is checked, so text & more still sees the
    // old text and a failed check leaves it in place. With the variable's share gone, += can
    // extend texts[0] without first detaching from it.
    if (replaced && replaced->Type() == vbString)
        *replaced = {};
    for (qsizetype i = 1; i < texts.size(); i++)
        texts[0] += texts[i];
    return std::move(texts[0]);
}
}
