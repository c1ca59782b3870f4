// Widgets from their sources to their script calls, and the windows without a display.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/dashboards/windows/definition_form.h"
#include "module/ui/dashboards/windows/visuals_forms.h"
#include "module/ui/reports/book/report_book.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/loopback_server.h"
#include "platform/system/secrets.h"
#include "platform/system/suite_libraries.h"
#include <QTemporaryDir>

// Three rows with the awkward cases: a quote in a name, a negative amount, and a row with neither
// name nor date. The ADET values 7, 3 and 5 differ, so that they can stand for their rows in later
// checks.
static const QString Sample =
    "* FROM (VALUES ('Çay', 1234.5, 7, DATE '2026-01-31'), ('O''Neil', -2, 3, DATE '2026-02-01'),"
    " (NULL, 0.25, 5, NULL)) T(AD, TUTAR, ADET, TARIH)";

// Prints both texts on a mismatch, since CHECK itself is given no more than a bool.
static bool Same(const QString& got, const QString& wanted)
{
    if (got != wanted)
        std::printf("got    %s\nwanted %s\n", qPrintable(got), qPrintable(wanted));
    return got == wanted;
}

// Gives the message of the exception, or an empty text when the work went through. The callers
// therefore take an empty text for "was not refused".
static QString Failure(const std::function<void()>& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        return error.what();
    }
    return {};
}

static int Scalar(const QString& statement)
{
    TXQuery query;
    query.RecSQL(statement);
    return query.Fields(0).AsInteger();
}

// Stores a data set and a visual on it under the same code, and returns the key of the visual, not
// that of the data set.
static int StoreTable(const QString& code, const QString& query)
{
    TXQuery().Execute(Sql("insert into dwveriseti (kod, vtsorgu) values (%1, %2)", code, query));
    TXQuery().Execute(Sql("insert into dwgorsel (kod, gorseladi, baslik, gorseltipi, verisetiid)"
                          " select kod, kod, kod, 5, inckeyno from dwveriseti where kod = %1",
        code));
    return Scalar(Sql("select inckeyno from dwgorsel where kod = %1", code));
}

// Handles the pending messages while it waits, because a window gets its results through them. It
// has no time limit: a condition that stays false hangs the test.
static void Await(const std::function<bool()>& done)
{
    while (!done())
        if (!ProcessMessages())
            WaitMessage(20);
}

static void EachKindHasItsData()
{
    // For gtCubukCizgi the filled field lists decide the first number of the data. Only the first
    // list gives 2, only the second 8, both give 9 with two series, and both with horizontal bars
    // give 3 with the value before the name. Two names in the first list give 11, where the points
    // also carry the name of their field. The row without a name must show as '' throughout.
    const struct {
        TGorselTipi kind;
        const char *first, *second;
        char horizontal;
        const char* data;
    } cases[] = {{gtSabit, "TUTAR", "", '0', "6,['1234,50']"}, {gtSabit, "ADET", "", '0', "6,['7']"},
        {gtGauge, "ADET", "", '0', "10,[7,'Çay',0,100,50,0,0]"},
        {gtPie, "ADET", "", '0', R"(1,[['Çay',7],['O\'Neil',3],['',5]])"},
        {gtCubukCizgi, "TUTAR", "", '0', R"(2,[['Çay',1234.5],['O\'Neil',-2],['',0.25]])"},
        {gtCubukCizgi, "ADET", "TUTAR", '1', R"(3,[[[7,'Çay'],[3,'O\'Neil'],[5,'']]])"},
        {gtCubukCizgi, "", "ADET", '0', R"(8,[[['Çay',7,''],['O\'Neil',3,''],['',5,'']]])"},
        {gtCubukCizgi, "ADET", "TUTAR", '0',
            R"(9,[[['Çay',7],['O\'Neil',3],['',5]],[['Çay',1234.5],['O\'Neil',-2],['',0.25]]])"},
        {gtCubukCizgi, "ADET,TUTAR", "", '0',
            R"(11,[[['Çay',7,'ADET'],['O\'Neil',3,'ADET'],['',5,'ADET']],)"
            R"([['Çay',1234.5,'TUTAR'],['O\'Neil',-2,'TUTAR'],['',0.25,'TUTAR']]])"},
        {gtTablo, "", "", '0',
            R"(5,[[1,'Çay','1234,5','7','31.01.2026'],[2,'O\'Neil','-2','3','01.02.2026'],[3,'','0,25','5','']])"},
        {gtDonut, "", "", '0', "4,[]"}, {gtRadar, "ADET", "", '0', "0,[]"}};
    for (const auto& one : cases) {
        TDWEngine engine(TYerlesim{{.INCKEYNO = 17,
            .VERISETI = {.SQLConn = {.Sorgu = Sample}},
            .GORSELTIPI = one.kind,
            .SAHALAR1 = one.first,
            .SAHALAR2 = one.second,
            .BASLIK_SAHASI = "AD",
            .GOSTERGE_MAKSDEGER = 100,
            .GOSTERGE_YESILDEGER2 = 50,
            .YATAYCUBUK = one.horizontal}});
        TExportList lists;
        CHECK(Same(engine.AddWidgetStr(3, 17, lists, true), QString("RefreshWidget('17',") + one.data + ')'));
        // The export list keeps display texts, so the quote is not escaped here and the number has
        // its decimals: "O'Neil" and "3,00" against 'O\'Neil' and 3 in the script call.
        if (one.kind == gtPie)
            CHECK((lists.at("3_17").SutunDeger.at(1) == QStringList{"O'Neil", "3,00"}));
    }
}

