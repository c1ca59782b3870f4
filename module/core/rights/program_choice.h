// Which programs somebody is offered at all.
#pragma once
#include "module/core/session/session_state.h"
#include <vector>

// The company itself, its users and their rights: no right that others were given leads there.
bool IsForAdministrators(TProgramNo program);
// To change or delete what was sent as an e-document: administrators, too, may only once it was given to them, and
// nobody lends it to his deputy.
bool IsGivenByName(TProgramNo program);
// Those that the user may view, asked at once; CheckDateLockForDate asks for one.
std::vector<TProgramNo> OfferedPrograms(const std::vector<TProgramNo>& programs);

// Orders rows of rights: the user's own, his group's, everybody's; a branch's own before those for all branches. The
// first one decides.
inline constexpr const char* NearestRightFirst = "kullanici_no>0 desc, kullanici_no, sube_kodu desc";
