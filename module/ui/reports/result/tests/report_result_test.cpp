// Reports run into their result forms: groups and totals, failures, stopping, ways out, user-defined columns.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/result/report_thread.h"
#include "module/ui/reports/result/saved_results.h"
#include "module/ui/reports/result/user_columns.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/printer.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"
#include <QFile>

// Two regions with four rows that add up to 131.5. The customers a and A differ only in case,
// which shows whether grouping ignores it.
static const char* const Sales =
    "select * from (values ('Ege','a',10.5),('Ege','A',20),('Ege','b',1),('İç','c',100)) v(r,c,n)";
// Filled by the answer that main prepares for questions; a test that provokes a message clears it
// afterwards.
static QStringList notices;
static int linksRun = 0;

// A plain list with customer in column 1 and amount in column 2; the region, field 0, is printed
// only when a test groups by it. The text of the query and the hook afterRows let each test choose
// the data and what happens once the rows are written.
struct TListReport : TRaporThread {
    TListReport(TRaporForm& form, const QString& sql) : TRaporThread(form), sql(sql) {}
    void ModifyColumns() override { RapFrm.ColNDS(2, ndstTutar); }
    void DoWork() override
    {
        TXQuery query;
        query.InSteps = true;
        query.RecSQL(sql);
        int row = 1;
        // The heading is written in one synchronized step. Nothing in this class raises row
        // itself; the calls that receive it move it on.
        Synchronize([&] {
            RapFrm.HeaderWriting = true;
            RapFrm.RaporBas("Cari", row, {.col = 1, .query = &query});
            RapFrm.RaporBas("Tutar", row, {.col = 2, .query = &query});
            RapFrm.HeaderWriting = false;
            RapFrm.NewSheetControl(row, true);
        });
        // The link counts its runs in linksRun instead of opening another program.
        const auto link = [] {
            return TKorFormLink{
                .ModulNo = 1, .ProgramNo = 1, .Controls = {{"No", "1"}}, .SelfExecute = [](const TKorFormLink&) {
                    linksRun++;
                }};
        };
        ForEachRow(query, [&] {
            RapFrm.RaporBas(query.Fields(1).AsString(), row, {.col = 1, .query = &query, .link = link});
            RapFrm.RaporBas(query.Fields(2).AsFloat(), row, {2, ndstTutar, 2, &query});
            RapFrm.NewSheetControl(row);
        });
        // Runs inside DoWork after the last row, so an exception thrown here fails a report whose
        // rows are all written.
        afterRows();
    }
    void FormatReport() override
    {
        RapFrm.RapFormat();
        RapFrm.RapFormat();  // as reports do that add a block below
    }
    const QString sql;
    // Shared by all reports of this type, so a test that sets it must put the empty function back.
    static inline std::function<void()> afterRows = [] {};
};

// Calls prepare before the form is shown and the report starts, and returns without waiting for
// the end. A caller that needs the result goes through TextOf or WaitForReport.
static TRaporForm* Start(const std::function<void(TRaporForm&)>& prepare = {}, const QString& sql = Sales)
{
    auto* form = TForm::New<TRaporForm>(nullptr);
    if (prepare)
        prepare(*form);
    form->Show();
    TRaporThread::Start(std::make_unique<TListReport>(*form, sql));
    return form;
}

// Waits for the report, then joins cells with blanks and rows with bars over all sheets: the cells
// a and 10.5 become "a 10,50". The reference notices a form that was freed during the wait, for
// which the text is empty.
static QString TextOf(TRaporForm* form)
{
    const TRef<TRaporForm> alive(form);
    form->WaitForReport();
    if (!alive)
        return {};
    QStringList lines;
    for (const TBookSheet& sheet : form->RaporBook->Sheets)
        for (int row = 1; row <= sheet.lastRow; row++) {
            QStringList cells;
            for (int col = 1; col <= sheet.lastCol; col++)
                cells += form->RaporBook->ShownText(sheet.Find(row, col));
            lines += cells.join(' ').trimmed();
        }
    return lines.join('|');
}

// A difference is printed and counted, and the test goes on; main returns the count.
static void Expect(TRaporForm* form, const QString& expected)
{
    if (const QString text = TextOf(form); text != expected)
        std::printf("expected %s\n   found %s\n", qPrintable(expected), qPrintable(text)), failures++;
}

static void CheckLook(TForm& form)
{
    for (const QString& fault : FormFaults(form))
        std::printf("%s: %s\n", qPrintable(form.Name()), qPrintable(fault)), failures++;
}

