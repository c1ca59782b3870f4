/*
 * Shows the login window while a worker thread prepares the database, then logs in with what was
 * typed. The worker posts WM_DATABASE when it ends, and DatabaseReady fills the lists on the
 * window's own thread. Until then database is empty, and a click on Giris is kept in wanted and
 * carried out on arrival. The chosen company is held in database->company, and choosing one loads
 * its branches. LogIn closes the form with a session in Session, or leaves it open with the reason
 * in Durum.
 */
#include "suite/shell/login_form.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/database/companies.h"
#include "platform/database/errors.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/system/error_log.h"
#include "platform/system/registry.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/screen.h"

enum : unsigned { WM_DATABASE = WM_USER + 1 };

TLoginForm::TLoginForm(const TModuleExports& exports, std::function<db::Login()> database)
    : TForm(nullptr, "LoginForm"), module(exports), prepare(std::move(database))
{
    BorderStyle = bsDialog;
    Position = poScreenCenter;
    Parola->SetPasswordChar(u'•');
    Sirket->SetStyle(csDropDownList);
    Sube->SetStyle(csDropDownList);
    Sube->Items.Add("0");
    Sube->SetItemIndex(0);
    Dil->SetStyle(csDropDownList);
    for (const char* name : {"Türkçe", "English"})
        Dil->Items.Add(name);
    Durum->SetWordWrap(true);
    YeniSirket->SetEnabled(false);
    Giris->Default = true;
    Cikis->Cancel = true;
    Cikis->ModalResult = mrCancel;
    Speak(MachineSetting("session/language", "0").toInt());
}

// Tag holds the number of a control's text with its sign turned: -20208 would show
// CommonText(20208). Controls with Tag 0 keep their caption.
void TLoginForm::Speak(int spoken)
{
    LanguageAtLogin = spoken;
    Dil->SetItemIndex(spoken == 1);
    SetCaption(CommonText(20208));
    for (int i = 0; i < ComponentCount(); i++)
        if (auto* control = dynamic_cast<TControl*>(Components(i)); control && control->Tag)
            control->SetCaption(CommonText(-int(control->Tag)));
}

void TLoginForm::DilChange(TComponent*)
{
    // Set by a choice in the list alone. Without one, language stays empty in the login request,
    // even though the list shows the machine's setting.
    language = Dil->ItemIndex();
    Speak(*language);
}

void TLoginForm::DoShow()
{
    TForm::DoShow();
    PrepareDatabase();
}

void TLoginForm::PrepareDatabase()
{
    Tell("Veritabanı hazırlanıyor...");
    // The worker gets copies of prepare and of the handle, so it touches no member of the form.
    // The future of std::async waits for its task when destroyed, so closing the form early waits
    // for the preparation.
    coming = std::async(std::launch::async, [work = prepare, handle = Handle()] {
        // Posting from a destructor sends the message after an exception as well; otherwise the
        // form would wait for ever.
        struct TAtEnd {
            THandle form;
            ~TAtEnd() { PostMessage(form, WM_DATABASE); }
        } tell{handle};
        return work();
    });
}

void TLoginForm::WndProc(TMessage& message)
{
    if (message.Msg == WM_DATABASE)
        Guard([this] { DatabaseReady(); });
    else
        TForm::WndProc(message);
}

void TLoginForm::DatabaseReady()
{
    try {
        // The message can arrive a moment before the result is stored, and get() waits for that.
        // It also throws here what the worker threw, and leaves coming invalid, by which
        // GirisClick knows that a new try is needed.
        database = coming.get();
    } catch (const std::exception& reason) {
        // The waiting click belonged to the failed try; a later success must not log in because of
        // it.
        wanted = false;
        return Fail(reason);
    }
    Tell("");
    ReadCompanies();
    if (database->company == "demo" && Kullanici->Text().isEmpty()) {  // the demo company's own user
        Kullanici->SetText("DEMO");
        Parola->SetFocus();
    }
    // Cleared before the login, so that a refused one is not repeated when the database is
    // prepared again.
    if (std::exchange(wanted, false))
        LogIn();
}

// The companies that have their tables in this database. The machine's own is proposed, or the one chosen before.
void TLoginForm::ReadCompanies()
{
    // Read before Clear, which takes the selection away. After a lost connection the new login
    // names its own company, and this brings back the one the user had chosen.
    const QString chosen = Sirket->ItemIndex() >= 0 ? Sirket->Text() : QString::fromStdString(database->company);
    Sirket->Items.Clear();
    for (const std::string& name : db::CompaniesIn(*ConnectionFor(db::ProgramsOwn(*database))))
        Sirket->Items.Add(QString::fromStdString(name));
    YeniSirket->SetEnabled(HasSuiteLibrary("Sirket"));
    ChooseCompany(chosen);
}

void TLoginForm::ChooseCompany(const QString& name)
{
    // The list may say DEMO where the login says demo, so case is ignored here and the name is
    // stored in lower case. If nothing matches, the stored company stays as it was.
    for (int i = 0; i < Sirket->Items.Count(); i++)
        if (Sirket->Items[i].compare(name, Qt::CaseInsensitive) == 0) {
            Sirket->SetItemIndex(i);
            database->company = name.toLower().toStdString();
            return ReadBranches();
        }
    Tell(QString("\"%1\" adlı şirket yok. \"Yeni şirket\" düğmesi onu açar.").arg(name));
}

