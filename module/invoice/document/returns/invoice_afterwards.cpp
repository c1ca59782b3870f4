// An invoice whose goods have come back: what is left of it, and what it has to hold when it is corrected.
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/returns/invoiced_goods.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

using namespace returned;

// One row called n, to which the text of ReturningLines is appended. The casts give the bound
// values a type. Whoever fills the places must keep the order: own number, official number,
// customer.
static const QString kNamed = "(select %1::text fatirs_no, %2::text gib_fatirs_no, %3::text cari_kodu) n";
static SqlPiece AsNamed(const TUstBilgiler& u) { return {Sql(kNamed, u.FatIrs_No, u.Gib_Fatirs_No, u.Cari.Kod)}; }

// Distinct names a return once, however many of its lines came from this invoice. An aggregate
// without grouping gives one row even if nothing came back, and its value is then null.
TQuestion<QString> ReturnsQuestion(const TUstBilgiler& invoice)
{
    return {Bind("select string_agg(distinct l.fisno, ', ') numbers from " + kNamed + ' '
                    + ReturningLines(invoice.FtIrSip).text,
                invoice.FatIrs_No, invoice.Gib_Fatirs_No, invoice.Cari.Kod),
        [](const CachedRows& returns) { return returns.Text("NUMBERS"); }};
}

QString ReturnsOf(const TUstBilgiler& invoice) { return Ask(ReturnsQuestion(invoice)); }

// Collects the invoices and stocks that a price difference corrects. For a document that is being
// changed the old header counts, since the stored lines are found by its number. Anything but an
// invoice or waybill marked 'M' leaves the sources empty, and Check then has nothing to do.
TCorrectedGoods::TCorrectedGoods(const TGnlFat& difference)
    : branch(difference.FSube_Kodu), decimals(difference.NDSVal[ndstFiyat])
{
    const TUstBilgiler& u = difference.EskiUst.FatIrs_No.isEmpty() ? difference.Ust : difference.EskiUst;
    if (u.Yedek != 'M' || !(IsInvoice(u.FtIrSip) || IsWaybill(u.FtIrSip)))
        return;
    // A difference is found by its own number or by that of its waybill, for which translate turns
    // kind 1 into 3 and 2 into 4. If it was made for an invoice, that invoice is taken; the union
    // adds those that the view lists as billed after it.
    const CachedRows rows(Database().run(
        Sql("select distinct n.ftirsip, n.fatirs_no, m.cari_kodu, l.ekalan from tblsthar l join tblfiyfarkmas m on "
            "m.sube_kodu=l.sube_kodu and m.fatirs_no=l.ekalan1 and coalesce(m.farkcari_kodu,m.cari_kodu)="
            "l.sthar_aciklama and ((m.farkftirsip,m.farkfatno)=(l.sthar_ftirsip,l.fisno) or (m.farkftirsip,m.farkfatno)"
            "=(translate(l.sthar_ftirsip,'12','34'),l.irsaliye_no)) cross join lateral (select m.ftirsip, m.fatirs_no "
            "where m.ftirsip in ('1','2') union select b.sthar_ftirsip, b.fisno from k_billed_after_difference b where "
            "b.difference=m.inckeyno) n where l.sube_kodu=%4 and l.sthar_ftirsip=%1 and l.fisno=%2 and "
            "l.sthar_aciklama=%3 order by 1, 2, 3",
            AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod, branch)
            .toStdString()));
    // The order of the query keeps the rows of a number together within its kind. Without it the
    // stocks of one invoice could be spread over several sources.
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString number = rows.Text("fatirs_no", row);
        if (sources.empty() || sources.back().number != number)
            sources.push_back({.kind = rows.Text("ftirsip", row) == AltFatKod[afSFat] ? afSFat : afAFat,
                .number = number,
                .customer = rows.Text("cari_kodu", row),
                .stocks = {}});
        sources.back().stocks += rows.Text("ekalan", row);
    }
}

