// What the line of a source says, in the terms of this document.
#include "module/conditions/line_terms.h"
#include "module/conditions/terms_now.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/lines/who_said.h"

// Its row over the card of the stock. None: the line is gone.
std::optional<TGnlKalem> TLineSources::ReadSource(TSource source, const TOpenLine& openLine)
{
    TGnlKalemler& lines = GnlFat->FGnlKalemler;
    TXQuery& q = *form.Query2;
    const int key = openLine.line.IncKeyNo;
    TGnlKalem line = form.FGnlKalem;
    const bool isThere = source == Request || source == Offer
        ? lines.TalepKalemBilgi(q, key, line)
        : lines.KalemBilgi(q, source == Order, key, line);
    return isThere ? std::optional(std::move(line)) : std::nullopt;
}

// An order was agreed at the rate of its day; a setting delivers it at that of today.
bool TLineSources::IsAtTodaysRate(TSource source) const
{
    return source == Order && GnlPrm->SipKurGuncelle == 'E' && AltFat < afDepo;
}

// The later step has the last word: what was agreed, then a condition that asks for today's terms, then documents that
// move goods at cost, and in the end what somebody has said here, which the editor still shows.
TLineSources::TAgreed TLineSources::TermsHere(
    TSource source, const TOpenLine& openLine, TGnlKalem&& there, const TLinks& former)
{
    TAgreed agreed{std::move(there)};
    TGnlKalem& line = agreed.line;
    ConvertPrice(source, openLine, line);
    agreed.isRenewed = RenewByCondition(source, line);
    if (LeavesPricesOfOrders(*GnlFat)) {
        line.STra_GCMIK = openLine.goods;
        ValueAtCost(*GnlFat, line);
    }
    agreed.isSent = CameWithEInvoice(*GnlFat, form.FEskiKalem);
    agreed.keepsPrice = KeepSaid(line, agreed.isSent, former);
    KeepDiscountRates(
        line, {{{{.Oran = openLine.line.GenIsk1}, {.Oran = openLine.line.GenIsk2}, {.Oran = openLine.line.GenIsk3}}}});
    return agreed;
}

// The agreed price as this document names prices: with VAT or without, and of an order maybe at the rate of today.
void TLineSources::ConvertPrice(TSource source, const TOpenLine& openLine, TGnlKalem& line)
{
    const bool vatMayBeZero = source != Order || GnlFat->Ust.Tipi == ftIhracat || GnlPrm->GECICI_KDV_SIFIRLAMA == 'E'
        || GnlPrm->KDVDEGIS == 'E';
    if (line.STra_KDV == 0 && !vatMayBeZero)
        line.STra_KDV = TEditedRow{*form.KalemQ}.Number("STHAR_KDV");
    const double rate = IsAtTodaysRate(source) && line.STra_DOVTIP > 0 ? form.Rate->Of(line.STra_DOVTIP) : 0;
    TakeVatTerms(*GnlFat, line, openLine.line.KdvDahil, rate);
    if (line.KoliStok && source != Request)
        TakePriceOfParcel(line, KindOf(source), openLine.line.IncKeyNo);
}

// Some conditions sell at the terms of the day of delivery, or of the invoice, whatever was agreed. They count on all
// that was ordered: the line still holds its source, which may have an order itself.
bool TLineSources::RenewByCondition(TSource source, TGnlKalem& line)
{
    const auto renews = source == Order ? &TKosulMas::SipFiyatGuncellensin : &TKosulMas::IrsFiyatGuncellensin;
    if (!(source == Order || source == Waybill) || !form.ConditionsApply() || !form.Kosul
        || !(form.Kosul->FKosulMas.*renews))
        return false;
    const TWholeOrders ordered(*GnlFat, {&line});
    const auto whole = ordered.Held(line);
    form.Kosuldetay = TTermsNow(*GnlFat, line, *form.Kosul).Renew(line, TTermsNow::Renewed::TermsOfTyped);
    ApplyConditionToLine(*form.Kosul, form.Kosuldetay, *GnlFat, {.Term = true}, line);
    return true;
}

// Who names the source after the price has said that, and so has a supplier whose e-invoice the line came with. Another
// source than before says it anew. True: the price stays.
bool TLineSources::KeepSaid(TGnlKalem& line, bool isSent, const TLinks& former) const
{
    if (std::ranges::any_of(former, [](const TLink& link) { return link.lineNo > 0; }))
        return false;
    const TGnlKalem said = form.Line->Record();
    for (int slot = 1; slot <= 6; slot++)
        if (isSent || WhoSaid(said, slot) == SaidBy::User) {
            TakeDiscount(line, said, slot);
            NoteWhoSaid(line, slot, SaidBy::User);
            if (slot == 1)
                NoteWhere(line, slot, AltFatKod[AltFat]);
        }
    if (isSent)
        line.STra_KDV = said.STra_KDV;
    if (!isSent && WhoSaidPrice(said) != SaidBy::User)
        return false;
    line.TakePrice(said);
    NoteWhoSaid(line, LineTerm::Price, SaidBy::User);
    NoteWhere(line, LineTerm::Price, AltFatKod[AltFat]);  // it has no source until now
    return true;
}

