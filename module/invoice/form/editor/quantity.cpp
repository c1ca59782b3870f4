#include "module/invoice/form/editor/quantity.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/dimensions.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/form/windows/cost_group_form.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/errors.h"

TQuantityFields::TQuantityFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.Miktar->OnEnter = Method(this, &TQuantityFields::Enter);
    form.Miktar->OnChange = Method(this, &TQuantityFields::Change);
    form.Miktar->OnExit = Method(this, &TQuantityFields::Leave);
    form.Miktar2->OnEnter = Method(this, &TQuantityFields::EnterSecond);
    form.Miktar2->OnExit = Method(this, &TQuantityFields::LeaveSecond);
}

// ---- The column

// Goods that wait for customs, or for the approval of their transfer, stand in a column of their own.
static bool KeepsQuantityApart(const TGnlFatFrm& form)
{
    const TUstBilgiler& header = form.GnlFat->Ust;
    const PARAM& prm = form.GnlFat->Prm;
    const TAltFat kind = form.AltFat;
    const bool heldBack = int(header.Exporttype) != 0
        && ((kind == afDepo && prm.DEP_TRANS_ONAYLI != 'E') || (kind == afLokalDepo && prm.LokalDepoOnay != 'E'));
    return WaitsForCustoms(header, kind, prm)
        || (heldBack && CustomsHoldGoods(prm) && NeededSession().Module() != 48);  // foreign trade
}

void TQuantityFields::Bind()
{
    form.Miktar->SetDataField(KeepsQuantityApart(form) ? "EXPORTMIK" : "STHAR_GCMIK");
    if (form.dbyapkod)
        form.dbyapkod->MiktarDataField = form.Line->GoodsColumn();
}

// ---- Entering and typing

static const TSpecialParam orderedDimensionsCount{
    "FATURA", "EBATMIKTARHESAPLANSIN", 43205, "Lines that came from an order work out their quantity"};

static bool CountsDimensions(const TGnlFatFrm& form)
{
    return IsTradeKind(form.GnlFat->Ust.FtIrSip) && form.GnlPrm->EBAT_GIRILECEK == 'E'
        && (ConvertedFrom(*form.GnlFat) != Origin::Orders || orderedDimensionsCount.IsOn());
}

void TQuantityFields::Enter(TComponent*)
{
    if (!form.Feed->IsFeeding())
        form.Sources->TakeProposed();
    if (form.Miktar && form.Miktar->ReadOnly())
        TellInStatusLine(form,
            Msg(22810, "Loaded goods keep their quantity")
                .arg(Msg(44306, "Lines that came from a loading can change")));
    const int unit = row.Integer("OLCUBR");
    if (form.FarkliBirim && unit > 0)
        form.FarkliBirim->SetItemIndex(unit - 1);  // the field counts in it again
    form.Units->Enter(form.Line->GoodsField());
    TakeDimensions();
    form.QuantityAsEntered = form.Line->Goods();
    if (form.FarkliBirim || form.UnitNamed())
        form.Line->GoodsField()->SelectAll();
}

// The bare product of the dimensions is scaled once, and counts in the unit of the line; whoever comes back to the
// field finds his quantity.
void TQuantityFields::TakeDimensions()
{
    const QString dimensions = row.Text("EKALAN");
    form.fEkalanX = int(dimensions.indexOf('X'));
    if (!form.FarkliBirim) {
        const QString unit = form.FGnlKalem.OBR[1].toUpper();
        const bool area = GnlPrm->EBAT_TUTULSUN == 'E' && GnlPrm->IKINCI_MIKTAR_GIRILS == 'E' && unit == "M2",
                   volume = GnlPrm->EBATHACIMHESAPLA == 'E' && unit == "M3";
        if ((row.IsNew() || !DimensionsCountOnce.IsOn()) && (area || volume) && row.Number("STHAR_GCMIK2") > 0)
            form.Line->SetGoods(row.Number("STHAR_GCMIK2"));
        return;
    }
    const int unit = row.Integer("OLCUBR");
    const bool square = unit >= 1 && unit <= 5 && form.FGnlKalem.OBR[unit].toUpper() == "M2";
    const auto product = ProductOfDimensions(dimensions);
    const double held = row.Number("STHAR_GCMIK");
    const bool unscaled = GnlPrm->kereste == 'E' || (product && RoundToDecimals(*product - held, 6) == 0);
    if (unscaled && !form.Line->IsHeldApart() && !form.Line->CountsParcels() && CountsDimensions(form)
        && !dimensions.isEmpty() && (square || form.fEkalanX >= 0)) {
        TField& shown = AsShown(form.KalemQ->FieldByName("STHAR_GCMIK"));
        const double scaled = held / std::pow(10, std::clamp(GnlPrm->EBATLAR_KACA_BOLUNSU.digitValue() - 1, 0, 3));
        if (scaled != shown.AsFloat())
            shown.Set(scaled);
    }
}

