// What the shell calls. Texts are UTF-8. An error leaves as an exception: both sides are built together.
#pragma once
#include "module/core/session/login.h"
class TBasisClass;

struct TModuleExports {
    TBasisClass* (*OpenSession)(const TLoginRequest& request);          // logs in and reads the company's parameters
    void (*ProgramCalistir)(TBasisClass& session, int module, int program);
    QString (*GetProgramList)(TBasisClass& session);                    // "name=caption" lines
    void (*ModulKapat)(TBasisClass* session);
};
extern "C" const TModuleExports* InvoiceModule();
