// The whole road without a display: log in, find a program, open it twice, close it, open it again, and every refusal
// on the way.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/framework/programs.h"
#include "module/ui/gallery/gallery.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/registry.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/screen.h"
#include "suite/shell/login_form.h"
#include "suite/shell/shell.h"
#include <QDir>
#include <QTemporaryDir>

// Shared by the tests of this file and filled by the Question answer of User, so a test clears it
// before the step whose boxes it counts.
static QStringList told;  // what boxes have said

static void WaitFor(const std::function<bool()>& done)
{
    // Messages have to run while we wait, or what is awaited could not report back to this thread.
    // A round that finds none rests in WaitMessage(10); after 2000 rounds the CHECK below fails
    // instead of hanging. As done is called many times, it must not change anything.
    for (int i = 0; i < 2000 && !done(); i++)
        if (!ProcessMessages())
            WaitMessage(10);
    CHECK(done());
}

// What a user does at the login form.
static TAnswers User(const char* name, const char* password, QString* refusal = nullptr)
{
    TAnswers answers;
    // Captured by value, because the form comes up long after User has returned. The string behind
    // refusal belongs to the caller and has to live as long as the answers do.
    answers.Form = [=](TForm& form) {
        auto& login = dynamic_cast<TLoginForm&>(form);
        // While the database is being prepared the status line says so, and a click on Giris would
        // come too early.
        const auto ready = [&] { return !login.Durum->Caption().startsWith("Veritabanı hazırlanıyor"); };
        WaitFor(ready);
        login.Kullanici->SetText(name);
        login.Parola->SetText(password);
        login.Giris->Click();
        WaitFor(ready);  // without a database the button tries again
        // No result means that the login was refused and the form is still open. Its status line
        // is read before Cikis closes it, and Start then returns false.
        if (login.ModalResult == mrNone) {
            if (refusal)
                *refusal = login.Durum->Caption();
            login.Cikis->Click();
        }
        return true;
    };
    answers.Question = [](const QString& text, int) {
        told.append(text);
        // TheRoad checks that this second error brings neither another box nor another call for
        // the database.
        if (text == "Bağlantı koptu.")  // other connections of the program fail while the user still reads it
            Screen().Forms().back()->Guard([] { throw EConnectionError("Bağlantı koptu.", "", "08006"); });
        return int(mrOk);
    };
    return answers;
}

static std::vector<TForm*> OpenPrograms()
{
    // Hidden forms do not count, but other visible windows would, such as the page of first steps,
    // so a test closes those before it counts.
    std::vector<TForm*> forms;
    for (TForm* form : Screen().Forms())
        if (form->Visible() && form != Application().MainForm)
            forms.push_back(form);
    return forms;
}