// ---- Without its source

std::optional<TGnlKalem> TLineSources::AgreedWith(TSource source) const
{
    if (line_editor::StaysAsSent(form) || line_editor::ReturnsInvoice(form))
        return {};                         // others have said what it costs
    TGnlKalem line = form.Line->Record();  // its number is gone already
    const TLink& link = taken[source];
    if (source == Order)
        std::tie(line.STra_SIPNUM, line.STra_SIPKONT) = std::tie(link.number, link.lineNo);
    else if (source == Waybill)
        std::tie(line.Irsaliyeno, line.Stra_IrsKont) = std::tie(link.number, link.lineNo);
    std::optional<TGnlKalem> agreed = AgreedWholes(*GnlFat, {&line}).front();
    if (!agreed)
        return {};
    TSipKalanSorgu query = QueryOf(source, link.number);
    query.SipKontNo = link.lineNo;
    for (const TSipKalanKalem& there : GnlFat->Sources.SipTesKalMikGetir(query))
        agreed->STra_KDV = there.Kdv;  // the whole is taxed as its part here
    return agreed;
}

// Of a former visit it is known by being other than agreed.
bool TLineSources::IsTypedHere(const TGnlKalem& line, int term, const TGnlKalem& agreed) const
{
    const TEditedRow row{*form.KalemQ};
    const bool byUser = WhoSaid(line, term) == SaidBy::User;
    if (term == LineTerm::FreeGoods)
        return (form.FreeGoodsTyped && form.FreeGoodsTyped->goods == FreeGoods(line))
            || (byUser && FreeGoods(line) > FreeGoods(agreed));
    if (IsSaidHere(*GnlFat, line, term))
        return true;
    if (term != LineTerm::Price)
        return row.IsTyped(DiscountColumn(term)) || (byUser && !HasDiscount(line, agreed, term));
    return row.IsTyped("STHAR_BF") || row.IsTyped("STHAR_DOVFIAT")
        || (byUser && !form.PriceNow->StandingOn(line).IsSame(form.PriceNow->StandingOn(agreed)));
}

// What lists and conditions ask and give. What somebody has typed here stays.
void TLineSources::TakeOwnTerms(const TGnlKalem& agreed)
{
    TGnlKalem line = form.Line->Record(), asked = line;
    Goods(asked) = form.Line->Goods();
    FreeGoods(asked) = 0;
    const std::optional<TOffer> offer = TTermsNow(*GnlFat, asked, *form.Kosul).IfAny(asked);
    if (!offer)  // his condition doesn't have these goods
        return;
    std::array<bool, LineTerm::FreeGoods + 1> stays;
    for (int term = LineTerm::Price; term <= LineTerm::FreeGoods; term++) {
        stays[size_t(term)] = IsTypedHere(line, term, agreed);
        NoteWhoSaid(line, term, stays[size_t(term)] ? SaidBy::User : SaidBy::Unknown);
    }
    TLineTerms own{.FreeGoods = !stays[LineTerm::FreeGoods]};
    if (own.FreeGoods)
        FreeGoods(line) = FreeGoods(offer->terms);
    for (int slot = 1; slot <= 6; slot++)
        if ((own.Discounts[slot] = !stays[size_t(slot)]))
            TakeDiscount(line, offer->terms, slot);
    form.Kosullar->ShowTerms(line, own);
    if (!stays[LineTerm::Price]) {
        form.PriceNow->Give(line);
        form.EditedPrice->Take(form.PriceNow->StandingOn(line));
    }
    const TEditedRow row{*form.KalemQ};
    if (line.STra_KDV == agreed.STra_KDV && !row.IsTyped("STHAR_KDV"))
        row.Set("STHAR_KDV", TVatRates(*GnlFat, line.STra_KOD).Of(line));
    if (GnlPrm->vade_gun == 'E' && line.STra_ODEGUN == agreed.STra_ODEGUN && !row.IsTyped("STHAR_ODEGUN")) {
        row.Set("STHAR_ODEGUN", offer->terms.STra_ODEGUN);
        row.Set("VADE_TARIHI", offer->terms.Vadetar);
    }
    row.Set("SOYLEYEN", QString(line.Soyleyen));
    form.QuantityOfTerms = form.Line->Goods();
    form.PriceOfTerms = row.Number("STHAR_BF");
}
