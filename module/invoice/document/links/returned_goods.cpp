/*
 * Compares what returns bring back with what the invoices that they name had billed, in pieces,
 * variants and money, and fills lines of returns from those invoices. ReadInvoices loads an
 * invoice with its billed lines, the lines of other returns and the saved ones of the document at
 * hand. Stored rows and lines in memory both become TGoods, so that AccountOf and LeftOf can set
 * them against each other. Lines on the form are added by TakeTyped or by the checks themselves.
 * The last part looks from the other side: an invoice that is changed, renamed or repriced has to
 * agree with the returns that name it.
 */
#include "module/invoice/document/links/returned_goods.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/document_lines.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/lines/waybill_parking.h"
#include "platform/base/errors.h"
#include <QJsonArray>

// ---- Lines of an invoice, and those that bring its goods back

namespace {
// A line of goods in one shape, whether GoodsOf made it from memory or StoredGoods from a table
// row. The amounts are for the whole line, only price is for one piece. No pieces means a line
// that merely corrects a price. In a billed line place is its own position, in a returned one the
// position of the line that it names.
struct TGoods {
    QString stock, variant;
    TReturnableLine row;
    int place = 0, currency = 0, unit = 1;
    bool parcel = false;  // its goods have the price
    bool inParcel = false, gift = false;
    bool heldVat = false;              // its document's prices
    long double pieces = 0, free = 0;  // the free ones are among them
    // paid for the others, with VAT and without withheld income tax; the same in the line's currency
    long double value = 0, foreign = 0;
    double price = 0;              // of one, before its discounts
    long double rounding = 0;      // what these may be off
    long double taxOfFree = 0;     // special tax of the free ones, with VAT
    bool holdsSpecialTax = false;  // the value: that of purchases may be a part of their cost
    // Pieces whose price an invoice of a price difference has changed since, and what they all cost more, or less.
    long double repriced = 0, rise = 0, foreignRise = 0;
    // Special tax: a rate that comes on top of the value, or an amount that is this part of it, whatever a piece costs.
    double taxOnTop = 0, taxInValue = 0;
};
using TGoodsList = std::vector<TGoods>;

// The saved lines of the asking document go to stored and not to returned. So its present lines
// can be added to returned without counting twice.
struct TInvoice {
    QString number, official;
    QDateTime day;
    bool heldVat = false;                 // its prices
    double importCosts = 1;               // raise its prices so many times; the supplier got none of them
    TGoodsList billed, returned, stored;  // stored: lines of the document at hand, as they were before

    // A number may be written without its leading zeros, so 123 names 000000000000123 as well. The
    // official number has to be the same to the letter.
    bool Is(const QString& name) const { return name == official || Bare(name) == Bare(number); }
    static QString Bare(QString number)
    {
        while (number.startsWith('0'))
            number.remove(0, 1);
        return number;
    }
};

// What the pieces that came back have cost at most, and what was given for them.
struct TAccount {
    long double held = 0, back = 0, cost = 0, credited = 0, rounding = 0;
    int currency = 0;  // of the money
    bool HoldsPieces(int decimals) const { return RoundToDecimals(back - held, decimals) <= 0; }
    bool HoldsMoney() const { return credited - cost <= rounding; }
};
}

// net and gross: prices of one piece, the first with its discounts and without VAT; it spreads what was paid over the
// free goods as well. A line without pieces corrects a price: its net price is its amount.
static void SetValue(TGoods& goods, long double net, double gross, long double foreign, double taxes, int decimals)
{
    goods.price = gross;
    // Ten pieces at a net price of 90 with 20 percent of VAT: times is 12 and the value 1080. With
    // prices of two decimals, rounding becomes 0.01 + 12 * 0.005 = 0.07. A line without pieces
    // counts as one, so that its amount is taxed once and doesn't vanish.
    const long double times = (goods.pieces == 0 ? 1 : goods.pieces) * (1 + taxes / 100.0L);
    goods.value = net * times;
    // The price in currency is one before discounts, so it is brought down like the local one: 5
    // at a gross price of 100 and a net one of 90 is 4.5, times 12 makes 54. Without a gross price
    // there is no such ratio, and the amount stays 0.
    goods.foreign = goods.currency > 0 && gross != 0 ? foreign * net / gross * times : 0;
    // a price is right to half of its last decimal, an amount to a hundredth
    goods.rounding = 0.01L + std::fabs(times) * std::pow(10.0L, -decimals) / 2;
}

// "flag": on which side of the trade the goods bear it
static void SetSpecialTax(TGoods& goods, int flag, double taxOfPiece, double taxes)
{
    if (flag == 0 || ChargesCommunicationTax.IsOn())
        return;
    // Two free pieces with a tax of 5 each and 20 percent of VAT give 12. The amount is kept
    // beside the value, because only TMeasure knows whether the invoice counts it.
    goods.taxOfFree = goods.free * taxOfPiece * (1 + taxes / 100.0L);
    goods.holdsSpecialTax = flag == 2 && GetFatParam(afAFat).musteri_risk_borcalac == 'E';
}

static int UnitOf(const TGnlKalem& line) { return std::max<int>(line.Olcubr, 1); }

static TGoods GoodsOf(const TGnlFat& document, const TGnlKalem& line)
{
    // In memory the free pieces stand beside the paid ones and have to be added; a parcel has
    // quantity fields of its own. The place is the line that a return names. Whoever passes an
    // invoice has to set its own position instead, as PiecesLeft does.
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
    // VAT counts only where the header has some, and withheld income tax only where an amount was
    // withheld. StoredColumns says the same in SQL. Both have to change together, or a line would
    // be worth something else once it is saved.
    const double vat = document.Ust.KDV != 0 ? line.STra_KDV : 0,
                 withheld = line.KalemDetay.StopajTutar != 0 ? line.KalemDetay.StopajOran : 0;
    SetValue(goods, line.STra_NF, line.Yed_Bf, line.STra_DOVFIAT, vat - withheld, document.NDSVal[ndstFiyat]);
    SetSpecialTax(goods, line.OtvFlag, line.Stra_Otv, vat - withheld);
    return goods;
}

static SqlPiece StoredColumns()
{
    // Expects the aliases l for the line, h for its header and d for its detail row. Where a left
    // join finds no detail row, the condition is null and the withheld rate counts as 0.
    return {
        Sql("l.*, %1 net, case when h.kdv<>0 then l.sthar_kdv else 0 end-case when d.stopajtutar<>0 then d.stopajoran "
            "else 0 end taxes",
            NetPriceOf("l"))};
}

// Of a stored line; "number" reads its columns.
static TGoods StoredGoods(const QString& stock, double taxes, int decimals, const auto& number)
{
    const bool parcel = number("l_yedek9") == -1;  // it is counted as a thing of its own, beside what it holds
    // STHAR_GCMIK and STHAR_GCMIK2 hold the free pieces already, unlike the fields that GoodsOf
    // reads. Adding them here would count them twice.
    TGoods goods{.stock = stock,
        .currency = int(number("sthar_dovtip")),
        .unit = std::max(int(number("olcubr")), 1),
        .parcel = parcel,
        .inParcel = number("l_yedek9") > 0,
        .pieces = parcel ? (long double)number("sthar_gcmik2")
                         : (long double)number("sthar_gcmik") + number("exportmik"),
        .free = number(parcel ? "kkmalf" : "sthar_malfisk")};
    goods.gift = goods.free > 0 && goods.free >= goods.pieces;
    const double net = number("net");
    const auto amount = [&](double price) { return goods.pieces == 0 ? std::fabs(price) : price; };  // it corrects one
    SetValue(goods, amount(net), number("sthar_bf"), amount(number("sthar_dovfiat")), taxes, decimals);
    SetSpecialTax(goods, int(number("otvturu")), number("redmik"), taxes);
    return goods;
}

// ---- What an invoice holds

