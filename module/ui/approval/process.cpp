/*
 * Moves waiting approvals along their paths. GetSQLText builds the question for waiting rows,
 * ReadWaiting turns the answer into rows joined with their user's step, and ObjProcess carries out
 * one decision on such a row. The jobs over many rows, overdue ones and those sent back to their
 * creator, go through MoveIfWaiting, which tolerates a row that somebody else has closed since it
 * was read. Saving a record again leads here too: CheckAndUpdatePath, BeginAnew and AgreeBySaving
 * settle whether the approval goes on, goes back or takes another path.
 */
#include "module/ui/approval/process.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/ui/mail/send.h"
#include "platform/database/joined_transaction.h"
#include "platform/ui/questions.h"

static CachedRows ProcessRows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// The statement must end inside its Where clause and name the workflow table W, because the order
// is appended here. The state is set without reading it, since GetSQLText selects 'B' alone.
static std::vector<TWaitingApproval> ReadWaiting(const QString& sql)
{
    const CachedRows rows = ProcessRows(sql + " Order By W.INCKEYNO");
    std::vector<TWaitingApproval> waiting;
    for (int i = 0; i < rows.RowCount(); i++)
        waiting.push_back(
            {{.PATHKODU = rows.Text("PATHKODU", i),
                 .ONAYNUMARASI = rows.Integer("ONAYNUMARASI", i),
                 .MODULNO = rows.Integer("MODULNO", i),
                 .PROGRAMNO = rows.Integer("PROGRAMNO", i),
                 .INCKEYNO = rows.Integer("INCKEYNO", i),
                 .DURUMU = wfDBeklemede,
                 .GIRISZAMANI = rows.Date("GIRISZAMANI", i),
                 .ACIKLAMA = rows.Text("ACIKLAMA", i),
                 .KULLANICINO = rows.Integer("KULLANICINO", i),
                 .DBOPTYPE = WFDBOpTypeFromText(rows.Flag("DBOPTYPE", ' ', i)),
                 .ILKACIKLAMA = rows.Text("ILKACIKLAMA", i),
                 .ONCEKIINCKEYNO = rows.Integer("ONCEKIINCKEYNO", i),
                 .WFONTABLES = rows.Text("WFONTABLES", i),
                 .S_YEDEK1 = rows.Text("S_YEDEK1", i),
                 .S_YEDEK2 = rows.Text("S_YEDEK2", i),
                 .RISKONAY = rows.IsOn("RISKONAY", i)},
                rows.Integer("THEORDER", i), uint16_t(rows.Integer("DELAYTIME", i)), rows.IsOn("TAKVIMEBAKILSIN", i),
                rows.Flag("ADMINORNEXT", ' ', i) == 'Y', rows.IsOn("ISADMIN", i)});
    return waiting;
}

// PassOnOverdue reads the days once for its whole run, and Deadline then looks them up for each
// row without asking the database.
static QSet<QDate> Holidays()
{
    const CachedRows rows = ProcessRows("Select TARIH From TAKVIMTRA");
    QSet<QDate> days;
    for (int i = 0; i < rows.RowCount(); i++)
        days += rows.Date("TARIH", i).date();
    return days;
}

// False: the row was closed meanwhile, as that of a parallel approver is with his neighbour's.
static bool MoveIfWaiting(TWFDurum durum, TWaitingApproval& row, WfObjProcessCaller caller)
{
    // EApprovalDecided alone is swallowed. Other errors go up: PassOnOverdue notes them against
    // the row, while in CheckAndUpdatePath they leave the transaction uncommitted.
    try {
        if (WFObjProcess::ObjProcess(durum, row, WFObjProcess::CreateTheOpBehavior(caller, row)))
            WFObjProcess::SendHeldBack(row);
        return true;
    } catch (const EApprovalDecided&) {
        return false;
    }
}

