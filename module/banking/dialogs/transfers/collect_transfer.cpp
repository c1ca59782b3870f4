#include "module/banking/dialogs/transfers/collect_transfer.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/core/rights/right_request.h"
#include "module/ui/framework/modal.h"

QString HavaleTahsilatGir(const QString& CariKod, const QString& ProjeKodu, const QString& PlasiyerKodu)
{
    // The form shows the accounts' balances and records: the right to collect does not open it.
    const TProgramNo program = TransferProgram(dtCariHvl);
    if (const Verdict verdict = CheckDateLockForDate(program, poRecord); !verdict) {
        TellRefusal(program, verdict);
        return {};
    }
    const std::unique_ptr<TFrmBnkHavale, TFreeDialog> form(
        TFrmBnkHavale::FrmTahsilBnkHavaleCreate(nullptr, {CariKod, ProjeKodu, PlasiyerKodu}));
    form->ShowModal();
    return form->TahRefNo;
}
