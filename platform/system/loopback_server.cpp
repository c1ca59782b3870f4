#include "platform/system/loopback_server.h"
#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>
#include <openssl/ssl.h>
#include <csignal>

// Waits in slices of 20 ms, so that a stop request is noticed even when no data comes. True may
// also mean a hang-up or an error; recv then tells which.
static bool Readable(int socket, const std::stop_token& stop)
{
    for (pollfd waiting{socket, POLLIN, 0}; !stop.stop_requested();)
        if (poll(&waiting, 1, 20) > 0)
            return true;
    return false;
}

// False stands for the end of the connection, an error and a stop request alike; the callers take
// all three as the end of the input.
bool TLoopbackPeer::Receive()
{
    char block[16384];
    const ssize_t size = Readable(socket, stop) ? recv(socket, block, sizeof block, 0) : 0;
    if (size > 0)
        pending.append(block, size);
    return size > 0;
}

QByteArray TLoopbackPeer::ReadLine()
{
    while (!pending.contains('\n'))
        if (!Receive())
            return {};
    // What came after the break stays in pending for the next call. For "GET / HTTP/1.1\r\n" the
    // break has index 15, so 16 bytes are taken.
    return Read(pending.indexOf('\n') + 1);
}

QByteArray TLoopbackPeer::Read(qsizetype size)
{
    while (pending.size() < size && Receive()) {
    }
    const QByteArray read = pending.left(size);
    pending.remove(0, read.size());
    return read;
}

// Without MSG_NOSIGNAL, writing to a client that has gone would raise SIGPIPE and could end the
// whole process.
void TLoopbackPeer::Write(const QByteArray& data) { send(socket, data.constData(), size_t(data.size()), MSG_NOSIGNAL); }

void TLoopbackPeer::KeepSilent()
{
    while (Receive()) {
    }
}

void TLoopbackPeer::OfferOwnCertificate()
{
    sigset_t brokenPipe;  // OpenSSL may write to a client that has gone
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    // OpenSSL writes without MSG_NOSIGNAL, hence the mask. It holds for the calling thread alone
    // and stays in force afterwards.
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    const std::shared_ptr<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::shared_ptr<X509> certificate(X509_new(), X509_free);
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uchar*>("127.0.0.1"), -1, -1, 0);
    // Issuer and subject are the same name, and the key signs itself. The dates reach an hour to
    // either side of now, so they give the client no reason to refuse.
    X509_set_issuer_name(certificate.get(), name);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_set_pubkey(certificate.get(), key.get());
    X509_sign(certificate.get(), key.get(), EVP_sha256());

    const std::shared_ptr<SSL_CTX> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    const std::shared_ptr<SSL> tls(SSL_new(context.get()), SSL_free);
    SSL_use_certificate(tls.get(), certificate.get());
    SSL_use_PrivateKey(tls.get(), key.get());
    // SSL_set_fd does not take over the socket: the accept loop still closes it.
    SSL_set_fd(tls.get(), socket);
    SSL_accept(tls.get());
}

TLoopbackServer::TLoopbackServer(std::function<void(TLoopbackPeer&)> serve)
    : socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    // Port 0 lets the system choose a free port; getsockname below writes the chosen one into the
    // address.
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    auto* general = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (bind(socket, general, size) || listen(socket, 16) || getsockname(socket, general, &size))
        throw std::system_error(errno, std::generic_category(), "loopback server");
    port = ntohs(address.sin_port);
    // Started last, when the socket listens and the port is known. Clients can connect as soon as
    // the constructor is done.
    thread = std::jthread([this, serve = std::move(serve)](const std::stop_token& stop) {
        while (Readable(socket, stop)) {
            const int connection = accept4(socket, nullptr, nullptr, SOCK_CLOEXEC);
            TLoopbackPeer peer(connection, stop);
            serve(peer);
            close(connection);
        }
    });
}

TLoopbackServer::~TLoopbackServer()
{
    thread = {};  // stops it and waits
    // Closed after the thread has ended, since the thread polls and accepts on this descriptor.
    close(socket);
}

