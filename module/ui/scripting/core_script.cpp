/*
 * Runs VBScript on top of TScriptHost and turns its failures into the program's own warnings.
 * Statement text goes through a cache of compiled scripts; execution, evaluation and procedure
 * calls then pass through Ran, which takes back approvals left open, and Reported, which
 * translates errors. The constructor sets the locale, the dialogs and the question that can stop a
 * long run. TInnerScript offers such a host to another script, records its last error in one
 * lasting object, and holds the host strongly or weakly, depending on which of them owns the
 * other.
 */
#include "module/ui/scripting/core_script.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/scripting/core_objects.h"
#include "module/ui/scripting/query_objects.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include <QCache>
#include <mutex>

static QString SixLines(const EScriptError& error)
{
    return QStringList{Msg(-2504, "An error occurred in the script."), error.Description,
        Msg(-2200, "Error number") + " : " + QString::number(error.Number),
        QString("%1 %2 : %3 %4")
            .arg(Msg(-2064, "Line"), Msg(-2065, "Column"))
            .arg(error.Place.Line)
            .arg(error.Place.Column),
        Msg(-1739, "Source") + " : " + error.Source, Msg(-201, "Description") + " : " + error.Description}
        .join("\r\n");
}

EScriptFailed::EScriptFailed(const EScriptError& error)
    : EKorvanWarning(SixLines(error).toStdString()), Place(error.Place)
{}

// Only script errors and stops are handled here. Another exception passes through as it is, and so
// does a stop when the background job was not cancelled.
static auto Reported(const auto& work)
{
    try {
        return work();
    } catch (const EScriptError& error) {
        throw EScriptFailed(error);
    } catch (const EScriptStopped&) {
        if (TKorBackgroundWorker::JobOfThreadCancelled())
            Abort();  // the job ends as a cancelled one, not as a failed one
        throw;
    }
}

static TScriptValue Ran(const auto& work)
{
    // Made before the work starts, because it must know how many approvals were open already;
    // those belong to an outer run.
    TApprovalsOfRun approvals;
    const TScriptValue result = Reported(work);
    // End may raise a warning itself, so it comes only after the work has succeeded and cannot
    // hide the script's own error.
    approvals.End();
    return result;
}

// The lock is held during compilation too, so two threads with the same new text compile it once,
// while other texts wait. A text that fails raises before the insert and is compiled afresh at the
// next call.
TCompiledScript CompiledScript(const QString& text)
{
    static std::mutex mutex;
    static QCache<QString, TCompiledScript> known(64);
    const std::lock_guard lock(mutex);
    if (const TCompiledScript* found = known.object(text))
        return *found;
    const TCompiledScript script = Reported([&] { return CompileScript(text); });
    // The cache owns this copy and drops the least recently used one beyond 64 texts, so callers
    // get a value and not a pointer into it.
    known.insert(text, new TCompiledScript(script));
    return script;
}

// --- the user

static const TScriptLocale* SessionLocale()
{
    static const std::map<int, const char*> byCulture{{1, "en-us"}, {3, "ru-ru"}, {4, "az-az"}, {7, "de-de"}};
    // Without a session the number is 0, which is not in the table and so gives Turkish, as other
    // unlisted numbers do.
    const auto found = byCulture.find(CurrentSession() ? CurrentSession()->State().CalismaKulturNumarasi : 0);
    return found == byCulture.end() ? &TScriptLocale::Turkish() : TScriptLocale::Find(found->second);
}

// The program's questions know Yes, No and Cancel; the other buttons of the language are read from those.
static int ScriptMessageBox(const QString& prompt, int buttons, const QString&)
{
    enum { OkOnly, OkCancel, AbortRetryIgnore, YesNoCancel, YesNo, RetryCancel };
    constexpr int Critical = 16, Exclamation = 48;
    // The low three bits choose the buttons and the next group the icon: 52 gives 4, YesNo, and
    // 48, Exclamation. Values 6 and 7 name no set of buttons and are shown with OK alone.
    const int offered = buttons & 7, icon = buttons & 0x70;
    if (offered == OkOnly || offered > RetryCancel) {
        ShowMessageDialog(prompt, icon == Critical ? mkError : icon == Exclamation ? mkWarning : mkNotice);
        return mrOk;
    }
    const int answer = ShowMessageDialog(
        prompt, offered == YesNoCancel || offered == AbortRetryIgnore ? mkYesNoCancel : mkYesNo);
    switch (offered) {
    case OkCancel: return answer == mrYes ? mrOk : mrCancel;
    case RetryCancel: return answer == mrYes ? mrRetry : mrCancel;
    case AbortRetryIgnore: return answer == mrYes ? mrRetry : answer == mrNo ? mrIgnore : mrAbort;
    case YesNo: return answer == mrYes ? mrYes : mrNo;
    default: return answer;
    }
}

