#include "module/invoice/form/windows/document_views_form.h"
#include "module/ui/framework/programs.h"

static const TPrograms programs(210,
    {
        {1, 117, "Islemler_Mi", "AyrintiliBelgeler__1__117", -5949, OpenProgram<TNLDVForm>},
        {40, 27, "Islemler_Mi", "AyrintiliBelgeler__40__27", -5949, OpenProgram<TNLDVForm>},
    });
