#include "platform/system/http_client.h"
#include "platform/system/curl_transfer.h"
#include <QIODevice>
#include <QRegularExpression>
#include <QUrl>

QString THttpHeaders::Value(const QString& name) const
{
    for (const auto& [key, value] : *this)
        if (key.compare(name, Qt::CaseInsensitive) == 0)
            return value;
    return {};
}

THttpConnection::THttpConnection() : shared(NewCurlShare(), curl_share_cleanup)
{
    curl_share_setopt(shared.get(), CURLSHOPT_SHARE, CURL_LOCK_DATA_CONNECT);
}

namespace {
class Exchange {
public:
    explicit Exchange(const THttpRequest& r) : request(r), curl(r.Url, "http,https", r.Limit) {}

    THttpReply Run()
    {
        Prepare();
        Listen();
        if (const CURLcode code = curl.Run())
            throw EHttpError(KindOf(code), tooLarge ? "Yanıt izin verilenden büyük." : curl.Reason());
        long status = 0;
        curl_easy_getinfo(curl.Handle(), CURLINFO_RESPONSE_CODE, &status);
        reply.Status = int(status);
        return std::move(reply);
    }
private:
    void Prepare()
    {
        static const QRegularExpression token(R"(\A[\w!#$%&'*+.^`|~-]+\z)"), lineBreak("[\r\n]");
        if (!request.Method.contains(token))
            throw EHttpError(EHttpError::BadRequest, "Geçersiz HTTP yöntemi.");
        for (const auto& [name, value] : request.Headers) {
            if (!name.contains(token) || value.contains(lineBreak))
                throw EHttpError(EHttpError::BadRequest, "Geçersiz HTTP başlığı: " + name.simplified());
            headers.Add((value.isEmpty() ? name + ';' : name + ": " + value).toUtf8());
        }
        headers.Add("Expect:");
        curl.Set(CURLOPT_HTTPHEADER, headers.Get());
        curl.Set(CURLOPT_ACCEPT_ENCODING, "");
        curl.SetText(CURLOPT_CUSTOMREQUEST, request.Method);
        curl.Set(CURLOPT_NOBODY, long(request.Method == "HEAD"));
        if (!request.Body.isEmpty() || request.Method == "POST" || request.Method == "PUT"
            || request.Method == "PATCH") {
            curl.Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.Body.size()));
            request.Connection ? SendBodyOnce() : curl.Set(CURLOPT_POSTFIELDS, request.Body.constData());
        }
        if (request.Connection)
            curl.Set(CURLOPT_SHARE, request.Connection->Handle());
        if (!request.Proxy.isEmpty())
            curl.SetText(CURLOPT_PROXY, request.Proxy);
        if (!request.User.isEmpty()) {
            constexpr unsigned long ways[] = {CURLAUTH_BASIC, CURLAUTH_DIGEST, CURLAUTH_NTLM};
            curl.Set(CURLOPT_HTTPAUTH, ways[size_t(request.SignIn)]);
            curl.SetText(CURLOPT_USERNAME, request.User);
            curl.SetText(CURLOPT_PASSWORD, request.Password);
        }
    }

    // libcurl repeats a request whose kept line dies, unless it cannot read the body again.
    void SendBodyOnce()
    {
        curl.Set(CURLOPT_POST, 1L);
        curl.Set(CURLOPT_READDATA, this);
        curl.Set(CURLOPT_READFUNCTION, GiveBody);
    }

    static size_t GiveBody(char* data, size_t, size_t room, Exchange* self)
    {
        const QByteArrayView rest = QByteArrayView(self->request.Body).sliced(self->sent);
        const size_t size = std::min(room, size_t(rest.size()));
        std::copy_n(rest.data(), size, data);
        self->sent += qsizetype(size);
        return size;
    }

    void Listen()
    {
        curl.Set(CURLOPT_WRITEDATA, this);
        curl.Set(CURLOPT_WRITEFUNCTION, TakeBody);
        curl.Set(CURLOPT_HEADERDATA, this);
        curl.Set(CURLOPT_HEADERFUNCTION, TakeHeader);
        curl.Set(CURLOPT_XFERINFODATA, this);
        curl.Set(CURLOPT_XFERINFOFUNCTION, GoOn);
        curl.Set(CURLOPT_NOPROGRESS, long(!request.Cancelled));
    }

    bool Fits(size_t size)
    {
        received += qsizetype(size);
        tooLarge = received > request.MaxReplySize;
        return !tooLarge;
    }

    static size_t TakeBody(char* data, size_t, size_t size, Exchange* self)
    {
        if (!self->Fits(size))
            return 0;
        long status = 0;
        curl_easy_getinfo(self->curl.Handle(), CURLINFO_RESPONSE_CODE, &status);
        if (self->request.Into && THttpReply{int(status)}.Ok())
            return self->request.Into->write(data, qsizetype(size)) == qsizetype(size) ? size : 0;
        self->reply.Body.append(data, qsizetype(size));
        return size;
    }

    static size_t TakeHeader(char* data, size_t, size_t size, Exchange* self)
    {
        const QString line = QString::fromUtf8(data, qsizetype(size));
        if (line.startsWith("HTTP/"))
            self->reply = {};  // what came before was a step of signing in
        else if (line.contains(':'))
            self->reply.Headers.emplace_back(line.section(':', 0, 0), line.section(':', 1).trimmed());
        return self->Fits(size) ? size : 0;
    }

    static int GoOn(Exchange* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
    {
        return self->request.Cancelled();
    }

    EHttpError::TKind KindOf(CURLcode code) const
    {
        switch (code) {
        case CURLE_UNSUPPORTED_PROTOCOL:
        case CURLE_URL_MALFORMAT: return EHttpError::BadRequest;
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_CONNECT: return EHttpError::Unreachable;
        case CURLE_OPERATION_TIMEDOUT: return EHttpError::TimedOut;
        case CURLE_SSL_CONNECT_ERROR:
        case CURLE_PEER_FAILED_VERIFICATION: return EHttpError::Untrusted;
        case CURLE_ABORTED_BY_CALLBACK: return EHttpError::Cancelled;
        default: return tooLarge ? EHttpError::TooLarge : EHttpError::Broken;
        }
    }

    const THttpRequest& request;
    TCurlList headers;
    TCurlTransfer curl;
    THttpReply reply;
    qsizetype sent = 0, received = 0;
    bool tooLarge = false;
};

