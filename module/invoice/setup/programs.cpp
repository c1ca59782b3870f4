/*
 * Builds, before main runs, a table that ties module and program numbers to the functions opening
 * the setup forms, so that a form can be started by its numbers.
 */
#include "module/invoice/setup/code_forms.h"
#include "module/invoice/setup/ledger_form.h"
#include "module/invoice/setup/number_form.h"
#include "module/invoice/setup/parameter_form.h"
#include "module/ui/framework/programs.h"

// Nothing here uses the object by name; constructing it is what matters.
static const TPrograms programs(200,
    {
        {1, 18, "Kayit_Mi", "MasrafMerkezleri__1__18", 9729, OpenProgram<TMasrafMerkezi>},
        {1, 77, "Kayit_Mi", "TevkifatOranlari__1__77", 9731, OpenProgram<TfrmTevkGiris>},
        {1, 10, "Islemler_Mi", "SatisParametreleri__1__10", 1082, OpenProgram<TSFatura_Parametreleri>},
        {1, 9, "Islemler_Mi", "AlisParametreleri__1__9", 1081, OpenProgram<TAFatura_Parametreleri>},
        {1, 17, "Islemler_Mi", "NumaraDuzenleme__1__17", 38, OpenProgram<TFaturaNumaraDuzenleme>},
        {1, 991, "Islemler_Mi", "MuhasebeyeAktarim__1__991", 9970, OpenProgram<TMuhasebeAktarimFrm>},
    });
