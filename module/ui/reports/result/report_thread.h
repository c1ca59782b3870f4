// The run of a report: it reads in a thread of its own and writes into its result form in the form's thread.
//     TRaporThread::Start(std::make_unique<TMyReport>(*form, options));
// Order: ModifyColumns, DoWork, FormatReport, AfterFormat; then the form saves and prints what the run asked for.
// After a failure the error is shown, the book is marked incomplete, no totals are written and nothing goes out.
#pragma once
#include "module/core/session/worker_thread.h"
#include "module/ui/reports/result/report_form.h"
#include <QElapsedTimer>

class TRaporThread {
public:
    // By itself it only formats what the book holds, as for a kept result.
    explicit TRaporThread(TRaporForm& form);
    virtual ~TRaporThread();
    static TRaporThread& Start(std::unique_ptr<TRaporThread> report);  // its form owns it from now on

    TRaporForm& RapFrm;
    bool Terminated() const { return terminated; }  // the form is closing: stop soon
    bool Running() const { return worker && !worker->Finished(); }
    bool StopAndWait();          // cancels its statement too; false: it had ended
    bool ErrorOccurred = false;  // both are read after the end
    QString ErrorMessage;

    void Synchronize(const std::function<void()>& work);  // in the form's thread; waits, and raises what it raised
    void KorSync(int operationCode, const std::function<void()>& work);
    int OperationCode() const { return operationCode; }
    // Calls `write` in the form's thread for each row, from the query's current one on. Rows go over in blocks, between
    // which the window answers its user.
    void ForEachRow(TXQuery& query, const std::function<void()>& write);
    void ForEach(size_t count, const std::function<void(size_t)>& write);  // the same for rows in memory
protected:
    virtual void ModifyColumns() {}  // form's thread: ColNDS of the columns; again for each new sheet
    virtual void DoWork() {}         // own thread
    virtual void FormatReport() { RapFrm.RapFormat(); }  // form's thread
    virtual void AfterFormat() {}                        // form's thread, also after a failure
    virtual void ShowElapsedTime();
    // All statements of DoWork see the database as it was at the first. A run that writes says no, and has its own
    // transactions.
    virtual bool ReadsOneSnapshot() const { return true; }
private:
    void Run();
    void Work();
    void Recorded(const std::function<void()>& step);
    void InBlocks(const std::function<bool()>& prepare, const std::function<bool()>& writeOne);
    const THandle formHandle;
    const QString compiledReport;
    QElapsedTimer sinceStart;
    std::atomic<bool> terminated = false;
    bool lists = false, foundRows = false;
    std::atomic<std::thread::id> workerId;
    int operationCode = -1;
    bool inForm = false;  // a handed-over step is running
    std::unique_ptr<TCoreThread> worker;
    friend class TRaporForm;
};

TRaporThread* FindRaporThread(THandle form);  // null: no report is running there
