/*
 * Starts an approval and moves it from step to step along its path, as rows of TBLWORKFLOWTRA that
 * wait, are closed and are followed by new ones. ExecMainProcess is the way in: an insert writes a
 * row, while a decision goes through ApprovalStep, which locks and checks the stored rows, closes
 * those still waiting, then opens the next step or marks the record approved. This happens in one
 * transaction, the caller's if he has one. Mail and notifications are only queued meanwhile and
 * run after the commit, so a step rolled back tells nobody.
 */
#include "module/ui/approval/workflow_tra.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/users_directory.h"
#include "module/ui/approval/approval_mail.h"
#include "module/ui/approval/approval_tables.h"
#include "module/ui/approval/document_exports.h"
#include "module/ui/approval/next_step.h"
#include "module/ui/approval/online_approval.h"
#include "module/ui/approval/process.h"
#include "module/ui/mail/send.h"
#include "module/ui/notify/notification.h"
#include "platform/database/joined_transaction.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

namespace {
// Each form gives the last key drawn in this very session, so inserts by other users do not
// disturb it. It has to run after the insert and on the same connection.
const SqlText kLastApprovalRow({.mssql = "Select SCOPE_IDENTITY() As INCKEYNO",
    .oracle = "Select TBLWORKFLOWTRA_SEQ.CURRVAL As INCKEYNO From DUAL",
    .pg = "Select currval('tblworkflowtra_seq') As INCKEYNO"});

SqlPiece Moment(const QDateTime& time) { return {DateTimeToLocalStr(time)}; }
// Empty text goes in as NULL, so a column reads alike on a database that keeps '' and on Oracle,
// which turns it into NULL.
SqlPiece TextOrNull(const QString& text) { return {text.isEmpty() ? SqlNullText : QuotedSQLStr(text)}; }

// Builds one row from the fields as they stand. The 18 values follow the order of the 18 columns,
// so a new column needs its value at the same place. A negative ONAYNUMARASI is written as 0.
std::string InsertStatement(const TWorkFlowTra& row)
{
    // 0 or less means that nobody has closed the row and becomes NULL; a row from the automation
    // interface names no closer in either case.
    const bool namesCloser = row.KAPKULLANICINO > 0 && !row.FromDorbex;
    return Sql("Insert Into TBLWORKFLOWTRA (SUBE_KODU, PATHKODU, ONAYNUMARASI, MODULNO, PROGRAMNO, DURUMU, GIRISZAMANI,"
               " CIKISZAMANI, ACIKLAMA, KULLANICINO, KAPKULLANICINO, DBOPTYPE, ILKACIKLAMA, ONCEKIINCKEYNO, WFONTABLES,"
               " S_YEDEK1, S_YEDEK2, RISKONAY)"
               " Values (%1, %2, %3, %4, %5, %6, %7, %8, %9, %10, %11, %12, %13, %14, %15, %16, %17, %18)",
        NeededSession().Branch(), row.PATHKODU, std::max(row.ONAYNUMARASI, 0), row.MODULNO, row.PROGRAMNO,
        row.FDURUMU(), Moment(row.GIRISZAMANI), Moment(row.CIKISZAMANI), TextOrNull(row.ACIKLAMA), row.KULLANICINO,
        SqlPiece{namesCloser ? SqlValue(row.KAPKULLANICINO) : SqlNullText}, row.FDBOPTYPE(),
        TextOrNull(row.ILKACIKLAMA), row.ONCEKIINCKEYNO, TextOrNull(row.WFONTABLES), TextOrNull(row.S_YEDEK1),
        TextOrNull(row.S_YEDEK2), row.RISKONAY ? 'E' : 'H')
        .toStdString();
}

// Writes the row and learns its key: insert, numbering and key query go as one batch, in this
// order.
void InsertRow(TWorkFlowTra& row)
{
    TApprovalTables(row.WFONTABLES, row.MODULNO);  // a wrong name is refused now, not at the last step
    // Has to come before the statement is built, since the user that MemberFor answers is the one
    // written into the row.
    row.KULLANICINO = WFObjProcess::MemberFor(row.PATHKODU, row.KULLANICINO);
    std::vector<std::string> statements{InsertStatement(row)};
    // A new approval is numbered after its own first row: one that gets key 812 goes in with 0 and
    // is then set to 812. In memory ONAYNUMARASI stays 0, and Number() answers with INCKEYNO
    // instead.
    if (row.ONAYNUMARASI < 1)  // no other row is ever seen with a 0
        statements.emplace_back("Update TBLWORKFLOWTRA Set ONAYNUMARASI = INCKEYNO Where ONAYNUMARASI = 0");
    statements.push_back(kLastApprovalRow.For(SessionDatabase()));
    row.INCKEYNO = CachedRows(std::move(Database().runMany(statements).back())).Integer("INCKEYNO");
}

// Whatever goes wrong there, the step stands.
void AfterApprovalCommit(std::function<void()> work)
{
    // The work runs when the transaction ends, perhaps after the caller has returned, so it must
    // own copies of what it uses. After a rollback it is dropped without running.
    Database().atEnd([work = std::move(work)](bool committed) {
        try {
            if (committed)
                work();
        } catch (const std::exception& error) {
            const QString reason = WithoutSecrets(QString::fromUtf8(error.what()));
            LogError("approval mail", reason);
            ShowMessageDialog(Msg(33008, "The approval step is done, but its mail") + ' ' + reason, mkNotice);
        }
    });
}

// Those for whom the record waits now read so in their shells.
void TellWaiting(const std::vector<int>& users, const QString& title, const QString& text)
{
    AfterApprovalCommit([=] {
        TKullanPEngine directory({.lazy = true});
        // A user who is not in the directory, or has no SSOUSERID above 0, is passed over in
        // silence.
        for (const int user : users)
            if (const TKullanP* known = directory.FindUserByKulNo(user); known && known->SSOUSERID > 0)
                SendNotification(title, text, QString::number(known->SSOUSERID), ntApproval);
    });
}

static const TSpecialParam managerSkipped{
    "ISAKIS", "YONETICI_ONAYA_DUSMESIN", 44421, "An approval does not reach the manager's step by itself."};

// With KULLANICINO 12, a closer of 15 is a deputy, while 12 or 0 means the user himself.
bool IsByDeputy(const TWorkFlowTra& row) { return row.KAPKULLANICINO && row.KAPKULLANICINO != row.KULLANICINO; }

// A decision, in two round trips: everything is read under the locks, then everything is written.
class ApprovalStep {
public:
    // Keeps a reference, so the decided row must outlive the step; Run fills in its missing
    // fields.
    explicit ApprovalStep(TWorkFlowTra& decided) : row(decided), tables(row.WFONTABLES, row.MODULNO) {}

