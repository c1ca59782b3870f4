#include "module/invoice/form/lines/line_in_hand.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/line_rules.h"

static const char* FreeGoodsColumn(const TGnlFatFrm& form)
{
    return form.Line->CountsParcels() ? "KKMALF" : "STHAR_MALFISK";
}

void TLineInHand::SetVariant(const QString& code) const
{
    form.FGnlKalem.Yapkod = code;
    TEditedRow{*form.KalemQ}.Set("YAPKOD", code);
}

void TLineInHand::SetList(const QString& list) const
{
    form.FGnlKalem.Listeno = list;
    TEditedRow{*form.KalemQ}.Set("LISTE_NO", list);
}

void TLineInHand::SetDiscounts(const TGnlKalem& line) const
{
    const TEditedRow row{*form.KalemQ};
    for (int slot = 1; slot <= 6; slot++) {
        row.Set(DiscountColumn(slot), LineDiscount(line, slot));
        row.Set(DiscountKindColumn(slot), line.Sat_IskTipleri[slot]);
    }
    const bool isAmount = line.Isk_Flag == itTutar;  // it may be one of another currency
    const int currency = isAmount ? line.KalemDetay.IskontoDovTip : 0;
    const double foreign = currency ? line.KalemDetay.Iskonto1DovTut : 0;
    form.FGnlKalem.Isk_Flag = line.Isk_Flag;
    form.FGnlKalem.KalemDetay.IskontoDovTip = currency;
    form.FGnlKalem.KalemDetay.Iskonto1DovTut = foreign;
    Tick(form.Tutarmi, isAmount);
    Put(form.IskDovTip, QString::number(currency));
    Put(form.Iskonto1, currency ? foreign : line.STra_SatIsk);
}

void TLineInHand::SetUnitOfPrice(int unit) const
{
    form.FGnlKalem.Stra_FiyatBirimi = uint8_t(unit);
    TEditedRow{*form.KalemQ}.Set("LISTE_FIAT", unit);
    Choose(form.FiyatBirimi, unit - 1);
}

void TLineInHand::SetSpecialTaxPrice(double lira, double foreign) const
{
    TEditedRow{*form.KalemQ}.Set("OTVFIYAT", lira);
    form.FGnlKalem.KalemDetay.DovOtvFiyat = foreign;
    Put(form.dovOTVFiyat, foreign);
}

void TLineInHand::SetWithheld(bool isWithheld) const
{
    if (!form.chbTevHesapla)
        return;
    Tick(form.chbTevHesapla, isWithheld);
    form.FGnlKalem.KalemDetay.SetNotWithheld(!isWithheld);
}

void TLineInHand::SetLevy(const TGnlKalemDetay& line) const
{
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
    Put(form.gekapTutar, detail.GEKAPTutar = line.GEKAPTutar);
    Put(form.gekapAmbTutar, detail.GEKAPAmbTutar = line.GEKAPAmbTutar);
}

// The number that is offered from the line before may turn out not to be of these goods.
bool TLineInHand::HasSource() const
{
    const TEditedRow row{*form.KalemQ};
    const bool ordered = !row.Text("STHAR_SIPNUM").isEmpty() && (!row.IsNew() || row.Integer("STRA_SIPKONT") > 0);
    return ordered || NamesItsSource(GnlFat->Ust.FtIrSip, row.Text("IRSALIYE_NO")) || line_editor::ReturnsInvoice(form);
}

// ---- Its goods

bool TLineInHand::CountsParcels() const { return form.FGnlKalem.KoliStok && form.ParamFlagSet(); }
TDBNumber* TLineInHand::GoodsField() const { return CountsParcels() ? form.Miktar2 : form.Miktar; }

bool TLineInHand::IsHeldApart() const
{
    return form.Miktar && form.Miktar->Field() && form.Miktar->Field()->FieldName() == "EXPORTMIK";
}

const char* TLineInHand::GoodsColumn() const
{
    return CountsParcels() ? "STHAR_GCMIK2" : IsHeldApart() ? "EXPORTMIK" : "STHAR_GCMIK";
}

