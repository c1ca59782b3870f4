#include "module/core/session/worker_thread.h"
#include "module/core/session/session.h"

static thread_local const std::stop_token* stop = nullptr;

bool IsInThread() { return stop; }
bool StopRequested() { return stop && stop->stop_requested(); }

// The session is copied here, in the creator's thread: the creator may go on and change his own.
TCoreThread::TCoreThread(std::function<void()> work)
    : thread([state = state, work = std::move(work), session = std::shared_ptr(NeededSession().ForWorker())](
                 std::stop_token token) {
          stop = &token;
          const SessionScope inForce(session.get());
          try {
              work();
          } catch (...) {
              state->error = std::current_exception();
          }
          state->done = true;
      })
{}

TCoreThread::~TCoreThread() = default;  // jthread asks and waits

void TCoreThread::Wait()
{
    if (thread.joinable())
        thread.join();
    if (state->error)
        std::rethrow_exception(std::exchange(state->error, nullptr));
}