// Runs each set of grouping options on both kinds of book and compares the whole text, then checks
// a report of several sheets and its links.
static void Groups()
{
    const TOrderField region{0, true, true}, customer{1, true, true};
    // In the third case Ege sums 10.5, 20 and 1 to 31,50 over three rows. Where customers are
    // totalled, a and A form one group of 30,50. An order without flags, {0}, prints the same rows
    // as no order.
    const struct {
        TPreQuery data;
        const char* rows;
    } cases[] = {{{}, "a 10,50|A 20,00|b 1,00|c 100,00"}, {{.order = {{0}}}, "a 10,50|A 20,00|b 1,00|c 100,00"},
        {{.order = {region}, .KirKaySay = true},
            "Ege|a 10,50|A 20,00|b 1,00|31,50|Kayıt sayısı: 3|İç|c 100,00|100,00|Kayıt sayısı: 1|131,50"},
        {{.order = {region, customer}},
            "Ege|a|a 10,50|A 20,00|30,50|b|b 1,00|1,00|31,50|İç|c|c 100,00|100,00|100,00|131,50"},
        {{.order = {{0}, customer}, .Kumule = true}, "a 30,50|b 1,00|c 100,00|131,50"},
        {{.order = {customer}, .BaslikSaha = 0, .Kumule = true, .KirKaySay = true},
            "Ege 30,50|Kayıt sayısı: 2|Ege 1,00|Kayıt sayısı: 1|İç 100,00|Kayıt sayısı: 1|131,50"},
        {{.order = {region}, .Kumule = true, .scales = {1, 1, 1, 10}}, "Ege 3,15|İç 10,00|13,15"}};
    for (const auto& [data, rows] : cases)
        for (const bool classic : {true, false}) {
            if (!classic && data.HasBreakTotals() && !data.Kumule)
                continue;  // it leaves a row free before the last totals
            // The switch is global, so it is set back to true after the loop for the tests that
            // follow.
            UseFormulaOneReport() = classic;
            TRaporForm* form = Start([&](TRaporForm& f) { f.Data = data; });
            Expect(form, QString("Cari Tutar|") + rows);
            // Holds for the scaled case too: its printed amounts are a tenth, 3,15 and 10,00,
            // while the collected total stays 131.5. The thread must also be gone from the form's
            // handle.
            CHECK(form->Agg_Genel[2][0] == 131.5 && form->Bitti && !FindRaporThread(form->Handle()));
            form->Free();
        }
    UseFormulaOneReport() = true;

    // More rows than a page of the query and than a sheet; links follow their rows.
    TRaporForm* form = Start(
        [](TRaporForm& f) { f.RaporBook->MaxRow = 400; }, "select 1, 'c', n from generate_series(1, 1000) n");
    // A thousand rows at 400 to a sheet need three sheets, and 1 to 1000 add up to 500500.
    CHECK(TextOf(form).endsWith("c 999,00|c 1.000,00") && form->RaporBook->NumSheets() == 3
        && form->GetToplam_Genel(2) == 500500);
    CheckLook(*form);
    // The first cell belongs to the heading, which was written without a link, so the key must run
    // nothing there. After Satr3 the same key finds a link.
    form->RaporBook->SetActiveCell(1, 1);
    form->Key(VK_SPACE, ssCtrl);
    CHECK(linksRun == 0);
    form->Item("Satr3")->Click();
    form->Key(VK_SPACE, ssCtrl);
    CHECK(linksRun == 1);
    form->Free();
}

// Counts sheets instead of printing: pages times copies, so one page in two copies adds 2.
struct TTestPrinters : IPrinters {
    QStringList Names() override { return {"lazer"}; }
    bool Print(std::span<const TPage> pages, const QString&, int copies, const QString&) override
    {
        sheets += int(pages.size()) * copies;
        return true;
    }
    int sheets = 0;
};

