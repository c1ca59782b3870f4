// What premiums amount to, without a database. All figures by hand.
#include "module/costing/rules/premium/premium_calculation.h"
#include "platform/base/check.h"

static void ExpectNear(const char* what, double found, double expected)
{
    // The tolerance is absolute and absorbs binary rounding, as in 10.2 or 3.42. A miss is printed
    // and counted, and the remaining cases still run.
    if (std::abs(found - expected) > 1e-9)
        std::printf("%s: %.12g instead of %.12g\n", what, found, expected), failures++;
}

static const auto Goods = std::make_shared<TPrimStok>();

static TPrimeEsasKalem Sale(int key, double quantity, double price, int group = 0)
{
    TPrimeEsasKalem sale;
    sale.Stok = Goods;
    sale.IncKeyNo = key;
    sale.HareketTuru = 'J';
    sale.GCMik = quantity;
    // Net and gross price start out equal; a case that tells them apart sets StharNF afterwards.
    // The group is an index into UrunGruplari of the definition.
    sale.StharNF = sale.StharBF = price;
    sale.UrunGrubu = group;
    return sale;
}

static TPrimeEsasKalem Return(int key, double quantity, double price)
{
    TPrimeEsasKalem given = Sale(key, quantity, price);
    // The quantity stays positive: the letter alone makes it a return, and subtracting it is left
    // to the calculation.
    given.HareketTuru = 'L';
    return given;
}

static TUrunGrubuBilgi Percentages(ControlFieldTypes by, bool tiered)
{
    // Has a gap between 100 and 101, just as PrimTanimOku builds its tiers, so that values in
    // between can be tested.
    return {.KisitTipi = sktAll,
        .DegerTipi = by,
        .IskontoKademeli = tiered,
        .KotaVar = true,
        .Araliklar = {{0, 100, 1}, {101, 200, 2}}};
}

// Up to 100 one percent, up to 200 two.
static void Tiers()
{
    // Untiered, the tier reached sets the percentage for everything: 150 gives 2 % of 150, which
    // is 3. Tiered, each part has its own: 100 at 1 % and 50 at 2 % make 2, and 100.5 makes 1 +
    // 0.01. By pieces, the tier is found by quantity but the percentage is of the money: 101
    // pieces at 10 give 1 % of 1000 and 2 % of 10, together 10.2.
    const struct {
        const char* what;
        ControlFieldTypes by;
        bool tiered;
        double quantity, price, premium;
    } cases[] = {
        {"on the upper bound", cftCiro, false, 10, 10, 1},
        {"one percentage for all of it", cftCiro, false, 15, 10, 3},
        {"above the last tier", cftCiro, false, 30, 10, 6},
        {"each part its own percentage", cftCiro, true, 15, 10, 2},
        {"between two tiers", cftCiro, true, 1, 100.5, 1.01},
        {"the rest belongs to the last tier", cftCiro, true, 30, 10, 5},
        {"100 pieces", cftMiktar, true, 100, 10, 10},
        {"101 pieces", cftMiktar, true, 101, 10, 10.2},
        {"250 pieces", cftMiktar, true, 250, 10, 40},
        {"250 pieces, one percentage", cftMiktar, false, 250, 10, 50},
        {"nothing", cftMiktar, true, 0, 10, 0},
    };
    for (const auto& c : cases) {
        TPrimTanim definition;
        definition.UrunGruplari = {Percentages(c.by, c.tiered)};
        ExpectNear(c.what, PrimHesapla(definition, {Sale(1, c.quantity, c.price)}).ToplamPrimTutari(), c.premium);
    }
}

