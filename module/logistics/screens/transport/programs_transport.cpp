/*
 * Enters the forms TNakliye, TAracTip and TKamyon as programs by building one static object, with
 * no call needed from elsewhere.
 */
#include "module/logistics/screens/transport/transport_form.h"
#include "module/logistics/screens/transport/vehicle_forms.h"
#include "module/ui/framework/programs.h"

static const TPrograms transportPrograms(165,
    {
        {1, 64, "Kayit_Mi", "Nakliye__1__64", 37001, OpenProgram<TNakliye>},
        {1, 65, "Kayit_Mi", "AracTip__1__65", 37009, OpenProgram<TAracTip>},
        {1, 66, "Kayit_Mi", "Kamyon__1__66", 37010, OpenProgram<TKamyon>},
    });
