/*
 * Collects invoices from a JSON service into one result. A fetch signs in if it holds no token,
 * walks the paged list once for each of the user's two numbers, and gets every invoice not yet
 * known either as a document from its issuer's address or as XML. All requests but the sign-in go
 * through Ask, which looks for cancellation and renews a token that has run out. The period, the
 * known keys and the result are members that belong to the running fetch, so one object can serve
 * only one fetch at a time.
 */
#include "module/edoc/engine/archive/incoming_service.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/rows.h"
#include "module/ui/controls/background_worker.h"
#include <QJsonArray>

static constexpr int kPageSize = 500;

TGelenEArsivService::TGelenEArsivService(TIncomingEArchiveUserInfo user)
    : fIncomingEarchiveUserInfo(std::move(user)), address(NeededServiceAddress("GELENEARSIV", "URL")),
      client(NeededServiceSecret("GELENEARSIV", "CLIENT_ID")),
      clientSecret(NeededServiceSecret("GELENEARSIV", "CLIENT_SECRET"))
{}

static void LogIncoming(const QString& line) { edoc::Log(edoc::lkArchive, line); }

void TGelenEArsivService::Fail(const QString& number, const QString& reason)
{
    result.fErrors.push_back({number, reason});
}

// ---- Requests

static QJsonValue NeededObject(const QJsonValue& reply)
{
    if (!reply.isObject())
        RaiseWarning(Msg(29007, "The answer of the service is no JSON."));
    return reply;
}

void TGelenEArsivService::AuthenticateToAPI()
{
    const QJsonValue reply = NeededObject(restClient.POST2JSON(address + "/api/ebelge/authenticate",
        {"client_id:" + client, "client_secret:" + clientSecret},
        TJsonObject{
            {"username", fIncomingEarchiveUserInfo.fUsername}, {"password", fIncomingEarchiveUserInfo.fPassword}}
            .Text()));
    // Without the status AUTHENTICATED the token is emptied, so the next fetch signs in afresh
    // instead of using an old one.
    ftoken = reply["authenticationStatus"] == "AUTHENTICATED" ? reply["token"].toString() : QString();
    tokenServes = false;
    if (ftoken.isEmpty()) {
        const QString reason = reply["errorMessage"].toString();
        RaiseWarning(reason.isEmpty() ? Msg(30419, "The service did not accept the user.") : reason);
    }
}

QJsonValue TGelenEArsivService::Ask(const char* method, const char* path, const TJsonObject& body)
{
    constexpr int unauthorized = 401;
    for (;;) {
        // Looked at before each attempt, the repeated one included, so a cancelled job stops
        // between two requests.
        if (StopRequested() || TKorBackgroundWorker::JobOfThreadCancelled())
            Abort();
        // Built inside the loop, because a repeated request must carry the token that
        // AuthenticateToAPI has just set.
        const QStringList headers{"token:" + ftoken, "client_id:" + client, "client_secret:" + clientSecret};
        try {
            const QJsonValue reply = NeededObject(*method == 'G'
                    ? restClient.GET2JSON(address + path, headers, body.Text())
                    : restClient.POST2JSON(address + path, headers, body.Text()));
            tokenServes = true;
            return reply;
        } catch (const EServiceStatus& refusal) {
            // Signing in again is tried only for a token that has already answered something.
            // After a 401 on such a token, AuthenticateToAPI sets tokenServes to false and the
            // request is repeated; a second 401 in a row is then thrown on, which keeps the loop
            // from signing in without end.
            if (refusal.Reply.Status != unauthorized || !tokenServes)
                throw;
            AuthenticateToAPI();  // it had served, so it is out of date
        }
    }
}

