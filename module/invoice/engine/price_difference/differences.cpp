#include "module/invoice/engine/price_difference/differences.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

namespace {
constexpr double kSmallestDifference = 0.01;

struct TOrdered {
    TOrderLineRec line;
    bool heldVat = false;  // its gross price
    double vat = 0;
};
using TOrderLines = std::map<std::pair<QString, int>, TOrdered>;  // by order and its line

TOrderLines ReadOrderLines(const TGnlFat& invoice)
{
    QStringList orders;
    invoice.FGnlKalemler.NumaraListesi(orders, false, nullptr);
    const CachedRows rows(Database().run(
        Sql("select t.*, (select max(m.kdv_dahilmi) from tblsipamas m where (m.ftirsip,m.fatirs_no,m.cari_kodu)"
            "=('7',t.fisno,t.sthar_aciklama) and m.sube_kodu in (t.sube_kodu,-1)) kdv_dahil"
            " from tblsipatra t where fisno in %1 and sthar_aciklama=%2"
            " and sthar_ftirsip='7' and sthar_gckod='G' order by sube_kodu<>%3, inckeyno",
            orders, invoice.Ust.Cari.Kod, invoice.Ust.Sube)
            .toStdString()));
    TOrderLines found;
    for (int i = 0; i < rows.RowCount(); i++) {
        TOrderLineRec order{.StokKodu = rows.Text("STOK_KODU", i),
            .Miktar = rows.Float("STHAR_GCMIK", i) - rows.Float("STHAR_MALFISK", i),
            .MalFazlasi = rows.Float("STHAR_MALFISK", i),
            .BFiyat = rows.Float("STHAR_BF", i),
            .NFiyat = rows.Float("STHAR_NF", i),
            .Tarih = rows.Date("STHAR_TARIH", i),
            .IncKeyNo = rows.Integer("INCKEYNO", i)};
        order.Iskonto[1] = rows.Float("STHAR_SATISK", i);
        order.Iskonto[2] = rows.Float("STHAR_SATISK2", i);
        for (int n = 3; n <= 6; n++)
            order.Iskonto[n] = rows.Float("STRA_SATISK" + QString::number(n), i);
        found.try_emplace({rows.Text("FISNO", i), rows.Integer("STRA_SIPKONT", i)}, order, rows.IsOn("KDV_DAHIL", i),
            rows.Float("STHAR_KDV", i));
    }
    return found;
}

// What a line of the invoice costs in local money by the prices of the chosen day.
class TPricesOfDay {
public:
    TPricesOfDay(const TGnlFat& document, const TComparison& comparison)
        : invoice(document), how(comparison), list(std::max(PriceNumberOf(document.Ust, document.Prm), 1)),
          prices(document.Prm, 'A', document.Ust.Cari, StocksOf(document.FGnlKalemler))
    {}
    double Of(const TGnlKalem& line);  // without a price that of the invoice, so that there is no difference
private:
    double Rate(const TGnlKalem& line, int currency);
    const TGnlFat& invoice;
    const TComparison& how;
    const int list;
    TListPrices prices;
    std::map<int, double> rates{{0, 1}};
};

double TPricesOfDay::Rate(const TGnlKalem& line, int currency)
{
    if (!rates.contains(currency))
        rates[currency] = NeedRate(
            {.currency = currency,
                .day = how.priceDate,
                .customer = invoice.Ust.Cari.Kod,
                .kind = invoice.Prm.DOVIZ_TAKIP_HANGISI},
            line.STra_KOD);
    return rates[currency];
}

double TPricesOfDay::Of(const TGnlKalem& line)
{
    const TListPrice price = prices.ListPriceOf(line, list, how.priceDate);
    if (!price)
        return line.STra_BF;
    const double local = price.price * Rate(line, price.currency);
    return how.withIncreases ? local : std::min(local, line.STra_BF);
}
}

// Of a piece, free or not. Who bills it back asks for the special tax that he has paid on it as well.
static long double Overcharge(const TGnlFat& invoice, const TGnlKalem& line, double agreed, bool net)
{
    const TRise rise = RiseOfPiece(invoice, line, agreed, net);
    return -(rise.price + rise.tax);
}

TDifferences::TDifferences(const TGnlFat& invoice, const TComparison& how)
    : IncludeVat(invoice.Ust.KDV_Dahilmi && !how.net)
{
    if (how.against == InOrder)
        CompareWithOrders(invoice, how.net);
    else
        CompareWithPriceList(invoice, how);
}

// An invoice that is cheaper than its order has no difference.
void TDifferences::CompareWithOrders(const TGnlFat& invoice, bool net)
{
    const TOrderLines orders = ReadOrderLines(invoice);
    const QHash<int, double> left = PiecesLeft(invoice);
    for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList()) {
        if (line->STra_SIPNUM.isEmpty())
            continue;
        TDifferenceRow& row = Rows.emplace_back(TDifferenceRow{line.get()});
        const auto found = orders.find({line->STra_SIPNUM, line->STra_SIPKONT});
        if (found == orders.end())
            continue;
        const TOrdered& ordered = found->second;
        row.order = ordered.line;
        row.order->BFiyat = PriceInTermsOf(
            invoice, *line, row.order->BFiyat, ordered.heldVat ? PriceHolds::AllTaxes : PriceHolds::NoTax, ordered.vat);
        const double agreed = net ? WithoutTaxInCost(invoice, *line, row.order->NFiyat) : row.order->BFiyat;
        const double amount = RoundToDecimals(left.value(line->IncKeyNo) * Overcharge(invoice, *line, agreed, net), 8);
        row.difference = amount < kSmallestDifference ? 0 : amount;
    }
}

void TDifferences::CompareWithPriceList(const TGnlFat& invoice, const TComparison& how)
{
    TPricesOfDay prices(invoice, how);
    const QHash<int, double> left = PiecesLeft(invoice);
    for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList()) {
        const long double amount = left.value(line->IncKeyNo) * Overcharge(invoice, *line, prices.Of(*line), how.net);
        Rows.push_back({.line = line.get(), .difference = RoundToDecimals(amount, invoice.NDSVal[ndstTutar])});
    }
}

bool TDifferences::HasOrderLines() const
{
    return std::ranges::any_of(Rows, [](const TDifferenceRow& row) { return row.order.has_value(); });
}

bool TDifferences::Toggle(size_t index)
{
    TDifferenceRow& row = Rows.at(index);
    const auto opposes = [&](const TDifferenceRow& other) {
        return other.selected && (row.difference > 0) != (other.difference > 0);
    };
    if (!row.selected && !row.order && row.difference != 0 && std::ranges::any_of(Rows, opposes))
        return false;
    row.selected = !row.selected;
    return true;
}

bool TDifferences::Negative() const { return Total() < 0; }

double TDifferences::Total() const
{
    long double total = 0;
    for (const TDifferenceRow& row : Rows)
        total += row.selected ? row.difference : 0;
    return double(total);
}

std::vector<TDiffItem> TDifferences::Items() const
{
    const bool againstOrders = HasOrderLines();
    std::vector<TDiffItem> items;
    for (const TDifferenceRow& row : Rows)
        if (row.selected && (!againstOrders || row.difference > kSmallestDifference))
            items.push_back({std::abs(row.difference), row.line->IncKeyNo, row.order ? row.order->IncKeyNo : 0});
    return items;
}
