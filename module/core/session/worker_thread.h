// Work in a thread of its own, in the creator's session: same user, branch and program, a database connection of its
// own, no dialogs.
#pragma once
#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <thread>

bool IsInThread();     // the running thread is such a worker
bool StopRequested();  // long work asks now and then, and ends

class TCoreThread {
public:
    explicit TCoreThread(std::function<void()> work);  // begins at once
    ~TCoreThread();                                    // asks the work to end, and waits for it
    void Stop() { thread.request_stop(); }
    bool Finished() const { return state->done; }
    void Wait();  // until it has ended; raises what the work raised
private:
    struct State {
        std::atomic<bool> done = false;
        std::exception_ptr error;
    };
    const std::shared_ptr<State> state = std::make_shared<State>();
    std::jthread thread;
};
