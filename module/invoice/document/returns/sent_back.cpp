/*
 * Finds out which invoice, and which of its lines, returned goods are from when only official
 * invoice numbers are known, and writes number, day, place and cost into the returning line. The
 * numbers are kept in the header's JSON, from where TSentBack reads them, so they must be stored
 * there before it is built. It holds the invoices in memory and books each line that it names as
 * returned, so the order of the lines matters: later ones find less left.
 */
#include "module/invoice/document/returns/sent_back.h"
#include "module/invoice/document/returns/invoiced_goods.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/temporary_stock.h"
#include <QJsonArray>

using namespace returned;

// Before or after its discounts: an e-invoice may state either.
static bool CostsAsBilled(const TGnlKalem& line, const TGoods& billed)
{
    // The value is spread over the paid pieces and freed of VAT at the line's rate: 12 pieces with
    // 2 free ones for 1200 at 20 percent give 1200 / 10 / 1.2 = 100.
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
        // A number that fits no invoice, or several, is left out, and then allKnown is false.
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

// Picks the best invoice that can take the whole line by itself, since a line can name just one.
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
        if (billed.empty() || RoundToDecimals(left - goods.pieces, document.NDSVal[ndstMiktar]) < 0)
            continue;
        const bool same = std::ranges::any_of(
            Of(invoice.billed, goods.stock), [&](const TGoods& each) { return CostsAsBilled(line, each); });
        // The price weighs 2 and an invoice not used yet 1, so the price decides first. Among
        // equals the earlier invoice stays.
        const int fit = 2 * same + !named.contains(invoice.number);
        if (fit > fits)
            source = &invoice, fits = fit;
    }
    // With 3 and 4 left, 9 pieces go to the first holder. For 6 neither is enough alone but both
    // together are, so the line stays unnamed.
    if (!source && allKnown && all < goods.pieces)  // too much comes back: the save refuses it
        source = holder;
    if (!source) {
        const bool service = IsHizmetKodu(line.STra_KOD) || line.Tur == 'F',
                   unknown = line.STra_KOD == kTemporaryStock;  // they may be there, once somebody names them
        // Goods that no known invoice holds are no failure while some number is still unknown.
        return service || unknown || (!holder && !allKnown);
    }
    named += source->number;
    const TGoods billed = FirstLeft(LeftOf(*source, goods.stock),
        [&](const TGoods& each) { return each.variant == goods.variant && CostsAsBilled(line, each); });
    goods.place = billed.place;
    line.KalemDetay.IadeFaturaNo = source->number;
    line.KalemDetay.IadeFaturaTarihi = source->day;
    line.KalemDetay.IadeSiraNo = goods.place;
    if (const double cost = CostOfSale(document, line, billed.row); cost > 0)
        line.STra_IAF = line.KalemDetay.IadeMaliyeti = cost;
    if (KeepsCurrency(document.Ust.Cari) && !line.STra_DOVTIP && billed.foreign > 0) {
        // it was sent in lira, and is credited in the money that he owes, at the rate of the sale
        line.STra_DOVTIP = billed.currency;
        // If 3000 in lira were 100 in foreign money, a price of 300 becomes 10.
        line.STra_DOVFIAT = double(line.STra_BF * billed.foreign / billed.value);
    }
    // LeftOf sees these pieces as gone when the next line is named.
    source->returned.push_back(goods);
    return true;
}

// Stores the numbers even if none of the invoices is found, in which case there is nothing to name
// and the result is true.
bool NameReturnedInvoices(TGnlFat& document, QStringList officialNumbers)
{
    officialNumbers.removeDuplicates();
    SetHeaderJson(document.Ust, kSentBack, QJsonArray::fromStringList(officialNumbers));
    const TKalemListesi& lines = document.FGnlKalemler.KlmList();
    TSentBack sentBack(document, StocksOf(document.FGnlKalemler));
    if (sentBack.invoices.empty())
        return true;
    // All waybill pieces are taken off before the first line is named, or they would count against
    // their own invoice.
    for (TInvoice& invoice : sentBack.invoices)
        for (const TGnlKalemPtr& line : lines)
            if (line->Irs_Inckeyno > 0)
                TakeOff(invoice.returned, line->Irs_Inckeyno, GoodsOf(document, *line).pieces);
    bool complete = true;
    // Name stands before the && so that it still runs for the lines after a failure.
    for (const TGnlKalemPtr& line : lines)
        complete = sentBack.Name(*line) && complete;
    return complete;
}

bool NameReturnedInvoice(TGnlFat& document, TGnlKalem& typed, const TGnlKalem* replaced)
{
    TSentBack sentBack(document, {typed.STra_KOD});
    for (TInvoice& invoice : sentBack.invoices)
        TakeTyped(invoice, document, typed.STra_KOD, replaced);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line.get() != replaced)
            sentBack.named += line->KalemDetay.IadeFaturaNo;
    sentBack.Name(typed);
    // Name also returns true for services left without an invoice, so the line itself is asked.
    return NamesInvoice(typed);
}

QHash<QString, QString> OfficialNumbersOfReturned(const TGnlFat& document)
{
    QHash<QString, QString> official;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const QString name = line->KalemDetay.IadeFaturaNo; !name.isEmpty())
            official[name] = name;
    if (official.isEmpty())
        return official;
    // The document's own branch sorts last, and its number overwrites that of another branch.
    const CachedRows rows(
        Database().run(Sql("select fatirs_no, gib_fatirs_no %1 and gib_fatirs_no<>'' order by sube_kodu=%2",
            NamedInvoices(document, official.keys()), int(document.FSube_Kodu))
                           .toStdString()));
    // A name without an official number keeps itself as its value.
    for (auto name = official.begin(); name != official.end(); ++name)
        for (int row = 0; row < rows.RowCount(); row++)
            if (TInvoice::Bare(rows.Text("fatirs_no", row)) == TInvoice::Bare(name.key()))
                *name = rows.Text("gib_fatirs_no", row);
    return official;
}
