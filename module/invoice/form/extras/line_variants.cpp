/*
 * Connects the variant field of the line editor and its combination window to the lines of the
 * document. A single code runs through TakeVariant, which moves the line in the editor to that
 * variant and brings its price and terms along. Several codes go through the window: one handler
 * fills the request, the other takes the answer, either into the line being edited or, when
 * existing lines were offered, into the document through RewriteLines. The two handlers share
 * offered, quantityUnit and priceUnit, so the first has to run before the second.
 * CarryToOtherVariants stands apart and copies chosen fields of one line to the other lines of its
 * stock.
 */
#include "module/invoice/form/extras/line_variants.h"
#include "module/conditions/conditions.h"
#include "module/conditions/dialogs/flexible_change.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/who_said.h"
#include <set>

TLineVariants::TLineVariants(TGnlFatFrm& entry) : TFormPart(entry)
{
    TDBEsnekYap& frame = *form.dbyapkod;
    frame.AttachOnBeforePost = false;  // this form makes its lines itself
    frame.SetStokKoduCtrl(form.Kod, false);
    // Holds just for a line being inserted whose loaded record is of this very stock and has
    // Yapilandir 'H'; in every other case the answer is false.
    frame.KnownPlain = [this](const QString& stock) {  // the card of a new line has just been read
        return form.KalemQ->State() == dsInsert && form.FGnlKalem.STra_KOD == stock && form.FGnlKalem.Yapilandir == 'H';
    };
    frame.StokKoduKisitli = true;
    frame.AcceptFamilyKod = false;
    frame.MiktarDataField = "STHAR_GCMIK";
    frame.OnEnter = Method(this, &TLineVariants::dbYapKodEnter);
    frame.OnExit = Method(this, &TLineVariants::dbYapKodExit);
    frame.OnAfterWizard = Method(this, &TLineVariants::dbYapKodAfterWizard);
    frame.OnBeforeCombination = Method(this, &TLineVariants::dbYapKodBeforeCombination);
    frame.OnAfterCombination = Method(this, &TLineVariants::dbYapKodAfterCombination);
}

// ---- One variant

void TLineVariants::dbYapKodExit(TComponent*)
{
    std::vector<TKombinasyonKalemRec>& chosen = form.dbyapkod->KombKalemler;
    const QString variant = form.dbyapkod->GetYapKod();
    // After a choice of several variants the field is compared with the first of them, not with
    // the code at focus, so passing through the field untouched keeps the whole choice.
    if (form.KalemQ->State() < dsEdit || variant == (chosen.empty() ? entered : chosen[0].YapKod))
        return;
    chosen.clear();  // one that is named over them takes their place
    TakeVariant();
}

void TLineVariants::TakeSize(const QString& variant)
{
    form.dbyapkod->KombKalemler.clear();
    // No focus event runs on this path, so the old code is noted here; it must happen before
    // SetYapKod, because TakeVariant reads entered as the code that the line is leaving.
    entered = form.dbyapkod->GetYapKod();
    form.dbyapkod->SetYapKod(variant);
    TakeVariant();
}

void TLineVariants::TakeVariant()
{
    // The field already shows the new code, so the record is given the old one back. Going from A
    // to B, before.Yapkod becomes A and entered becomes B. An emptied field ends the method below
    // and leaves the code in FGnlKalem as it was.
    TGnlKalem before = form.Line->Record();
    before.Yapkod = std::exchange(entered, form.dbyapkod->GetYapKod());
    if (entered.isEmpty())
        return;
    const QString known = std::exchange(form.FGnlKalem.Yapkod, entered);  // the terms of the line are for that one
    // The lock is judged on the record, so the new code has to be in it by now; known puts the
    // former one back when it is refused.
    if (form.VariantCodeLocked(form.FGnlKalem)) {
        form.FGnlKalem.Yapkod = known;
        HataForm->Ekle(true, 0, 0, THataTip::htIkaz, Msg(4961, "The variant code is locked."));
        return FocusAndSelect(form.dbyapkod->Entry(), true);
    }
    if (known != entered)
        form.Extras->SizeEntered();
    ShowBalance(form, form.Line->Record());
    // TakeOtherSize is asked only when one named variant replaces another. If it returns true, it
    // has dealt with the line and the steps in this block are skipped.
    if (known.isEmpty() || known == entered || !form.TakeOtherSize()) {
        form.EditedPrice->Follow(before);
        if (form.FGnlKalem.KoliStok)  // each size holds goods of its own
            form.EditedPrice->TakeReturnCost();
        if (form.AsGiven) {  // what was typed in the size before counts as typed in this one
            // NoteChanges writes into before, which is a copy, so the row's own SOYLEYEN goes in
            // first and the result is carried back to the row.
            const TEditedRow row{*form.KalemQ};
            before.Soyleyen = row.Text("SOYLEYEN");
            NoteChanges(before, *form.AsGiven, SaidBy::User);
            row.Set("SOYLEYEN", QString(before.Soyleyen));
        }
        if (form.KalemQ->State() == dsEdit && !form.Line->HasSource())  // a new line asks once it has its quantity
            form.Sources->GivenUp->Take();
    }
    form.AsGiven.reset();
    if (form.KalemQ->State() == dsEdit && entered != form.FEskiKalem.Yapkod)  // else the stored line tells it
        form.AsGiven = form.Line->Record();
    if (form.KalemQ->State() == dsInsert)
        ProposeProjectAndReference(form, form.FGnlKalem, entered);
}