static std::optional<QString> ScriptInputBox(const QString& prompt, const QString& title, const QString& proposed)
{
    // Without a title the prompt moves into the caption and is not shown twice. A valid but empty
    // answer stays an empty text; only an invalid one becomes nullopt.
    const QVariant typed = ShowInputBox({.caption = title.isEmpty() ? prompt : title,
        .warning = title.isEmpty() ? QString() : prompt,
        .initial = proposed});
    return typed.isValid() ? std::optional(typed.toString()) : std::nullopt;
}

namespace {
// Who sits at the screen is asked every ten seconds of a script's own work; the time in its dialogs does not count.
struct TPatience {
    bool operator()(std::chrono::milliseconds running)
    {
        using namespace std::chrono_literals;
        if (TKorBackgroundWorker::JobOfThreadCancelled())
            return false;
        // One step counts for at most 500 ms, so a dialog open for a minute adds half a second and
        // not sixty. A negative step means that the running time has started again from a lower
        // value, and the count begins at zero.
        const auto step = running - std::exchange(last, running);
        worked = step < 0ms ? 0ms : worked + std::min<std::chrono::milliseconds>(step, 500ms);
        if (worked < 10s || !Desktop || Desktop->Thread != std::this_thread::get_id())
            return true;
        worked = 0ms;
        // Without a user interface nobody can answer, so the script goes on. Otherwise only a Yes
        // stops it, and the next question needs another ten seconds of work.
        return (CurrentSession() && CurrentSession()->State().NoUIMode)
            || ShowMessageDialog(Msg(38000, "A script has been running for a long time. Stop it?"), mkYesNo) != mrYes;
    }
    std::chrono::milliseconds last{}, worked{};
};
}

// --- the host

KorvanCoreScript::KorvanCoreScript(bool LoadAppGlobal)
{
    Locale = SessionLocale();
    AllowUI = true;
    OnMsgBox = ScriptMessageBox;
    OnInputBox = ScriptInputBox;
    // The count is shared, so copies of this callback continue the same one.
    KeepRunning = [patience = std::make_shared<TPatience>()](auto running) { return (*patience)(running); };
    // The pointer is captured and not the handle, so a form set later with
    // SetKorvanCoreBeyannameFormHandle still reaches KorvanCore.
    AddObjectMaker("KorvanCore", [form = declarationForm] { return CreateCore(form); });
    // The session is needed only if AppGlobal is wanted; a plain host can be made without one.
    if (!LoadAppGlobal || !NeededSession().State().KorvanScriptSystemActive)
        return;
    TScriptValue code;
    if (const auto get = GetModuleDLLProc<TGetAppGlobalCodeObject>("Script", "GetAppGlobalCodeObject"))
        get(code);
    if (!code.IsEmpty())
        AddObject("AppGlobal", code);
}

void KorvanCoreScript::ExecuteStatement(const QString& statement)
{
    DebugTrace("KORSCRIPT", statement);
    Execute(CompiledScript(statement));
}

void KorvanCoreScript::Execute(const TCompiledScript& script)
{
    Ran([&] {
        TScriptHost::Execute(script);
        return TScriptValue();
    });
}

TScriptValue KorvanCoreScript::Eval(const QString& expression)
{
    return Ran([&] { return TScriptHost::Eval(expression); });
}

TScriptValue KorvanCoreScript::Run(const QString& procedure, std::span<TScriptValue> args)
{
    return Ran([&] { return TScriptHost::Run(procedure, args); });
}

// --- a host in a script

