#include "module/ui/reports/result/report_thread.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/cancel.h"
#include "platform/database/snapshot.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include <QFile>
#include <QScopeGuard>
#include <mutex>

namespace {
struct TRunningReports {
    std::mutex guard;
    QHash<THandle, TRaporThread*> byForm;
    void Set(THandle form, TRaporThread* report)
    {
        const std::lock_guard lock(guard);
        if (report)
            byForm.insert(form, report);
        else
            byForm.remove(form);
    }
} RaporThreadList;

// A file of this name beside the program runs in place of the report's own work.
QString CompiledReportOf(const TRaporForm& form)
{
    const QString file =
        QString("%1%2_%3.KDER").arg(GetProgramDir(), form.ReportUnqId).arg(NeededSession().State().KorvanUrunNumarasi);
    return QFile::exists(file) ? file : QString();
}

void RunKDERReport(const QString& file, TRaporForm& form, TRaporThread& thread)
{
    const QString library = "RaporCalistir";
    if (!HasSuiteLibrary(library))
        RaiseWarning(library + " dosyası " + file + " için okunamadı");
    const auto run = GetModuleDLLProc<void(TBasisClass&, const QString&, TRaporForm&, TRaporThread&)>(
        library, "CopyKDERReportToVF1");
    if (!run)
        RaiseWarning("CopyKDERReportToVF1 method not found.\r\n" + file + " rapor dosyasını çalıştırmak için " + library
            + " dosyasının sürümü eski olabilir.");
    run(NeededSession(), file, form, thread);
}
}

TRaporThread* FindRaporThread(THandle form)
{
    const std::lock_guard lock(RaporThreadList.guard);
    return RaporThreadList.byForm.value(form);
}

TRaporThread::TRaporThread(TRaporForm& form)
    : RapFrm(form), formHandle(form.Handle()), compiledReport(CompiledReportOf(form))
{
    sinceStart.start();
}

TRaporThread::~TRaporThread() = default;

TRaporThread& TRaporThread::Start(std::unique_ptr<TRaporThread> report)
{
    TRaporThread& run = *report;
    if (run.RapFrm.thread)
        throw std::logic_error("a result form takes one run");
    run.RapFrm.thread = std::move(report);
    run.RapFrm.OnModifyColumns = [&run] { run.ModifyColumns(); };
    RaporThreadList.Set(run.formHandle, &run);
    run.worker = std::make_unique<TCoreThread>([&run] { run.Run(); });
    return run;
}

bool TRaporThread::StopAndWait()
{
    if (!Running())
        return false;
    terminated = true;
    worker->Stop();
    while (Running()) {
        db::CancelStatementOf(workerId);
        WaitMessage(5, formHandle);
        ProcessMessages(formHandle);
    }
    return true;
}

// --- the run

void TRaporThread::Run()
{
    workerId = std::this_thread::get_id();
    Recorded([this] {
        Synchronize([this] { ModifyColumns(); });
        Work();
        if (!terminated)
            Synchronize([this] { FormatReport(); });
    });
    Recorded([this] { Synchronize([this] { AfterFormat(); }); });
    Recorded([this] { Synchronize([this] { ShowElapsedTime(); }); });
    RaporThreadList.Set(formHandle, nullptr);
    PostMessage(formHandle, TRaporForm::RunEnded);
}

void TRaporThread::Work()
{
    if (!compiledReport.isEmpty() && !RapFrm.ReportFileLoading)
        return Synchronize([this] { RunKDERReport(compiledReport, RapFrm, *this); });
    if (!ReadsOneSnapshot() || NeededSession().Login().database.empty() || SessionDatabase() != dtPostgreSQL)
        return DoWork();
    db::InSnapshot(Database(), [this] { DoWork(); });
}

void TRaporThread::Recorded(const std::function<void()>& step)
{
    try {
        step();
    } catch (const std::exception& error) {
        if (!std::exchange(ErrorOccurred, true) && !dynamic_cast<const EAbort*>(&error))
            ErrorMessage = QString::fromUtf8(error.what());
    }
}

void TRaporThread::ShowElapsedTime()
{
    const QString elapsed = QTime(0, 0).addMSecs(int(sinceStart.elapsed())).toString("HH:mm:ss");
    const bool empty = lists
        && (!foundRows || RapFrm.RaporBook->LastRow() <= 1);  // the titles alone, at most with totals
    RapFrm.RaporStatus->SetSimpleText(
        (empty ? Msg(-7033, "There is nothing to show.") : Msg(-833, "The report is ready")) + "  -  "
        + Msg(-786, "Time taken") + ' ' + elapsed);
}

// --- handing work to the form

void TRaporThread::Synchronize(const std::function<void()>& work)
{
    const auto inFormsThread = [&] {
        const auto left = qScopeGuard([this, before = std::exchange(inForm, true)] { inForm = before; });
        RapFrm.Event(work);
        RapFrm.RaporBook->Refresh();
    };
    if (!::Synchronize(formHandle, inFormsThread))
        Abort();
}

void TRaporThread::KorSync(int code, const std::function<void()>& work)
{
    operationCode = code;
    const auto reset = qScopeGuard([this] { operationCode = -1; });
    Synchronize(work);
}

// `prepare` runs in the report's thread and says whether rows are left; `writeOne` whether the next is at hand.
void TRaporThread::InBlocks(const std::function<bool()>& prepare, const std::function<bool()>& writeOne)
{
    constexpr int blockMilliseconds = 40;
    lists = true;
    while (!terminated && prepare())
        Synchronize([&] {
            foundRows = true;
            QElapsedTimer block;
            block.start();
            while (!terminated && writeOne() && !block.hasExpired(blockMilliseconds)) {
            }
        });
}

void TRaporThread::ForEach(size_t count, const std::function<void(size_t)>& write)
{
    size_t next = 0;
    InBlocks([&] { return next < count; },
        [&] {
            write(next);
            return ++next < count;
        });
}

void TRaporThread::ForEachRow(TXQuery& query, const std::function<void()>& write)
{
    bool written = false;  // the current row; a step that may have to read is made in the report's thread
    InBlocks(
        [&] {
            if (std::exchange(written, false))
                query.Next();
            return !query.Eof();
        },
        [&] {
            if (std::exchange(written, true))
                query.Next();
            write();
            return query.RowIndex() + 1 < query.RowCount();
        });
}
