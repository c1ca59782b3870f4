#include "module/reports/engine/invoice_summary.h"
#include "module/data/dataset/xquery.h"
#include "module/reports/engine/report_query.h"
#include <numeric>

QString IcmalStatement(const TPreQuery& data, const TIcmalSecenekleri& options)
{
    TReportQuery query(data, "SELECT FATANA.* FROM FATANAICM FATANA", "FATANA");
    query.Of(options.common)
        .Between("FATANA.TCKIMLIKNO", options.TCNo_1, options.TCNo_2)
        .Between("FATANA.VERGI_NUMARASI", options.VKN_1, options.VKN_2)
        .Equal("FATANA.VERGI_DAIRESI", options.VergiDairesi);
    if (options.BedelsizHaric)
        query.WithoutFreeExports();
    return query.Text("FATANA.SUBE_KODU, FATANA.FATIRS_NO, FATANA.CARI_KODU");
}

QStringList TaxOfficesInUse()
{
    QStringList offices;
    TXQuery q;
    for (q.RecSQL("Select Distinct VERGI_DAIRESI From CASABIT Where VERGI_DAIRESI <> '' Order By 1"); !q.Eof();
         q.Next())
        offices += q.Fields(0).AsString();
    return offices;
}

double TIcmalTutarlari::Discounts() const { return double(std::accumulate(discounts.begin(), discounts.end(), 0.0L)); }
double TIcmalTutarlari::Costs() const { return double(std::accumulate(costs.begin(), costs.end(), 0.0L)); }

double TIcmalTutarlari::Net() const
{
    constexpr int exportType = 6;
    return type == exportType ? double((long double)net - Costs()) : net;
}

double TIcmalTutarlari::FoldedTotal() const
{
    return double((long double)gross - Discounts() + Costs() + vat + specialTax);
}

double TIcmalTutarlari::InCurrency(double amount) const
{
    return total == 0 ? 0 : double((long double)amount * foreignTotal / total);
}

void AddToCurrencyTotals(std::vector<TIcmalDovizToplami>& totals, const TIcmalTutarlari& document)
{
    if (document.currency == 0)
        return;
    const auto known = std::ranges::find(totals, document.currency, &TIcmalDovizToplami::currency);
    TIcmalDovizToplami& sum =
        known == totals.end() ? totals.emplace_back(TIcmalDovizToplami{document.currency}) : *known;
    sum.gross += document.InCurrency(document.gross);
    sum.vat += document.InCurrency(document.vat);
    sum.total += document.foreignTotal;
}