// ---- Several variants

static auto CombinationKey(const TGnlKalem& line)
{
    // Quantity and price are no part of the key: two lines of one variant with 5 and 8 pieces are
    // the same to the window, while another DEPO_KODU or ProjeKodu keeps them apart.
    return std::tuple(QString(line.Yapkod), QString(line.AsortiKod), QString(line.KalemDetay.FIYATKODU), line.DEPO_KODU,
        QString(line.ProjeKodu));
}

void TLineVariants::dbYapKodBeforeCombination(TComponent*)
{
    const TEditedRow row{*form.KalemQ};
    const TUstBilgiler& header = GnlFat->Ust;
    TCombinationRequest& request = form.dbyapkod->Request;
    if (form.dbyapkod->KombKalemler.empty())
        Prices.NoteShown();
    if (ChoosesAnew())
        OfferTyped(request);
    request.DepoKodu = row.Integer("DEPO_KODU");
    request.ProjeKodu = header.Proje_Kodu;
    request.FiyatGrubu = AssortmentByWarehouse.IsOn() ? QString(header.Cari.FIYATGRUBU) : QString();
    request.Document = {.Direction = QChar(AltFatGC[AltFat]),
        .CheckBalance = GnlPrm->EKSI_BAKIYE_GOSTERIM == 'E' && GoesOut(AltFat) && !IsOrder(AltFat)
            && !IsRequestOrOffer(AltFat)};
    // The lambda reads priceUnit when the window calls it, not here, so it uses the value that
    // CountInUnit sets further down.
    request.PriceOf = [this](const QString& variant, const QString& priceGroup) {
        const TListPrice price = Prices.Ask(variant, priceGroup);
        return std::pair(price.price * priceUnit, price.currency);
    };
    // Whether offered is empty decides later where the answer goes, so lines from an earlier
    // opening must not remain. OfferLinesOfStock also replaces the DepoKodu, ProjeKodu and
    // FiyatGrubu set above with those of the edited line, and CountInUnit comes last because it
    // converts the lines already in the request.
    offered.clear();
    if (!row.IsNew() && form.FAktifKalem && !form.Kod->ReadOnly() && !ChoosesAnew())
        OfferLinesOfStock(request);
    CountInUnit(request);
}

// What is typed there counts as it does in the fields of the line: in its unit, unless other lines of the stock have
// another one or hold a part of it.
void TLineVariants::CountInUnit(TCombinationRequest& request)
{
    // Both go back to 1 first, so that each early return below leaves the window counting in
    // pieces. The factor is units per piece: with 12 pieces to a unit it is 1/12, 36 pieces are
    // shown as 3, quantityUnit becomes 12, and a price of 2 per piece is shown as 24 if prices
    // follow the unit.
    quantityUnit = priceUnit = 1;
    const int unit = TEditedRow{*form.KalemQ}.Integer("OLCUBR");
    const double factor = form.FarkliBirim || form.UnitNamed() ? form.Line->UnitFactor() : 0;
    if (unit < 2 || unit > 5 || factor == 0)
        return;
    // One unsuitable line keeps all of them in pieces. With a factor of 1/12, another line of 30
    // pieces would be 2.5 units and ends the attempt; the edited line itself may hold such a part.
    // Comparing at 6 decimals keeps the inexact factor from making a whole count look broken.
    for (const TGnlKalem* line : offered)
        if (const double count = (line->STra_GCMIK + line->Stra_Exportmik) * factor; line->Olcubr != unit
            || (line != form.FAktifKalem && RoundToDecimals(count, 6) != RoundToDecimals(count, 0)))
            return;
    quantityUnit = 1 / factor;
    if (form.FarkliBirim && form.FFiyatOlcuBirimeGoreDegissin)
        priceUnit = quantityUnit;
    for (TCmbFrmInputRec& line : request.Lines) {
        line.Miktar *= factor;
        line.Fiyat *= priceUnit;
        line.DovFiyat *= priceUnit;
    }
    request.PiecesInUnit = quantityUnit;
    request.Unit = form.FGnlKalem.OBR[unit];
}

