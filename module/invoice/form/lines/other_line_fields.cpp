// Unit, entry of the price, second quantity, and the second extra cost of the document.
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

static const TSpecialParam unitPriceIsConverted{
    "FATURA", "OZELFIYATCEVRIM", 43637, "The price of a variant is converted to the unit of the line too."};

void TGnlFatFrm::FarkliBirimChange(TComponent* sender)
{
    const auto unit = uint8_t(FarkliBirim->ItemIndex() + 1);
    if (KalemQ->Active() && unit > 0)
        sender ? CountIn(unit, SizeOnCard(unit)) : CountIn(unit);
}

// A saved line has the size that it was worked out with: the card may have been put right since. A new one has that of
// its source already, and what was measured for a line stays.
double TGnlFatFrm::SizeOnCard(uint8_t unit)
{
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const QChar measures = GnlPrm->OlcuBirimiTablodan;  // D: on the line, E: in a table
    const bool stays = TEditedRow{*KalemQ}.IsNew() || measures == 'D' || measures == 'E';
    TGnlKalem card;
    const bool known = !stays && GnlFat->KalemBulVeGetir(FGnlKalem.STra_KOD, 0, false, card, nullptr);
    return lines.KlmCvr(unit, known ? card : FGnlKalem);
}

// Who types only the code again leaves a box as its source agreed it.
void TGnlFatFrm::CountInSameUnit(TComponent* unitField)
{
    if (!KalemQ->Active() || TEditedRow{*KalemQ}.IsNew() || FGnlKalem.STra_KOD.isEmpty()
        || (!unitField && LineHasLinkedDocument()))
        return;
    const auto unit = uint8_t(TEditedRow{*KalemQ}.Integer("OLCUBR"));
    if (const double size = SizeOnCard(unit); size != Line->UnitFactor())
        CountIn(unit, size);
}

void TGnlFatFrm::CountIn(uint8_t unit, std::optional<double> size)
{
    const bool byUser = size.has_value();
    const TGnlKalem before = byUser ? LineInEditor(*this) : FGnlKalem;
    const TEditedRow row{*KalemQ};
    const TGnlKalem& stored = FEskiKalem;
    const double quantity = Line->Goods();
    const bool asStored = !row.IsNew() && unit == stored.Olcubr && FGnlKalem.STra_KOD == stored.STra_KOD
        && quantity == Goods(stored) + stored.Stra_Exportmik && quantity != QuantityTyped;
    const double factorBefore = asStored ? GnlFat->FGnlKalemler.KlmCvr(unit, stored) : Line->UnitFactor();
    const std::optional<TFreeGoods> free = byUser ? TypedFreeGoods() : std::nullopt;
    if (size && unit >= 2 && unit <= 5)
        FGnlKalem.BrCevrim[unit - 1] = *size;
    Line->SetUnit(unit);
    if (byUser)
        UnitBy = TUnitBy::User;
    const auto inNewUnit = [&](double goods) {
        return factorBefore != 0 ? Line->InFirstUnit(goods * factorBefore) : goods;
    };
    // The numbers that were typed count in the new unit. A line that stood there already keeps its goods otherwise, but
    // its five boxes stay five where their size was put right.
    const bool typed = byUser && quantity != 0
        && (row.IsNew() || quantity == QuantityTyped
            || (asStored && RoundToDecimals(Line->UnitFactor() - factorBefore, 8) != 0));
    if (typed) {
        Line->Recount(inNewUnit(quantity));
        Prices->KeepAmountAsSent(quantity);
        if (dbyapkod)
            for (TKombinasyonKalemRec& chosen : dbyapkod->KombKalemler)
                chosen.Miktar = inNewUnit(chosen.Miktar);
    }
    if (free)
        CountFreeGoods(*free);
    else if (byUser && row.IsNew()) {
        const double had = Line->FreeGoods();
        Line->SetFreeGoods(Sources->FreeGoodsUpTo(inNewUnit(had), had));
    }
    const bool counted = typed && !FGnlKalem.STra_KOD.isEmpty();
    if (byUser && FGnlKalem.Olcubr != before.Olcubr && !FGnlKalem.STra_KOD.isEmpty()
        && NeededSession().Company().DetayliFiatListesi == 'E' && !unitPriceIsConverted.IsOn())
        Prices->Follow(before);
    if (byUser && FGnlKalem.Olcubr != before.Olcubr)
        Sources->FollowReturnedUnit();
    if (counted && ConditionsApply() && !line_editor::ReturnsInvoice(*this))
        ApplyConditionOfQuantity();
    if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent("FarkliBirimRehBtn")))
        picker->SetEnabled(unit > 1);
}

void TGnlFatFrm::FiyatEnter(TComponent* Sender)
{
    if (Sender != Fiyat || !FarkliBirim || !KalemQ->Active())
        return;
    Units->Enter(Fiyat);
    if (Units->PriceFollowsSize())
        Fiyat->SelectAll();
}

void TGnlFatFrm::Miktar2Enter(TComponent*)
{
    if (CountsParcels())
        return MiktarEnter(Miktar2);
    const TEditedRow row{*KalemQ};
    if (ConvertedPriceExact.Value() == "T")
        row.Set("STHAR_GCMIK2", Line->Goods());
    Miktar2->SelectAll();  // what is typed takes the place of what came
}

bool TGnlFatFrm::FindSalesperson(TXQuery* query, const QString& code)
{
    return query->RecSQL(
        TXQuery::SQLWithNoLock("Select * From CARIPLASIYER Where PLASIYER_KODU = " + QuotedSQLStr(code)));
}

void TGnlFatFrm::SatKDVExit(TComponent*)
{
    if (const double rate = ParseAmount(SatKDV->Text()); rate > 100 || rate < 0)
        RefuseField(SatKDV, 9125);
}