void TQuantityFields::EnterSecond(TComponent* field)
{
    if (form.Line->CountsParcels())
        return Enter(field);
    if (PriceStaysWithSize.Value() == "T")
        row.Set("STHAR_GCMIK2", form.Line->Goods());
    form.Miktar2->SelectAll();  // what is typed takes the place of what came
}

// Fuel is sold by quantity or by amount, never both.
void TQuantityFields::Change(TComponent*)
{
    if (GnlPrm->BENZIN == 'E' && GnlPrm->TUTARDAN_BIRIM_FIATA != 'E')
        ApplyControlRight(form.Tutar, ParseAmount(form.Miktar->Text()) == 0, &form.NFDList);
}

// ---- Leaving

// What is bought for production is charged to a cost group, which the line keeps in the place of an account.
bool TQuantityFields::AskCostGroup()
{
    if ((form.FGnlKalem.Tur != 'F' && form.FGnlKalem.Tur != 'R') || form.session->State().KorvanUrunNumarasi >= 2
        || !(AltFat <= afAIrs || OneOf(AltFat, {afASip, afAlTalep, afAlTeklif})))
        return true;
    QString group = row.Text("MUH_KODU"), workOrder = form.FGnlKalem.KalemDetay.WorkOrder();
    if (!TMaliGrupForm::Ask(&form, form.FGnlKalem.Tur, group, workOrder))
        return false;
    row.Set("MUH_KODU", group);
    form.FGnlKalem.KalemDetay.WorkOrder() = workOrder;
    return true;
}

void TQuantityFields::NoteTyped(bool changed)
{
    const double quantity = form.Line->Goods();
    if ((!row.TakeTyped(form.Line->GoodsColumn()) && !changed) || quantity == 0)  // it may stand in the free goods
        return;
    form.QuantityTyped = quantity;
    if (form.UnitBy == TUnitBy::FormerSource)
        form.UnitBy = TUnitBy::Stock;
    if (const auto free = form.Line->TypedFreeGoods())  // they stand beside it
        form.Line->CountFreeGoods(*free);
    form.Sources->GivenUp->FollowQuantity();
    form.Sources->TakeTyped();
}

bool TQuantityFields::HasNothing() const
{
    return row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK") + row.Number("EXPORTMIK") == 0;
}

// Free goods may stand alone; whoever goes back may still choose another stock.
bool TQuantityFields::IsMissing() const
{
    const TUstBilgiler& ust = GnlFat->Ust;
    const bool asked = !GoesToFreeGoods() && GnlPrm->MIKKONT == 'E' && !form.ParamFlagSet()
        && form.ControlOrderCheck(form.Miktar);
    return ust.Yedek != 'M' && (asked || (ust.Tipi == ftIhracat && !IsMiktarsizSeri())) && HasNothing();
}

bool TQuantityFields::GoesToFreeGoods() const { return form.Malfazlasi && form.ActiveControl() == form.Malfazlasi; }

// What other fields of the line make of the quantity.
void TQuantityFields::TakeExtraText()
{
    if (!form.EkAlan1)
        return;
    if (GnlPrm->MiktarNetlestirilsin == 'E' && row.IsNew())
        TakeNet();
    else if (PalletQuantity.IsOn() && form.FGnlKalem.OBR[3] == "PL")
        row.Set("STHAR_GCMIK2",
            row.Number("STHAR_GCMIK") * (form.Line->IsSaidInUnit() ? form.Line->UnitFactor() : 1)
                * ParseAmount(row.Text("EKALAN")));
}

