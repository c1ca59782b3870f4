/*
 * Runs the statements of a parsed script. RunBlock calls Run on one statement after another with a
 * shared Frame, and compound statements call RunBlock again for their bodies. A Flow other than
 * Next travels outward until a loop it is meant for turns it back into Next. Errors travel as
 * exceptions: the innermost RunBlock or condition gives them a place and, while the frame's
 * resumeNext is set, stores them in the machine's err instead of passing them on.
 */
#include "platform/script/statements.h"
#include "platform/base/errors.h"
#include "platform/script/machine.h"
#include <QScopedValueRollback>

namespace script {
void RaiseAgainAt(TScriptPlace place)
{
    const auto raise = [&](EScriptError error) {
        error.Place = place;
        error.Cause = std::current_exception();
        throw error;
    };
    try {
        throw;
    } catch (EScriptError& error) {
        // The innermost statement that fails gives the place; callers further out find a line
        // already set and leave it.
        if (!error.Place.Line)
            error.Place = place;
        throw;
    } catch (const EScriptStopped&) {
        throw;
    } catch (const EAbort&) {
        throw;
    } catch (const std::bad_alloc&) {
        raise(MakeError(OutOfMemory));
    } catch (const std::exception& error) {
        raise({ObjectFailed, QString::fromUtf8(error.what()), "Korvan"});
    }
    std::terminate();
}

// Inside a catch block. Under On Error Resume Next the error goes into Err, and the script goes on.
static void Resume(Frame& frame, TScriptPlace place)
{
    if (!frame.resumeNext)
        RaiseAgainAt(place);
    try {
        // A stop or an abort is no EScriptError and flies past the handler below, so On Error
        // Resume Next can't swallow it.
        RaiseAgainAt(place);
    } catch (const EScriptError& error) {
        TScriptErrorState& err = frame.machine.err;
        err = {error.Number, error.Description, error.Source, err.HelpFile, err.HelpContext, error.Place};
    }
}

Flow RunBlock(const Block& block, Frame& frame)
{
    for (const Statement* statement : block) {
        try {
            if (const Flow flow = statement->Run(frame); flow != Flow::Next)
                return flow;
        } catch (const std::exception&) {
            Resume(frame, statement->place);
        }
        frame.machine.TerminateDying();
    }
    return Flow::Next;
}

// Null is not true. Where a condition fails and the script goes on, the next statement is the first that it guards.
static bool Holds(const Expression& condition, Frame& frame, bool afterError = true)
{
    try {
        const TScriptValue value = condition.Value(frame);
        if (value.IsWhole())
            return value.RawWhole();
        const TScriptValue plain = value.Plain();
        return !plain.IsNull() && plain.ToBool();
    } catch (const std::exception&) {
        Resume(frame, condition.place);
        return afterError;
    }
}

Flow Assignment::Run(Frame& frame) const
{
    target->Put(frame, nullptr, joined ? joined->Join(frame, target->Variable(frame)) : value->Value(frame), access);
    return Flow::Next;
}

Flow CallStatement::Run(Frame& frame) const
{
    target->Call(frame, args);
    return Flow::Next;
}

Flow If::Run(Frame& frame) const
{
    for (const Branch& branch : branches)
        if (!branch.condition || Holds(*branch.condition, frame))
            return RunBlock(branch.body, frame);
    return Flow::Next;
}

Flow Select::Run(Frame& frame) const
{
    // Evaluated once. The first Case that fits wins, and an error in a value leaves the whole
    // Select, as nothing here catches it.
    const TScriptValue value = subject->Value(frame).Plain();
    for (const Case& one : cases) {
        const auto fits = [&](const auto& other) {
            return Compare(value, other.first->Value(frame), other.second) == 0;
        };
        if (one.values.empty() || std::ranges::any_of(one.values, fits))
            return RunBlock(one.body, frame);
    }
    return Flow::Next;
}

Flow Loop::Run(Frame& frame) const
{
    const auto goesOn = [&](bool afterError) {
        // Comparing with until twice cancels out: after a failed test the result is afterError,
        // for While as for Until. So a test at the top enters the body and one at the bottom ends
        // the loop.
        return !condition || Holds(*condition, frame, afterError != until) != until;
    };
    while (!testsFirst || goesOn(true)) {
        frame.machine.Tick();
        if (const Flow flow = RunBlock(body, frame); flow != Flow::Next)
            return flow == Flow::ExitDo && isDo ? Flow::Next : flow;
        if (!testsFirst && !goesOn(false))
            break;
    }
    return Flow::Next;
}

static TScriptValue& VariableOf(const Name& name, Frame& frame)
{
    TScriptValue* variable = name.Variable(frame);
    if (!variable)
        Raise(IllegalAssignment, name.spelled);
    return *variable;
}

Flow For::Run(Frame& frame) const
{
    // The limits and the step are read once, before the counter changes. 10 To 1 Step -3 runs for
    // 10, 7, 4 and 1 and leaves -2 in the counter.
    const TScriptValue from = first->Value(frame).ToNumber(), to = last->Value(frame).ToNumber();
    const TScriptValue by = step ? step->Value(frame).ToNumber() : TScriptValue::Whole(vbInteger, 1);
    const auto beyond = by.ToDouble() < 0 ? std::partial_ordering::less : std::partial_ordering::greater;
    TScriptValue& value = VariableOf(*counter, frame);
    for (value = from; Compare(value, to, Mixed::AsNumbers) != beyond; value = Add(value.ToNumber(), by)) {
        frame.machine.Tick();
        if (const Flow flow = RunBlock(body, frame); flow != Flow::Next)
            return flow == Flow::ExitFor ? Flow::Next : flow;
    }
    return Flow::Next;
}

Flow ForEach::Run(Frame& frame) const
{
    // One more holder of the array: if the body writes to the script's array, ArrayToChange copies
    // it and this loop keeps the old items.
    TScriptValue all = collection->Value(frame);
    if (all.IsObject())
        all = all.ToObject().Enumerate();
    if (!all.IsArray())
        Raise(NotACollection);
    TScriptValue& variable = VariableOf(*item, frame);
    for (const TScriptValue& value : all.ToArray().Items) {
        variable = value;
        frame.machine.Tick();
        if (const Flow flow = RunBlock(body, frame); flow != Flow::Next)
            return flow == Flow::ExitFor ? Flow::Next : flow;
    }
    // Only a loop that ran to its end empties the variable; Exit For keeps the last item.
    variable = {};
    return Flow::Next;
}

Flow With::Run(Frame& frame) const
{
    // Keeps the object alive while frame.with points here; the rollback brings back the outer With
    // however the body ends.
    const TScriptValue held = object->Value(frame);
    const QScopedValueRollback inner(frame.with, &held);
    return RunBlock(body, frame);
}

Flow ReDim::Run(Frame& frame) const
{
    std::vector<int> sizes;
    // An upper bound becomes a size: a(1, 3) gives 2 and 4. The minimum keeps the + 1 from
    // overflowing.
    for (const Expression* bound : bounds)
        sizes.push_back(std::min(bound->Value(frame).ToInt(), INT32_MAX - 1) + 1);
    TScriptValue& variable = array->Declared(frame);
    if (variable.FixedSize)
        Raise(ArrayIsFixed);
    if (preserve && variable.IsArray())
        variable.ArrayToChange().Resize(sizes);
    else
        variable = TScriptValue(new TScriptArray(sizes));
    return Flow::Next;
}

Flow OnError::Run(Frame& frame) const
{
    frame.resumeNext = resumeNext;
    frame.machine.err = {};
    return Flow::Next;
}
}
