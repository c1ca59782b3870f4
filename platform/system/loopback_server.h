// A server for tests, on a free port of this machine, in a thread of its own. It serves one connection after the other.
#pragma once
#include "platform/system/http_client.h"
#include <mutex>
#include <thread>

class TLoopbackPeer {  // the connection ends when the handler returns
public:
    TLoopbackPeer(int socket, std::stop_token stop) : socket(socket), stop(std::move(stop)) {}
    QByteArray ReadLine();            // with its line break; empty at the end
    QByteArray Read(qsizetype size);  // fewer at the end
    void Write(const QByteArray& data);
    void KeepSilent();  // until the other side gives up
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

class TLoopbackHttp {
public:
    // The request's Url is its path with the query. A reply with the status 0 is never sent: the server keeps silent.
    explicit TLoopbackHttp(std::function<THttpReply(const THttpRequest&)> answer);
    QString Url(const QString& path = "/") const;
    std::vector<THttpRequest> Requests() const;  // so far
private:
    mutable std::mutex guard;
    std::vector<THttpRequest> requests;
    TLoopbackServer server;
};
