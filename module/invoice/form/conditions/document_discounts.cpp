// General discounts that a condition gives the document.
#include "module/conditions/general_discounts.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"

bool TKosulTab::GivesDiscounts()
{
    if (!IsMadeOfDeliveries(*GnlFat))
        return true;
    if (!form.ConditionsApply())
        return true;
    if (DiscountsStay.IsOn())
        return false;
    const TIskontolar rates = form.Kosul->DiscountsOf(*GnlFat);
    for (int n = 1; n <= 3; n++)
        if (form.Toplamlar->GeneralDiscountField(n) && rates[n] != 0)
            return true;
    return false;
}

bool TKosulTab::CameWithTotals() const
{
    return GnlFat->Onaylandimi() || (WasOpened(*GnlFat) && GnlFat->EskiUst.BrutTutar != 0);
}

// A new document gets what its condition gives. One that came with its totals keeps a discount that somebody typed; the
// others follow when its goods have changed.
void TKosulTab::GiveDiscounts()
{
    if (!form.ConditionsApply())
        return;
    if (!CameWithTotals()) {
        if (GivesDiscounts())
            TakeDiscounts();
        return;
    }
    if (std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(), [](const TGnlKalemPtr& line) {  // their invoice has said it
            return !line->KalemDetay.IadeFaturaNo.isEmpty() || line->KalemDetay.GelenMiktar > 0;
        }))
        return;
    Numbered<bool, 3> follows;
    for (int n = 1; n <= 3; n++)
        follows[n] = form.Toplamlar->GeneralDiscountField(n) && !HasTypedDiscount(GnlFat->Ust, n);
    const TDiscountBases now = DiscountBasesOf(*GnlFat, form.DiscountsFor);
    FollowGoods(*form.Kosul, *GnlFat, form.DiscountsFor, now, follows);
    form.DiscountsFor = now;
}

void TKosulTab::TakeDiscounts()
{
    TUstBilgiler& ust = GnlFat->Ust;
    const bool offer = ust.FtIrSip == afAlTeklif || ust.FtIrSip == afSatTeklif,
               request = ust.FtIrSip == afAlTalep || ust.FtIrSip == afSatTalep;
    const bool keepsFirst = (offer && OfferDiscountStays.IsOn()) || (request && RequestDiscountStays.IsOn());
    form.DiscountsFor = DiscountBasesOf(*GnlFat);
    const TIskontolar rates = form.Kosul->DiscountsFor(form.DiscountsFor.at({}));
    for (int n = 1; n <= 3; n++)
        if (form.Toplamlar->GeneralDiscountField(n) && !(n == 1 && rates[n] == 0 && keepsFirst)
            && !HasTypedDiscount(ust, n))
            ust.Gen_Isk[n] = {.Oran = rates[n], .Tip = form.Kosul->FKosulGenel.GenelIskTipleri[n]};
}
