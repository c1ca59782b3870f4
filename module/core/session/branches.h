// Whether the company works with branches. MerkezMi answers another question: whether this session is at the head
// office.
#pragma once
#include "module/core/session/session.h"

inline bool HasBranches() { return NeededSession().Company().SubeListesi.size() > 1; }