void TCorrectedGoods::Check() const
{
    // Only money is tested here, not pieces. Each corrected stock is weighed by itself, so what is
    // left on one cannot cover what was credited for another.
    for (const TSource& source : sources)
        for (const TInvoice& invoice :
            ReadInvoices({source.kind, source.customer, branch, decimals}, {source.number}, source.stocks))
            for (const QString& stock : source.stocks) {
                const TAccount money = AccountOf(Of(invoice.billed, stock), Of(invoice.returned, stock));
                if (!money.HoldsMoney())
                    RaiseWarning(
                        Msg(21972, "Returns of the stock %1 have credited %2")
                            .arg(stock, Money(money.credited, money.currency), Money(money.cost, money.currency)));
            }
}

// Gives the pieces left for each line, by the key of its row. The billed lines come from the
// document in memory, the returned ones from the database. Sira on one side and IADESIRANO on the
// other fill the same field, place, so that a return can be matched to its line.
QHash<int, double> PiecesLeft(const TGnlFat& document)
{
    const int decimals = document.NDSVal[ndstFiyat];
    TInvoice invoice;
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        TGoods& goods = invoice.billed.emplace_back(GoodsOf(document, *line));
        goods.place = line->Sira;
        stocks += goods.stock;
    }
    stocks.removeDuplicates();
    const CachedRows rows(Database().run(Sql("select %1, d.iadesirano from %2 %3", StoredColumns(),
        AsNamed(document.Ust), ReturningLines(document.FAltFat, stocks))
                                             .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        TGoods& goods = invoice.returned.emplace_back(StoredGoods(rows.Text("STOK_KODU", row), rows.Float("TAXES", row),
            decimals, [&](const char* column) { return rows.Float(column, row); }));
        goods.place = rows.Integer("IADESIRANO", row);
        goods.variant = rows.Text("YAPKOD", row);
    }
    QHash<int, double> left;
    for (const QString& stock : stocks)
        for (const TGoods& goods : LeftOf(invoice, stock))
            left[goods.row.key] = double(goods.pieces);
    return left;
}

// Goods whose invoice is not found are missing from the result rather than zero, so a caller has
// to tell the two apart. What is left can be negative, as nothing is cut off at zero.
std::map<TReturnedGoods, double> LeftToReturn(const TGnlFat& returning, const std::set<TReturnedGoods>& goods)
{
    QStringList names, stocks;
    for (const TReturnedGoods& each : goods) {
        names += each.invoice;
        stocks += each.stock;
    }
    std::map<TReturnedGoods, double> left;
    if (goods.empty())
        return left;
    const TAsking anybody(KindOfReturnedInvoice(returning.FAltFat), returning.Ust.Cari.Kod, returning.FSube_Kodu,
        returning.NDSVal[ndstFiyat]);  // its own lines have brought back what they hold
    for (const TInvoice& invoice : ReadInvoices(anybody, names, stocks))
        for (const TReturnedGoods& each : goods) {
            if (!invoice.Is(each.invoice))
                continue;
            const TGoodsList billed = Of(invoice.billed, each.stock), back = Of(invoice.returned, each.stock);
            // Variants count only if the invoice names one for this stock. With 10 billed of A, 5
            // of B and 3 of A returned, 7 of A are left. If no billed line had a variant, all
            // would count together: 15 less 3 is 12, whatever variant the return names.
            const bool variants = std::ranges::any_of(
                billed, [](const TGoods& line) { return !line.variant.isEmpty(); });
            long double pieces = 0;
            for (const auto& [lines, sign] : {std::pair(&billed, 1), {&back, -1}})
                for (const TGoods& line : *lines)
                    if (!variants || line.variant == each.variant)
                        pieces += sign * line.pieces;
            left[each] = double(pieces);
        }
    return left;
}

SqlPiece LinesReturning(const TUstBilgiler& invoice)
{
    return {Sql(LinesReturning(invoice.FtIrSip), invoice.FatIrs_No, invoice.Gib_Fatirs_No, invoice.Cari.Kod)};
}
// A condition for the table of lines, still with its places open. The overload above fills them
// with number, official number and customer, in that order.
QString LinesReturning(TAltFat invoice)
{
    return "inckeyno in (select l.inckeyno from " + kNamed + ' ' + ReturningLines(invoice, {}, true).text + ')';
}

