#include "module/invoice/form/lines/shown_units.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"

void TShownUnits::Enter(const TWinControl* field)
{
    if (field == form.Fiyat || field == form.DovFiyat)
        KeepPriceOfUnit(field == form.DovFiyat);
    if (form.FarkliBirim && edited && field != edited && edited == form.Line->GoodsField() && form.Line->Goods() != 0)
        form.FarkliBirim->SetItemIndex(0);  // it names the unit in which the quantity stands
    Show(field);
}

void TShownUnits::Leave(const TWinControl* field)
{
    if (field != edited)
        return;
    Show(nullptr);
    if (field && field == form.Miktar && IsTimber()) {
        const TEditedRow row{*form.KalemQ};
        row.Restate("STHAR_GCMIK", RoundToDecimals(row.Number("STHAR_GCMIK"), GnlFat->NDSVal[ndstMiktar]));
    }
}

void TShownUnits::Show(const TWinControl* field)
{
    edited = field;
    const TFactors shown = While(field);
    const auto show = [&](const char* column, double factor) {
        if (TField* each = form.KalemQ->FindField(column))
            ShowTimes(*each, factor);
    };
    const char* const counted = form.Line->GoodsColumn();
    for (const char* column : {"STHAR_GCMIK", "EXPORTMIK", "STHAR_GCMIK2"})
        show(column, qstrcmp(column, counted) ? 1 : shown.goods);
    for (const char* column : {"STHAR_MALFISK", "KKMALF"})
        show(column, shown.freeGoods);
    show("STHAR_BF", shown.price);
    show("STHAR_DOVFIAT", shown.foreign);
    if (std::exchange(named, shown.named) || named)
        ShowCaptions();
}

TShownUnits::TFactors TShownUnits::While(const TWinControl* field) const
{
    TFactors shown;
    const double unit = form.Line->UnitFactor();
    const bool ofGoods = field && field == form.Line->GoodsField();
    if (!field || unit == 0 || !(form.FarkliBirim || (ofGoods && form.UnitNamed())))
        return shown;
    const bool pricesFollow = form.FarkliBirim && form.FFiyatOlcuBirimeGoreDegissin
        && TEditedRow{*form.KalemQ}.Integer("OLCUBR") != 1;
    if (ofGoods) {
        shown.goods = IsTimber() ? 1 / unit : unit;
        shown.named = pricesFollow || !form.FarkliBirim;
        if (pricesFollow)
            shown.price = shown.foreign = 1 / unit;
    } else if (field == form.Malfazlasi || field == form.KoliMalFazlasi)
        shown.freeGoods = unit;
    else if ((field == form.Fiyat || field == form.DovFiyat) && PriceFollowsSize()) {
        shown.named = pricesFollow;
        if (pricesFollow)
            shown.goods = unit;
        CountPrice(field == form.DovFiyat, unit, shown);
    } else if (field == form.Fiyat && KeepsPriceOfUnit(false))
        shown.price = 1 / unit;
    else if (field == form.DovFiyat && KeepsPriceOfUnit(true))
        shown.foreign = 1 / unit;
    return shown;
}

// In the unit of the line, or in that which the price was chosen for. The first price of a new line is that of a piece.
void TShownUnits::CountPrice(bool foreign, double unit, TFactors& shown) const
{
    const int priceUnit = TEditedRow{*form.KalemQ}.Integer("LISTE_FIAT");
    if (GnlPrm->C_Yedek9 == 'E' && GnlPrm->OlcuBirimiTablodan != 'D') {
        if (!form.FYeniKalemdeFiyatiBozma || form.FFiyatOlcuBirimeGoreDegissin)
            shown.price = shown.foreign = 1 / unit;
    } else if (priceUnit >= 2 && priceUnit <= 5)
        if (const double size = form.FGnlKalem.BrCevrim[priceUnit - 1]; size != 0)
            (foreign ? shown.foreign : shown.price) = 1 / size;
}

// Timber is counted the other way round: a dimension stands for several pieces.
bool TShownUnits::IsTimber() const
{
    return GnlPrm->kereste == 'E' && GnlPrm->EBAT_GIRILECEK == 'E' && IsTradeKind(GnlFat->Ust.FtIrSip)
        && !form.Line->IsHeldApart() && !form.Line->CountsParcels()
        && !TEditedRow{*form.KalemQ}.Text("EKALAN").isEmpty();
}

// ---- Units that are measured

bool TShownUnits::PriceFollowsSize() const
{
    return !PriceStaysWithSize.IsOn() || TEditedRow{*form.KalemQ}.IsNew()
        || form.LineCodeChanged(form.FGnlKalem.STra_KOD);
}

bool TShownUnits::KeepsPriceOfUnit(bool foreign) const
{
    const TEditedRow row{*form.KalemQ};
    return !PriceFollowsSize() && row.Integer("LISTE_FIAT") != form.FEskiKalem.Fiat_birimi
        && (foreign || row.Number("STHAR_DOVFIAT") == 0);
}

// A price that nobody has touched since is that of the unit as it was opened.
void TShownUnits::KeepPriceOfUnit(bool foreign) const
{
    const TEditedRow row{*form.KalemQ};
    const TGnlKalem& stored = form.FEskiKalem;
    const char* const column = foreign ? "STHAR_DOVFIAT" : "STHAR_BF";
    const double size = GnlFat->FGnlKalemler.KlmCvr(uint8_t(row.Integer("OLCUBR")), stored),
                 now = form.Line->UnitFactor();
    if (KeepsPriceOfUnit(foreign) && size != 0 && now != 0 && size != now
        && row.Number(column) == (foreign ? stored.STra_DOVFIAT : stored.STra_BF))
        row.Set(column, row.Number(column) / size * now);
}

// ---- Captions

void TShownUnits::ShowCaptions() const
{
    const int number = TEditedRow{*form.KalemQ}.Integer("OLCUBR");
    const QString name = named && number >= 1 && number <= 5 ? '(' + form.FGnlKalem.OBR[number] + ')' : QString();
    const TWinControl* const quantity = form.Line->GoodsField();
    const struct {
        const TWinControl* field;
        int text;
    } captions[] = {
        {quantity, form.Line->CountsParcels() ? 502 : 501}, {form.Fiyat, 933}, {form.DovFiyat, named ? 5689 : 1614}};
    for (const auto& [field, text] : captions)  // where no unit is asked for, prices are those of a piece
        if (named && !form.FarkliBirim && field != quantity)
            continue;
        else if (auto* label = field ? dynamic_cast<TLabel*>(form.FindComponent(LabelNameOf(field->Name()))) : nullptr)
            label->SetCaption(GetModuleMessageText(text, 1) + name);
}
