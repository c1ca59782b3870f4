/*
 * Keeps approval paths in the database, picks the one that a document has to take, and stores the
 * switches that turn approval on for a branch. A save checks the path before it opens its
 * transaction, then writes the header, compares the stored members with the new ones, and replaces
 * programs, steps and operator rows. Saving, deleting and choosing meet at the header row, whose
 * lock decides who goes first. The choice is also registered as an export when the library loads.
 */
#include "suite/approvals/paths.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/approval/online_approval.h"
#include "module/ui/approval/process.h"
#include "module/ui/controls/table_picker.h"
#include "platform/system/suite_libraries.h"
#include <QUrl>
#include <set>

// Also runs statements that yield no rows, such as the header's upsert and delete; their result is
// dropped.
static CachedRows PathRows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }
// OVERDUETIPI does not use this pair: it is written as 'Y' or 'S'.
static char PathFlag(bool on) { return on ? 'E' : 'H'; }

TApprovalPath LoadApprovalPath(const QString& code)
{
    const CachedRows header = PathRows(Sql("Select * From WORKPATH Where PATHKODU = %1", code));
    TApprovalPath path{code, header.Text("ACIKLAMA"), header.Integer("DZNKOD"), header.IsOn("RISKONAY")};

    const CachedRows programs = PathRows(Sql("Select * From WORKPATHPRG Where PATHKODU = %1", code));
    for (int i = 0; i < programs.RowCount(); i++)
        path.Programs.push_back({programs.Integer("MODULNO", i), programs.Integer("PROGRAMNO", i)});

    const CachedRows operators = PathRows(Sql("Select * From WORKPATHOPERATOR Where MASPATHCODE = %1", code));
    // 'O' finds what follows an approval, 'R' what follows a refusal. A user without such a row
    // gets a default-made behaviour; the mail settings that TPathStep starts with do not apply to
    // loaded steps.
    const auto behaviour = [&](int user, QChar status) {
        for (int i = 0; i < operators.RowCount(); i++)
            if (operators.Integer("MASUSERCODE", i) == user && operators.Flag("STATUS", ' ', i) == status)
                return TOperationalBehavior::FromRow(operators, i);
        return TOperationalBehavior{};
    };
    const CachedRows steps = PathRows(
        Sql("Select * From WORKPATHTRA Where PATHKODU = %1 Order By SIRA, KULLANICINO", code));
    for (int i = 0; i < steps.RowCount(); i++) {
        const int user = steps.Integer("KULLANICINO", i);
        path.Steps.push_back({steps.Integer("SIRA", i), user, steps.Integer("SURE", i),
            steps.IsOn("TAKVIMEBAKILSIN", i), steps.Flag("OVERDUETIPI", ' ', i) == 'Y', steps.IsOn("C_YEDEK1", i),
            behaviour(user, 'O'), behaviour(user, 'R')});
    }
    return path;
}

// Compares who stands where and nothing else: moving user 4 from step 2 to 3 turns (2, 4) into (3,
// 4) and counts as a change, while a new time limit or mail setting leaves the set equal.
static std::set<std::pair<int, int>> MembersOf(const TApprovalPath& path)
{
    std::set<std::pair<int, int>> members;
    for (const TPathStep& step : path.Steps)
        members.emplace(step.Step, step.User);
    return members;
}

// Raises at the first rule that is broken. It writes nothing, so it can run before the
// transaction.
static void CheckPath(const TApprovalPath& path)
{
    constexpr int mostMinutes = 65535;
    if (path.Code.isEmpty() || path.Steps.empty())
        RaiseWarning(Msg(33020, "A path needs a code and at least one step."));
    std::set<int> steps, users;
    for (const TPathStep& step : path.Steps) {
        if (step.Step < 1 || step.Step > kManagerStep || step.Minutes < 0 || step.Minutes > mostMinutes)
            RaiseWarning(Msg(33021, "A step has a number from 1 to 255"));
        // Operator rows carry a user and a status but no step, so two steps of one user could not
        // keep behaviours of their own either.
        if (!users.insert(step.User).second)  // the engine would not know at which of them he stands
            RaiseWarning(Msg(33022, "%1 stands on the path twice.").arg(GetWorkflowUserName(step.User)));
        steps.insert(step.Step);
    }
    // Needs the complete set of steps, hence a second loop: a step may name one that comes later
    // in the list.
    const auto need = [&](bool named, int step) {
        if (named && !steps.contains(step))
            RaiseWarning(Msg(33023, "Step %1 is named, but the path does not have it.").arg(step));
    };
    for (const TPathStep& step : path.Steps) {
        // Without a time limit a step cannot become overdue, so the manager's step is not needed
        // for it.
        need(step.ToManager && step.Minutes > 0, kManagerStep);
        for (const TOperationalBehavior& behaviour : {step.OnApproval, step.OnRefusal}) {
            // DelegatedUser and EmailReceiver are checked as step numbers here, not as users.
            need(behaviour.DelegationType == wfDelegateToDefine, behaviour.DelegatedUser);
            need(behaviour.Email && behaviour.EmailType == wfmailDefine, behaviour.EmailReceiver);
        }
    }
    // The set is ordered, so rbegin is the highest step. With steps 1, 2 and 3, somebody at 3 must
    // pass an approval on to the next step; as there is none, the path ends there.
    if (std::ranges::none_of(path.Steps, [&](const TPathStep& step) {
            return step.Step == *steps.rbegin() && step.OnApproval.DelegationType == wfDelegateToNext;
        }))
        RaiseWarning(Msg(33024, "An approval at the last step must end the path"));
}

