/*
 * Registers the three dispatch screens with the program framework: a static object's constructor
 * takes the table, so nothing here has to be called.
 */
#include "module/dispatch/screens/dispatch_form.h"
#include "module/dispatch/screens/state_forms.h"
#include "module/ui/framework/programs.h"

static const TPrograms dispatchPrograms(160,
    {
        {1, 59, "Kayit_Mi", "SevkEmri1__1__59", 2176, OpenProgram<TfrmSevk>},
        {1, 63, "Islemler_Mi", "SevkAcKapa__1__63", 32051, OpenProgram<TSevkAcKapa_Form>},
        {1, 71, "Islemler_Mi", "OtomatikSevkAcKapa__1__71", 32052, OpenProgram<TfrmOtomatikSevkAcKapat>},
    });