static void TheRoad(const db::TestDatabase& database)
{
    // Prepared before Start, which shows the login form and waits there for an answer. The steps
    // below build on the windows that earlier ones leave open, so their order matters.
    const TPreparedAnswers answers(User("demo", "demo"));
    // Atomic, so that the count holds even where the function is called from another thread.
    std::atomic<int> prepared = 0;
    // The destructor of TShell is protected: it has to live on the heap and goes with Free.
    auto* shell = new TShell(*InvoiceModule(), [&] {
        prepared++;
        return database.login();
    });
    CHECK(shell->Start() && shell->Session());
    TMainForm& main = *shell->Main();
    CHECK(main.Visible() && main.ActiveControl() == main.Ara);

    // This count includes the heading, which is row 0. A search without a hit therefore leaves two
    // rows: the heading and the one that says so.
    const int all = main.Programlar->RowCount();
    main.Type("yok böyle bir program");
    CHECK(main.Programlar->RowCount() == 2 && main.Programlar->Cells(1, 1).startsWith("Böyle bir program yok"));
    main.Type("\n");  // nothing to open
    CHECK(OpenPrograms().empty());
    main.Ara->SetText("");
    CHECK(main.Programlar->RowCount() == all);
    // The line end is Enter. Both texts lead to 1/990, in capitals with the Turkish İ and by the
    // mere beginning of the name, and the second time opens a second window instead of bringing
    // the first forward.
    main.Type("BİLEŞEN 990\n");
    main.Type("bileş\n");
    CHECK(OpenPrograms().size() == 2);
    CHECK(main.Durum->Panel(1) == "1/990");

    TForm* second = Screen().ActiveForm();  // Alt and a digit change windows, F4 leads back to the search
    // Neither the second nor the main window may be active afterwards, which leaves the first one.
    second->Key('1', ssAlt);
    CHECK(Screen().ActiveForm() != second && Screen().ActiveForm() != &main);
    second->Key(VK_F1 + 3);
    CHECK(Screen().ActiveForm() == &main && main.ActiveControl() == main.Ara);
    main.Type("yarım");  // what was left there is written over
    main.Key(VK_F1 + 3);
    // F4 has marked the old text, so the new letter replaces it; otherwise "yarıma" would stand
    // there.
    main.Type("a");
    CHECK(main.Ara->Text() == "a");
    main.Ara->SetText("");
    main.FocusControl(main.Programlar);  // and so it does from the list
    main.Key(VK_F1 + 3);
    CHECK(main.ActiveControl() == main.Ara);
    GetModuleDLLProc<void(TForm&)>("Yardim", "IlkAdimlar")(main);  // and from the page of first steps, which says so
    TForm* steps = Screen().ActiveForm();
    steps->Key(VK_F4);
    CHECK(steps != &main && Screen().ActiveForm() == &main && main.ActiveControl() == main.Ara);
    main.Type("bileş\n");  // what F4 has opened leads back to where it was pressed
    CHECK(Screen().ActiveForm() != steps && Screen().ActiveForm() != &main);
    Screen().ActiveForm()->Close();
    ProcessMessages();
    CHECK(Screen().ActiveForm() == steps);
    steps->Close();

    // One of the two windows goes. Opening the program by its number then works as it does by the
    // search, and there are two again.
    InvoiceModule()->CloseActiveModulForm(*shell->Session());
    ProcessMessages();
    CHECK(OpenPrograms().size() == 1);
    CHECK(InvoiceModule()->OpenModulProgram(*shell->Session(), 1, 990));
    CHECK(OpenPrograms().size() == 2);

    told.clear();
    // A number that the menu lacks opens nothing, returns false and is told in one box, with
    // module and program joined as __1__4711.
    CHECK(!InvoiceModule()->OpenModulProgram(*shell->Session(), 1, 4711));
    CHECK(told == QStringList{"FaturaMainForm.MainMenu üzerinde  __1__4711 isimli MenuItem Bulunamadı ."});

    // An error in a handler is told, and the program goes on.
    told.clear();
    // The password must not reach the box, while the rest of the message has to, or nobody could
    // tell what failed.
    main.Guard([] { throw std::runtime_error("host=x password=gizli refused"); });
    CHECK(told.size() == 1 && told[0].contains("refused") && !told[0].contains("gizli"));
    const std::function<void()> warn = [] { RaiseWarning("Dikkat"); };
    // The message carries a pointer to warn, not a copy, so warn has to be a std::function that
    // lives until ProcessMessages has run it.
    PostMessage(main.Handle(), WM_SYNCHRONIZE, 0, intptr_t(&warn));
    ProcessMessages();
    CHECK(told.size() == 2 && told.last() == "Dikkat");
    const int before = prepared;  // a lost server is started again, so that the user's next try succeeds
    main.Guard([] { throw EConnectionError("Bağlantı koptu.", "", "08006"); });
    CHECK(told.count("Bağlantı koptu.") == 1 && prepared == before + 1);
    shell->Free();
    CHECK(Screen().Forms().empty());

    // What the user opened last stands first the next time.
    shell = new TShell(*InvoiceModule(), [&] { return database.login(); });
    // The number stands in column 2. The first shell is gone by now, so the order must have been
    // kept outside it.
    CHECK(shell->Start() && shell->Main()->Programlar->Cells(2, 1) == "1/990");
    // 1/990 begins with 1/9 as well and was opened last, so without that rule it would win here.
    shell->Main()->Ara->SetText("1/9");  // a number that was typed whole goes before it
    CHECK(shell->Main()->Programlar->Cells(2, 1) == "1/9");
    shell->Free();
}

