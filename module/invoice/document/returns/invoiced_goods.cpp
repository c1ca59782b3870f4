/*
 * Weighs the goods that an invoice billed against those that came back, in pieces and in money.
 * Typed lines (GoodsOf) and stored rows (StoredGoods) end in the same TGoods, valued by SetValue
 * and SetSpecialTax, so that they can be compared. ReadInvoices fills the lists of each TInvoice,
 * and TakeTyped then adds what the open document brings back. From these lists LeftOf tells what
 * each billed line has left, and AccountOf what the returned pieces can have cost. Price
 * differences must be applied after the billed lines have been read, and exchanged lines settled
 * after that.
 */
#include "module/invoice/document/returns/invoiced_goods.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"

namespace returned {
// net and gross: prices of one piece, the first with its discounts and without VAT; it spreads what was paid over the
// free goods as well. A line without pieces corrects a price: its net price is its amount.
static void SetValue(TGoods& goods, long double net, double gross, long double foreign, double taxes, int decimals)
{
    goods.price = gross;
    // Without the test for free pieces a line that only corrects a price, with 0 pieces and 0
    // free, would pass as a gift.
    goods.gift = gross == 0 || (goods.free > 0 && goods.free >= goods.pieces);
    // Taxes are a percentage: 10 pieces at 20 give 12 times, so a net price of 5 becomes a value
    // of 60. It takes the free pieces too, as the net price is already spread over them.
    const long double times = (goods.pieces == 0 ? 1 : goods.pieces) * (1 + taxes / 100.0L);
    goods.value = net * times;
    // The foreign price is one before discounts, so it is lowered as the local one was: foreign 10
    // with gross 300 and net 270 counts as 9. A gross price of 0 would divide by zero.
    goods.foreign = goods.currency > 0 && gross != 0 ? foreign * net / gross * times : 0;
    // a price is right to half of its last decimal, an amount to a hundredth
    goods.rounding = 0.01L + std::fabs(times) * std::pow(10.0L, -decimals) / 2;
}

// "flag": on which side of the trade the goods bear it
static void SetSpecialTax(TGoods& goods, int flag, double taxOfPiece, double taxes)
{
    // Leaving here keeps taxOfFree at 0 and holdsSpecialTax false, so that TMeasure neither adds
    // nor subtracts anything for this line.
    if (flag == 0 || ChargesCommunicationTax.IsOn())
        return;
    goods.taxOfFree = goods.free * taxOfPiece * (1 + taxes / 100.0L);
    goods.holdsSpecialTax = flag == 2 && GetFatParam(afAFat).musteri_risk_borcalac == 'E';
}

// A unit below 1 counts as the first, as it does in StoredGoods; otherwise the units of a typed
// and a stored line would differ.
int UnitOf(const TGnlKalem& line) { return std::max<int>(line.Olcubr, 1); }

// An invoice without VAT may have lines with a rate, as an import has. That of an exchange may add up to 0.
static bool IsTaxed(const TGnlFat& document)
{
    // An exchange that bills 20 of VAT and takes back 20 has a total of 0, though its lines are
    // taxed. A line with a negative quantity reveals it.
    return document.Ust.KDV != 0
        || std::ranges::any_of(document.FGnlKalemler.KlmList(), [](const auto& line) { return line->STra_GCMIK < 0; });
}

TGoods GoodsOf(const TGnlFat& document, const TGnlKalem& line)
{
    // A typed line has its free pieces beside the quantity, so they are added to get "pieces";
    // StoredGoods takes them as part of the stored quantity and adds nothing. The place is that of
    // the invoice line which this one names, not its own.
    TGoods goods{.stock = line.STra_KOD,
        .variant = line.Yapkod,
        .row = {.key = line.IncKeyNo},
        .place = line.KalemDetay.IadeSiraNo,
        .currency = line.STra_DOVTIP,
        .unit = UnitOf(line),
        .parcel = line.KoliStok,
        .heldVat = document.Ust.KDV_Dahilmi,
        .pieces = line.KoliStok ? (long double)line.STra_GCMIK2 + line.KKMalF
                                : (long double)line.STra_GCMIK + line.STra_MALFISK + line.Stra_Exportmik,
        .free = line.KoliStok ? line.KKMalF : line.STra_MALFISK};
    // The rate of income tax counts only where an amount was really withheld. It is taken off the
    // VAT rate: 20 less 15 leaves 5, and the value is the net amount times 1.05.
    const double vat = IsTaxed(document) ? line.STra_KDV : 0,
                 withheld = line.KalemDetay.StopajTutar != 0 ? line.KalemDetay.StopajOran : 0;
    SetValue(goods, line.STra_NF, line.Yed_Bf, line.STra_DOVFIAT, vat - withheld, document.NDSVal[ndstFiyat]);
    SetSpecialTax(goods, line.OtvFlag, line.SpecialTaxOfPiece, vat - withheld);
    return goods;
}

// The columns that StoredGoods and its callers read, with the same sum of taxes as in GoodsOf. The
// query must call the line l and its details d, and the default condition needs the header as h.
// With a left join d may be null: the comparison then fails and 0 is withheld.
SqlPiece StoredColumns(const char* isTaxed)
{
    return {Sql("l.*, %1 net, case when %2 then l.sthar_kdv else 0 end-case when d.stopajtutar<>0 then d.stopajoran "
                "else 0 end taxes",
        NetPriceOf("l"), SqlPiece{isTaxed})};
}

// The caller still has to set variant, row, place and the VAT flag, which depend on the query.
// "taxes" is the percentage that StoredColumns works out.
TGoods StoredGoods(const QString& stock, double taxes, int decimals, const std::function<double(const char*)>& number)
{
    const bool parcel = number("l_yedek9") == -1;  // it is counted as a thing of its own, beside what it holds
    TGoods goods{.stock = stock,
        .currency = int(number("sthar_dovtip")),
        .unit = std::max(int(number("olcubr")), 1),
        .parcel = parcel,
        .inParcel = number("l_yedek9") > 0,
        .pieces = parcel ? (long double)number("sthar_gcmik2")
                         : (long double)number("sthar_gcmik") + number("exportmik"),
        .free = number(parcel ? "kkmalf" : "sthar_malfisk")};
    const double net = number("net");
    // Without pieces the sign is dropped, so a stored net price of -50 counts as an amount of 50.
    // With pieces the price stays as it is.
    const auto amount = [&](double price) { return goods.pieces == 0 ? std::fabs(price) : price; };  // it corrects one
    SetValue(goods, amount(net), number("sthar_bf"), amount(number("sthar_dovfiat")), taxes, decimals);
    SetSpecialTax(goods, int(number("otvturu")), number("redmik"), taxes);
    return goods;
}

// ---- What an invoice holds

// In the currency of the invoice, where its lines have one: a return may be entered at the rate of its own day.
namespace {
// Brings all lines to one currency, so that billed and returned amounts can be subtracted.
// Currency 0 stands for local money.
struct TMeasure {
    TMeasure(const TGoodsList& billed, bool inLira)
        : currency(billed.empty() || inLira ? 0 : billed[0].currency), heldVat(!billed.empty() && billed[0].heldVat)
    {
        // One line in another currency is enough to fall back to local money for all of them,
        // since there is then no single rate.
        long double local = 0, foreign = 0;
        for (const TGoods& line : billed) {
            if (line.currency != currency)
                currency = 0;
            local += line.value;
            foreign += line.foreign;
        }
        // The rate is the average of the whole invoice: 3000 local for 100 foreign gives 30, and a
        // returned line of 600 local then counts as 20. Without a foreign total there is nothing
        // to divide by, so local money is used.
        if (foreign > 0)
            rate = local / foreign;
        else
            currency = 0;
    }
    // Who pays a price with VAT for some pieces pays the special tax of the free ones with it, else beside it. A gift
    // alone is worth nothing.
    long double Of(const TGoods& line) const
    {
        const bool gift = line.taxOfFree != 0 && line.free >= line.pieces;
        // The two flags give 1, 0 or -1. With a value of 100 and 12 of tax on free pieces the
        // result is 112 if the invoice's prices hold VAT and the value lacks the tax, 88 in the
        // reverse case, and 100 if both or neither hold.
        const long double value = gift ? 0 : line.value + (heldVat - line.holdsSpecialTax) * line.taxOfFree;
        // The foreign amount is changed in the same proportion as the local one; a value of 0 has
        // no proportion, so the foreign amount stays.
        return Of(line, value, line.value != 0 ? line.foreign * (value / line.value) : line.foreign);
    }
    long double RiseOf(const TGoods& line) const { return Of(line, line.rise, line.foreignRise); }
    long double Of(const TGoods& line, long double value, long double foreign) const
    {
        // A line in the invoice's currency keeps its own foreign amount, whatever its rate was;
        // others are converted with the average rate.
        return !currency ? value : line.currency == currency ? foreign : value / rate;
    }
    int currency;
    bool heldVat;
    long double rate = 1;
};
}

// Adds up both sides. The cost is what the returned paid pieces can have cost at most, found by
// spending them on the billed prices from the dearest down.
static TAccount WholeAccountOf(const TGoodsList& billed, const TGoodsList& back, bool inLira)
{
    const TMeasure money(billed, inLira);
    // The tolerance starts with a hundredth and grows with each returned line, as every line was
    // rounded by itself.
    TAccount sum{.rounding = 0.01L, .currency = money.currency};
    long double paid = 0;
    bool onlyPrice = false, parcels = false;
    for (const TGoods& line : back) {
        sum.back += line.pieces;
        sum.credited += money.Of(line);
        sum.rounding += line.rounding;
        paid += line.pieces - line.free;
        onlyPrice = onlyPrice || line.pieces == 0;
        parcels = parcels || line.parcel;
    }
    std::vector<std::pair<long double, long double>> prices;  // of one piece, and how many have it
    for (const TGoods& line : billed) {
        sum.held += line.pieces;
        parcels = parcels || line.parcel;
        const long double sold = line.pieces - line.free;
        // A correction of a price has no pieces to spend, so it is held against the full cost of
        // the billed lines. A line with nothing sold has no price of one piece to divide for.
        if (onlyPrice || sold <= 0) {
            sum.cost += money.Of(line) + money.RiseOf(line);
            continue;
        }
        // A line that was repriced in part is split. Of 10 sold at 5, with 4 repriced by 8 in all,
        // 4 cost 7 and 6 cost 5; if 5 come back, they cost at most 4 * 7 + 5 = 33.
        const long double price = money.Of(line) / sold, repriced = std::min(line.repriced, sold);
        if (repriced > 0)
            prices.emplace_back(price + money.RiseOf(line) / repriced, repriced);
        prices.emplace_back(price, sold - repriced);
    }
    std::ranges::sort(prices, std::greater());
    for (const auto& [price, sold] : prices) {
        // Once all paid pieces are spent this is 0, so cheaper prices add nothing. Pieces beyond
        // those sold find no price and add no cost.
        const long double taken = std::min(sold, paid);
        sum.cost += price * taken;
        paid -= taken;
    }
    // Where parcels take part the money is not limited: cost equal to credit lets HoldsMoney pass,
    // and only the pieces are compared.
    if (parcels)
        sum.cost = sum.credited;
    return sum;
}

TAccount AccountOf(const TGoodsList& billed, const TGoodsList& back, bool inLira)
{
    TAccount all = WholeAccountOf(billed, back, inLira);
    TGoodsList sent;
    std::ranges::copy_if(back, std::back_inserter(sent), &TGoods::sent);
    // The sent lines are weighed alone first. If they credited 120 and can now have cost only 100,
    // the 20 are taken off the total, so that they don't count against the lines that can still be
    // changed.
    if (const TAccount gone = WholeAccountOf(billed, sent, inLira); !gone.HoldsMoney())
        all.credited -= gone.credited - gone.cost;
    return all;
}

QString Pieces(long double quantity) { return FormatAmount(double(quantity)); }
QString Money(long double amount, int currency)
{
    return FormatAmount(double(amount), {.decimals = 2, .fixed = true}) + ' ' + CurrencyNameOf(currency);
}

TGoodsList Of(const TGoodsList& lines, const QString& stock)
{
    TGoodsList some;
    std::ranges::copy_if(lines, std::back_inserter(some), [&](const TGoods& line) { return line.stock == stock; });
    return some;
}

long double PiecesOf(const TGoodsList& lines, const QString& variant)
{
    long double pieces = 0;
    for (const TGoods& line : lines)
        if (line.variant == variant)
            pieces += line.pieces;
    return pieces;
}

QString ExceededVariant(
    const TGoodsList& billed, const TGoodsList& others, const TGoodsList& now, const TGoodsList& known, int decimals)
{
    // This is also true of an empty list: without variants on the invoice there is nothing to
    // compare with.
    if (std::ranges::all_of(billed, [](const TGoods& line) { return line.variant.isEmpty(); }))
        return {};
    for (const TGoods& line : now) {
        const QString& variant = line.variant;
        // All lines of the variant in this return count together, so splitting the pieces over two
        // lines changes nothing.
        const long double own = PiecesOf(now, variant);
        // Both must hold: too many in all, and more than was saved before. With 5 billed, 3 in
        // other returns and 4 here, 2 are too many; if those 4 had been saved already, the variant
        // is not reported.
        if (!variant.isEmpty()
            && RoundToDecimals(PiecesOf(others, variant) + own - PiecesOf(billed, variant), decimals) > 0
            && RoundToDecimals(own - PiecesOf(known, variant), decimals) > 0)
            return variant;
    }
    return {};
}

TGoodsList Joined(TGoodsList lines, const TGoodsList& more)
{
    lines.insert(lines.end(), more.begin(), more.end());
    return lines;
}

// Takes pieces out of a line and shrinks its amounts in proportion, while the price of one stays.
// The line must have pieces, as they are the divisor; both callers test that.
static void Lessen(TGoods& line, long double pieces)
{
    // Taking 4 of 10 leaves 0.6, so a value of 60 becomes 36. Taking more than there are leaves 0,
    // not a negative line.
    const long double left = std::max(0.0L, 1 - pieces / line.pieces);
    for (long double TGoods::*part :
        {&TGoods::pieces, &TGoods::free, &TGoods::value, &TGoods::foreign, &TGoods::rounding, &TGoods::taxOfFree})
        line.*part *= left;
}

void SettleExchanged(TGoodsList& billed)
{
    // The negative lines go to the end and the others keep their order. The loops below run over
    // the whole list, so they test the signs to keep one negative line from being matched with
    // another.
    const auto exchanged = std::ranges::stable_partition(billed, [](const TGoods& line) { return line.pieces >= 0; });
    for (TGoods& back : exchanged)
        for (TGoods& line : billed)
            if (line.pieces > 0 && back.pieces < 0
                && std::tie(line.stock, line.variant, line.price) == std::tie(back.stock, back.variant, back.price)) {
                const long double pieces = std::min(line.pieces, -back.pieces);
                Lessen(line, pieces);
                // The negative count rises towards 0, so one line given back can be set against
                // several billed ones. What finds no match is dropped with the rest of the tail.
                back.pieces += pieces;
            }
    billed.erase(exchanged.begin(), exchanged.end());
}

// ---- Reading

SqlPiece ReturningLines(TAltFat invoice, const QStringList& stocks, bool all)
{
    const bool sale = GoesOut(invoice);
    const QStringList kinds = sale ? QStringList{"2", "4"} : QStringList{"1", "3"};
    // Needs the invoices under the name n. Lines may name one with any number of leading zeros, so
    // each spelling from the bare number up to 16 characters is made and compared: 0012 is also
    // found as 12 or 012. The customer must be the same, and the line's document a return.
    return {Sql("join tblkalemdetay d on d.iadefaturano=any(array(select lpad(ltrim(n.fatirs_no,'0'),k,'0') from "
                "generate_series(length(ltrim(n.fatirs_no,'0')),16) k)||n.gib_fatirs_no::text) and d.tablotipi=1 join "
                "tblsthar l on l.inckeyno=d.refinckeyno and l.sthar_ftirsip in %1 and l.sthar_aciklama=n.cari_kodu%2 "
                "join tblfatuirs h on h.sube_kodu=l.sube_kodu and h.ftirsip=l.sthar_ftirsip and h.fatirs_no=l.fisno "
                "and h.cari_kodu=l.sthar_aciklama and h.tipi in (%3,%4)",
        all ? kinds + SetAsideKinds(!sale) : kinds,
        SqlPiece{stocks.isEmpty() ? QString() : Sql(" and l.stok_kodu in %1", stocks)}, int(ftIade), int(ftZIade))};
}

SqlPiece NamedInvoices(const TAsking& asking, const QStringList& names)
{
    // Each name is sought as typed and also as a number filled up to 15 digits, so 12 finds the
    // one stored with 13 zeros before it. Both columns are searched, in all branches.
    QStringList numbers = names;
    for (const QString& name : names)
        numbers += TInvoice::Bare(name).rightJustified(15, '0');
    return {Sql("from tblfatuirs where cari_kodu=%1 and ftirsip=%2 and (fatirs_no in %3 or gib_fatirs_no in %3)",
        asking.customer, AltFatKod[asking.kind], numbers)};
}

// False sorts before true, so the asking branch comes first among invoices of the same number.
// "distinct on" in LinesAbout and the loop over the headers in ReadInvoices both keep the first,
// and through this order they choose the same invoice.
SqlPiece OwnFirst(const TAsking& asking)
{
    return {Sql("order by fatirs_no, sube_kodu<>%1, sube_kodu", asking.branch)};
}

// The goods of a price difference name the document and the stock whose price it changes, and count its pieces. Both
// may have been waybills first, which were billed since.
static SqlPiece LinesOfDifferences(const QStringList& stocks)
{
    // The first join finds differences made for the invoice itself or for a waybill that it billed
    // later. The lateral part reads the lines of the difference document, or those of the invoice
    // that has since billed it. The count of pieces must be above 0 because Reprice divides by it.
    return {Sql(
        "join tblfiyfarkmas m on m.sube_kodu=n.sube_kodu and m.cari_kodu=n.cari_kodu and "
        "((m.ftirsip=n.ftirsip and m.fatirs_no=n.fatirs_no) or (m.ftirsip=translate(n.ftirsip,'12','34')::bpchar and "
        "m.inckeyno in (select b.difference from k_billed_after_difference b where %1))) cross join lateral ("
        "select * from "
        "tblsthar where sube_kodu=m.sube_kodu and sthar_ftirsip=m.farkftirsip and fisno=m.farkfatno union all "
        "select * from tblsthar where sube_kodu=m.sube_kodu and "
        "sthar_ftirsip=translate(m.farkftirsip,'34','12')::bpchar and irsaliye_no=m.farkfatno and fisno in (select "
        "irsaliye_no from tblsthar where sube_kodu=m.sube_kodu and sthar_ftirsip in ('A','B') and "
        "fisno=m.farkfatno)) l join tblfatuirs h on %2 left join tblkalemdetay d on d.refinckeyno=l.inckeyno "
        "and d.tablotipi=1 where l.sthar_aciklama=m.cari_kodu and l.ekalan1=m.fatirs_no and l.ekalan in %3 and "
        "l.sthar_gcmik2>0",
        LinesOfHeader("b", "n"), LinesOfHeader("l", "h"), stocks)};
}

// It names its line, or at least the variant; what that has not got concerns others. Who bills back asks for the
// special tax with the price.
static void Reprice(TGoodsList& billed, const QString& stock, const TGoods& difference, long double pieces, bool dearer)
{
    long double left = pieces;
    // The pieces go first to the line with the named place, then to lines of the same variant, and
    // at last to any of the stock.
    for (const int way : {0, 1, 2})
        for (TGoods& line : billed) {
            if (line.stock != stock || (way == 0 && line.place != difference.place)
                || (way == 1 && line.variant != difference.variant))
                continue;
            // Pieces repriced before are not taken again, in a later pass either. A difference of
            // 60 for 6 pieces gives a line with 4 free to take a rise of 40, and the other 2
            // pieces carry 20 on. If it makes them cheaper, a tax rate on top is divided out: with
            // 0.2 the 40 become -33.33.
            const long double taken = std::clamp(line.pieces - line.repriced, 0.0L, left),
                              part = (dearer ? taken : -taken / (1 + line.taxOnTop)) / pieces;
            left -= taken;
            line.repriced += taken;
            line.rise += difference.value * part;
            // A difference in another currency changes only the local amount, as its foreign
            // amount can't be added to this one.
            line.foreignRise += line.currency == difference.currency ? difference.foreign * part : 0;
        }
}

// The lines that the invoices "named" billed, those that gave goods back, and the price differences made since.
static QString LinesAbout(const TAsking& asking, const SqlPiece& named, const QStringList& stocks)
{
    const SqlPiece columns = StoredColumns();
    // The place is the line's own position here, but the position it names in the returned lines,
    // so that equal places belong together. All parts of the union must have the same columns in
    // the same order.
    const QString billed = Sql("select h.fatirs_no, 'billed' side, l.sira place, null::int corrected, false sent, %1"
                               " from n h join tblsthar l on %2 and l.stok_kodu in %3"
                               " left join tblkalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi=1",
        StoredColumns("h.is_taxed"), LinesOfHeader("l", "h"), stocks);
    // Lines of the document at hand are marked as stored, apart from other returns; otherwise
    // saving it again would count its pieces twice.
    const QString returned = Sql("select n.fatirs_no, case when (l.sube_kodu,l.sthar_ftirsip,l.fisno)=(%1,%2,%3)"
                                 " then 'stored' else 'returned' end, d.iadesirano, null, %4, %5 from n %6",
        asking.branch, AltFatKod[asking.own], asking.number, WentOut("h"), columns,
        ReturningLines(asking.kind, stocks));
    // A difference on the same side of the trade as the document it corrects makes the goods
    // dearer, one on the other side cheaper. Its place is null, and nulls sort last, so Reprice
    // finds the billed lines already read. The corrected line is known only if the invoice itself
    // was named, not a waybill.
    const QString repriced = Sql("select n.fatirs_no, case when (m.farkftirsip in ('1','3'))=(m.ftirsip in ('1','3'))"
                                 " then 'dearer' else 'cheaper' end, null, case when m.ftirsip=n.ftirsip then"
                                 " d.iadesirano end, false, %1 from n %2",
        columns, LinesOfDifferences(stocks));
    // the VAT of an exchange may add up to 0
    return Sql("with n as (select distinct on (fatirs_no) *, kdv<>0 or exists (select from tblsthar back where %6 and"
               " back.sthar_gcmik<0) is_taxed %1 %2) %3 union all %4 union all %5 order by place, inckeyno",
        named, OwnFirst(asking), SqlPiece{billed}, SqlPiece{returned}, SqlPiece{repriced},
        LinesOfHeader("back", "tblfatuirs"));
}

// Costs that an import has borne since are not part of what was paid for it.
static TGoods GoodsInRow(const CachedRows& rows, int row, int decimals, double importCosts)
{
    // Stands between StoredGoods and the row to take the import costs out of two columns; the rest
    // is read unchanged.
    const auto number = [&](const QString& column) {
        if (column == "sthar_dovfiat")
            return rows.Float(column, row) / importCosts;
        if (column != "net" || importCosts == 1)
            return rows.Float(column, row);
        // The net price is rebuilt from the price of one, spread over the free pieces as well: 50
        // with 2 free of 10 gives 40.
        const double pieces = rows.Float("sthar_gcmik", row), free = rows.Float("sthar_malfisk", row);
        return rows.Float("sthar_bf", row) * (free != 0 ? (pieces - free) / pieces : 1);
    };
    TGoods goods = StoredGoods(rows.Text("stok_kodu", row), rows.Float("taxes", row), decimals, number);
    goods.variant = rows.Text("yapkod", row);
    return goods;
}

// As a part of the net price: 0.2 for 20 of 100. A rate counts where the value lacks the tax, an amount where it holds
// it.
static void SetSpecialTaxRate(TGoods& goods, const CachedRows& rows, int row)
{
    // Must run after StoredGoods, which sets holdsSpecialTax. If rate and value don't fit
    // together, both parts stay 0.
    const double tax = rows.Integer("otvturu", row) ? rows.Float("redmik", row) : 0, net = rows.Float("net", row);
    const bool byRate = !rows.Text("otvdilimkodu", row).isEmpty();
    if (tax != 0 && net != 0 && byRate != goods.holdsSpecialTax)
        (byRate ? goods.taxOnTop : goods.taxInValue) = tax / net;
}

std::vector<TInvoice> ReadInvoices(const TAsking& asking, const QStringList& names, const QStringList& stocks)
{
    // Both queries use this piece, so the lines read later belong to the invoices found first. A
    // name without an invoice is simply missing from the result.
    const SqlPiece named = NamedInvoices(asking, names);
    std::vector<TInvoice> invoices;
    const CachedRows headers(Database().run(
        Sql("select fatirs_no, gib_fatirs_no, tarih, kdv_dahilmi, externalrefid %1 %2", named, OwnFirst(asking))
            .toStdString()));
    // The rows come sorted by number with the asking branch first, so further rows of the same
    // number are invoices of other branches and are passed over.
    for (int row = 0; row < headers.RowCount(); row++)
        if (const QString number = headers.Text("fatirs_no", row); invoices.empty() || invoices.back().number != number)
            invoices.push_back({.number = number,
                .official = headers.Text("gib_fatirs_no", row),
                .day = headers.Date("tarih", row),
                .heldVat = headers.Text("kdv_dahilmi", row) == "E",
                .importCosts = ImportCostFactor(headers.Text("externalrefid", row))});
    if (invoices.empty())
        return invoices;
    const CachedRows rows(Database().run(LinesAbout(asking, named, stocks).toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString side = rows.Text("side", row);
        // The result is used without a test for the end, so each row's number must be among the
        // headers.
        TInvoice& invoice = *std::ranges::find(invoices, rows.Text("fatirs_no", row), &TInvoice::number);
        // Only billed lines carry import costs; returns and differences are read with a factor of
        // 1.
        TGoods goods = GoodsInRow(rows, row, asking.decimals, side == "billed" ? invoice.importCosts : 1);
        if (side == "dearer" || side == "cheaper") {  // they come last
            goods.place = rows.Integer("corrected", row);
            Reprice(invoice.billed, rows.Text("ekalan", row), goods, rows.Float("sthar_gcmik2", row), side == "dearer");
            continue;
        }
        goods.row = {rows.Integer("inckeyno", row), rows.Integer("sube_kodu", row)};
        goods.place = rows.Integer("place", row);
        goods.heldVat = invoice.heldVat;
        goods.sent = side == "returned" && rows.Text("sent", row) == "t";
        if (side == "billed")
            SetSpecialTaxRate(goods, rows, row);
        (side == "billed" ? invoice.billed : side == "stored" ? invoice.stored : invoice.returned).push_back(goods);
    }
    // Waits for all rows, as a line given back may match a billed one that stands before or after
    // it.
    for (TInvoice& invoice : invoices)
        SettleExchanged(invoice.billed);
    return invoices;
}

// ---- What it has left

void TakeOff(TGoodsList& returned, int waybillLine, long double pieces)
{
    const auto line = std::ranges::find(returned, waybillLine, [](const TGoods& each) { return each.row.key; });
    // The test for pieces also keeps Lessen from dividing by 0.
    if (line != returned.end() && line->pieces > 0)
        Lessen(*line, pieces);
}

void TakeFreePieces(TGoodsList& billed, TGoods& back)
{
    for (const bool named : {true, false})
        for (TGoods& line : billed) {
            // The second pass goes to any line of the same variant, or to one that names none.
            if (named ? line.place != back.place : !line.variant.isEmpty() && line.variant != back.variant)
                continue;
            // All pieces of a gift line are free, even if they are not counted as such. If 2 of 5
            // returned pieces are free and the line has 1 free of 10, 1 is taken: 4 with 1 free
            // and 9 with none remain, and the second pass looks for the other.
            const long double pieces = std::min({back.free, line.pieces, line.gift ? line.pieces : line.free});
            for (TGoods* each : {&back, &line}) {
                each->pieces -= pieces;
                each->free -= pieces;
            }
        }
}

TGoodsList LeftOf(const TInvoice& invoice, const QString& stock)
{
    TGoodsList billed = Of(invoice.billed, stock), back = Of(invoice.returned, stock);
    // Free pieces go first, for all returns, before paid ones can use up the lines they belong to.
    for (TGoods& taken : back)
        TakeFreePieces(billed, taken);
    // Every return takes from its named line before any surplus is spread. With two lines of 5 and
    // returns of 7 and 4, the lines have 0 and 1 left after the first pass; the surplus of 2 then
    // takes that 1.
    for (const bool named : {true, false})
        for (TGoods& taken : back)
            for (TGoods& line : billed)
                if (line.place == taken.place || !named) {
                    const long double pieces = std::min(taken.pieces, line.pieces);
                    taken.pieces -= pieces;
                    line.pieces -= pieces;
                }
    // Lines with nothing left stay in the list, and only their counts have changed: value is still
    // that of all the pieces billed.
    return billed;
}

void TakeTyped(TInvoice& invoice, const TGnlFat& document, const QString& stock, const TGnlKalem* replaced)
{
    // The waybill's pieces are taken out before the typed lines are added below, or the same goods
    // would count twice.
    if (ConvertsWaybills(document))
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            if (line->STra_KOD == stock && line->Irs_Inckeyno > 0)
                TakeOff(invoice.returned, line->Irs_Inckeyno, GoodsOf(document, *line).pieces);
    // The line being replaced is left out, since the caller weighs its new form; with a null
    // pointer all lines count.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line.get() != replaced && line->STra_KOD == stock && invoice.Is(line->KalemDetay.IadeFaturaNo))
            invoice.returned.push_back(GoodsOf(document, *line));
}
}
