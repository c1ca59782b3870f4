/*
 * Lists the record log form as program 27/99, opened through OpenProgram.
 */
#include "module/ui/framework/programs.h"
#include "module/ui/tools/record_log.h"

static const TPrograms programs(900,
    {
        {27, 99, "StandartRaporlar_Mi", "KayitGecmisi__27__99", -9510, OpenProgram<TKayitGecmisiFrm>},
    });