// Follows a report to the printer, to PDF and text files and to the kept results, first for a run
// that fails and then for runs that succeed.
static void WaysOut()
{
    // Static, because the global Printers keeps its address after this function returns.
    static TTestPrinters printers;
    Printers = &printers;
    Database().run(
        "update tblparam set raporsonuclari='E', raporsayisi=2, raporkayityolu=$1", {GetTempFolder().toStdString()});
    Database().run("delete from tbllogparam; insert into tbllogparam (sube_kodu, basimlog) values (0, 'E')");
    // The settings were changed directly in the database, so the cached copies must go before a
    // report reads them.
    ForgetParamQueries();
    const QString name = NewTempFile("rapor");
    const auto printAndSave = [&](TRaporForm& form) {
        form.YaziciIslemi = yiYaz;
        form.YaziciAyar = true;
        form.KopyaSayisi = 2;
        form.PdfFileName = form.TextFileName = name;
    };
    // The division by zero fails the report after its last row, when it already looks complete.
    TListReport::afterRows = [] { Database().run("select 1/0"); };
    const TRef<TRaporForm> failed = Start(printAndSave);
    // The rows stay visible with the failure noted below them, and the user hears of it once.
    // Nothing may be printed, exported or kept.
    CHECK(TextOf(failed).endsWith("c 100,00|RAPOR TAMAMLANAMADI") && failed->Incomplete() && notices.size() == 1);
    CHECK(!printers.sheets && !QFile::exists(name + ".PDF") && TRaporSonucEng(nullptr, -1).RaporList.empty());
    failed->Free();
    notices.clear();
    TListReport::afterRows = [] {};

    const TRef<TRaporForm> printed = Start(printAndSave);
    printed->WaitForReport();
    // The form closes itself after printing; handling the waiting messages lets it go before the
    // reference is tested.
    while (ProcessMessages()) {
    }
    CHECK(!printed && printers.sheets == 2 && QFile::exists(name + ".PDF") && QFile::exists(name + ".TXT"));
    CHECK(Database().run("select 1 from tbldznbasimlog where sayfa_sayisi=1 and nusha_sayisi=2")->rows() == 1);

    // The third kept result drops the first, with its file.
    const TRaporSonucEng first(nullptr, -1);
    // With the result of the printed run these two make three, one above the limit of 2. The
    // apostrophe checks that the description survives being written into SQL. The list in first
    // was read earlier, so it still names the file that must vanish.
    for (int i = 0; i < 2; i++)
        Expect(Start([](TRaporForm& f) { f.DosyaAck = "Ocak'ın"; }), "Cari Tutar|a 10,50|A 20,00|b 1,00|c 100,00");
    const TRaporSonucEng kept(nullptr, -1);
    CHECK(kept.RaporList.size() == 2 && kept.RaporList[0].RAPOR_ACIKLAMA == "Ocak'ın"
        && !QFile::exists(first.FileOf(first.RaporList.at(0))));
    // The loaded form runs the base thread, which has no query of its own, and must show the same
    // text as the report that was saved.
    auto* loaded = TForm::New<TRaporForm>(nullptr);
    loaded->ReportFileLoading = true;
    loaded->RaporBook->LoadFromFile(kept.FileOf(kept.RaporList.at(1)));
    TRaporThread::Start(std::make_unique<TRaporThread>(*loaded));
    Expect(loaded, "Cari Tutar|a 10,50|A 20,00|b 1,00|c 100,00");
    CHECK(notices.isEmpty());
}

static void WithOthersAtWork()
{
    // Closing cancels the statement.
    const TRef<TRaporForm> form = Start({}, "select pg_sleep(3000), 'c', 1");
    // Waits until the server shows the statement asleep, so that Close meets a running query and
    // not one that is yet to start.
    while (!Database()
                .run("select 1 from pg_stat_activity where wait_event='PgSleep' and datname=current_database()")
                ->rows())
        ProcessMessages();
    form->Close();
    while (ProcessMessages()) {
    }
    CHECK(!form && notices.isEmpty());

    // What is saved meanwhile is not seen.
    static size_t seen[2];
    // Counts the rows, lets a second connection insert one, and counts again within the same
    // report. Both counts must agree, while a count after the report finds one more. UserColumns
    // later relies on the row inserted here.
    TListReport::afterRows = [] {
        seen[0] = Database().run("select 1 from rapsvdir")->rows();
        Database().clone()->run("insert into rapsvdir values (1, 'X', '/')");
        seen[1] = Database().run("select 1 from rapsvdir")->rows();
    };
    TextOf(Start());
    CHECK(seen[0] == seen[1] && Database().run("select 1 from rapsvdir")->rows() == seen[0] + 1);
    TListReport::afterRows = [] {};
    ShowReportSaveOptions();
    CheckLook(*Screen().Forms().front());
}