TIncomingEArchiveResult TGelenEArsivService::FetchEArchiveRecordsFromAPI(
    QDate first, QDate last, const QSet<TIncomingEArchiveKey>& stored)
{
    result = {};
    known = stored;
    start = first.toString(Qt::ISODate);
    end = last.toString(Qt::ISODate);
    try {
        if (ftoken.isEmpty())
            AuthenticateToAPI();
        // Set before the lists are read: a warning from here on becomes an entry in fErrors, and
        // the invoices gathered so far are still handed over. If the second list fails, those of
        // the first are kept.
        result.fIsSuccessful = true;
        FetchIssuedEArchiveList(fIncomingEarchiveUserInfo.fUserVkn, "VKN");
        FetchIssuedEArchiveList(fIncomingEarchiveUserInfo.fUserTckn, "TCKN");
    } catch (const EKorvanWarning& error) {
        LogIncoming(Msg(5950, "The e-archive invoices issued from %1 to %2 could not").arg(start, end, error.what()));
        Fail({}, error.what());
    }
    // Hands the result over and leaves the member empty, so the documents are not held until the
    // next fetch.
    return std::exchange(result, {});
}

// ---- The list

QJsonValue TGelenEArsivService::ListPage(const QString& taxNumber, int page)
{
    return Ask("POST", "/api/ebelge/other/earsiv/adimaDuzenlenen",
        {{"kullaniciKodu", fIncomingEarchiveUserInfo.fUsername}, {"muhasebeciVkn", taxNumber}, {"aliciVkn", taxNumber},
            {"baslangicTarihi", start}, {"bitisTarihi", end}, {"sayfaSayisi", QString::number(page)},
            {"sayfaBoyutu", QString::number(kPageSize)}})["data"];
}

// A service that names more pages than it has would keep us for ever.
void TGelenEArsivService::FetchIssuedEArchiveList(const QString& taxNumber, const char* numberKind)
{
    LogIncoming(Msg(5949, "Asking for the e-archive invoices issued from %1 to %2").arg(start, end, numberKind));
    QJsonArray before;
    // The count of 1 lets page 0 be asked in any case; its totalPageCount then sets the real
    // bound. With 3 the pages are 0, 1 and 2, and with 0 the loop ends after the first.
    for (int page = 0, count = 1; page < count; ++page) {
        const QJsonValue data = ListPage(taxNumber, page);
        const QJsonArray items = data["resultListDenormalized"].toArray();
        // From the second page on, a page equal to the one before it is taken as a sign that the
        // list repeats. Invoices of the earlier pages are already in the result and stay there.
        if (page == 0)
            count = int(JsonAsInteger(data["totalPageCount"]));
        else if (items == before)
            RaiseWarning(Msg(30420, "The list of the service does not end."));
        ProcessEArchiveList(items);
        before = items;
    }
}

void TGelenEArsivService::ProcessEArchiveList(const QJsonArray& items)
{
    for (const QJsonValue item : items) {
        // The issuer is known by the personal number where the item has one, otherwise by the tax
        // number. The same choice must hold for sendervno in the table, or stored invoices would
        // not be recognised.
        const QString person = item["mukellefTckn"].toString().trimmed(), day = item["duzenlemeTarihi"].toString();
        const TIncomingEArchiveKey key{item["faturaNo"].toString(),
            person.isEmpty() ? item["mukellefVkn"].toString().trimmed() : person,
            ParseDate(day.left(10).trimmed()).value_or(QDateTime())};
        // The second check matters when the lists of both numbers name the same invoice. One that
        // failed is in neither set, so it is tried again if it turns up once more.
        if (known.contains(key) || result.fIncomingEArchiveDict.contains(key))
            continue;
        // Caught for each invoice, so that one failure does not end the page.
        try {
            FetchContent(item, key);
        } catch (const EKorvanWarning& error) {
            Fail(key.fBelgeNo, error.what());
        }
    }
}

// ---- One invoice

void TGelenEArsivService::FetchContent(const QJsonValue& item, const TIncomingEArchiveKey& key)
{
    const TFetchUrlResponse place = FetchEArchiveUrl(item, key);
    // An empty url means that no place was found, whether the service named none or the lookup
    // failed; both lead to the XML.
    place.fUrl.isEmpty() ? FetchEArchiveXml(key) : FetchEArchivePdf(place, key);
}

