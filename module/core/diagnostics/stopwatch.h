// Measures how long something takes.
#pragma once
#include <QString>
#include <chrono>

// Start and Stop note two moments, and the elapsed time is their difference. A new Start begins
// from zero; it does not add to the earlier run.
class TStopWatch {
public:
    explicit TStopWatch(bool startOnCreate = false)
    {
        if (startOnCreate)
            Start();
    }
    void Start()
    {
        running = true;
        start = Clock::now();
    }
    void Stop()
    {
        stop = Clock::now();
        running = false;
    }
    void Reset() { *this = TStopWatch(); }
    bool IsRunning() const { return running; }
    int64_t ElapsedMiliseconds() const  // until now while it runs
    {
        // Part milliseconds are cut off: 1.9 gives 1. A watch not yet used has two equal moments
        // and gives 0.
        return std::chrono::duration_cast<std::chrono::milliseconds>((running ? Clock::now() : stop) - start).count();
    }
    QString Elapsed() const { return QString::number(ElapsedMiliseconds()) + " ms"; }
private:
    using Clock = std::chrono::steady_clock;
    // From a steady clock, so setting the system time does not change a measurement.
    Clock::time_point start, stop;
    bool running = false;
};
