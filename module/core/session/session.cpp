/*
 * Holds a session at work: its state, the company's parameters and the settings, which are
 * replaced together when the branch changes. PlaceOf derives from the state the place whose
 * database connection is used, so a change of branch or program there also changes what
 * Connection() asks for. The scope classes alter the thread's current session when they are built
 * and put the old values back when they end, so nested ones must end in reverse order. Questions
 * about the user leave their answer in the session, where IsAdministrator looks for it.
 */
#include "module/core/session/session.h"
#include "module/core/format/dates.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/param_loader.h"
#include "module/core/settings/special_params.h"

TBasisClass::TBasisClass(
    TSessionState start, std::shared_ptr<const TG_VClass> parameters, const SpecialParams& special, db::Login database)
    : state(std::move(start)), home(state.LogicalSegmentValue), company(std::move(parameters)),
      settings(std::make_shared<SpecialParams>(special)), login(std::move(database))
{}
TBasisClass::~TBasisClass() = default;

static db::SessionPlace PlaceOf(const TBasisClass& session)
{
    return {session.Login(), session.Branch(), session.State().KorvanUserName.toStdString(),
        std::to_string(session.Module()) + '/' + std::to_string(session.Program())};
}
static const bool placed = db::PlaceSessionsWith(PlaceOf);  // so CurrentConnection() follows the session
TKorvanBaseDbConnection& TBasisClass::Connection() const { return db::ConnectionAt(PlaceOf(*this)); }

void TBasisClass::Take(int branch)
{
    // Works on a copy of the state and over the connection of the branch still in force. If it
    // throws, no member has been touched and the session stays in its old branch.
    TCompanyValues values = ReadCompany(Connection(), state, branch);
    state = std::move(values.state);  // nothing below can fail
    company = std::move(values.company);
    settings = std::move(values.settings);
}

void TBasisClass::ParamDoldur() { Take(Branch()); }

// Who runs a statement, for the logs that the database writes.
QString TBasisClass::GetExecutedSQLInfo(bool log) const
{
    QString info = "<?xml version=\"1.0\" encoding=\"iso-8859-9\"?><KorQInfo>";
    const auto element = [&](const char* name, const QString& value) {
        // A CDATA section ends at the first "]]>", so a blank breaks that sequence up: "a]]>b" is
        // written as "a]] >b". An empty value becomes one blank. Both arguments go into one arg
        // call, so a "%1" inside the value is not replaced.
        const QString text = value.trimmed().replace("]]>", "]] >");
        info += QString("<%1><![CDATA[%2]]></%1>").arg(name, text.isEmpty() ? " " : text);
    };
    element("MNo", QString::number(Module()));
    element("PNo", QString::number(Program()));
    element("NKul", QString::number(User()));
    element("LName", state.LoginName);
    element("PCName", state.ComputerName);
    element("Log", log && state.LogSystemActive == 'E' ? "E" : "H");
    element("OldLogRec", state.DuzeltEskiTut == 'E' ? "E" : "H");
    element("ExPrgName", "KORVAN");
    element("FrmCap", state.AktifMenuBaslik);
    return info + "</KorQInfo>\r\n";
}

// Without a date of its own the session asks for today at each call, so it moves on at midnight.
QDateTime TBasisClass::WorkDate() const { return IsZeroDate(state.WorkDate) ? Today() : state.WorkDate; }

// Objects of the session stay behind: they belong to its thread.
std::unique_ptr<TBasisClass> TBasisClass::ForWorker() const
{
    auto worker = std::make_unique<TBasisClass>(state, company, *settings, login);
    worker->state.NoUIMode = 1;
    // The constructor takes the home from the state's branch, which is another one inside a
    // BranchScope: with home 0 and a scope on 7 the worker would otherwise count 7 as its home.
    worker->home = home;
    return worker;
}

TBasisClass& NeededSession()
{
    if (TBasisClass* session = CurrentSession())
        return *session;
    throw std::logic_error("this thread works without a session");
}

ProgramScope::ProgramScope(TProgramNo program) : session(NeededSession()), before{session.Module(), session.Program()}
{
    session.state.AktifModulNo = program.module;
    session.state.AktifProgramNo = program.program;
}
ProgramScope::~ProgramScope()
{
    session.state.AktifModulNo = before.module;
    session.state.AktifProgramNo = before.program;
}

BranchScope::BranchScope(int branch)
    : session(NeededSession()), before(session.state), company(session.company), settings(session.settings)
{
    if (branch != session.Branch())
        session.Take(branch);
}
BranchScope::~BranchScope()
{
    // The whole state goes back, with everything else that was changed in it during the scope.
    // Nothing is read from the database for this.
    session.state = before;
    session.company = company;
    session.settings = settings;
}

// Open AdministratorScopes of this thread. It is a count, so the end of an inner scope does not
// end the outer one.
static thread_local int programsSteps = 0;
AdministratorScope::AdministratorScope()
    : session(NeededSession()), before(std::exchange(session.state.AdminKullanici, true))
{
    programsSteps++;
}
AdministratorScope::~AdministratorScope()
{
    session.state.AdminKullanici = before;
    programsSteps--;
}

static const char kAnswer[] = "IsAdministrator";
// A user may have several rows: one is enough to make him an administrator or to admit him to the
// home branch, but he counts as switched off only if all are off.
TQuestion<QString> UserQuestion()
{
    TBasisClass& session = NeededSession();
    return {db::Bound{"select bool_or(adminmi='E') administrator, bool_and(coalesce(aktif,'E')='H') was_off,"
                      " bool_or(sube_kodu in (-1,$2)) works_here from tblkullanp where kullanici_no=$1",
                {std::to_string(session.User()), std::to_string(session.HomeBranch())}},
        [&session](const CachedRows& user) {
            const QString why = user.Text("WAS_OFF") == "t" ? QString(UserWasSwitchedOff)
                : user.Text("WORKS_HERE") == "f"
                ? WorksElsewhere(session.HomeBranch())
                : QString();
            // Stored for a refused user too, and then false even if his rows name him an
            // administrator.
            session.RegisterInternalObject(
                kAnswer, std::make_shared<bool>(why.isEmpty() && user.Text("ADMINISTRATOR") == "t"));
            return why;
        }};
}

QString AskAboutUser() { return NeededSession().Login().database.empty() ? QString() : Ask(UserQuestion()); }

bool IsAdministrator()
{
    const TBasisClass& session = NeededSession();
    // The state's flag is the answer when it is off, when the program itself raised it through a
    // scope, or when there is no database to ask.
    if (!session.State().AdminKullanici || programsSteps || session.Login().database.empty())
        return session.State().AdminKullanici;
    if (!session.GetInternalObject<bool>(kAnswer))
        AskAboutUser();
    return *session.GetInternalObject<bool>(kAnswer);
}

MailScope::MailScope(bool on)
    : session(NeededSession()), before(std::exchange(session.state.EPostaSistemiVar, on ? 'E' : 'H'))
{}
MailScope::~MailScope() { session.state.EPostaSistemiVar = before; }

NoDialogScope::NoDialogScope() : session(NeededSession()), before(std::exchange(session.state.NoUIMode, uint8_t(1))) {}
NoDialogScope::~NoDialogScope() { session.state.NoUIMode = before; }
