/*
 * Exchanges approval records as JSON with the online approval service and notes the service's id
 * on the waiting rows. DoOnlineApprovalSystemOperations fills a record, GenerateLink posts it, and
 * the reply comes back as a new record with the links. Each request sends the key line, and each
 * reply passes through ApprovalReplyData, which raises a warning on a refusal before any field is
 * read.
 */
#include "module/ui/approval/online_approval.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/ui/services/json_client.h"
#include <QJsonArray>
#include <QJsonObject>

// The service is known by the two slashes before the operation.
static QString ApprovalServiceAddress(const char* operation)
{
    QString site = TOnlineApprovalGlobalSettings::Instance().PublicUrl;
    // Without a configured address the service is sought on the database host, one port above the
    // notification port: 9000 there gives 9001 here.
    if (site.isEmpty()) {
        const QString host = NeededSession().State().KorvanSunucuAdi;
        // An empty name or a folder cannot stand in a web address, so both become localhost.
        const bool local = host.isEmpty() || host.startsWith('/');  // the folder of a socket
        site = QString("http://%1:%2").arg(local ? "localhost" : host).arg(GetNotificationPort() + 1);
    }
    return site + "/api/Approval//" + operation;
}

static QString TrustedKeyLine() { return "Trustedkey:" + BuildTrustedKey(); }

// Unwraps the envelope around the payload. A missing IsSuccessful reads as false and so counts as
// a failure.
static QJsonValue ApprovalReplyData(const QJsonValue& reply)
{
    if (!reply.isObject())
        RaiseWarning(Msg(33009, "The reply of the online approval service is no JSON."));
    if (!reply["IsSuccessful"].toBool())
        RaiseWarning("Error : " + reply["ErrorDesc"].toString());
    return reply["Data"];
}

// The record sent stays as it is; what the service has filled in is found only in the returned
// one.
static TOnlineApproval PostApproval(const char* operation, const TOnlineApproval& record)
{
    return TOnlineApproval::Deserialize(ApprovalReplyData(
        VRestClient().POST2JSON(ApprovalServiceAddress(operation), record.Serialize(), TrustedKeyLine())));
}

TOnlineApprovalGlobalSettings TOnlineApprovalGlobalSettings::Instance()
{
    const auto row = GetCachedParamQueryBySQL("TBLONLINEONAYSETTING");
    return {row->Integer("ACTIVE") > 0, row->Text("ONLINEURL")};
}

// Needs a session, even when Deserialize makes the record, though it then replaces both values
// with those of the reply.
TOnlineApproval::TOnlineApproval() : COMPANY(NeededSession().State().DatabaseName), BRANCHCODE(NeededSession().Branch())
{}

// Both the general parameter and the service's own setting must be on; the second is read only if
// the first is.
bool TOnlineApproval::isEnabled()
{
    return GetCachedParamQuery(PRM_GENEL)->IsOn("ONLINE_ONAY_SISTEMI")
        && TOnlineApprovalGlobalSettings::Instance().Acitve;
}

TOnlineApproval TOnlineApproval::GenerateLink() const { return PostApproval("Generate", *this); }
TOnlineApproval TOnlineApproval::UpdateLink() const { return PostApproval("UpdateLink", *this); }

std::vector<TOnlineApproval> TOnlineApproval::GetAll()
{
    // A payload that is no array turns into an empty one, so the result is an empty list and not
    // an error.
    const QJsonArray all =
        ApprovalReplyData(VRestClient().GET2JSON(ApprovalServiceAddress("All"), TrustedKeyLine())).toArray();
    std::vector<TOnlineApproval> records;
    for (const QJsonValue& record : all)
        records.push_back(Deserialize(record));
    return records;
}

TJsonObject TOnlineApproval::ToJson() const
{
    TJsonObject json{{"ID", ID}, {"COMPANY", COMPANY}, {"BRANCHCODE", BRANCHCODE}, {"CEVAP_IP", CEVAP_IP},
        {"HostUri", HostUri}, {"RedLink", RedLink}, {"ApproveLink", ApproveLink}, {"PARENT_ID", PARENT_ID},
        {"USERID", USERID}, {"ISLEM_TIPI", int(ISLEM_TIPI)}, {"DURUM", int(DURUM)}};
    // An unset time is left out of the JSON altogether; Deserialize turns a missing one back into
    // the empty date.
    for (const auto& [key, time] : {std::pair{"KAYITTARIHI", KAYITTARIHI}, {"CEVAPTARIHI", CEVAPTARIHI}})
        if (!IsZeroDate(time))
            json.Add(key, time.toString("yyyy-MM-dd HH:mm:ss"));
    return json.Add("ERPFilter",
        TJsonObject{{"TableName", ERPFilter.TableName}, {"ColumnName", ERPFilter.ColumnName},
            {"WhereStr", ERPFilter.WhereStr}});
}

// Missing texts come out empty, and a time that cannot be parsed becomes the empty date, so an
// incomplete record raises nothing for them.
TOnlineApproval TOnlineApproval::Deserialize(const QJsonValue& json)
{
    const auto number = [&](const char* key) { return int(JsonAsInteger(json[key])); };
    const auto time = [&](const char* key) { return ParseDate(json[key].toString()).value_or(EmptyDate()); };
    const QJsonValue filter = json["ERPFilter"];
    TOnlineApproval record;
    record.ID = number("ID");
    record.COMPANY = json["COMPANY"].toString();
    record.BRANCHCODE = number("BRANCHCODE");
    record.CEVAP_IP = json["CEVAP_IP"].toString();
    record.HostUri = json["HostUri"].toString();
    record.RedLink = json["RedLink"].toString();
    record.ApproveLink = json["ApproveLink"].toString();
    record.ISLEM_TIPI = TApprovalType(number("ISLEM_TIPI"));
    record.PARENT_ID = number("PARENT_ID");
    record.KAYITTARIHI = time("KAYITTARIHI");
    record.CEVAPTARIHI = time("CEVAPTARIHI");
    record.ERPFilter = {filter["TableName"].toString(), filter["ColumnName"].toString(), filter["WhereStr"].toString()};
    record.USERID = number("USERID");
    return record;
}

// Returns nothing if online approval is off in either place, and then neither the service nor the
// table is touched.
std::optional<TOnlineApproval> DoOnlineApprovalSystemOperations(int approval)
{
    if (!TOnlineApproval::isEnabled() || !IsWorkflowOnlineApprovalOn())
        return {};
    TOnlineApproval wanted;
    wanted.KAYITTARIHI = QDateTime::currentDateTime();
    wanted.USERID = NeededSession().User();
    // Tells the service which rows the record stands for. For approval 12 the condition is
    // ONAYNUMARASI=12 AND DURUMU='B', where B is the letter of wfDBeklemede, so rows already
    // decided stay out.
    wanted.ERPFilter = {"TBLWORKFLOWTRA", "ONLINE_ONAY_ID", Sql("ONAYNUMARASI=%1 AND DURUMU='B'", approval)};
    // The service must answer first, as its id is what gets stored. If it refuses, the warning
    // leaves the rows unchanged.
    const TOnlineApproval made = wanted.GenerateLink();
    // All rows of the approval that still wait share the one id, written as text. The condition
    // has to select the same rows as the filter sent above.
    Database().run(Sql("Update WORKFLOWTRA Set ONLINE_ONAY_ID = %1 Where ONAYNUMARASI = %2 And DURUMU = 'B'",
        QString::number(made.ID), approval)
                       .toStdString());
    return made;
}