// The menus of the main window serve the form that was used last, and put the windows side by side.
static void MenusOfTheMainWindow(const db::TestDatabase& database)
{
    const TPreparedAnswers answers(User("demo", "demo"));
    auto* shell = new TShell(*InvoiceModule(), [&] { return database.login(); });
    CHECK(shell->Start());
    TMainForm& main = *shell->Main();
    // OnPopup runs first, as when the user opens the menu, so that the state it sets is there when
    // the item is read. A missing caption is printed before the caller uses the pointer.
    const auto item = [&](const char* menu, const char* caption) {
        TMenuItem* bar = main.AnaMenu->Find(menu);
        bar->OnPopup(bar);
        TMenuItem* found = bar->Find(caption);
        if (!found)
            std::printf("no item %s\n", caption);
        return found;
    };
    // No menu is longer than the screen, and programs that bear one name stand under different subjects.
    const std::function<void(const TMenuItem&)> fits = [&](const TMenuItem& menu) {
        if (menu.Items().size() > 25)
            std::printf("%s has %zu items\n", qPrintable(menu.Caption), menu.Items().size()), failures++;
        for (const TMenuItem* part : menu.Items())
            fits(*part);
    };
    // The walk starts at the menus, so the bar itself is not held to the 25 items; each submenu
    // below is.
    for (const TMenuItem* menu : main.AnaMenu->Items())
        fits(*menu);
    QSet<QString> names;
    // Subject and name together make the key. Two rows that look alike would fall into one, and
    // the set would be smaller than the count without the heading.
    for (int row = 1; row < main.Programlar->RowCount(); row++)
        names += main.Programlar->Cells(0, row) + main.Programlar->Cells(1, row);
    CHECK(names.size() == main.Programlar->RowCount() - 1);
    // No program has been open yet, so there is no form that these items could serve.
    CHECK(!item("Veritabanı", "Kaydet (F5)")->Enabled && !item("Araçlar", "Son değer")->Enabled);
    InvoiceModule()->OpenModulProgram(*shell->Session(), 1, 990);
    InvoiceModule()->OpenModulProgram(*shell->Session(), 1, 18);
    ProcessMessages();
    TForm* codes = Screen().ActiveForm();
    // The new code is typed but not saved, so that the row found below can only come from the
    // menu.
    codes->Type("M77\nKira\n");
    main.Show();
    CHECK(Screen().ActiveForm() == &main && item("Veritabanı", "Kaydet (F5)")->Enabled);
    item("Veritabanı", "Kaydet (F5)")->Click();
    CHECK(Screen().ActiveForm() == codes);
    // A connection of its own sees the row only if it has been committed.
    CHECK(db::Connect(database.login())->run("select 1 from tblmasraf where mkod='M77'")->rows() == 1);

    const std::vector<TForm*> forms = OpenPrograms();
    CHECK(forms.size() == 2 && main.AnaMenu->Find("Pencere")->Items().size() == 6);
    item("Pencere", "Dikeyde döşe")->Click();
    // The sum holds whichever form stands on the left: on a screen 1280 wide both are 640 wide, at
    // 0 and 640. The absolute difference below does the same for top and bottom.
    CHECK(forms[0]->Width() == Screen().Width() / 2 && forms[0]->Left() + forms[1]->Left() == Screen().Width() / 2
        && forms[0]->Top() == forms[1]->Top());
    item("Pencere", "Yatayda döşe")->Click();
    CHECK(forms[0]->Left() == 0 && forms[1]->Left() == 0
        && std::abs(forms[0]->Top() - forms[1]->Top()) == Screen().Height() / 2);
    shell->Free();
    // Read after Free, when the window has gone. The menu is kept as text, where an item's name
    // ends in module and program: __1__1 is 1/1. The count is checked first, since text needs a
    // row.
    const auto saved = db::Connect(database.login())
                           ->run("select regblobval from korvan.korvanregistry where regname like 'DESKTOP_MENU%'");
    CHECK(saved->rows() == 1
        && saved->text(0, 0).value_or("").find("object SatisFaturasi__1__1: TMenuItem") != std::string::npos);
}

