// What else a line may name: a work order, a supplier to order from; and what was agreed where it comes from. Returned
// goods: returned_lines.cpp.
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/transport_terms.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/who_said.h"
#include "module/stock/reservations.h"
#include "module/ui/controls/table_picker.h"
#include "platform/base/errors.h"

void TLineSources::ConnectReferences()
{
    const auto picker = [&](const char* name) { return static_cast<TRehberBtn*>(form.FindComponent(name)); };
    form.IsemriNo->OnExit = Method(this, &TLineSources::IsemriExit);
    form.IadeFatNo->OnExit = Method(this, &TLineSources::IadeFatNoExit);
    form.IadeFatTarih->OnExit = Method(this, &TLineSources::IadeFatTarihExit);
    form.SipTesTar->OnExit = Method(this, &TLineSources::SipTesTarExit);
    form.SatsipOlus->OnClick = Method(this, &TLineSources::SatsipOlusClick);
    form.IsemriNo->InRehber->OnClick = Method(this, &TLineSources::IsemriEditInRehberClick);
    picker("IadeFatNoRehBtn")->OnClick = Method(this, &TLineSources::IadeFatNoRehBtnClick);
}

// ---- The work order. Its number stands in the column of the waybill.

void TLineSources::IsemriExit(TComponent*)
{
    // The mark is cleared even when the line isn't being edited, so one change of the number is
    // acted on at most once.
    if (!std::exchange(form.IsemriNo->Modified, false) || form.KalemQ->State() < dsEdit)
        return;
    const TEditedRow row{*form.KalemQ}, order{*form.Query};
    const QString number = TextOf(form.IsemriNo);
    // The query runs for new lines alone. For a stored line takes is false, and order must not be
    // read, as form.Query then holds something else.
    const bool takes = row.IsNew()
        && form.Query->RecSQL(Sql("Select STOK_KODU,MIKTAR,PROJE_KODU From ISEMRI Where ISEMRINO = %1", number));
    if (takes) {
        row.Set("PROJE_KODU", order.Text("PROJE_KODU"));
        if (DocumentsCountSets()) {  // what is still to be made, less that for which materials are there
            const QString stock = row.Text("STOK_KODU"), variant = row.Text("YAPKOD");
            // With 100 still to be made and materials there for 30, the line gets 70. If more is
            // covered than is left, it gets 0. The return also skips the rule for the quantity
            // field below.
            const double covered = CalcIsEmriSetMiktar({.IsEmriNo = number, .StokKodu = stock, .YapKod = variant});
            return row.Set("STHAR_GCMIK", std::max(GetIsEmriKalanMiktar(stock, variant, number) - covered, 0.0));
        }
        row.Set("STHAR_GCMIK", order.Number("MIKTAR"));
    }
    // The quantity can be typed when nothing was taken from the work order, or when the order is
    // for another stock than the line.
    if (GnlPrm->dat_isemribaktakip == 'E')  // the product moves in the quantity of its work order
        ApplyControlRight(form.Miktar, !takes || order.Text("STOK_KODU") != row.Text("STOK_KODU"), &form.NFDList);
}

void TLineSources::IsemriEditInRehberClick(TComponent*)
{
    TPickerRequest request{.table = "ISEMRI",
        .columns = {{"ISEMRINO", "#22303"}, {"TARIH", "#503"}, {"STOK_KODU", "#500"}},
        .caption = Msg(22303, "Work order")};
    if (GnlPrm->USTISEMRIKULLANIMI)
        request.columns.insert(request.columns.end(), {{"UST_ISEMRINO", "#22304"}, {"ISEMRI_SIRA", "#996"}});
    // A work order without a value in KAPALI counts as open and is offered.
    request.restriction.And("Coalesce(KAPALI,'H') <> 'E'");
    if (const auto chosen = ShowTablePicker(request)) {
        Put(form.IsemriNo, chosen->Key());
        // Set by hand, because IsemriExit does nothing for a number that isn't marked as changed.
        // Leaving the field then treats the chosen number like a typed one.
        form.IsemriNo->Modified = true;
        FocusAndSelect(form.IsemriNo, false);
    }
}

// ---- What was agreed for it elsewhere

void TLineSources::TakeSource(TGnlKalem& line, const TGnlKalem& from) const
{
    // The order and the place in the returned document are taken in any case; the waybill follows
    // just where NamesItsSource accepts it for this kind of document.
    line.STra_SIPNUM = from.STra_SIPNUM;
    line.STra_SIPKONT = from.STra_SIPKONT;
    line.KalemDetay.IadeSiraNo = from.KalemDetay.IadeSiraNo;
    if (!NamesItsSource(AltFat, from.Irsaliyeno))
        return;
    line.Irsaliyeno = from.Irsaliyeno;
    line.Stra_IrsKont = from.Stra_IrsKont;
}

