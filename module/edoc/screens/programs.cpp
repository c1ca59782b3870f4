#include "module/ui/framework/programs.h"

// The programs of the subfolders name these menus.
static const TMenuGroups edocumentMenus(220, {{"EFatura_Mi", 30400}, {"EIrsaliye_Mi", 30401}, {"EArsiv_Mi", 30402}});
