#include "module/entry/exports.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"

static TBasisClass* OpenSession(const TLoginRequest& request) { return LogIn(request).release(); }
static void ProgramCalistir(TBasisClass&, int, int) { NotBuilt(); }
static QString GetProgramList(TBasisClass&) { NotBuilt(); }
static void ModulKapat(TBasisClass* session) { delete session; }

const TModuleExports* InvoiceModule()
{
    static const TModuleExports exports{OpenSession, ProgramCalistir, GetProgramList, ModulKapat};
    return &exports;
}
