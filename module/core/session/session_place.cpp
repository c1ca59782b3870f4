#include "module/core/session/session.h"

// Tells the database layer which company, branch and user the thread's own connection works for.
static const bool placed = db::PlaceSessionsWith([](const TBasisClass& session) { return db::SessionPlace{session.Login(), session.Branch(), session.State().KorvanUserName.toStdString()}; });