void TLoginForm::SirketChange(TComponent*)
{
    if (!database || Sirket->ItemIndex() < 0)
        return;
    const TBusyCursor busy;
    database->company = Sirket->Text().toLower().toStdString();
    Tell("Veritabanı hazırlanıyor...");  // it may come from an earlier version
    // Lets the text be painted before the update below blocks this thread.
    Application().ProcessMessages();
    try {
        // Must come before ReadBranches, whose query expects the tables in their present form.
        db::BringUpToDate(*database);
        ReadBranches();
        Tell("");
    } catch (const EKorDataBaseError& reason) {
        Fail(reason);
    }
}

// For the next login on this machine.
static void Remember(const QString& setting, const QString& value)
{
    // Writes nothing when the value is already there. A failure goes to the log alone, as it must
    // not undo a login that worked.
    try {
        if (MachineSetting(setting) != value)
            SetMachineSetting(setting, value);
    } catch (const EKorvanWarning& reason) {  // it can be chosen each time
        LogError("login", reason.what());
    }
}

// Its administrator is in at once, and this machine begins with the new company from now on.
void TLoginForm::YeniSirketClick(TComponent*)
{
    const auto open = GetModuleDLLProc<std::optional<TLoginRequest>(const db::Login&, const TLoginRequest&)>(
        "Sirket", "YeniSirket");
    std::optional<TLoginRequest> made;
    try {
        made = open(*database, Typed());
    } catch (const EKorvanWarning& refusal) {  // an administrator has to name himself first
        Tell(QString::fromUtf8(refusal.what()));
        Kullanici->SetFocus();
        Kullanici->SelectAll();
    }
    // Empty after a refusal, whose reason has just been told, and also when the library gives no
    // request back.
    if (!made)
        return;
    // The list must be read again before the new company can be found in it. ReadCompanies selects
    // the former one first, and ChooseCompany then moves on to the new one.
    ReadCompanies();
    ChooseCompany(made->company);
    Remember("database/company", made->company.toLower());
    Kullanici->SetText(made->user);
    Parola->SetText(made->password);
    Founded = true;
    LogIn();
}

void TLoginForm::ReadBranches()
{
    const auto rows = ConnectionFor(db::ProgramsOwn(*database))
                          ->run("select sube_kodu, unvan from tblsubeler where aktif='E' order by sube_kodu");
    // Codes and items are filled in step, so the index in the list is also the index in branches.
    // A row with code 3 and title Depo adds 3 here and "3  Depo" there.
    branches.clear();
    Sube->Items.Clear();
    for (size_t row = 0; row < rows->rows(); row++) {
        const std::string code(rows->text(row, 0).value());
        const std::string_view title = rows->text(row, 1).value_or("");
        branches.push_back(std::stoi(code));
        Sube->Items.Add(QString::fromStdString(code) + "  " + QString::fromUtf8(title.data(), qsizetype(title.size())));
    }
    // Without an active branch nothing is selected, and Typed sends branch 0.
    Sube->SetItemIndex(branches.empty() ? -1 : 0);
}

void TLoginForm::Tell(const QString& text)
{
    Durum->SetCaption(InLanguage(text));
    // Measured after the caption is set, since its length decides the size. The window grows when
    // needed and doesn't shrink again, so it doesn't jump with each message.
    const TSize size = WantedSize(*this, {Screen().Width(), Screen().Height()});  // a long reason takes several lines
    SetBounds({Bounds().x, Bounds().y, std::max(Bounds().w, size.w), std::max(Bounds().h, size.h)});
}

// The text goes through WithoutSecrets once, before both the log and the window get it.
void TLoginForm::Fail(const std::exception& reason)
{
    const QString text = WithoutSecrets(QString::fromUtf8(reason.what()));
    LogError("login", text);
    Tell(text);
}

void TLoginForm::GirisClick(TComponent*)
{
    // Giris is the default button, so Enter in the name field arrives here as a click.
    if (Kullanici->Focused() && Parola->Text().isEmpty() && !Kullanici->Text().isEmpty()) {  // Enter behind the name
        Parola->SetFocus();
        return;
    }
    if (database)
        return LogIn();
    wanted = true;
    if (!coming.valid())  // it failed: another try
        PrepareDatabase();
}

// Reads the company from database, which must therefore be filled before the call.
TLoginRequest TLoginForm::Typed() const
{
    const int at = Sube->ItemIndex();
    return {.user = Kullanici->Text(),
        .password = Parola->Text(),
        .branch = at >= 0 ? branches.at(size_t(at)) : 0,
        .company = QString::fromStdString(database->company),
        .language = language};
}

void TLoginForm::LogIn()
{
    const TBusyCursor busy;
    try {
        Session = module.OpenSession(Typed(), &*database);
        if (OnSession) {
            Tell("Veritabanı hazırlanıyor...");
            Application().ProcessMessages();
            try {
                // Runs while the form is still open, so an exception from it is told in the form
                // like a refused login.
                OnSession(*Session);
            } catch (...) {  // nobody is logged in
                // Session is emptied before the close, so it never points to a closed session. The
                // exception then goes on to the handlers below.
                module.ModulKapat(std::exchange(Session, nullptr));
                throw;
            }
            Tell("");
        }
        // Taken from the session and not from the list, so the language the login settled on is
        // kept even when none was chosen here.
        Remember("session/language", QString::number(Session->State().AktifKorvanDilNo));
        ModalResult = mrOk;
    } catch (const EKorvanWarning& refusal) {
        Tell(QString::fromUtf8(refusal.what()));
        // The name stays, as the password is the likelier mistake.
        Parola->SetText("");
        Parola->SetFocus();
    } catch (const EConnectionError& error) {  // the server went away since; the next try starts it
        // With database empty and coming used up by get(), the next click on Giris prepares the
        // database again and logs in when it is there.
        database.reset();
        Fail(error);
    }
}
