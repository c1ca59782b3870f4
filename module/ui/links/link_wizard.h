// A link that the user puts together: the program first, then the record in its list.
#pragma once
#include "module/ui/links/link_actions.h"

std::optional<TKorFormLink> ShowLinkWizard();  // nothing: no program chosen. Not valid while no record was chosen
// its record alone; nothing: the program has none
std::optional<TKorFormLink> GetKorLinkWithLookup(int module, int program);
