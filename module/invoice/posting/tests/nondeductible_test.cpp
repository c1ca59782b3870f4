// What of a purchase may not be deducted: cars above the tax limit, cost items, rents above their limit, a share of
// expenses.
#include "module/core/format/dates.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/journal/nondeductible.h"
#include "platform/base/check.h"

// Runs one purchase line per case through TKKEGManager and compares the split it makes with
// figures worked out by hand. Each case builds a document, totals it, and hands its VAT to the
// manager, which changes the document's VAT while it lives; after the inner block ends the VAT
// must be the old one again. Two shorter parts follow: which year's rent limit applies to a
// return, and a sale, where the manager has to find nothing.
struct TCase {
    int rule;
    double price, tax;
    double notDeductible, offGoods, expense, deductibleVat, documentVat;
};
// In the first case VAT is 200 and 150 may be deducted: 50 is over, and 850 is the price less
// those 150. With rule 3, 6500 is 1000 above the limit; with its VAT of 200 that makes 1200, and
// 1100 of VAT remains.
static const TCase kCases[] = {{1, 1000, 0, 50, 850, 1000, 0, 0},                // taxes 200, limit 150
    {1, 500, 0, 0, 400, 500, 0, 0}, {1, 1000, 100, 170, 850, 1000, 0, 0},        // with special tax: 320
    {2, 1000, 0, 0, 1000, 1200, 0, 0}, {3, 6500, 0, 1200, 1000, 0, 1100, 1100},  // limit 5,500
    {3, 5000, 0, 0, 0, 0, 1000, 1000}, {4, 1000, 0, 360, 300, 0, 140, 140}};     // 30 %

int main()
{
    for (const TCase& c : kCases) {
        TGnlFat document(nullptr,
            {.c_yedek1 = 'E', .KKEGMASRAFORAN = 30, .KKEGKIRASINIR = 5500, .KKEGKDVOTVSINIR = 150}, afAFat, false,
            nullptr);
        document.Ust.KDV_Dahilmi = false;
        TGnlKalem line;
        line.STra_KOD = "HIZ-01";
        line.STra_GCMIK = 1;
        line.STra_BF = line.Yed_Bf = c.price;
        line.STra_KDV = 20;
        line.StokMevzuat = c.rule;
        line.OtvFlag = c.tax ? 2 : 0;
        line.Otvtut = c.tax;
        document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        document.ToplamOlustur();
        const double vat = document.Ust.KDV;
        {
            TKKEGManager expenses(document);
            CHECK(expenses.IsGetAddKdvReflist(0) && expenses.IsMaliyetKalemFaturasi() == (c.rule == 2));
            expenses.SetKKEGNormalKdv(0, vat);
            // The line is handed over twice, yet the figures expected are those of one line: a
            // repeated call must not add up.
            for (int i = 0; i < 2; i++)
                expenses.AddAndCheckKalem("", c.price, 0, document.NDSVal);
            CHECK(expenses.GetKKEGGenelToplam() == c.notDeductible && expenses.GetKKEGKDVsizToplam(0) == c.offGoods
                && expenses.GetKKEGGenelGiderToplam() == c.expense);
            CHECK(expenses.GetKKEGKdv(0) == c.deductibleVat && document.Ust.KDV == c.documentVat
                && document.Ust.KDVDetay[1].Tutar == c.documentVat);
        }
        // The manager is gone here, and with it its change to the document's VAT.
        CHECK(document.Ust.KDV == vat && document.Ust.KDVDetay[1].Tutar == vat);
    }
    // What goes back in January was split by the limit of December.
    PARAM renewed;
    renewed.KKEGKIRASINIR = 46000;
    renewed.KKEGKIRASINIR_ONCEKI = 37000;
    renewed.SINIRYILI = 2027;
    TGnlFat back(nullptr, renewed, afAFat, false, nullptr);
    back.Ust.Tipi = ftIade;
    back.Ust.Tarih = DateOf(2027, 1, 5);
    TGnlKalem car;
    CHECK(ExpenseLimitsOf(back, car).rent == 46000);
    // The limit follows the date of the invoice that is returned, not that of the return: 2026
    // lies before SINIRYILI, so the earlier limit of 37000 holds.
    car.KalemDetay.IadeFaturaTarihi = DateOf(2026, 12, 15);
    CHECK(ExpenseLimitsOf(back, car).rent == 37000);

    TGnlFat sale(nullptr, {.c_yedek1 = 'E'}, afSFat, false, nullptr);
    TKKEGManager none(sale);
    CHECK(!none.IsGetAddKdvReflist(0) && !none.IsMaliyetKalemFaturasi() && none.GetKKEGGenelToplam() == 0
        && none.GetNazimMuhKod('X').isEmpty());
    return failures;
}
