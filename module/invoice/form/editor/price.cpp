/*
 * Keeps the lira price of the edited line in step with its amount, its currency and its price
 * list. FiyatExit is the centre: it settles the currency, shows the amount and then lets the terms
 * work on the price, and the quantity fields call it too, with themselves as sender. TutarExit
 * goes the other way, from a typed amount to the price or the quantity. A choice of kind runs
 * through TakeOfKind and OfferOfKind, which ask the lists and then the stock card. They share the
 * row, where STHAR_BF is the lira price, STHAR_DOVFIAT the foreign one and zero means none, and
 * form.KindOfPrice, the kind in force.
 */
#include "module/invoice/form/editor/price.h"
#include "module/conditions/conditions.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/scope.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/editor/discounts.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/quantity.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/row_columns.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/price_lists.h"

// The price and the special tax price share their handlers, which tell them apart by the sender.
TPriceFields::TPriceFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.FiyatTipi->OnExit = Method(this, &TPriceFields::FiyatTipiExit);
    form.Fiyat->OnEnter = Method(this, &TPriceFields::FiyatEnter);
    form.Fiyat->OnExit = Method(this, &TPriceFields::FiyatExit);
    form.OTVFiyat->OnEnter = Method(this, &TPriceFields::FiyatEnter);
    form.OTVFiyat->OnExit = Method(this, &TPriceFields::FiyatExit);
    form.IadeMlyt->OnExit = Method(this, &TPriceFields::IadeMlytExit);
    form.Tutar->OnExit = Method(this, &TPriceFields::TutarExit);
}

static const TSpecialParam liraDropsCurrency{
    "FATURA", "DOVIZTIPIKONTROL", 43638, "A line with a price in lira alone loses its currency."};

// The sender decides how much is done. The price field goes through all steps for the price;
// Miktar2 settles the currency as well; the quantity field gets the question for a missing price
// and a fresh amount.
void TPriceFields::FiyatExit(TComponent* Sender)
{
    if (!form.KalemQ->Active() || (Sender == form.Fiyat && form.RefuseScan(form.Fiyat)))
        return;
    if (Sender == form.Fiyat)
        form.Units->Leave(form.Fiyat);
    // If the amount is still to be entered and names the price, an empty price is not asked for:
    // TutarExit will work it out.
    const bool amountFollows = GnlPrm->TUTARDAN_BIRIM_FIATA == 'E' && form.Tutar->CanFocus();  // and names the price
    const bool stillAhead = form.Grid && Sender != form.Fiyat
        && form.ActiveControl() == form.Grid->ncKalemGrid;  // it walks the row to its end
    // A copy of the line without its prices, for the question whether it came for nothing. As a
    // function it is made only when the tests before it have passed.
    const auto asItCame = [&] {
        TGnlKalem line = form.FGnlKalem;
        line.STra_BF = line.STra_DOVFIAT = 0;
        line.Soyleyen = row.Text("SOYLEYEN");
        return line;
    };
    // AskForMissing stands last, so the user is asked only when all the rest holds. If it returns
    // true, the exit ends here and the typed mark, the currency and the amount stay untouched.
    if (GnlFat->IsFatura() && !amountFollows && row.Number("STHAR_BF") == 0 && row.Number("STHAR_DOVFIAT") == 0
        && form.Fiyat && !stillAhead && form.ControlOrderCheck(form.Fiyat)
        && !line_editor::CameForNothing(form, asItCame(), row.IsTyped("STHAR_BF"))
        && form.AskForMissing(form.Fiyat, 9151))
        return;
    // The mark is taken only by the price field's own exit. When another field calls, it stays for
    // later.
    const bool left = Sender == form.Fiyat, typed = left && row.TakeTyped("STHAR_BF");
    if (form.OTVFiyat && Sender == form.OTVFiyat && row.TakeTyped("OTVFIYAT"))
        form.Line->SetSpecialTaxPrice(row.Number("OTVFIYAT"), 0);  // it no longer follows the foreign one
    if (form.OTVFiyat && Sender == form.OTVFiyat && OtvByOwnValue.IsOn() && row.Number("OTVFIYAT") == 0)
        row.Set("OTVFIYAT", 1);
    if (typed && GnlFat->IsDepoBelgesi())
        row.Set("STHAR_IAF", 0);  // typed, though the goods may have cost as much
    if (left)
        form.FYeniKalemdeFiyatiBozma = false;
    // Miktar2 is let in because LeaveSecond restates the lira price by the new unit factor before
    // it calls here.
    if (left || (form.Miktar2 && Sender == form.Miktar2)) {
        // The currency goes before SettleAfterLira looks at the line. A line with 50 lira, no
        // foreign price and currency 2 goes on with currency 0.
        if (liraDropsCurrency.IsOn() && row.Number("STHAR_DOVFIAT") == 0 && row.Number("STHAR_BF") != 0) {
            row.Set("STHAR_DOVTIP", 0);
            form.Rate->Clear();
        }
        form.Currency->SettleAfterLira(typed);
    }
    // Follows the currency, since the foreign amount is worked out from STHAR_DOVFIAT.
    ShowAmount();
    if (left)
        form.Kosullar->TakeTermsOfPrice();
    if (left && form.ConditionsApply())
        form.Kosullar->ApplyTurnover();
    // Not bound to the price field: a changed quantity comes through here too.
    if (IsEczaciBelgesi(GnlFat->Ust))
        form.Discounts->FollowLegalPrice();
}