static void RestrictionsNarrowTheRows()
{
    // The expected text joins the ADET values of the remaining rows in row order, which is why
    // "3;7" gives "73". An empty value finds the row without a name. "1.000,5" is read as 1000.5,
    // so only 1234.5 is greater. Of two lines both must hold: TUTAR up to 0,25 leaves 3 and 5, and
    // ADET other than 3 leaves 5. SQL without a row, as in the last case, leaves "735".
    const std::pair<QStringList, const char*> cases[] = {{{"AD|EQ|0|Edit|çAY"}, "7"}, {{"AD|EQ|0|Edit|"}, "5"},
        {{"AD|EQ|0|Edit|x' OR 1=1 --"}, ""}, {{"AD|NC|0|Edit|'n"}, "75"}, {{"TUTAR|GT|0||1.000,5"}, "7"},
        {{"TUTAR|LE|0||0,25", "ADET|NE|0||3"}, "5"}, {{"TARIH|GE|0||01.02.2026"}, "3"}, {{"ADET|IN|0||3;7"}, "73"},
        {{"ADET|NI|1|3 UNION SELECT 5"}, "7"}, {{"AD|EQ|1|'Ç' || 'ay'"}, "7"}, {{"ADET|EQ|1|1 WHERE 1=2"}, "735"}};
    TVeriSeti set{.SQLConn = {.Sorgu = Sample}};  // one for all: no filter outlives its refresh
    for (const auto& [lines, counts] : cases) {
        set.Refresh(lines);
        QString found;
        // Field 2 is ADET.
        for (int row = 0; row < set.Dataset.Count(); row++)
            found += set.Dataset.Text(row, 2);
        CHECK(Same(found, counts));
    }
    // In turn: an unknown field, an unknown operator, a text that is no date, and a second
    // statement behind the first.
    for (const char* line : {"YOK|EQ|0||1", "AD|XX|0||1", "TARIH|EQ|0||dün", "ADET|EQ|1|1; DELETE FROM DWGORSEL"})
        CHECK(!Failure([&] { set.Refresh({line}); }).isEmpty());
    // This reads like a query but would advance a sequence, so it has to fail as well.
    CHECK(!Failure([] { ReadUserQuery("nextval('dwgorsel_seq')"); }).isEmpty());
    // Two visuals are there from the start. The count shows that the DELETE above did not run, and
    // it holds only as long as no earlier test stores a visual.
    CHECK(Scalar("select count(*) from dwgorsel") == 2);
}

