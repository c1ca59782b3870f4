/*
 * Works out how much of a contract's amount is left. GetConnectionBalance puts the fragment from
 * ConnectionAmountSql into one query over the stock movements and then, when asked, takes off what
 * the lines from GetOrderDeliveryList have still to deliver, under the same TBaglantiSorgusu.
 * ContractLock only returns the text of a locking statement: whoever relies on the rest has to run
 * it in its own transaction first. CheckConnectionSide stands apart and tells whether a contract
 * is active and meant for a sale or a purchase.
 */
#include "module/stock/connection_balance.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/document_lines.h"

// An invalid day gives an empty piece, so the query has no upper limit then. The limit itself is
// inclusive. The column goes in as raw SQL, so it must be a name from the code, not typed text.
static QString UpTo(const char* column, const QDateTime& day)
{
    return day.isValid() ? Sql(" and %1<=%2", SqlPiece{column}, day) : QString();
}

static const TSpecialParam deliveredOfOrderLine{
    "FATURA", "SIPBAGLANTITESLIM", 43542, "What was delivered of a contract comes from its order lines"};

std::vector<TSipTeslimRec> GetOrderDeliveryList(const TBaglantiSorgusu& wanted)
{
    // The order line keeps its own count of what was delivered; the movements also tell it for an earlier day. An order
    // that nobody has finished holds nothing.
    const QString delivered = deliveredOfOrderLine.IsOn()
        ? "select o.firma_dovtut miktar, o.firma_dovmal bedelsiz"
        : "select sum(m.sthar_gcmik+coalesce(m.exportmik,0)) miktar, sum(m.sthar_malfisk) bedelsiz from tblsthar m"
          " where m.sthar_sipnum=o.fisno and m.stra_sipkont=o.stra_sipkont and m.sthar_gckod=o.sthar_gckod"
          " and m.baglanti_no>0 and m.baglanti_no=o.baglanti_no and "
            + DeliveredFor("m.sube_kodu", "o.sube_kodu", "o.sthar_ftirsip", "o.fisno").text
            + UpTo("m.sthar_tarih", wanted.until);
    // Both forms of the inner select give exactly one row for an order line, since a sum without
    // "group by" returns a row even when nothing matches. So no line is doubled, and one without
    // deliveries stays in the list. The coalesce lets a line with a null sthar_htur count as 'H';
    // a bare comparison with 'K' would drop it.
    const CachedRows rows(Database().run(
        Sql("select o.*, %6 net, d.miktar teslim, d.bedelsiz from tblsipatra o left join lateral (%1) d on true"
            " where o.baglanti_no>0 and o.baglanti_no=%2 and o.sthar_gckod=%3 and o.sube_kodu=%4"
            " and coalesce(o.sthar_htur,'H')<>'K'%5 and not exists (select from tblsipamas h where %7 and"
            " h.update_kodu='Y') order by o.fisno, o.stra_sipkont",
            SqlPiece{delivered}, wanted.BaglantiNo, wanted.GCKod, NeededSession().Branch(),
            SqlPiece{UpTo("o.sthar_tarih", wanted.until)}, NetPriceOf("o", 2), LinesOfHeader("o", "h"))
            .toStdString()));
    std::vector<TSipTeslimRec> lines;
    for (int row = 0; row < rows.RowCount(); row++) {
        const auto number = [&](const char* column) { return rows.Float(column, row); };
        // The columns include the free goods, the record keeps them apart: 110 ordered with 10
        // free and 55 delivered with 5 free become 100, 10, 50 and 5.
        lines.push_back({.StokKodu = rows.Text("STOK_KODU", row),
            .FisNo = rows.Text("FISNO", row),
            .SipKont = rows.Integer("STRA_SIPKONT", row),
            .IncKeyNo = rows.Integer("INCKEYNO", row),
            .SiparisMiktar = number("STHAR_GCMIK") - number("STHAR_MALFISK"),
            .MalFazlasi = number("STHAR_MALFISK"),
            .TeslimMiktar = number("TESLIM") - number("BEDELSIZ"),
            .TeslimMalFazlasi = number("BEDELSIZ"),
            .BrutFiyat = number("STHAR_BF"),
            .IskontoluFiyat = number("NET"),
            .Kdv = number("STHAR_KDV")});
    }
    return lines;
}

// The empty select list fetches nothing; the statement is there for its row lock. "For no key
// update" makes others who ask for the same lock wait, but still lets foreign key checks on the
// contract through. A number without a row locks nothing.
std::string ContractLock(int number)
{
    return Sql("select from tblbaglanti where baglantino=%1 for no key update", number).toStdString();
}

