// Goods given free with a line.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/editor/editor_fields.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/sources/line_sources.h"

TFreeGoodsFields::TFreeGoodsFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.Malfazlasi->OnEnter = Method(this, &TFreeGoodsFields::MalfazlasiEnter);
    form.Malfazlasi->OnExit = Method(this, &TFreeGoodsFields::MalfazlasiExit);
    form.KoliMalFazlasi->OnEnter = Method(this, &TFreeGoodsFields::MalfazlasiEnter);
    form.KoliMalFazlasi->OnExit = Method(this, &TFreeGoodsFields::KoliMalFazlasiExit);
    form.KonVerOran->OnExit = Method(this, &TFreeGoodsFields::KonVerOranExit);
}

void TFreeGoodsFields::MalfazlasiEnter(TComponent* field)
{
    if (!HasLine() || !form.FarkliBirim)
        return;
    auto* const number = static_cast<TDBNumber*>(field);
    // The text is selected after Units has dealt with the field, so that the selection covers what
    // is shown then.
    form.Units->Enter(number);
    number->SelectAll();
}

void TFreeGoodsFields::MalfazlasiExit(TComponent*)
{
    if (!HasLine())
        return;
    form.Units->Leave(form.Malfazlasi);
    // Free goods alone are enough, and so is a quantity without free goods; the user is asked only
    // if the three together come to 0.
    const bool nothing = row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK") + row.Number("EXPORTMIK") == 0;
    // The question stands last, so it appears only if the conditions before it hold. If it returns
    // true, the rest of the exit is skipped.
    if (nothing && GnlPrm->MIKKONT == 'E' && GnlFat->Ust.Yedek != 'M' && !form.ParamFlagSet()
        && form.ControlOrderCheck(form.Malfazlasi) && form.AskForMissing(form.Malfazlasi, 9150))
        return;
    // The free goods are settled first, then the shares of the sources, and then the price runs
    // through its own exit handler, as if its field had been left.
    form.Line->LeaveFreeGoods("STHAR_MALFISK");
    form.Sources->TakeShares(false);
    form.PriceFields->FiyatExit(form.Malfazlasi);
    // The number is already in the row at this point; the warning and the focus ask the user to
    // correct it there.
    if (!CoversDelivered()) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(1739, "The free goods cannot be less than what"));
        return FocusAndSelect(form.Malfazlasi, true);
    }
    WarnOfNegativeBalance();
    // A new line for which that flag is set does not ask for serials from here.
    const bool askedBySplit = form.FFifoSipBulundu && row.IsNew();
    if (!askedBySplit)
        form.Extras->AskSerials();
}

bool TFreeGoodsFields::CoversDelivered()
{
    const double free = row.Number("STHAR_MALFISK");
    // Only a stored line of an approved order with free goods is checked; the others pass.
    if (!GnlFat->Onaylandimi() || !IsOrder(AltFat) || row.IsNew() || free <= 0)
        return true;
    return form.CheckProcessedQuantity(false, true, form.FEskiKalem.IncKeyNo, free);
}

void TFreeGoodsFields::WarnOfNegativeBalance()
{
    const double free = row.Number("STHAR_MALFISK");
    if (free == 0 || GnlPrm->EKSI_BAKIYE_GOSTERIM != 'E' || !GoesOut(AltFat) || form.Balance->SharesBalance())
        return;
    const QString stock = row.Text("STOK_KODU");
    double left = GnlFat->KalemBakiye(false, *form.Query2, stock, row.Integer("SUBE_KODU"), row.Integer("DEPO_KODU"),
        row.Text("YAPKOD"), form.Balance->IsReserved(row.Text("STHAR_SIP_TURU")), false);
    // The balance already counts what the stored line took, so that is given back first. With 10
    // left and 4 taken before, 12 now leave 2 and 15 leave -1.
    const double taken = row.Number("STHAR_GCMIK") + free,
                 old = TakenBefore(form, row.IsNew(), stock, row.Text("YAPKOD"), row.Integer("DEPO_KODU"));
    left += old - taken;
    // The old warning goes first, so that a corrected quantity clears it even if no new one
    // follows.
    form.Balance->Warnings.remove(stock);
    // Rounded, so that a tiny remainder of the subtraction does not pass for a shortage.
    if (RoundToDecimals(left, 8) >= 0 || taken <= old)  // who gives some back makes it no worse
        return;
    const QString figure =
        form.SBakiye ? FormatAmount(left, {.decimals = GnlFat->NDSVal[ndstMiktar]}) + ' ' : QString();
    form.Balance->Warn(stock, figure + Msg(1729, "is left in stock: the balance becomes"));
}

// A line of parcels, whose quantity field is closed, needs parcels or free parcels.
void TFreeGoodsFields::KoliMalFazlasiExit(TComponent*)
{
    if (!HasLine())
        return;
    form.Units->Leave(form.KoliMalFazlasi);
    form.Line->LeaveFreeGoods("KKMALF");
    // Where the quantity field is open, an empty line is not asked about here.
    if (!form.ParamFlagSet() || GnlPrm->MIKKONT != 'E' || form.Miktar->Enabled())
        return;
    if (row.Number("STHAR_GCMIK2") == 0 && row.Number("KKMALF") == 0)
        form.AskForMissing(form.KoliMalFazlasi, 9150);
}

// The rate of the accommodation tax is kept where other lines keep that of their customs duty.
void TFreeGoodsFields::KonVerOranExit(TComponent*)
{
    const double rate = ParseAmount(form.KonVerOran->Text());
    // Both 0 and 100 are accepted. A refused rate is not stored, so the detail keeps its former
    // one.
    if (rate < 0 || rate > 100)
        return form.RefuseField(form.KonVerOran, 9155);
    form.FGnlKalem.KalemDetay.AccommodationRate = rate;
}