    bool Run()
    {
        // One moment serves both as the end of this step and, in Opening, as the start of the
        // next.
        if (!row.CIKISZAMANI.isValid())
            row.CIKISZAMANI = QDateTime::currentDateTime();
        // Closing writes this field as it is, so a 0 must give way to the real user first.
        if (!row.KAPKULLANICINO)
            row.KAPKULLANICINO = row.KULLANICINO;
        LockAndRead();
        const std::vector<int> next = NextApprovers(path,
            {.Type = row.WFPROCESSTYPE,
                .User = row.KULLANICINO,
                .PreviousUser = previousUser,
                .Starter = starter,
                .SkipsManager = managerSkipped.IsOn(),
                .Behaviour = *row.OpBehavior});
        std::vector<std::string> statements = next.empty() ? tables.MarkApproved(row.ONAYNUMARASI) : Opening(next);
        // Closing goes first: it takes every waiting row of the approval, and after Opening it
        // would close the new rows as well.
        statements.insert(statements.begin(), Closing());
        Database().runMany(statements);
        TellNext(next);
        return next.empty();
    }
private:
    // Takes the locks and reads all that the decision rests on in one batch. The record's tables
    // are locked before the approval rows, and nothing is judged until both are held.
    void LockAndRead()
    {
        std::vector<std::string> reads = tables.Lock(row.ONAYNUMARASI);
        // Lock may give several statements, so results are counted from here: after two locks the
        // approval rows are result 2, the path 3 and the behaviour 4.
        const size_t first = reads.size();
        // All rows in one order: two approvers of a step never hold one each.
        reads.push_back(Sql("Select * From TBLWORKFLOWTRA%1 Where SUBE_KODU = %2 And ONAYNUMARASI = %3"
                            " Order By INCKEYNO%4",
            SqlPiece{RowLockHint()}, branch, row.ONAYNUMARASI, SqlPiece{RowLockClause()})
                            .toStdString());
        reads.push_back(Sql("Select SIRA, KULLANICINO From TBLWORKPATHTRA Where SUBE_KODU = %1 And PATHKODU = %2"
                            " Order By SIRA, KULLANICINO",
            branch, row.PATHKODU)
                            .toStdString());
        // Read even if the caller has brought a behaviour, which then wins below; the batch keeps
        // its shape either way.
        reads.push_back(TOperationalBehavior::Statement(row.PATHKODU, row.KULLANICINO, row.FDURUMU()).toStdString());
        auto results = Database().runMany(reads);
        TakeStored(CachedRows(std::move(results[first])));
        const CachedRows members(std::move(results[first + 1]));
        for (int i = 0; i < members.RowCount(); i++)
            path.push_back({members.Integer("SIRA", i), members.Integer("KULLANICINO", i)});
        if (!row.OpBehavior)
            row.OpBehavior = TOperationalBehavior::FromRow(CachedRows(std::move(results[first + 2])));
    }

