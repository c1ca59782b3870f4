/*
 * Adds up the time spent in named sections. Start puts a section on a stack that belongs to the
 * thread, so it takes no lock; Stop takes it off and adds its length to totals shared by all
 * threads under the mutex. Results and SaveResults read those totals, and DebugTrace uses the same
 * path to count its messages.
 */
#include "module/core/diagnostics/profiler.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include "platform/system/whole_file.h"
#include <cstdio>

// the innermost last
static thread_local std::vector<std::pair<std::string, std::chrono::steady_clock::time_point>> running;
// Atomic, because one thread may switch it while others trace.
static std::atomic<bool> traceShown = false;

TKorProfiler& TKorProfiler::Instance()
{
    static TKorProfiler profiler;
    return profiler;
}

void TKorProfiler::Start(const char* section)
{
    if (active)
        running.emplace_back(section, Clock::now());
}

void TKorProfiler::Stop(const char* section)
{
    // Searched from the innermost outwards, so a section nested in itself closes its inner run
    // first. The flag is not asked: a section begun before switching off still counts.
    const auto started = std::find_if(
        running.rbegin(), running.rend(), [&](const auto& one) { return one.first == section; });
    if (started == running.rend())  // switched on in the middle of it
        return;
    // Measured before the lock, so waiting for other threads is not counted.
    const Clock::duration length = Clock::now() - started->second;
    // base() of the next reverse position points at the found section itself. With outer and inner
    // running, stopping outer drops both, and inner gets no total.
    running.erase(std::next(started).base(), running.end());  // with sections inside it that an error left open
    const std::lock_guard lock(mutex);
    Total& total = totals[section];
    total.calls++;
    total.all += length;
    total.longest = std::max(total.longest, length);
}

QString TKorProfiler::Results() const
{
    const auto milliseconds = [](Clock::duration time) {
        return QString::number(std::chrono::duration<double, std::milli>(time).count(), 'f', 3);
    };
    // Held over the whole walk, as a Stop in another thread may add a section meanwhile.
    const std::lock_guard lock(mutex);
    QString lines = "section;calls;total ms;longest ms\n";
    for (const auto& [section, total] : totals)
        lines += QString::fromStdString(section).replace(';', ',') + ';' + QString::number(total.calls) + ';'
            + milliseconds(total.all) + ';' + milliseconds(total.longest) + '\n';
    return lines;
}

void TKorProfiler::SaveResults()
{
    {
        // Released before Results, which takes the same mutex; holding it there would lock the
        // thread against itself.
        const std::lock_guard lock(mutex);
        if (totals.empty())
            return;
    }
    if (const QString reason = WhyNotWhole(
            DataFolder() + "profiler.csv", [this](QIODevice& out) { out.write(Results().toUtf8()); });
        !reason.isEmpty())
        LogError("profiler.csv", reason);
}

void RunProfiled(const char* mark) { TProfiled section(mark); }

void DebugTrace(const QString& category, const QString& text, const QString& detail)
{
    // The whole message becomes the section's name, so equal messages share a row and are counted.
    // The profiler goes first: while it is on, nothing is printed. Secrets are taken out on both
    // paths.
    if (TKorProfiler::Instance().Active())
        RunProfiled(("DebugInfo [ " + category + " ] " + WithoutSecrets(text + ' ' + detail)).toUtf8());
    else if (traceShown)
        std::fprintf(stderr, "%s %s: %s %s\n", qPrintable(QTime::currentTime().toString("HH:mm:ss.zzz")),
            category.toUtf8().data(), WithoutSecrets(text).toUtf8().data(), WithoutSecrets(detail).toUtf8().data());
}

void ShowDebugTrace(bool on) { traceShown = on; }
