// Tables, views and routines belong to the program, so a session cannot change them: a test that breaks one does it so.
#pragma once
#include "module/core/session/session.h"
#include "platform/database/roles.h"

inline void RunAsProgram(const QString& sql)
{
    const TBasisClass& session = NeededSession();
    db::ConnectionAt({db::ProgramsOwn(session.Login()), session.Branch(), "", ""}).run(sql.toStdString());
}