// In the currency of the invoice, where its lines have one: a return may be entered at the rate of its own day.
namespace {
struct TMeasure {
    // The currency of the first billed line is used only if the others share it and it has an
    // amount; otherwise everything is measured in lira, as currency 0. Goods billed at 3000 lira
    // and 100 dollars give a rate of 30, so a returned line in lira that is worth 600 counts as 20
    // dollars.
    TMeasure(const TGoodsList& billed, bool inLira)
        : currency(billed.empty() || inLira ? 0 : billed[0].currency), heldVat(!billed.empty() && billed[0].heldVat)
    {
        long double local = 0, foreign = 0;
        for (const TGoods& line : billed) {
            if (line.currency != currency)
                currency = 0;
            local += line.value;
            foreign += line.foreign;
        }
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
        // The two flags make a factor of 1, 0 or -1. If prices hold VAT and the value has no
        // special tax, that of the free pieces is added; if both are so, it is left as it is; if
        // only the value holds it, it is taken out. The foreign amount changes in the same
        // proportion.
        const long double value = gift ? 0 : line.value + (heldVat - line.holdsSpecialTax) * line.taxOfFree;
        return Of(line, value, line.value != 0 ? line.foreign * (value / line.value) : line.foreign);
    }
    long double RiseOf(const TGoods& line) const { return Of(line, line.rise, line.foreignRise); }
    long double Of(const TGoods& line, long double value, long double foreign) const
    {
        return !currency ? value : line.currency == currency ? foreign : value / rate;
    }
    int currency;
    bool heldVat;
    long double rate = 1;
};
}

// At several prices the dearest pieces go first: nobody gets more for eight than eight of them can have cost.
static TAccount AccountOf(const TGoodsList& billed, const TGoodsList& back, bool inLira = false)
{
    // The currency, and whether prices hold VAT, come from the billed lines alone. Both sides are
    // then measured alike, however the return was entered.
    const TMeasure money(billed, inLira);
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
        // A returned line without pieces corrects a price and doesn't say for how many, so the
        // whole worth of the billed lines is the limit. Billed lines with free goods only have no
        // price per paid piece and are added as they are.
        if (onlyPrice || sold <= 0) {
            sum.cost += money.Of(line) + money.RiseOf(line);
            continue;
        }
        // Ten pieces were sold for 100, and four of them became dearer by 8 together: four count
        // at 12 and six at 10. The minimum keeps repriced pieces from exceeding those that were
        // paid.
        const long double price = money.Of(line) / sold, repriced = std::min(line.repriced, sold);
        if (repriced > 0)
            prices.emplace_back(price + money.RiseOf(line) / repriced, repriced);
        prices.emplace_back(price, sold - repriced);
    }
    std::ranges::sort(prices, std::greater());
    // Five pieces at 12, five at 10 and eight paid ones back: 5 * 12 + 3 * 10 = 90 may be
    // credited. Pieces beyond those sold add nothing to the cost; HoldsPieces finds them.
    for (const auto& [price, sold] : prices) {
        const long double taken = std::min(sold, paid);
        sum.cost += price * taken;
        paid -= taken;
    }
    // A parcel is counted beside what it holds, so prices of single pieces don't compare. Setting
    // the cost to the credit makes HoldsMoney true and leaves the count of pieces to decide.
    if (parcels)
        sum.cost = sum.credited;
    return sum;
}

static QString Pieces(long double quantity) { return FormatAmount(double(quantity)); }
static QString Money(long double amount, int currency)
{
    return FormatAmount(double(amount), {.decimals = 2, .fixed = true}) + ' ' + CurrencyNameOf(currency);
}

static TGoodsList Of(const TGoodsList& lines, const QString& stock)
{
    TGoodsList some;
    std::ranges::copy_if(lines, std::back_inserter(some), [&](const TGoods& line) { return line.stock == stock; });
    return some;
}

static long double PiecesOf(const TGoodsList& lines, const QString& variant)
{
    long double pieces = 0;
    for (const TGoods& line : lines)
        if (line.variant == variant)
            pieces += line.pieces;
    return pieces;
}

// A variant of which more comes back than the invoice has, where it names them. "known" are pieces of this return that
// have been saved.
static QString ExceededVariant(
    const TGoodsList& billed, const TGoodsList& others, const TGoodsList& now, const TGoodsList& known, int decimals)
{
    if (std::ranges::all_of(billed, [](const TGoods& line) { return line.variant.isEmpty(); }))
        return {};
    for (const TGoods& line : now) {
        const QString& variant = line.variant;
        const long double own = PiecesOf(now, variant);
        // Both conditions are needed. With 5 billed and 6 saved by this return, 6 may stay, but 7
        // are reported: the document now takes more than it had, and the invoice doesn't have
        // them.
        if (!variant.isEmpty()
            && RoundToDecimals(PiecesOf(others, variant) + own - PiecesOf(billed, variant), decimals) > 0
            && RoundToDecimals(own - PiecesOf(known, variant), decimals) > 0)
            return variant;
    }
    return {};
}

static TGoodsList Joined(TGoodsList lines, const TGoodsList& more)
{
    lines.insert(lines.end(), more.begin(), more.end());
    return lines;
}

// ---- Reading

// Lines l that name one of the invoices n: its own number with any zeros before it, or the official one. Of these
// stocks; none: of all. Those of waybills that return invoices have taken hold nothing: "all" has them as well.
static SqlPiece ReturningLines(TAltFat invoice, const QStringList& stocks = {}, bool all = false)
{
    const bool sale = GoesOut(invoice);
    // Returns move goods the other way, so the lines of a sale's returns are of the purchase
    // kinds, and those of a purchase of the sale kinds.
    const QStringList kinds = sale ? QStringList{"2", "4"} : QStringList{"1", "3"};
    // The caller puts a row n before this, with fatirs_no, gib_fatirs_no and cari_kodu. A number
    // 000123 is looked for as 123, 0123, 00123 and so on up to 16 places, besides the official
    // one. The customer has to be the same, and the header of the line has to be of a return type,
    // so that an ordinary receipt with such a name doesn't count.
    return {Sql("join tblkalemdetay d on d.iadefaturano=any(array(select lpad(ltrim(n.fatirs_no,'0'),k,'0') from "
                "generate_series(length(ltrim(n.fatirs_no,'0')),16) k)||n.gib_fatirs_no::text) and d.tablotipi=1 join "
                "tblsthar l on l.inckeyno=d.refinckeyno and l.sthar_ftirsip in %1 and l.sthar_aciklama=n.cari_kodu%2 "
                "join tblfatuirs h on h.sube_kodu=l.sube_kodu and h.ftirsip=l.sthar_ftirsip and h.fatirs_no=l.fisno "
                "and h.cari_kodu=l.sthar_aciklama and h.tipi in (%3,%4)",
        all ? kinds + SetAsideKinds(!sale) : kinds,
        SqlPiece{stocks.isEmpty() ? QString() : Sql(" and l.stok_kodu in %1", stocks)}, int(ftIade), int(ftZIade))};
}

namespace {
struct TAsking {  // whose invoices, and the lines of which return are its own
    // It isn't explicit: a TGnlFat that is passed to NamedInvoices, OwnFirst or ReadInvoices
    // becomes a TAsking here. The kind is that of the invoices, own that of the return.
    TAsking(const TGnlFat& returning)
        : kind(KindOfReturnedInvoice(returning.FAltFat)), own(returning.FAltFat), customer(returning.Ust.Cari.Kod),
          number(returning.Ust.FatIrs_No), branch(returning.FSube_Kodu), decimals(returning.NDSVal[ndstFiyat])
    {}
    // For questions that no single return asks. There is no number of its own, so ReadInvoices
    // puts the lines of all returns under returned and none under stored.
    TAsking(TAltFat invoice, const QString& code, int inBranch, int priceDecimals)
        : kind(invoice), own(invoice), customer(code), branch(inBranch), decimals(priceDecimals)
    {}
    TAltFat kind, own;
    QString customer, number;
    int branch, decimals;
};
}

static SqlPiece NamedInvoices(const TAsking& asking, const QStringList& names)
{
    // Each name is tried as it stands and filled with zeros to 15 places, so 123 also finds
    // 000000000000123. The piece starts with FROM and ends inside WHERE: callers put their columns
    // before it, and more conditions or an order behind it.
    QStringList numbers = names;
    for (const QString& name : names)
        numbers += TInvoice::Bare(name).rightJustified(15, '0');
    return {Sql("from tblfatuirs where cari_kodu=%1 and ftirsip=%2 and (fatirs_no in %3 or gib_fatirs_no in %3)",
        asking.customer, AltFatKod[asking.kind], numbers)};
}

