/*
 * Turns the header of a document into SQL conditions that find the rows naming it by its number,
 * and uses most of them to keep those rows in step. The conditions only describe rows: nothing
 * runs until a caller puts them in a statement. MakeStaleThoseThatName chooses them by kind and
 * passes them to RaiseVersions; it looks for the number in the header it is given, so it has to
 * run while the rows still hold that one. ChangesInArchive deals with deleted records and only
 * returns its statements, which the caller has to run.
 */
#include "module/invoice/document/storage/referring_lines.h"
#include "module/core/sql/document_lines.h"
#include "module/data/writing/deleted_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_query.h"

// Goods that are open again in their order stand on the other side.
SqlPiece DeliveriesOf(const TUstBilgiler& order, const char* line)
{
    // The <> between two conditions means that exactly one holds: a line on the order's own side
    // that is not marked as back to order, or one on the other side that is. Coalesce matters
    // here, since a NULL mark would make the whole test unknown and drop the line.
    return {Sql("%1.sthar_sipnum=%2 and (%1.sthar_gckod=%3)<>(coalesce(%1.i_yedek8,0)=%4 and %1.sthar_ftirsip in "
                "('1','2','3','4')) and %5",
        SqlPiece{line}, order.FatIrs_No, AltFatGC[order.FtIrSip], kBackToOrder,
        DeliveredFor(line + QString(".sube_kodu"), QString::number(order.Sube), QuotedKindCode(order.FtIrSip),
            QuotedSQLStr(order.FatIrs_No)))};
}

SqlPiece PurchasesFor(const TUstBilgiler& order, const QStringList& lines)
{
    const QString ofLines =
        " and inckeyno in (select refinckeyno from tblkalemdetay where tablotipi=2 and i_yedek2 in %1)";
    // An empty list sets no limit: all purchases for the order are meant, not none.
    return {Sql("sthar_ftirsip='7' and sthar_sipnum=%1", order.FatIrs_No) + AndBranchOfLines(order)
        + (lines.isEmpty() ? QString() : Sql(ofLines, lines))};
}

const char* ColumnOfOffer(TAltFat offer) { return IsRequest(offer) ? "ambar_kabulno" : "irsaliye_no"; }
static SqlPiece MadeOf(const TUstBilgiler& offer, TAltFat made)
{
    // The number alone is not enough: the second column must be above zero as well, so a row with
    // NULL or 0 there is left out. Column names go in as SqlPiece because they are SQL text and
    // not values.
    return {Sql("%1=%2 and %3>0 and sthar_ftirsip=%4 and sube_kodu=%5", SqlPiece{ColumnOfOffer(offer.FtIrSip)},
        offer.FatIrs_No, SqlPiece{IsRequest(offer.FtIrSip) ? "stra_irskont" : "i_yedek8"}, AltFatKod[made],
        offer.Sube)};
}
SqlPiece OrdersMadeOf(const TUstBilgiler& offer)
{
    // Depends on the order of TAltFat: every kind from afSatTalep on leads to afSSip. A new kind
    // has to be inserted on the right side of it.
    return MadeOf(offer, offer.FtIrSip >= afSatTalep ? afSSip : afASip);
}
SqlPiece OffersMadeOf(const TUstBilgiler& request)
{
    return MadeOf(request, request.FtIrSip == afSatTalep ? afSatTeklif : afAlTeklif);
}

SqlPiece InvoicedOfWaybill(const TUstBilgiler& waybill)
{
    // In these lines sthar_aciklama is compared with the customer's code, which keeps out a
    // waybill of the same number from someone else.
    return {Sql("irsaliye_no=%1 and sthar_ftirsip=%2 and sthar_aciklama=%3 and sube_kodu=%4", waybill.FatIrs_No,
        GoesOut(waybill.FtIrSip) ? '1' : '2', waybill.Cari.Kod, waybill.Sube)};
}

SqlPiece SentByTransfer(const TUstBilgiler& transfer)
{
    // The number could recur in another branch or kind, so the line that kalemistisna points to
    // must also belong to a transfer of this kind and branch.
    return {Sql("tablotipi=2 and sevkbelgeno=%1 and kalemistisna in (select inckeyno from tblsthar where"
                " sthar_ftirsip=%2 and sube_kodu=%3)",
        transfer.FatIrs_No, AltFatKod[transfer.FtIrSip], transfer.Sube)};
}