// Turns the request into the one that the reply asks for. False: there is none that may be sent.
bool Redirect(THttpRequest& request, const THttpReply& reply)
{
    const QString location = reply.Headers.Value("Location");
    if (location.isEmpty() || !QList{301, 302, 303, 307, 308}.contains(reply.Status))
        return false;
    if (reply.Status == 303 || (reply.Status < 303 && request.Method == "POST")) {
        request.Method = "GET";
        request.Body.clear();
    }
    const QUrl from(request.Url), to = from.resolved(location);
    if (to.scheme() != from.scheme() || to.host() != from.host() || to.port() != from.port()) {
        if (!request.Body.isEmpty() || (to.scheme() != "https" && to.scheme() != from.scheme()))
            return false;
        request.User.clear();
        std::erase_if(request.Headers, [](const auto& header) { return header.first.toLower() != "accept"; });
    }
    request.Url = to.toString(QUrl::FullyEncoded);
    return true;
}
}

THttpReply SendHttp(const THttpRequest& first)
{
    using namespace std::chrono;
    const auto end = steady_clock::now() + first.Limit;
    THttpRequest request = first;
    for (int redirects = 0;; redirects++) {
        THttpReply reply = Exchange(request).Run();
        if (redirects == 5 || !Redirect(request, reply))
            return reply;
        request.Limit = duration_cast<milliseconds>(end - steady_clock::now());
    }
}