// Of several variants that are delivered or come back together each costs what was agreed for it, or what it was billed
// at, unless another price was typed for all. So do discounts, VAT and term.
void TLineSources::TakeAsAgreed(std::vector<TGnlKalem>& variants, const TGnlKalem& typed)
{
    if (!form.Line->HasSource())
        return Orders->SplitSizes(variants);
    if (!line_editor::IsTrade(AltFat))
        return;
    // Works through the form: the line is shown there, the form fills in the terms of its source,
    // and the result is read back. Each call therefore replaces the line in the editor, and the
    // last variant stays there.
    const auto inItsSize = [&](const TGnlKalem& line) {
        ::ShowLine(form, form.FGnlKalem = line);
        if (line_editor::ReturnsInvoice(form))
            StayWithInvoice(line.KalemDetay.IadeFaturaNo);
        else
            form.TakeOtherSize();
        return form.Line->Record();
    };
    TGnlKalem first = typed;
    first.STra_GCMIK = 0;  // that of all
    // These are the terms the source gives for the line as typed. Where typed differs from them,
    // the term was entered by hand, and that is how the loop tells what holds for all variants.
    const TGnlKalem named = inItsSize(first);
    const auto keepTyped = [&](TGnlKalem& line, auto term) {
        if (typed.*term != named.*term)
            line.*term = typed.*term;
    };
    for (TGnlKalem& variant : variants) {
        TGnlKalem agreed = inItsSize(variant);
        // With 20 agreed and 18 typed, the variants keep the terms they came with and get just
        // their source. With 20 left as it was, a variant agreed at 22 costs 22.
        if (named.STra_BF != typed.STra_BF) {
            TakeSource(variant, agreed);
            continue;
        }
        // Discounts are compared slot by slot, so one typed discount goes to all variants while
        // the other slots keep what was agreed for each.
        for (int slot = 1; slot <= 6; slot++)
            if (!HasDiscount(typed, named, slot))
                TakeDiscount(agreed, typed, slot);
        keepTyped(agreed, &TGnlKalem::STra_KDV);
        keepTyped(agreed, &TGnlKalem::STra_ODEGUN);
        // Replaces the variant as a whole, so the returned quantity is counted after it, on the
        // final line.
        variant = agreed;
        CountReturned(variant);
    }
}

// ---- Lines of an order

void TLineSources::SipTesTarExit(TComponent*)
{
    const TEditedRow row{*form.KalemQ};
    // The date is proposed for a new line that has a delivery date and no date here yet, so one
    // already typed is kept.
    if (row.IsNew() && IsZeroDate(row.Date("IRSALIYE_TARIH")) && !IsZeroDate(row.Date("STHAR_TESTAR")))
        row.Set("IRSALIYE_TARIH",
            GnlFat->Transport.BelgeYuklemeTarihi(
                row.Text("STHAR_CARIKOD"), row.Text("STOK_KODU"), row.Date("STHAR_TESTAR")));
}

void TLineSources::SatsipOlusClick(TComponent*)
{
    if (!form.SatsipOlus->Focused())  // a line is being shown
        return;
    const bool ordered = form.SatsipOlus->Checked();
    ApplyControlRight(form.saticikodu, ordered, &form.NFDList);
    ApplyPickerRight(static_cast<TRehberBtn*>(form.FindComponent("saticikodurehbtn")), ordered, &form.NFDList);
    // Ticking the box keeps a supplier that is already there and fills an empty field from
    // FAmbarEkAcik; unticking empties it.
    if (!ordered || TextOf(form.saticikodu).isEmpty())
        Put(form.saticikodu, ordered ? form.FAmbarEkAcik : QString());
    if (ordered)
        FocusAndSelect(form.saticikodu, true);
    else if (form.KalemQ->State() >= dsEdit)  // it held an E and the supplier
        form.KalemQ->SetFieldValueX("EKALAN", QString());
}

bool TGnlFatFrm::NoDispatchOrderLine(int lineKey, const QString& order, const QString& stock)
{
    // True when no row matches order, stock and line together. The query runs in the form's
    // Query2, so a result still being read from it would be lost.
    return !Query2->RecSQL(
        Sql("Select INCKEYNO From SEVKTRA Where SIPNO = %1 And STOKKODU = %2 And SIPKONT = %3", order, stock, lineKey));
}
