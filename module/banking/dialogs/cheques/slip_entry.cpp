#include "module/banking/dialogs/cheques/slip_entry.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/core/rights/right_request.h"
#include "module/ui/framework/modal.h"

QString TahsilCekSenetGiris(int mdl, const QString& CariKod, const QString& ProjeKodu, const QString& PlasiyerKodu)
{
    // The form shows other slips too: the right to collect does not open it.
    if (const Verdict verdict = CheckDateLockForDate({mdl, 3}, poRecord); !verdict) {
        TellRefusal({mdl, 3}, verdict);
        return {};
    }
    const std::unique_ptr<TMusGiris, TFreeDialog> form(
        TMusGiris::TahsilGirisCreate(nullptr, mdl, {CariKod, ProjeKodu, PlasiyerKodu}));
    form->ShowModal();
    return form->TahSCNo;
}
