/*
 * Tests the message loop that stands behind handles, synchronous and posted messages and timers.
 * Posted messages wait until the thread of the handle calls ProcessMessages; sent ones are
 * answered before SendMessage returns, also across threads. The tests with two threads use an
 * atomic stage to fix the order of steps, and timers are mostly driven by AdvanceTimers instead of
 * real time. Handlers write down what they got or which thread they ran in, and the checks compare
 * that.
 */
#include "platform/base/window_messages.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/base/timer.h"
#include <atomic>
#include <thread>

static std::vector<int> heard;
// Records who heard what in one number and answers with twice the parameter: 4 sent to the
// listener 2 is heard as 2004 and gives 8.
static THandle Listener(int mark)
{
    return AllocateHWnd([mark](TMessage& message) {
        heard.push_back(mark * 1000 + int(message.WParam));
        message.Result = message.WParam * 2;
    });
}
// Empties the record too, so each check sees only what came since the last one.
static std::vector<int> Heard() { return std::exchange(heard, {}); }

static void InOneThread()
{
    const THandle a = Listener(1), b = Listener(2);
    PostMessage(a, WM_USER, 1);
    PostMessage(b, WM_USER, 2);
    PostMessage(a, WM_USER, 3);
    // A sent message overtakes those already posted: 2004 is heard while 2002 still waits.
    CHECK(SendMessage(b, WM_USER, 4) == 8);
    CHECK(Heard() == std::vector{2004});
    CHECK(ProcessMessages(b) && Heard() == std::vector{2002});  // one waits for its own messages only
    CHECK(!WaitMessage(0, b) && WaitMessage(0));
    DeallocateHWnd(b);
    CHECK(ProcessMessages() && Heard() == std::vector({1001, 1003}) && !ProcessMessages());
    // A handle that is gone raises no error; the calls report it by false or 0.
    CHECK(!PostMessage(b, WM_USER) && SendMessage(b, WM_USER, 5) == 0 && !Synchronize(b, [] {}));

    THandle again = 0;  // one that posts to itself does not keep the loop for itself
    int rounds = 0;
    again = AllocateHWnd([&](TMessage&) {
        rounds++;
        PostMessage(again, WM_USER);
    });
    PostMessage(again, WM_USER);
    ProcessMessages();
    // What a handler posts during ProcessMessages waits for the next call, otherwise this loop
    // would never end.
    CHECK(rounds == 1);
    DeallocateHWnd(again);

    // Parameter 0 raises a warning, another one aborts.
    const THandle faulty = AllocateHWnd([](TMessage& message) { message.WParam ? Abort() : RaiseWarning("no"); });
    CHECK_RAISES(EKorvanWarning, SendMessage(faulty, WM_USER));  // to the sender
    static int told = 0;
    UnhandledError = [] { told++; };
    PostMessage(faulty, WM_USER, 0);
    PostMessage(faulty, WM_USER, 1);  // a silent end
    PostMessage(a, WM_USER, 6);
    // Only the warning reaches UnhandledError, and neither of the two errors keeps the message to
    // the next handle from being delivered.
    CHECK(ProcessMessages() && told == 1 && Heard() == std::vector{1006});
    UnhandledError = nullptr;
    DeallocateHWnd(faulty);
    DeallocateHWnd(a);
}