void TPriceFields::FiyatEnter(TComponent* Sender)
{
    // The special tax price shares this handler and has nothing to do here; nor has a form without
    // a list of units.
    if (Sender != form.Fiyat || !form.FarkliBirim || !form.KalemQ->Active())
        return;
    form.Units->Enter(form.Fiyat);
    if (form.Units->PriceFollowsSize())
        form.Fiyat->SelectAll();
}

// Writes to the two amount fields and leaves the row alone, so it may be called at any time to
// refresh them.
void TPriceFields::ShowAmount()
{
    if (!form.Tutar)
        return;
    double amount = 0;
    if (form.Miktar && form.Fiyat && !form.Miktar->Text().isEmpty() && !form.Fiyat->Text().isEmpty()) {
        const double price = row.Number("STHAR_BF");
        // Free goods and goods held apart count as well: 10 pieces and 2 free ones at 5 make 60.
        amount = (row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK") + row.Number("EXPORTMIK")) * price;
        // Without a quantity the amount is that of one piece, so a price of 5 shows 5. If
        // ParamFlagSet holds, the second quantity counts instead: 3 of them show 15.
        if (amount == 0)
            amount = price * (form.ParamFlagSet() ? row.Number("STHAR_GCMIK2") : 1);
    }
    form.Tutar->SetFloat(amount);
    if (form.dovtutar) {
        const double price = row.Number("STHAR_BF");
        // Dividing by the lira price gives back the quantity: 60 at 5 is 12, and at 2 in foreign
        // money that makes 24. The test keeps a zero price out of the division.
        form.dovtutar->SetFloat(price != 0 ? amount / price * row.Number("STHAR_DOVFIAT") : 0);
    }
}

void TPriceFields::TutarExit(TComponent*)
{
    if (!form.KalemQ->Active())
        return;
    // The typed amount must be read first, because ShowAmount overwrites the field.
    const double amount = ParseAmount(form.Tutar->Text()), price = row.Number("STHAR_BF");
    // The field now shows what the row makes. Comparing the two texts as numbers gives both the
    // same rounding, so passing through the field changes no price.
    ShowAmount();
    if (amount == ParseAmount(form.Tutar->Text()))  // nothing was typed
        return;
    form.Tutar->SetFloat(amount);
    // Here the price stands and the quantity follows: 100 at a price of 4 sets 25. Without a price
    // the quantity becomes 0.
    if (GnlPrm->BENZIN == 'E' && amount > 0 && !form.ParamFlagSet()) {
        form.Line->SetGoods(price != 0 ? amount / price : 0);
        return;
    }
    // The quantity stands in one of two columns, so their sum finds it; lines that count parcels
    // have it in the second quantity.
    const double quantity =
        form.Line->CountsParcels() ? row.Number("STHAR_GCMIK2") : row.Number("STHAR_GCMIK") + row.Number("EXPORTMIK");
    // A zero quantity would be divided by below; the typed amount then stays in the field only.
    if (GnlPrm->TUTARDAN_BIRIM_FIATA != 'E' || quantity == 0)
        return;
    // An amount of 120 for 10 pieces and 2 free ones gives a price of 10 if the free goods count,
    // otherwise 12.
    row.Type("STHAR_BF", amount / (CountsFreeGoods(*GnlFat) ? quantity + row.Number("STHAR_MALFISK") : quantity));
    // True as after a price typed by hand in FiyatExit, since the user has named this one through
    // the amount.
    form.Currency->SettleAfterLira(true);
}

void TPriceFields::IadeMlytExit(TComponent*)
{
    if (form.RefuseScan(form.IadeMlyt))
        return;
    // ControlOrderCheck goes before the look at the cost, so a zero is not refused where that
    // check does not hold.
    if (!CostMayBeZero.IsOn() && form.ControlOrderCheck(form.IadeMlyt) && row.Number("STHAR_IAF") == 0) {
        FocusAndSelect(form.IadeMlyt, true);
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(1803, "The cost of returned goods cannot be"));
    }
}