static void SendBack(const QString& path, int approval)
{
    // The rows are read before the first one is moved, so the row that opens for the creator is
    // not itself sent back. An approval of 0 means the whole path.
    for (TWaitingApproval& row : WFObjProcess::WaitingRows(wfCallPathChange, path, approval))
        MoveIfWaiting(wfPathTreeChanged, row, wfCallPathChange);
}

QDateTime TWaitingApproval::Deadline(const QSet<QDate>& holidays) const
{
    // Whole days and the remaining minutes are added apart: 1500 minutes are one day and 60
    // minutes, thus 3600 seconds. addDays keeps the time of day even when the clocks change.
    constexpr int day = 24 * 60;
    QDateTime deadline = GIRISZAMANI.addDays(DELAYTIME / day).addSecs(DELAYTIME % day * 60);
    // A deadline on a holiday moves to the midnight that begins the next day, and on again while
    // that is a holiday. Entered on Monday at 09:00 with 90 minutes, it is 10:30; if Monday and
    // Tuesday are holidays, it is Wednesday 00:00.
    while (TAKVIMEBAKILSIN && holidays.contains(deadline.date()))
        deadline = deadline.date().addDays(1).startOfDay();
    return deadline;
}

namespace WFObjProcess {
QString GetSQLText(WfObjProcessCaller caller, const QString& PathKodu, int OnayNum)
{
    // The left join keeps a row whose user is no longer on the path; his step columns are then
    // null. Callers append further conditions with And, so the text has to end in the Where
    // clause.
    QString sql = Sql("Select W.*, W.PATHKODU As PATHCODE, W.KULLANICINO As USERCODE, P.SIRA As THEORDER,"
                      " P.SURE As DELAYTIME, P.TAKVIMEBAKILSIN, P.OVERDUETIPI As ADMINORNEXT, P.C_YEDEK1 As ISADMIN"
                      " From TBLWORKFLOWTRA W Left Join TBLWORKPATHTRA P"
                      " On P.SUBE_KODU = W.SUBE_KODU And P.PATHKODU = W.PATHKODU And P.KULLANICINO = W.KULLANICINO"
                      " Where W.DURUMU = 'B' And W.SUBE_KODU = %1",
        NeededSession().Branch());
    // The comparison also drops users without a step, whose SURE is null. Rows at kManagerStep are
    // left out, so what has reached the manager is not passed on again.
    if (caller == wfCallRedelegate)
        sql += Sql(" And P.SURE > 0 And P.SIRA < %1", kManagerStep);
    if (caller == wfCallPathChange)
        sql += Sql(" And W.PATHKODU = %1", PathKodu);
    if (caller == wfCallPathChange && OnayNum != 0)
        sql += Sql(" And W.ONAYNUMARASI = %1", OnayNum);
    return sql;
}

std::vector<TWaitingApproval> WaitingRows(WfObjProcessCaller caller, const QString& PathKodu, int OnayNum)
{
    return ReadWaiting(GetSQLText(caller, PathKodu, OnayNum));
}

SqlPiece InPlaceOf(int user)
{
    // Without delegation of rights the list is just the user, such as (7). With it, the givers
    // whose period includes today are added; a giver counts as active unless AKTIF is 'H', so a
    // null does not shut him out.
    return {NeededSession().State().KulHakDevir ? Sql(
                "(Select %1 Union All Select D.VEREN From TBLKULHAKDEVIRPROGP D Join TBLKULLANP U On U.KULLANICI_NO ="
                " D.VEREN And U.AKTIF Is Distinct From 'H' Where D.KULLANICI_NO = %1 And Current_Date Between D.YEDEK5"
                " And D.YEDEK6)",
                user)
                                                : Sql("(%1)", user)};
}

int MemberFor(const QString& path, int user)
{
    if (!NeededSession().State().KulHakDevir)
        return user;
    // At the last step nobody would be left who agrees to what he has saved himself.
    const CachedRows members = ProcessRows(
        Sql("Select KULLANICINO From TBLWORKPATHTRA M Where SUBE_KODU = %1 And PATHKODU = %2 And (KULLANICINO = %4 Or"
            " KULLANICINO In %3 And Exists (Select 1 From TBLWORKPATHTRA L Where L.SUBE_KODU = M.SUBE_KODU And"
            " L.PATHKODU = M.PATHKODU And L.SIRA > M.SIRA And L.SIRA < %5)) Order By KULLANICINO <> %4, SIRA",
            NeededSession().Branch(), path, InPlaceOf(user), user, kManagerStep));
    // False sorts before true, so the user's own membership comes first and the lowest step of
    // those he stands in for next. On the path 1:2 2:3, a deputy of both 2 and 3 enters as 2,
    // because only step 1 has a later one. Where nobody fits, he stays himself.
    return members.Found() ? members.Integer("KULLANICINO") : user;
}

std::vector<TWaitingApproval> WaitingRowsOf(int user)
{
    return ReadWaiting(GetSQLText(wfCallDefault) + Sql(" And W.KULLANICINO In %1", InPlaceOf(user)));
}

TOperationalBehavior CreateTheOpBehavior(WfObjProcessCaller caller, const TWaitingApproval& row)
{
    // A plain decision takes no stored settings here. The other callers keep the stored mail
    // switch and design but replace the delegation, because the target follows from the job and
    // not from what the path's operators say.
    TOperationalBehavior behaviour{.MasPathCode = row.PATHKODU, .MasUsercode = row.KULLANICINO, .Status = 'O'};
    if (caller == wfCallDefault)
        return behaviour;
    const auto stored = TOperationalBehavior::Read(row.PATHKODU, row.KULLANICINO, 'O');
    behaviour.Email = stored.Email;
    behaviour.EmailDesign = stored.EmailDesign;
    behaviour.EmailDesignID = stored.EmailDesignID;
    // A changed path returns the approval to the step of whoever began it.
    if (caller == wfCallPathChange) {
        behaviour.DelegationType = wfDelegateToDefine;
        behaviour.DelegatedUser = GetTheOrderOfPathCreator(row.INCKEYNO);
        behaviour.EmailType = wfmailPreEveryone;
    } else if (row.ToManager) {
        // The manager is both target and receiver, and his mail is switched on even where the
        // stored settings have it off.
        behaviour.DelegationType = wfDelegateToDefine;
        behaviour.DelegatedUser = behaviour.EmailReceiver = kManagerStep;
        behaviour.Email = true;
        behaviour.EmailType = wfmailDefine;
    } else {
        behaviour.EmailType = wfmailNext;
    }
    return behaviour;
}

bool IsCurrentUserInTheWorkPath(const QString& path, TWFProcessType operation)
{
    const TBasisClass& session = NeededSession();
    // A refusal needs a step before it to return to, so membership at step 1 does not count for
    // wfProRed.
    return ProcessRows(
        Sql("Select SIRA From TBLWORKPATHTRA Where SUBE_KODU = %1 And PATHKODU = %2 And KULLANICINO = %3%4",
            session.Branch(), path, session.User(), SqlPiece{operation == wfProRed ? " And SIRA <> 1" : ""}))
        .Found();
}

int PreviusInckeyno(int row)
{
    return ProcessRows(Sql("Select ONCEKIINCKEYNO From WORKFLOWTRA Where INCKEYNO = %1", row))
        .Integer("ONCEKIINCKEYNO");
}

int GetTheOrderOfPathCreator(int row)
{
    // One query brings the approval's rows, youngest first, each with its user's step, or the
    // path's first step if he has none. With 12 opened by 10, 10 by 7 and 7 by none, the loop
    // looks for 12, then 10, then 7, and returns the step of 7.
    const CachedRows rows = ProcessRows(Sql(
        "Select W.INCKEYNO, W.ONCEKIINCKEYNO, Coalesce(Min(Case When P.KULLANICINO = W.KULLANICINO Then P.SIRA End),"
        " Min(P.SIRA), 1) As THEORDER From WORKFLOWTRA R Join WORKFLOWTRA W On W.ONAYNUMARASI = R.ONAYNUMARASI"
        " Left Join WORKPATHTRA P On P.PATHKODU = R.PATHKODU Where R.INCKEYNO = %1"
        " Group By W.INCKEYNO, W.ONCEKIINCKEYNO Order By W.INCKEYNO Desc",
        row));
    // A row is younger than the one that opened it, so one pass follows the chain.
    for (int i = 0, wanted = row; i < rows.RowCount(); i++)
        if (rows.Integer("INCKEYNO", i) == wanted && (wanted = rows.Integer("ONCEKIINCKEYNO", i)) == 0)
            return rows.Integer("THEORDER", i);
    return 1;
}

bool ObjProcess(TWFDurum durum, TWorkFlowTra& row, const std::optional<TOperationalBehavior>& behaviour)
{
    // The work is done on a copy. If ExecMainProcess throws, the caller's row is unchanged and can
    // be used for another attempt.
    TWorkFlowTra step = row;
    step.OpBehavior = behaviour;
    step.DURUMU = durum;
    switch (durum) {
    case wfDImzaliOnay:  // an approval with operators of its own
        // The operators must be read while DURUMU still holds the signed state, because FDURUMU
        // gives the letter they are looked up by. Only then does the state become a plain
        // approval.
        if (!behaviour)
            step.OpBehavior = TOperationalBehavior::Read(row.PATHKODU, row.KULLANICINO, step.FDURUMU());
        step.DURUMU = wfDOnaylanmis;
        [[fallthrough]];
    case wfDOnaylanmis: step.WFPROCESSTYPE = wfProOnay; break;
    case wfDRed: step.WFPROCESSTYPE = wfProRed; break;
    case wfDDelayed: step.WFPROCESSTYPE = wfProDelayed; break;
    case wfPathTreeChanged: step.WFPROCESSTYPE = wfProBackAssignment; break;
    // Other states are no decisions: nothing is stored and no mail is sent.
    default: return false;
    }
    const bool finished = step.ExecMainProcess(wfProNone);
    row.CIKISZAMANI = step.CIKISZAMANI;
    row.KAPKULLANICINO = step.KAPKULLANICINO;
    step.MailAfterCommit(step.WFPROCESSTYPE, finished);
    return finished;
}

void SendHeldBack(TWorkFlowTra& row)
{
    const bool anyWay = IsMailOn() || NeededSession().State().SmsAcik;
    // With MailBeforeApproval on, nothing was held back for the approval, so nothing is sent now.
    if (anyWay && !MailBeforeApproval.IsOn())
        row.MailOwnModuleAfterCommit();
}

TOverdueResult PassOnOverdue(const QDateTime& now)
{
    const AdministratorScope inTheirName;
    const QSet<QDate> holidays = Holidays();
    TOverdueResult result;
    for (TWaitingApproval& row : WaitingRows(wfCallRedelegate)) {
        // A deadline equal to now is not yet over; the row moves on only after it.
        if (row.ISADMIN || row.Deadline(holidays) >= now)
            continue;
        row.CIKISZAMANI = now;
        try {
            // A row that was closed meanwhile adds 0. An error is kept with the approval's number,
            // and the loop goes on to the next row.
            result.PassedOn += MoveIfWaiting(wfDDelayed, row, wfCallRedelegate);
        } catch (const std::exception& error) {
            result.Failures += QString("%1: %2").arg(row.ONAYNUMARASI).arg(QString::fromUtf8(error.what()));
        }
    }
    result.Failures.removeDuplicates();  // of parallel approvers
    return result;
}

void DelegateExpiredWorks()
{
    if (const QStringList failures = PassOnOverdue(QDateTime::currentDateTime()).Failures; !failures.isEmpty())
        ShowMessageDialog(Msg(38, 202, "Overdue approvals could not") + '\n' + failures.join('\n'), mkError);
}

void DelegateBackToCreators(const QString& path) { SendBack(path, 0); }

bool CheckAndUpdatePath(const QString& newPath, int OnayNum, const QString& currentPath, int user)
{
    // Without a new path there is no approval to go on with; without a current one there is
    // nothing to send back. Neither case touches the database.
    if (newPath.isEmpty() || currentPath.isEmpty())
        return !newPath.isEmpty();
    // Codes that differ only in case are different paths on Oracle and AS400, and the same path
    // elsewhere.
    const bool same = newPath.trimmed().compare(
                          currentPath.trimmed(), IsOracleOrAS400Database() ? Qt::CaseSensitive : Qt::CaseInsensitive)
        == 0;
    if (same && IsSamePathContinueOn())
        return true;
    db::JoinedTransaction transaction(Database());
    // The order matters: sending back closes the waiting rows and opens one for the creator under
    // the old path, and the update then moves that row. It matches by user, so user has to be the
    // one to whom the approval returned. The shared transaction keeps both steps together.
    SendBack(currentPath, OnayNum);
    if (!same)
        Database().run(Sql("Update WORKFLOWTRA Set PATHKODU = %1"
                           " Where PATHKODU = %2 And KULLANICINO = %3 And ONAYNUMARASI = %4 And DURUMU = 'B'",
            newPath, currentPath, user, OnayNum)
                           .toStdString());
    transaction.commit();
    return false;
}

void BeginAnew(int OnayNum)
{
    // If no step has agreed yet, there is no decision to repeat.
    if (!ProcessRows(Sql("Select 1 From WORKFLOWTRA Where ONAYNUMARASI = %1 And DURUMU = 'O'", OnayNum)).Found())
        return;
    int user = NeededSession().User();
    QString path;
    PrepareUserWorkPath(OnayNum, user, path);
    // The same path is given as old and new, so IsSamePathContinueOn decides whether the steps
    // begin again. By now user is the path's first user, if it has one.
    if (!path.isEmpty())
        CheckAndUpdatePath(path, OnayNum, path, user);
}

bool AgreeBySaving(int OnayNum)
{
    const int user = NeededSession().User();
    for (TWaitingApproval& row : ReadWaiting(GetSQLText(wfCallDefault)
             + Sql(" And W.KULLANICINO In %1 And W.ONAYNUMARASI = %2", InPlaceOf(user), OnayNum))) {
        // The user may stand in for several people whose rows wait. Only the row of the one as
        // whom he enters records counts as agreed to.
        if (row.KULLANICINO != MemberFor(row.PATHKODU, user))
            continue;
        row.KAPKULLANICINO = user;
        // Somebody else must follow at a later step below kManagerStep. On the path 1:2 2:3 a
        // record saved by user 2 goes on to 3, while one saved by 3 stays waiting for him.
        const bool goesOn = ProcessRows(
            Sql("Select 1 From TBLWORKPATHTRA Where SUBE_KODU = %1 And PATHKODU = %2 And "
                "KULLANICINO <> %3 And SIRA > %4 And SIRA < %5",
                NeededSession().Branch(), row.PATHKODU, row.KULLANICINO, row.THEORDER, kManagerStep))
                                .Found();
        if (goesOn)
            return ObjProcess(wfDOnaylanmis, row);
    }
    return false;
}

QString MarkOf(QChar OnayTipi, int OnayNum)
{
    if (!NeededSession().State().DeskhubVarmi || (OnayTipi != 'I' && OnayTipi != 'U'))
        return {};
    const CachedRows last = ProcessRows(Sql(
        "Select DURUMU From WORKFLOWTRA Where ONAYNUMARASI = %1 And DURUMU <> 'B' Order By INCKEYNO Desc", OnayNum));
    // The youngest closed row decides, so a record sent back after a refusal shows as refused
    // although a new row waits for it.
    return last.Flag("DURUMU") == WFDurumLetter(wfDRed) ? Msg(33095, "Refused") : Msg(33094, "Waits for approval");
}

SqlPiece MarkedDescription(const char* table)
{
    const QString column = QString(table) + ".ACIKLAMA";
    if (!NeededSession().State().DeskhubVarmi)
        return {column};
    // Joining a null to text gives null, so without Coalesce a record with no description would
    // lose its mark as well.
    return {Sql("Case When %1.ONAYTIPI In ('I', 'U') Then %2 || Coalesce(%3, '') Else %3 End", SqlPiece{table},
        '(' + Msg(33096, "Not approved") + ") ", SqlPiece{column})};
}

bool PrepareUserWorkPath(int OnayNum, int& firstUser, QString& currentPath)
{
    const CachedRows waiting = ProcessRows(Sql(
        "Select PATHKODU From WORKFLOWTRA Where ONAYNUMARASI = %1 And DURUMU = 'B' Order By INCKEYNO Desc", OnayNum));
    if (waiting.Found())
        currentPath = waiting.Text("PATHKODU");
    // If nothing waits, this uses the path that the caller passed in.
    const CachedRows members = ProcessRows(
        Sql("Select KULLANICINO From WORKPATHTRA Where PATHKODU = %1 Order By SIRA, KULLANICINO", currentPath));
    if (members.Found())
        firstUser = members.Integer("KULLANICINO");
    return true;
}

void UpgradeSystemForObjProcess()
{
    db::JoinedTransaction transaction(Database());
    // A single row in the table, of whichever branch, ends the upgrade, so a second call changes
    // nothing.
    if (ProcessRows("Select Count(*) As ADET From TBLWORKPATHOPERATOR").Integer("ADET") > 0)
        return transaction.commit();
    // The left join also brings paths without members, and the window function puts the path's
    // highest step on each of its rows.
    const CachedRows rows = ProcessRows(
        "Select H.SUBE_KODU, H.PATHKODU, H.GONDERIMSEKLI, H.C_YEDEK1 As EMAIL, P.SIRA, P.KULLANICINO,"
        " Max(P.SIRA) Over (Partition By H.SUBE_KODU, H.PATHKODU) As MAXORDER From TBLWORKPATH H"
        " Left Join TBLWORKPATHTRA P On P.SUBE_KODU = H.SUBE_KODU And P.PATHKODU = H.PATHKODU"
        " Order By H.SUBE_KODU, H.PATHKODU, P.SIRA");
    constexpr int everyStep = 0, lastStepOnly = 1;  // GONDERIMSEKLI
    TWFMailType type = wfmailNext;                  // an unknown way keeps that of the row before
    for (int i = 0; i < rows.RowCount(); i++) {
        const int branch = rows.Integer("SUBE_KODU", i), way = rows.Integer("GONDERIMSEKLI", i);
        const QString path = rows.Text("PATHKODU", i);
        const bool mail = rows.IsOn("EMAIL", i);
        // The operators are written under the branch of the path, which need not be that of the
        // session.
        const BranchScope there(branch);
        const auto write = [&](int user, bool on, TWFMailType whom) {
            for (const QChar status : {u'O', u'R'})
                TOperationalBehavior{
                    .MasPathCode = path, .MasUsercode = user, .Status = status, .Email = on, .EmailType = whom}
                    .WriteObjectToDB();
        };
        // The first row of each path also writes the setting for the whole path. This relies on
        // the query's order, which keeps the rows of a path together.
        if (i == 0 || branch != rows.Integer("SUBE_KODU", i - 1) || path != rows.Text("PATHKODU", i - 1))
            write(TOperationalBehavior::kWholePath, mail, way == lastStepOnly ? wfmailLast : wfmailEveryone);
        if (rows.IsNull("KULLANICINO", i))
            continue;
        const bool last = rows.Integer("SIRA", i) == rows.Integer("MAXORDER", i);
        // With mail on and lastStepOnly, a path 1:2 2:3 gives user 2 no mail and wfmailEveryone,
        // and user 3 mail and wfmailLast.
        if (!mail || way == everyStep || way == lastStepOnly)
            type = mail && way == lastStepOnly && last ? wfmailLast : wfmailEveryone;
        write(rows.Integer("KULLANICINO", i), mail && (way != lastStepOnly || last), type);
    }
    transaction.commit();
}
}
