/*
 * Registers the three bulk printing forms and the form that saves XML files as programs, each with
 * its menu group and the function that opens it.
 */
#include "module/edoc/screens/printing/bulk_forms.h"
#include "module/edoc/screens/printing/xml_form.h"
#include "module/ui/framework/programs.h"

static const TPrograms printingPrograms(950,
    {{1, 92, "EFatura_Mi", "TopluEFaturaBasm__1__92", 30600, OpenProgram<TTopluEfaturaBasimi>},
        {1, 126, "EFatura_Mi", "EFaturaXmlKaydet__1__126", 30603, OpenProgram<TTopluEfaturaXmlKaydetForm>},
        {1, 143, "EIrsaliye_Mi", "TopluEIrsaliyeBasimi__1__143", 30601, OpenProgram<TTopluEIrsaliyeBasimi>},
        {1, 102, "EArsiv_Mi", "TopluEArsivBasimi__1__102", 30602, OpenProgram<TTopluEArsivBasimi>}});
