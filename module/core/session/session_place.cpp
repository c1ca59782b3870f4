#include "module/core/session/session.h"

// Tells the database layer which company and branch the thread's own connection belongs to.
static const bool placed = db::PlaceSessionsWith([](const TBasisClass& session) { return db::SessionPlace{session.Login(), session.Branch()}; });
