#include "module/ui/framework/programs.h"

// The programs of the subfolders name this menu.
static const TMenuGroups financeMenu(300, {{"Finans_Mi", 34006}});
