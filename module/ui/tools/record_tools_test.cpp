// The tools of a record, on a document of the demo company: its log, tags, links and locks.
#include "module/core/rights/data_lock.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/navigator.h"
#include "module/ui/tools/record_log.h"
#include "module/ui/tools/record_tools.h"
#include "module/ui/tools/screen_dump.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/system/paths.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/screen.h"
#include <QFile>

// A definition screen as the module has many: expense codes.
struct TMasrafFrm : TFormChild {
    TMasrafFrm() : TFormChild(nullptr, "MasrafFrm", {.width = 500, .height = 300}) {}
    Own<TXQuery> xqMasraf{this, "xqMasraf"};
    Own<TDataSource> dsMasraf{this, "dsMasraf"};
    Ctl<TDBKEdit> MKod{this, "MKod", {.label = -9511, .source = dsMasraf, .field = "MKOD"}};
    Ctl<TDBKEdit> Aciklama{this, "Aciklama", {.label = -9524, .source = dsMasraf, .field = "ACIKLAMA"}};
    Ctl<TKorEdit> CariKod{this, "CariKod", {.label = -9517}};
    QStringList key;
    // The tests set the key directly, so the form can pass for one with or without a stored record
    // whatever the dataset holds.
    QStringList GetLogKeyData() const override { return key; }
    void FormCreate(TComponent* sender) override
    {
        xqMasraf->TableName = "TBLMASRAF";
        xqMasraf->MasterFields.SetText("MKOD");
        xqMasraf->SQL.SetText("SELECT * FROM MASRAF ORDER BY MKOD");
        xqMasraf->Open();
        dsMasraf->SetDataSet(xqMasraf);
        TFormChild::FormCreate(sender);
    }
    void Activate() override
    {
        TFormChild::Activate();
        Record.SetDS(dsMasraf);
    }
};

static TMasrafFrm* NewForm()
{
    // The scope has to be in force while the form is built: Links later expects module 1 and
    // program 1 in the link made from this form.
    const ProgramScope program(1, 1);
    return TForm::New<TMasrafFrm>();
}

// Filled by the Question handler in main with the text of each message. A test clears it before it
// counts.
static QStringList told;

// Writes a document under program 1/1, then opens the log by link values and checks entries,
// fields and the switch that turns logging off.
static void Log()
{
    TXQuery q;
    // The scope makes each change count as one of program 1/1, the program that the link values
    // below ask for.
    const auto write = [&](const char* sql) {
        const ProgramScope program(1, 1);
        q.Execute(sql);
    };
    write("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, geneltoplam, aciklama) values (0, '1', "
          "'L1', 'C1', 118, null)");
    // Has the same number and customer but another ftirsip. It must stay out of the list: of the
    // six writes, four are expected, without this one and without the update that sets only
    // duzeltmetarihi.
    write("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, geneltoplam) values (0, '3', 'L1', 'C1', "
          "7)");
    write("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gcmik) values (0, "
          "'1', 'L1', 'C1', 'VIDA', 5)");
    // Sets two columns, yet the entry is expected to show one field, Genel Toplam from 118 to 236,
    // because the time of change is not reported.
    write("update tblfatuirs set geneltoplam = 236, duzeltmetarihi = localtimestamp where fatirs_no = 'L1' and ftirsip "
          "= '1'");
    // nothing that a log should tell
    write("update tblfatuirs set duzeltmetarihi = localtimestamp where fatirs_no = 'L1'");
    write("delete from tblsthar where fisno = 'L1'");

    const ProgramScope program(27, 99);
    auto* form = TForm::New<TKayitGecmisiFrm>(nullptr);
    // The name "yok" matches no control of the form, so this also covers a link with a value that
    // nobody takes.
    form->TakeLinkValues(
        R"({"Controls":[{"Name":"neModul__1","Value":"1"},{"Name":"neProgram__1","Value":"1"},{"Name":"cbRaporTipi","Value":"1"},
        {"Name":"txtKey1","Value":"L1"},{"Name":"txtKey2","Value":"C1"},{"Name":"yok","Value":"x"}]})");
    // A reference, not a copy: after the second listing below it shows the new content of the
    // form's vector.
    const auto& entries = form->Kayitlar;
    // The newest entry comes first: the deleted line is 0, the changed total 1 and the inserted
    // document 3.
    CHECK(entries.size() == 4);
    CHECK(entries[0]->Islem == "Silindi" && entries[0]->Yer == "Kalem VIDA" && entries[0]->Kullanici == "DEMO"
        && entries[0]->Program == "Satış Faturası");
    CHECK(entries[1]->Islem == "Değişti" && entries[1]->Yer == "Belge" && entries[3]->Islem == "Eklendi");
    form->grdKayit->FocusRow(1);
    CHECK(form->Alanlar.size() == 1 && form->Alanlar[0]->Alan == "Genel Toplam" && form->Alanlar[0]->Eski == "118"
        && form->Alanlar[0]->Yeni == "236");

    // Without a log in the branch nothing is kept.
    q.Execute("update tbllogparam set logtutulsun = '0'");
    // Written while logging is off. Listing again after it is switched back on must still give
    // four entries.
    write("delete from tblfatuirs where fatirs_no = 'L1'");
    q.Execute("update tbllogparam set logtutulsun = '1'");
    form->btnListele->Click();
    CHECK(entries.size() == 4);
    form->Close();
    ProcessMessages();
}

