/*
 * Puts the closing of open items, the form TCOzelFormEx, into the menu.
 */
#include "module/ui/framework/programs.h"
#include "module/banking/dialogs/open_items/closing_form.h"

static const TPrograms closingPrograms(
    350, {{5, 14, "Finans_Mi", "OzelHesapKapatma__5__14", 34500, OpenProgram<TCOzelFormEx>}});