// Slips name no customer: what a waybill of that number weighed stays with it.
QString WeighingsOf(const TUstBilgiler& document)
{
    const TAltFat kind = document.FtIrSip;
    const bool waybill = IsWaybill(kind), out = kind == afSIrs || kind == afAmbarC;
    // The two weights tell the direction: ilk 5000 and son 12000 mean that goods were loaded and
    // went out. Equal weights count as coming in.
    return Sql("irsaliye_no=%1 and %2 and ", document.FatIrs_No, SqlPiece{out ? "son>ilk" : "son<=ilk"})
        + (waybill ? Sql("cari_kodu=%1", document.Cari.Kod)
                   : QString("not exists (select 1 from tblfatuirs w where w.ftirsip in ('3','4') and"
                             " w.fatirs_no=irsaliye_no and w.cari_kodu=tbltartimblg.cari_kodu)"));
}

void MakeStaleThoseThatName(const TUstBilgiler& document)
{
    const TAltFat kind = document.FtIrSip;
    // Not part of the chain below: an afSSip has its purchases raised here and its deliveries
    // after that.
    if (kind == afSSip)
        RaiseVersions("TBLSIPATRA", PurchasesFor(document));
    if (IsOrder(kind))
        RaiseVersions("TBLSTHAR", DeliveriesOf(document, "L"));
    else if (IsWaybill(kind))
        RaiseVersions("TBLSTHAR", InvoicedOfWaybill(document));
    else if (IsInvoice(kind))
        RaiseVersions("TBLSTHAR", LinesReturning(document));
    else if (kind == afDepo)
        RaiseVersions("TBLSIPATRA",
            {Sql("INCKEYNO In (Select refinckeyno From tblkalemdetay Where %1)", SentByTransfer(document))});
    else if (IsRequestOrOffer(kind)) {
        // A request can be named by offers and by orders, so both are raised; an offer only by
        // orders.
        if (IsRequest(kind))
            RaiseVersions("TBLTEKLIFTRA", OffersMadeOf(document));
        RaiseVersions("TBLSIPATRA", OrdersMadeOf(document));
    }
}

std::vector<std::string> ChangesInArchive(const TUstBilgiler& from, const TUstBilgiler& to, int deletedAs)
{
    const TAltFat kind = from.FtIrSip;
    const char* const branch = "tblsilinenkayitlar.sube_kodu";
    // Deliveries of an order may lie in another branch, so DeliveredFor decides for them. For
    // other kinds the branch must be the same.
    SqlPiece rows = IsOrder(kind)
        ? DeliveredFor(branch, QString::number(from.Sube), QuotedKindCode(kind), QuotedSQLStr(from.FatIrs_No))
        : SqlPiece{Sql("%1=%2", SqlPiece{branch}, int(from.Sube))};
    // Zero means that the document itself was not deleted, and sets no limit. With 50, record 49
    // is changed and record 51 is not.
    if (deletedAs)
        rows.text += Sql(" and inckeyno<%1", deletedAs);
    std::vector<std::string> statements;
    const auto follow = [&](const char* member, const QString& before, const QString& after, bool out) {
        // An empty or unchanged number gives no statement, so the result may be empty.
        if (!before.isEmpty() && before != after)
            statements.push_back(FollowInDeleted(
                {member, before, after, from.Cari.Kod, out ? QStringList{"1", "3"} : QStringList{"2", "4"}, rows}));
    };
    const bool out = GoesOut(kind);
    if (IsOrder(kind))
        follow("STra_SIPNUM", from.FatIrs_No, to.FatIrs_No, out);
    else if (IsWaybill(kind))
        follow("Irsaliyeno", from.FatIrs_No, to.FatIrs_No, out);
    else if (IsInvoice(kind)) {  // goods come back on the other side
        follow("IadeFaturaNo", from.FatIrs_No, to.FatIrs_No, !out);
        // A return may name the official number instead. If the new header has none, its plain
        // number takes the place: "G1" becomes "A2" when only FatIrs_No "A2" is filled.
        follow("IadeFaturaNo", from.Gib_Fatirs_No,
            to.Gib_Fatirs_No.isEmpty() ? QString(to.FatIrs_No) : QString(to.Gib_Fatirs_No), !out);
    }
    return statements;
}
