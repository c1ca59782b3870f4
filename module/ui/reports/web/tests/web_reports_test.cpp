// A draft is published from its result, refreshed by a run without a user, and withdrawn.
#include "module/core/session/session.h"
#include "module/entry/exports.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/prequery/draft_run.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "module/ui/reports/result/report_form.h"
#include "module/ui/reports/web/publishing.h"
#include "module/ui/reports/web/web_forms.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/screen.h"
#include <QJsonArray>
#include <QTemporaryDir>
#include <QUrl>

// `told` keeps the last message or warning, `refusedPath` names the request that the service is to
// refuse, and `folderMade` makes a newly created folder appear in later listings.
static QString told, refusedPath;
static std::atomic<bool> folderMade;

// Plays the web report service. The token request must carry the key and the user, later requests
// the token "T". What has no answer of its own gets 42, which thereby becomes the number of a
// created report.
static THttpReply WebService(const THttpRequest& request)
{
    const auto data = [](const QByteArray& json) {
        return THttpReply{200, {}, R"({"succeeded":true,"data":)" + json + '}'};
    };
    const QString path = request.Url.section('?', 0, 0);
    // A refusal has a message and two errors, so that Refusals can check how they are joined into
    // one text.
    if (request.Headers.Value("ApiKey") != "key" || path == refusedPath)
        return {400, {}, R"({"succeeded":false,"message":"M","errors":["A","B"]})"};
    if (path == "/api/Auth/Token")
        return request.Headers.Value("X-KORVAN-USER") == "1:true" ? data(R"({"accessToken":"T"})") : THttpReply{401};
    if (request.Headers.Value("Authorization") != "Bearer T")
        return {401};
    // Set only if the body is exactly right: parent 2 and the name "Satış" with its letters
    // escaped. The reply is still 42, while the listing gives the folder number 3, the one TheRoad
    // expects in the report.
    if (path == "/api/WebFolders" && request.Method == "POST")
        folderMade = request.Body == R"({"parentId":2,"name":"Sat\u0131\u015f"})";
    else if (path == "/api/WebFolders" && request.Url.contains("page=1&"))
        return data(
            R"({"hasNextPage":true,"items":[{"id":1,"parentId":-1,"name":"ERP"},{"id":9,"parentId":8,"name":"?"}]})");
    else if (path == "/api/WebFolders")
        return data(R"({"items":[{"id":2,"parentId":1,"name":"Fatura"})"
            + QByteArray(folderMade ? R"(,{"id":3,"parentId":2,"name":"Satış"}]})" : "]}"));
    else if (path.endsWith("/Reports"))
        return data(R"({"reports":{"items":[{"id":42,"syncDate":"2025-03-01T12:00:00+03:00"}]}})");
    return data("42");
}

static void UseService(const TLoopbackHttp& server)
{
    WriteSetting("RAPOR", "WEBNAVIGATORURL", server.Url());
    WriteSetting("RAPOR", "WEBNAVIGATORAPIKEY", EncipherSecret("key"));
}

static TRaporTaslakBilgi DemoDraft()
{
    // Read afresh on every call, so the checks see what is stored and not what an object
    // remembers.
    TRaporTaslakEngine drafts;
    drafts.FillUserRaporTaslakBilgiListForJustModulNoProgNo(1, 0, true);
    return drafts.UserRaporTaslakBilgiList.at(0);
}

