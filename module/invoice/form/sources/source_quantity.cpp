// How many goods the line in the editor takes of its source, in which unit, and what goes by that.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/parcels.h"

// A line that was there before keeps its quantity, unless it bills a waybill.
bool TLineSources::TakesGoodsOf(TSource source) const { return TEditedRow{*form.KalemQ}.IsNew() || source == Waybill; }

void TLineSources::TakeGoods(TSource source, const TOpenLine& openLine, const TGnlKalem& agreed, const TLinks& former)
{
    TakeSizeOfUnit(agreed);
    CountAsThere(agreed);
    SellFreeGoodsOf(former);
    const double goods = form.Line->Goods();
    const bool staysTyped = goods > 0 && goods <= openLine.Pieces() && form.Line->HasGoodsAsTyped(),
               isOfSizes = form.dbyapkod && !form.dbyapkod->KombKalemler.empty();  // each finds its own source line
    if (TakesGoodsOf(source) && !staysTyped && (!isOfSizes || Orders->IsSplitting())) {
        TakeQuantity(openLine.goods, openLine.freeGoods);
        TakeUnit(agreed);
    }
    TakeAsFree(openLine);
}

// ---- Its unit

// Goods count as they did in their source, unless somebody has said in what. A quantity that several orders serve has
// its unit already; only a box that is parted between them counts as each of them does.
void TLineSources::TakeUnit(const TGnlKalem& source)
{
    const double count = form.Line->Said();
    const bool whole = form.Line->Unit() <= 1 || RoundToDecimals(count, 6) == RoundToDecimals(count, 0);
    if (form.FarkliBirim && source.Olcubr >= 1 && source.Olcubr <= 5
        && !(Orders->IsSplitting() ? whole : form.UnitNamed()))
        form.Line->SetUnit(source.Olcubr);
}

// What was typed for other goods, beside their source, is so many of these as they are counted here.
void TLineSources::CountAsThere(const TGnlKalem& source)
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

// A box is as large as it was there, whatever the card says by now. One that was typed before is such a box, and so is
// one whose unit is chosen later.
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

// ---- What goes by them

double TLineSources::PiecesForEachPaidNow() const
{
    const TEditedRow row{*form.KalemQ};
    TGnlKalem typed;
    typed.STra_GCMIK = row.Number("STHAR_GCMIK");
    typed.Stra_Exportmik = row.Number("EXPORTMIK");
    typed.STra_MALFISK = row.Number("STHAR_MALFISK");
    return PiecesForEachPaid(typed);
}

// However many free pieces go, or come back, with those that are paid for: these are worth what was agreed. Of 10 with
// 2 free ones, 1 off a piece is 1.2 off each that is paid for. With 4 free ones 0.857 off a piece are so much.
void TLineSources::ShareWithFree()
{
    const double pieces = PiecesForEachPaidNow(), before = std::exchange(piecesInPrice, pieces);
    TGnlKalem& line = form.FGnlKalem;
    const TEditedRow row{*form.KalemQ};
    const bool agreed = !row.Text("STHAR_SIPNUM").isEmpty()
        || (GnlFat->IsFatura() && !row.Text("IRSALIYE_NO").isEmpty()) || line_editor::ReturnsInvoice(form);
    if (pieces == before || !agreed || (form.Feed->IsFeeding() && !Orders->IsSplitting()))
        return;
    if (line.Isk_Flag == itTutar) {
        row.Restate("STHAR_SATISK", RoundToDecimals(row.Number("STHAR_SATISK") * (before / pieces), 8));
        line.KalemDetay.Iskonto1DovTut *= before / pieces;
        Put(form.Iskonto1, line.KalemDetay.IskontoDovTip ? line.KalemDetay.Iskonto1DovTut : row.Number("STHAR_SATISK"));
    }
    if (line.OtvFlag != 0) {
        TGnlKalem typed = form.Line->Record();
        const double price = typed.STra_BF;
        FollowFreeGoods(*GnlFat, typed, before);
        if (typed.STra_BF != price)
            TakePrice(typed, false);
    }
    form.Price->ShowAmount();
}

// The source line that has a second quantity or a packaging levy (GEKAP), which go by its pieces. Of a waybill the
// document may hold some already. None: it has neither.
std::optional<int> TLineSources::SharingLine(TSource source) const
{
    const TEditedRow row{*form.KalemQ};
    const TFields fields = FieldsOf(source);
    const TAltFat kind = KindOf(source);
    const QString held = source == Waybill
        ? Sql("L.STHAR_FTIRSIP In %1 And L.IRSALIYE_NO = %2", SetAsideKinds(GnlFat->IsSatisTarafi()),
            QString(GnlFat->Ust.FatIrs_No))
        : "False";
    if (!form.Query2->RecSQL(
            Sql("Select L.INCKEYNO From %1 L Left Join TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And"
                " D.TABLOTIPI = %2 Where L.FISNO = %3 And L.%4 = %5 And (L.STHAR_FTIRSIP = %6 Or %7)"
                " And L.STHAR_ACIKLAMA = %8 And L.SUBE_KODU = %9 And (D.GEKAPTUTAR > 0 Or L.STHAR_GCMIK2 > 0)",
                SqlPiece{KalemTablosu(kind)}, BelgeTipiGrubu(QChar(AltFatKod[kind])), row.Text(fields.numberColumn),
                SqlPiece{fields.lineColumn}, row.Integer(fields.lineColumn), AltFatKod[kind], SqlPiece{held},
                QString(GnlFat->Ust.Cari.Kod), NeededSession().Branch())))
        return {};
    return form.Query2->Fields(0).AsInteger();
}

// What the source has for the pieces that stand here. A second quantity that was typed stays with its quantity.
void TLineSources::TakeShares(bool quantityChanged)
{
    ShareWithFree();
    const TEditedRow row{*form.KalemQ};
    const bool takesSecond = quantityChanged && GnlPrm->IKINCI_MIKTAR_GIRILS == 'E' && !form.FGnlKalem.KoliStok,
               takesLevy = GnlPrm->GEKAPUYGULAMASI;
    if (takesLevy && quantityChanged && line_editor::ReturnsInvoice(form))
        return TakeReturnedLevy();
    const TSource source = GnlFat->IsFatura() && !row.Text("IRSALIYE_NO").isEmpty() ? Waybill : Order;
    if (AltFat >= afDepo || !(takesSecond || takesLevy) || row.Text(FieldsOf(source).numberColumn).isEmpty())
        return;
    const std::optional<int> shared = SharingLine(source);
    if (!shared)
        return;
    TSourceParts parts(*GnlFat, KindOf(source));
    parts.ReadAgain({*shared});
    TGnlKalem pieces;
    pieces.STra_GCMIK = row.Number("STHAR_GCMIK");
    pieces.STra_MALFISK = row.Number("STHAR_MALFISK");
    parts.TakeLine(pieces, *shared);
    if (takesSecond && pieces.STra_GCMIK2 != 0)
        row.Set("STHAR_GCMIK2", pieces.STra_GCMIK2);
    if (takesLevy)
        form.Line->SetLevy(pieces.KalemDetay);
}