// What somebody left half typed is named as the program opens, leads to its form, and goes once it is finished.
static void WhatWasLeft(const db::TestDatabase& database)
{
    const auto session = LogIn({"demo", "demo"}, database.login());
    const auto kept = ConnectionFor(session->Login());
    TKorvanBaseDbConnection& other = session->Connection();
    // The row has to be there before Start, which already shows the list. The 'Y' in update_kodu
    // marks the invoice as unfinished, and null takes it off the list.
    other.run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tipi, tarih, geneltoplam, update_kodu,"
              " kayityapankul, kayittarihi) values (0, '1', 'YARIM0000000001', '120001', 2, current_date, 1500, 'Y',"
              " 'DEMO', now())");
    const TPreparedAnswers answers(User("demo", "demo"));
    auto* shell = new TShell(*InvoiceModule(), [&] { return database.login(); });
    CHECK(shell->Start());
    TMainForm& main = *shell->Main();
    const TStringGrid& list = *main.Kalanlar;
    CHECK(main.Kalan->Visible() && list.RowCount() == 2 && list.Cells(0, 1) == "Satış Faturası"
        && list.Cells(1, 1) == "YARIM0000000001" && list.Cells(2, 1).startsWith("120001 ")
        && list.Cells(3, 1) == "1.500,00");
    // The first letter tells the two states apart: null hides the list, 'Y' brings it back. 'Y'
    // comes last because the steps below need the row. SetActive stands for leaving the window and
    // coming back.
    for (const char* state : {"null", "'Y'"}) {  // while no program is open it is read anew
        other.run(std::string("update tblfatuirs set update_kodu = ") + state + " where fatirs_no = 'YARIM0000000001'");
        main.SetActive(false);
        main.SetActive(true);
        CHECK(main.Kalan->Visible() == (*state != 'n'));
    }
    main.FocusControl(main.Kalanlar);
    main.Key(VK_RETURN);
    ProcessMessages();
    CHECK(OpenPrograms().size() == 1);
    // Finished from another connection while its form is still open; coming back to the main
    // window has to notice it.
    other.run("update tblfatuirs set update_kodu = null where fatirs_no = 'YARIM0000000001'");
    main.Show();
    CHECK(!main.Kalan->Visible());
    shell->Free();
    // The database is shared with the test that follows, whose main window would otherwise list
    // this invoice too.
    other.run("delete from tblfatuirs where fatirs_no = 'YARIM0000000001'");
}

