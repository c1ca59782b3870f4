/*
 * Registers three transfer programs of module 37 in a static table. All of them open the same form
 * class, and the template argument alone tells it which kind of transfer it is for.
 */
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/ui/framework/programs.h"

template <TBnkLogTraOpType kind> static TForm* OpenTransfers(TComponent& owner)
{
    TForm* form = TFrmBnkHavale::FrmBnkHavaleCreate(&owner, kind);
    form->Show();
    return form;
}

static const TPrograms transferPrograms(100,
    {
        {37, 13, "Finans_Mi", "MusteriSaticiHavaleEft__37__13", 34007, OpenTransfers<dtCariHvl>},
        {37, 14, "Finans_Mi", "HesaplarArasiHavaleEft__37__14", 34008, OpenTransfers<dtBankaHvl>},
        {37, 15, "Finans_Mi", "HesaplarArasiVirman__37__15", 34009, OpenTransfers<dtVirman>},
    });