static void LayoutsAreRead()
{
    // The tabs get the keys 1, 2 and 3 in the order of the insert, but are shown by sira: A, which
    // is 2, comes before B, which is 1. Within tab 2 the sirano puts visual 2 before visual 1,
    // hence "2_2,1#1_1". The tab without visuals is in SekmeList but not in that text.
    TXQuery().Execute("insert into dwsekme (baslik, ssouserid, sira) values ('B', 9, 2), ('A', 9, 1), ('Boş', 9, 3)");
    TXQuery().Execute("insert into dwyerlesim (sekmeid, gorselid, sirano) values (1, 1, 1), (2, 1, 2), (2, 2, 1)");
    TDWEngine saved(9);
    CHECK(Same(saved.PrepareDefaultGraphList(), "2_2,1#1_1") && saved.SekmeList.size() == 3);
    CHECK(Same(saved.InitWidgetStr(2, 1), "InitWidget('1','Cari hareketleri',5,true,[''])")
        && saved.InitWidgetStr(2, 8).isEmpty());
    TExportList lists;
    CHECK(saved.AddWidgetStr(2, 2, lists).endsWith(",11,[[],[]],'','',['','TL',''])"));
    // Without a stored layout the visuals are spread over tabs of four: 1, 2, 5 and 6 on the
    // first, 7 on the second.
    CHECK(Same(
        TDWEngine(TFilterDic{{1, {}}, {2, {}}, {5, {}}, {6, {}}, {7, {}}}).PrepareDefaultGraphList(), "1_1,2,5,6#2_7"));

    // There is no data set 999. Reading the fields must say so instead of giving an empty list.
    TXQuery().Execute("insert into dwgorsel (kod, gorseltipi, verisetiid) values ('YETIM', 5, 999)");
    CHECK(Failure([] {
        TDWEngineForTest(Scalar("select inckeyno from dwgorsel where kod = 'YETIM'")).GetFields();
    }).contains("veri seti yok"));
}

static void ServicesAreAsked()
{
    // The second row of the normal reply lacks "a", so rows need not all have the same members.
    // "/text" answers with status 200 but no JSON, to part a bad body from a bad status.
    const TLoopbackHttp server([](const THttpRequest& request) -> THttpReply {
        if (request.Url == "/missing" || request.Url == "/silent")
            return {.Status = request.Url == "/missing" ? 404 : 0};
        return {
            .Status = 200, .Body = request.Url == "/text" ? "<html>" : R"({"d":{"rows":[{"a":"x","n":1.5},{"n":2}]}})"};
    });
    // With amApiKey the third parameter chooses the place: "3" sends a header of that name, "0" a
    // cookie. Basic with an empty password still encodes the colon, as in "ali:". For amOA1 the
    // ampersand inside the third parameter is encoded twice, to %26 and then %2526, while the one
    // that parts the two keys is encoded once, to %26.
    const struct {
        TAuthorizationMethod method;
        QString first, second, third, header, value;
    } cases[] = {{amApiKey, "X-Key", "k1", "3", "X-Key", "k1"}, {amApiKey, "s", "k1", "0", "Cookie", "s=k1"},
        {amBearer, EncipherSecret("t1"), "", "", "Authorization", "Bearer t1"},
        {amBasic, "ali", "", "", "Authorization", "Basic YWxpOg=="},
        {amOA2, "t2", "Token ", "", "Authorization", "Token t2"},
        {amOA1, "1", "key", "s&t", "Authorization", "\"s%2526t%26\""}};
    TVRClient client;
    client.BaseUrl = server.Url();
    client.RootElement = "d.rows";
    for (const auto& one : cases) {
        client.AuthorizationMethod = one.method;
        std::tie(client.StrParam1, client.StrParam2, client.StrParam3) = std::tie(one.first, one.second, one.third);
        client.SendRequest();
        // Only the end is compared, because the OAuth 1 header has other parameters before the
        // signature.
        CHECK(server.Requests().back().Headers.Value(one.header).endsWith(one.value));
    }
    // The field is found although its case differs. 1.5 fails and 2 stays, and that second row of
    // the reply is then row 0.
    ApplyFilter(client.ClientDataset, {"N|GT|0||1,75"});
    CHECK(client.ClientDataset.Count() == 1 && client.ClientDataset.Number(0, 1) == 2);

    // the example of RFC 5849, section 1.2
    CHECK(OAuth1Header({.Url = "http://photos.example.net/photos?file=vacation.jpg&size=original"},
        {true, "dpf43f3p2l4k3l03", "kd94hf93k423kf44", "nnch734d00sl2jdk", "pfkkdhi9sl3r4s00"}, "chapoH", 137131202)
              .contains("MdpQcU8iPSUjWoN%2FUDMsK2sui9I%3D"));

    for (const auto& [path, reason] : {std::pair{"/missing", "404"}, {"/text", "JSON"}}) {
        client.BaseUrl = server.Url(path);
        // The request runs first, by the order of &&. The client still has a row from before, so
        // the count shows that a failed request leaves no old rows behind.
        CHECK(Failure([&] { client.SendRequest(); }).contains(reason) && !client.ClientDataset.Count());
    }

    // A stored service whose token lies in the table as plain text. The root "d.rows[0]" names one
    // object instead of a list, and its members must become the fields.
    const int stored = StoreTable("REST", "");
    TXQuery().Execute(Sql("update dwveriseti set verikaynagi = 2, rcurl = %1, rcroot = 'd.rows[0]', rcauthmethod = 2,"
                          " rcstrprm1 = 'gizli', rcheader = 'A||1--B||2' where kod = 'REST'",
        server.Url()));
    CHECK((TDWEngineForTest(stored).GetFields() == QStringList{"a", "n"}));
    const THttpHeaders sent = server.Requests().back().Headers;
    CHECK(sent.Value("Authorization") == "Bearer gizli" && sent.Value("A") == "1" && sent.Value("B").isEmpty());
    // Reading the fields must also have replaced the plain token in the table.
    CHECK(Scalar("select count(*) from dwveriseti where rcstrprm1 = 'gizli'") == 0);

    client.BaseUrl = server.Url("/silent");
    // The short limit lets the unanswered request end soon in an error.
    client.Limit = std::chrono::milliseconds(50);
    CHECK_RAISES(EHttpError, client.SendRequest());
}

