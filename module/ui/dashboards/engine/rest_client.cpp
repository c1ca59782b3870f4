/*
 * Sends the request of a REST source and lays its JSON answer out as rows. SendRequest drops the
 * old result, builds the request from the fields and headers, and lets SignIn add the credentials;
 * after a good answer AtPath finds the rows and RowsOfJson makes a table of them. The address must
 * be complete before SignIn, because an OAuth 1 signature covers the method and the address with
 * its query. An error status or an answer that is no JSON raises and leaves ClientDataset empty.
 */
#include "module/ui/dashboards/engine/rest_client.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/worker_thread.h"
#include "module/core/sql/literals.h"
#include "platform/system/secrets.h"
#include <QJsonArray>
#include <QJsonObject>
#include <QMessageAuthenticationCode>
#include <QRegularExpression>
#include <QUrl>
#include <QUuid>

QString PlainSecret(const QString& stored) { return IsEncipheredSecret(stored) ? DecipherSecret(stored) : stored; }

static QByteArray Percent(const QString& text) { return QUrl::toPercentEncoding(text); }

// The nonce and the time come from the caller, so the same arguments give the same header.
QString OAuth1Header(const THttpRequest& request, const TOAuth1Keys& keys, const QString& nonce, qint64 time)
{
    using TPairs = std::vector<std::pair<QByteArray, QByteArray>>;
    // The values are kept percent-encoded, since both the signed text and the header need them in
    // that form.
    TPairs own{{"oauth_consumer_key", Percent(keys.consumerKey)}, {"oauth_nonce", Percent(nonce)},
        {"oauth_signature_method", keys.hmac ? "HMAC-SHA1" : "PLAINTEXT"},
        {"oauth_timestamp", QByteArray::number(time)}};
    if (!keys.token.isEmpty())
        own.emplace_back("oauth_token", Percent(keys.token));

    // The '&' stays even when the token secret is empty. With PLAINTEXT this text is the signature
    // itself, with HMAC-SHA1 it is the key.
    QByteArray signature = Percent(keys.consumerSecret) + '&' + Percent(keys.tokenSecret);
    if (keys.hmac) {
        QUrl url(request.Url);
        TPairs all = own;
        // The query may be encoded in another way than the signature demands, so each part is
        // decoded and encoded anew: "a+b" and "a%20b" both become "a%20b".
        const auto normal = [](QString part) {
            return Percent(QUrl::fromPercentEncoding(part.replace('+', ' ').toUtf8()));
        };
        // Only the first '=' parts name and value: "x=a=b" gives "x" and "a%3Db".
        for (const QString& pair : url.query(QUrl::FullyEncoded).split('&', Qt::SkipEmptyParts))
            all.emplace_back(normal(pair.section('=', 0, 0)), normal(pair.section('=', 1)));
        // The signature needs the encoded pairs sorted by name and then by value, those of the
        // query among the OAuth ones. The header takes its pairs from own, which keeps its order.
        std::sort(all.begin(), all.end());
        QByteArrayList parameters;
        for (const auto& [name, value] : all)
            parameters += name + '=' + value;
        // The usual port must not appear in the signed address: 443 is dropped for https, while
        // 8443 stays.
        if (url.port() == (url.scheme() == "https" ? 443 : 80))
            url.setPort(-1);
        if (url.path().isEmpty())
            url.setPath("/");
        const QByteArray address = url.toEncoded(QUrl::RemoveQuery | QUrl::RemoveFragment | QUrl::RemoveUserInfo);
        // The parameters are encoded a second time as a whole: '=' becomes "%3D", and the "%20" of
        // a value becomes "%2520".
        const QByteArray text = request.Method.toLatin1() + '&' + address.toPercentEncoding() + '&'
            + parameters.join('&').toPercentEncoding();
        signature = QMessageAuthenticationCode::hash(text, signature, QCryptographicHash::Sha1).toBase64();
    }
    // The signature joins the pairs only now, as it cannot be part of the text it signs. Base64
    // may hold '+', '/' and '=', hence the encoding.
    own.emplace_back("oauth_signature", signature.toPercentEncoding());
    QByteArrayList parts;
    for (const auto& [name, value] : own)
        parts += name + "=\"" + value + '"';
    return QString::fromLatin1("OAuth " + parts.join(", "));
}

static void AddApiKey(THttpRequest& request, const QString& name, const QString& value, int place)
{
    enum { Cookie, Field, Segment, Header, Body, File, Query };
    // A field would need a body, so for these two methods the key goes into the address instead.
    if (place == Field && (request.Method == "GET" || request.Method == "DELETE"))
        place = Query;
    const QString pair = name + '=' + value;
    switch (place) {
    case Cookie: request.Headers.emplace_back("Cookie", pair); break;
    case Segment: request.Url.replace('{' + name + '}', value); break;
    case Header: request.Headers.emplace_back(name, value); break;
    case Query: request.Url += (request.Url.contains('?') ? '&' : '?') + pair; break;
    case Field:
        request.Headers.emplace_back("Content-Type", "application/x-www-form-urlencoded");
        request.Body = pair.toUtf8();
        break;
    case Body: request.Body = value.toUtf8(); break;
    // File ends here too, like a number outside the list.
    default:
        RaiseWarning(Msg(29005, "The key of the service cannot be sent in this place:") + ' ' + QString::number(place));
    }
}

