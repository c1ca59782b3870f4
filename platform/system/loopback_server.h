// A server for tests, on a free port of this machine, in a thread of its own. It serves one connection after the other.
#pragma once
#include "platform/system/http_client.h"
#include <mutex>
#include <thread>
#include <atomic>

class TLoopbackPeer {  // the connection ends when the handler returns
public:
    TLoopbackPeer(int socket, std::stop_token stop) : socket(socket), stop(std::move(stop)) {}
    QByteArray ReadLine();            // with its line break; empty at the end
    QByteArray Read(qsizetype size);  // fewer at the end
    void Write(const QByteArray& data);
    void KeepSilent();           // until the other side gives up
    void OfferOwnCertificate();  // begins TLS with a certificate that nobody has signed
private:
    bool Receive();
    const int socket;
    const std::stop_token stop;
    QByteArray pending;
};

class TLoopbackServer {
public:
    explicit TLoopbackServer(std::function<void(TLoopbackPeer&)> serve);
    ~TLoopbackServer();
    int Port() const { return port; }
private:
    int socket = -1, port = 0;
    std::jthread thread;
};

// The ways in which a service fails. Every client of one is tested against all of them.
enum class TServiceFault : uint8_t {
    None,
    Down,
    Silent,
    Status500,
    NoJson,     // a page in HTML
    HalfReply,  // the connection breaks
    WrongCertificate,
    HangUp,   // before any reply
    HalfText  // the reply comes whole, and its text ends in the middle
};
inline constexpr TServiceFault kServiceFaults[] = {TServiceFault::Down, TServiceFault::Silent, TServiceFault::Status500,
    TServiceFault::NoJson, TServiceFault::HalfReply, TServiceFault::WrongCertificate, TServiceFault::HangUp,
    TServiceFault::HalfText};

class TLoopbackHttp {
public:
    static constexpr int kKeepSilent = 0, kHangUp = -1;  // as the status of a reply, which is then never sent
    // The request's Url is its path with the query.
    explicit TLoopbackHttp(
        std::function<THttpReply(const THttpRequest&)> answer, TServiceFault fault = TServiceFault::None);
    int Port() const;
    QString Url(const QString& path = "/") const;
    std::vector<THttpRequest> Requests() const;  // so far
    int Connections() const { return connections; }
private:
    void Serve(TLoopbackPeer& peer);
    bool Answer(TLoopbackPeer& peer, const THttpRequest& request);  // false: the connection ends
    const std::function<THttpReply(const THttpRequest&)> answer;
    const TServiceFault fault;
    mutable std::mutex guard;
    std::vector<THttpRequest> requests;
    std::atomic<int> connections = 0;
    TLoopbackServer server{[this](TLoopbackPeer& peer) { Serve(peer); }};
};