// The tables of lines have a comparison of their own. It knows neither a column of the company nor another mapping.
static void ChangedLines()
{
    // The cases run in order on the same line L2, and each may prepare the database first. The
    // expected text is the label, the four keys, then the old and the new values as JSON.
    TXQuery q;
    q.Execute("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gcmik, "
              "sthar_tarih) values (0, '1', 'L2', 'C1', 'VIDA', 5, '2026-03-04')");
    // The first case sets four columns but expects three: duzeltmeyapankul is left out. The comma
    // and the quote in ekalan check the escaping, and the null date checks that a cleared value is
    // told as null.
    for (const auto& [before, change, expected] : std::initializer_list<std::array<const char*, 3>>{
             {"", "sthar_gcmik = 6, ekalan = 'a,\"b', sthar_tarih = null, duzeltmeyapankul = 'X'",
                 R"(VIDA/L2/C1/1/- {"ekalan": null, "sthar_gcmik": 5, "sthar_tarih": "2026-03-04T00:00:00"})"
                 R"( {"ekalan": "a,\"b", "sthar_gcmik": 6, "sthar_tarih": null})"},
             {"alter table tblsthar add column renk text", "renk = 'mavi'",
                 R"(VIDA/L2/C1/1/- {"renk": null} {"renk": "mavi"})"},
             {"update korvanlog_mapping set column4 = 'DEPO_KODU' where tablename = 'TBLSTHAR'", "depo_kodu = 7",
                 R"(VIDA/L2/C1/1/7 {"depo_kodu": null} {"depo_kodu": 7})"}}) {
        // An empty first text means that the case needs no preparation. The others add a column or
        // map a fourth key, which is why the last case ends its keys in 7 instead of "-".
        if (*before)
            RunAsProgram(before);
        q.Execute(QString("update tblsthar set %1 where fisno = 'L2'").arg(change));
        // concat_ws skips nulls, so without the coalesce a missing key4 would leave no trace in
        // the text. The highest sira is the entry of the update just made.
        CHECK(q.RecSQL("select concat_ws('/', etiket, key1, key2, key3, coalesce(key4, '-')) || ' ' || eski || ' ' || "
                       "yeni from tblkorvanlog where key1 = 'L2' order by sira desc limit 1"));
        // Prints both texts, as a bare CHECK would not show where the JSON differs, and counts the
        // failure by hand.
        if (const QString found = q.Fields(0).AsString(); found != expected)
            std::printf("%s\ninstead of %s\n", qPrintable(found), expected), failures++;
    }
}

// A line that comes or goes is kept with all that it held, as the server's own JSON says it.
static void WholeLines()
{
    TXQuery q;
    for (const SqlPiece& table : {SqlPiece{"tblsthar"}, SqlPiece{"tblsipatra"}}) {
        // The values are chosen to be awkward for JSON: a lone blank, a decimal with a trailing
        // zero, a time without seconds, and text with quotes, a backslash, a line break and
        // Turkish letters.
        q.Execute(Sql("insert into %1 (fisno, stok_kodu, sthar_gckod, sthar_gcmik, sthar_tarih, ekalan)"
                      " values ('L3', 'VIDA', ' ', 1.50, '2026-03-04 05:06', %2)",
            table, QString("\"şık\" \\ a\nb")));
        // Read before the delete, since the row is the source of the expected text. Null columns
        // are stripped, so the log must leave them out as well.
        CHECK(q.RecSQL(Sql("select jsonb_strip_nulls(to_jsonb(l))::text from %1 l where fisno = 'L3'", table)));
        const QString line = q.Fields(0).AsString();
        q.Execute(Sql("delete from %1 where fisno = 'L3'", table));
        // concat treats null as empty, so an insert without old values gives "I" and the line, and
        // a delete without new ones gives "D" and the same line.
        q.RecSQL(Sql("select string_agg(concat(islem, eski, yeni), ' ' order by sira) from tblkorvanlog"
                     " where tablo = %1 and key1 = 'L3'",
            table.text));
        CHECK(q.Fields(0).AsString() == 'I' + line + " D" + line);
    }
}

