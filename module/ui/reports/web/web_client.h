// The client of the web report service, for one piece of work. What the service refuses gives false, or nothing, and
// leaves the reason in LastError; a connection that fails raises.
#pragma once
#include "module/ui/reports/web/web_report.h"
#include "platform/system/http_client.h"

struct TWebConnectionInfo {
    QString baseUrl, apiKey, username, password, language, currentDbName;
    QString HeaderStr;  // "7:true": the user's single sign-on number, and whether he is an administrator
};

struct TWebFolder {
    int id = -1, parentId = -1;  // -1: the root
    QString name{};
    int reportCount = 0;
};

struct TWebReportRow {
    int id = 0, folderId = 0, folderParentId = 0;
    QString name, folderName;
    QDateTime syncDate, lastUpdDate;
    QString reportType;
    bool favorite = false;
    QString createdBy;
};

class TWebNavigatorClient {
public:
    explicit TWebNavigatorClient(TWebConnectionInfo connection) : info(std::move(connection)) {}
    static TWebNavigatorClient GetNewClient();  // for the session; raises when address or key is not set
    ~TWebNavigatorClient();                     // logs out
    TWebNavigatorClient(const TWebNavigatorClient&) = delete;
    const QString& Token() const { return token; }
    const QString& LastError() const { return lastError; }

    bool Login();
    bool LogOut();
    bool isServiceOk();
    // Parents come before their children; a folder whose parent is unknown is left out.
    std::optional<std::vector<TWebFolder>> GetWebFolders();
    bool AddWebFolder(int parentId, const QString& name);
    std::optional<std::vector<TWebReportRow>> GetWebReports();  // of all folders, each once
    std::optional<std::vector<TWebReportRow>> GetWebReports(int folderId);
    std::optional<QJsonValue> GetWebReportInfo(int id);
    int CreateWebReport(const TWebNavigatorReportObject& report);  // its id; 0: refused
    int GetLastCreatedReportId(int folderId, const QString& createdBy, const QString& name);
    bool SendWebReportData(int id, const QJsonValue& data);
    bool DeleteWebReport(int id);
    QString WebReportAddress(int id) const { return info.baseUrl + "reports/view/" + QString::number(id); }
    void OpenWebReport(int id) const;  // in the user's browser
private:
    // The reply's "data"; nothing when the status is not 200 or the reply does not say "succeeded".
    std::optional<QJsonValue> Ask(const char* method, const QString& resource, const QString& body = {});
    THttpReply Send(const char* method, const QString& resource, const QString& body, THttpHeaders headers);
    std::optional<QJsonValue> Read(const THttpReply& reply);
    bool ReadPages(const QString& resource, const char* list, const std::function<void(const QJsonValue&)>& take);
    void Fail(const QString& reason = {});
    const TWebConnectionInfo info;
    QString token, lastError;
};
