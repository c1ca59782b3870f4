/*
 * Registers the receipt programs 6/15 and 6/17 in a static table. Each entry carries a function
 * that builds its own form class, already filled with the default cash register and today's date,
 * and shows it.
 */
#include "module/banking/dialogs/payments/collection_form.h"
#include "module/banking/dialogs/payments/payment_form.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/ui/framework/programs.h"

template <class F> static TForm* OpenReceipts(TComponent& owner)
{
    F* form = TForm::New<F>(
        &owner, TTahsilatFormInput{.KsKodu = GetDefaultCashRegisterCode(), .KsTarihi = Today()}, true);
    form->Show();
    return form;
}

static const TPrograms receiptPrograms(200,
    {
        {6, 15, "Finans_Mi", "HizliTahsilat__6__15", 34257, OpenReceipts<TfrmHizliTahsilat>},
        {6, 17, "Finans_Mi", "HizliOdeme__6__17", 34258, OpenReceipts<TfrmHizliOdeme>},
    });
