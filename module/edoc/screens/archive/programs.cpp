/*
 * Registers the five archive screens with the program list. A static object does it during
 * start-up, so no function here has to be called.
 */
#include "module/ui/framework/programs.h"
#include "module/edoc/screens/archive/incoming_form.h"
#include "module/edoc/screens/archive/log_form.h"
#include "module/edoc/screens/archive/outbox_form.h"
#include "module/edoc/screens/archive/purchase_form.h"
#include "module/edoc/screens/archive/tax_office_form.h"

// The first two numbers of a row are the module and program numbers from the form's header, such
// as 1/101 for the outbox.
static const TPrograms archivePrograms(340,
    {
        {1, 101, "EArsiv_Mi", "EArsivGidenKutusu__1__101", 30405, OpenProgram<TEArsivGidenKutusuForm>},
        {1, 175, "EArsiv_Mi", "EArsivGelenKutusu__1__175", 30409, OpenProgram<TEArsivBazliListeleme>},
        {1, 151, "EArsiv_Mi", "EArsivdenAlisFaturasi__1__151", 30407, OpenProgram<TfrmEArs2Afat>},
        {1, 157, "EArsiv_Mi", "IvdEArsivGelenKutusu__1__157", 30408, OpenProgram<TfrmRecievedIVDEArchive>},
        {1, 118, "EArsiv_Mi", "EArsivLog__1__118", 30406, OpenProgram<TEArsivLogKayitlariForm>},
    });