static void Tags()
{
    TMasrafFrm* form = NewForm();
    told.clear();
    // The key is still empty here, so the editor must not open and exactly one notice is told.
    ShowTagEditor(*form, nttData);  // nothing stored is shown
    CHECK(told.size() == 1);
    form->key = {"L1", "C1"};
    const TKorvanTagDetailItem record{.program = {1, 1}, .key = form->key},
        other{.program = {1, 1}, .key = {"L2", "C1"}};
    {
        // The wizard is modal, so its answers have to be prepared before ShowTagEditor is called.
        // Each line break ends one tag.
        const TPreparedAnswers answers({.Form = [](TForm& wizard) {
            wizard.Type("Acil\n");
            wizard.Type("ödeme 'bekliyor'\n");
            wizard.Type("ACİL\n");  // the same word
            wizard.Close();
            return true;
        }});
        ShowTagEditor(*form, nttData);
    }
    CHECK(TKorvanTagList::GetTags(record) == QStringList({"Acil", "ödeme 'bekliyor'"})
        && TKorvanTagList::GetTags(other).isEmpty());
    // Saved in lower case, but stored under the known spelling "Acil", as the check on the other
    // record shows.
    TKorvanTag{"acil"}.SaveOrUpdate(other);
    TKorvanTag{"Acil"}.Delete(record);
    CHECK(TKorvanTagList::GetTags(record).size() == 1 && TKorvanTagList::GetTags(other) == QStringList("Acil"));
    // The word stays in the overall list as long as one record uses it. With this last use gone,
    // only the other tag may remain.
    TKorvanTag{"Acil"}.Delete(other);
    CHECK(TKorvanTagList::GetTags() == QStringList("ödeme 'bekliyor'"));
    CHECK(TXQuery().RecSQL("select 1 from hashtagtratableview where tablename='TBLFATUIRS' and viewname='FATUIRS'"));
    form->Close();
    ProcessMessages();
}

static void Links()
{
    TMasrafFrm* form = NewForm();
    // Without a key there is nothing to link to, so the result is empty.
    CHECK(!GenerateLink(*form));
    form->key = {"L1", "C1"};
    const auto link = GenerateLink(*form);
    CHECK(link && link->ModulNo == 1 && link->ProgramNo == 1 && link->ToString().contains("NUMARA=L1"));
    CopyLink(*form);
    CHECK(TClipboard::AsText().startsWith("korvanapp://"));
    // CopyLink has told a notice of its own, so the list is cleared before the broken link is
    // counted.
    told.clear();
    OpenLinkText("korvanapp://bozuk");
    CHECK(told.size() == 1);
    form->Close();
    ProcessMessages();
}