double TLineInHand::Goods() const { return TEditedRow{*form.KalemQ}.Number(GoodsColumn()); }
void TLineInHand::SetGoods(double goods) const { TEditedRow{*form.KalemQ}.Set(GoodsColumn(), goods); }

bool TLineInHand::HasGoodsAsTyped() const { return Goods() == form.QuantityTyped; }

void TLineInHand::Recount(double goods) const
{
    const bool typed = HasGoodsAsTyped();
    SetGoods(goods);
    if (typed)
        form.QuantityTyped = Goods();
}

double TLineInHand::FreeGoods() const { return TEditedRow{*form.KalemQ}.Number(FreeGoodsColumn(form)); }
void TLineInHand::SetFreeGoods(double goods) const { TEditedRow{*form.KalemQ}.Set(FreeGoodsColumn(form), goods); }

int TLineInHand::Unit() const { return TEditedRow{*form.KalemQ}.Integer("OLCUBR"); }
void TLineInHand::SetUnit(int unit) const
{
    form.FGnlKalem.Olcubr = uint8_t(unit);
    TEditedRow{*form.KalemQ}.Set("OLCUBR", unit);
    form.Units->Follow();
}

double TLineInHand::UnitFactor() const { return GnlFat->FGnlKalemler.KlmCvr(uint8_t(Unit()), form.FGnlKalem); }
bool TLineInHand::IsSaidInUnit() const { return form.FarkliBirim || form.UnitNamed(); }
double TLineInHand::InFirstUnit(double said) const { return HeldOf(said, UnitFactor()); }

// ---- Free goods

void TLineInHand::LeaveFreeGoods(const char* column)
{
    const TEditedRow row{*form.KalemQ};
    const double goods = row.Number(column);
    if (row.TakeTyped(column))
        form.FreeGoodsTyped = {goods, goods, Goods(), UnitFactor(), true};
}

std::optional<TLineInHand::TFreeGoods> TLineInHand::TypedFreeGoods()
{
    const TEditedRow row{*form.KalemQ};
    const double goods = FreeGoods();
    if (form.FreeGoodsTyped && form.FreeGoodsTyped->goods == goods)
        return form.FreeGoodsTyped;
    const TGnlKalem& stored = form.FEskiKalem;
    if (row.IsNew() || goods == 0 || goods != ::FreeGoods(stored) || !form.Kosullar->HasTypedFreeGoods(stored))
        return {};
    return TFreeGoods{
        goods, goods, ::Goods(stored) + stored.Stra_Exportmik, GnlFat->FGnlKalemler.KlmCvr(stored.Olcubr, stored)};
}

// Typed in this visit, they stand in the line's unit, as its quantity does. Who leaves the number and changes the unit
// had mistaken it, for them too; so had he whose box becomes three pieces, not eleven. Else they stay what they were.
void TLineInHand::CountFreeGoods(TFreeGoods typed)
{
    const auto same = [](double a, double b) { return RoundToDecimals(a - b, 8) == 0; };
    const double quantity = Goods(), factor = UnitFactor(), number = quantity * factor,
                 numberBefore = typed.beside * typed.factor;
    const bool nearerToNumber = factor > typed.factor && quantity * number < typed.beside * numberBefore,
               unitMistaken = quantity != 0 && (same(number, numberBefore) || nearerToNumber);
    double goods = typed.said;
    if (typed.now || unitMistaken)
        goods = form.Sources->FreeGoodsUpTo(InFirstUnit(goods * typed.factor), goods);
    if (same(goods, typed.goods))
        return;
    typed.goods = goods;
    KeepFreeGoods(typed);
}

void TLineInHand::KeepFreeGoods(const TFreeGoods& typed)
{
    SetFreeGoods(typed.goods);
    form.FreeGoodsTyped = typed;
}

// ---- Its unit

static const TSpecialParam unitPriceIsConverted{
    "FATURA", "OZELFIYATCEVRIM", 43637, "The price of a variant is converted to the unit of the line too."};

bool TLineInHand::HasSizeOfUnit()
{
    if (!IsSaidInUnit() || UnitFactor() != 0)
        return true;
    HataForm->Ekle(true, 0, 0, THataTip::htIkaz, Msg(5310, "The unit has no conversion factor:"));
    FocusAndSelect(form.FarkliBirim, false);
    return false;
}

