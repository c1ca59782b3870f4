// Trouble for db::ServerCalls. SHUT_RDWR: the call never arrives. SHUT_RD: its answer is lost.
#pragma once
#include <sys/socket.h>

template <int direction> void CutConnections()
{
    for (int file = 3; file < 256; file++) {
        sockaddr_storage peer{};
        socklen_t size = sizeof peer;
        if (!getpeername(file, reinterpret_cast<sockaddr*>(&peer), &size))
            shutdown(file, direction);
    }
}
