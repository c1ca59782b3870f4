/*
 * Ties program numbers to the forms they open. The invoice and waybill lists each appear twice,
 * once for received and once for sent documents; the other two entries open their forms through
 * OpenProgram.
 */
#include "module/edoc/screens/documents/invoice_list_form.h"
#include "module/edoc/screens/documents/purchase_form.h"
#include "module/edoc/screens/documents/restriction_form.h"
#include "module/edoc/screens/documents/waybill_list_form.h"
#include "module/ui/framework/programs.h"

// The direction is a template argument, so each instance is a plain function taking only the
// owner, as the table needs; one form class thus serves two programs.
template <class F, auto direction> static TForm* OpenList(TComponent& owner)
{
    F* form = TForm::New<F>(&owner, direction);
    form->Show();
    return form;
}

using TInvoices = TFaturaBazliListeleme;
using TWaybills = TIrsaliyeBazliListeleme;

static const TPrograms documentPrograms(230,
    {
        {1, 113, "EFatura_Mi", "FaturaBazliGelenKutusu__1__113", 5017, OpenList<TInvoices, TInvoices::Received>},
        {1, 116, "EFatura_Mi", "FaturaBazliGidenKutusu__1__116", 5018, OpenList<TInvoices, TInvoices::Sent>},
        {1, 86, "EFatura_Mi", "EFaturadanAlisFaturasi__1__86", 31540, OpenProgram<TfrmEfat2Afat>},
        {1, 89, "EFatura_Mi", "GelenKutusuKisiti__1__89", 31541, OpenProgram<TfrmKisit>},
        {1, 130, "EIrsaliye_Mi", "IrsaliyeBazliGelenKutusu__1__130", 5027, OpenList<TWaybills, TWaybills::Received>},
        {1, 128, "EIrsaliye_Mi", "IrsaliyeBazliGidenKutusu__1__128", 5028, OpenList<TWaybills, TWaybills::Sent>},
    });