// Takes a set of user-defined columns through the wizard, the stored form and the report, and
// checks that a query that would write is refused.
static void UserColumns()
{
    auto set = std::make_shared<TUserDefinedReportFieldsManager>();
    bool saved = false;
    set->OnSaveItem = [&] { saved = true; };
    // The key table is joined under the name A, as TUserQuery requires. Only a and c have a
    // partner, and Ağaç/1 brings letters and a slash that the stored form must escape.
    const QString query =
        "select b.ad from TBLANAHTARSAHALAR A join (values ('a','Ağaç/1'),('c','Cam')) b(kod,ad) on b.kod=A.XANAHTAR1";
    // Plays the user when the wizard opens. The answer to questions is carried over from the ones
    // in force, so that notices still fills.
    const TPreparedAnswers answers(
        {.Form =
                [&](TForm& form) {
                    const auto fill = [&](const char* name, const char* property, const QVariant& value) {
                        form.FindComponent(name)->SetProp(property, value);
                    };
                    const auto click = [&](const char* name) {
                        dynamic_cast<TControl*>(form.FindComponent(name))->Click();
                    };
                    CheckLook(form);
                    CHECK(dynamic_cast<TControl*>(form.FindComponent("btnBack"))->Caption() == InvoiceText(-7178));
                    fill("cbSorgudaKulKol", "ItemIndex", 1);
                    click("btnNext");
                    // This text holds a second statement, so the wizard must show one message and
                    // save nothing until the query below replaces it.
                    fill("MemoSQL", "Text",
                        "select nextval('TBLRAPORSONUC_SEQ') ad from TBLANAHTARSAHALAR A; delete from rapsvdir --");
                    click("btnNext");
                    fill("edSorguSaha", "Text", "AD");
                    fill("edColCaption", "Text", "Adı");
                    click("btnNext");
                    CHECK(!saved && notices.size() == 1);
                    fill("MemoSQL", "Text", query);
                    click("btnNext");
                    click("btnNext");
                    return true;
                },
            .Question = TAnswers::Mine().Question});
    CHECK(set->ShowWizard() && saved);
    notices.clear();
    const auto read = TUserDefinedReportFieldsManager::Deserialize(set->Serialize(true), true);
    CHECK(read->ResultFields == set->ResultFields && read->UserDefinedKeyFieldList == set->UserDefinedKeyFieldList);
    CHECK(read->QueryText == query && set->Serialize(false).contains(R"(A\u011fa\u00e7\/1)"));
    // The reports share the object behind read, so the changes made to it below apply to the next
    // run.
    const auto withColumns = [&](TRaporForm& form) { form.SetRapForDataSiraNo(7, read); };
    // The join compares case, so A finds no partner for the key a and its cell stays empty, as
    // does that of b.
    Expect(Start(withColumns), "Cari Tutar Adı|a 10,50 Ağaç/1|A 20,00|b 1,00|c 100,00 Cam");

    // The key is now carried downwards. The rows a and A both equal "A" without regard to case and
    // set it to their own text; b and c do not match and keep A from above.
    read->UserDefinedKeyFieldList = {{1, 1, vUpForward, rEqual, "A", 1}};
    read->QueryText = "select A.XANAHTAR1 ad from TBLANAHTARSAHALAR A";
    Expect(Start(withColumns), "Cari Tutar Adı|a 10,50 a|A 20,00 A|b 1,00 A|c 100,00 A");

    // The statement is a single SELECT, but the function it calls deletes. The report must come
    // out without the column, with one message and with the rows of rapsvdir still there.
    RunAsProgram("create function yaz() returns int as 'delete from rapsvdir returning 1' language sql");
    read->QueryText = "select yaz() ad from TBLANAHTARSAHALAR A";
    Expect(Start(withColumns), "Cari Tutar|a 10,50|A 20,00|b 1,00|c 100,00");
    CHECK(notices.size() == 1 && Database().run("select 1 from rapsvdir")->rows());
    // The key rows are gone after each run, including the one whose query failed.
    CHECK(!Database().run("select 1 from tblanahtarsahalar")->rows());
}

int main()
{
    db::TestDatabase database;
    TBasisClass session(
        {.KorvanUserId = 1, .AdminKullanici = true}, std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    const TPreparedAnswers heard({.Question = [](const QString& text, int) {
        notices += text;
        return int(mrOk);
    }});
    // The order matters: UserColumns expects the row of rapsvdir that WithOthersAtWork leaves
    // behind.
    Groups();
    WaysOut();
    WithOthersAtWork();
    UserColumns();
    // Forms left open by the tests are freed while the session and the database still exist.
    while (!Screen().Forms().empty())
        Screen().Forms().front()->Free();
    return failures;
}
