#include "module/core/session/session.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "platform/base/errors.h"

std::unique_ptr<TBasisClass> LogIn(const TLoginRequest&) { NotBuilt(); }
std::unique_ptr<TBasisClass> LogIn(const TLoginRequest&, const db::Login&) { NotBuilt(); }
QString PasswordHash(const QString&) { NotBuilt(); }
void TBasisClass::ParamDoldur() { NotBuilt(); }

TBasisClass::TBasisClass(TSessionState start, std::shared_ptr<const TG_VClass> parameters, const SpecialParams& special, db::Login database)
    : state(std::move(start)), company(std::move(parameters)), settings(std::make_shared<SpecialParams>(special)), login(std::move(database)) {}
TBasisClass::~TBasisClass() = default;

TKorvanBaseDbConnection& TBasisClass::Connection() const { return *ConnectionFor(login); }
QDateTime TBasisClass::WorkDate() const { return IsZeroDate(state.WorkDate) ? Today() : state.WorkDate; }

// Objects of the session stay behind: they belong to its thread.
std::unique_ptr<TBasisClass> TBasisClass::ForWorker() const
{
    auto worker = std::make_unique<TBasisClass>(state, company, *settings, login);
    worker->state.NoUIMode = 1;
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

BranchScope::BranchScope(int)
    : session(NeededSession()), before(session.Branch()), company(session.company), settings(session.settings) { NotBuilt(); }
BranchScope::~BranchScope() { session.state.LogicalSegmentValue = before; }

AdministratorScope::AdministratorScope() : session(NeededSession()), before(std::exchange(session.state.AdminKullanici, true)) {}
AdministratorScope::~AdministratorScope() { session.state.AdminKullanici = before; }

MailScope::MailScope(bool on) : session(NeededSession()), before(std::exchange(session.state.EPostaSistemiVar, on ? 'E' : 'H')) {}
MailScope::~MailScope() { session.state.EPostaSistemiVar = before; }

NoDialogScope::NoDialogScope() : session(NeededSession()), before(std::exchange(session.state.NoUIMode, uint8_t(1))) {}
NoDialogScope::~NoDialogScope() { session.state.NoUIMode = before; }