void TVRClient::SignIn(THttpRequest& request) const
{
    const auto authorize = [&](const QString& value) { request.Headers.emplace_back("Authorization", value); };
    switch (AuthorizationMethod) {
    case amApiKey: return AddApiKey(request, StrParam1, PlainSecret(StrParam2), LocalStrToInt(StrParam3));
    case amBearer: return authorize("Bearer " + PlainSecret(StrParam1));
    case amBasic:
        request.User = StrParam1;
        request.Password = PlainSecret(StrParam2);
        return;
    case amOA1:
        return authorize(OAuth1Header(request,
            {StrParam1 == "0", StrParam2, PlainSecret(StrParam3), PlainSecret(StrParam4), PlainSecret(StrParam5)},
            QUuid::createUuid().toString(QUuid::Id128), QDateTime::currentSecsSinceEpoch()));
    // No space is put between the two, so StrParam2 must end with one where the service expects
    // it.
    case amOA2: return authorize(StrParam2 + PlainSecret(StrParam1));
    default: return;
    }
}

// --- from JSON to rows

static QJsonValue AtPath(const QJsonDocument& document, const QString& path)
{
    static const QRegularExpression separators(R"([.\[\]])");
    QJsonValue value = document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
    // "data.pages[0].items" gives the steps data, pages, 0 and items. An empty path stays at the
    // whole document. A step that leads nowhere gives an undefined value, from which RowsOfJson
    // makes no rows.
    for (const QString& step : path.split(separators, Qt::SkipEmptyParts))
        value = value.isArray() ? value[step.toInt()] : value[step];
    return value;
}

static db::Cell CellOfJson(const QJsonValue& value)
{
    switch (value.type()) {
    case QJsonValue::String: return value.toString().toStdString();
    case QJsonValue::Double: return FloatToSQLStr(value.toDouble()).toStdString();
    case QJsonValue::Bool: return value.toBool() ? "true" : "false";
    case QJsonValue::Array: return QJsonDocument(value.toArray()).toJson(QJsonDocument::Compact).toStdString();
    case QJsonValue::Object: return QJsonDocument(value.toObject()).toJson(QJsonDocument::Compact).toStdString();
    // Null becomes an empty cell, unlike an empty string, which is a value.
    default: return {};
    }
}

// An array gives a row for each of its objects, an object one row. A field is numeric when all its values are.
static TWidgetRows RowsOfJson(const QJsonValue& root)
{
    // A root that is neither object nor array, such as a lone number, gives an empty array here
    // and so no rows.
    const QJsonArray items = root.isObject() ? QJsonArray{root} : root.toArray();
    const auto result = std::make_shared<TOwnResult>();
    QHash<QString, size_t> places;
    for (const QJsonValue item : items) {
        // Items that are no objects get a column of their own: [1,2] gives two rows with the field
        // "value".
        const QJsonObject object = item.isObject() ? item.toObject() : QJsonObject{{"value", item}};
        std::vector<db::Cell>& row = result->cells.emplace_back();
        for (auto member = object.begin(); member != object.end(); ++member) {
            if (!places.contains(member.key())) {
                places.insert(member.key(), result->names.size());
                result->names.push_back({.name = member.key().toStdString(), .type = db::ColumnType::Number});
            }
            const size_t place = places[member.key()];
            // Columns stand in the order in which they first appear, so the row may have to grow
            // for one that is new.
            row.resize(result->names.size());
            row[place] = CellOfJson(member.value());
            // An empty cell does not decide the type: null and 5 leave the column numeric, while
            // one "x" makes it text for good.
            if (row[place] && !member.value().isDouble())
                result->names[place].type = db::ColumnType::Text;
        }
    }
    // Rows read before a new field appeared are too short: after {"a":1} and {"b":2} the first has
    // one cell for two names.
    for (std::vector<db::Cell>& row : result->cells)
        row.resize(result->names.size());
    return TWidgetRows(result);
}

void TVRClient::SendRequest()
{
    // In the order of TRestMethod, whose value is the index. A number outside the list falls back
    // to GET.
    static const QStringList methods{"POST", "PUT", "GET", "DELETE", "PATCH"};
    ClientDataset = {};
    reply = {};
    THttpRequest request{.Method = methods.value(RequestMethod, "GET"),
        .Url = BaseUrl,
        .Headers = headers,
        .Limit = Limit,
        .Cancelled = StopRequested};
    // An Accept header that was set by the caller stays the only one.
    if (headers.Value("Accept").isEmpty())
        request.Headers.emplace_back("Accept", "application/json");
    SignIn(request);

    const THttpReply answer = SendHttp(request);
    if (answer.Status == 401)
        RaiseWarning("401 Unauthorized");
    if (!answer.Ok())
        RaiseWarning(Msg(29006, "The service answered with an error:") + " HTTP " + QString::number(answer.Status));
    reply = QJsonDocument::fromJson(answer.Body);
    // An empty body is no error: reply stays null and there are simply no rows.
    if (reply.isNull() && !answer.Body.trimmed().isEmpty())
        RaiseWarning(Msg(29007, "The answer of the service is no JSON."));
    if (!reply.isNull())
        ClientDataset = RowsOfJson(AtPath(reply, RootElement));
}
