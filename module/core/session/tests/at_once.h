// Several users at once, for tests: each works in a thread and with a connection of his own.
#pragma once
#include "module/core/session/worker_thread.h"
#include "platform/base/errors.h"
#include <vector>

inline void AtOnce(int users, const std::function<void(int user)>& deed)
{
    std::vector<std::unique_ptr<TCoreThread>> threads;
    for (int user = 0; user < users; user++)
        threads.push_back(std::make_unique<TCoreThread>([&deed, user] { deed(user); }));
    for (const auto& thread : threads)
        thread->Wait();
}

inline int AtOnce(const std::function<void()>& deed)  // eight users; how many were not refused
{
    std::atomic<int> done = 0;
    AtOnce(8, [&](int) {
        try {
            deed();
            done++;
        } catch (const EKorvanWarning&) {
        }
    });
    return done;
}
