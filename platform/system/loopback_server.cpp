#include "platform/system/loopback_server.h"
#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

static bool Readable(int socket, const std::stop_token& stop)
{
    for (pollfd waiting{socket, POLLIN, 0}; !stop.stop_requested();)
        if (poll(&waiting, 1, 20) > 0)
            return true;
    return false;
}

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

void TLoopbackPeer::Write(const QByteArray& data) { send(socket, data.constData(), size_t(data.size()), MSG_NOSIGNAL); }

void TLoopbackPeer::KeepSilent()
{
    while (Receive()) {
    }
}

TLoopbackServer::TLoopbackServer(std::function<void(TLoopbackPeer&)> serve)
    : socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    auto* general = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (bind(socket, general, size) || listen(socket, 16) || getsockname(socket, general, &size))
        throw std::system_error(errno, std::generic_category(), "loopback server");
    port = ntohs(address.sin_port);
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
    close(socket);
}

static THttpRequest ReadRequest(TLoopbackPeer& peer)
{
    const QString first = QString::fromUtf8(peer.ReadLine());
    THttpRequest request{.Method = first.section(' ', 0, 0), .Url = first.section(' ', 1, 1)};
    for (QString line; !(line = QString::fromUtf8(peer.ReadLine()).trimmed()).isEmpty();)
        request.Headers.emplace_back(line.section(':', 0, 0), line.section(':', 1).trimmed());
    request.Body = peer.Read(request.Headers.Value("Content-Length").toInt());
    return request;
}

static void WriteReply(TLoopbackPeer& peer, const THttpReply& reply)
{
    QString head = QString("HTTP/1.1 %1 -\r\nConnection: close\r\nContent-Length: %2\r\n")
                       .arg(reply.Status)
                       .arg(reply.Body.size());
    for (const auto& [name, value] : reply.Headers)
        head += name + ": " + value + "\r\n";
    peer.Write(head.toUtf8() + "\r\n" + reply.Body);
}

TLoopbackHttp::TLoopbackHttp(std::function<THttpReply(const THttpRequest&)> answer)
    : server([this, answer = std::move(answer)](TLoopbackPeer& peer) {
          const THttpRequest request = ReadRequest(peer);
          {
              const std::lock_guard lock(guard);
              requests.push_back(request);
          }
          const THttpReply reply = answer(request);
          reply.Status ? WriteReply(peer, reply) : peer.KeepSilent();
      })
{}

QString TLoopbackHttp::Url(const QString& path) const
{
    return "http://127.0.0.1:" + QString::number(server.Port()) + path;
}

std::vector<THttpRequest> TLoopbackHttp::Requests() const
{
    const std::lock_guard lock(guard);
    return requests;
}
