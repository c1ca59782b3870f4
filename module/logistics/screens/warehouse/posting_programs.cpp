/*
 * Enters the two posting programs, 21 for slips and 54 for transfers, each with the form class
 * that OpenProgram opens for it.
 */
#include "module/logistics/screens/warehouse/slip_posting_form.h"
#include "module/logistics/screens/warehouse/transfer_posting_form.h"
#include "module/ui/framework/programs.h"

static const TPrograms postingPrograms(310,
    {
        {1, 21, "Islemler_Mi", "AmbarFisiMuhasebelestirme__1__21", 175, OpenProgram<Tambar_muh>},
        {1, 54, "Islemler_Mi", "DepoTransferMuhasebelestirme__1__54", 2269, OpenProgram<TDepTransFrm>},
    });