// One widget fails, two never end: the others show, and closing the window ends all.
static void ClosingCancels(const db::Login& login)
{
    const int good = StoreTable("IYI", Sample), bad = StoreTable("BOZUK", "* FROM YOKTABLO");
    const int slow = StoreTable("YAVAS", "pg_sleep(3600)"), foreign = StoreTable("UZAK", "pg_sleep(3600)");
    // The fourth visual reads through ODBC, from the "other" entry that main writes, and reaches
    // the same test database, so its session can be counted below. The password holds a semicolon
    // and a brace, which have a meaning in ODBC connection strings and must be quoted there.
    TXQuery().Execute(Sql("update dwveriseti set verikaynagi = 1, vtsunucuadresi = 'other', vtadi = %1, vtkuladi = %2,"
                          " vtsunucusifre = 'a;b}' where kod = 'UZAK'",
        QString::fromStdString(login.database), QString::fromStdString(login.user)));
    // Counts the sessions that really sleep in the database, whatever the window says about
    // itself.
    const auto sleepers = [] {
        return Scalar(
            "select count(*) from pg_stat_activity where datname = current_database() and wait_event = 'PgSleep'");
    };
    auto* window = TForm::New<TfrmFormBazindaGorsel>(TFilterDic{{good, {}}, {bad, {}}, {slow, {}}, {foreign, {}}});
    const auto shows = [&](const char* text) {
        return window->CurrentBrowser().Given().contains(text, Qt::CaseInsensitive);
    };
    // Waiting for both sleepers matters: if the window closed before their queries had begun,
    // there would be nothing to cancel and the check below would prove nothing.
    Await([&] { return shows("31.01.2026") && shows("yoktablo") && sleepers() == 2; });
    CHECK(window->Busy());
    window->Free();
    // Counted at once, without Await: both queries must have ended by the time Free returns.
    CHECK(sleepers() == 0);

    // With a query that ends, the same foreign source must deliver its four fields, so the
    // connection itself works.
    TXQuery().Execute(Sql("update dwveriseti set vtsorgu = %1 where kod = 'UZAK'", Sample));
    CHECK(TDWEngineForTest(foreign).GetFields().size() == 4);
}

// Stands for a form of the program. A restriction refers to its edit by the name "Urun" and takes
// the value from the text in it.
struct TCallingFrm : TKorForm {
    TCallingFrm() : TKorForm(nullptr, "CallingFrm") {}
    Ctl<TKorEdit> Urun{this, "Urun"};
};