static void BetweenThreads()
{
    const auto home = std::this_thread::get_id();
    std::thread::id ranIn;
    const THandle mine = AllocateHWnd([&](TMessage& message) {
        ranIn = std::this_thread::get_id();
        if (message.WParam == 7)
            RaiseWarning("seven");
        message.Result = 1;
    });
    // 0: the worker makes its checks; 1: it serves its messages; 2: it ends.
    std::atomic<int> stage = 0;
    std::atomic<THandle> theirs = 0;
    std::thread worker([&] {
        theirs = AllocateHWnd([&](TMessage& message) {
            // With parameter 0 it asks back and adds one, 1 + 1 = 2; with another it does nothing
            // and serves just to wake the thread.
            if (!message.WParam)
                message.Result = SendMessage(mine, WM_USER) + 1;
        });
        CHECK(SendMessage(mine, WM_USER) == 1 && ranIn == home);
        // An error in the handler travels back to the thread that sent the message.
        CHECK_RAISES(EKorvanWarning, SendMessage(mine, WM_USER, 7));
        CHECK(Synchronize(mine, [&] { CHECK(std::this_thread::get_id() == home); }));
        stage = 1;
        while (stage == 1)
            if (WaitMessage(1000))
                ProcessMessages();
    });
    // This thread has to serve its messages here, or the worker's SendMessage calls would wait
    // without an answer.
    while (!stage)
        if (WaitMessage(1000))
            ProcessMessages();
    CHECK(SendMessage(theirs, WM_USER) == 2);  // they ask back while this thread waits
    PostMessage(theirs, WM_USER);
    while (!WaitMessage(5)) {
    }
    ProcessMessages();  // their last question
    // Set before the message is posted, so that the worker, once awake, sees the end and does not
    // wait again.
    stage = 2;
    PostMessage(theirs, WM_USER, 1);  // wakes them for the end
    worker.join();
    // its thread has ended: nobody waits for ever
    CHECK(!PostMessage(theirs, WM_USER) && SendMessage(theirs, WM_USER) == 0);
    DeallocateHWnd(mine);
}

// The worker only yields until stage 3, so what is handled before that can have run only in this
// thread.
static void LentHandles()  // a worker's form works in the display thread, with all its controls
{
    std::atomic<int> stage = 0;
    THandle form = 0, field = 0;
    std::thread::id ranIn;
    std::thread worker([&] {
        form = AllocateHWnd([](TMessage&) {});
        // The form is given as the parent, so lending the form lends this handle too.
        field = AllocateHWnd([&](TMessage&) { ranIn = std::this_thread::get_id(); }, nullptr, form);
        PostMessage(field, WM_USER);  // not yet read when the form is lent
        stage = 1;
        while (stage < 3)
            std::this_thread::yield();
        ProcessMessages();
        CHECK(ranIn == std::this_thread::get_id());
    });
    while (!stage)
        std::this_thread::yield();
    const auto giveBack = BorrowHWnd(form);
    CHECK(ProcessMessages() && ranIn == std::this_thread::get_id());
    PostMessage(field, WM_USER);
    // The message posted just before goes back with the handle: this thread finds nothing, and the
    // worker handles it after stage 3.
    giveBack();
    CHECK(!ProcessMessages());
    stage = 3;
    worker.join();
    DeallocateHWnd(form);
    DeallocateHWnd(field);
}

struct TBell : TComponent {
    using TComponent::TComponent;
    // The fifth ring switches the timer off from within its own handler.
    void Ring(TComponent* sender)
    {
        if (++rings == 5)
            static_cast<TTimer*>(sender)->SetEnabled(false);
    }
    int rings = 0;
};

static void Timers()
{
    auto* bell = new TBell(nullptr);
    auto* timer = new TTimer(bell);
    timer->OnTimer = Method(bell, &TBell::Ring);
    timer->SetInterval(5);
    CHECK(WaitMessage(2000) && ProcessMessages() && bell->rings == 1);  // by the clock of the machine
    std::vector<int> asked;  // an event loop is asked once for the nearest timer, not at every turn
    timer->SetInterval(50000);
    SetThreadWaker([&](int after) { asked.push_back(after); });
    ProcessMessages();
    ProcessMessages();
    // Two turns ask once. The limit lies below 50000 because some time has passed since the
    // interval was set.
    CHECK(asked.size() == 1 && asked[0] > 40000);
    timer->SetInterval(20000);
    CHECK(asked.size() == 2 && asked[1] <= 20000);
    SetThreadWaker({});
    // A new interval starts the count anew: nothing after 199, a ring at 200, and two more in the
    // next 400.
    timer->SetInterval(200);
    AdvanceTimers(199);
    CHECK(bell->rings == 1);
    AdvanceTimers(1);
    CHECK(bell->rings == 2);
    AdvanceTimers(400);
    CHECK(bell->rings == 4);
    // Enough time for fifty rings, but the handler stops at the fifth.
    AdvanceTimers(10000);  // the handler ended it
    CHECK(bell->rings == 5 && !timer->Enabled());
    timer->SetEnabled(true);
    timer->Free();
    AdvanceTimers(1000);
    CHECK(bell->rings == 5);
    bell->Free();
}

int main()
{
    InOneThread();
    BetweenThreads();
    LentHandles();
    Timers();
    return failures;
}