    // Compares the caller's row with the stored one, now locked, and raises if they differ; then
    // takes from the older rows what NextApprovers needs.
    void TakeStored(const CachedRows& stored)
    {
        const auto placeOf = [&](int key) {
            int place = 0;
            while (place < stored.RowCount() && stored.Integer("INCKEYNO", place) != key)
                place++;
            return place;  // after the last row everything reads as empty
        };
        const int own = placeOf(row.INCKEYNO);
        // A row that is not there reads as 'S', the letter that DeleteStatement writes, so a
        // missing row is refused as well.
        if (const QChar state = stored.Flag("DURUMU", 'S', own); state != WFDurumLetter(wfDBeklemede))
            throw EApprovalDecided((state == WFDurumLetter(wfDSilindi)
                    ? Msg(33004, "The record has been deleted meanwhile.")
                    : Msg(33005, "This step has been decided meanwhile."))
                                       .toStdString());
        // A deputy passes here too: he stands in KAPKULLANICINO, and KULLANICINO remains the user
        // he acts for.
        if (stored.Integer("KULLANICINO", own) != row.KULLANICINO)
            RaiseWarning(Msg(33006, "This approval waits for another user."));
        // Nobody agrees to an amount that he has not seen.
        const QString described = stored.Text("ILKACIKLAMA", own);
        // A caller that leaves ILKACIKLAMA empty skips the comparison of texts. The path is
        // compared in any case, as its members were read by the caller's PATHKODU.
        if (stored.Text("PATHKODU", own) != row.PATHKODU
            || (!row.ILKACIKLAMA.isEmpty() && row.ILKACIKLAMA != described))
            RaiseWarning(Msg(33007, "The record has been changed meanwhile."));
        row.ILKACIKLAMA = described;
        if (row.ONCEKIINCKEYNO == 0)
            row.ONCEKIINCKEYNO = stored.Integer("ONCEKIINCKEYNO", own);
        // When no stored key matches, as with the 0 of a first row, the place lies behind the last
        // row and previousUser becomes 0.
        const int previous = placeOf(row.ONCEKIINCKEYNO);
        previousUser = stored.Integer("KULLANICINO", previous);
        starter = stored.Integer("KULLANICINO");  // of the first row
        // Whoever closed the previous row may not decide this one for somebody else: user 7,
        // having sent it on, is stopped when he acts for 12, but not when the row waits for 7
        // himself.
        if (IsByDeputy(row) && stored.Integer("KAPKULLANICINO", previous) == row.KAPKULLANICINO)
            RaiseWarning(Msg(33097, "You have sent the record yourself"));
    }

    void TellNext(std::vector<int> next) const
    {
        // The session's own user needs no message; the list is a copy, so Run still counts him as
        // next.
        std::erase(next, NeededSession().User());
        if (!next.empty())
            TellWaiting(next,
                row.WFPROCESSTYPE == wfProRed ? Msg(33092, "Refused: a record waits for you")
                                              : Msg(33093, "A record waits for your approval"),
                row.ILKACIKLAMA + (row.ACIKLAMA.isEmpty() ? QString() : '\n' + row.ACIKLAMA));
    }

