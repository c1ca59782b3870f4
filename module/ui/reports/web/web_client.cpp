/*
 * Calls a report service over HTTP and turns its JSON replies into values. A request goes through
 * Send, which adds the API key; Ask adds the bearer token and passes the reply to Read, which
 * returns the data or leaves a reason in lastError. Login has to succeed first, because Ask sends
 * whatever token is held, even an empty one. Lists are read page by page through ReadPages, and a
 * list that breaks off midway is dropped whole.
 */
#include "module/ui/reports/web/web_client.h"
#include "module/core/session/session.h"
#include "module/ui/services/service_call.h"
#include "platform/system/error_log.h"
#include "platform/system/shell.h"
#include <QJsonArray>
#include <QUrl>

// The password is not filled in here, so Login sends it empty. The client cannot be copied; it is
// built directly in the caller's variable, so the destructor logs out once for it.
TWebNavigatorClient TWebNavigatorClient::GetNewClient()
{
    const TSessionState& state = NeededSession().State();
    return TWebNavigatorClient({.baseUrl = NeededServiceSetting("RAPOR", "WEBNAVIGATORURL"),
        .apiKey = NeededServiceSecret("RAPOR", "WEBNAVIGATORAPIKEY"),
        .username = state.KorvanUserName,
        .language = state.AktifKorvanDilNo ? "ENUS" : "TRTR",
        .currentDbName = state.DatabaseName,
        .HeaderStr = QString::number(GetSSOUserId()) + (state.AdminKullanici ? ":true" : ":false")});
}

TWebNavigatorClient::~TWebNavigatorClient()
{
    // An exception that left a destructor would end the program, so a failed log-out is written to
    // the log instead.
    try {
        LogOut();
    } catch (const std::exception& error) {  // the token runs out by itself
        LogError("web reports", error.what());
    }
}

// ---- Requests

THttpReply TWebNavigatorClient::Send(
    const char* method, const QString& resource, const QString& body, THttpHeaders headers)
{
    headers.emplace_back("ApiKey", info.apiKey);
    // Requests without a body carry no content type.
    if (!body.isEmpty())
        headers.emplace_back("Content-Type", "application/json");
    // The resources begin with a slash, so one closing slash of the base is dropped: "host/" and
    // "/api/Health" give "host/api/Health".
    const QString base = info.baseUrl.endsWith('/') ? info.baseUrl.chopped(1) : info.baseUrl;
    return CallService({.Method = method, .Url = base + resource, .Headers = headers, .Body = body.toUtf8()});
}

void TWebNavigatorClient::Fail(const QString& reason)
{
    // Read hands over at least two line breaks, so the test is made on the trimmed text; a refusal
    // without any words still gets a message.
    lastError = reason.trimmed().isEmpty() ? "Bilinmeyen Bir Hata Oluştu" : reason;
}

std::optional<QJsonValue> TWebNavigatorClient::Read(const THttpReply& reply)
{
    const QJsonValue json = ParseJson(reply.Body);
    lastError.clear();
    // Success is decided by the status and the flag, not by the data: when "data" is missing the
    // optional still holds a value, which is enough for callers that test only has_value.
    if (reply.Status == 200 && json["succeeded"].toBool())
        return json["data"];
    // The message "Invalid" with the errors "a" and "b" becomes "Invalid", an empty line, "1: a"
    // and "2: b".
    QString reason = JsonAsText(json["message"]) + "\r\r";
    for (int place = 1; const QJsonValue error : json["errors"].toArray())
        reason += QString("%1: %2\r").arg(place++).arg(JsonAsText(error));
    Fail(reason);
    // A body that is no JSON object brings no message of its own, so the status is added as the
    // one clue, for instance " (HTTP 502)".
    if (reply.Status != 200 && !json.isObject())
        lastError += QString(" (HTTP %1)").arg(reply.Status);
    return {};
}

std::optional<QJsonValue> TWebNavigatorClient::Ask(const char* method, const QString& resource, const QString& body)
{
    return Read(Send(method, resource, body, {{"Authorization", "Bearer " + token}}));
}

bool TWebNavigatorClient::Login()
{
    const TJsonObject body{{"username", info.username}, {"password", info.password}, {"language", info.language},
        {"companies", TJsonArray().Add(info.currentDbName)}};
    THttpHeaders headers;
    if (!info.HeaderStr.isEmpty())
        headers.emplace_back("X-KORVAN-USER", info.HeaderStr);
    // Goes past Ask, since there is no token to send yet.
    const std::optional<QJsonValue> data = Read(Send("POST", "/api/Auth/Token", body.Text(), headers));
    // A refused login also empties a token held from before, so Token does not go on returning the
    // old one.
    token = data ? (*data)["accessToken"].toString() : QString();
    // Read has cleared lastError for a reply that succeeded, so a missing token needs its own
    // reason.
    if (data && token.isEmpty())
        Fail();
    return !token.isEmpty();
}

bool TWebNavigatorClient::LogOut()
{
    // The token is given up before the request is sent. If Send raises, a second call, such as the
    // destructor's, finds no token, sends nothing and counts as done.
    const QString revoked = std::exchange(token, {});
    return revoked.isEmpty()
        || Send("POST", "/api/Auth/Token/Revoke", {}, {{"Authorization", "Bearer " + revoked}}).Status == 200;
}

bool TWebNavigatorClient::isServiceOk()
{
    lastError.clear();
    // Needs no login, and the status alone decides; the body is not read.
    return Send("GET", "/api/Health", {}, {}).Status == 200;
}

// ---- Lists