// From the login into a new company, and from there back to the demo company without leaving the program: it opens with
// the new administrator's password now.
static void ANewCompany(const db::TestDatabase& database)
{
    // A data folder of its own: this test changes which company the machine opens, and the other
    // tests must not see that.
    const QTemporaryDir machine;
    const QByteArray before = qgetenv("KORVAN_DATA");
    qputenv("KORVAN_DATA", machine.path().toLocal8Bit());
    QString refusal;
    int opened = 0;  // windows for a new company
    TAnswers answers = User("demo", "gizli1");
    // back keeps the handler of User, copied before the new one takes its place. The new one also
    // answers the window for a new company, and leaves the login to back once that company exists.
    answers.Form = [&, back = answers.Form](TForm& form) {
        if (auto* login = dynamic_cast<TLoginForm*>(&form)) {
            // The setting holds the name made from "Çınar Gıda A.Ş.": small letters without
            // Turkish signs, an underscore for the space and no legal form.
            if (MachineSetting("database/company") == "cinar_gida")
                return back(form);
            WaitFor([&] { return login->YeniSirket->Enabled(); });
            login->YeniSirket->Click();
            return true;
        }
        // The first window is filled in. Later ones are closed at once, since mayOpen below asks
        // merely whether they came up.
        if (++opened > 1) {
            form.Close();
            return true;
        }
        const auto press = [&](const char* button) {
            dynamic_cast<TButton&>(*form.FindComponent(button)).Click();
            return dynamic_cast<TLabel&>(*form.FindComponent("Durum")).Caption();
        };
        // Pressed while the fields are empty, to get the refusal that Start's CHECK looks at.
        refusal = press("Tamam");
        // The first pair is spelled out to give the list its type. The texts are typed into the
        // focused field, so they pass through the same keys as a user's.
        for (const auto& [field, text] : {std::pair("Unvan", "Çınar Gıda A.Ş."), {"VergiNo", "1234567890"},
                 {"VergiDairesi", "Konak"}, {"Adres", "Gül Sokak 1"}, {"Ilce", "Konak"}, {"Il", "izmir"},
                 {"Kullanici", "ali"}, {"Parola", "gizli1"}, {"ParolaTekrar", "gizli1"}}) {
            form.FocusControl(dynamic_cast<TWinControl*>(form.FindComponent(field)));
            form.Type(text);
        }
        // The button returns while the work is still going on; the result of the form tells when
        // it is done.
        CHECK(press("Tamam").startsWith("Şirket açılıyor"));
        WaitFor([&] { return form.ModalResult == mrOk; });
        return true;
    };
    const TPreparedAnswers prepared(answers);
    auto* shell = new TShell(*InvoiceModule(), [&] { return database.login(); });
    CHECK(shell->Start() && refusal.contains("ünvan"));
    CHECK(shell->Main()->Caption() == "Çınar Gıda A.Ş. / Merkez - Korvan Fatura");
    CHECK(shell->Main()->Programlar->RowCount() > 100);
    TForm& steps = *Screen().ActiveForm();  // beside it, until he closes them
    CHECK(steps.Left() > shell->Main()->Left() + shell->Main()->Width());
    auto& page = dynamic_cast<TKorWebBrowser&>(*steps.FindComponent("Sayfa"));
    // The page does not follow the link itself, hence false. The program it names opens with the
    // next messages.
    CHECK(TextOfHtml(page.Given()).startsWith("İlk adımlar") && !page.UserNavigate("5/2"));
    ProcessMessages();
    CHECK(Screen().ActiveForm()->Caption() == "Cari Kartı");

    // The item merely posts a message, so that the menu can close first. The change, with its
    // login, happens in ProcessMessages, and of the old windows none may remain.
    shell->Main()->AnaMenu->Find("Dosya")->Find("Şirket değiştir...")->Click();
    ProcessMessages();
    CHECK(shell->Main()->Caption().startsWith("Demo") && Screen().Forms().size() == 1);

    // The next one is opened by the administrator of a company that has its books here, and by nobody else.
    db::Connect(database.login())
        ->run("insert into cinar_gida.tblkullanp (kullanici_no, sube_kodu, kullanici_isim, adminmi, sifre)"
              " select 2, -1, 'VELI', 'H', sifre from cinar_gida.tblkullanp");
    auto* login = TForm::New<TLoginForm>(*InvoiceModule(), [&] { return database.login(); });
    login->Show();
    WaitFor([&] { return login->YeniSirket->Enabled(); });
    const auto mayOpen = [&](const char* company, const char* user, const char* password) {
        login->Sirket->SetItemIndex(login->Sirket->Items.IndexOf(company));
        // Called by hand, so that the choice is followed up as after a click.
        login->Sirket->OnClick(login->Sirket);
        login->Kullanici->SetText(user);
        login->Parola->SetText(password);
        const int before = opened;
        login->YeniSirket->Click();
        // Either a window came up and the status line is empty, or none did and the line says why.
        CHECK((opened == before) == !login->Durum->Caption().isEmpty());
        CHECK(opened > before
            || (login->ActiveControl() == login->Kullanici && login->Durum->Caption().contains("yöneticisi açar")));
        return opened > before;
    };
    // veli has the password copied from the new company's user table but is no administrator, so
    // his refusal shows that a right password is not enough. ali fails with a wrong one and
    // succeeds with his own.
    CHECK(!mayOpen("DEMO", "demo", "demo") && !mayOpen("CINAR_GIDA", "", "") && !mayOpen("CINAR_GIDA", "ali", "demo")
        && !mayOpen("CINAR_GIDA", "veli", "gizli1") && mayOpen("CINAR_GIDA", "ali", "gizli1"));
    login->Free();
    shell->Free();
    // Put back after both forms and shell are gone, so that nothing of this test still works with
    // the other folder.
    qputenv("KORVAN_DATA", before);
}

