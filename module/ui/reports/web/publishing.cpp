/*
 * Publishes a draft on the web report service, refreshes its data and withdraws it, with a newly
 * logged-in client for each operation. The service's number for the report is kept in the draft's
 * row, in I_YEDEK1, where null counts as 0, and it is replaced only if the row still holds the
 * number the draft object has. Publishing creates the report, stores its number and then sends the
 * data; refreshing just sends data. Failures mostly reach the user as raised warnings, whereas a
 * refresh logs them and returns them as a verdict.
 */
#include "module/ui/reports/web/publishing.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/data/cards/users_directory.h"
#include "module/ui/framework/modal.h"
#include "module/ui/reports/web/web_forms.h"
#include "module/ui/services/service_call.h"
#include "platform/system/error_log.h"
#include <QJsonArray>

QJsonObject ConvertDateTimeColumns(const QJsonObject& data)
{
    QStringList names;
    for (const QJsonValue column : data["columns"].toArray())
        if (column["type"] == "DateTime")
            names += column["name"].toString();
    if (names.isEmpty())
        return data;
    QJsonArray rows;
    for (const QJsonValue each : data["data"].toArray()) {
        QJsonObject row = each.toObject();
        for (const QString& name : names) {
            const QString text = row.value(name).toString().trimmed();
            // An empty value stays as it is and does not stop the conversion.
            if (text.isEmpty())
                continue;
            const std::optional<QDateTime> date = ParseDate(text.section(' ', 0, 0));
            // Rows converted so far are thrown away too; otherwise one column would hold dates in
            // two forms.
            if (!date)
                return data;
            row[name] = date->toString("yyyy-MM-dd");
        }
        rows += row;
    }
    QJsonObject converted = data;
    converted["data"] = rows;
    return converted;
}

// A user who is gone, or has no single sign-on number, is left out.
static std::vector<TAuthority> AuthoritiesOf(const TRaporTaslakBilgi& draft)
{
    std::vector<TAuthority> authorities;
    const auto add = [&](const TAuthority& authority) {
        // A user needs a positive sign-on number, a group is taken with whatever number it has.
        // Repeated entries are dropped.
        if ((authority.AuthType == TAuthorityType::Group || authority.Id > 0)
            && !std::ranges::count(authorities, authority))
            authorities.push_back(authority);
    };
    // The full list of users is walked in one case only, when the draft is open to everybody;
    // otherwise loading is left lazy.
    TKullanPEngine users({.lazy = draft.YetkilendirmeTipi != tytTumKullanicilar});
    switch (draft.YetkilendirmeTipi) {
    // The session's user is the owner here, because CheckDraftOwner has passed before this is
    // called.
    case tytBanaOzel: add({GetSSOUserId(), TAuthorityType::User}); break;
    case tytTumKullanicilar:
        for (const auto& user : users.List)
            add({user->SSOUSERID, TAuthorityType::User});
        break;
    case tytGrupBazinda:
        for (const TTaslakYetkilisi& entry : draft.YetkiliKullanicilar)
            add({entry.number, TAuthorityType::Group});
        break;
    case tytKullaniciBazinda:
        // The draft lists users by their own numbers, while the service wants sign-on numbers,
        // hence the lookup.
        for (const TTaslakYetkilisi& entry : draft.YetkiliKullanicilar)
            if (const TKullanP* user = users.FindUserByKulNo(entry.number))
                add({user->SSOUSERID, TAuthorityType::User});
    }
    return authorities;
}

// By which the service has the report run again.
static QString AdditionalInfoOf(const TRaporTaslakBilgi& draft)
{
    // Database and branch are those of the session that publishes.
    const TBasisClass& session = NeededSession();
    return TJsonObject{{"ModuleNo", draft.ModulNo}, {"ProgramNo", draft.ProgramNo},
        {"DesignNo", draft.RapForDataSirano}, {"ReportResultFileType", 2}, {"Sirket", session.State().DatabaseName},
        {"SubeKodu", QString::number(session.Branch())}}
        .Text();
}

