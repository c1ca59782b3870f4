/*
 * Offers five bulk tools to the program menu: each row ties a module and program number to the
 * function that opens its form. The static object does this in its constructor, so nothing has to
 * name it.
 */
#include "module/ui/framework/programs.h"
#include "module/bulk/screens/tools/correction_forms.h"
#include "module/bulk/screens/tools/period_forms.h"

static const TPrograms bulkToolPrograms(400,
    {
        {1, 19, "Islemler_Mi", "AciklamaDuzenleme__1__19", 42, OpenProgram<TAciklamaDuzenleme>},
        {1, 20, "Islemler_Mi", "PlasiyerKoduDegistirme__1__20", 72, OpenProgram<TPlasiyerKoduDegistir>},
        {1, 14, "Islemler_Mi", "SiparisDevri__1__14", 46, OpenProgram<TSiparisDevri>},
        {1, 16, "Islemler_Mi", "SiparisDonemselSilme__1__16", 71, OpenProgram<TSiparisDonemselSilme>},
        {1, 133, "Islemler_Mi", "FatIrsDonemselSilme__1__133", 45, OpenProgram<TFatIrsDonemSilme>},
    });
