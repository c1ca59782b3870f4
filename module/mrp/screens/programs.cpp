#include "module/mrp/dialogs/promise/order_promise_form.h"
#include "module/ui/framework/programs.h"

// The programs of the subfolders name this menu, too.
static const TMenuGroups planningMenu(310, {{"Planlama_Mi", 39502}});

static const TPrograms promiseProgram(
    400, {{30, 28, "Planlama_Mi", "UretimPlaniSorgulama__30__28", 39503, OpenProgram<TfrmMPSSiparis>}});