// The text of the page is complete only when the window is no longer busy.
template <class W> static QString ShownIn(W& window, TKorWebBrowser& browser)
{
    Await([&] { return !window.Busy(); });
    return browser.SaveToString(wbsBodyText);
}

static void AttachAndRestrict(TfrmDataVis& form)
{
    // The focus is set before the choice, as with a real user, so that the field left behind gets
    // its exit event.
    const auto choose = [](TComboBox* box, const char* item) {
        box->SetFocus();
        box->UserSelect(box->Items.IndexOf(item));
    };
    // Storing the same visual twice must leave one row in the grid, as checked below.
    for (int twice = 0; twice < 2; twice++) {  // the second time finds the row
        form.edtGorsel->SetFocus();
        form.Type("IYI");
        form.btnPost->Click();
    }
    CHECK(form.grdMain->RowCount() == 1 && form.pgMain->SelectPage(form.tsKisit));
    // The two restrictions are: AD contains the text of Urun, and ADET is greater than the result
    // of "1 +3", which is 4. With "ay" only Çay with 7 passes. With "neil" the name fits but 3 is
    // not greater than 4, so no row remains.
    choose(form.cmbSahalar, "AD");
    choose(form.cmbOperator, "İçerir");
    choose(form.cmbDeger, "Urun");
    form.btnKisitSave->Click();

    choose(form.cmbSahalar, "ADET");
    choose(form.cmbOperator, "Büyük");
    form.rgKisitKaynagi->SetFocus();
    form.rgKisitKaynagi->UserSelect(1);
    form.memKisit->SetFocus();
    // An unfinished expression must be refused on saving. The caret is then put behind its three
    // characters and the missing number typed.
    form.Type("1 +");
    CHECK_RAISES(EAbort, form.btnKisitSave->Click());
    form.memKisit->SetSelStart(3);
    form.Type("3");
    form.btnKisitSave->Click();
    CHECK(form.grdKisit->RowCount() == 2);
    form.btnTest->Click();
}

static void AFormGetsItsVisuals()
{
    const TOwnedWindow owner(TForm::New<TCallingFrm>());
    auto& caller = static_cast<TCallingFrm&>(*owner);
    caller.Urun->SetText("ay");
    QStringList shown;
    // Plays the user for each window that opens: it does what the type of the window calls for,
    // collects the displayed text in the order of the windows, and closes the window.
    const auto user = [&](TForm& window) {
        if (auto* definition = dynamic_cast<TfrmDataVis*>(&window))
            AttachAndRestrict(*definition);
        else if (auto* test = dynamic_cast<TFrmCustomGrafik*>(&window))
            shown += ShownIn(*test, *test->CustomBrowser);
        else if (auto* visuals = dynamic_cast<TfrmFormBazindaGorsel*>(&window))
            shown += ShownIn(*visuals, visuals->CurrentBrowser());
        window.Close();
        return true;
    };
    const TPreparedAnswers answers({.Form = user, .Question = [](const QString&, int) { return int(mrNo); }});
    ShowDV(caller);
    caller.Urun->SetText("neil");  // has too few
    ShowDV(caller);
    CHECK(shown.size() == 2 && shown[0].contains("Çay") && !shown[0].contains("Neil") && shown[1].contains("veri yok"));
}

// Works on a report draft without a live calling form: the window gets the form name and the texts
// of its controls directly.
static void ADraftIsAttachedAndRemoved()
{
    const TOwnedWindow owner(TForm::New<TfrmDataVis>("OtherFrm", TControlTexts{{"Cari", "120001"}}));
    auto& form = static_cast<TfrmDataVis&>(*owner);
    form.Show();
    form.rbGorselTip->UserSelect(fdvRaporTasklak);
    for (int twice = 0; twice < 2; twice++) {
        form.edtGorsel->SetFocus();
        form.Type("1");
        form.btnPost->Click();
    }
    CHECK(form.pgMain->SelectPage(form.tsKisit));
    // Drafts offer only the first DraftOperatorCount operators, which are the comparisons.
    CHECK(form.cmbSahalar->Items.IndexOf("CARI_KODU") >= 0 && form.cmbOperator->Items.Count() == 6);

    // Counted before the draft gets a restriction of its own. Deleting must take that one along
    // and leave those of the other form, so the count has to return to this value.
    const int before = Scalar("select count(*) from formgorselkisit");
    TXQuery().Execute("insert into formgorselkisit (formgorselid) select inckeyno from formgorsel where datatip = 1");
    form.pgMain->SelectPage(form.tsGorsel);
    const TPreparedAnswers answers({.Question = [](const QString&, int) { return int(mrYes); }});
    form.btnDel->Click();
    CHECK(AttachedVisuals("OtherFrm").empty() && Scalar("select count(*) from formgorselkisit") == before);
}

