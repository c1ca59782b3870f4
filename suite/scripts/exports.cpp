// What the module asks of the library "Script".
#include "module/core/session/session.h"
#include "module/ui/framework/programs.h"
#include "platform/system/suite_libraries.h"
#include "suite/scripts/form_script.h"
#include "suite/scripts/script_editor.h"
#include "suite/scripts/stored_scripts.h"
#include <QRegularExpression>
#include <mutex>

namespace {
std::mutex enginesGuard;
std::map<int, TFormScript*> engines;

// Returns the number by which the caller later removes the engine, or 0 if the form has no script.
int SetRunTimeScriptEngine(TBasisClass&, TForm& form)
{
    QString text = CachedFormScript(ScriptNameOf(form));
    if (text.isEmpty())  // one for all cards, from the time before each had its own
        text = CachedFormScript(form.ClassName());
    if (text.isEmpty())
        return 0;
    // Counted up before use, so the first number is 1 and 0 stays free for "no script". Being
    // atomic, it needs no lock.
    static std::atomic<int> last;
    const int id = ++last;
    auto* engine = new TFormScript(dynamic_cast<TBasisKorForm&>(form));
    {
        // Held for the map alone. Start runs the script, which may take any time or lead back
        // here, and a std::mutex must not be locked twice by one thread.
        const std::lock_guard lock(enginesGuard);
        engines[id] = engine;
    }
    engine->Start(text);
    return id;
}

void RemoveRunTimeScriptEngine(int id)
{
    std::unique_lock lock(enginesGuard);
    // The entry leaves the map under the lock and is freed after it. A number that is unknown or
    // already removed gives an empty entry, and nothing happens.
    const auto entry = engines.extract(id);
    lock.unlock();
    if (entry)
        entry.mapped()->Free();
}

void OpenScriptDesigner(TBasisClass&, TForm& form)
{
    auto* editor = TForm::New<TScriptEditor>(nullptr, dynamic_cast<TBasisKorForm*>(&form));
    const auto free = qScopeGuard([&] { editor->Free(); });
    editor->ShowModal();
}

// The shared code keeps its variables as long as a form of its thread and session uses it.
class TAppGlobal : public TScriptObject {
public:
    static TScriptValue Of(const QString& text)
    {
        // Shared only for the same thread, session and text, so a changed script gets a fresh
        // object with fresh variables.
        if (inUse && inUse->session == CurrentSession() && inUse->text == text)
            return inUse;
        auto* made = new TAppGlobal(text);
        // Holds the new object while its code runs. If the code throws, inUse still points to what
        // it did before.
        const TScriptValue held(made);
        made->host.ExecuteStatement(text);
        return inUse = made;
    }
    // inUse does not own. An object that was replaced may end after its successor was made, and
    // must not clear the pointer to that one.
    ~TAppGlobal() override { inUse = inUse == this ? nullptr : inUse; }
    const TScriptMembers& Members() const override { return Code().Members(); }
    bool Has(const QString& key) const override { return Code().Has(key); }
    TScriptValue Invoke(const QString& key, TScriptAccess access, TScriptArgs args) override
    {
        return Code().Invoke(key, access, args);
    }
private:
    explicit TAppGlobal(QString code) : text(std::move(code)) {}
    TScriptObject& Code() const { return host.CodeObject().ToObject(); }
    static inline thread_local TAppGlobal* inUse = nullptr;
    const TBasisClass* const session = CurrentSession();
    const QString text;
    KorvanCoreScript host;
};

void GetAppGlobalCodeObject(TScriptValue& code)
{
    if (const QString text = CachedFormScript(AppGlobalScriptName); !text.isEmpty())
        code = TAppGlobal::Of(text);
}

// The stock's code goes in as a value, never as a piece of the script.
QString OtoKodUret(TBasisClass&, const QString& code, const QString& stock)
{
    static const QRegularExpression setsResult(R"(\bResult\s*=)", QRegularExpression::CaseInsensitiveOption);
    const QString text = code.trimmed().replace("($StokKodu)", " KorvanStokKodu ", Qt::CaseInsensitive);
    if (text.isEmpty())
        return {};
    KorvanCoreScript host;
    host.AddObject("KorvanStokKodu", stock);
    // Code that does not set Result is taken as one expression. For ($StokKodu) & "-A" and the
    // stock X1, the host evaluates "" & ( KorvanStokKodu & "-A") and gives X1-A; the brackets keep
    // the expression whole, and the empty text in front makes the answer a text.
    if (!text.contains(setsResult))
        return host.Eval("\"\" & (" + text + ')').ToText();
    host.ExecuteStatement(text);
    return host.Eval("\"\" & Result").ToText();
}

const bool exported = [] {
    const QString library = "Script";
    RegisterExport(library, "SetRunTimeScriptEngine", SetRunTimeScriptEngine);
    RegisterExport(library, "RemoveRunTimeScriptEngine", RemoveRunTimeScriptEngine);
    RegisterExport(library, "OpenScriptDesigner", OpenScriptDesigner);
    RegisterExport(library, "GetAppGlobalCodeObject", GetAppGlobalCodeObject);
    RegisterExport(library, "OtoKodUret", OtoKodUret);
    RegisterExport(library, "WatchScripts", WatchScripts);
    return true;
}();

const TPrograms programs(950, {{1, 980, "Islemler_Mi", "ScriptTanimlari__1__980", 38005, OpenProgram<TScriptEditor>}});
}