// Read in two places: it lets OfferLinesOfStock accept several lines with the same key, and
// without it CarryToOtherVariants does nothing.
static const TSpecialParam variantsChangeTogether{
    "FATURA", "ESNEKDUZELT", 43813, "A change to one line of a configurable stock changes its other"};

bool TLineVariants::ChoosesAnew() const
{
    // FAktifKalem is the line as the document has it, FGnlKalem the one in the editor. When this
    // is true no existing lines are offered, so the answer goes into the editor and not to
    // RewriteLines.
    return form.KalemQ->State() == dsEdit && form.FAktifKalem
        && (form.FGnlKalem.STra_KOD != form.FAktifKalem->STra_KOD || form.FAktifKalem->Yapkod.isEmpty());
}

// The window takes them as those of a new line.
void TLineVariants::OfferTyped(TCombinationRequest& request)
{
    for (const TKombinasyonKalemRec& each : form.dbyapkod->KombKalemler)
        request.Lines.push_back(OfferedAgain(each));
    if (const TEditedRow row{*form.KalemQ}; request.Lines.empty())
        request.Lines.push_back({.YapKod = row.Text("YAPKOD"), .Miktar = form.Line->Goods()});
}

// The window would make one line of two that hold the same variant: only where the company allows that.
void TLineVariants::OfferLinesOfStock(TCombinationRequest& request)
{
    // The place is noted before LeaveLine stores what was typed, and KalemGetir loads the line
    // again from it. The lines are read after that, so the window sees the typed values; if either
    // step fails, the opening ends here.
    const int place = GnlFat->FGnlKalemler.KalemIndex(form.FAktifKalem);
    if (form.LineWaits() && !(form.LeaveLine() && form.KalemGetir(place, true)))  // with what was typed into it
        Abort();
    const TGnlKalem& edited = *form.FAktifKalem;
    request.StokKodu = edited.STra_KOD;
    request.AsortiKodu = edited.AsortiKod;
    request.DepoKodu = edited.DEPO_KODU;
    request.FiyatGrubu = edited.KalemDetay.FIYATKODU;
    request.ProjeKodu = edited.ProjeKodu;
    std::set<decltype(CombinationKey(edited))> seen;
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList()) {
        if (line->STra_KOD != edited.STra_KOD || line->IsInParcel() || line->KoliStok)
            continue;
        if (!seen.insert(CombinationKey(*line)).second && !variantsChangeTogether.IsOn() && !AssortmentField.IsOn())
            RaiseWarning(Msg(25025, "The variant %1 stands on several lines").arg(line->Yapkod));
        offered.push_back(line.get());
        // The key is the size of offered after the push, so the first line gets 1. Zero is left to
        // mean a variant that has no line yet, which is how PlanLines reads it.
        request.Lines.push_back({line->Yapkod, line->STra_GCMIK + line->Stra_Exportmik, int(offered.size()),
            line->STra_BF, line->STra_DOVFIAT, line->STra_DOVTIP, line->AsortiKod, line->DEPO_KODU, line->ProjeKodu,
            line->KalemDetay.FIYATKODU});
    }
}