QStringList NamedReturns(const TGnlFat& document)
{
    // Collects the different names on the lines, then keeps those that belong to documents which
    // are returns themselves.
    QStringList names;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const QString name = line->KalemDetay.IadeFaturaNo; !name.isEmpty() && !names.contains(name))
            names += name;
    if (names.isEmpty())
        return names;
    const CachedRows rows(Database().run(Sql("select fatirs_no, gib_fatirs_no %1 and tipi in (%2,%3)",
        NamedInvoices(document, names), int(ftIade), int(ftZIade))
                                             .toStdString()));
    // A line may have the bare number or the official one while the row has both in full, so Is
    // compares them here.
    names.removeIf([&](const QString& name) {
        for (int row = 0; row < rows.RowCount(); row++)
            if (TInvoice{.number = rows.Text("fatirs_no", row), .official = rows.Text("gib_fatirs_no", row)}.Is(name))
                return false;
        return true;
    });
    return names;
}

static SqlPiece OwnFirst(const TAsking& asking)
{
    // False sorts before true, so for each number the header of the asking branch comes first,
    // then the others by branch. ReadInvoices takes the first in both of its queries; with
    // different orders the headers and the lines could come from different branches.
    return {Sql("order by fatirs_no, sube_kodu<>%1, sube_kodu", asking.branch)};
}