static void Amounts()
{
    // Three groups: 2.5 for each piece in measuring unit 1, a fixed 500, and 5 % without a quota.
    TPrimTanim definition;
    definition.UrunGruplari = {
        {.IskontoTipi = itTutar, .IskontoAdetBazinda = true, .OlcuBirimi = 1, .Araliklar = {{0, 100, 2.5}}},
        {.IskontoTipi = itTutar, .Araliklar = {{0, 100, 500}}}, {.Araliklar = {{0, 100, 5}}}};
    TPrimeEsasKalem parcels = Sale(1, 60, 10);
    // Unit 1 has the factor 0.5, so 60 become 30 pieces and earn 30 * 2.5 = 75.
    parcels.Stok = std::make_shared<TPrimStok>(TPrimStok{.OlcuBirimiDegerleri = {1, 0.5, 1}});  // 30 of them
    TPrimeEsasKalem leftOut = Sale(3, 1000, 10);
    // Stands in the same group as the parcels; if it counted, their 75 would change.
    leftOut.AddToCalculation = false;
    const TPrimHesabi made = PrimHesapla(definition, {Sale(2, 8, 10, 2), parcels, leftOut});
    // Groups are answered in the order in which the movements first name them, here 2 and then 0.
    // Group 1 has no movements and comes last, but still earns its fixed amount.
    CHECK(made.Gruplar.size() == 3 && made.Gruplar[0].UrunGrubu == 2 && made.Gruplar[2].StokHarList.empty());
    ExpectNear("percentage without a quota", made.Gruplar[0].PrimTutar, 4);
    ExpectNear("for each piece", made.Gruplar[1].PrimTutar, 75);
    ExpectNear("fixed, without movements", made.Gruplar[2].PrimTutar, 500);
}

// Ten percent of the turnover, whatever that is.
static void Turnovers()
{
    // Ten pieces at ten percent make the premium equal to the price of one piece, so the expected
    // figures can be read as prices. Here 100 less 10 % is 90, and less 5 % of that is 85.5, the
    // net price.
    TPrimeEsasKalem discounted = Sale(1, 10, 100);
    discounted.StharNF = 85.5;
    discounted.Iskonto = {{10, 5}};
    TPrimeEsasKalem withVat = Sale(1, 10, 120);
    withVat.StharNF = 100;
    withVat.KDVOran = 20;
    withVat.FaturaKDVDahilMi = true;
    TPrimeEsasKalem dollars = discounted;
    // The foreign price of 4 is the gross one. The net case lowers it in the ratio of the net to
    // the gross price: 4 * 0.855 = 3.42.
    dollars.DovizFiyati = 4;
    dollars.DovizliHesapla = true;
    // An earlier premium gave 10 for these 80 and another customer's 20.
    std::vector<TPrimeEsasKalem> paid{Sale(1, 10, 10), Return(2, 2, 10)};
    // The earlier 10 is shared by turnover: 80 of 100 belong to these movements, so 8 is taken off
    // and 10 % of 72 is 7.2. Key 4 is in neither list and does not change the shares. The return
    // is written -2, as in the stored lists.
    OncekiPrimleriYansit(paid, {Sale(3, 2, 10)}, {{10, {1, -2, 3, 4}}});
    const struct {
        const char* what;
        MatrahTurleri kind;
        int discounts;
        std::vector<TPrimeEsasKalem> movements;
        double premium;
    } cases[] = {
        {"net", mtNetCiro, 0, {discounted}, 85.5},
        {"gross", mtBrutCiro, 0, {discounted}, 100},
        {"less the first discount", mtIskontoCiro, 1, {discounted}, 90},
        {"less both discounts", mtIskontoCiro, 2, {discounted}, 85.5},
        {"gross without VAT", mtBrutCiro, 0, {withVat}, 100},
        {"net in dollars", mtNetCiro, 0, {dollars}, 3.42},
        {"gross in dollars", mtBrutCiro, 0, {dollars}, 4},
        {"a return", mtNetCiro, 0, {Sale(1, 10, 100), Return(2, 3, 100)}, 70},
        {"paid before, net", mtNetCiro, 0, paid, 7.2},
        {"paid before, gross", mtBrutCiro, 0, paid, 7.2},
    };
    for (const auto& c : cases) {
        TPrimTanim definition;
        definition.MatrahTuru = c.kind;
        definition.IskontoKademe = c.discounts;
        // The turnovers lie far above the bound of 1; the last tier's percentage applies all the
        // same.
        definition.UrunGruplari = {{.Araliklar = {{0, 1, 10}}}};
        ExpectNear(c.what, PrimHesapla(definition, c.movements).ToplamPrimTutari(), c.premium);
    }
}

