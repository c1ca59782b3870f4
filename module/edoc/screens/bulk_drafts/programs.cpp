/*
 * Registers the three bulk screens through one static object, built as the program starts. Each
 * entry ties a program number, such as 80 for e-invoices, to the form it opens.
 */
#include "module/edoc/screens/bulk_drafts/archive_criteria_form.h"
#include "module/edoc/screens/bulk_drafts/invoice_criteria_form.h"
#include "module/edoc/screens/bulk_drafts/waybill_criteria_form.h"
#include "module/ui/framework/programs.h"

static const TPrograms bulkPrograms(205,
    {{1, 80, "EFatura_Mi", "TopluEFaturaOlusturma__1__80", 31907, OpenProgram<TTopluEfaturaOlusturmaForm>},
        {1, 124, "EIrsaliye_Mi", "TopluEIrsaliyeOlusturma__1__124", 31909, OpenProgram<TTopluEirsaliyeOlusturmaForm>},
        {1, 100, "EArsiv_Mi", "TopluEArsivOlusturma__1__100", 31908, OpenProgram<TTopluEArsivOlusturmaForm>}});