// Takes one record through the lock states 1, 2, 3 and 0, and after each asks for the rights of
// both the clerk and the demo user.
static void Locks(const db::Login& login)
{
    TMasrafFrm* form = NewForm();
    form->key = {"L1", "C1"};
    const QString caption = form->Caption();
    auto& record = form->Record;
    CHECK(record.ButtonVisible(nkLock) && record.ButtonEnabled(nkLock) && record.ButtonVisible(nkTag)
        && record.ButtonVisible(nkLog) && record.ButtonVisible(nkLink));
    const auto clerk = LogIn({.user = "memur", .password = "memur"}, login);
    // The scope puts the clerk's session in force just for this question. Afterwards the demo
    // user's session applies again. The key is the two parts of form->key joined by "#$$#".
    const auto mayClerk = [&] {
        const SessionScope inForce(clerk.get());
        return bool(MayChange({1, 1}, "L1#$$#C1", poChange));
    };
    {  // every right to invoices is not yet the right to lock them
        const SessionScope inForce(clerk.get());
        CHECK(!record.CheckAndGetLockButtonEnabled());
    }
    // The click opens the dialog, so the handler that works in it must be in place first. It lasts
    // for this one click.
    const auto answer = [&](const std::function<void(TForm&)>& work) {
        const TPreparedAnswers answers({.Form = [&](TForm& dialog) {
            work(dialog);
            return true;
        }});
        record.NavButtonClick(nkLock);
    };
    const auto choose = [](TForm& dialog, int state) {
        static_cast<TRadioGroup*>(dialog.FindComponent("rgKilitDurumu"))->UserSelect(state);
    };
    const auto save = [](TForm& dialog) { static_cast<TButton*>(dialog.FindComponent("btnOk"))->Click(); };
    answer([&](TForm& dialog) {
        choose(dialog, 1);
        save(dialog);
    });
    // State 1 keeps the clerk out but not the user who locked, and the caption of the form changes
    // with it.
    CHECK(!mayClerk() && form->Caption() != caption && MayChange({1, 1}, "L1#$$#C1", poChange));
    answer([&](TForm& dialog) {  // let the clerk in
        choose(dialog, 2);
        auto* users = static_cast<TKorvanCxGrid*>(dialog.FindComponent("grdKullanici"));
        CHECK(users->RowCount() == 2);
        // Row 1 is the clerk. The refused toggle of row 0 must leave the demo user his right,
        // which the check after the dialog confirms.
        users->Toggle(1, *users->View().FindCol("SECIM"));
        users->Toggle(0, *users->View().FindCol("SECIM"));  // himself: refused
        save(dialog);
    });
    CHECK(mayClerk() && MayChange({1, 1}, "L1#$$#C1", poChange));
    answer([&](TForm& dialog) {
        choose(dialog, 3);
        save(dialog);
    });
    // State 3 shuts out the demo user as well, yet he can still open the dialog and lift the lock
    // below.
    CHECK(!mayClerk() && !MayChange({1, 1}, "L1#$$#C1", poChange));
    answer([&](TForm& dialog) {
        choose(dialog, 0);
        save(dialog);
    });
    // State 0 must restore everything: the clerk's right, the old caption, and no row left in the
    // table of permitted users.
    CHECK(mayClerk() && form->Caption() == caption && !TXQuery().RecSQL("select 1 from lockeddatayetkililer"));
    form->Close();
    ProcessMessages();
}

// The menu of the window has the same tools, and shows or hides the navigator for good.
static void WindowMenu()
{
    TMasrafFrm* form = NewForm();
    form->key = {"L1", "C1"};
    // Opens the menu anew for each lookup, so that an item is judged by the present state, such as
    // a clipboard that has just been filled.
    const auto item = [&](const char* caption) {
        form->SystemMenu->Open(form);
        TMenuItem* found = form->SystemMenu->Find(caption);
        CHECK(found && found->Visible);
        return found;
    };
    CHECK(form->FormNavigator()->Visible());
    item("Kayıt gezgini")->Click();
    CHECK(!form->FormNavigator()->Visible());
    // Puts a link on the clipboard, which the item checked next needs in order to be enabled.
    item("Kaydın bağlantısı")->Click();
    CHECK(item("Panodaki bağlantıyı aç")->Enabled);
    form->Close();
    ProcessMessages();
    // A second form is needed here: the hidden navigator has to be remembered beyond the window in
    // which it was hidden.
    form = NewForm();
    CHECK(!form->FormNavigator()->Visible());
    // The reset is checked on the next form that is opened, not on this one.
    item("Pencere düzenini sıfırla")->Click();
    form->Close();
    ProcessMessages();
    form = NewForm();
    CHECK(form->FormNavigator()->Visible());
    form->Close();
    ProcessMessages();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    auto* module = TDataModule::New<TBasGFrmDM>(nullptr);
    // Answers each question with OK and keeps its text in told. It stays in force for all tests,
    // while those with dialogs add their own Form handler for a while.
    const TPreparedAnswers answers({.Question = [](const QString& text, int) {
        told += text;
        return int(mrOk);
    }});
    Log();
    WholeLines();
    ChangedLines();
    Tags();
    Links();
    Locks(database.login());
    WindowMenu();
    module->Free();
    // The number of failed checks is the exit code, so 0 means that all passed.
    return failures;
}
