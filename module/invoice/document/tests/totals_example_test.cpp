// Three invoices with every amount: headers, line values, VAT by rate, and what the first run hands to the second.
#include "module/core/containers/record_tree.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"

// Calculates three invoices without a database or session and compares headers, VAT rates and line
// values with a table. Invoice builds a document from one TCase, runs YTLToplamOlustur by itself
// to see what it hands on, then runs ToplamOlustur, which fills the header and the lines. Rounded
// amounts are compared exactly, unrounded ones through Near.
struct TLineCase {
    double quantity, price, vat, discount;
    TIskTipi kind;
    double lineDiscount, generalDiscount, net, base, lineVat;
};
struct TVatCase {
    double rate, base, vat;
};
struct TCase {
    bool vatIncluded;
    double generalRate;
    std::vector<TLineCase> lines;
    // The second invoice has general discounts of 3.05613 + 0.96789 + 8.25 = 12.27402, which round
    // to 12.27. The difference of -0.00402 is spread over the lines by amount: the first has 92.61
    // of 371.94, so its base rises by 0.001 from 89.55387 to 89.55487.
    double differences, discountsBefore;  // carry of the first run
    std::vector<TVatCase> rates;
    double gross, lineDiscounts, generalDiscount, vat, total;
};

static const TCase kInvoices[] = {
    {false, 5,
        {{10, 100, 20, 10, itOran, 100, 45, 85.5, 855, 171}, {4, 250, 20, 0, itOran, 0, 50, 237.5, 950, 190},
            {5, 80, 10, 0, itOran, 0, 20, 76, 380, 38}},
        0, 115, {{20, 1805, 361}, {10, 380, 38}}, 2400, 100, 115, 399, 2584},
    {false, 3.3,
        {{3, 33.37, 20, 2.5, itTutar, 7.5, 3.05, 29.85162365, 89.55487095, 17.91097419},
            {7, 4.19, 10, 0, itOran, 0, 0.97, 4.05177529, 28.362427, 2.8362427},
            {1, 250, 0, 0, itOran, 0, 8.25, 241.75270205, 0, 0}},
        -0.00402, 12.27402, {{20, 89.55487095, 17.91}, {10, 28.362427, 2.84}}, 379.44, 7.5, 12.27, 20.75, 380.42},
    {true, 0,
        {{2, 59.9, 20, 0, itOran, 0, 0, 49.91666667, 99.83333333, 19.96666667},
            {3, 24.75, 10, 0, itOran, 0, 0, 22.5, 67.5, 6.75}, {1, 10.1, 1, 0, itOran, 0, 0, 10, 10, 0.1}},
        0, 0, {{20, 99.83333333, 19.97}, {10, 67.5, 6.75}, {1, 10, 0.1}}, 177.33, 0, 0, 26.82, 204.15}};

static bool Near(double a, double b) { return std::fabs(a - b) < 0.000001; }

static void Invoice(const TCase& c)
{
    TGnlFat document(nullptr, {.Isk_Farkli_Hesap = 'H', .KDVHARICBRUTNET = 'H'}, afSFat, false, nullptr);
    document.NDSVal = {{0, 2, 2, 2, 2, 8, 4, 4, 4}};
    document.Ust.KDV_Dahilmi = c.vatIncluded;
    document.Ust.Gen_Isk[1].Oran = c.generalRate;
    for (const TLineCase& typed : c.lines) {
        TGnlKalem line;
        line.STra_GCMIK = typed.quantity;
        line.STra_BF = line.Yed_Bf = typed.price;
        line.STra_KDV = typed.vat;
        line.STra_SatIsk = typed.discount;
        line.Isk_Flag = typed.kind;
        document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    }
    const TYuvFarklari carry = document.Totals.YTLToplamOlustur(true, 0, 0, nullptr, nullptr);
    CHECK(Near(carry.YuvGenIsk, c.differences) && Near(carry.YuvGenkIskTop, c.discountsBefore));
    document.ToplamOlustur();

    const TUstBilgiler& ust = document.Ust;
    CHECK(ust.BrutTutar == c.gross && ust.Sat_IskT == c.lineDiscounts && ust.MFaz_IskT == 0
        && ust.Gen_Isk[1].Tutar == c.generalDiscount);
    CHECK(ust.KDV == c.vat && ust.GenelToplam == c.total);
    // Slots beyond the expected rates must be zero, so a rate that turns up by mistake fails too.
    // The rates have to stand in the table in the order of the slots.
    for (size_t i = 0; i < 7; i++) {
        const TVatCase expected = i < c.rates.size() ? c.rates[i] : TVatCase();
        const TKdvDetay& vat = ust.KDVDetay.items[i];
        CHECK(vat.Oran == expected.rate && vat.Tutar == expected.vat && Near(vat.Matrah, expected.base));
    }
    for (size_t i = 0; i < c.lines.size(); i++) {
        const TLineCase& expected = c.lines[i];
        // The calculated values are read through GetYedekKalem with the index in which the lines
        // were added.
        const TGnlKalem& line = *document.FGnlKalemler.GetYedekKalem(int(i));
        // The last condition tests the table itself, as in 855 x 20 / 100 = 171, so that a
        // mistyped expectation shows up.
        CHECK(Near(line.STra_NF, expected.net) && Near(line.SatirKdvTutari, expected.lineVat)
            && Near(expected.base * expected.vat / 100, expected.lineVat));
        CHECK(line.KalemDetay.SatIsk1 == expected.lineDiscount && line.KalemDetay.GenIsk1 == expected.generalDiscount);
    }
}

int main()
{
    for (const TCase& c : kInvoices)
        Invoice(c);
    return failures;
}