// At the end of the connection the first line is empty, and so is Url, which tells Serve to stop.
static THttpRequest ReadRequest(TLoopbackPeer& peer)
{
    const QString first = QString::fromUtf8(peer.ReadLine());
    THttpRequest request{.Method = first.section(' ', 0, 0), .Url = first.section(' ', 1, 1)};
    // Only the first colon divides: "Host: a:80" gives "Host" and "a:80".
    for (QString line; !(line = QString::fromUtf8(peer.ReadLine()).trimmed()).isEmpty();)
        request.Headers.emplace_back(line.section(':', 0, 0), line.section(':', 1).trimmed());
    request.Body = peer.Read(request.Headers.Value("Content-Length").toInt());
    return request;
}

static QByteArray HeadOf(const THttpReply& reply)
{
    QString head = QString("HTTP/1.1 %1 -\r\nContent-Length: %2\r\n").arg(reply.Status).arg(reply.Body.size());
    for (const auto& [name, value] : reply.Headers)
        head += name + ": " + value + "\r\n";
    return head.toUtf8() + "\r\n";
}

// The server is the last member, so its thread starts when the other members exist and is joined
// before they are destroyed.
TLoopbackHttp::TLoopbackHttp(std::function<THttpReply(const THttpRequest&)> answer, TServiceFault fault)
    : answer(std::move(answer)), fault(fault)
{}

void TLoopbackHttp::Serve(TLoopbackPeer& peer)
{
    connections++;
    if (fault == TServiceFault::WrongCertificate)
        return peer.OfferOwnCertificate();
    for (THttpRequest request; !(request = ReadRequest(peer)).Url.isEmpty();) {
        {
            // Held for the entry alone and not while answering, so Requests() need not wait for a
            // silent reply to end.
            const std::lock_guard lock(guard);
            requests.push_back(request);
        }
        if (!Answer(peer, request))
            return;
    }
}

bool TLoopbackHttp::Answer(TLoopbackPeer& peer, const THttpRequest& request)
{
    // Faults handled here replace the handler's reply without calling it; the others let it answer
    // and spoil the result below.
    THttpReply reply = [&]() -> THttpReply {
        switch (fault) {
        case TServiceFault::Silent: return {kKeepSilent};
        case TServiceFault::HangUp: return {kHangUp};
        case TServiceFault::Status500: return {500, {{"Content-Type", "text/html"}}, "<h1>Server Error</h1>"};
        case TServiceFault::NoJson: return {200, {{"Content-Type", "text/html"}}, "<html>Welcome to the hotel"};
        default: return answer(request);
        }
    }();
    if (reply.Status == kKeepSilent)
        peer.KeepSilent();
    if (reply.Status <= 0)
        return false;
    // Cut before the head is written, so Content-Length fits the shorter text: of 10 bytes, 5 are
    // announced and sent.
    if (fault == TServiceFault::HalfText)
        reply.Body.truncate(reply.Body.size() / 2);
    if (fault == TServiceFault::HalfReply) {
        // The head counts two bytes more than the body has: for 10 bytes it announces 12 and 5
        // follow. Even an empty body thus leaves the client waiting for 2.
        peer.Write(HeadOf({reply.Status, reply.Headers, reply.Body + "  "}) + reply.Body.left(reply.Body.size() / 2));
        return false;
    }
    peer.Write(HeadOf(reply) + reply.Body);
    return true;
}

// Port 1 refuses connections as long as nothing listens there; the real server runs on, unused.
int TLoopbackHttp::Port() const { return fault == TServiceFault::Down ? 1 : server.Port(); }

QString TLoopbackHttp::Url(const QString& path) const
{
    return (fault == TServiceFault::WrongCertificate ? "https" : "http") + QString("://127.0.0.1:%1").arg(Port())
        + path;
}

std::vector<THttpRequest> TLoopbackHttp::Requests() const
{
    const std::lock_guard lock(guard);
    return requests;
}