// The kind that the line is priced by: new goods as the document is.
void TPriceFields::OfferKind()
{
    // Lists count from 1, the items from 0: list 3 is item 2. KindOfPrice is set along with the
    // field, since FiyatTipiExit compares the two to see whether something else was chosen.
    if (form.FiyatTipi)
        form.FiyatTipi->SetItemIndex(
            form.KindOfPrice = ListOf(form.FGnlKalem, form.Kosul->ListOfLines(GnlFat->Ust)) - 1);
}

// Whoever passes it without another choice keeps his price.
void TPriceFields::FiyatTipiExit(TComponent*)
{
    // A line without any price takes one even if the kind is the same.
    if (form.FiyatTipi->ItemIndex() != form.KindOfPrice
        || (row.Number("STHAR_BF") == 0 && row.Number("STHAR_DOVFIAT") == 0))
        TakeOfKind();
}

// The line goes by that list from now on, unless it keeps its price.
void TPriceFields::TakeOfKind()
{
    // Set before the offer and put back by OfferKind if no price was taken, so that the field and
    // KindOfPrice go on showing the kind the line is really priced by. With nothing chosen the
    // index is -1 and no offer is made.
    form.KindOfPrice = form.FiyatTipi->ItemIndex();
    if (form.KindOfPrice >= 0 && OfferOfKind(form.KindOfPrice))
        form.EditedPrice->GoByList(form.KindOfPrice + 1);
    else
        OfferKind();
}

// Prices of the list 1 to 4 of the stock card, then its foreign purchase and sales price. False: it keeps its own.
bool TPriceFields::OfferOfKind(int kind)
{
    const bool listed = NeededSession().Company().FiatSistemi == 'E', renew = PriceFollowsChoice.IsOn(),
               foreignField = form.DovFiyat && form.DovFiyat->Enabled();
    const bool dispatched = AltFat < afDepo || GnlFat->IsSiparis() || AltFat == afSatTeklif,
               ofCard = GnlPrm->satisfiat_dovfiat == 'E' && dispatched && form.FGnlKalem.DOVTIP != 0;
    // This value counts when the lists are not asked; otherwise their answer replaces it.
    bool taken = false, missing = row.Number("STHAR_BF") == 0 && row.Number("STHAR_DOVFIAT") == 0;
    // The lists are asked for a new line, for one that lacks a price, or for any if the price
    // follows the choice. Hidden prices and a locked condition rule them out.
    if (listed && !HidesPrices(GnlFat->Ust) && !form.ConditionLockedForLine(row.Text("KOSULKODU"))
        && (row.IsNew() || row.Number("STHAR_BF") == 0 || renew
            || (foreignField && row.Number("STHAR_DOVFIAT") == 0))) {
        const TListPrice price = PriceInLists(form.FGnlKalem, form.PriceNow->Question(form.FGnlKalem, kind + 1, {}));
        taken = bool(price);
        missing = !taken;
        // If no list has a price, neither branch runs, and missing sends the search on to the
        // card.
        if (price.currency)
            form.EditedPrice->Offer(price, form.Currency->LinesMayHaveOne());
        else if (price)
            form.EditedPrice->TakeLira(price.price);
        form.Currency->EnsureRateAndLira();
    }
    // With price lists the card is the second choice, for a line still without a price. Without
    // them FiyatlarListeden decides. Kinds above 6 are not asked of the card.
    if (!(listed ? missing : GnlPrm->FiyatlarListeden == 'H') || kind > 6)
        return taken;
    const double price = form.PriceNow->OnCard(form.FGnlKalem, kind + 1).price;
    const bool isForeign = kind == 4 || kind == 5;
    if (price == 0)  // the card has none of that kind: what was offered stays
        return false;
    // The price goes straight into the foreign field only if that field is open, the line has a
    // currency and the card's price is a foreign one.
    const bool inCurrency = foreignField && row.Integer("STHAR_DOVTIP") != 0 && (isForeign || ofCard);
    // An existing price is protected. With renew off, a stored line at 50 lira keeps it and the
    // answer is false, so TakeOfKind restores the former kind. A new line from an order, known by
    // STHAR_SIPNUM, likewise refuses the card's lira price but takes a foreign one.
    taken = inCurrency ? row.IsNew() || row.Number("STHAR_DOVFIAT") == 0 || (renew && !isForeign)
                       : renew
            || (row.IsNew() ? isForeign || row.Text("STHAR_SIPNUM").trimmed().isEmpty() : row.Number("STHAR_BF") == 0);
    // The old lira price is removed so that it does not stand beside the new foreign one when
    // EnsureRateAndLira runs.
    if (taken && inCurrency) {
        row.Set("STHAR_DOVFIAT", price);
        row.Set("STHAR_BF", 0);
    } else if (taken)
        isForeign || ofCard ? form.EditedPrice->Offer({price, form.FGnlKalem.DOVTIP}, false)
                            : form.EditedPrice->TakeLira(price);
    form.Currency->EnsureRateAndLira();
    return taken;
}