void TLineVariants::dbYapKodAfterCombination(bool done)
{
    std::vector<TKombinasyonKalemRec>& chosen = form.dbyapkod->KombKalemler;
    if (!done || chosen.empty())
        return;
    for (TKombinasyonKalemRec& each : chosen) {
        // Back to pieces: 3 units of 12 give 36. Since quantityUnit is the reciprocal of a factor,
        // the product can be slightly off, and rounding to 8 decimals removes that.
        each.Miktar = RoundToDecimals(each.Miktar * quantityUnit, 8);
        each.Fiyat /= priceUnit;
    }
    if (!offered.empty())
        return RewriteLines(std::exchange(chosen, {}));
    const TEditedRow row{*form.KalemQ};
    if (!row.IsNew())
        form.dbyapkod->SetYapKod(chosen[0].YapKod);
    // The old quantity must be read before SetGoods overwrites it, as KeepAmountAsSent needs it.
    const double before = form.Line->Goods();
    form.Line->SetGoods(form.QuantityTyped = form.dbyapkod->KombMiktar());
    form.EditedPrice->KeepAmountAsSent(before);
    if (!chosen[0].AsortiKod.isEmpty()) {
        row.Set("DEPO_KODU", chosen[0].DepoKodu);
        row.Set("PROJE_KODU", chosen[0].ProjeKodu);
    }
    Prices.Show(chosen);
    form.Sources->Orders->Split(false);  // the window has asked for the quantity
}

QString TLineVariants::QuantityRefusal(const TGnlKalem& typed) const
{
    if (!form.dbyapkod || form.dbyapkod->KombKalemler.empty())
        return {};
    const double chosen = form.dbyapkod->KombMiktar();
    // With 10 and 14 chosen, a typed total of 20 returns the message with 24. The tolerance
    // absorbs what the unit conversion leaves behind.
    return std::abs(Goods(typed) + typed.Stra_Exportmik - chosen) > 1e-6
        ? GetModuleMessageText(-9723).arg(chosen, 0, 'g', 15)
        : QString();
}

// The quantity goes into Stra_Exportmik for goods held apart, unless the line is a KoliStok, and
// otherwise into Goods. REJIMKODU keeps its value when the variant brings no DegerRenkKod.
void TLineVariants::TakeCombination(const TKombinasyonKalemRec& chosen, const TVariantPrice& price, TGnlKalem& line)
{
    (form.Line->IsHeldApart() && !line.KoliStok ? line.Stra_Exportmik : Goods(line)) = chosen.Miktar;
    line.Yapkod = chosen.YapKod;
    line.AsortiKod = chosen.AsortiKod;
    line.KalemDetay.FIYATKODU = chosen.FiyatKodu;
    if (!chosen.DegerRenkKod.isEmpty())
        line.KalemDetay.REJIMKODU = chosen.DegerRenkKod;
    Prices.Give(price, line);
}

// Through the editor, so that the line meets the checks of a typed change.
void TLineVariants::ChangeLine(const TGnlKalem* line, const std::function<void(TGnlKalem&)>& change)
{
    // The change is made on a copy, so the document keeps its line until KalemEkleDuzelt stores
    // the result. Both callers run this inside Edit->Change.
    TGnlKalem changed = *line;
    change(changed);
    if (!form.KalemGetir(GnlFat->FGnlKalemler.KalemIndex(line), true))
        Abort();
    ShowLine(form, form.FGnlKalem = changed);
    GnlFat->FGnlKalemler.KalemEkleDuzelt(changed, form.KalemQ, false);
}

// A new variant takes the terms of the line that was in the editor, but nothing that names that line.
static TGnlKalem NewLineLike(TGnlKalem line)
{
    // The parameter is a copy, so the caller's line keeps its keys and references.
    line.IncKeyNo = line.IncKeyNo2 = line.Irs_Inckeyno = line.STra_SIPKONT = line.Stra_IrsKont = 0;
    line.KalemDetay.INCKEYNO = line.KalemDetay.REFINCKEYNO = 0;
    line.STra_MALFISK = line.STra_GCMIK2 = 0;
    LeaveAmounts(line);
    line.ForgetDeliveries();
    for (QString* source : std::initializer_list<QString*>{&line.STra_SIPNUM, &line.Irsaliyeno, &line.Ambarkabulno})
        source->clear();
    line.KalemFlag = {};
    line.Iliskiler = {};
    return line;
}

// Its order, waybill or returned invoice had agreed its terms for its own size.
TGnlKalem TLineVariants::InOtherSize(const TGnlKalem* line, const TKombinasyonKalemRec& size)
{
    if (!form.KalemGetir(GnlFat->FGnlKalemler.KalemIndex(line), true))
        Abort();
    form.Line->SetVariant(size.YapKod);
    form.Line->SetGoods(size.Miktar);
    form.TakeOtherSize();
    // NewLineLike strips the references to the source, so TakeSource is given the unstripped
    // record beside the new one. Nothing is stored here: the line is only loaded into the editor,
    // and AddLineOf then starts a new one there.
    const TGnlKalem typed = form.Line->Record();
    TGnlKalem other = NewLineLike(typed);
    form.Sources->TakeSource(other, typed);
    return other;
}

