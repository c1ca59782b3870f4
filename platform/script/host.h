// What runs a company's VBScript. A host is cheap to make and belongs to one thread; a compiled script serves any
// number of hosts at once.
#pragma once
#include "platform/script/formats.h"
#include "platform/script/object.h"
#include <chrono>
#include <functional>
#include <memory>

namespace script {
struct Program;
class Machine;
}

using TCompiledScript = std::shared_ptr<const script::Program>;
TCompiledScript CompileScript(const QString& text);       // raises EScriptError with the place of the first mistake
QStringList ProceduresOf(const TCompiledScript& script);  // outside its classes, in small letters

struct TScriptErrorState {
    int Number = 0;
    QString Description{}, Source{}, HelpFile{};
    int HelpContext = 0;
    TScriptPlace Place{};
};

// All that runs a script raises EScriptError or EScriptStopped, or lets the EAbort of an object through. The host stays
// usable. It may be reset or destroyed by the script that it is running.
class TScriptHost {
public:
    TScriptHost();
    TScriptHost(const TScriptHost&) = delete;
    ~TScriptHost();

    void AddObject(const QString& name, const TScriptValue& object, bool addMembers = false);
    void AddObjectMaker(const QString& name, std::function<TScriptValue()> make);  // runs when the name is first used
    void Reset();  // forgets code, variables and objects

    void Execute(const TCompiledScript& script);
    void ExecuteStatement(const QString& code) { Execute(CompileScript(code)); }
    TScriptValue Eval(const QString& expression);
    int ParameterCount(const QString& procedure) const;  // -1: the script has none of that name
    // The arguments come back as the procedure left them.
    TScriptValue Run(const QString& procedure, std::span<TScriptValue> args = {});
    TScriptValue CodeObject() const { return machine; }  // the script's public names as the members of an object

    const TScriptLocale* Locale = &TScriptLocale::Turkish();  // until the script sets another
    int TimeOut = -1;                                         // milliseconds for each call from outside; -1: no limit
    std::function<bool(std::chrono::milliseconds running)> KeepRunning;  // asked often; false stops the script
    bool AllowUI = false;
    std::function<int(const QString& prompt, int buttons, const QString& title)> OnMsgBox;  // the language's numbers
    std::function<std::optional<QString>(const QString& prompt, const QString& title, const QString& proposed)>
        OnInputBox;
private:
    script::Machine& Machine() const;
    TScriptValue machine;
};