void TPriceFields::FillUnitList()
{
    if (!form.FiyatBirimi)
        return;
    form.FiyatBirimi->Items.Clear();
    // Units without a name get an entry too, so item 0 stays unit 1 and the index below fits: unit
    // 2 selects item 1.
    for (int i = 1; i <= 5; i++)
        form.FiyatBirimi->Items.Add(QString::number(i) + "- " + form.FGnlKalem.OBR[i]);
    form.FiyatBirimi->SetItemIndex(form.FGnlKalem.Stra_FiyatBirimi - 1);
}

// How far the net price may lie above or below what was paid for the stock last, in percent.
void TPriceFields::CheckAgainstLastPurchase(TXQuery* query, const QString& stock, const QString& variant)
{
    QString sql = "Select SON_GIR_NET_FIAT From TBLSONGIRIS Where STOK_KODU = " + QuotedSQLStr(stock) + " And "
        + WhereXValue();
    // A line without a variant is compared with purchases that have none, not with those of some
    // variant.
    if (NeededSession().Company().EsnekYap)
        sql += variant.isEmpty() ? QString(" And YAPKOD Is Null") : " And YAPKOD = " + QuotedSQLStr(variant);
    double last = query->RecSQL(TXQuery::SQLWithNoLock(sql)) ? query->Fields(0).AsFloat() : 0;
    // Stands in for a purchase price that is not there or is zero, because the net price is
    // divided by it.
    if (last == 0)
        last = 1;
    const double price = row.Number("STHAR_BF"), discount = row.Number("STHAR_SATISK");
    // Prices that include VAT are brought down to net: a rate of 18 divides by 1.18.
    const double withVat = GnlFat->Ust.KDV_Dahilmi ? 1 + row.Number("STHAR_KDV") / 100 : 1;
    // The discount is an amount or a percentage, as Isk_Flag says. A price of 118 less 10 percent
    // is 106.2, and without 18 percent VAT 90.
    const double net = (price - (form.FGnlKalem.Isk_Flag == itTutar ? discount : price * discount / 100)) / withVat;
    // Positive below the last purchase, negative above it: against 100, a net price of 90 gives 10
    // and one of 125 gives -25.
    const double below = (1 - net / last) * 100;
    // The two limits treat zero differently. An upper limit of 0 switches that test off, while a
    // lower limit of 0 reports any price below the last purchase. With an upper limit of 20, the
    // -25 from above is reported.
    if ((GnlPrm->FIAT_ORANI_YUKSEK > 0 && below < -GnlPrm->FIAT_ORANI_YUKSEK)
        || (below > 0 && below > GnlPrm->FIAT_ORANI_DUSUK))
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(2070, "The price lies beyond the limits around"));
}