// Where the issuer keeps the invoice himself. Most have no such place.
TGelenEArsivService::TFetchUrlResponse TGelenEArsivService::FetchEArchiveUrl(
    const QJsonValue& item, const TIncomingEArchiveKey& key)
{
    const QString day = item["gecerlilikTarihi"].toString().left(10);
    const TIncomingEArchiveUserInfo& user = fIncomingEarchiveUserInfo;
    QJsonValue data;
    // The place may be registered under either number, so both are asked until one answer has a
    // true status.
    for (const QString& taxNumber : {user.fUserVkn, user.fUserTckn})
        try {
            data = Ask("POST", "/api/ebelge/url/earsiv/alici",
                {{"kullaniciKodu", user.fUsername}, {"muhasebeciVkn", taxNumber}, {"vknTckn", taxNumber},
                    {"baslangicTarihi", day}, {"bitisTarihi", day}})["data"];
            if (data["status"].toBool())
                break;
        } catch (const EKorvanWarning& error) {
            LogIncoming(Msg(5943, "The address of the e-archive invoice %1").arg(key.fBelgeNo, error.what()));
            // A failure with the first number is only logged, since the second may still answer.
            if (taxNumber == user.fUserTckn)
                Fail(key.fBelgeNo, error.what());
        }
    // The answer covers a whole day, so the invoice has to be picked out by number and issuer.
    if (data["status"].toBool())
        for (const QJsonValue place : data["resultListURL"].toArray())
            if (place["belgeNo"] == key.fBelgeNo && place["saticiVknTckn"] == key.fMukellefVknTckn) {
                LogIncoming(Msg(5942, "The e-archive invoice %1 lies").arg(key.fBelgeNo));
                return {place["url"].toString(), place["urlOid"].toString()};
            }
    return {};
}

void TGelenEArsivService::FetchEArchiveXml(const TIncomingEArchiveKey& key)
{
    QJsonValue data;
    try {
        data = Ask("POST", "/api/ebelge/xml/earchive",
            {{"kullaniciKodu", fIncomingEarchiveUserInfo.fUsername},
                {"muhasebeciVkn", fIncomingEarchiveUserInfo.fUserVkn},
                {"aliciVknTckn", fIncomingEarchiveUserInfo.fUserVkn}, {"saticiVknTckn", key.fMukellefVknTckn},
                {"belgeNo", key.fBelgeNo}})["data"];
    } catch (const EKorvanWarning& error) {
        // Logged here and thrown on; ProcessEArchiveList enters it in the errors under the
        // invoice's number.
        LogIncoming(Msg(5944, "The XML of the e-archive invoice %1 did not").arg(key.fBelgeNo, error.what()));
        throw;
    }
    if (!data["status"].toBool())
        RaiseWarning(Msg(30421, "The service does not give the invoice."));
    result.fIncomingEArchiveDict.insert(key, data["xml"].toString());
    LogIncoming(Msg(5945, "The XML of the e-archive invoice %1 has arrived.").arg(key.fBelgeNo));
}

void TGelenEArsivService::FetchEArchivePdf(const TFetchUrlResponse& place, const TIncomingEArchiveKey& key)
{
    QJsonValue value;
    try {
        value = Ask("GET", "/api/ebelge/document/earchive",
            {{"kullaniciKodu", fIncomingEarchiveUserInfo.fUsername},
                {"muhasebeciVkn", fIncomingEarchiveUserInfo.fUserVkn}, {"url", place.fUrl},
                {"urlOid", place.fUrlOid}})["value"];
    } catch (const EKorvanWarning& error) {
        LogIncoming(Msg(5946, "The document of the e-archive invoice %1 did not").arg(key.fBelgeNo, error.what()));
        throw;
    }
    const QString content = value.toString();
    const QString line = content.isEmpty()
        ? Msg(5948, "The document of the e-archive invoice %1 is empty.")
        : Msg(5947, "The document of the e-archive invoice %1 has arrived.");
    LogIncoming(line.arg(key.fBelgeNo));
    // An empty document is reported but kept out of the dictionary, so it is never stored and a
    // later fetch asks for it again.
    if (content.isEmpty())
        return Fail(key.fBelgeNo, line.arg(key.fBelgeNo));
    result.fIncomingEArchiveDict.insert(key, content);
}
