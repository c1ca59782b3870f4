/*
 * Registers two menu programs that open the same TMusGiris form, told apart by the mdl in the
 * template argument, and show it without blocking.
 */
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/ui/framework/programs.h"

template <int mdl> static TForm* OpenSlips(TComponent& owner)
{
    TForm* form = TMusGiris::GirisCreate(&owner, mdl);
    form->Show();
    return form;
}

static const TPrograms chequePrograms(110,
    {
        {9, 3, "Finans_Mi", "MusteriCekGirisi__9__3", 35149, OpenSlips<mdMusteriCek>},
        {7, 3, "Finans_Mi", "MusteriSenetGirisi__7__3", 35150, OpenSlips<mdMusteriSenet>},
    });