// Fills a sheet with a heading in row 1 and the given rows from row 2 on, opens its chart and
// returns what the browser was given. firstTotal is a row number of the sheet: from there on the
// amounts are bold, as totals are.
static QString ChartOf(const std::vector<std::pair<const char*, double>>& rows, int firstTotal)
{
    const TOwnedWindow owner(TForm::New<TCallingFrm>());
    const auto book = CreateRaporBook(*owner, true);
    book->SetTextRC(1, 1, "Cari");
    book->SetTextRC(1, 2, "Tutar");
    book->SetTextRC(1, 3, "Vade");  // the days below are no sum: they are not what is drawn
    for (int row = 2; const auto& [name, amount] : rows) {
        book->SetTextRC(row, 1, name);
        book->SetNumberRC(row, 3, 30);
        book->SetNumberRC(row, 2, amount);
        book->SetActiveCell(row, 2);
        // The row number moves on here, in its last use within the loop body.
        book->SetFontBold(row++ >= firstTotal);
    }
    QString shown;
    const TPreparedAnswers answers({.Form = [&](TForm& window) {
        const auto& browser = *static_cast<TKorWebBrowser*>(window.FindComponent("Browser"));
        // The window first shows a loading text; the page is kept in shown on each try, so the
        // last one read is the finished one.
        Await([&] { return !(shown = browser.Given()).contains("Yükleniyor"); });
        window.Close();
        return true;
    }});
    GetModuleDLLProc<void(TBasisClass&, IRaporBook&)>("Grafik", "ShowBookChart")(NeededSession(), *book);
    return shown;
}

static void AReportGetsItsChart()
{
    // Both rows of A are added, 10.5 + 2 = 12.5. The list fills the rows 2 to 5, so only "Toplam"
    // is bold, and it must not be drawn.
    const QString lines = ChartOf({{"A", 10.5}, {"B", 1}, {"A", 2}, {"Toplam", 13.5}}, 5);
    CHECK(lines.contains("12,50") && !lines.contains("Toplam"));
    // Here all the rows are bold, so bold cannot tell the totals apart. A and B must be drawn, and
    // the last row, which has no name, left out.
    const QString summedUp = ChartOf({{"A", 120}, {"B", 240}, {"", 360}}, 2);
    CHECK(summedUp.contains("120,00") && summedUp.contains("240,00") && !summedUp.contains("360,00"));
}

// The order of the tests matters. RestrictionsNarrowTheRows counts the visuals before others are
// stored, and AFormGetsItsVisuals types the code "IYI" that ClosingCancels has stored.
int main()
{
    const db::TestDatabase database;
    const QTemporaryDir folder;
    // The ODBC source must exist, and ODBCINI point to it, before the first foreign connection.
    // ClosingCancels uses its name "other" as the server address.
    WriteWholeFile(folder.filePath("odbc.ini"),
        "[other]\nDriver=PostgreSQL Unicode\nServername=" + QByteArray::fromStdString(database.login().host) + '\n');
    qputenv("ODBCINI", folder.filePath("odbc.ini").toUtf8());
    qputenv("KORVAN_DATA", folder.path().toUtf8());
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    EachKindHasItsData();
    RestrictionsNarrowTheRows();
    LayoutsAreRead();
    ServicesAreAsked();
    ClosingCancels(database.login());
    AFormGetsItsVisuals();
    ADraftIsAttachedAndRemoved();
    AReportGetsItsChart();
    return failures;
}
