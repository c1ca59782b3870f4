// The menus in which the programs of e-documents stand.
#include "module/ui/framework/programs.h"

static const TMenuGroups eDocumentMenus(320, {{"EFatura_Mi", 31500}, {"EIrsaliye_Mi", 31501}, {"EArsiv_Mi", 31502}});