// Gives a scalar subquery that fits into a select list. With a tutar of 1000 and a devirkap of 200
// it yields 800, and a null devirkap takes off nothing. The outer coalesce turns a missing row
// into 0. A contract without a branch reads as -1 and so matches in every branch.
QString ConnectionAmountSql(int BaglantiNo)
{
    const TBasisClass& session = NeededSession();
    const QString branch =
        session.Company().MerkezMi ? "" : Sql(" and coalesce(sube_kodu,-1) in (-1,%1)", session.Branch());
    return Sql("coalesce((select tutar-coalesce(devirkap,0) from tblbaglanti where baglantino=%1%2),0)", BaglantiNo,
        SqlPiece{branch});
}

// A price difference counts with its amount, on the side of its document. A line that stands for goods of a waybill
// counts from the moment when the waybill no longer does: an invoice sets it aside after its own save.
double GetConnectionBalance(const TBaglantiSorgusu& wanted)
{
    // This part limits all movements, the returns too. What is gathered in "counted" goes only to
    // the goods of the contract's own side and to the price differences.
    const QString scope = UpTo("sthar_tarih", wanted.until)
        + (wanted.ownBranchOnly ? Sql(" and sube_kodu=%1", NeededSession().Branch()) : QString());
    QString counted = wanted.from.isValid() ? Sql(" and sthar_tarih>=%1", wanted.from) : QString();
    // "Is not true" also keeps the rows where a comparison gives null. A plain "not" would drop a
    // movement without a customer from the sum.
    if (const auto& own = wanted.without; !own.Numbers.isEmpty())
        counted += Sql(" and (sthar_htur='H' and sthar_ftirsip=%1 and sthar_aciklama=%2 and fisno in %3) is not true",
            own.Kind, own.Customer, own.Numbers);
    // From an amount of 5000, ten pieces at a net 100 with 20 percent VAT take 1200, and two that
    // come back return 240, which leaves 4040. A price difference ('E') ignores the quantity and
    // the sign of its price; its document kind alone decides the side. Without the coalesce around
    // the sum, a contract with no movements would have a null rest.
    const QString sql = Sql(
        "select %5"
        " - coalesce((select sum((1+coalesce(sthar_kdv,0)/100) * case when sthar_htur='E'"
        "   then abs(%6) * case when (sthar_ftirsip in ('1','3'))=(%2='C') then 1 else -1 end"
        "   else %6*sthar_gcmik * case when sthar_gckod=%2 then 1 else -1 end end)"
        "  from tblsthar m where baglanti_no>0 and baglanti_no=%1%3"
        "  and ((sthar_gckod=%2 and sthar_htur between 'H' and 'K'%4"
        "    and not exists (select 1 from tblsthar w where w.inckeyno=m.irs_inckeyno and w.sthar_htur='H'))"
        "   or (sthar_gckod<>%2 and sthar_htur in ('L','M'))"
        "   or (sthar_htur='E' and sthar_ftirsip in ('1','2','3','4')%4))),0) kalan",
        wanted.BaglantiNo, wanted.GCKod, SqlPiece{scope}, SqlPiece{counted},
        SqlPiece{ConnectionAmountSql(wanted.BaglantiNo)}, NetPriceOf("m"));
    long double rest = CachedRows(Database().run(sql.toStdString())).Float("KALAN");
    if (wanted.withOpenOrders)
        for (const TSipTeslimRec& line : GetOrderDeliveryList(wanted)) {  // the net price is that of the free ones, too
            // With 10 and 1 free ordered and 8 and 1 free delivered, 2 are open; at a net 50 and
            // 20 percent VAT they take 120. A line delivered beyond its order counts as 0, so it
            // cannot give amount back to the contract.
            const double open = line.SiparisMiktar + line.MalFazlasi - line.TeslimMiktar - line.TeslimMalFazlasi;
            rest -= std::max(open, 0.0) * line.IskontoluFiyat * (1 + line.Kdv / 100.0L);
        }
    // A remainder below a millionth is rounding noise. Left in, a tiny negative one would read as
    // an exceeded contract.
    return std::abs(rest) < 0.000001 ? 0 : double(rest);
}

// The type says what the customer is: A a buyer (alıcı), S a seller (satıcı).
TConnectionSide CheckConnectionSide(int BaglantiNo, bool sale)
{
    // Only an active contract is found, so an unknown number and a contract with another status
    // both answer NotActive.
    const CachedRows row(
        Database().run("select tipi from baglanti where baglantino=$1 and status='A'", {std::to_string(BaglantiNo)}));
    if (!row.Found())
        return TConnectionSide::NotActive;
    return row.Flag("TIPI") == (sale ? 'A' : 'S') ? TConnectionSide::Fits : TConnectionSide::Other;
}
