/*
 * Leads the user from the login to the main window and on to another company, and answers as Host
 * for the windows. Start runs the login, closes the company before and opens the main window;
 * Prepare readies a new session, and End takes it down. `session` and `main` tell the other
 * methods what is open: those that write to the main window do nothing while there is none.
 * Exceptions that reach the application come together in Error.
 */
#include "suite/shell/shell.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/system/error_log.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include "suite/shell/login_form.h"
#include <QFileInfo>
#include <QProcess>
#include <QScopedValueRollback>

TShell::TShell(const TModuleExports& exports, std::function<db::Login()> prepare)
    : TComponent(nullptr, "Shell"), module(exports), database(std::move(prepare)),
      handle(AllocateHWnd([this](TMessage& message) {
          if (message.Msg == WM_USER && main->CloseQuery())
              Start();
      }))
{
    Host = this;
    Application().OnException = Method(this, &TShell::Error);
}

TShell::~TShell()
{
    End();
    DeallocateHWnd(handle);
    Application().OnException = {};
    Host = nullptr;
}

void TShell::Prepare(TBasisClass& opened)
{
    const SessionScope inForce(&opened);
    module.InitDll(opened);
    if (WithDemoDocuments)
        try {
            const TBusyCursor busy;
            module.AddDemoDocuments(opened);
        } catch (const std::exception& error) {  // the company is usable without them
            Error(this, error);
        }
}

bool TShell::Start()
{
    auto* login = TForm::New<TLoginForm>(module, database);
    // At the first login the company is prepared while the login form is still seen. At a later
    // one the old company is open until End has closed it, so Prepare waits for that.
    const bool first = !session;
    if (first)
        login->OnSession = [this](TBasisClass& opened) { Prepare(opened); };
    login->ShowModal();
    TBasisClass* const chosen = login->Session;
    const bool founded = login->Founded;
    login->Free();
    // A cancelled change of company leaves the old session and its window as they were.
    if (!chosen)
        return false;
    End();  // of the company before
    session = chosen;
    const SessionScope inForce(session);
    if (!first)
        Prepare(*session);
    main = TForm::New<TMainForm>(module, *session);
    main->OnChangeCompany = Method(this, &TShell::ChangeCompany);
    Application().MainForm = main.get();
    main->Show();
    if (const auto steps = GetModuleDLLProc<void(TForm&)>("Yardim", "IlkAdimlar"); steps && founded)
        steps(*main);
    TellScheduler("OturumAcildi");
    for (const QString& text : module.ToldAtLogin(*session))
        AskUser(text, mkWarning);
    return true;
}

void TShell::TellScheduler(const char* event)
{
    const SessionScope inForce(session);
    if (const auto tell = GetModuleDLLProc<void(TBasisClass&)>("Zamanlayici", event))
        tell(*session);
}

bool TShell::Schedule(TForm&, const TSchedulerTask& task)
{
    const auto add = GetModuleDLLProc<bool(TBasisClass&, const TSchedulerTask&)>("Zamanlayici", "GorevEkle");
    return add && add(*session, task);
}

void TShell::End()
{
    // The order matters: the scheduler is told while the session still works, the window goes
    // before the session that it uses, and the connections are given back last.
    if (session)
        TellScheduler("OturumKapaniyor");
    if (main)
        main->Free();
    if (!session)
        return;
    // Copied before ModulKapat ends the session. The exchange empties `session` beforehand, so an
    // error during the closing finds none and is not handed to the module.
    const db::Login ended = session->Login();
    module.ModulKapat(std::exchange(session, nullptr));
    GiveBackConnections(ended);
}

// The program goes on after every error: the user reads it, and the log keeps it.
void TShell::Error(TComponent* sender, const std::exception& error)
{
    if (session && module.TellError(*session, error))
        return;
    QString text = WithoutSecrets(QString::fromUtf8(error.what()));
    if (dynamic_cast<const EKorvanWarning*>(&error)) {
        AskUser(text, mkWarning);
        return;
    }
    LogError(module.Version() + ' ' + (sender ? sender->ClassName() + ' ' + sender->Name() : "program"), text);
    const bool lost = dynamic_cast<const EConnectionError*>(&error);
    if (lost && tellsLoss)  // what works beside the user has lost its connection, too
        return;
    // While one loss is being told, a second is only logged. Another kind of error in between must
    // not clear the flag, hence the `||`; the old value comes back at the end.
    const QScopedValueRollback telling(tellsLoss, lost || tellsLoss);
    // If the database is reached again, the first text is still shown; if not, the newer reason
    // replaces it.
    if (lost)
        try {  // a private server that was killed starts again: the user only repeats the last step
            const TBusyCursor busy;
            database();
        } catch (const std::exception& reason) {
            text = WithoutSecrets(QString::fromUtf8(reason.what()));
        }
    const bool known = dynamic_cast<const EKorDataBaseError*>(&error);
    AskUser(known ? text : "Beklenmeyen bir hata oluştu; son işlem tamamlanmadı.\n" + text, mkError);
}

void TShell::Deliver(const QString& file, const QString& verb)
{
    if (!QFileInfo(file).isFile())
        RaiseWarning(QString("\"%1\" dosyası bulunamadı.").arg(file));
    if (verb == "print") {
        // The two dashes keep a file name that begins with a dash from being read as an option.
        if (QProcess::execute("lp", {"--", file}) != 0)
            RaiseWarning("Dosya yazdırılamadı. Yazıcının tanımlı ve açık olduğunu denetleyin.");
    } else if (verb == "download") {
        TSaveDialog dialog(this);
        dialog.FileName = QFileInfo(file).fileName();
        dialog.Options += ofOverwritePrompt;
        if (!dialog.Execute())
            return;
        WriteWholeFile(dialog.FileName, ReadWholeFile(file));
    } else if (OpenFile && !OpenFile(file)) {
        if (!file.startsWith(GetTempFolder())) {  // it lies where the user wants it
            AskUser(QString("\"%1\" dosyasını açacak bir program kurulu değil. Dosya yerinde duruyor.").arg(file),
                mkNotice);
            return;
        }
        AskUser(QString("%1 dosyasını açacak bir program kurulu değil. Dosyayı saklayacağınız yeri seçin.")
                    .arg(QFileInfo(file).suffix().toUpper()),
            mkNotice);
        // Only files in the temporary folder come this far; the user gets the save dialog for
        // them.
        Deliver(file, "download");
    }
}

void TShell::ProgramActivated(int moduleNo, int program)
{
    // Calls from other threads are dropped, since the window belongs to this one.
    if (InOwnThread() && main)
        main->ProgramChanged(moduleNo, program);
}

// Boxes that say "please wait" step aside: 1029 hides and shows them, and means nothing to other forms.
void TShell::ModalChanged(bool open)
{
    // A copy, because a form may appear or vanish as it handles the message, which would upset a
    // loop over the screen's own list.
    for (TForm* form : std::vector(Screen().Forms()))
        if (!form->Modal())
            SendMessage(form->Handle(), 1029, open);
}

void TShell::FormChanged(TForm&, TFormEvent)
{
    if (InOwnThread() && main)
        main->OpenFormsChanged();
}

void TShell::KeyPressed(THostKey key, int value)
{
    if (!main)
        return;
    // Desk does nothing here; keys other than Program lead to the search, as does window 0.
    if (key == THostKey::Program)
        main->ShowWindow(value);
    else if (key != THostKey::Desk)
        main->Search();
}

void TShell::Notify(const QString& text)
{
    if (InOwnThread() && main)
        main->Durum->SetPanel(2, text);
}