// A new folder below "Fatura", and every two hours.
static bool Fill(TForm& form)
{
    // Called for every form that opens, nested ones too: the click on RehberBtn1 opens the folder
    // picker, whose NewBtn asks for a name in a further form. When the click returns, the folder
    // has been chosen.
    if (auto* schedule = dynamic_cast<TWebNavigtorScheduleForm*>(&form)) {
        dynamic_cast<TControl&>(*form.FindComponent("RehberBtn1")).Click();
        schedule->cbfrequencyType->UserSelect(1);
        CHECK(schedule->edWeekDays->Visible() && !schedule->cbDays->Visible());
        // Tries to close without a weekday and expects a refusal. The result is then reset, so
        // that the form can be filled in further.
        form.ModalResult = mrOk;
        CHECK(!form.CloseQuery());  // a week without days
        form.ModalResult = mrNone;
        schedule->cbfrequencyType->UserSelect(3);
        schedule->edRepeatInterval->SetText("2");
        schedule->cbRepatType->UserSelect(1);
        schedule->btnOk->Click();
    } else if (auto* picker = dynamic_cast<TfrmNavigatorFolder*>(&form)) {
        picker->dxDBTreeView1->SetSelected(picker->dxDBTreeView1->Items.FindData(2));
        picker->NewBtn->Click();
        // The three items are ERP, Fatura and the new Satış; counted from 0, the last is on level
        // 2.
        CHECK(picker->dxDBTreeView1->Items.Count() == 3 && picker->dxDBTreeView1->Selected()->Level() == 2);
        picker->dxDBTreeView1->DblClick();
    } else {
        form.Type("Satış\n");
        // Return is pressed only if the typed line break has not already closed the form.
        if (form.ModalResult == mrNone)
            form.Key(VK_RETURN);
    }
    return true;
}

static QByteArrayList BodiesTo(const TLoopbackHttp& server, const QString& path)
{
    QByteArrayList bodies;
    // The whole address is compared, so "/api/WebReports/42" does not count requests to
    // "/api/WebReports/42/Data".
    for (const THttpRequest& request : server.Requests())
        if (request.Url == path)
            bodies += request.Body;
    return bodies;
}

static void TheRoad()
{
    const TLoopbackHttp server(WebService);
    UseService(server);
    // Taken before publishing, so this object keeps the state without a web report; `stale` below
    // relies on that.
    const TRaporTaslakBilgi draft = DemoDraft();
    TOnSorguForm& preQuery = OpenedPreQueryForm(
        [&] { InvoiceModule()->ProgramCalistir(NeededSession(), draft.ModulNo, draft.ProgramNo); });
    preQuery.Event([&] {
        preQuery.TaslakIDForRaporCalistir(draft.RapForDataSirano);
        preQuery.RaporBtn1->Click();
    });
    TRaporForm& result = *preQuery.ActiveRaporForm();
    result.WaitForReport();
    const auto command = [&](const char* name) { result.Event([&] { result.Item(name)->Click(); }); };
    command("mnWebYayinla");
    CHECK(told == "Rapor Navigator üzerinde yayınlandı" && DemoDraft().WebNavigatorRaportId == 42);
    const QString sent = BodiesTo(server, "/api/WebReports").value(0);
    // Reading the body and writing it again must give the same text, so no member is lost on the
    // way.
    const TWebNavigatorReportObject report = TWebNavigatorReportObject::Deserialize(sent);
    CHECK(report.Serialize() == sent && report.FolderId == 3 && report.Name == draft.RapForDataAciklama);
    // The 2 and "Hourly" are what Fill has entered in the schedule form.
    CHECK(sent.contains(R"("recurringInterval":2,"recurringIntervalType":"Hourly","updateFrequency":"Repetitive")"));
    CHECK(sent.endsWith(R"("authorities":[{"id":1,"type":"User"},{"id":2,"type":"User"}]})"));
    CHECK(ParseJson(report.AdditionalInfo)["DesignNo"] == draft.RapForDataSirano);
    // The draft is published by now, so the menu command refuses before it reaches the service.
    CHECK_RAISES(EKorvanWarning, command("mnWebYayinla"));

    TRaporTaslakBilgi stale = draft;  // saving it forgets nothing
    CHECK(TRaporTaslakEngine().RaporTaslakBilgiKaydet(stale) && DemoDraft().WebNavigatorRaportId == 42);
    command("mnWebYenile");
    InvoiceModule()->RaporCalistir(
        NeededSession(), draft.ModulNo, draft.ProgramNo, draft.RapForDataSirano, 2, NewTempFile("web"));
    // Data was sent three times: on publishing, on the refresh, and by the run without a user.
    CHECK(BodiesTo(server, "/api/WebReports/42/Data").size() == 3);
    command("mnWebKaldir");
    CHECK(!DemoDraft().WebNavigatorReport() && BodiesTo(server, "/api/WebReports/42").size() == 1);
    // Four logins were given back: for publishing, the refresh, the run and the withdrawal. The
    // refused second publishing made no client.
    CHECK(BodiesTo(server, "/api/Auth/Token/Revoke").size() == 4);
}

