// A REST service as a source of rows.
#pragma once
#include "module/ui/dashboards/engine/widget_rows.h"
#include "platform/system/http_client.h"
#include <QJsonDocument>

// What the texts StrParam1 to StrParam5 mean for each.
enum TAuthorizationMethod : uint8_t {
    amNone,
    amApiKey,  // name, value, place: 0 cookie, 1 field, 2 "{name}" in the address, 3 header, 4 body, 6 query
    amBearer,  // token
    amBasic,   // user, password
    amOA1,     // "0" for HMAC-SHA1 or else PLAINTEXT, consumer key, consumer secret, token, token secret
    amOA2      // token, what stands before it in the header
};
enum TRestMethod : uint8_t { rmPOST, rmPUT, rmGET, rmDELETE, rmPATCH };

class TVRClient {
public:
    TRestMethod RequestMethod = rmGET;
    QString BaseUrl;
    TAuthorizationMethod AuthorizationMethod = amNone;
    QString StrParam1, StrParam2, StrParam3, StrParam4, StrParam5, StrParam6;  // secrets may be enciphered
    QString RootElement;  // where the rows are: "data.pages[0].items"
    std::chrono::milliseconds Limit = std::chrono::seconds(30);

    void AddToHeader(const QString& key, const QString& value) { headers.emplace_back(key, value); }
    void ClearParams() { headers.clear(); }
    void SendRequest();  // raises with the status that the service gave; a worker that is stopped gives up
    QString JsonText() const { return QString::fromUtf8(reply.toJson()); }
    TWidgetRows ClientDataset;
private:
    void SignIn(THttpRequest& request) const;
    THttpHeaders headers;
    QJsonDocument reply;
};

struct TOAuth1Keys {
    bool hmac;
    QString consumerKey, consumerSecret, token, tokenSecret;
};
// The value of the "Authorization" header, after RFC 5849.
QString OAuth1Header(const THttpRequest& request, const TOAuth1Keys& keys, const QString& nonce, qint64 time);

QString PlainSecret(const QString& stored);  // deciphered, where it is enciphered
