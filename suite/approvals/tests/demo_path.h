// The demo company's users, path and task, for tests and measurements.
#pragma once
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "platform/system/paths.h"
#include <QFile>

// The path SATIS: the clerk, then the chief or the accountant, then the administrator.
enum : int { kAdmin = 1, kClerk, kChief, kAccountant };

inline void AddDemoPath()
{
    QFile file(SuiteFolder() + "schema/showcase/approvals.sql");
    if (file.open(QIODevice::ReadOnly))
        Database().run(file.readAll().toStdString());
}

struct TAs {  // the user works until the end of the block
    explicit TAs(int user) : session(LogInAs(user, 0, NeededSession().Login())) {}
    const std::unique_ptr<TBasisClass> session;
    const SessionScope inForce{session.get()};
};
