/*
 * Checks the receipt calculation without a database. Each case starts from the same small receipt,
 * changes one or a few things in it and names the eight amounts that must come out. Deviations are
 * printed and counted rather than ending the run, so one run shows every case that fails. The unit
 * price and the fee bands are checked separately at the end, and the exit code tells whether
 * anything failed.
 */
#include "module/edoc/engine/producer/deductions.h"
#include "platform/base/check.h"

namespace {
// 100 kg at 80 and 20 kg, two of them free, at 100: 10,000. Income tax 2 %, a fund of 10 % of it, exchange fee 0.2 %,
// Bağkur 3/2 %, pasture fund 1 per mille.
struct TReceipt {
    // The gross of 10000 is 100 x 80 plus (18 + 2) x 100, so the free goods count in it.
    // NakliyetTut is each stock's own rate: 80 and 80 make the 160 of the case with rates of the
    // stocks.
    MustFis_Yapi header;
    std::vector<MustKalem_Yapi> lines{{.Stok_Kodu = "A", .StHar_GCMik = 100, .StHar_BF = 80, .NakliyetTut = 1},
        {.Stok_Kodu = "B", .StHar_GCMik = 18, .StHar_MalFisk = 2, .StHar_BF = 100, .NakliyetTut = 4}};
    TProducerRules rules{
        .Prm = {.STOPAJ = 2,
            .BORSA = 0.2,
            .FON = 10,
            .mera = 1,
            .BAGKUR_ORANI = 3,
            .BAGKUR_OND = 2,
            .Borsa_Tavan_Deger = 1000}};
    // A shorthand for the cases. It refers to the rules of this very object, so a copied TReceipt
    // would still point at the original's; the tests make a new one each time.
    PARAM_Yapi& prm = rules.Prm;
    bool compute = true;

    // The bands begin above 10, 50 and 10000, so the gross of 10000 still falls in the second,
    // which the caller chooses. Lowering the last limit to 9999 moves it into the third, a fixed
    // 75.
    void Bands(TFeeBand second)
    {
        prm.AralikBorsa = 1;
        prm.AltDeger = 10, prm.AraDeger = 50, prm.UstDeger = 10000;
        prm.Alt = {TFeeBand::Percent, 1}, prm.Ara = second, prm.Ust = {TFeeBand::Fixed, 75};
    }
    // The fee of 7 and the Bağkur of 99 differ from the calculated 20 and 150, so a result shows
    // which of the two was used. The gross matches the lines, so the receipt counts as unchanged
    // until a case removes one.
    void Typed()  // as it was saved
    {
        header = {.BRUTTUTAR = 10000, .stopaj = 200, .FON = 20, .borsa = 7, .BAGKURno = 99, .mera = 10};
    }
};
using R = TReceipt;

// clang-format off
const struct {
    // The fee on what is left shows how a figure arises: 10000 - 200 - 20 - 150 - 10 = 9620, and
    // 0.2 per cent of it is 19.24.
    const char* name;
    std::function<void(R&)> change;
    const char* figures;  // gross, income tax, fund, fee, Bağkur, pasture fund, special ones, net
} kCases[] = {
    {"plain", [](R&) {}, "10000 200 20 20 150 10 0 9600"},
    {"an advance", [](R& r) { r.header.avans = 1000; }, "10000 200 20 20 150 10 0 8600"},
    {"an advance that bears no tax", [](R& r) { r.header.avans = 1000, r.prm.Yedek6 = 'E'; }, "10000 180 18 20 150 10 0 8622"},
    {"rates of the stocks", [](R& r) { r.prm.MBAZ_SORAN = 'E'; }, "10000 160 16 20 150 10 0 9644"},
    {"a line without a quantity, and one behind the end", [](R& r) { r.lines = {{.Stok_Kodu = "A", .StHar_BF = 1000}, {}, r.lines[0]}; }, "1000 20 2 2 15 1 0 960"},
    {"the fee's ceiling", [](R& r) { r.prm.Borsa_Tavan_Deger = 15; }, "10000 200 20 15 150 10 0 9605"},
    {"a ceiling of 0", [](R& r) { r.prm.Borsa_Tavan_Deger = 0; }, "10000 200 20 0 150 10 0 9620"},
    {"the fee on what is left", [](R& r) { r.prm.Yedek1 = 1; }, "10000 200 20 19.24 150 10 0 9600.76"},
    {"a band per mille, without a ceiling", [](R& r) { r.Bands({TFeeBand::PerMille, 3}), r.prm.Borsa_Tavan_Deger = 0; }, "10000 200 20 30 150 10 0 9590"},
    {"the last band", [](R& r) { r.Bands({}), r.prm.UstDeger = 9999; }, "10000 200 20 75 150 10 0 9545"},
    {"a kind without Bağkur", [](R& r) { r.header.I_YEDEK8 = 3; }, "10000 200 20 20 0 10 0 9750"},
    {"a farmer without it", [](R& r) { r.rules.BagkurApplies = false; }, "10000 200 20 20 0 10 0 9750"},
    {"a kind that keeps it", [](R& r) { r.Typed(), r.header.I_YEDEK8 = 5; }, "10000 200 20 20 99 10 0 9651"},
    {"a typed fee", [](R& r) { r.Typed(), r.rules.KeepsBorsa = true; }, "10000 200 20 7 150 10 0 9613"},
    {"a typed Bağkur", [](R& r) { r.Typed(), r.rules.KeepsBagkur = true; }, "10000 200 20 20 99 10 0 9651"},
    {"both, and other lines", [](R& r) { r.Typed(), r.rules.KeepsBorsa = r.rules.KeepsBagkur = true, r.lines.pop_back(); }, "8000 160 16 16 120 8 0 7680"},
    {"nothing computed", [](R& r) { r.Typed(), r.compute = false, r.lines.pop_back(); }, "8000 200 20 7 99 10 0 7664"},
    // 1 % of 10,000 held at 60; 5 per mille of 9,620; and one under a ceiling of 0
    {"special deductions", [](R& r) { r.rules.SpecialDeductions = {{.Oran = 1, .Kesinti_Tavan = 60}, {.Oran_Tipi = otBinde, .Oran = 5, .Kesinti_Tipi = ktResmiKes, .Kesinti_Tavan = 500}, {.Oran = 1}}; },
        "10000 200 20 20 150 10 108.1 9491.9"},
    {"deductions that the prices include", [](R& r) { r.header.KESINTI_DAHIL = 1, r.header.DahilMatrah = 9600; }, "10000 200 20 20 150 10 0 9600"},
    {"the same for a farmer who was promised less", [](R& r) { r.header.KESINTI_DAHIL = 1, r.header.DahilMatrah = 9500; }, "9900 198 19.8 19.8 148.5 9.9 0 9504"},
};
// clang-format on
}

