// For tests: documents that can be shipped, and a marketplace on this machine that takes them.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/system/json.h"
#include "platform/system/loopback_server.h"
#include "platform/system/secrets.h"
#include <QUrlQuery>

// Gives tests a database with shippable documents and a marketplace that answers without leaving
// this machine. AddShippableDocuments fills customers, documents and parameters by plain SQL;
// TPlayedMarketplace then starts a loopback server and writes its address and client data into the
// settings. A client created afterwards logs in and sends its shipments there, and the test reads
// back from the recorded requests what arrived.
inline void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Customer 120001 with a whole address and 120002 with an identity number; two invoices, two waybills of different
// kinds and a local transfer. What else has their letters is no shipment: a purchase, an issue slip, a transfer to
// nobody.
inline void AddShippableDocuments()
{
    // The case has no else, so customer 120002 gets a null tax number and is left with only the
    // identity number set below.
    Run("update tblcasabit set cari_adres = 'Adres', cari_ilce = 'Şişli', cari_il = 'İstanbul', ulke_kodu = 'TR',"
        " postakodu = '34394', cari_tel = '1', email = 'a@b.example', vergi_numarasi = case cari_kod when '120001'"
        " then '1234567890' end where cari_kod in ('120001', '120002')");
    Run("update tblcasabitek set tckimlikno = '11111111110' where cari_kod = '120002'");
    // T1 names its receiver in cari_kod2, while cari_kodu holds only zeros; T2 is the same without
    // a receiver. F3 differs from F1 in its branch, 7 instead of 0.
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, cari_kod2, yedek, tarih) values"
        " (0, '1', 'F1', '120001', null, null, '2026-02-01'), (0, '1', 'F2', '120001', '120002', null, '2026-02-01'),"
        " (0, '3', 'W1', '120001', null, null, '2026-02-01'), (0, 'A', 'W2', '120001', null, null, '2026-02-01'),"
        " (0, '8', 'T1', '000000000000000', '120002', 'D', '2026-02-01'),"
        " (0, '8', 'T2', '000000000000000', null, 'D', '2026-02-01'),"
        " (0, '8', 'S1', '000000000000000', '120002', 'X', '2026-02-01'),"
        " (0, '2', 'P1', '120001', null, null, '2026-02-01'), (7, '1', 'F3', '120001', null, null, '2026-02-01')");
    Run("insert into tblpazaryeriparam (sube_kodu, kullanici_adi) values (0, 'user') on conflict (sube_kodu)"
        " do update set kullanici_adi = excluded.kullanici_adi, logatilsin = null");
    RefreshParamQuery(PRM_PAZARYERI);
}

// A test passes its own TPrepare to decide the answer for each cargo key; without one, Take
// accepts every shipment.
class TPlayedMarketplace {  // the settings name it while it lives
public:
    using TPrepare = std::function<THttpReply(const QString& key)>;
    explicit TPlayedMarketplace(TPrepare prepare = Take) : prepare(std::move(prepare))
    {
        // The server is a member and already has its address when the constructor body runs.
        WriteSetting("PAZARYERI", "PAYERURL", server.Url());
        WriteSetting("PAZARYERI", "PAYERCLIENTID", "id");
        WriteSetting("PAZARYERI", "PAYERCLIENTSECRET", EncipherSecret("secret"));
    }
    QStringList Keys() const  // of the shipments that arrived
    {
        QStringList keys;
        // Logins and status queries are recorded too, so only the prepare requests are picked, in
        // order of arrival.
        for (const THttpRequest& request : server.Requests())
            if (request.Url.endsWith("/prepare"))
                keys += ParseJson(request.Body)["cargo_key"].toString();
        return keys;
    }
    int Logins() const
    {
        return int(std::ranges::count(server.Requests(), QString("/api/v2/oauth/token"), &THttpRequest::Url));
    }
    const TLoopbackHttp& Server() const { return server; }
private:
    // The reply is an object named by the cargo key. For key "K1" it holds success and the
    // tracking number "TK1".
    static THttpReply Take(const QString& key)
    {
        return {200, {},
            TJsonObject{{key, TJsonObject{{"success", true}, {"errorDescription", ""}, {"trackingNumber", "T" + key}}}}
                .Text()
                .toUtf8()};
    }
    THttpReply Answer(const THttpRequest& request) const
    {
        // Logins must be sorted out first, since whatever passes both tests is treated as a
        // shipment. A login containing "stranger" is refused, which lets a test play an unknown
        // user.
        if (request.Url.contains("/oauth/"))
            return request.Body.contains("stranger")
                ? THttpReply{400, {{"Content-Type", "application/json"}}, R"({"error":"invalid_grant"})"}
                : THttpReply{200, {}, R"({"access_token":"t"})"};
        if (request.Url.contains("/packageinfo")) {
            // Returns the tracking number inside the text, so "TK1" gives "Yolda TK1" and a test
            // can see which shipment was asked about.
            const QUrlQuery query(request.Url.section('?', 1));
            return {200, {},
                TJsonObject{
                    {"success", true}, {"deliveryInformation", "Yolda " + query.queryItemValue("trackingNumber")}}
                    .Text()
                    .toUtf8()};
        }
        return prepare(ParseJson(request.Body)["cargo_key"].toString());
    }
    // Declared before the server, so it exists before the first request can arrive and is
    // destroyed only after the server is gone.
    const TPrepare prepare;
    // The handler holds this, so the object must stay where it was built.
    const TLoopbackHttp server{[this](const THttpRequest& request) { return Answer(request); }};
};