// Only builds the statement. Lines that name the invoice by its official number get the new
// official one, or the new own number if there is none; all others get the new own number.
QString RenameReturnedInvoice(const TUstBilgiler& from, const TUstBilgiler& to)
{
    return Sql("update tblkalemdetay set iadefaturano=case iadefaturano when %1 then %2 else %3 end where inckeyno in "
               "(select d.inckeyno from %4 %5)",
        from.Gib_Fatirs_No, to.Gib_Fatirs_No.isEmpty() ? QString(to.FatIrs_No) : QString(to.Gib_Fatirs_No),
        to.FatIrs_No, AsNamed(from), ReturningLines(from.FtIrSip, {}, true));
}

// Who withholds a part of the VAT has not paid it for what came back, and the other way round: returns follow first,
// unless they were sent. One that was set aside follows when it is opened. Of an amount that somebody typed it only
// counts that there is one.
static void CheckWithheldAlike(const TGnlFat& invoice, const TUstBilgiler& known, const TKalemListesi& lines)
{
    // The share of the VAT that is withheld: VAT of 200 with -100 in Fat_AltM[2] gives 0.5.
    // Without VAT it is 0, which also avoids a division by zero.
    const auto withheld = [](const TUstBilgiler& header) {
        return header.KDV != 0 ? -header.Fat_AltM[2] / header.KDV : 0;
    };
    if (std::fabs(withheld(known) - withheld(invoice.Ust)) < 0.01)  // the same share, but for rounding
        return;
    const TAltFat kind = invoice.FAltFat;
    // Returns run the other way: goods sold come back as a purchase. So whether they withhold by
    // line is asked for the opposite kind.
    const bool isShare = GivenOf(invoice).withheld || IsSatirBaziTevkifat(kind),
               byLine = IsSatirBaziTevkifat(GoesOut(kind) ? afAFat : afSFat);
    // The share is 0 if the return withholds nothing, the line's own where lines or the mark in
    // externalrefid vouch for it, and otherwise -1. Here nullif keeps a line without a base from
    // dividing by zero.
    const CachedRows returned(Database().run(
        Sql("select h.fatirs_no, l.stok_kodu, case when coalesce(h.fat_altm2,0)>=0 then 0 when %1 or h.externalrefid ~ "
            "'Withheld(Share|AsBilled)' then coalesce(d.f_yedek1/nullif(d.f_yedek2,0),0) else -1 end as share from %2 "
            "%3 where not %4 and h.kdv<>0 and (%1 or h.update_kodu is distinct from 'Y' or "
            "coalesce(l.sthar_sipnum,l.irsaliye_no) is not null) order by 1",
            SqlPiece{byLine ? "true" : "false"}, AsNamed(known), ReturningLines(kind), WentOut("h"))
            .toStdString()));
    for (int row = 0; row < returned.RowCount(); row++) {
        const double share = returned.Float("share", row);  // -1: an amount
        // One line of the stock that agrees is enough, and a stock no longer on the invoice is
        // passed over. Where both sides know a share, 0.5 against 0.2 differs. Where one has only
        // an amount, it matters just whether anything is withheld: -1 agrees with 0.2, but not
        // with 0.
        bool billed = false, alike = false;
        for (const TGnlKalemPtr& line : lines)
            if (line->STra_KOD == returned.Text("stok_kodu", row)) {
                const double now = WithheldShareOf(invoice, line->KalemDetay).OfVat();
                billed = true;
                alike |= isShare && share >= 0 ? std::fabs(share - now) < 1e-6 : (share != 0) == (now != 0);
            }
        if (billed && !alike)
            RaiseWarning(
                Msg(21974, "The return %1 withholds another part of the VAT.").arg(returned.Text("fatirs_no", row)));
    }
}

