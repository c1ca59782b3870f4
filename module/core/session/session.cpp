#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/base/errors.h"

std::unique_ptr<TBasisClass> LogIn(const TLoginRequest&) { NotBuilt(); }
std::shared_ptr<const TG_VClass> ParamDoldur(int) { NotBuilt(); }

TBasisClass::TBasisClass(TSessionState start, std::shared_ptr<const TG_VClass> parameters, const SpecialParams& special)
    : state(std::move(start)), company(std::move(parameters)), settings(std::make_unique<SpecialParams>(special)) {}
TBasisClass::~TBasisClass() = default;
const SpecialParams& TBasisClass::Settings() const { return *settings; }
db::Login TBasisClass::Login() const { NotBuilt(); }
std::unique_ptr<TBasisClass> TBasisClass::ForWorker() const { NotBuilt(); }

TBasisClass& NeededSession()
{
    if (TBasisClass* session = CurrentSession())
        return *session;
    throw std::logic_error("this thread works without a session");
}

ProgramScope::ProgramScope(int m, int p)
    : module(std::exchange(NeededSession().state.AktifModulNo, m)), program(std::exchange(NeededSession().state.AktifProgramNo, p)) {}
ProgramScope::~ProgramScope()
{
    NeededSession().state.AktifModulNo = module;
    NeededSession().state.AktifProgramNo = program;
}

BranchScope::BranchScope(int) : branch(NeededSession().Branch()) { NotBuilt(); }     // the connection has to follow: k.sube
BranchScope::~BranchScope() { NeededSession().state.LogicalSegmentValue = branch; }
