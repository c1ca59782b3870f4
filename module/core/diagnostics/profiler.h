// Named timing sections. Off, which is usual, a section costs one look at a flag. On with the special parameter GENEL /
// KORPROFILER.
#pragma once
#include <QString>
#include <atomic>
#include <chrono>
#include <map>
#include <mutex>
#include <string>

class TKorProfiler {
public:
    static TKorProfiler& Instance();
    bool Active() const { return active; }
    void SetActive(bool on) { active = on; }
    void Start(const char* section);  // of this thread; sections may be nested, also in themselves
    void Stop(const char* section);
    QString Results() const;  // CSV: section, calls, total and longest milliseconds
    void SaveResults();       // to "profiler.csv" in the data folder, when there are any
private:
    using Clock = std::chrono::steady_clock;
    struct Total {
        int calls = 0;
        Clock::duration all{}, longest{};
    };
    std::atomic<bool> active = false;
    mutable std::mutex mutex;
    std::map<std::string, Total> totals;
};

class TProfiled {  // a section as long as the block
public:
    explicit TProfiled(const char* name) : section(TKorProfiler::Instance().Active() ? name : nullptr)
    {
        if (section)
            TKorProfiler::Instance().Start(section);
    }
    ~TProfiled()
    {
        if (section)
            TKorProfiler::Instance().Stop(section);
    }
    TProfiled(const TProfiled&) = delete;
private:
    const char* const section;
};

void RunProfiled(const char* mark);  // counts a moment that has no length
// for the profiler, or the terminal of a host started with DEBUG
void DebugTrace(const QString& category, const QString& text, const QString& detail = {});
void ShowDebugTrace(bool on);