// The path's own operator rows are not edited here, and stay.
static std::vector<std::string> ClearingOf(const QString& code)
{
    // Returned rather than run, so that a save can put its inserts behind them in one batch.
    return {Sql("Delete From WORKPATHPRG Where PATHKODU = %1", code).toStdString(),
        Sql("Delete From WORKPATHTRA Where PATHKODU = %1", code).toStdString(),
        Sql("Delete From WORKPATHOPERATOR Where MASPATHCODE = %1 And MASUSERCODE <> -1", code).toStdString()};
}

// Deletes and inserts again instead of updating, so the caller has to hold a transaction, or a
// failure halfway would leave a path without some of its steps.
static void WriteSteps(const TApprovalPath& path)
{
    std::vector<std::string> statements = ClearingOf(path.Code);
    for (const auto [module, program] : path.Programs)
        statements.push_back(Sql(
            "Insert Into WORKPATHPRG (PATHKODU, MODULNO, PROGRAMNO) Values (%1, %2, %3)", path.Code, module, program)
                                 .toStdString());
    for (const TPathStep& step : path.Steps)
        statements.push_back(Sql("Insert Into WORKPATHTRA (PATHKODU, SIRA, KULLANICINO, SURE, TAKVIMEBAKILSIN,"
                                 " OVERDUETIPI, C_YEDEK1) Values (%1, %2, %3, %4, %5, %6, %7)",
            path.Code, step.Step, step.User, step.Minutes, PathFlag(step.SkipsHolidays), step.ToManager ? 'Y' : 'S',
            PathFlag(step.NeverPassedOn))
                                 .toStdString());
    // Has to run before the loop below, as the clearing would delete the operator rows that the
    // loop writes.
    Database().runMany(statements);
    for (const TPathStep& step : path.Steps)
        for (auto [status, behaviour] : {std::pair{'O', step.OnApproval}, {'R', step.OnRefusal}}) {
            // The keys come from the path and the step, whatever the behaviour carried before. It
            // is a copy, so the caller's path stays as it was.
            behaviour.MasPathCode = path.Code;
            behaviour.MasUsercode = step.User;
            behaviour.Status = status;
            behaviour.WriteObjectToDB();
        }
}

void SaveApprovalPath(const TApprovalPath& path)
{
    CheckPath(path);
    db::Transaction transaction(Database());
    // The header first: two who save one path take turns.
    PathRows(Sql("Insert Into TBLWORKPATH (PATHKODU, ACIKLAMA, DZNKOD, RISKONAY) Values (%1, NullIf(%2, ''), %3, %4)"
                 " On Conflict (SUBE_KODU, PATHKODU) Do Update"
                 " Set ACIKLAMA = EXCLUDED.ACIKLAMA, DZNKOD = EXCLUDED.DZNKOD, RISKONAY = EXCLUDED.RISKONAY",
        path.Code, path.Description, path.Design, PathFlag(path.RiskOnly)));
    // Read after the header is locked and before WriteSteps replaces the rows, or the comparison
    // would see another save's state or its own. A new code has no stored members and so counts as
    // changed.
    const bool changed = MembersOf(LoadApprovalPath(path.Code)) != MembersOf(path);
    WriteSteps(path);
    if (changed)
        WFObjProcess::DelegateBackToCreators(path.Code);
    transaction.commit();
}

void DeleteApprovalPath(const QString& code)
{
    db::Transaction transaction(Database());
    PathRows(Sql("Delete From WORKPATH Where PATHKODU = %1", code));  // waits for saves that have chosen it
    // Asked only after the delete has got the header row: a save that held it has finished by
    // then, and its record is found. The warning leaves before the commit.
    if (!WFObjProcess::WaitingRows(wfCallPathChange, code).empty())
        RaiseWarning(Msg(33025, "Records wait for their approval on this path"));
    Database().runMany(ClearingOf(code));
    // ClearingOf spares the operator rows of the path as a whole, so they go here, one for each
    // status.
    TOperationalBehavior own{.MasPathCode = code, .MasUsercode = TOperationalBehavior::kWholePath};
    for (const char status : {'O', 'R'}) {
        own.Status = status;
        own.DoDeleteObjectFromDB();
    }
    transaction.commit();
}