    // Closes the whole step, not just the caller's row: if the approval waits for 12, 15 and 20,
    // one decision gives all three rows the same state, time, closer and note. Rows closed earlier
    // are not 'B' and keep theirs.
    std::string Closing() const
    {
        const TWFDurum state = row.WFPROCESSTYPE == wfProOnay ? wfDOnaylanmis
            : row.WFPROCESSTYPE == wfProRed                   ? wfDRed
            : row.WFPROCESSTYPE == wfProDelayed
            ? wfDDelayed
            : wfPathTreeChanged;
        return Sql("Update TBLWORKFLOWTRA Set DURUMU = %1, CIKISZAMANI = %2, KAPKULLANICINO = %3, ACIKLAMA = %4"
                   " Where SUBE_KODU = %5 And ONAYNUMARASI = %6 And DURUMU = 'B'",
            WFDurumLetter(state), Moment(row.CIKISZAMANI), row.KAPKULLANICINO, TextOrNull(row.ACIKLAMA), branch,
            row.ONAYNUMARASI)
            .toStdString();
    }

    // One row for each next user, under the same approval number and with path, tables and text of
    // the closed row. InsertRow is not needed, since the number is known and the new keys are not
    // used here.
    std::vector<std::string> Opening(const std::vector<int>& users) const
    {
        TWorkFlowTra next = row;
        next.DURUMU = wfDBeklemede;
        next.GIRISZAMANI = row.CIKISZAMANI;
        next.KAPKULLANICINO = 0;
        // By this link the next decision finds who came before: closing 812 for users 15 and 20
        // opens two rows that both point to 812.
        next.ONCEKIINCKEYNO = row.INCKEYNO;
        next.RISKONAY = false;
        std::vector<std::string> statements;
        for (const int user : users) {
            next.KULLANICINO = user;
            statements.push_back(InsertStatement(next));
        }
        return statements;
    }

    // Must stay declared before tables, which is built from it.
    TWorkFlowTra& row;
    const TApprovalTables tables;
    const int branch = NeededSession().Branch();
    std::vector<TPathMember> path;
    int previousUser = 0, starter = 0;
};

// Without the service the mail goes without buttons.
TOnlineLinks OnlineLinksOf(int approval)
{
    // Only a warning is absorbed here and costs the links; other exceptions go on to
    // AfterApprovalCommit, and the mail is not sent.
    const auto tolerated = [](const auto& call) -> std::optional<TOnlineApproval> {
        try {
            return call();
        } catch (const EKorvanWarning& error) {
            LogError("online approval", error.what());
            ShowMessageDialog(
                Msg(33010, "The approval step is done, but its online links") + ' ' + error.what(), mkNotice);
            return {};
        }
    };
    const auto made = tolerated([&] { return DoOnlineApprovalSystemOperations(approval); });
    if (!made)
        return {};
    // Each call rewrites the same record for one user. If that fails, only this user goes without
    // buttons.
    return [record = *made, tolerated](int user) mutable -> std::optional<TApprovalLink> {
        record.USERID = user;
        const auto personal = tolerated([&] { return record.UpdateLink(); });
        return personal ? std::optional<TApprovalLink>({personal->ApproveLink, personal->RedLink}) : std::nullopt;
    };
}

// The behaviour of the path's first waiting row says who hears of a new one.
void MailInsertedRow(TWorkFlowTra& row, TWFProcessType event)
{
    if (const auto waiting = WFObjProcess::WaitingRows(wfCallPathChange, row.PATHKODU); !waiting.empty())
        row.OpBehavior = WFObjProcess::CreateTheOpBehavior(wfCallRedelegate, waiting.front());
    row.MailAfterCommit(event, false);
}

// A list replaces the approval number: with 812 and {815, 816}, only 815 and 816 are touched. The
// assignments enter the statement as SQL, so their values must come already quoted.
std::string WaitingRowsUpdate(int approval, const QString& assignments, const QList<int>& numbers)
{
    return Sql("Update TBLWORKFLOWTRA Set %1 Where ONAYNUMARASI In %2 And SUBE_KODU = %3 And DURUMU = 'B'",
        SqlPiece{assignments}, SqlPiece{numbers.isEmpty() ? KeyList({approval}) : KeyList(numbers)},
        NeededSession().Branch())
        .toStdString();
}
}

