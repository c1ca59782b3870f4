// What the sales condition gives the line in the editor for its stock, its quantity and its price.
#include "module/conditions/conditions.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/discounts.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/parcels.h"

void TKosulTab::TakeTermsOfStock(TGnlKalem& line)
{
    const TEditedRow row{*form.KalemQ};
    const TUstBilgiler& ust = GnlFat->Ust;
    form.EditedPrice->TakeOfStock();
    TLineTerms terms = AllTerms();
    terms.Price = terms.Ranges = false;  // they follow the currency and the quantity
    terms.FreeGoods = terms.FreeGoods && !form.Line->TypedFreeGoods();
    TGnlKalem given = line;
    Goods(given) = row.Number(given.KoliStok ? form.Line->GoodsColumn() : "STHAR_GCMIK");
    if (!IsZeroDate(form.Kosuldetay.SabitVadeTar)
        && form.Kosuldetay.SabitVadeTar < ust.Tarih) {  // told, and taken all the same
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(2134, "The fixed due date of the condition lies"));
        given.Vadetar = form.Kosuldetay.SabitVadeTar;
        given.STra_ODEGUN = int16_t(ust.Tarih.daysTo(given.Vadetar));
    }
    ApplyConditionToLine(*form.Kosul, form.Kosuldetay, *GnlFat, terms, given);
    ShowTerms(given, terms);
    if (form.Iskonto1)
        form.Discounts->TakeFirst();
    if (form.ConditionsApply() && row.IsNew())
        form.Discounts->FollowTerm();
    const int unit = form.Kosuldetay.OlcuBr;  // one that was named goes first
    if (form.FarkliBirim && unit > 1 && unit <= 5 && !line.OBR[unit].isEmpty() && row.Integer("OLCUBR") <= 1
        && form.LineCodeChanged(line.STra_KOD) && !form.UnitNamed()) {
        form.FarkliBirim->SetItemIndex(unit - 1);
        form.FarkliBirimChange(nullptr);
        form.EditedPrice->TakeOfStock();  // it may have a price of its own
        if (form.BeginsWithOne())         // of that unit
            form.Line->SetGoods(form.Line->InFirstUnit(form.Line->Goods()));
    }
    // Other goods on a line: the quantity may stay, and nothing would follow it.
    const bool staysNew = row.IsNew() && form.Line->Goods() != 0;
    if (staysNew || (!row.IsNew() && form.LineCodeChanged(line.STra_KOD))) {
        form.QuantityOfTerms = 0;
        TakeTermsOfQuantity();
        form.Discounts->ShowFirst();
    }
}

// It had the terms of another quantity, or price: those that nobody typed are the ones of this now.
void TKosulTab::TakeTermsFor(double quantity)
{
    const double price = TEditedRow{*form.KalemQ}.Number("STHAR_BF");
    const TGnlKalem typed = form.Line->Record();
    if (!EarnsTerms(typed))
        return;
    TGnlKalem before = typed, line = typed;
    Goods(before) = form.QuantityOfTerms;
    before.STra_BF = form.PriceOfTerms;
    Goods(line) = quantity;
    FollowQuantity(line, before);
    if (!form.EditedPrice->MayFollowQuantity())
        line.TakePrice(typed);
    FreeGoods(line) = form.Sources->FreeGoodsUpTo(FreeGoods(line), FreeGoods(typed));
    if (quantity != form.QuantityOfTerms && form.EarnsFreeGoods() && !form.Line->TypedFreeGoods()
        && !IsRenewed(*form.Kosul, *GnlFat, line))
        FreeGoods(line) = form.Sources->FreeGoodsOfRest(quantity).value_or(FreeGoods(line));
    if (line.STra_BF != typed.STra_BF || line.STra_DOVFIAT != typed.STra_DOVFIAT) {
        TLinePrice price = form.PriceNow->StandingOn(line);
        if (price.currency)
            price.lira = 0;
        form.EditedPrice->Take(price);
    }
    TLineTerms changed{.Term = line.STra_ODEGUN != typed.STra_ODEGUN, .FreeGoods = FreeGoods(line) != FreeGoods(typed)};
    for (int slot = 1; slot <= 6; slot++)
        changed.Discounts[slot] = LineDiscount(line, slot) != LineDiscount(before, slot);
    ShowTerms(line, changed);
    form.PriceOfTerms = price;
    form.QuantityOfTerms = quantity;
}

void TKosulTab::TakeTermsOfQuantity() { TakeTermsFor(form.Line->Goods()); }

// What another quantity earns follows when that is left.
void TKosulTab::TakeTermsOfPrice()
{
    if (TEditedRow{*form.KalemQ}.Number("STHAR_BF") != form.PriceOfTerms && form.Kosul && form.ConditionsApply())
        TakeTermsFor(form.QuantityOfTerms);
}