QString ChooseApprovalPath(TProgramNo program, TPathWish wish)
{
    const TBasisClass& session = NeededSession();
    // The extra condition narrows the steps to certain users. An empty one still demands at least
    // one step, so a path without steps is not offered. The key share lock makes a delete of the
    // header wait, but not an update of its other columns.
    const auto pathsOf = [&](const SqlPiece& member) {
        return PathRows(Sql(
            "Select H.PATHKODU, H.ACIKLAMA, H.RISKONAY From WORKPATHPRG G Join WORKPATH H On H.PATHKODU = G.PATHKODU"
            " Where G.MODULNO = %1 And G.PROGRAMNO = %2"
            " And Exists (Select 1 From WORKPATHTRA S Where S.PATHKODU = H.PATHKODU%3)"
            " Order By H.PATHKODU For Key Share Of H",
            program.module, program.program, member));
    };
    CachedRows paths = pathsOf({Sql(" And S.KULLANICINO = %1", session.User())});
    if (!paths.Found() && session.State().KulHakDevir)  // nobody gets round an approval by standing in for others
        paths = pathsOf({Sql(" And S.KULLANICINO In %1", WFObjProcess::InPlaceOf(session.User()))});
    if (!paths.Found())  // nor by being on no path: what he saves begins before the first step
        paths = pathsOf({});
    std::vector<QStringList> ordinary, forRisk;
    for (int i = 0; i < paths.RowCount(); i++)
        (paths.IsOn("RISKONAY", i) ? forRisk : ordinary)
            .push_back({paths.Text("PATHKODU", i), paths.Text("ACIKLAMA", i)});
    // A wish for risk falls back to the ordinary paths when there are none for risk. The reverse
    // does not hold: a program with risk paths alone gives an empty code to an ordinary document.
    const std::vector<QStringList>& offered = wish.risk && !forRisk.empty() ? forRisk : ordinary;
    if (offered.empty())
        return {};
    // An earlier choice is kept without asking again, but only while it is still among the offered
    // paths.
    if (std::ranges::any_of(offered, [&](const QStringList& path) { return path[0] == wish.chosen; }))
        return wish.chosen;
    // The rows are ordered by code, so of ACIL and SATIS a silent call gets ACIL.
    if (offered.size() == 1 || wish.silent || session.State().NoUIMode)
        return offered.front()[0];
    const auto picked = ShowTablePicker({.columns = {{"PATHKODU", "#33026"}, {"ACIKLAMA", "#33027"}},
        .caption = Msg(33028, "Choose the approval path"),
        .rows = offered});
    if (!picked)  // or giving up would be a way round the approval
        Abort();
    return picked->Key();
}

static QString PathGoster(TBasisClass&, TProgramNo program, const QString&, TDataSet&, bool, TPathWish wish)
{
    return ChooseApprovalPath(program, wish);
}
// The initialiser does the registering; the comma only gives it a value to store.
static const bool pathsOffered = (RegisterExport("IsAkis", "PathGoster", PathGoster), true);

TApprovalSwitches TApprovalSwitches::Load()
{
    const auto general = GetCachedParamQuery(PRM_GENEL);
    return {general->IsOn("DESKHUBVARMI"), general->IsOn("ISAKIS_ONLINE_ONAY_SISTEMI") && TOnlineApproval::isEnabled(),
        TOnlineApprovalGlobalSettings::Instance().PublicUrl};
}

// Online use is switched on more widely than off. With ACTIVE at 1 and Online false, Greatest(1,
// 0) stays 1 and ONLINE_ONAY_SISTEMI is not touched; only ISAKIS_ONLINE_ONAY_SISTEMI becomes 'H'.
void TApprovalSwitches::Save() const
{
    // An empty address passes and is stored as null. One without a scheme is refused, and capitals
    // do not matter because QUrl gives the scheme in lower case.
    if (const QString scheme = QUrl(OnlineUrl).scheme(); !OnlineUrl.isEmpty() && scheme != "http" && scheme != "https")
        RaiseWarning(Msg(33029, "The address of the service begins with http:// or https://."));
    // Online approval also serves other branches and other kinds of consent: only this branch's use is switched off.
    const std::string statements[] = {
        Sql("Update TBLPARAM Set DESKHUBVARMI = %1, ISAKIS_ONLINE_ONAY_SISTEMI = %2%3 Where SUBE_KODU = %4",
            PathFlag(On), PathFlag(Online), SqlPiece{Online ? ", ONLINE_ONAY_SISTEMI = 'E'" : ""},
            NeededSession().Branch())
            .toStdString(),
        Sql("Insert Into TBLONLINEONAYSETTING As S (ACTIVE, ONLINEURL) Values (%1, NullIf(%2, '')) On Conflict (ID)"
            " Do Update Set ACTIVE = Greatest(S.ACTIVE, EXCLUDED.ACTIVE), ONLINEURL = EXCLUDED.ONLINEURL",
            int(Online), OnlineUrl)
            .toStdString()};
    Database().runMany(statements);
    // Load reads through the cached parameters, so they are dropped before the session fills its
    // own again.
    ForgetParamQueries();
    NeededSession().ParamDoldur();
}
