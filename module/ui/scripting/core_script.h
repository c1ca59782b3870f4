// The host through which the module runs VBScript: it knows "KorvanCore", asks the user as the program does, and tells
// a mistake in six lines.
#pragma once
#include "platform/base/errors.h"
#include "platform/base/window_messages.h"
#include "platform/script/host.h"

struct EScriptFailed : EKorvanWarning {
    explicit EScriptFailed(const EScriptError& error);
    const TScriptPlace Place;
};

// Compiled once for all threads, and kept while the text is in use. Raises EScriptFailed.
TCompiledScript CompiledScript(const QString& text);

class KorvanCoreScript : public TScriptHost {
public:
    explicit KorvanCoreScript(bool LoadAppGlobal = false);
    void ExecuteStatement(const QString& statement);
    void Execute(const TCompiledScript& script);
    TScriptValue Eval(const QString& expression);
    TScriptValue Run(const QString& procedure, std::span<TScriptValue> args = {});
    void SetKorvanCoreBeyannameFormHandle(THandle form) { *declarationForm = form; }
private:
    const std::shared_ptr<THandle> declarationForm = std::make_shared<THandle>();
};

TScriptValue CreateCoreScript(bool AddInternalInterface = false);  // a host as an object of another script
using TGetAppGlobalCodeObject = void(TScriptValue& code);          // export of the library "Script"