static void Refusals()
{
    const TLoopbackHttp server(WebService);
    UseService(server);
    TRaporTaslakBilgi draft = DemoDraft();
    // Three steps fail in turn. Without a login or a report, the stored number stays 0; when just
    // the data is refused, the report exists and 42 must have been kept.
    for (const auto& [path, id] :
        {std::pair{"/api/Auth/Token", 0}, {"/api/WebReports", 0}, {"/api/WebReports/42/Data", 42}}) {
        refusedPath = path;
        try {
            PublisAsNavigatorReport(draft, "{}", "{}");
        } catch (const EKorvanWarning& error) {
            told = error.what();
        }
        // Some failures are raised and others shown in a dialog, but both end up in `told`. The
        // message is followed by the numbered errors.
        CHECK(told.endsWith("M\r\r1: A\r2: B\r") && DemoDraft().WebNavigatorRaportId == id);
        told.clear();
    }
    refusedPath.clear();
    // Works because the last round has left `draft` with number 42; for a draft without a web
    // report, UpdateNavigatorReport would return at once and no fault would be met.
    CheckServiceFaults(
        WebService,
        [&](const TLoopbackHttp& failing, TServiceFault) {
            UseService(failing);
            return UpdateNavigatorReport(draft, "{}").reason;
        },
        "Bilinmeyen Bir Hata Oluştu");
}

static void DeletedDraft()
{
    const TLoopbackHttp server(WebService);
    UseService(server);
    TRaporTaslakBilgi listed = DemoDraft();
    // Refusals has left the draft published under this number.
    CHECK(listed.WebNavigatorRaportId == 42);
    listed.WebNavigatorRaportId = 0;  // listed before it was published
    // The object says 0, so the one request to the service shows that deletion goes by the stored
    // number.
    CHECK(TRaporTaslakEngine().RaporTaslakBilgiSil(listed) && BodiesTo(server, "/api/WebReports/42").size() == 1);
}

static void ListsAndDates()
{
    const TLoopbackHttp server(WebService);
    UseService(server);
    TWebNavigatorClient client = TWebNavigatorClient::GetNewClient();
    // Logging out without a login succeeds and sends nothing.
    CHECK(client.LogOut() && server.Requests().empty() && client.Login());
    const auto reports = client.GetWebReports();
    // 12:00 at an offset of three hours is 9:00 in UTC.
    CHECK(reports && reports->size() == 1 && reports->at(0).syncDate.time() == QTime(9, 0));
    // The name contains quotes, braces and an ampersand, which must survive both the JSON text and
    // the address; the checks below decode it again.
    CHECK(client.GetLastCreatedReportId(1, "DEMO", R"(a"},{&b)") == 42);
    const QString filters = QUrl::fromPercentEncoding(server.Requests().back().Url.section("filters=", 1).toUtf8());
    CHECK(ParseJson(filters).toArray().size() == 2 && ParseJson(filters)[1]["Value"] == R"(a"},{&b)");

    // Both columns hold a date, but only the one declared as DateTime may change.
    const QJsonValue data = ParseJson(QString(
        R"({"columns":[{"name":"T","type":"DateTime"},{"name":"S","type":"Text"}],)"
        R"("data":[{"T":"15.05.2024 10:30:00","S":"15.05.2024"}]})"));
    CHECK(JsonText(ConvertDateTimeColumns(data.toObject())["data"]) == R"([{"S":"15.05.2024","T":"2024-05-15"}])");
}

int main()
{
    const db::TestDatabase database;
    const QTemporaryDir settings;
    // Set before the session is opened, so the settings written by the tests go to the temporary
    // directory.
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    TBasisClass* session = InvoiceModule()->OpenSession({"demo", "demo"}, &database.login());
    {
        // The block ends the session's scope and the prepared answers before the session is closed
        // below.
        const SessionScope inForce(session);
        const TPreparedAnswers answers(
            {.Form = Fill, .Question = [](const QString& text, int) { return told = text, mrYes; }});
        // The order matters, as the tests share one draft: TheRoad publishes and withdraws it,
        // Refusals starts from that and leaves it published, and DeletedDraft needs it so.
        TheRoad();
        Refusals();
        DeletedDraft();
        ListsAndDates();
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