static void GroupsTogether()
{
    TPrimTanim definition;
    definition.UrunGruplari = {Percentages(cftCiro, false), Percentages(cftCiro, false)};
    // Alone, 80 and 60 both stay in the first tier: 0.8 + 0.6 = 1.4. Together they reach 140 and
    // the second tier, so both get 2 %: 1.6 + 1.2 = 2.8.
    const std::vector<TPrimeEsasKalem> movements{Sale(1, 1, 80), Sale(2, 1, 60, 1)};
    ExpectNear("each by its own turnover", PrimHesapla(definition, movements).ToplamPrimTutari(), 1.4);
    definition.FarkliKisitToplamiUygulansin = true;
    ExpectNear("both by their common one", PrimHesapla(definition, movements).ToplamPrimTutari(), 2.8);

    // The definition is changed step by step, so the common turnover has to be switched off again
    // before the next cases.
    definition.FarkliKisitToplamiUygulansin = false;
    // The second group's first tier now gives nothing and carries the mark that can cancel the
    // whole premium. Its 60 ends there, which leaves 0.8 from the first group, or 0 once the
    // definition asks for cancelling.
    definition.UrunGruplari[1].Araliklar[0] = {0, 100, 0, true};
    ExpectNear("a missed tier does not matter", PrimHesapla(definition, movements).ToplamPrimTutari(), 0.8);
    definition.FarkliGrupSinirDegerDahilEdilsin = true;
    ExpectNear("... or cancels all", PrimHesapla(definition, movements).ToplamPrimTutari(), 0);
    // With 150 the second group passes the marked tier and earns 3, so nothing is cancelled
    // although the switch is still on: 0.8 + 3 = 3.8.
    ExpectNear("a reached one", PrimHesapla(definition, {movements[0], Sale(2, 1, 150, 1)}).ToplamPrimTutari(), 3.8);
}

static void Periods()
{
    const auto day = [](int year, int month, int day) { return QDate(year, month, day).startOfDay(); };
    // The cases cover the edges of the count of months: 15 January to 20 January of the next year
    // is 12 months, not 13; 12 months do not divide by 5; and an end before its beginning gives
    // -1, which 2 does not divide either. A single calculation is dtOzel whatever its length.
    const struct {
        QDateTime first, last;
        int times;
        TDonemTipi kind;
    } cases[] = {
        {day(2026, 1, 1), day(2026, 3, 31), 3, dtAylik},
        {day(2026, 1, 1), day(2026, 3, 31), 1, dtOzel},
        {day(2026, 1, 1), day(2026, 12, 31), 4, dt3Aylik},
        {day(2026, 1, 1), day(2027, 12, 31), 2, dtYillik},
        {day(2026, 1, 15), day(2027, 1, 20), 12, dtAylik},
        {day(2026, 1, 15), day(2027, 1, 20), 4, dt3Aylik},
        {day(2026, 1, 1), day(2026, 12, 30), 5, dtGenel},
        {day(2026, 3, 1), day(2026, 1, 31), 2, dtGenel},
    };
    for (const auto& c : cases) {
        TPrimTanim definition;
        definition.BasTarih = c.first;
        definition.BitTarih = c.last;
        definition.KacKereHesaplanacak = c.times;
        if (definition.DonemTipi() != c.kind)
            std::printf("%s, %d times: %d\n", qPrintable(c.first.toString()), c.times, definition.DonemTipi()),
                failures++;
    }
}

int main()
{
    Tiers();
    Amounts();
    Turnovers();
    GroupsTogether();
    Periods();
    // The number of failures is the exit code, so zero means that every check held.
    return failures;
}
