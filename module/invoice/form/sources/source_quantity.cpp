// How many goods the line in the editor takes of its source, and in which unit.
#include "module/core/format/numbers.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/form/sources/unnamed_orders.h"

// A line that was there before keeps its quantity, unless it bills a waybill.
bool TLineSources::TakesGoodsOf(TSource source) const { return TEditedRow{*form.KalemQ}.IsNew() || source == Waybill; }

void TLineSources::TakeGoods(TSource source, const TOpenLine& openLine, const TGnlKalem& agreed, const TLinks& former)
{
    rest = {openLine.goods, openLine.freeGoods};
    TakeSizeOfUnit(agreed);
    CountAsSource(agreed);
    SellFreeGoodsOf(former);
    const double goods = form.Line->Goods();
    const bool staysTyped = goods > 0 && goods <= openLine.Pieces() && form.Line->HasGoodsAsTyped(),
               isOfSizes = form.dbyapkod && !form.dbyapkod->KombKalemler.empty();  // each finds its own source line
    if (TakesGoodsOf(source) && !staysTyped && (!isOfSizes || Orders->IsSplitting())) {
        TakeQuantity(openLine.goods, openLine.freeGoods);
        TakeUnit(agreed);
    } else if (!isOfSizes && !Orders->IsSplitting() && !form.Line->TypedFreeGoods())  // as if the quantity came later
        form.Line->SetFreeGoods(openLine.freeGoods);
    TakeAsFree(openLine);
}

// ---- Its unit

// An order has 5 boxes of 12 lamps, and the line takes 3 of them: it holds 36 pieces, and shows 3 boxes.
//     TakeSizeOfUnit    the card says by now that a box holds 10, and the line has 30 pieces: 3 boxes are 36 of them
//     CountAsSource     3 was typed for cups, which their order counts in pieces, and the code is put right to lamps:
//                       3 of what the lamps are counted in are 36 pieces
//     TakeUnit          the line is counted in boxes from then on, unless somebody has said in what

void TLineSources::TakeSizeOfUnit(const TGnlKalem& source)
{
    const int unit = source.Olcubr;
    if (unit < 2 || unit > 5 || source.CEVRIM <= 0)
        return;
    const double boxes = form.Line->Said();
    const double before = std::exchange(form.FGnlKalem.BrCevrim[unit - 1], source.CEVRIM);
    if (before != source.CEVRIM && form.Line->Unit() == unit
        && !Orders->IsSplitting())  // else it is counted out already
        form.Line->Recount(form.Line->InFirstUnit(boxes));
}

void TLineSources::CountAsSource(const TGnlKalem& source)
{
    if (form.UnitBy != TUnitBy::FormerSource)
        return;
    form.UnitBy = TUnitBy::Stock;
    const std::optional<TLineVisit::TFreeGoods> free = form.Line->TypedFreeGoods();
    const double number = form.Line->Said();
    TakeUnit(source);
    form.Line->Recount(form.Line->InFirstUnit(number));
    if (free)
        form.Line->CountFreeGoods(*free);
}

// A quantity that several orders serve has its unit already. Only a box that is parted between them, 7 lamps of one and
// 5 of the other, counts as each of them does.
void TLineSources::TakeUnit(const TGnlKalem& source)
{
    const double count = form.Line->Said();
    const bool isWhole = form.Line->Unit() <= 1 || RoundToDecimals(count, 6) == RoundToDecimals(count, 0),
               hasUnit = Orders->IsSplitting() ? isWhole : form.UnitNamed();
    if (form.FarkliBirim && source.Olcubr >= 1 && source.Olcubr <= 5 && !hasUnit)
        form.Line->SetUnit(source.Olcubr);
}

// ---- Its goods

void TLineSources::TakeQuantity(double goods, double freeGoods)
{
    const TEditedRow row{*form.KalemQ};
    const bool parcel = form.FGnlKalem.KoliStok, abroad = !parcel && form.Line->IsHeldApart();
    row.Set(parcel ? "STHAR_GCMIK2" : abroad ? "EXPORTMIK" : "STHAR_GCMIK", goods);
    row.Set(parcel ? "KKMALF" : "STHAR_MALFISK", freeGoods);
    if (abroad)
        row.Set("STHAR_GCMIK", 0.0);
}

// Nobody pays for what is typed of free goods.
void TLineSources::TakeAsFree(const TOpenLine& openLine)
{
    const double typed = form.Line->Goods();
    if (!openLine.OnlyFree() || typed <= 0)
        return;
    TakeQuantity(0, std::min(typed, openLine.freeGoods));
    if (typed > openLine.freeGoods)
        form.Report(Msg(2039, "Open free goods") + ": " + FormatAmount(openLine.freeGoods) + "\r\n"
            + Msg(1732, "The quantity entered is larger."));
}

// Free goods came from a source that holds no others. Without it, or with another one, they are sold.
void TLineSources::SellFreeGoodsOf(const TLinks& former)
{
    const double free = form.Line->FreeGoods();
    if (free <= 0 || form.Line->Goods() != 0)
        return;
    if (const std::optional<TOpenLine> source = Linked(former); source && source->OnlyFree())
        TakeQuantity(free, 0);
}

void TLineSources::TakeTyped()
{
    const bool free = form.Line->FreeGoods() > 0;
    if (const std::optional<TOpenLine> source = free ? Linked(taken) : std::nullopt)
        TakeAsFree(*source);
}