// The goods of a price difference name the document and the stock whose price it changes, and count its pieces. Both
// may have been waybills first, which were billed since.
static SqlPiece LinesOfDifferences(const QStringList& stocks)
{
    // Two steps may each have gone from waybill to invoice. The corrected document is n itself, or
    // a waybill that n billed after the difference was made. The lines l are those of the
    // difference document, or, if that was a waybill, those of the invoice that took it, found
    // through the rows set aside under A and B. Rows without STHAR_GCMIK2 are left out, because
    // Reprice divides by it.
    return {Sql(
        "join tblfiyfarkmas m on m.sube_kodu=n.sube_kodu and m.cari_kodu=n.cari_kodu and "
        "((m.ftirsip=n.ftirsip and m.fatirs_no=n.fatirs_no) or (m.ftirsip=translate(n.ftirsip,'12','34') and "
        "m.inckeyno in (select b.difference from k_billed_after_difference b where %1))) cross join lateral ("
        "select * from "
        "tblsthar where sube_kodu=m.sube_kodu and sthar_ftirsip=m.farkftirsip and fisno=m.farkfatno union all "
        "select * from tblsthar where sube_kodu=m.sube_kodu and "
        "sthar_ftirsip=translate(m.farkftirsip,'34','12') and irsaliye_no=m.farkfatno and fisno in (select "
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
    // Three rounds, from the closest match to the loosest: the line at the named place, then lines
    // of the same variant, then the rest of the stock. The round has to be the outer loop, or a
    // loose match could use up pieces before a better one is reached.
    for (const int way : {0, 1, 2})
        for (TGoods& line : billed) {
            if (line.stock != stock || (way == 0 && line.place != difference.place)
                || (way == 1 && line.variant != difference.variant))
                continue;
            // A difference of 60 for 6 pieces meets a line with 4 that no other one has changed:
            // it takes 4 and rises by 40, and the other 2 pieces carry 20 on to the next line. For
            // a cheaper price the sign turns, and tax on top is taken out: with a rate of 0.25, 50
            // lowers the value by 40.
            const long double taken = std::clamp(line.pieces - line.repriced, 0.0L, left),
                              part = (dearer ? taken : -taken / (1 + line.taxOnTop)) / pieces;
            left -= taken;
            line.repriced += taken;
            line.rise += difference.value * part;
            line.foreignRise += line.currency == difference.currency ? difference.foreign * part : 0;
        }
}

static std::vector<TInvoice> ReadInvoices(const TAsking& asking, const QStringList& names, const QStringList& stocks)
{
    const SqlPiece named = NamedInvoices(asking, names);
    std::vector<TInvoice> invoices;
    const SqlPiece ownFirst = OwnFirst(asking);
    const CachedRows headers(
        Database().run(Sql("select fatirs_no, gib_fatirs_no, tarih, kdv_dahilmi, externalrefid %1 %2", named, ownFirst)
                           .toStdString()));
    // Only the first header of a number is kept. By the order of the query that is the one of the
    // asking branch, if it has one.
    for (int row = 0; row < headers.RowCount(); row++)
        if (const QString number = headers.Text("fatirs_no", row); invoices.empty() || invoices.back().number != number)
            invoices.push_back({.number = number,
                .official = headers.Text("gib_fatirs_no", row),
                .day = headers.Date("tarih", row),
                .heldVat = headers.Text("kdv_dahilmi", row) == "E",
                .importCosts = ImportCostFactor(headers.Text("externalrefid", row))});
    if (invoices.empty())
        return invoices;
    // One query brings all sides: billed lines, lines of returns, and price differences. DISTINCT
    // ON picks the same header for a number as the loop above. Differences have no place, and
    // PostgreSQL sorts nulls last, so the billed lines are there when Reprice needs them.
    const CachedRows rows(Database().run(Sql(
        "with n as (select distinct on (fatirs_no) * %1 %9) select h.fatirs_no, 'billed' side, l.sira place, null::int "
        "corrected, %2 from n h join tblsthar l on %3 and l.stok_kodu in %4 left join tblkalemdetay d on "
        "d.refinckeyno=l.inckeyno and d.tablotipi=1 union all select n.fatirs_no, case when "
        "(l.sube_kodu,l.sthar_ftirsip,l.fisno)=(%5,%6,%7) then 'stored' else 'returned' end, d.iadesirano, null, %2 "
        "from n %8 union all select n.fatirs_no, case when (m.farkftirsip in ('1','3'))=(m.ftirsip in ('1','3')) then "
        "'dearer' else 'cheaper' end, null, case when m.ftirsip=n.ftirsip then d.iadesirano end, %2 from n %10 order "
        "by place, inckeyno",
        named, StoredColumns(), LinesOfHeader("l", "h"), stocks, asking.branch, AltFatKod[asking.own], asking.number,
        ReturningLines(asking.kind, stocks), ownFirst, LinesOfDifferences(stocks))
                                             .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString side = rows.Text("side", row);
        TInvoice& invoice = *std::ranges::find(invoices, rows.Text("fatirs_no", row), &TInvoice::number);
        // Only billed lines carry the import costs. What went back to the supplier was entered at
        // his own price.
        const double importCosts = side == "billed" ? invoice.importCosts : 1;
        const auto number = [&](const QString& column) {
            if (column == "sthar_dovfiat")
                return rows.Float(column, row) / importCosts;
            if (column != "net" || importCosts == 1)
                return rows.Float(column, row);
            // With import costs the stored net price isn't the supplier's, so it is worked out of
            // STHAR_BF: 10 pieces at 100, of which 2 are free, give 80. Without free goods the
            // price stands as it is, which also avoids dividing by zero in a line without pieces.
            const double pieces = rows.Float("sthar_gcmik", row), free = rows.Float("sthar_malfisk", row);
            return rows.Float("sthar_bf", row) * (free != 0 ? (pieces - free) / pieces : 1);
        };
        TGoods read = StoredGoods(rows.Text("stok_kodu", row), rows.Float("taxes", row), asking.decimals, number);
        read.variant = rows.Text("yapkod", row);
        if (side == "dearer" || side == "cheaper") {  // they come last
            // The place and EKALAN of a difference point at the billed line and stock to be
            // changed, not at its own. It is used up here and added to no list.
            read.place = rows.Integer("corrected", row);
            Reprice(invoice.billed, rows.Text("ekalan", row), read, rows.Float("sthar_gcmik2", row), side == "dearer");
            continue;
        }
        TGoods& goods = (side == "billed" ? invoice.billed
                : side == "stored"        ? invoice.stored
                                          : invoice.returned)
                            .emplace_back(read);
        goods.row = {rows.Integer("inckeyno", row), rows.Integer("sube_kodu", row)};
        goods.place = rows.Integer("place", row);
        goods.heldVat = invoice.heldVat;
        const double tax = rows.Integer("otvturu", row) ? rows.Float("redmik", row) : 0, net = rows.Float("net", row);
        if (side != "billed" || tax == 0 || net == 0)
            continue;
        // A rate matters only where the value lacks the tax, an amount only where the value holds
        // it. A net price of 125 that holds a fixed tax of 25 gives a taxInValue of 0.2; a tax by
        // rate of 25 beside a net price of 100 gives a taxOnTop of 0.25.
        const bool byRate = !rows.Text("otvdilimkodu", row).isEmpty();
        if (byRate != goods.holdsSpecialTax)
            (byRate ? goods.taxOnTop : goods.taxInValue) = tax / net;
    }
    return invoices;
}

QHash<int, double> PriceChangesSince(TGnlFat& document, const std::vector<TGnlKalem>& billed)
{
    QHash<int, double> changes;
    QStringList stocks;
    for (const TGnlKalem& line : billed)
        stocks += line.STra_KOD;
    // The lines have to be of one invoice, and there has to be at least one: the number is taken
    // from the first.
    for (const TInvoice& invoice : ReadInvoices(document, {billed.at(0).STra_FATIRSNO}, stocks))
        for (const TGoods& line : invoice.billed)
            if (line.repriced > 0) {
                const bool foreign = line.foreign != 0 && line.foreignRise != 0;
                // The rise is spread as if all pieces had it, so that the factor is right for a
                // repriced one. Ten pieces worth 1000, four of them dearer by 40 together: 40 * 10
                // / 4 = 100, and the factor is 1.1. A fixed special tax is taken out of the base,
                // as it doesn't move with the price. Currency is used only if both amounts have
                // it.
                const long double all = (foreign ? line.foreign : line.value) * (1 - line.taxInValue),
                                  rise = (foreign ? line.foreignRise : line.rise) * line.pieces / line.repriced;
                changes[line.row.key] = all == 0 ? 1 : double(1 + rise / all);
            }
    return changes;
}

double PriceChangeSince(TGnlFat& document, const TGnlKalem& billed)
{
    // Lines that no difference has touched are not in the result and count as unchanged.
    return PriceChangesSince(document, {billed}).value(billed.IncKeyNo, 1);
}

// ---- Returns

using TLines = std::vector<const TGnlKalem*>;

static bool NamesInvoice(const TGnlKalem& line) { return !line.KalemDetay.IadeFaturaNo.isEmpty(); }

static bool BringsBack(const TGnlFat& document)
{
    const TFatTip type = document.Ust.Tipi;
    return OneOf(document.FAltFat, {afSFat, afAFat, afSIrs, afAIrs}) && IsReturn(type);
}

static TLines LinesOfReturn(const TGnlFat& document, const TKalemListesi& lines)
{
    // The pointers lead into the given list, so they hold only while its lines stay.
    TLines some;
    for (const TGnlKalemPtr& line : lines)
        if (BringsBack(document) && NamesInvoice(*line))
            some.push_back(line.get());
    return some;
}

static QStringList InvoicesOf(const TLines& lines)
{
    QStringList names;
    for (const TGnlKalem* line : lines)
        names += line->KalemDetay.IadeFaturaNo;
    return names;
}

static void Hold(const TGnlFat& document, const TLines& lines)
{
    // Locks the headers until the transaction ends, so that another return that holds the same
    // invoice waits before it counts what is left. The order by number makes two documents lock
    // shared invoices in the same sequence, which keeps them from blocking each other.
    if (!lines.empty())
        Database().run(Sql("select 1 %1 %2 for update", NamedInvoices(document, InvoicesOf(lines)), OwnFirst(document))
                           .toStdString());
}

void HoldReturnedInvoices(const TGnlFat& document, const TKalemListesi& lines)
{
    Hold(document, LinesOfReturn(document, lines));
}

// What an invoice takes from a waybill has come back already: it stands there until this save sets it aside.
static void TakeOff(TGoodsList& returned, int waybillLine, long double pieces)
{
    const auto line = std::ranges::find(returned, waybillLine, [](const TGoods& each) { return each.row.key; });
    if (line == returned.end() || line->pieces <= 0)
        return;
    // If an invoice takes 4 of a waybill's 10 pieces, 0.6 of the line remains: 6 pieces, and 60 of
    // a value of 100. Pieces and amounts have to shrink together, or the rest would seem dearer or
    // cheaper than it is. Taking more than there is leaves 0.
    const long double left = std::max(0.0L, 1 - pieces / line->pieces);
    for (long double TGoods::*part :
        {&TGoods::pieces, &TGoods::free, &TGoods::value, &TGoods::foreign, &TGoods::rounding, &TGoods::taxOfFree})
        (*line).*part *= left;
}

static void Check(TGnlFat& document, const TLines& lines, bool withMoney)
{
    if (lines.empty())
        return;
    QStringList stocks;
    for (const TGnlKalem* line : lines)
        stocks += line->STra_KOD;
    const int decimals = document.NDSVal[ndstMiktar];
    // A document that converts waybills has their lines in the table under the waybill as well, so
    // they come off the other returns below. Saved lines count as known only once the document is
    // finished.
    const bool converts = ConvertsWaybills(document), finished = StageOf(document) == Stage::Finished;
    for (TInvoice& invoice : ReadInvoices(document, InvoicesOf(lines), stocks)) {
        // Grouped by stock, because a limit is checked over all lines of the return together: two
        // lines with 6 pieces each must not pass one by one against 10.
        std::map<QString, TGoodsList> coming;
        for (const TGnlKalem* line : lines)
            if (invoice.Is(line->KalemDetay.IadeFaturaNo)) {
                const TGoods& goods = coming[line->STra_KOD].emplace_back(GoodsOf(document, *line));
                if (converts && line->Irs_Inckeyno > 0)
                    TakeOff(invoice.returned, line->Irs_Inckeyno, goods.pieces);
            }
        for (const auto& [stock, now] : coming) {
            const TGoodsList billed = Of(invoice.billed, stock), others = Of(invoice.returned, stock),
                             known = finished ? Of(invoice.stored, stock) : TGoodsList();
            // Three accounts against the same billed lines: all returns with this one, this one
            // alone, and this one as it was saved. With 10 billed, 7 taken by others and 5 here,
            // 12 is too many. It is still let through if 5 had been saved before, as the document
            // takes no more than it did.
            const TAccount all = AccountOf(billed, Joined(others, now)), own = AccountOf(billed, now),
                           before = AccountOf(billed, known);
            // What was saved under other rules may stay.
            if (!all.HoldsPieces(decimals) && RoundToDecimals(own.back - before.back, decimals) > 0)
                RaiseWarning(
                    Msg(21960, "Of the stock %2 the invoice %1 holds")
                        .arg(invoice.number, stock, Pieces(all.held), Pieces(all.back - own.back), Pieces(own.back)));
            if (const QString variant = ExceededVariant(billed, others, now, known, decimals); !variant.isEmpty())
                RaiseWarning(Msg(21960, "Of the stock %2 the invoice %1 holds")
                                 .arg(invoice.number, stock + ' ' + variant, Pieces(PiecesOf(billed, variant)),
                                     Pieces(PiecesOf(others, variant)), Pieces(PiecesOf(now, variant))));
            // Here too only an increase is reported, and it has to be larger than what rounding of
            // this document's prices can explain.
            if (withMoney && !all.HoldsMoney() && own.credited - before.credited > own.rounding)
                RaiseWarning(
                    Msg(21971, "What comes back of the stock %2 has cost")
                        .arg(invoice.number, stock, Money(all.cost, all.currency),
                            Money(all.credited - own.credited, all.currency), Money(own.credited, all.currency)));
        }
    }
}

// What the lines of an invoice have left. Each return took from the line that it names, and what this has not got from
// the others.
static TGoodsList LeftOf(const TInvoice& invoice, const QString& stock)
{
    // Both are copies, so the invoice stays whole for the next question. Only the pieces are
    // brought down; value and free still describe the full line.
    TGoodsList billed = Of(invoice.billed, stock), back = Of(invoice.returned, stock);
    for (const bool named : {true, false})
        for (TGoods& taken : back)
            for (TGoods& line : billed)
                if (line.place == taken.place || !named) {
                    const long double pieces = std::min(taken.pieces, line.pieces);
                    taken.pieces -= pieces;
                    line.pieces -= pieces;
                }
    return billed;
}

// What the other lines of the document bring back.
static void TakeTyped(TInvoice& invoice, const TGnlFat& document, const QString& stock, const TGnlKalem* replaced)
{
    // ReadInvoices has put the saved lines of this document under stored, so adding the ones in
    // memory doesn't count them twice. The line being replaced is left out, since the typed one
    // stands for it.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line.get() != replaced && line->STra_KOD == stock && invoice.Is(line->KalemDetay.IadeFaturaNo))
            invoice.returned.push_back(GoodsOf(document, *line));
}

void CheckReturnedPieces(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    // Checks the document as it would be with the typed line: the replaced one is out and the new
    // one in. Leaving the old one there would count its pieces twice.
    TLines lines = LinesOfReturn(document, document.FGnlKalemler.KlmList());
    std::erase(lines, replaced);
    if (BringsBack(document) && NamesInvoice(typed))
        lines.push_back(&typed);
    // A saved invoice takes its pieces of waybills with its next save, which checks them.
    if (std::ranges::any_of(lines, [](const TGnlKalem* line) { return line->Iliskiler.IrsaliyeDegisti; }))
        return;
    // The lock comes before the reading. The other way round, another return could take the same
    // pieces between the two.
    Hold(document, lines);
    Check(document, lines, false);
}

// For a piece that is paid for, with its discounts and what has become of its price since.
static bool CostAlike(const TGoods& a, const TGoods& b)
{
    // Compares the price before discounts and then what a paid piece came to, with later price
    // differences in it. What rounding may be off is divided by the pieces too. If one of the
    // lines has only free goods, the first price alone decides.
    const long double paidOfA = a.pieces - a.free, paidOfB = b.pieces - b.free;
    return a.price == b.price
        && (paidOfA <= 0 || paidOfB <= 0
            || std::fabs((a.value + a.rise) / paidOfA - (b.value + b.rise) / paidOfB)
                <= a.rounding / paidOfA + b.rounding / paidOfB);
}

std::optional<TReturnableLine> FindExceededLine(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    if (!BringsBack(document) || !NamesInvoice(typed))
        return {};
    const TGoods goods = GoodsOf(document, typed);
    for (TInvoice& invoice : ReadInvoices(document, {typed.KalemDetay.IadeFaturaNo}, {typed.STra_KOD})) {
        // If all billed lines cost the same, it makes no difference from which one the goods come,
        // so there is nothing to report. The account over the whole stock still limits the pieces.
        if (std::ranges::all_of(invoice.billed, [&](const TGoods& line) { return CostAlike(line, invoice.billed[0]); }))
            continue;
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        // LeftOf has already taken off other returns and the other lines on the form. So a line
        // that had 10 pieces, of which 6 are gone, is given back with 4 if more than 4 are typed
        // for it.
        for (const TGoods& line : LeftOf(invoice, typed.STra_KOD))
            if (line.place == goods.place
                && RoundToDecimals(goods.pieces - line.pieces, document.NDSVal[ndstMiktar]) > 0)
                return TReturnableLine{line.row.key, line.row.branch, double(line.pieces)};
    }
    return {};
}

void CheckReturnedGoods(TGnlFat& document, const TKalemListesi& priced, bool withMoney)
{
    // It takes no lock itself, unlike CheckReturnedPieces; HoldReturnedInvoices does that for the
    // invoices.
    Check(document, LinesOfReturn(document, priced), withMoney);
}

// Among those that have any left one that suits best.
static const TGoods& FirstLeft(const TGoodsList& lines, const auto& suits)
{
    const TGoods* first = nullptr;
    // Only a strictly better line replaces the one found, so the earliest wins among equals. If
    // nothing is left in any of them, the first line is given, so the list must not be empty.
    for (const TGoods& line : lines)
        if (line.pieces > 0 && (!first || suits(line) > suits(*first)))
            first = &line;
    return first ? *first : lines[0];
}

std::optional<TReturnableLine> FindReturnableLine(
    TGnlFat& document, const QString& name, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    for (TInvoice& invoice : ReadInvoices(document, {name}, {typed.STra_KOD})) {
        if (invoice.billed.empty())
            continue;
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        TGoodsList left = LeftOf(invoice, typed.STra_KOD);
        // Who has named the size gets no other one back. An old invoice may not say which it was.
        const bool named = std::ranges::count(left, typed.Yapkod, &TGoods::variant);
        // If the typed variant was billed, only its lines stay. If it was not, only lines without
        // a variant can be meant. If none is typed and all billed lines have one, nothing is
        // struck out and the choice below is open.
        if (named || !typed.Yapkod.isEmpty())
            std::erase_if(
                left, [&](const TGoods& line) { return line.variant != (named ? QString(typed.Yapkod) : QString()); });
        if (left.empty())
            continue;
        // A line that the user has already chosen is kept as long as it has pieces left.
        const auto chosen = std::ranges::find_if(
            left, [&](const TGoods& line) { return line.pieces > 0 && line.place == typed.KalemDetay.IadeSiraNo; });
        // Tuples compare from the left: goods outside a parcel come first, then goods that were
        // paid for, then those in the typed unit. A gift in the right unit therefore loses to a
        // paid line in another one.
        const TGoods& found = chosen != left.end() ? *chosen : FirstLeft(left, [&](const TGoods& line) {
            return std::tuple(!line.inParcel, !line.gift, line.unit == UnitOf(typed));
        });
        QList<int> soldBy{found.row.key}, returnedBy;
        for (const TGoods& line : left)
            if (&line != &found)
                soldBy += line.row.key;
        for (const TGoods& line : Of(invoice.returned, typed.STra_KOD))
            returnedBy += line.row.key;
        // The result may have nothing left: then its count is 0, and the caller still learns which
        // line it was. The key found stands first in soldBy, before the other candidates.
        return TReturnableLine{found.row.key, found.row.branch, double(found.pieces), found.unit, soldBy, returnedBy};
    }
    return {};
}

QStringList LinesWithNothingLeft(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced)
{
    const TAltFat kind = KindOfReturnedInvoice(document.FAltFat);
    // Only an invoice that some return names can have lines that are used up, so the search starts
    // from the returns. That covers saved ones; names on the form are added below.
    const CachedRows named(
        Database().run(Sql("select distinct n.fatirs_no from tblfatuirs n %1 where n.cari_kodu=%2 and n.ftirsip=%3",
            ReturningLines(kind, {typed.STra_KOD}), document.Ust.Cari.Kod, AltFatKod[kind])
                           .toStdString()));
    QStringList names;
    for (int row = 0; row < named.RowCount(); row++)
        names += named.Text("fatirs_no", row);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->STra_KOD == typed.STra_KOD && NamesInvoice(*line))
            names += line->KalemDetay.IadeFaturaNo;
    QStringList keys;
    if (names.isEmpty())
        return keys;
    for (TInvoice& invoice : ReadInvoices(document, names, {typed.STra_KOD})) {
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
        // Goods of one return may be spread over several lines of the invoice, so LeftOf has to
        // tell which are empty; comparing places alone would miss what it took from the others.
        for (const TGoods& line : LeftOf(invoice, typed.STra_KOD))
            if (line.pieces <= 0)
                keys += QString::number(line.row.key);
    }
    return keys;
}

bool TakeReturnedLevy(TGnlFat& document, TGnlKalem& typed, const TGnlKalem* replaced)
{
    // The billed line is found as for any return, with the other lines on the form taken off. If
    // there is none, or it bears neither amount, the typed line stays untouched.
    const auto billed = FindReturnableLine(document, typed.KalemDetay.IadeFaturaNo, typed, replaced);
    TXQuery q;
    if (!billed
        || !q.RecSQL(Sql("Select D.GEKAPTUTAR, D.GEKAPAMBALAJTUTAR, L.STHAR_GCMIK + Coalesce(L.EXPORTMIK, 0)"
                         " From TBLSTHAR L Inner Join TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And D.TABLOTIPI = 1"
                         " Where L.INCKEYNO = %1 And (D.GEKAPTUTAR <> 0 Or D.GEKAPAMBALAJTUTAR <> 0)",
            billed->key)))
        return false;
    // Whole less what is left is what came back before: of 10 sold with 6 left, 4. ShareOf gets
    // that count beside the typed pieces, so each share follows on those before it.
    const double whole = q.Fields(2).AsFloat(), pieces = typed.STra_GCMIK + typed.STra_MALFISK;
    const auto share = [&](int column) {
        return ShareOf(q.Fields(column).AsFloat(), whole - billed->left, pieces, whole, document.NDSVal[ndstTutar]);
    };
    typed.KalemDetay.GEKAPTutar = share(0);
    typed.KalemDetay.GEKAPAmbTutar = share(1);
    return true;
}

double CostOfSale(TGnlFat& document, const TGnlKalem& line, const TReturnableLine& sold)
{
    // Only goods that come back from a customer have a cost of sale. For goods that go back to a
    // supplier the answer is 0, which callers read as no cost.
    if (GoesOut(document.FAltFat))
        return 0;
    // The cost is looked up for the day on which the goods left, which k_goods_day tells from the
    // line and its waybill, rather than for the day of the return.
    const CachedRows left(Database().run(
        Sql("select k_goods_day(sthar_tarih, sthar_ftirsip, irsaliye_no, irsaliye_tarih, maltarihi) as day"
            " from tblsthar where inckeyno=%1",
            sold.key)
            .toStdString()));
    const BranchScope there(sold.branch);  // this one may never have had any
    return ReturnCost(document, line, left.Date("day"), 1, sold.key);
}

// What somebody has typed over since stays.
static void TakeTermsOfInvoice(TGnlFat& document, TGnlKalem& line, const TGnlFat& invoice, TGnlKalem billed)
{
    // This works on a copy of the billed line, which is why it is passed by value: the rates are
    // needed in a form that can be set beside those of the return.
    KeepDiscountRates(billed, invoice.Ust);
    // Only a rate that the line already has is renewed. One that is 0 stays so, even if the
    // invoice has a discount there.
    for (int i = 1; i <= 3; i++)
        if (line.KalemGenIskOran[i] != 0)
            line.KalemGenIskOran[i] = billed.KalemGenIskOran[i];
    // The share that was taken over is compared with the present one, and the tolerance covers
    // only the error of the division. If they agree, what stands on the line isn't worked out
    // again.
    const TWithheldShare taken{line.KalemDetay.F_YEDEK1, line.KalemDetay.F_YEDEK2},
        now = WithheldShareOf(invoice, billed.KalemDetay);
    if (std::fabs(taken.OfVat() - now.OfVat()) > 1e-6)
        WithholdAsBilled(document, line, invoice, billed.KalemDetay);
}

void RenewTermsOfInvoices(TGnlFat& document)
{
    // A finished return keeps the terms under which it was saved; only one that is still
    // unfinished follows its invoices.
    if (!BringsBack(document) || StageOf(document) != Stage::Unfinished)
        return;
    const TKalemListesi& lines = document.FGnlKalemler.KlmList();
    const auto hasThem = [&](const TGnlKalemPtr& line) {  // others have those of an order, a waybill or an e-invoice
        return NamesInvoice(*line) && line->STra_SIPNUM.isEmpty() && !NamesItsSource(document.FAltFat, line->Irsaliyeno)
            && std::ranges::any_of(line->KalemGenIskOran.items, [](double rate) { return rate != 0; });
    };
    QStringList names;
    for (const TGnlKalemPtr& line : lines)
        if (hasThem(line))
            names += line->KalemDetay.IadeFaturaNo;
    if (names.isEmpty())
        return;
    const TAltFat kind = KindOfReturnedInvoice(document.FAltFat);
    for (const TInvoice& named : ReadInvoices(document, names, StocksOf(document.FGnlKalemler))) {
        // The billed lines tell in which branch the invoice is. If it has none of these stocks,
        // the branch of the document is used.
        const int branch = named.billed.empty() ? int(document.FSube_Kodu) : named.billed[0].row.branch;
        const BranchScope there(branch);
        TGnlFat invoice(nullptr, GetFatParam(kind), kind, false, nullptr, branch);
        // An invoice that can't be loaded, or isn't approved, is passed over, and the lines of the
        // return keep their terms.
        if (!invoice.BulVeGetir(kind, named.number, document.Ust.Cari.Kod, true, false, false) || !invoice.Onaylandimi()
            || !invoice.KalemleriGetir(false))
            continue;
        // Stock and position both have to agree. A position alone could belong to other goods by
        // now, if the lines of the invoice were changed.
        for (const TGnlKalemPtr& line : lines)
            for (const TGnlKalemPtr& billed : invoice.FGnlKalemler.KlmList())
                if (hasThem(line) && named.Is(line->KalemDetay.IadeFaturaNo) && billed->STra_KOD == line->STra_KOD
                    && billed->Sira == line->KalemDetay.IadeSiraNo)
                    TakeTermsOfInvoice(document, *line, invoice, *billed);
    }
}

// ---- Returns that come as e-invoices

// Before or after its discounts: an e-invoice may state either.
static bool CostsAsBilled(const TGnlKalem& line, const TGoods& billed)
{
    // Ten pieces at 100 with a discount of 10 percent and VAT of 20 have a value of 1080, and 1080
    // / 10 / 1.2 = 90. The e-invoice line fits with a price of 100 or of 90. Billed goods that
    // were all free have no net price, and 0 is compared instead.
    const long double paid = billed.pieces - billed.free,
                      net = paid > 0 ? billed.value / paid / (1 + line.STra_KDV / 100.0L) : 0;
    return std::fabs(line.STra_BF - billed.price) < 0.01 || std::fabs(line.STra_BF - net) < 0.01L;
}

// In the JSON text of its header: the official numbers that it refers to.
static constexpr char kSentBack[] = "SentBack";

namespace {
class TSentBack {
public:
    TSentBack(TGnlFat& returning, const QStringList& stocks) : document(returning)
    {
        const QStringList officialNumbers = HeaderJson(document.Ust)[kSentBack].toVariant().toStringList();
        const std::vector<TInvoice> read =
            officialNumbers.isEmpty() ? std::vector<TInvoice>() : ReadInvoices(document, officialNumbers, stocks);
        // An official number counts only if exactly one invoice has it. If there is none, or two,
        // it isn't used, and allKnown becomes false: the goods may then be in an invoice that
        // isn't in the list.
        for (const QString& number : officialNumbers)
            if (std::ranges::count(read, number, &TInvoice::official) == 1)
                invoices.push_back(*std::ranges::find(read, number, &TInvoice::official));
        allKnown = std::ssize(invoices) == officialNumbers.size();
    }
    bool Name(TGnlKalem& line);  // false: its goods are in none of them, or only in several together

    std::vector<TInvoice> invoices;
    QStringList named;  // by other lines

private:
    TGnlFat& document;
    bool allKnown = false;
};
}

bool TSentBack::Name(TGnlKalem& line)
{
    TGoods goods = GoodsOf(document, line);
    TInvoice *source = nullptr, *holder = nullptr;
    int fits = -1;  // the best has the line's price, and gave no other line its goods yet
    long double all = 0;
    for (TInvoice& invoice : invoices) {
        long double left = 0;
        const TGoodsList billed = LeftOf(invoice, goods.stock);
        for (const TGoods& each : billed)
            left += each.pieces;
        all += left;
        if (!holder && !billed.empty())
            holder = &invoice;
        // The stock has to be there with enough pieces left, over all lines of the invoice. One
        // line of the return is not divided between invoices.
        if (billed.empty() || RoundToDecimals(left - goods.pieces, document.NDSVal[ndstMiktar]) < 0)
            continue;
        const bool same = std::ranges::any_of(
            Of(invoice.billed, goods.stock), [&](const TGoods& each) { return CostsAsBilled(line, each); });
        // The price weighs more than being unused: 3 for both, 2 for the price alone, 1 for an
        // invoice that no line has named yet, 0 for neither. Starting at -1 lets even a 0 be
        // chosen, and among equals the first stays.
        const int fit = 2 * same + !named.contains(invoice.number);
        if (fit > fits)
            source = &invoice, fits = fit;
    }
    // If all invoices are known and have too few pieces even together, the first that had the
    // stock is named, so that the check at the save has an invoice to measure the line against.
    if (!source && allKnown && all < goods.pieces)  // too much comes back: the save refuses it
        source = holder;
    if (!source) {
        // Without a source the line is still in order if it is a service or waits under the
        // temporary stock, or if none of the known invoices has the stock while another one is not
        // known. If the goods are there but only in several together, the answer is false.
        const bool service = IsHizmetKodu(line.STra_KOD) || line.Tur == 'F',
                   unknown = line.STra_KOD == kTemporaryStock;  // they may be there, once somebody names them
        return service || unknown || (!holder && !allKnown);
    }
    named += source->number;
    // FirstLeft returns a reference into the list that LeftOf makes for this statement alone, so
    // the line has to be copied and not held by reference. The list isn't empty, as source and
    // holder both have the stock.
    const TGoods billed = FirstLeft(LeftOf(*source, goods.stock),
        [&](const TGoods& each) { return each.variant == goods.variant && CostsAsBilled(line, each); });
    goods.place = billed.place;
    line.KalemDetay.IadeFaturaNo = source->number;
    line.KalemDetay.IadeFaturaTarihi = source->day;
    line.KalemDetay.IadeSiraNo = goods.place;
    // A cost of 0 means that there is none to take over, so what the line has is not overwritten.
    if (const double cost = CostOfSale(document, line, billed.row); cost > 0)
        line.STra_IAF = line.KalemDetay.IadeMaliyeti = cost;
    if (KeepsCurrency(document.Ust.Cari) && !line.STra_DOVTIP && billed.foreign > 0) {
        // it was sent in lira, and is credited in the money that he owes, at the rate of the sale
        line.STra_DOVTIP = billed.currency;
        // Value and foreign both hold the same taxes and discounts, so their ratio is the rate of
        // the sale. Goods billed at 3000 lira and 100 dollars turn a price of 60 lira into 2
        // dollars.
        line.STra_DOVFIAT = double(line.STra_BF * billed.foreign / billed.value);
    }
    // The next line that asks finds these pieces gone. Without this, two lines could both be given
    // the same goods.
    source->returned.push_back(goods);
    return true;
}

bool NameReturnedInvoices(TGnlFat& document, QStringList officialNumbers)
{
    officialNumbers.removeDuplicates();
    // The numbers have to be in the header first: TSentBack reads them from there, and so does
    // NameReturnedInvoice later for a single line.
    SetHeaderJson(document.Ust, kSentBack, QJsonArray::fromStringList(officialNumbers));
    const TKalemListesi& lines = document.FGnlKalemler.KlmList();
    TSentBack sentBack(document, StocksOf(document.FGnlKalemler));
    if (sentBack.invoices.empty())
        return true;
    // Goods that came with a waybill are in the table already as returned by it. They are taken
    // off before any line is named, or the invoice would seem to have too few left for the very
    // same goods.
    for (TInvoice& invoice : sentBack.invoices)
        for (const TGnlKalemPtr& line : lines)
            if (line->Irs_Inckeyno > 0)
                TakeOff(invoice.returned, line->Irs_Inckeyno, GoodsOf(document, *line).pieces);
    bool complete = true;
    // Name stands before the && so that it runs for each line, even after one has failed. In the
    // other order the lines behind the first failure would stay without an invoice.
    for (const TGnlKalemPtr& line : lines)
        complete = sentBack.Name(*line) && complete;
    return complete;
}

bool NameReturnedInvoice(TGnlFat& document, TGnlKalem& typed, const TGnlKalem* replaced)
{
    TSentBack sentBack(document, {typed.STra_KOD});
    // The other lines on the form have taken their goods first, so the typed line is offered only
    // what they leave.
    for (TInvoice& invoice : sentBack.invoices)
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line.get() != replaced)
            sentBack.named += line->KalemDetay.IadeFaturaNo;
    sentBack.Name(typed);
    // The answer is whether the line has a name now, not what Name returned: that is also true for
    // a service or an unknown stock, which stay without one.
    return NamesInvoice(typed);
}

QHash<QString, QString> OfficialNumbersOfReturned(const TGnlFat& document)
{
    QHash<QString, QString> official;
    // Each name starts as its own translation, so one for which no official number is found comes
    // back unchanged.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const QString name = line->KalemDetay.IadeFaturaNo; !name.isEmpty())
            official[name] = name;
    if (official.isEmpty())
        return official;
    const CachedRows rows(
        Database().run(Sql("select fatirs_no, gib_fatirs_no %1 and gib_fatirs_no<>'' order by sube_kodu=%2",
            NamedInvoices(document, official.keys()), int(document.FSube_Kodu))
                           .toStdString()));
    // The order puts the rows of the document's own branch last, as false sorts before true. Since
    // a later row overwrites an earlier one, that branch wins where several have the number.
    for (auto name = official.begin(); name != official.end(); ++name)
        for (int row = 0; row < rows.RowCount(); row++)
            if (TInvoice::Bare(rows.Text("fatirs_no", row)) == TInvoice::Bare(name.key()))
                *name = rows.Text("gib_fatirs_no", row);
    return official;
}

// ---- The invoice afterwards

static const QString kNamed = "(select %1::text fatirs_no, %2::text gib_fatirs_no, %3::text cari_kodu) n";
// Makes the row n that ReturningLines expects out of a header in memory. So the returns can be
// found by numbers that the table doesn't have any more, or doesn't have yet.
static SqlPiece AsNamed(const TUstBilgiler& u) { return {Sql(kNamed, u.FatIrs_No, u.Gib_Fatirs_No, u.Cari.Kod)}; }

QString ReturnsOf(const TUstBilgiler& invoice)
{
    // The three values are bound in the order in which kNamed numbers them. Without any returns
    // the aggregate is null, and the text comes back empty.
    const auto numbers = Database().run(
        Bind("select string_agg(distinct l.fisno, ', ') from " + kNamed + ' ' + ReturningLines(invoice.FtIrSip).text,
            invoice.FatIrs_No, invoice.Gib_Fatirs_No, invoice.Cari.Kod));
    return QString::fromUtf8(numbers->text(0, 0).value_or(""));
}

TCorrectedGoods::TCorrectedGoods(const TGnlFat& difference)
    : branch(difference.FSube_Kodu), decimals(difference.NDSVal[ndstFiyat])
{
    // A document that was saved before is looked up under its old header, since its rows are still
    // known by that number and customer when these have been changed on the form.
    const TUstBilgiler& u = difference.EskiUst.FatIrs_No.isEmpty() ? difference.Ust : difference.EskiUst;
    if (u.Yedek != 'M' || !(IsInvoice(u.FtIrSip) || IsWaybill(u.FtIrSip)))
        return;
    // The lines l may be those of the difference itself or of the invoice that took a difference
    // waybill. In the same way n is the corrected invoice, or the one that has billed the
    // corrected waybill since.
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
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString number = rows.Text("fatirs_no", row);
        // Rows come ordered by kind, number and customer, so comparing with the last source is
        // enough to gather its stocks.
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
    for (const TSource& source : sources)
        for (const TInvoice& invoice :
            ReadInvoices({source.kind, source.customer, branch, decimals}, {source.number}, source.stocks))
            for (const QString& stock : source.stocks) {
                // A difference changes prices and no quantities, so only the money is compared.
                // ReadInvoices has put the rise or fall into the billed lines: if 10 pieces at 10
                // were credited with 100 and now cost 9, 100 stands against 90 and is reported.
                const TAccount money = AccountOf(Of(invoice.billed, stock), Of(invoice.returned, stock));
                if (!money.HoldsMoney())
                    RaiseWarning(
                        Msg(21972, "Returns of the stock %1 have credited %2")
                            .arg(stock, Money(money.credited, money.currency), Money(money.cost, money.currency)));
            }
}

QHash<int, double> PiecesLeft(const TGnlFat& document)
{
    const int decimals = document.NDSVal[ndstFiyat];
    TInvoice invoice;
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        TGoods& goods = invoice.billed.emplace_back(GoodsOf(document, *line));
        // GoodsOf has set the place that a return would name. Here the lines are the billed ones,
        // so LeftOf needs their own position to match the returns with them.
        goods.place = line->Sira;
        stocks += goods.stock;
    }
    stocks.removeDuplicates();
    // The header needn't be in the table for this: its numbers come from memory, and only the
    // lines of the returns are read.
    const CachedRows rows(Database().run(Sql("select %1, d.iadesirano from %2 %3", StoredColumns(),
        AsNamed(document.Ust), ReturningLines(document.FAltFat, stocks))
                                             .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        invoice.returned
            .emplace_back(StoredGoods(rows.Text("STOK_KODU", row), rows.Float("TAXES", row), decimals,
                [&](const char* column) { return rows.Float(column, row); }))
            .place = rows.Integer("IADESIRANO", row);
    QHash<int, double> left;
    // The keys are those of the invoice's lines. Where no return has taken anything, the full
    // count is given.
    for (const QString& stock : stocks)
        for (const TGoods& goods : LeftOf(invoice, stock))
            left[goods.row.key] = double(goods.pieces);
    return left;
}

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
            // If the invoice names no variants for the stock, the question can't tell them apart,
            // and all pieces count for each variant asked. Otherwise only those of the same one
            // do.
            const bool variants = std::ranges::any_of(
                billed, [](const TGoods& line) { return !line.variant.isEmpty(); });
            long double pieces = 0;
            // Billed pieces count as plus, returned ones as minus. Here the result isn't held at
            // 0: with 10 billed and 12 back it is -2. Goods of an invoice that isn't found are
            // missing from the map.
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
    // A condition for a query on the lines. It takes the rows of waybills that were set aside as
    // well, which the counts above leave out, since their pieces stand on the invoice that took
    // them.
    return {
        Sql("inckeyno in (select l.inckeyno from %1 %2)", AsNamed(invoice), ReturningLines(invoice.FtIrSip, {}, true))};
}

QString RenameReturnedInvoice(const TUstBilgiler& from, const TUstBilgiler& to)
{
    // Gives the statement and doesn't run it. A return that named the official number gets the new
    // official one, or the plain number if there is none; the others get the plain number. The
    // lines are found by the old header, and those set aside are renamed too, so that they still
    // lead to the invoice if they are opened again.
    return Sql("update tblkalemdetay set iadefaturano=case iadefaturano when %1 then %2 else %3 end where inckeyno in "
               "(select d.inckeyno from %4 %5)",
        from.Gib_Fatirs_No, to.Gib_Fatirs_No.isEmpty() ? QString(to.FatIrs_No) : QString(to.Gib_Fatirs_No),
        to.FatIrs_No, AsNamed(from), ReturningLines(from.FtIrSip, {}, true));
}

// Who withholds a part of the VAT has not paid it for what came back, and the other way round: returns follow first.
// One that was set aside follows when it is opened. Of an amount that somebody typed it only counts that there is one.
static void CheckWithheldAlike(const TGnlFat& invoice, const TUstBilgiler& known, const TKalemListesi& lines)
{
    // The withheld amount stands in the header as a negative one: -100 of a VAT of 200 gives a
    // share of 0.5. A header without VAT gives 0.
    const auto withheld = [](const TUstBilgiler& header) {
        return header.KDV != 0 ? -header.Fat_AltM[2] / header.KDV : 0;
    };
    if (std::fabs(withheld(known) - withheld(invoice.Ust)) < 0.01)  // the same share, but for rounding
        return;
    const TAltFat kind = invoice.FAltFat;
    // On the side of the returns it depends on their own kind whether the share is kept by line.
    // So byLine asks about the opposite kind, and isShare about the invoice.
    const bool isShare = GivenOf(invoice).withheld || IsSatirBaziTevkifat(kind),
               byLine = IsSatirBaziTevkifat(GoesOut(kind) ? afAFat : afSFat);
    // The share is 0 if the return withholds nothing, the quotient of its two fields if it keeps
    // one, and -1 if only an amount is known.
    const CachedRows returned(Database().run(
        Sql("select h.fatirs_no, l.stok_kodu, case when coalesce(h.fat_altm2,0)>=0 then 0 when %1 or h.externalrefid ~ "
            "'Withheld(Share|AsBilled)' then coalesce(d.f_yedek1/nullif(d.f_yedek2,0),0) else -1 end as share from %2 "
            "%3 where h.kdv<>0 and (%1 or h.update_kodu is distinct from 'Y' or "
            "coalesce(l.sthar_sipnum,l.irsaliye_no) is not null) order by 1",
            SqlPiece{byLine ? "true" : "false"}, AsNamed(known), ReturningLines(kind))
            .toStdString()));
    for (int row = 0; row < returned.RowCount(); row++) {
        const double share = returned.Float("share", row);  // -1: an amount
        bool billed = false, alike = false;
        for (const TGnlKalemPtr& line : lines)
            if (line->STra_KOD == returned.Text("stok_kodu", row)) {
                const double now = WithheldShareOf(invoice, line->KalemDetay).OfVat();
                billed = true;
                // Shares are compared as numbers only if both sides have one. Otherwise it is
                // enough that both withhold something or both nothing. One matching line of the
                // stock will do, since the return may have come from that one.
                alike |= isShare && share >= 0 ? std::fabs(share - now) < 1e-6 : (share != 0) == (now != 0);
            }
        // A stock that is no longer on the invoice isn't reported here; the count of pieces finds
        // it.
        if (billed && !alike)
            RaiseWarning(
                Msg(21974, "The return %1 withholds another part of the VAT.").arg(returned.Text("fatirs_no", row)));
    }
}

void CheckHoldsReturnedGoods(TGnlFat& invoice, const TKalemListesi& priced)
{
    const int decimals = invoice.NDSVal[ndstMiktar], priceDecimals = invoice.NDSVal[ndstFiyat];
    // Returns were made against the invoice as it was saved, so they are looked for under its
    // former number and customer.
    const TUstBilgiler& known = invoice.EskiUst.FatIrs_No.isEmpty() ? invoice.Ust : invoice.EskiUst;
    CheckWithheldAlike(invoice, known, priced);
    std::map<QString, TGoodsList> before, now;
    TXQuery& q = invoice.FQuery;
    const bool variants = q.FindField("YAPKOD");
    for (q.First(); !q.Eof(); q.Next()) {
        const QString stock = q.FieldByName("STOK_KODU").AsString();
        TGoods& goods = before[stock].emplace_back(StoredGoods(
            stock, known.KDV != 0 ? q.FieldByName("STHAR_KDV").AsFloat() : 0, priceDecimals, [&](const char* column) {
                // The query of the form has no column called net, so STHAR_NF stands in for it.
                // Fields that it lacks count as 0.
                const TField* field = q.FindField(
                    qstrcmp(column, "net") ? column : "STHAR_NF");  // near enough to ask further
                return field ? field->AsFloat() : 0;
            }));
        goods.variant = variants ? q.FieldByName("YAPKOD").AsString() : QString();
        goods.heldVat = known.KDV_Dahilmi;
    }
    for (const TGnlKalemPtr& line : priced)
        now[line->STra_KOD].push_back(GoodsOf(invoice, *line));
    // Who owes lira for goods in dollars owes fewer of them on a day with another rate.
    const bool lira = !KeepsCurrency(invoice.Ust.Cari);
    QStringList less;
    // The saved lines stand in for the returns: if the new ones would still cover them all coming
    // back, in pieces, variants and money, the stock needs no look at the real returns. A stock
    // that was removed gets an empty list here, holds 0 pieces and is asked about.
    for (const auto& [stock, goods] : before) {
        const TAccount account = AccountOf(now[stock], goods);
        if (!account.HoldsPieces(decimals) || !account.HoldsMoney()
            || (lira && !AccountOf(now[stock], goods, true).HoldsMoney())
            || !ExceededVariant(now[stock], {}, goods, {}, decimals).isEmpty())
            less += stock;
    }
    if (less.isEmpty())
        return;
    // Only stocks that have shrunk or become cheaper are read, and only now is it known whether
    // anything came back of them.
    const CachedRows rows(Database().run(
        Sql("select %1 from %2 %3", StoredColumns(), AsNamed(known), ReturningLines(invoice.FAltFat, less))
            .toStdString()));
    std::map<QString, TGoodsList> returned;
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString stock = rows.Text("stok_kodu", row);
        TGoods& line = returned[stock].emplace_back(StoredGoods(stock, rows.Float("taxes", row), priceDecimals,
            [&](const char* column) { return rows.Float(column, row); }));
        line.variant = rows.Text("yapkod", row);
    }
    for (const auto& [stock, goods] : returned) {
        // The real returns now take the place of the saved lines. An invoice cut from 10 pieces to
        // 6 passes if 5 came back, and is reported if 7 did.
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
        // The lira account is asked only if the invoice covered the returns in lira before this
        // change. Where it had not, a return at another rate was the reason, and the change isn't
        // blamed for it.
        if (lira && AccountOf(before[stock], goods, true).HoldsMoney())  // a return may have had a rate of its own
            needMoney(AccountOf(now[stock], goods, true));
    }
}