// Nothing is changed yet, neither in the document nor in the editor.
TLineVariants::TPlan TLineVariants::PlanLines(const std::vector<TKombinasyonKalemRec>& chosen)
{
    TPlan plan;
    for (const TKombinasyonKalemRec& variant : chosen) {
        if (!variant.KeyValue) {
            // The plan holds a reference to the variant, so the chosen list must outlive it.
            plan.written.push_back({variant, nullptr});
            continue;
        }
        const TGnlKalem* kept = offered[size_t(variant.KeyValue - 1)];
        for (const TGnlKalem* other : offered)  // the window makes one of those that hold the same
            if (CombinationKey(*other) == CombinationKey(*kept) && (other != kept || variant.Miktar == 0))
                plan.gone.push_back(other);
        // The variant is tried on a copy, and a line that would come out the same is left out of
        // the plan and not rewritten. A line of 5 that absorbs another 5 differs by its quantity
        // and is written.
        TGnlKalem wanted = *kept;
        TakeVariantAndPlace(variant, wanted, false);
        if (variant.Miktar != 0
            && (CombinationKey(wanted) != CombinationKey(*kept) || wanted.STra_GCMIK != kept->STra_GCMIK
                || wanted.Stra_Exportmik != kept->Stra_Exportmik || wanted.STra_BF != kept->STra_BF))
            plan.written.push_back({variant, kept});
    }
    return plan;
}

void TLineVariants::TakeVariantAndPlace(const TKombinasyonKalemRec& variant, TGnlKalem& line, bool atOwnPrice)
{
    // PriceOf is an argument, so it sees the line before TakeCombination changes its codes and
    // quantity.
    TakeCombination(variant, TVariantPrices::PriceOf(variant, line, atOwnPrice), line);
    line.DEPO_KODU = int16_t(variant.DepoKodu);
    line.ProjeKodu = variant.ProjeKodu;
}

// "like" has the terms that the new line begins with.
void TLineVariants::AddLineOf(const TKombinasyonKalemRec& variant, const TGnlKalem& like, bool atOwnPrice)
{
    TGnlKalem line = like;
    TakeVariantAndPlace(variant, line, atOwnPrice);
    // The quantity has to be in the line by now, since the conditions are moved from the quantity
    // of "like" to that of the new line.
    form.Kosullar->FollowQuantity(line, like);
    form.StartNewLine();
    ShowLine(form, form.FGnlKalem = line);
    GnlFat->FGnlKalemler.KalemEkleDuzelt(line, form.KalemQ, true);
}

void TLineVariants::ChangeLineTo(const TKombinasyonKalemRec& variant, const TGnlKalem* line)
{
    ChangeLine(line, [&](TGnlKalem& changed) {
        const TGnlKalem before = changed;
        TakeVariantAndPlace(variant, changed, false);
        form.Kosullar->FollowQuantity(changed, before);
        // A change of price or variant alone leaves the turnover terms as they are.
        if (changed.STra_GCMIK != before.STra_GCMIK)
            form.Kosullar->RenewTurnover(changed, before);
    });
}

void TLineVariants::RewriteLines(const std::vector<TKombinasyonKalemRec>& chosen)
{
    TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const TGnlKalem* const edited = form.FAktifKalem;
    const bool agreed = line_editor::IsTrade(AltFat) && IsAgreedElsewhere(*GnlFat, *edited),
               atOwnPrice = !agreed && !form.PriceNow->IsTyped(*edited);
    // An edited line of 100 and a new variant of 5 go from 100 to 0 here, then from 0 to 5 in
    // AddLineOf. This is prepared before the change begins, because the edited line may itself be
    // among those rewritten.
    TGnlKalem none = NewLineLike(*edited);  // each variant has the terms of its own quantity
    none.STra_GCMIK = 0;
    form.Kosullar->FollowQuantity(none, *edited);
    std::vector<std::pair<const TGnlKalem*, TGnlKalem>> written;  // as they were
    const bool done = form.Edit->Change([&] {
        // The whole plan is made before the first write, because it compares keys of lines that
        // the loop below alters.
        const TPlan plan = PlanLines(chosen);
        if (plan.written.empty() && int(plan.gone.size()) == form.KalemSayisi())
            RaiseWarning(Msg(25026, "A document needs a line"));
        for (const auto& [variant, line] : plan.written)
            if (line) {
                written.emplace_back(line, *line);
                ChangeLineTo(variant, line);
            } else {
                // InOtherSize loads the edited line from the document, and that line may be in
                // plan.gone, so the deletions have to come after this loop.
                AddLineOf(variant, agreed ? InOtherSize(edited, variant) : none, atOwnPrice);
                written.emplace_back(lines.SonKalem(), none);
            }
        // The editor leaves its line first, as that may be one of those to be deleted. The first
        // deletion that fails stops the rest, and false is handed to Change.
        form.StartNewLine();
        return std::ranges::all_of(
            plan.gone, [&](const TGnlKalem* line) { return lines.KalemSil(lines.KalemIndex(line)); });
    });
    for (const auto& [line, before] : written)
        if (const int index = done ? lines.KalemIndex(line) : -1; index >= 0)
            form.Gifts->Follow(index, before);
    FocusAndSelect(form.Kod, true);
}

