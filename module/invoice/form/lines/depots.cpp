// Which warehouse a line begins with.
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

int UsualWarehouse(const TGnlFatFrm& f, const TGnlKalem& line)
{
    const PARAM& prm = *f.GnlPrm;
    if (prm.stok_lokal_depo == 'E')
        return line.SabitDepKod;
    return prm.ServicesHaveAccounts() && IsHizmetKodu(line.STra_KOD) && IsTrade(f.AltFat) ? prm.hizmetdepo : 0;
}

void OfferWarehousesOf(TGnlFatFrm& f, const TGnlKalem& line)
{
    if (line.DEPO_KODU != UsualWarehouse(f, line))
        f.FDep1 = line.DEPO_KODU;
    f.FDep2 = line.Gir_Depo_Kodu;
}

void FollowBranch(TGnlFatFrm& f)
{
    const TEditedRow row{*f.KalemQ};
    if (!f.DepoKod || !f.KalemQ->Active() || !f.IsDifferentBranchOrder())
        return;
    const int branch = row.Integer("SUBE_KODU");
    if (f.GnlFat->FGnlKalemler.GetLocalDepo(
            *f.Query2, int16_t(row.Integer("DEPO_KODU")), int16_t(branch), true, false, false))
        return;
    if (const int usual = WarehouseAmong(WarehousesOfBranch(*f.Query2, branch), {f.FGnlKalem.SabitDepKod}))
        row.Set("DEPO_KODU", usual);
}
