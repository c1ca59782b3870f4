// What the line in the editor takes of its source with the goods: the amounts that were agreed for each piece, a second
// quantity, and the packaging levy.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/lines/parcels.h"

double TLineSources::PiecesPerPaidNow() const
{
    const TEditedRow row{*form.KalemQ};
    TGnlKalem typed;
    typed.STra_GCMIK = row.Number("STHAR_GCMIK");
    typed.Stra_Exportmik = row.Number("EXPORTMIK");
    typed.STra_MALFISK = row.Number("STHAR_MALFISK");
    return PiecesPerPaid(typed);
}

// Paid pieces are worth what was agreed, however many free ones go, or come back, with them. 10 paid and 2 free ones,
// and 1 off each: that is 12 in all, and 1.2 for each paid one. With 4 free ones it still is 1.2, and so 12 / 14 =
// 0.857 off each of the 14.
void TLineSources::ShareWithFree()
{
    const double pieces = PiecesPerPaidNow(), before = std::exchange(piecesPerPaid, pieces);
    const TEditedRow row{*form.KalemQ};
    const bool isAgreed = !row.Text("STHAR_SIPNUM").isEmpty()
        || (GnlFat->IsFatura() && !row.Text("IRSALIYE_NO").isEmpty()) || line_editor::ReturnsInvoice(form);
    if (pieces == before || !isAgreed || (form.Feed->IsFeeding() && !Orders->IsSplitting()))
        return;
    ShareDiscount(before / pieces);
    ShareSpecialTax(before);
    form.PriceFields->ShowAmount();
}

void TLineSources::ShareDiscount(double change)
{
    if (form.FGnlKalem.Isk_Flag != itTutar)
        return;
    const TEditedRow row{*form.KalemQ};
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
    row.Restate("STHAR_SATISK", RoundToDecimals(row.Number("STHAR_SATISK") * change, 8));
    detail.Iskonto1DovTut *= change;
    Put(form.Iskonto1, detail.IskontoDovTip ? detail.Iskonto1DovTut : row.Number("STHAR_SATISK"));
}

// The price of a paid piece may hold the tax of the free ones.
void TLineSources::ShareSpecialTax(double piecesPerPaidBefore)
{
    if (form.FGnlKalem.OtvFlag == 0)
        return;
    TGnlKalem typed = form.Line->Record();
    const double price = typed.STra_BF;
    FollowFreeGoods(*GnlFat, typed, piecesPerPaidBefore);
    if (typed.STra_BF != price)
        TakePrice(typed, false);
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
    const bool returned = quantityChanged && line_editor::ReturnsInvoice(form);
    if (returned)
        TakeReturnedLevy();
    const TEditedRow row{*form.KalemQ};
    const bool takesSecond = quantityChanged && GnlPrm->IKINCI_MIKTAR_GIRILS == 'E' && !form.FGnlKalem.KoliStok,
               takesLevy = GnlPrm->GEKAPUYGULAMASI && !returned;
    const TSource source = GnlFat->IsFatura() && !row.Text("IRSALIYE_NO").isEmpty() ? Waybill : Order;
    if (AltFat >= afDepo || !(takesSecond || takesLevy) || row.Text(FieldsOf(source).numberColumn).isEmpty())
        return;
    const std::optional<int> shared = SharingLine(source);
    if (!shared)
        return;
    TSourceParts parts(*GnlFat, KindOf(source));
    parts.ReadWithoutOwn({*shared});
    TGnlKalem pieces;
    pieces.STra_GCMIK = row.Number("STHAR_GCMIK");
    pieces.STra_MALFISK = row.Number("STHAR_MALFISK");
    parts.TakeLine(pieces, *shared);
    if (takesSecond && pieces.STra_GCMIK2 != 0)
        row.Set("STHAR_GCMIK2", pieces.STra_GCMIK2);
    if (takesLevy)
        form.Line->SetLevy(pieces.KalemDetay);
}