// mailEvent matters for an insert alone; after a decision the caller can ask for mail through
// MailAfterCommit, passing on the result as pathFinished.
bool TWorkFlowTra::ExecMainProcess(TWFProcessType mailEvent)
{
    const ProgramScope program(MODULNO, PROGRAMNO);
    db::JoinedTransaction transaction(Database());
    bool finished = false;
    if (WFPROCESSTYPE == wfProInsert) {
        const ProgramScope approvals(kWorkflowModule, 3);
        InsertRow(*this);
        if (mailEvent != wfProNone)
            MailInsertedRow(*this, mailEvent);
    } else if (WFPROCESSTYPE != wfProNone) {
        finished = ApprovalStep(*this).Run();
    }
    // Has to be queued while the transaction is still open, hence before the commit.
    if (FromDorbex)
        MailOwnModuleAfterCommit();
    transaction.commit();
    return finished;
}

void TWorkFlowTra::MailAfterCommit(TWFProcessType event, bool pathFinished) const
{
    if (!IsMailOn())
        return;
    // A copy of the whole row travels along, since this one may be gone when the transaction ends.
    AfterApprovalCommit([row = *this, event, pathFinished] {
        const TOperationalBehavior behaviour =
            row.OpBehavior ? *row.OpBehavior : TOperationalBehavior::Read(row.PATHKODU, row.KULLANICINO, row.FDURUMU());
        // What is overdue, or was sent back with a changed path, moves in a session of anybody.
        const bool byOthers = row.WFPROCESSTYPE == wfProDelayed || row.WFPROCESSTYPE == wfProBackAssignment
            || IsByDeputy(row);
        // Unless others may move the row, mail goes out only when the session's user belongs to
        // the path.
        if (!behaviour.Email
            || (!byOthers && !WFObjProcess::IsCurrentUserInTheWorkPath(row.PATHKODU, row.WFPROCESSTYPE)))
            return;
        SendWorkflowApprovalMail({.Row = row.INCKEYNO,
            .ProcessType = event,
            .EmailType = behaviour.EmailType,
            .EmailReceiver = behaviour.EmailReceiver,
            .PathFinished = pathFinished,
            .FromDorbex = row.FromDorbex,
            .FromRestService = row.FromKorvanRestService64,
            .OnlineLink = pathFinished ? TOnlineLinks() : OnlineLinksOf(row.Number())});
    });
}

void TWorkFlowTra::MailOwnModuleAfterCommit() const
{
    const auto send = GetModuleDLLProc<approval_documents::SendMailFromWorkFlowObject>(
        approval_documents::Library, "SendMailFromWorkFlowObject");
    // Nothing is queued without the library's function, for a module it does not own, or for a
    // call from the REST service.
    if (send && approval_documents::Owns(MODULNO) && !FromKorvanRestService64)
        AfterApprovalCommit([send, approval = ONAYNUMARASI] { send(NeededSession(), approval); });
}

QString TWorkFlowTra::GetUpdInsValue() const
{
    if (DBOPTYPE == wfOpNone)
        return {};
    return '[' + (DBOPTYPE == wfOpInsert ? Msg(-2714, "New") : Msg(-541, "Change")) + "] ";
}

// No row is removed: the waiting ones get 'S', the time and a note naming the session's user, so
// the approval's history stays.
std::string TWorkFlowTra::DeleteStatement(int OnayNum, const QList<int>& numbers)
{
    const QString note = "Kayıt \"" + NeededSession().State().KorvanUserName
        + "\" isimli kullanıcı tarafından silindi.";
    return WaitingRowsUpdate(OnayNum,
        Sql("DURUMU = 'S', ACIKLAMA = %1, CIKISZAMANI = %2", note, Moment(QDateTime::currentDateTime())), numbers);
}

void TWorkFlowTra::DeleteCondition(int OnayNum, const QList<int>& numbers)
{
    Database().run(DeleteStatement(OnayNum, numbers));
}

void TWorkFlowTra::UpdateCondition(int OnayNum, const QString& assignments, const QList<int>& numbers)
{
    Database().run(WaitingRowsUpdate(OnayNum, assignments, numbers));
}
