/*
 * Offers the bulk transfer, the bulk deletion and the two archive programs to the menu, through
 * the constructor of one static table. The archive of invoices is opened by a function of its own
 * form instead of the general OpenProgram.
 */
#include "module/ui/framework/programs.h"
#include "module/bulk/screens/deleted/archive_form.h"
#include "module/bulk/screens/deleted/archive_settings_form.h"
#include "module/bulk/screens/transfer/transfer_forms.h"

static const TPrograms transferPrograms(390,
    {
        {1, 141, "Islemler_Mi", "TopluFaturaAktarimi__1__141", 36010, OpenProgram<TfrmFatImportExport>},
        {1, 148, "Islemler_Mi", "TopluBelgeSilme__1__148", 36012, OpenProgram<TfrmTopluBelgeSil>},
        {1, 136, "Islemler_Mi", "SilinenFaturaBelgeleri__1__136", 4980,
            TfrmSilinenBelgelerFatura::SilinenBelgelerFormOlustur},
        {1, 988, "Islemler_Mi", "SilinenBelgeAyarlari__1__988", 36027, OpenProgram<TSilinenBelgeAyarFrm>},
    });
