/*
 * Registers the waybill linking form as a program that OpenProgram opens.
 */
#include "module/invoice/dialogs/document/waybill_link_form.h"
#include "module/ui/framework/programs.h"

static const TPrograms waybillLinkPrograms(
    300, {{1, 23, "Islemler_Mi", "IrsaliyeleriFaturaIleBaglama__1__23", 23306, OpenProgram<TIrsSorFrm>}});