// Works in two steps. The new lines are first compared with the old ones as if everything had come
// back; only stocks that now hold less are looked up among the returns. If 10 pieces become 8, the
// returns are read: 7 returned pass, 9 raise the warning. The old lines come from FQuery, whose
// position is moved to the end.
void CheckHoldsReturnedGoods(TGnlFat& invoice, const TKalemListesi& priced)
{
    const int decimals = invoice.NDSVal[ndstMiktar], priceDecimals = invoice.NDSVal[ndstFiyat];
    const TUstBilgiler& known = invoice.EskiUst.FatIrs_No.isEmpty() ? invoice.Ust : invoice.EskiUst;
    CheckWithheldAlike(invoice, known, priced);
    std::map<QString, TGoodsList> before, now;
    TXQuery& q = invoice.FQuery;
    const bool variants = q.FindField("YAPKOD");
    for (q.First(); !q.Eof(); q.Next()) {
        const QString stock = q.FieldByName("STOK_KODU").AsString();
        TGoods& goods = before[stock].emplace_back(
            StoredGoods(stock, q.FieldByName("STHAR_KDV").AsFloat(), priceDecimals, [&](const char* column) {
                // The shared reader asks for "net", which this query calls STHAR_NF. Other columns
                // that the query lacks count as 0.
                const TField* field = q.FindField(
                    qstrcmp(column, "net") ? column : "STHAR_NF");  // near enough to ask further
                return field ? field->AsFloat() : 0;
            }));
        goods.variant = variants ? q.FieldByName("YAPKOD").AsString() : QString();
        goods.heldVat = known.KDV_Dahilmi;
    }
    for (const TGnlKalemPtr& line : priced)
        now[line->STra_KOD].push_back(GoodsOf(invoice, *line));
    // Both sides have to be settled before they are compared; otherwise exchanged goods would
    // stand differently on each.
    for (std::map<QString, TGoodsList>* lines : {&before, &now})
        for (auto& [stock, goods] : *lines)
            SettleExchanged(goods);
    // Who owes lira for goods in dollars owes fewer of them on a day with another rate.
    const bool lira = !KeepsCurrency(invoice.Ust.Cari);
    QStringList less;
    // A stock that was taken off the invoice gets an empty list from now[stock], so it holds
    // nothing and counts as less.
    for (const auto& [stock, goods] : before) {
        const TAccount account = AccountOf(now[stock], goods);
        if (!account.HoldsPieces(decimals) || !account.HoldsMoney()
            || (lira && !AccountOf(now[stock], goods, true).HoldsMoney())
            || !ExceededVariant(now[stock], {}, goods, {}, decimals).isEmpty())
            less += stock;
    }
    if (less.isEmpty())
        return;
    // The condition for sent returns is the fourth argument but the first column. PostgreSQL gives
    // a boolean as text, hence the comparison with "t" below.
    const CachedRows rows(Database().run(Sql("select %4 sent, %1 from %2 %3", StoredColumns(), AsNamed(known),
        ReturningLines(invoice.FAltFat, less), WentOut("h"))
                                             .toStdString()));
    std::map<QString, TGoodsList> returned;
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString stock = rows.Text("stok_kodu", row);
        TGoods& line = returned[stock].emplace_back(StoredGoods(stock, rows.Float("taxes", row), priceDecimals,
            [&](const char* column) { return rows.Float(column, row); }));
        line.variant = rows.Text("yapkod", row);
        line.sent = rows.Text("sent", row) == "t";
    }
    // Pieces are tested first, then variants, then money, so that the warning names the missing
    // goods before an amount that follows from them.
    for (const auto& [stock, goods] : returned) {
        const TAccount account = AccountOf(now[stock], goods);
        if (!account.HoldsPieces(decimals))
            RaiseWarning(Msg(21970, "Returns have taken %2 of the stock %1")
                             .arg(stock, Pieces(account.back), Pieces(account.held)));
        if (const QString variant = ExceededVariant(now[stock], {}, goods, {}, decimals); !variant.isEmpty())
            RaiseWarning(Msg(21970, "Returns have taken %2 of the stock %1")
                             .arg(stock + ' ' + variant, Pieces(PiecesOf(goods, variant)),
                                 Pieces(PiecesOf(now[stock], variant))));
        const auto needMoney = [&](const TAccount& money) {
            if (!money.HoldsMoney())
                RaiseWarning(Msg(21972, "Returns of the stock %1 have credited %2")
                                 .arg(stock, Money(money.credited, money.currency), Money(money.cost, money.currency)));
        };
        needMoney(account);
        // The second test of the money applies only if the old lines passed it too. Otherwise an
        // invoice that never met it could not be corrected at all.
        if (lira && AccountOf(before[stock], goods, true).HoldsMoney())  // a return may have had a rate of its own
            needMoney(AccountOf(now[stock], goods, true));
    }
}