int main()
{
    for (const auto& each : kCases) {
        R r;
        each.change(r);
        CalculateProducerReceipt(r.header, r.lines, r.compute, r.rules);
        const MustFis_Yapi& h = r.header;
        QStringList figures;
        // The advance is not listed; it shows in the net amount alone. Fifteen significant digits
        // print 19.24 as such, without the binary remainder, so the texts can be compared.
        for (const double amount :
            {h.BRUTTUTAR, h.stopaj, h.FON, h.borsa, h.BAGKURno, h.mera, h.OZELKESTOP, h.OdenecekTutar})
            figures << QString::number(amount, 'g', 15);
        if (figures.join(' ') != each.figures)
            std::printf("%s: %s\n", each.name, qPrintable(figures.join(' '))), failures++;
    }

    R r;
    // The rates add up to 2 + 0.2 + 0.2 + 1.5 + 0.1 = 4 per cent, which leaves 96 of 100. Kind 2
    // pays no Bağkur, so 2.5 per cent go and 97.5 stay.
    CHECK(DeductedUnitPrice(r.rules, 100, 0) == 96 && DeductedUnitPrice(r.rules, 100, 2) == 97.5);
    r.Bands({TFeeBand::PerMille, 3});
    // A limit belongs to the band below it: 10 bears nothing yet, and 50 still has the first
    // band's 1 per cent, or 100 hundredths. Three per mille are 30.
    CHECK(BandedBorsaRate(r.prm, 10) == 0 && BandedBorsaRate(r.prm, 50) == 100 && BandedBorsaRate(r.prm, 100) == 30);
    // The bands are still on, so the fee is 0.3 per cent: 100 less 4.1 and less 1 is 94.90. Both
    // deductions have a ceiling of 0 and are taken all the same, so ceilings play no part in a
    // unit price.
    r.prm.OzelKesList = {{.Oran = 1}, {.Oran = 10, .Kesinti_Tipi = ktResmiKes}};
    CHECK(DeductedUnitPrice(r.rules, 100, 0) == 85.41);  // 94.90, less a tenth
    return failures != 0;
}