static void Refusals(const db::TestDatabase& database)
{
    const auto refusal = [&](const char* user, const char* password, std::function<db::Login()> prepare,
                             const TModuleExports& module = *InvoiceModule()) {
        QString text;
        // Declared after text, to which the answers hold a pointer, so that they go first.
        const TPreparedAnswers answers(User(user, password, &text));
        auto* shell = new TShell(module, std::move(prepare));
        CHECK(!shell->Start());
        shell->Free();
        return text;
    };
    const auto running = [&] { return database.login(); };
    // A wrong password and an unknown user get the same sentence, which does not give away what
    // names exist.
    CHECK(refusal("demo", "yanlış", running) == "Kullanıcı adı ya da parola yanlış.");
    CHECK(refusal("olmayan", "demo", running) == "Kullanıcı adı ya da parola yanlış.");
    CHECK(refusal("demo", "demo", []() -> db::Login {
        throw EConnectionError("Veritabanına ulaşılamıyor.", "", "08001");
    }) == "Veritabanına ulaşılamıyor.");
    // A copy with one function replaced, so that the login succeeds and the module then fails. The
    // shell keeps a reference to it, so it has to outlive the shell.
    TModuleExports unprepared = *InvoiceModule();
    unprepared.InitDll = [](TBasisClass&) { RaiseWarning("Hazırlanamadı."); };
    CHECK(refusal("demo", "demo", running, unprepared) == "Hazırlanamadı.");

    // A clerk without the right to a program.
    const TPreparedAnswers answers(User("memur", "memur"));
    auto* shell = new TShell(*InvoiceModule(), running);
    if (shell->Start()) {
        told.clear();
        InvoiceModule()->ProgramCalistir(*shell->Session(), 1, 990);
        CHECK(OpenPrograms().empty() && told.size() == 1 && !told[0].isEmpty());
        CHECK(!InvoiceModule()->GetActiveProgramList(*shell->Session()).contains("__990"));

        // Nor are documents of such a program shown, by whichever way.
        db::Connect(database.login())
            ->run("update tblkullanprogp set sorgu='H' where kullanici_no=2 and modul_no=1 and program_no in (1, 3)");
        // The right was taken away directly in the table; the session has to read its rights again
        // to know of it.
        shell->Session()->ParamDoldur();
        told.clear();
        CHECK(!InvoiceModule()->FatFormAc(*shell->Session(), 0, "000000000000001", "120-01-001", false));
        for (const char kind : {'1', '3', 'A', 'E'})
            InvoiceModule()->FaturaDetayGoster(
                *shell->Session(), QChar(kind), "000000000000001", "120-01-001", false, -1);
        // One box from FatFormAc and one for each of the four kinds make five.
        CHECK(OpenPrograms().empty() && told.size() == 5 && told[0].contains("İzleme") && told[4].contains("İzleme"));
    } else {
        CHECK(!"the clerk cannot log in");
    }
    shell->Free();
}

// Somebody signed the user off elsewhere: the next program tells him and goes.
static bool SignedOff(const QString&, const QString&, int, int) { return false; }
static void SignedOffElsewhere(const db::TestDatabase& database)
{
    // Nothing takes this export back, so tests that need a user who is signed on have to run
    // before this one.
    RegisterExport("KorvanClient", "CheckUserSession", &SignedOff);
    for (const char* user : {"demo", "memur"}) {
        const TPreparedAnswers answers(User(user, user));
        auto* shell = new TShell(*InvoiceModule(), [&] { return database.login(); });
        CHECK(shell->Start());
        told.clear();
        InvoiceModule()->OpenModulProgram(*shell->Session(), 1, 2);
        ProcessMessages();
        CHECK(OpenPrograms().empty() && told.size() == 1 && told[0].contains("oturumu aktif değildir"));

        told.clear();  // a right that is missing deep inside a work is told as one
        shell->Main()->Guard([] { throw ERightRefused({1, 18}, {false, "Yetkiniz yok."}); });
        CHECK(told.size() == 1 && told[0].startsWith("Yetkiniz yok."));
        shell->Free();
    }
}

static void ProgramsHaveNames(const db::TestDatabase& database)
{
    const auto connection = db::Connect(database.login());
    // The select names no column, as the number of rows is enough. A program without a row is
    // printed by name.
    for (const TProgramRow& row : ProgramTable())
        if (!connection
                 ->run("select from korvan.program where modul_no = $1 and program_no = $2",
                     {std::to_string(row.module), std::to_string(row.program)})
                 ->rows()
            && row.program != 990)  // the gallery
            std::printf("program %s has no row\n", row.name), failures++;
    const auto names = connection->run("select program_ad from korvan.program union select modul_ad from korvan.modul");
    // Without this an empty table would pass, since the loop would have nothing to check.
    CHECK(names->rows() > 5);
    for (size_t row = 0; row < names->rows(); row++) {
        // The name columns hold numbers of messages, not names. A null counts as 0, because
        // std::stoi throws on an empty string.
        const int number = std::stoi(std::string(names->text(row, 0).value_or("0")));
        if (!HasModuleMessageText(number, 0))
            std::printf("message %d of module 0 has no text\n", number), failures++;
    }
}

int main()
{
    // Comes first, because the road and the menus open the gallery as 1/990.
    OfferGallery();
    const db::TestDatabase database;
    ProgramsHaveNames(database);
    TheRoad(database);
    MenusOfTheMainWindow(database);
    Refusals(database);
    // This test adds a company and changes the password of the demo user, so it gets a database of
    // its own, which lives until the call returns. The others share one and see what earlier ones
    // have left in it.
    ANewCompany(db::TestDatabase());
    WhatWasLeft(database);
    SignedOffElsewhere(database);
    return failures;
}