// False: somebody else has published or withdrawn the draft meanwhile.
static bool StoreWebReportId(TRaporTaslakBilgi& draft, int id)
{
    // The last condition detects a change by others: if the draft was read with 0 and 42 has been
    // stored since, no row matches and nothing is overwritten. Coalesce lets a row holding null
    // match 0.
    const auto changed = Database().run(
        "Update TBLRAPORTASLAK Set I_YEDEK1 = $1 Where INCKEYNO = $2 And Coalesce(I_YEDEK1, 0) = $3",
        {WholeCell(id), WholeCell(draft.Inckeyno), WholeCell(draft.WebNavigatorRaportId)});
    // The object follows the row, so a failed update leaves it with the number it was read with.
    if (changed->affected())
        draft.WebNavigatorRaportId = id;
    return changed->affected();
}

static void CheckDraftOwner(const TRaporTaslakBilgi& draft)
{
    if (!draft.IsMine())
        RaiseWarning(Msg(33712, "Only its owner can publish or withdraw a draft."));
}

static void LogInToWebReports(TWebNavigatorClient& client)
{
    if (!client.Login())
        RaiseWarning(Msg(33713, "The web report service refused the login:") + ' ' + client.LastError());
}

static bool Upload(TWebNavigatorClient& client, int id, const QString& data)
{
    return client.SendWebReportData(id, ConvertDateTimeColumns(ParseJson(data).toObject()));
}

void PublisAsNavigatorReport(TRaporTaslakBilgi& draft, const QString& layout, const QString& data)
{
    // Checked before the service is contacted, so a refusal leaves nothing behind there.
    CheckDraftOwner(draft);
    TWebNavigatorClient client = TWebNavigatorClient::GetNewClient();
    LogInToWebReports(client);
    TWebNavigatorReportObject report{.AdditionalInfo = AdditionalInfoOf(draft),
        .Template = layout,
        .Name = draft.RapForDataAciklama,
        .Authorities = AuthoritiesOf(draft)};
    // The form completes `report` with what the user enters. Nothing has been created yet, so
    // cancelling needs no cleaning up.
    if (ShowModalForm<TWebNavigtorScheduleForm>(client, report, draft.RapForDataAciklama) != mrOk)
        return;
    const int id = client.CreateWebReport(report);
    if (!id)
        return void(
            ShowMessageDialog("Rapor Navigator üzerinde yayınlarıken hata oluştu " + client.LastError(), mkNotice));
    if (id == draft.WebNavigatorRaportId)
        return;
    // Stored first: whatever becomes of the data, the report can be refreshed or withdrawn.
    if (!StoreWebReportId(draft, id)) {
        // No draft would point to the new report, so it is taken back before the warning.
        client.DeleteWebReport(id);
        RaiseWarning(Msg(33714, "Somebody else has changed the draft meanwhile"));
    }
    // The report and its stored number remain, so sending the data can be repeated by a refresh.
    if (!Upload(client, id, data))
        RaiseWarning(Msg(33715, "The web report is made, but its data") + ' ' + client.LastError());
    ShowMessageDialog("Rapor Navigator üzerinde yayınlandı", mkNotice);
}

// The try covers the whole body: a refused login or upload is raised as EKorvanWarning inside and
// becomes the returned reason at the end.
Verdict UpdateNavigatorReport(const TRaporTaslakBilgi& draft, const QString& data)
try {
    if (!draft.WebNavigatorReport())
        return {};
    TWebNavigatorClient client = TWebNavigatorClient::GetNewClient();
    LogInToWebReports(client);
    if (!Upload(client, draft.WebNavigatorRaportId, data))
        RaiseWarning(client.LastError());
    return {};
} catch (const EKorvanWarning& error) {
    LogError("web report", error.what());
    return {false, error.what()};
}

void DeleteNavigatorReport(TRaporTaslakBilgi& draft, bool rewriteDraft)
{
    CheckDraftOwner(draft);
    TWebNavigatorClient client = TWebNavigatorClient::GetNewClient();
    LogInToWebReports(client);
    // The service comes first: if it refuses, the number is still in the draft and the withdrawal
    // can be tried again.
    if (!client.DeleteWebReport(draft.WebNavigatorRaportId))
        RaiseWarning(client.LastError());
    if (rewriteDraft)
        StoreWebReportId(draft, 0);
    draft.WebNavigatorRaportId = 0;
}
