// The one HTTP client. A call blocks its thread and logs nothing. Certificate and host name are always checked.
#pragma once
#include "platform/base/errors.h"
#include <QString>
#include <chrono>
#include <functional>
#include <vector>
#include <memory>
class QIODevice;

struct THttpHeaders : std::vector<std::pair<QString, QString>> {
    using vector::vector;
    QString Value(const QString& name) const;  // the first of that name, in any case; empty without one
};

enum class THttpSignIn : uint8_t { Basic, Digest, Ntlm };

// Keeps the line open between requests that name it, one at a time. A body goes over it once: when the line breaks
// before the reply, the request fails and is not repeated.
class THttpConnection {
public:
    THttpConnection();
    void* Handle() const { return shared.get(); }
private:
    std::shared_ptr<void> shared;
};

struct THttpRequest {
    QString Method = "GET";
    QString Url{};  // http or https
    THttpHeaders Headers{};
    QByteArray Body{};  // also with GET
    QString User{}, Password{};
    THttpSignIn SignIn = THttpSignIn::Basic;
    std::chrono::milliseconds Limit = std::chrono::seconds(60);  // for everything, redirects included
    qsizetype MaxReplySize = 64 << 20;                           // after unpacking
    std::function<bool()> Cancelled{};                           // asked about once a second, or more often
    QString Proxy{};                                             // "host:port"; empty: that of the environment
    const THttpConnection* Connection = nullptr;                 // none: a new one, closed afterwards
    QIODevice* Into = nullptr;  // takes the body of a reply that is Ok, in the place of THttpReply::Body
};

struct THttpReply {
    int Status = 0;
    THttpHeaders Headers{};
    QByteArray Body{};
    bool Ok() const { return Status >= 200 && Status < 300; }
};

struct EHttpError : EKorvanWarning {  // no whole reply came
    enum TKind : uint8_t { BadRequest, Unreachable, TimedOut, Untrusted, TooLarge, Cancelled, Broken } Kind;
    EHttpError(TKind kind, const QString& reason) : EKorvanWarning(reason.toStdString()), Kind(kind) {}
};

// Every status is a reply, with its body. Up to five redirects are followed. To another host, port or scheme go neither
// the user nor the caller's headers; a redirect that would take a body there, or leave TLS, is the reply.
THttpReply SendHttp(const THttpRequest& request);
