/*
 * Registers the approval programs of module 38 and the scheduled job for overdue approvals, both
 * through static objects made at load time. The program and the job share the number 38/4, but the
 * job calls the engine itself to report its result.
 */
#include "module/ui/framework/programs.h"
#include "module/ui/approval/delegator_form.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "suite/approvals/approval_list.h"
#include "suite/approvals/holiday_form.h"
#include "suite/approvals/path_form.h"

static TForm* RunOverdueApprovals(TComponent&)
{
    DoStartWfBL(wfBLRedelegate);
    return nullptr;
}

static const TPrograms approvalPrograms(270,
    {
        {38, 3, "Islemler_Mi", "OnayListesi__38__3", 33084, OpenProgram<TOnayListesiFrm>},
        {38, 1, "Islemler_Mi", "OnayYollari__38__1", 33060, OpenProgram<TOnayYollariFrm>},
        {38, 5, "Islemler_Mi", "TatilGunleri__38__5", 33088, OpenProgram<TTatilGunleriFrm>},
        {38, 4, "Islemler_Mi", "GecikenOnaylar__38__4", 33086, RunOverdueApprovals},
    });

// Its code follows those of the suite's own jobs.
static const TPredefinedJob overdueJob(47, 33086, {38, 4}, [](const TSchedulerTask&, const QDateTime& now) {
    const TOverdueResult result = WFObjProcess::PassOnOverdue(now);
    const QString done =
        result.PassedOn ? Msg(33087, "Overdue approvals passed on: %1").arg(result.PassedOn) : QString();
    // Raised after the whole run, with the count of successes first, so that a partial success is
    // still told. Trimming removes the line break left when nothing was passed on.
    if (!result.Failures.isEmpty())
        RaiseWarning(
            (done + '\n' + Msg(38, 202, "Overdue approvals could not") + '\n' + result.Failures.join('\n')).trimmed());
    return done;
});
