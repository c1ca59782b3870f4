/*
 * Builds the query for the invoice summary and works out the amounts that its lines and currency
 * totals show. TIcmalTutarlari carries the amounts of one document and derives the sums from them.
 * For waybills that are partly invoiced, OpenPartsOf loads each document again, has its open part
 * calculated and returns amounts that replace those of the header.
 */
#include "module/reports/engine/invoice_summary.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/waybill_rest.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/engine/report_query.h"
#include "platform/base/errors.h"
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

// The start value 0.0L makes the whole sum run in long double; a plain 0 would cut every step to
// an integer.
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

// Scales by the ratio of the two totals: with a total of 1200 and a foreign total of 60, a VAT of
// 200 becomes 10.
double TIcmalTutarlari::InCurrency(double amount) const
{
    return total == 0 ? 0 : double((long double)amount * foreignTotal / total);
}

// As the view FATANA has them: what is withheld stands among the costs, below 0, and was sold all the same.
static TIcmalTutarlari AmountsOf(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    // Subtracting a negative cost adds the withheld amount back: 1100 in total with a VAT of 200
    // and -100 withheld gives 900 + 100 = 1000. A cost above 0 changes nothing here, and one that
    // meets both conditions is still taken once.
    long double net = (long double)u.GenelToplam - u.KDV - u.Yuvarlama;
    for (int k = 1; k <= 3; k++)
        if (k == document.Prm.STOPAJUYGULAMASI || (k == 2 && NamesWithholding(document.Prm)))
            net -= std::min(u.Fat_AltM[k], 0.0);
    return {.type = FatTipKod[u.Tipi],
        .gross = u.BrutTutar,
        .net = double(net),
        .vat = u.KDV,
        .specialTax = u.OTV,
        .total = u.GenelToplam,
        .discounts = {u.MFaz_IskT, u.Sat_IskT, u.Gen_Isk[1].Tutar, u.Gen_Isk[2].Tutar, u.Gen_Isk[3].Tutar},
        .costs = {u.Fat_AltM[1], u.Fat_AltM[2], u.Fat_AltM[3]},
        .currency = u.DovizTip,
        .foreignTotal = u.DovizTut};
}

static std::optional<TIcmalTutarlari> OpenPart(TAltFat kind, int branch, const QString& number, const QString& customer)
{
    // Declared before the waybill, so it is in force while the parameters are fetched and until
    // the waybill is destroyed.
    const BranchScope there(branch);
    TGnlFat waybill(nullptr, GetFatParam(kind), kind, false, nullptr, branch);
    try {
        if (!waybill.BulVeGetir(kind, number, customer, true, true, false) || waybill.Ust.FtIrSip != kind
            || !waybill.KalemleriGetir(false))
            return {};
    } catch (const EAbort&) {  // its customer has no card
        return {};
    }
    // Has to come before AmountsOf, which reads the header as it stands at that moment.
    CalculateOpenPart(waybill);
    return AmountsOf(waybill);
}

std::map<int, TIcmalTutarlari> OpenPartsOf(TXQuery& waybills)
{
    std::map<int, TIcmalTutarlari> parts;
    const auto text = [&](const char* field) { return waybills.FieldByName(field).AsString(); };
    // Starts at the row the dataset is on, so it must be handed over at its first row, and it is
    // put back there afterwards. Rows that are not divided, or whose waybill fails to load, get no
    // entry.
    for (const TField& divided = waybills.FieldByName("PARCALI"); !waybills.Eof(); waybills.Next())
        if (divided.AsString() == u"E")
            if (const auto open = OpenPart(text("FTIRSIP") == u"3" ? afSIrs : afAIrs,
                    waybills.FieldByName("SUBE_KODU").AsInteger(), text("FATIRS_NO"), text("CARI_KODU")))
                parts[waybills.RowIndex()] = *open;
    waybills.First();
    return parts;
}

void AddToCurrencyTotals(std::vector<TIcmalDovizToplami>& totals, const TIcmalTutarlari& document)
{
    if (document.currency == 0)
        return;
    const auto known = std::ranges::find(totals, document.currency, &TIcmalDovizToplami::currency);
    TIcmalDovizToplami& sum =
        known == totals.end() ? totals.emplace_back(TIcmalDovizToplami{document.currency}) : *known;
    // Gross and VAT are converted, while the total is the document's own foreign amount. A
    // document with a total of 0 therefore adds nothing to the first two but still adds its
    // foreign total.
    sum.gross += document.InCurrency(document.gross);
    sum.vat += document.InCurrency(document.vat);
    sum.total += document.foreignTotal;
}
