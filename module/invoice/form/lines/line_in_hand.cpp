#include "module/invoice/form/lines/line_in_hand.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/lines/line_list.h"

static const char* FreeGoodsColumn(const TGnlFatFrm& form) { return form.CountsParcels() ? "KKMALF" : "STHAR_MALFISK"; }

double TLineInHand::Goods() const { return TEditedRow{*form.KalemQ}.Number(form.QuantityColumn()); }
void TLineInHand::SetGoods(double goods) const { TEditedRow{*form.KalemQ}.Set(form.QuantityColumn(), goods); }

void TLineInHand::Recount(double goods) const
{
    const bool typed = Goods() == form.QuantityTyped;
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