namespace {
class TLastScriptError : public TScriptObject {
public:
    TScriptErrorState state;
    const TScriptMembers& Members() const override
    {
        using T = TLastScriptError;
        static const TScriptMembers members("IScriptError",
            {SCRIPT_GET(T, "Number", o.state.Number), SCRIPT_GET(T, "Source", o.state.Source),
                SCRIPT_GET(T, "Description", o.state.Description), SCRIPT_GET(T, "Line", o.state.Place.Line),
                SCRIPT_GET(T, "Column", o.state.Place.Column), {"Clear", [](T& o) { o.state = {}; }}},
            "Number");
        return members;
    }
};

class TInnerScript : public TScriptObject {
public:
    explicit TInnerScript(std::shared_ptr<KorvanCoreScript> own, bool owns = true)
        : kept(owns ? own : nullptr), host(own)
    {}
    const TScriptMembers& Members() const override
    {
        using T = TInnerScript;
        static const TScriptMembers members("ICoreScript",
            {{"AddObject",
                 [](T& o, QString name, TScriptValue object, std::optional<bool> members) {
                     object.ToObject();
                     o.Host()->AddObject(name, object, members.value_or(false));
                 }},
                {"Reset", [](T& o) { o.Host()->Reset(); }},
                {"AddCode",
                    [](T& o, QString code) {
                        o.Noting(false, [&](TScriptHost& h) { return h.ExecuteStatement(code), 0; });
                    }},
                {"ExecuteStatement",
                    [](T& o, QString code) {
                        DebugTrace("KORSCRIPT", code);
                        o.Noting(true, [&](TScriptHost& h) { return h.ExecuteStatement(code), 0; });
                    }},
                {"Eval",
                    [](T& o, QString text) { return o.Noting(true, [&](TScriptHost& h) { return h.Eval(text); }); }},
                SCRIPT_GET(T, "Error", o.error), SCRIPT_GET(T, "CodeObject", o.Host()->CodeObject()),
                {"Language", [] { return "VBScript"; },
                    [](QString name) {
                        if (!name.startsWith("VBS", Qt::CaseInsensitive))
                            script::Raise(script::InvalidCall, name);
                    }},
                SCRIPT_FIELD(T, "TimeOut", o.Host()->TimeOut), SCRIPT_FIELD(T, "AllowUI", o.Host()->AllowUI)});
        return members;
    }
private:
    std::shared_ptr<KorvanCoreScript> Host() const
    {
        // A weakly held host may be gone while a script still has this object; the call then
        // raises ObjectNotSet.
        auto alive = host.lock();
        return alive ? alive : throw script::MakeError(script::ObjectNotSet);
    }

    // Its own time limit is an error of this call; a stop by the user ends the caller, too.
    TScriptValue Noting(bool sixLines, const std::function<TScriptValue(TScriptHost&)>& work)
    {
        // Keeps the host alive until the work ends, even if the script drops its last reference
        // meanwhile.
        const auto running = Host();
        try {
            return work(*running);
        } catch (const EScriptError& failure) {
            // The same object is filled each time, so a script that kept Error sees later failures
            // too. Success does not clear it; Clear does.
            static_cast<TLastScriptError&>(error.ToObject()).state = {.Number = failure.Number,
                .Description = failure.Description,
                .Source = failure.Source,
                .Place = failure.Place};
            if (sixLines)
                throw EScriptFailed(failure);
            throw EScriptError(failure.Number, failure.Description, failure.Source);
        } catch (const EScriptStopped& stop) {
            // With a TimeOut below zero the host has no limit of its own, so the stop came from
            // outside and must end the caller as well.
            if (running->TimeOut < 0 || TKorBackgroundWorker::JobOfThreadCancelled())
                throw;
            RaiseWarning(stop.what());
        }
    }

    const std::shared_ptr<KorvanCoreScript> kept;  // null in the host's own script, which must not keep its host alive
    const std::weak_ptr<KorvanCoreScript> host;
    const TScriptValue error = new TLastScriptError;
};
}

TScriptValue CreateCoreScript(bool AddInternalInterface)
{
    const auto host = std::make_shared<KorvanCoreScript>();
    if (AddInternalInterface)
        host->AddObject("InternalScriptControlInterface", new TInnerScript(host, false));
    return new TInnerScript(host);
}