// "list" names the member of the data that holds the page; null: the data itself.
bool TWebNavigatorClient::ReadPages(
    const QString& resource, const char* list, const std::function<void(const QJsonValue&)>& take)
{
    for (int page = 1;; page++) {
        // The resource must already end in "?" or "&". Sorting by id keeps the pages in step with
        // each other, and arg fills in the literal alone, so a percent sign in the resource is
        // left as it is.
        const auto data = Ask("GET", resource + QString("sort=id&page=%1&pageSize=1000").arg(page));
        if (!data)
            return false;
        const QJsonValue holder = list ? (*data)[list] : *data;
        // Without an "items" array the reply counts as a failure, not as an empty list.
        if (!holder["items"].isArray())
            return Fail(), false;
        const QJsonArray items = holder["items"].toArray();
        for (const QJsonValue item : items)
            take(item);
        // The flag may stand beside the list or inside it. An empty page ends the reading even
        // when the flag is set, as the loop could otherwise go on asking for ever.
        if (items.isEmpty() || !((*data)["hasNextPage"].toBool() || holder["hasNextPage"].toBool()))
            return true;
    }
}

std::optional<std::vector<TWebFolder>> TWebNavigatorClient::GetWebFolders()
{
    std::vector<TWebFolder> folders;
    QSet<int> known{-1};
    const bool read = ReadPages("/api/WebFolders?showEmptyFolders=true&", nullptr, [&](const QJsonValue& item) {
        const TWebFolder folder{
            item["id"].toInt(), item["parentId"].toInt(), item["name"].toString(), item["reportCount"].toInt()};
        // A parent counts once it has been read, and the rows come sorted by id. With 3 under -1,
        // 5 under 3 and 8 under 6, where 6 is not listed, 3 and 5 stay and 8 goes, along with
        // whatever lies under 8. The root is let in whatever parent it names.
        if (folder.id != -1 && !known.contains(folder.parentId))
            return;
        known += folder.id;
        folders.push_back(folder);
    });
    return read ? std::optional(folders) : std::nullopt;
}

std::optional<std::vector<TWebReportRow>> TWebNavigatorClient::GetWebReports(int folderId)
{
    std::vector<TWebReportRow> reports;
    const bool read = ReadPages(
        QString("/api/WebFolders/%1/Reports?").arg(folderId), "reports", [&](const QJsonValue& item) {
            reports.push_back({item["id"].toInt(), item["folderId"].toInt(), item["folderParentId"].toInt(),
                item["name"].toString(), item["folderName"].toString(), DateOfIsoText(item["syncDate"].toString()),
                DateOfIsoText(item["lastUpdDate"].toString()), JsonAsText(item["reportType"]),
                item["favorite"].toBool(), item["createdBy"].toString()});
        });
    return read ? std::optional(reports) : std::nullopt;
}

std::optional<std::vector<TWebReportRow>> TWebNavigatorClient::GetWebReports()
{
    const auto folders = GetWebFolders();
    if (!folders)
        return {};
    std::vector<TWebReportRow> all;
    QSet<int> listed;
    for (const TWebFolder& folder : *folders) {
        const auto reports = GetWebReports(folder.id);
        if (!reports)
            return {};
        // A report listed under several folders keeps the row of the first: id 12 under folders 3
        // and 5 appears once, as folder 3 gave it.
        for (const TWebReportRow& report : *reports)
            if (!listed.contains(report.id)) {
                listed += report.id;
                all.push_back(report);
            }
    }
    return all;
}

int TWebNavigatorClient::GetLastCreatedReportId(int folderId, const QString& createdBy, const QString& name)
{
    const auto equal = [](const char* field, const QString& value) {
        return TJsonObject{{"Field", field}, {"Operand", "Equal"}, {"Value", value}};
    };
    const QString filters = TJsonArray().Add(equal("createdBy", createdBy)).Add(equal("name", name)).Text();
    // Descending ids put the newest match first. The filter is JSON, whose quotes and braces must
    // be encoded for the address; it is joined on after arg, which would otherwise take its
    // percent codes for places to fill.
    const auto data = Ask("GET",
        QString("/api/WebFolders/%1/Reports?sort=-id&filters=").arg(folderId) + QUrl::toPercentEncoding(filters));
    // Without a match, indexing the empty list gives an undefined value and so 0, the same as a
    // refusal; LastError is empty in the first case and set in the second.
    return data ? (*data)["reports"]["items"][0]["id"].toInt() : 0;
}

// ---- Folders and reports

static QString WebReportResource(int id) { return "/api/WebReports/" + QString::number(id); }

bool TWebNavigatorClient::AddWebFolder(int parentId, const QString& name)
{
    return Ask("POST", "/api/WebFolders", TJsonObject{{"parentId", parentId}, {"name", name}}.Text()).has_value();
}

std::optional<QJsonValue> TWebNavigatorClient::GetWebReportInfo(int id) { return Ask("GET", WebReportResource(id)); }

int TWebNavigatorClient::CreateWebReport(const TWebNavigatorReportObject& report)
{
    const auto data = Ask("POST", "/api/WebReports", report.Serialize());
    // Here the data itself is the id. Zero or less in a reply that succeeded is treated as a
    // refusal and returned as 0.
    const int id = data ? int(JsonAsInteger(*data)) : 0;
    if (data && id <= 0)
        Fail();
    return std::max(id, 0);
}

bool TWebNavigatorClient::SendWebReportData(int id, const QJsonValue& data)
{
    return Ask("POST", WebReportResource(id) + "/Data", JsonText(data)).has_value();
}

bool TWebNavigatorClient::DeleteWebReport(int id) { return Ask("DELETE", WebReportResource(id)).has_value(); }

void TWebNavigatorClient::OpenWebReport(int id) const
{
    // The check stands before the shell call, because the shell acts on whatever address it is
    // given.
    CheckServiceAddress(info.baseUrl);
    OpenWithShell(WebReportAddress(id));
}