// Each step works with what those before it left in the row: the quantity that was typed, the terms that go by it, and
// last what it takes from the stock.
void TQuantityFields::Leave(TComponent* field)
{
    if (form.FGnlKalem.STra_KOD.isEmpty())  // the line was given up, as for the materials of a recipe
        return;
    const bool left = field == form.Miktar, waited = left && std::exchange(form.QuantityWaits, false);
    if (left && form.RefuseScan(form.Miktar))
        return;
    form.Units->Leave(static_cast<TWinControl*>(field));
    const bool missing = IsMissing();
    if (missing && form.AskForMissing(form.Miktar, 9150))
        return;
    TakeExtraText();
    const bool changed = form.Line->Goods() != form.QuantityAsEntered || waited;
    if (!form.Line->HasSizeOfUnit())
        return;
    if (left)
        NoteTyped(changed);
    const bool worthless = (IsSlip(AltFat) || IsTransfer(AltFat))
        && row.Number("STHAR_BF") == 0;  // it may be known now
    if (row.IsNew() || !left || changed || worthless)
        form.EditedPrice->TakeCostOfQuantity();
    form.PriceFields->FiyatExit(form.Miktar);
    if (missing || !form.ControlOrderCheck(form.Miktar)) {
        form.QuantityWaits = left && changed;
        return;
    }
    TakeTerms(left);
    if (left && form.Balance->CheckLine() && !form.Sources->Orders->Split(false))
        TakeGoods(changed);
}

// Dimensions may still change it.
void TQuantityFields::TakeTerms(bool left)
{
    TGnlKalem& line = form.FGnlKalem;
    if (form.ConditionLockedForLine(row.Text("KOSULKODU"))) {
        const TIskTipi kind = line.Isk_Flag;
        GnlFat->FGnlKalemler.KalemDoldur(*form.KalemQ, line, false);
        line.Isk_Flag = kind;
    }
    if (form.FarkliBirim)
        form.FarkliBirim->SetItemIndex(0);
    const QString unit = line.OBR[1].toUpper();
    if (left && CountsDimensions(form) && !row.Text("EKALAN").isEmpty()
        && (unit == "M2" || unit == "M3" || form.fEkalanX >= 0))
        TakePieces();
    if (form.ConditionsApply() && !line_editor::ReturnsInvoice(form))
        form.Kosullar->TakeTermsOfQuantity();
}

// The quantity is final, and there is as much: which pieces are they?
void TQuantityFields::TakeGoods(bool changed)
{
    form.Sources->TakeShares(changed);
    if (GnlFat->Onaylandimi() && GnlFat->IsSiparis()
        && !form.CheckProcessedQuantity(false, false, row.Integer("INCKEYNO"), row.Number("STHAR_GCMIK"))) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(1737, "The quantity cannot be less than what"));
        return FocusAndSelect(form.Miktar, true);
    }
    const bool leavesRow = form.Grid && !row.IsNew() && !form._KalemGrp->Contains(form.ActiveControl());
    // else when the free goods are known, which the grid asks for with each row
    if (leavesRow || !(form.Grid ? form.Malfazlasi && form.Malfazlasi->CanFocus() : GoesToFreeGoods()))
        form.Extras->AskSerials();
    if (!AskCostGroup()) {
        FocusAndSelect(form.Miktar, true);
        Abort();
    }
    if (GnlFat->Ust.Tipi == ftIhracat && HasNothing())  // its serials have brought no quantity either
        form.AskForMissing(form.Miktar, 9150);
}

void TQuantityFields::LeaveSecond(TComponent*)
{
    if (form.Line->CountsParcels())
        return LeaveParcels();
    const double second = row.Number("STHAR_GCMIK2");
    const int unit = row.Integer("OLCUBR");
    const bool ownFactor = GnlPrm->OlcuBirimiTablodan == 'D';
    if (ownFactor && second > 0 && unit > 1 && unit <= 5) {  // what was measured gives the line a factor of its own
        const char* column = form.Line->GoodsColumn();
        const double old = form.FGnlKalem.BrCevrim[unit - 1], now = row.Number(column) * old / second;
        row.Set(column, second);
        row.Set("STHAR_GCMIK2", 0);
        form.FGnlKalem.BrCevrim[unit - 1] = now;
        if (!PriceStaysWithSize.IsOn()) {
            if (old != 0)
                row.Restate("STHAR_BF", row.Number("STHAR_BF") * now / old);
            form.PriceFields->FiyatExit(form.Miktar2);
        }
    }
}

void TQuantityFields::LeaveParcels()
{
    const bool changed = form.Line->Goods() != form.QuantityAsEntered;
    form.Units->Leave(form.Miktar2);
    if (!form.Line->HasSizeOfUnit())
        return;
    NoteTyped(changed);
    if (row.IsNew() || changed)
        form.EditedPrice->TakeCostOfQuantity();
    if (form.FarkliBirim)
        form.FarkliBirim->SetItemIndex(0);
    form.PriceFields->ShowAmount();
    if (form.ConditionsApply() && !line_editor::ReturnsInvoice(form))
        form.Kosullar->TakeTermsOfQuantity();
    if (form.ControlOrderCheck(form.Miktar2))
        form.Sources->Orders->Split(false);
}