// A saved line has the size that it was worked out with: the card may have been put right since. A new one has that of
// its source already, and what was measured for a line stays.
double TLineInHand::SizeOnCard(uint8_t unit)
{
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const QChar measures = GnlPrm->OlcuBirimiTablodan;  // D: on the line, E: in a table
    const bool stays = TEditedRow{*form.KalemQ}.IsNew() || measures == 'D' || measures == 'E';
    TGnlKalem card;
    const bool known = !stays && GnlFat->KalemBulVeGetir(form.FGnlKalem.STra_KOD, 0, false, card, nullptr);
    return lines.KlmCvr(unit, known ? card : form.FGnlKalem);
}

// Who types only the code again leaves a box as its source agreed it.
void TLineInHand::CountInSameUnit(TComponent* unitField)
{
    if (!form.KalemQ->Active() || TEditedRow{*form.KalemQ}.IsNew() || form.FGnlKalem.STra_KOD.isEmpty()
        || (!unitField && HasSource()))
        return;
    if (const double size = SizeOnCard(uint8_t(Unit())); size != UnitFactor())
        CountIn(uint8_t(Unit()), size);
}

void TLineInHand::CountIn(uint8_t unit, std::optional<double> size)
{
    const bool byUser = size.has_value();
    const TGnlKalem before = byUser ? Record() : form.FGnlKalem;
    const TEditedRow row{*form.KalemQ};
    const TGnlKalem& stored = form.FEskiKalem;
    const double quantity = Goods();
    const bool asStored = !row.IsNew() && unit == stored.Olcubr && form.FGnlKalem.STra_KOD == stored.STra_KOD
        && quantity == ::Goods(stored) + stored.Stra_Exportmik && !HasGoodsAsTyped();
    const double factorBefore = asStored ? GnlFat->FGnlKalemler.KlmCvr(unit, stored) : UnitFactor();
    const std::optional<TFreeGoods> free = byUser ? TypedFreeGoods() : std::nullopt;
    if (size && unit >= 2 && unit <= 5)
        form.FGnlKalem.BrCevrim[unit - 1] = *size;
    SetUnit(unit);
    if (byUser)
        form.UnitBy = TUnitBy::User;
    const auto inNewUnit = [&](double goods) { return factorBefore != 0 ? InFirstUnit(goods * factorBefore) : goods; };
    // The numbers that were typed count in the new unit. A line that stood there already keeps its goods otherwise, but
    // its five boxes stay five where their size was put right.
    const bool typed = byUser && quantity != 0
        && (row.IsNew() || quantity == form.QuantityTyped
            || (asStored && RoundToDecimals(UnitFactor() - factorBefore, 8) != 0));
    if (typed) {
        Recount(inNewUnit(quantity));
        form.EditedPrice->KeepAmountAsSent(quantity);
        if (form.dbyapkod)
            for (TKombinasyonKalemRec& chosen : form.dbyapkod->KombKalemler)
                chosen.Miktar = inNewUnit(chosen.Miktar);
    }
    if (free)
        CountFreeGoods(*free);
    else if (byUser && row.IsNew() && HasSource()) {  // else a condition gives them
        const double had = FreeGoods();
        SetFreeGoods(form.Sources->FreeGoodsUpTo(inNewUnit(had), had));
    }
    const bool counted = typed && !form.FGnlKalem.STra_KOD.isEmpty();
    if (byUser && form.FGnlKalem.Olcubr != before.Olcubr && !form.FGnlKalem.STra_KOD.isEmpty()
        && NeededSession().Company().DetayliFiatListesi == 'E' && !unitPriceIsConverted.IsOn())
        form.EditedPrice->Follow(before);
    if (byUser && form.FGnlKalem.Olcubr != before.Olcubr)
        form.Sources->FollowReturnedUnit();
    if (counted && form.ConditionsApply() && !line_editor::ReturnsInvoice(form))
        form.Kosullar->TakeTermsOfQuantity();
    if (auto* picker = dynamic_cast<TRehberBtn*>(form.FindComponent("FarkliBirimRehBtn")))
        picker->SetEnabled(unit > 1);
}