static void CopyChosenField(const QString& column, const TGnlKalem& from, TGnlKalem& to)
{
    // A matching column copies all its listed members together, so a price never arrives without
    // FiyatEsasi, EsasDovTip and EsasKuru. A column not listed below changes nothing.
    const auto copy = [&](const char* name, auto... members) {
        if (column == name)
            ((to.*members = from.*members), ...);
    };
    using K = TGnlKalem;
    copy("STHAR_BF", &K::STra_BF, &K::Yed_Bf, &K::FiyatEsasi, &K::EsasDovTip, &K::EsasKuru);
    copy("STHAR_SATISK", &K::STra_SatIsk, &K::Isk_Flag);
    copy("STHAR_MALFISK", &K::STra_MALFISK);
    copy("STHAR_SATISK2", &K::STra_SatIsk2);
    copy("STHAR_DOVTIP", &K::STra_DOVTIP);
    copy("STHAR_DOVFIAT", &K::STra_DOVFIAT, &K::FiyatEsasi, &K::EsasDovTip, &K::EsasKuru);
    copy("STHAR_ODEGUN", &K::STra_ODEGUN, &K::Vadetar);
    copy("STRA_SATISK3", &K::STra_SatIsk3);
    copy("STRA_SATISK4", &K::STra_SatIsk4);
    copy("STRA_SATISK5", &K::STra_SatIsk5);
    copy("STRA_SATISK6", &K::STra_SatIsk6);
    copy("EKALAN", &K::Ekalan);
    copy("EKALAN1", &K::Ekalan1);
    copy("KOSULKODU", &K::Stra_KosulK);
    copy("DEPO_KODU", &K::DEPO_KODU);
}

void TLineVariants::CarryToOtherVariants(int index)
{
    const TGnlKalem* source = GnlFat->FGnlKalemler.GetKalem(index);
    if (source->Yapilandir != 'E' || source->KoliStok || !NeededSession().Company().EsnekYap
        || !variantsChangeTogether.IsOn())
        return;
    // The lines are gathered before any is changed, so the loop that edits the document does not
    // walk its live list.
    std::vector<const TGnlKalem*> others;
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
        if (line.get() != source && line->STra_KOD == source->STra_KOD && !line->IsInParcel())
            others.push_back(line.get());
    // The user is asked only if there is another line to change; a cancelled dialog or an empty
    // selection ends it.
    const auto chosen = others.empty() ? std::nullopt : SelectFlexEditFields();
    if (!chosen || chosen->Columns.isEmpty())
        return;
    form.Edit->Change([&] {
        for (const TGnlKalem* other : others)
            ChangeLine(other, [&](TGnlKalem& line) {
                const TGnlKalem before = line;
                // With Vertical chosen, a line whose REJIMKODU differs from the source keeps its
                // own STHAR_BF and STHAR_DOVFIAT, while the other chosen columns are still copied
                // to it.
                const bool otherPrice = chosen->Vertical && line.KalemDetay.REJIMKODU != source->KalemDetay.REJIMKODU;
                for (const QString& column : chosen->Columns)
                    if (!otherPrice || (column != "STHAR_BF" && column != "STHAR_DOVFIAT"))
                        CopyChosenField(column, *source, line);
                // The copied values are noted as said by the user, just as if they had been typed
                // into this line.
                NoteChanges(line, before, SaidBy::User);
            });
        return true;
    });
}
