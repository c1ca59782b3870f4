/*
 * Joins a host to the machine that runs its scripts. The machine lives in a script value; the
 * calls that run code take it once, hold an Entry during the run and pass the work on. Names go
 * through Key both when they are declared and when they are looked up, so the two must stay alike.
 */
#include "platform/script/host.h"
#include "platform/script/machine.h"
#include "platform/script/statements.h"

using script::Global;
using Entry = script::Machine::Entry;

TCompiledScript CompileScript(const QString& text) { return script::Compile({text}); }

QStringList ProceduresOf(const TCompiledScript& script)
{
    QStringList keys;
    for (const auto& procedure : script->procedures)
        if (!procedure->owner)
            keys += procedure->key;
    return keys;
}

TScriptHost::TScriptHost() : machine(new script::Machine(*this)) {}

// CodeObject gives out this same value, and the machine was built with a reference to the host
// that now ends, so it is closed explicitly.
TScriptHost::~TScriptHost() { Machine().Close(); }

script::Machine& TScriptHost::Machine() const { return *static_cast<script::Machine*>(machine.RawObject()); }

void TScriptHost::AddObject(const QString& name, const TScriptValue& object, bool addMembers)
{
    Machine().Declare(script::Key(name)) = {.kind = Global::Constant, .isPublic = false, .value = object};
    if (addMembers)
        Machine().AddMembers(object);
}

void TScriptHost::AddObjectMaker(const QString& name, std::function<TScriptValue()> make)
{
    Machine().Declare(script::Key(name)) = {.kind = Global::Constant, .isPublic = false, .make = std::move(make)};
}

void TScriptHost::Reset()
{
    // The new machine is in place before the old one closes, and old holds that one until Close
    // has returned.
    const TScriptValue old = std::exchange(machine, new script::Machine(*this));
    static_cast<script::Machine*>(old.RawObject())->Close();
}

void TScriptHost::Execute(const TCompiledScript& script)
{
    // The script may reset the host, after which Machine() gives another machine; running stays
    // with the one that was entered.
    script::Machine& running = Machine();
    const Entry entry(running);
    running.Run(script);
}

TScriptValue TScriptHost::Eval(const QString& expression)
{
    script::Machine& running = Machine();
    const Entry entry(running);
    try {
        return running.Run(script::Compile({.text = expression, .isExpression = true}));
    } catch (...) {
        script::RaiseAgainAt({1, 1});
    }
}

int TScriptHost::ParameterCount(const QString& procedure) const
{
    const Global* global = Machine().FindDeclared(script::Key(procedure));
    // A declared name that is no routine gives -1 too; 0 means a routine without parameters.
    return global && global->kind == Global::Routine ? int(global->procedure->byValue.size()) : -1;
}

TScriptValue TScriptHost::Run(const QString& procedure, std::span<TScriptValue> args)
{
    script::Machine& running = Machine();
    const Global* global = running.FindDeclared(script::Key(procedure));
    if (!global || global->kind != Global::Routine)
        script::Raise(script::NoSuchMember, procedure);
    const Entry entry(running);
    return running.Call(*global->procedure, *global->code, nullptr, TScriptArgList(args));
}
