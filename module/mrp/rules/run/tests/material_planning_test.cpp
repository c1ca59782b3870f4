// Material planning on plain values: what is lacking when, who brings it, and what it is for.
#include "module/mrp/rules/params/parameters.h"
#include "module/mrp/rules/run/calculation.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include <map>
#include <random>

using namespace mrp;

// Days in the cases count from here, and those with weeks and months rely on the date itself: day
// 7 is a Monday, day 30 the first of July.
static const QDate Start(2026, 6, 1);  // a Monday
static QDate Day(int day) { return Start.addDays(day); }

namespace {

// Own production for products, one supplier without terms for the others.
struct TSample : TGirdi {
    // Plan lines, stocks and suppliers hold ids out of this table, so a sample's codes mean
    // nothing in another one.
    TTextIds ids;
    TSonuc result;

    TSample() { Ayarlar.BasTar = Start; }
    // Gives the index by which plan lines, recipes and results name the stock. The same code may
    // be added again as a stock of its own, as Families does for variants. References into Stoklar
    // do not survive the next call, as the vector may move.
    int Stock(const char* code, double inDepot = 0)
    {
        Stoklar.push_back({.Stok = {ids.Of(code)}, .DEPBAK = inDepot});
        Stoklar.back().CariList.push_back({.CariKodu = ids.Of("S1")});
        return int(Stoklar.size()) - 1;
    }
    // Gives the index of the recipe, which counts the calls and not the products. Plan lines and
    // materials refer to it before or after it exists, so the order of the calls matters where a
    // test writes such an index as a plain number.
    int Recipe(int product, std::vector<THamMadde> lines, TTeslimSuresi takes = {})
    {
        Receteler.push_back({product, std::move(lines)});
        TStokMas& stock = Stoklar[size_t(product)];
        stock.MAMULMU = true;
        stock.Uretim = takes;
        // Replaces the supplier that Stock has entered, so a test that wants other suppliers for a
        // product must set them after this call.
        stock.CariList = {{.SipIsEmri = true}};
        return int(Receteler.size()) - 1;
    }
    void Need(int stock, int day, double quantity, int recipe = -1, const char* order = "")
    {
        Plan.push_back(
            {.Stok = stock, .Recete = recipe, .Tarih = Day(day), .Miktar = quantity, .SipNo = ids.Of(order)});
    }
    // The sample is itself the input. Each run overwrites the result, so a test may change the
    // input and plan again.
    void Run() { result = Hesapla(*this, TPlanTakvimleri(TMrpPar{}, Start, Day(365)), ids); }

    // "0:5 3:7.5": days and quantities
    template <class F> QString Rows(int stock, F quantity) const
    {
        // Keeps the order in which the calculation has put its rows, so an expected text also
        // checks that the days rise and that each day has one row.
        QStringList rows;
        for (const TMRP& row : result.MRP)
            if (row.Stok == stock)
                rows += QString("%1:%2").arg(Start.daysTo(row.Tarih)).arg(quantity(row));
        return rows.join(' ');
    }
    QString Needed(int stock) const
    {
        return Rows(stock, [](const TMRP& row) { return row.UretMik; });
    }
    QString Lacking(int stock) const
    {
        return Rows(stock, [](const TMRP& row) { return row.NetGerek; });
    }
    QString Left(int stock) const
    {
        return Rows(stock, [](const TMRP& row) { return row.BugunBakiye; });
    }
    // "S1 60, S2 40"
    QString Proposals(int stock) const
    {
        // A work order shows as "work", whatever supplier it has, which tells a subcontractor's
        // work order from a purchase. The order is that of the proposals in the result.
        QStringList rows;
        for (const TMrpSip& each : result.MrpSip)
            if (each.Stok == stock)
                rows += (each.Sip_Isemri == 'I' ? "work" : ids.Text(each.Satici_Kodu))
                    + QString(" %1").arg(each.SipMik);
        return rows.join(", ");
    }
};

}

static void SameText(const QString& found, const char* expected, int line)
{
    // The comma puts both the message and the count under the one condition. The run goes on after
    // a failure, so one run shows them all.
    if (found != expected)
        std::printf("line %d: \"%s\", not \"%s\"\n", line, qPrintable(found), expected), failures++;
}
// A macro, since __LINE__ has to be that of the test and not of SameText.
#define SAME(found, expected) SameText(found, expected, __LINE__)

// ---- Recipes and dates

static void LevelsAndLeadTimes()
{
    TSample all;
    const int table = all.Stock("TABLE"), leg = all.Stock("LEG"), wood = all.Stock("WOOD", 30);
    const int legs = all.Recipe(leg, {{.Stok = wood, .Miktar = 2}}, {1});
    const int tables = all.Recipe(
        table, {{.Stok = leg, .Recete = legs, .Miktar = 4}, {.Stok = wood, .Miktar = 1}}, {2, 10});
    // The legs are needed at 30 - 3 * 2 = day 24, and there are 25 * 4 = 100 of them. The tables'
    // own 25 of wood fall on the same day.
    all.Need(table, 30, 25, tables);  // three batches of two days each
    all.Need(wood, 26, 10);
    all.Stoklar[size_t(leg)].FORMUL_TOPLAMI = 2;  // wood for two legs
    all.Run();
    SAME(all.Needed(leg), "24:100");
    SAME(all.Needed(wood), "23:100 24:25 26:10");  // 50 times 2 for the legs, a day earlier
    // The 30 in the depot go to the earliest day, which lacks 100 - 30 = 70; the later days find
    // nothing left.
    SAME(all.Lacking(wood), "23:70 24:25 26:10");
    CHECK(all.result.Uyarilar.empty());

    // What is late counts on the first day, with a note; its materials are late, too.
    TSample late;
    const int chair = late.Stock("CHAIR"), seat = late.Stock("SEAT");
    late.Recipe(chair, {{.Stok = seat, .Miktar = 1}}, {3});
    late.Ayarlar.DetayliRapor = true;
    // Both needs, of 5 and of 1, fall on day 0 and make one row of 6, though only the first of
    // them is late.
    late.Need(chair, -2, 5, 0);
    late.Need(chair, 0, 1, 0);
    late.Run();
    SAME(late.Needed(chair), "0:6");
    SAME(late.Needed(seat), "0:6");
    // The notes keep the real dates: the chair was due on day -2, and its seat three days before
    // that, on day -5.
    CHECK(late.result.MRP[0].Aciklama == "30.05.2026" && late.result.MRP[1].Aciklama == "27.05.2026");
    // Hata holds the missed date of the one late need and stays invalid for the need that is on
    // time.
    CHECK(late.result.Detail[0].Hata == Day(-2) && !late.result.Detail[1].Hata.isValid());
}

static void WhatLiesInStock()
{
    const struct {
        bool ofProducts, ofMaterials, least, most, ofLine;
        const char *lacking, *left;
    } cases[] = {
        // 40 in the depot, 5 of an order on day 3 and a work order of 2; needed are 30 on day 1 and 30 on day 5
        {true, true, false, false, false, "1:0 5:13", "1:10 5:0"},
        {true, true, true, false, false, "1:0 5:21", "1:10 5:8"},    // at least 8 stay
        {true, true, true, true, false, "1:0 5:33", "1:10 5:20"},    // or 20, when some are lacking
        {false, true, false, false, false, "1:30 5:30", "1:0 5:7"},  // the plan wants all of it to be made
        {false, true, false, false, true, "1:0 5:13", "1:10 5:0"},   // but not for these lines
        {true, false, false, false, false, "1:0 5:13", "1:10 5:0"},
    };
    // Day 1 takes 30 of 40 and leaves 10. On day 5 the open documents bring 5 + 2, so 30 - 17 = 13
    // are lacking, or 21 if 8 have to stay, or 33 if it is filled up to 20. Day 1 is not filled
    // up, as its 10 are above the least stock.
    for (const auto& each : cases) {
        TSample all;
        const int stock = all.Stock("A", 40);
        all.Stoklar[0].ASGARI_STOK = 8;
        all.Stoklar[0].AZAMI_STOK = 20;
        // The 100 of day 6 come after the last need and must not cover anything before it.
        all.Stoklar[0].AcikBelgeler = {{Day(3), 5, 0, 0}, {Day(5), 0, 2, 0}, {Day(6), 100, 0, 0}};
        all.Ayarlar.MamulKontrol = each.ofProducts;
        all.Ayarlar.BakiyeKontrol = each.ofMaterials;
        all.Ayarlar.MinimumStokBakiye = each.least;
        all.Ayarlar.MaxStokTamamla = each.most;
        // The later need is entered first: the result must not depend on the order of the plan
        // lines.
        all.Need(stock, 5, 30);
        all.Need(stock, 1, 30);
        for (TPlanSatiri& line : all.Plan)
            line.BAKIYE_KONTROL = each.ofLine;
        // Where the plan wants all of it made, day 5 still ends with 7: the open documents come
        // in, but neither they nor the depot lessen what is lacking.
        all.Run();
        SAME(all.Lacking(stock), each.lacking);
        SAME(all.Left(stock), each.left);
    }

    // Materials: with or without what lies in the depots.
    for (bool counts : {true, false}) {
        // 50 products are needed and an open work order brings 20, so 30 are lacking. Materials
        // are needed for 30 + 20 = 50, of which the depot covers 40 if it counts.
        TSample all;
        const int product = all.Stock("P"), material = all.Stock("M", 40);
        all.Recipe(product, {{.Stok = material, .Miktar = 1}});
        all.Stoklar[size_t(product)].AcikBelgeler = {{Day(1), 0, 20, 0}};
        all.Ayarlar.BakiyeKontrol = counts;
        all.Need(product, 1, 50, 0);
        all.Run();
        SAME(all.Lacking(product), "1:30");
        SAME(all.Needed(material), "1:50");  // the open work order needs its own, too
        SAME(all.Lacking(material), counts ? "1:10" : "1:50");
    }
}

// A large stock of kilograms that is used up to the last gram: what its sums leave behind is nothing to order.
static void UsedUpExactly()
{
    // Three times 3333333.4 and then 0.4 are just the 10000000.6 in the depot, but not in binary
    // fractions. A rest taken for a need would be raised to the least order of 500.
    TSample all;
    const int stock = all.Stock("FLOUR", 10000000.6);
    all.Stoklar[0].CariList[0].Kural.MinSipMiktar = 500;
    for (int day = 0; day < 3; day++)
        all.Need(stock, day, 3333333.4);
    all.Need(stock, 3, 0.4);
    all.Run();
    SAME(all.Lacking(stock), "0:0 1:0 2:0 3:0");
    SAME(all.Proposals(stock), "");
    // Compared exactly, not within a tolerance: the rest has to be cleared and not merely be
    // small.
    CHECK(all.result.MRP[3].BugunBakiye == 0);
}

// What takes longer than calendars reach back.
static void AbsurdTerms()
{
    // A million pieces at a day each for the product, and at a month each for the notice of its
    // part. Both dates lie before what tables can hold, so both end at the bound and are marked as
    // late.
    TSample all;
    const int product = all.Stock("P"), part = all.Stock("PART");
    all.Recipe(product, {{.Stok = part, .Miktar = 1}}, {1, 1});
    all.Stoklar[size_t(part)].CariList[0].HaberPer = 'A';
    all.Stoklar[size_t(part)].CariList[0].Haber = {1, 1};
    all.Need(product, 5, 1e6, 0);
    all.Run();
    for (const TMrpSip& proposal : all.result.MrpSip)
        CHECK(proposal.HaberTar == QDate(1900, 1, 2) && proposal.HaberGec);
}

static void Cancelled()
{
    // The callback throws when it is asked for the second time. The exception has to come out with
    // its own text, not wrapped in a message about a faulty stock, and nothing may be asked after
    // it.
    TSample all;
    for (int i = 0; i < 3; i++)
        all.Need(all.Stock(qPrintable(QString::number(i))), 1, 1);
    int asked = 0;
    const auto stop = [&] {
        if (++asked == 2)
            throw std::runtime_error("cancelled");
    };
    try {
        Hesapla(all, TPlanTakvimleri(TMrpPar{}, Start, Day(365)), all.ids, stop);
        // A literal is never null, so its negation is false and the check fails if this line is
        // reached.
        CHECK(!"planned");
    } catch (const std::runtime_error& error) {
        CHECK(asked == 2 && error.what() == std::string("cancelled"));
    }
}

static void Loops()
{
    // Recipe 0 makes A of B, and recipe 1 makes B of A, of B itself and of C. The two lines that
    // lead back are left out with a warning each, so B is needed for 10 + 1 = 11, C for the same
    // 11, and A only for its plan line.
    TSample all;
    const int a = all.Stock("A"), b = all.Stock("B"), c = all.Stock("C");
    all.Recipe(a, {{.Stok = b, .Recete = 1, .Miktar = 1}});
    all.Recipe(
        b, {{.Stok = a, .Recete = 0, .Miktar = 1}, {.Stok = b, .Recete = 1, .Miktar = 1}, {.Stok = c, .Miktar = 1}});
    all.Need(a, 5, 10, 0);
    all.Need(b, 5, 1, 1);
    all.Run();
    SAME(all.Needed(a), "5:10");
    SAME(all.Needed(b), "5:11");
    SAME(all.Needed(c), "5:11");
    CHECK(all.result.Uyarilar.size() == 2 && all.result.Uyarilar[0].contains("A"));
}

// ---- Suppliers

static void Suppliers()
{
    // A least order or a lot given to one supplier lessens what the next one gets: with lots of
    // 30, a share of 50 becomes 60 and leaves 40. The lot counts only with policy S; without it
    // 100 stay 100 and are not made 120.
    const struct {
        std::vector<TStokCari> suppliers;
        bool byCapacity;
        const char* expected;
    } cases[] = {
        {{{.CariKodu = 1, .Oran = 60}, {.CariKodu = 2, .Oran = 40}}, false, "1 60, 2 40"},
        {{{.CariKodu = 1, .Oran = 50, .Kural = {.MinSipMiktar = 80}}, {.CariKodu = 2, .Oran = 50}}, false,
            "1 80, 2 20"},
        {{{.CariKodu = 1, .Oran = 50, .Kural = {.LotSize = 30, .SiparisPolitika = 'S'}}, {.CariKodu = 2, .Oran = 50}},
            false, "1 60, 2 40"},
        {{{.CariKodu = 1, .Kural = {.LotSize = 30, .SiparisPolitika = 'S'}}}, false, "1 120"},
        {{{.CariKodu = 1, .Kural = {.LotSize = 30}}}, false, "1 100"},
        {{{.CariKodu = 1, .Oran = 33.3}, {.CariKodu = 2, .Oran = 33.3}, {.CariKodu = 3, .Oran = 33.4},
             {.CariKodu = 4, .Oran = 100, .Kural = {.MinSipMiktar = 500}}},
            false, "1 33.3, 2 33.3, 3 33.4"},
        {{{.CariKodu = 1, .Oran = 60}, {.CariKodu = 2, .Oran = 60}}, false, "1 60, 2 40"},  // no more than is needed
        // a month's capacity of 100, of which 30 were ordered in June and 1000 in July
        {{{.CariKodu = 1, .Kapasite = 100, .Siparisler = {{Day(2), 30}, {Day(40), 1000}}}, {.CariKodu = 2}}, true,
            "1 70, 2 30"},
        {{{.CariKodu = 1, .Kural = {.MinSipMiktar = 80}, .Kapasite = 100, .Siparisler = {{Day(2), 30}}},
             {.CariKodu = 2}},
            true, "2 100"},
        {{{.CariKodu = 1, .Kapasite = 100, .Siparisler = {{Day(2), 130}}}, {.CariKodu = 2, .Kapasite = 1}}, true,
            "2 100"},
        {{{.CariKodu = 1, .SipIsEmri = true, .Kapasite = 100}, {.CariKodu = 2, .Kapasite = 10}, {.CariKodu = 3}}, true,
            "2 10, 3 90"},  // own production is only the last way
        {{{.CariKodu = 1, .SipIsEmri = true, .Fason_Isemri = true, .Kapasite = 100}, {.CariKodu = 2}}, true,
            "work 100"},
    };
    for (const auto& each : cases) {
        TSample all;
        // The cases name suppliers by the bare ids 1 to 4, so these codes have to be entered
        // before Stock asks for ids of its own.
        for (const char* code : {"1", "2", "3", "4"})
            all.ids.Of(code);
        const int stock = all.Stock("A");
        all.Stoklar[0].CariList = each.suppliers;
        all.Ayarlar.KapasiteyeGoreSatici = each.byCapacity;
        // Day 20 is in June, so with capacities the 30 ordered for June leave 70 free, while the
        // 1000 of day 40 belong to July. If the least order is 80, these 70 are no use and the
        // last supplier gets all 100.
        all.Need(stock, 20, 100);
        all.Run();
        SAME(all.Proposals(stock), each.expected);
    }

    // Earlier days have a period's capacity first. Weeks belong to the year of their Thursday.
    TSample year;
    const int stock = year.Stock("A");
    year.Stoklar[0].CariList = {
        {.CariKodu = year.ids.Of("1"), .PeryotTipi = 'H', .Kapasite = 10}, {.CariKodu = year.ids.Of("2")}};
    year.Ayarlar.KapasiteyeGoreSatici = true;
    // Entered out of order on purpose. 30 December takes 7 of the week's 10; 2 January is in the
    // same week and gets the other 3, with 5 for the second supplier; 4 January begins a new week
    // and gets its 9.
    year.Need(stock, int(Start.daysTo({2027, 1, 2})), 8);  // week 53 of 2026
    year.Need(stock, int(Start.daysTo({2026, 12, 30})), 7);
    year.Need(stock, int(Start.daysTo({2027, 1, 4})), 9);
    year.Run();
    SAME(year.Proposals(stock), "1 7, 1 3, 2 5, 1 9");
}

static void DatesOfProposals()
{
    // The day of need, then those of loading, arrival and notice. Loading and notice can be late
    // independently: with four days of notice for day 3 the loading is in time, but he should have
    // known on day -1.
    const struct {
        TStokCari supplier;
        int needed;
        int loaded, there, told;
        bool loadedLate, toldLate;
    } cases[] = {
        {{.Yukleme = {.NakliyeSuresi = 3}}, 10, 7, 10, 7, false, false},
        {{.Yukleme = {.NakliyeSuresi = 3}}, 2, -1, 2, -1, true, true},
        {{.Haber = {4}}, 3, 3, 3, -1, false, true},
        {{.Haber = {2, 10}}, 30, 30, 30, 24, false, false},               // 25 pieces are three batches
        {{.HaberPer = 'H', .Haber = {1}}, 20, 20, 20, 7, false, false},   // Sunday the 21st; the Monday before the 14th
        {{.HaberPer = 'A', .Haber = {1}}, 70, 70, 70, 30, false, false},  // the 10th of August; the 1st of July
        {{.Yukleme = {3, 'H', 2}}, 10, 7, 10, 7, false, false},           // on Mondays
        {{.Yukleme = {2, 'H', 2}}, 10, 7, 9, 7, false, false},
    };
    for (const auto& each : cases) {
        TSample all;
        const int stock = all.Stock("A");
        all.Stoklar[0].CariList = {each.supplier};
        all.Need(stock, each.needed, 25);
        all.Run();
        // Reading with at makes a missing proposal an exception instead of undefined behaviour.
        const TMrpSip& found = all.result.MrpSip.at(0);
        // Days before the start are expected as they are, with a flag and not moved to day 0.
        // Arrival may be before the need: loading on Monday, day 7, with two days of transport is
        // there on day 9, and the Monday after would be too late for day 10.
        if (found.SipTar != Day(each.needed) || found.Tarih != Day(each.loaded) || found.TesTar != Day(each.there)
            || found.HaberTar != Day(each.told) || found.YukleGec != each.loadedLate || found.HaberGec != each.toldLate)
            std::printf("needed on %d: loaded %lld, there %lld, told %lld\n", each.needed,
                (long long)Start.daysTo(found.Tarih), (long long)Start.daysTo(found.TesTar),
                (long long)Start.daysTo(found.HaberTar)),
                failures++;
    }
}

// A subcontractor gets the materials when he has to know of the order.
static void Subcontractors()
{
    TSample all;
    const int part = all.Stock("PART"), steel = all.Stock("STEEL");
    all.Recipe(part, {{.Stok = steel, .Miktar = 2}}, {1});
    // Set after Recipe, which would replace them by own production. Of 40 parts a quarter is made
    // here and three quarters by F1.
    all.Stoklar[size_t(part)].CariList = {
        {.Oran = 25, .SipIsEmri = true}, {.CariKodu = all.ids.Of("F1"), .Oran = 75, .Fason = true, .Haber = {5}}};
    all.Need(part, 20, 40, 0);
    all.Run();
    SAME(all.Proposals(part), "work 10, F1 30");
    // F1 has to know five days ahead and needs 30 * 2 = 60 of steel on day 15; the own work order
    // takes a day and needs 10 * 2 = 20 on day 19.
    SAME(all.Needed(steel), "15:60 19:20");
}

// ---- Alternatives and revisions

static void Alternatives()
{
    // The lower priority number comes first; the other material has 3. With B the materials are
    // used up one after the other: 3 of the own one make 3 products, and the 5 that are left take
    // 10 of the other one. With Y one material has to cover everything: 5 are too few for 8, and
    // 15 too few for 16, so the first is ordered for all. H keeps to the own one even when it has
    // none.
    const struct {
        char policy;
        int ownPriority;
        double ownStock, otherStock;
        const char *own, *other;  // of 8, of which the other one takes two for one
    } cases[] = {
        {'B', 5, 3, 20, "", "16"},  // the other one comes first
        {'B', 1, 3, 20, "3", "10"},
        {'B', 1, 3, 4, "6", "4"},  // what nobody has is ordered of the first
        {'B', 5, 0, 0, "", "16"},
        {'Y', 1, 5, 20, "", "16"},
        {'Y', 1, 5, 15, "8", ""},
        {'O', 0, 0, 100, "4.8", "7.4"},  // 60 and 40 percent, and 1 for each work order
        {'H', 5, 0, 100, "8", ""},
    };
    // For O the shares are 4.8 and 3.2 of the 8 products; the other one is needed for 3.2 * 2 =
    // 6.4, and its fixed scrap of 1 makes that 7.4.
    for (const auto& each : cases) {
        TSample all;
        const int product = all.Stock("P"), own = all.Stock("OWN", each.ownStock);
        const int other = all.Stock("OTHER", each.otherStock);
        all.Recipe(product,
            {{.Stok = own,
                .Miktar = 1,
                .SabitFire = each.policy == 'O' ? 10. : 0.,  // with shares only that of the others counts
                .MrpAltPol = each.policy,
                .Oncelik = each.ownPriority,
                .PLOran = 60,
                .Alternatifler = {{.Stok = other, .Oncelik = 3, .Planlama_Orani = 40, .Miktar = 2, .SabitFire = 1}}}});
        all.Need(product, 5, 8, 0);
        all.Run();
        // Drops the "5:" in front, so a material without a row stays an empty text.
        const auto needed = [&](int stock) { return all.Needed(stock).mid(2); };
        SAME(needed(own), each.own);
        SAME(needed(other), each.other);
    }

    // The earlier day is served first, although its product is planned later; what others need of it is left to them.
    TSample all;
    const int first = all.Stock("P1"), second = all.Stock("P2"), own = all.Stock("OWN", 10), other = all.Stock("OTHER");
    const THamMadde either{
        .Stok = own, .Miktar = 1, .MrpAltPol = 'B', .Oncelik = 1, .Alternatifler = {{.Stok = other, .Oncelik = 2}}};
    all.Stoklar[size_t(other)].DEPBAK = 100;
    all.Recipe(first, {either});
    all.Recipe(second, {either});
    all.Need(first, 9, 6, 0);
    all.Need(second, 4, 5, 1);
    // This need of its own keeps 3 of the 10 back. Of the 7 that are left, day 4 takes 5 and day 9
    // the last 2, so 4 of its 6 go to the other material, which has enough.
    all.Need(own, 6, 3);
    all.Run();
    SAME(all.Needed(own), "4:5 6:3 9:2");
    SAME(all.Needed(other), "9:4");
}

static void Revisions()
{
    // The old line ends on day 9 and the new one begins on day 10, so the date alone decides here:
    // 10 * 2 of the old one on day 5 and 10 * 3 of the new one on day 12. The 5 that are left of
    // the old one are not used after its end, whatever the policy.
    const struct {
        char policy;
        const char *old, *revised;  // 20 are needed on day 5 and 20 on day 12; 25 of the old one are left
    } cases[] = {{'H', "5:20", "12:30"}, {'B', "5:20", "12:30"}, {'Y', "5:20", "12:30"}};
    for (const auto& each : cases) {
        TSample all;
        const int product = all.Stock("P"), old = all.Stock("OLD", 25), revised = all.Stock("NEW");
        all.Recipe(product,
            {{.Stok = old, .Miktar = 2, .BitTar = Day(9), .Revizyon = 1, .MrpPol = each.policy},
                {.Stok = revised, .Miktar = 3, .BasTar = Day(10)}});
        all.Need(product, 5, 10, 0);
        all.Need(product, 12, 10, 0);
        all.Run();
        SAME(all.Needed(old), each.old);
        SAME(all.Needed(revised), each.revised);
    }

    // Before that day what is left of the old material is used up, and the new one follows.
    for (char policy : {'B', 'Y'}) {
        // Here the old material runs short while it is still valid. With B its 8 make 4 products
        // and the other 6 take 6 * 3 = 18 of the new one; with Y, 8 are too few for 20, so all 10
        // products take the new one.
        TSample all;
        const int product = all.Stock("P"), old = all.Stock("OLD", 8), revised = all.Stock("NEW");
        all.Recipe(product,
            {{.Stok = old, .Miktar = 2, .BitTar = Day(9), .Revizyon = 1, .MrpPol = policy},
                {.Stok = revised, .Miktar = 3, .BasTar = Day(10)}});
        all.Need(product, 5, 10, 0);
        all.Run();
        SAME(all.Needed(old), policy == 'B' ? "5:8" : "");
        SAME(all.Needed(revised), policy == 'B' ? "5:18" : "5:30");  // for the 6 products that are left, or for all
        // The note stands only with the new material, and with either policy.
        for (const TMRP& row : all.result.MRP)
            CHECK(row.Aciklama == (row.Stok == revised ? "Yeni revizyona geçildi" : ""));
    }

    // What follows on an old material is not there any more for lines that can take others.
    {
        // Revizyon is the index of the line that follows in the same recipe, here the third one.
        // None of the old material is there, so its successor needs 4 * 1.5 = 6 of the 10 at once.
        // Only 4 remain for the two lines with a choice, although one of them stands first: one
        // gets them, the other goes to the alternative.
        TSample both;
        const int product = both.Stock("P"), old = both.Stock("OLD"), revised = both.Stock("NEW", 10);
        const int other = both.Stock("OTHER", 100);
        const THamMadde either{.Stok = revised,
            .Miktar = 1,
            .MrpAltPol = 'B',
            .Oncelik = 1,
            .Alternatifler = {{.Stok = other, .Oncelik = 2}}};
        both.Recipe(product,
            {either, {.Stok = old, .Miktar = 1.5, .BitTar = Day(9), .Revizyon = 2, .MrpPol = 'B'},
                {.Stok = revised, .Miktar = 1.5, .BasTar = Day(10)}, either});
        both.Need(product, 5, 4, 0);
        both.Run();
        SAME(both.Needed(revised), "5:10");
        SAME(both.Needed(other), "5:4");
    }

    // One late need does not bring back the old recipe for all that is made on the first day.
    for (bool allLate : {false, true}) {
        // All needs before the start are made on day 0 in one work order of 51. If one of them
        // really belongs to day 0, the recipe of that day holds for all; only when both are late,
        // on days -9 and -8, does the line that ended on day -3 still count.
        TSample late;
        const int product = late.Stock("P"), old = late.Stock("OLD"), revised = late.Stock("NEW");
        late.Recipe(product,
            {{.Stok = old, .Miktar = 1, .BitTar = Day(-3)}, {.Stok = revised, .Miktar = 1, .BasTar = Day(-2)}});
        late.Need(product, -9, 1, 0);
        late.Need(product, allLate ? -8 : 0, 50, 0);
        late.Run();
        SAME(late.Needed(old), allLate ? "0:51" : "");
        SAME(late.Needed(revised), allLate ? "" : "0:51");
    }

    // Plan lines with recipes of their own share the day's work order, and each gets its materials.
    TSample all;
    // The 4 in the depot serve the first plan line, so only 6 of its 10 are made in red, but all
    // 10 of the second in blue.
    const int product = all.Stock("P", 4), red = all.Stock("RED"), blue = all.Stock("BLUE");
    all.Recipe(product, {{.Stok = red, .Miktar = 1}});
    all.Recipe(product, {{.Stok = blue, .Miktar = 1}});
    all.Need(product, 5, 10, 0);
    all.Need(product, 5, 10, 1);
    all.Run();
    SAME(all.Needed(red), "5:6");
    SAME(all.Needed(blue), "5:10");
}

// Products are planned for all their variants at once, materials for each.
static void Families()
{
    // Three stocks share one code; the variants point to the first one by Aile, and it carries the
    // depot and the recipe. 20 are needed and 5 are there, so 15 are made, with 30 of wood.
    TSample all;
    const int desk = all.Stock("DESK", 5), red = all.Stock("DESK"), blue = all.Stock("DESK"), wood = all.Stock("WOOD");
    all.Recipe(desk, {{.Stok = wood, .Miktar = 2}});
    all.Stoklar[size_t(red)].Stok.variant = all.ids.Of("RED");
    all.Stoklar[size_t(red)].Aile = all.Stoklar[size_t(blue)].Aile = desk;
    all.Ayarlar.DetayliRapor = true;
    all.Need(red, 5, 10, 0);
    all.Need(blue, 5, 10, 0);
    all.Run();
    // The need moves to the family, so the variant has no rows at all.
    SAME(all.Lacking(desk), "5:15");
    SAME(all.Needed(red), "");
    SAME(all.Needed(wood), "5:30");
    CHECK(all.result.Detail.size() == 4 && all.result.Detail[0].Ham == red && all.result.Detail[1].Ham == blue);
    // The 5 in the depot go to the red ones, whose other 5 take 10 of wood; the 10 blue ones take
    // 20. The details name the variants on the first level and the family as the product of the
    // wood.
    CHECK(all.result.Detail[2].Mam == desk && all.result.Detail[2].HamMik == 10 && all.result.Detail[3].HamMik == 20);
}

static void FaultyTerms()
{
    TSample all;
    const int stock = all.Stock("CHAIR");
    all.Stoklar[0].CariList[0].Yukleme = {0, 'A', 32};  // the 32nd of a month
    all.Need(stock, 5, 10);
    // The message has to lead the user to the faulty terms: it begins with the stock and the day
    // of the need, day 5 being 6 June, and also names the supplier.
    try {
        all.Run();
        CHECK(!"planned");
    } catch (const EKorvanWarning& warning) {
        const QString text = warning.what();
        CHECK(text.startsWith("MRP Kümülasyonda Hata\r\nCHAIR\r\n06.06.2026\r\n") && text.contains("CHAIR / S1"));
    }
}

// ---- For whom

static void ProposalsByOrder()
{
    // The three plan lines need 5, 2.5 and 2.5 of the material. By order the first two go together
    // under the index of the first one; -1 stands for a proposal that belongs to no single line.
    // With whole pieces the half that the second lacks goes to the third, so that the sum stays
    // 10.
    const struct {
        bool byOrder, byLine, byCapacity;
        const char* expected;  // quantities with the index of the plan line
    } cases[] = {
        {false, false, false, "10/-1"}, {true, false, false, "7.5/0 2.5/2"}, {true, true, false, "5/0 2.5/1 2.5/2"},
        {true, true, true, "5/0 2/1 3/2"},  // whole pieces
    };
    for (const auto& each : cases) {
        TSample all;
        const int product = all.Stock("P"), material = all.Stock("M");
        all.Recipe(product, {{.Stok = material, .Miktar = 0.5}});
        all.Need(product, 5, 10, 0, "ORDER1");
        all.Need(product, 5, 5, 0, "ORDER1");
        all.Need(product, 5, 5, 0, "ORDER2");
        // Makes this another line of ORDER1; otherwise both would have the same order and line
        // number.
        all.Plan[1].SipKont = 2;
        all.Ayarlar.SatMusSip = each.byOrder;
        all.Ayarlar.SatMusSipSatir = each.byLine;
        all.Ayarlar.KapasiteyeGoreSatici = each.byCapacity;
        all.Run();
        QStringList found;
        for (const TMrpSip& proposal : all.result.MrpSip)
            if (proposal.Stok == material)
                found += QString("%1/%2").arg(proposal.SipMik).arg(proposal.Tepe);
        SAME(found.join(' '), each.expected);
    }
}

// What is made together with its product gets a work order only for itself.
static void AutomaticProducts()
{
    // The part needs 10 for itself, of which 4 are there, and 20 for its product. Steel is needed
    // for 6 + 20 = 26 in every case; the settings only decide whether the 20 get a work order as
    // well, and whether it stands apart from the 6.
    for (bool detailed : {false, true})
        for (bool always : {false, true}) {
            TSample all;
            const int product = all.Stock("P"), part = all.Stock("PART", 4), steel = all.Stock("STEEL");
            all.Recipe(part, {{.Stok = steel, .Miktar = 1}});
            // Recete 0 is the part's recipe, as that one was entered first; the product's is 1,
            // which the plan lines below rely on.
            all.Recipe(product, {{.Stok = part, .Recete = 0, .Miktar = 1}});
            all.Stoklar[size_t(part)].OtomatikUretim = true;
            all.Ayarlar.DetayliRapor = all.Ayarlar.IsemMamul = detailed;
            all.Ayarlar.OtoRecIsemriUret = always;
            all.Need(part, 5, 10, 0);
            all.Need(product, 5, 20, 1);
            all.Run();
            SAME(all.Needed(steel), "5:26");
            SAME(all.Proposals(part), !always ? "work 6" : detailed ? "work 6, work 20" : "work 26");
        }
}

// ---- Anything

// Each part stands after its products, and everything has one supplier.
static TSample AnyPlan(std::mt19937& random)
{
    // From 0 up to and including the given number, so any(2) is zero in about a third of the
    // cases.
    const auto any = [&](int most) { return int(random() % unsigned(most + 1)); };
    TSample all;
    all.Ayarlar.MinimumStokBakiye = any(1);
    all.Ayarlar.DetayliRapor = true;
    const int count = 5 + any(15);
    for (int i = 0; i < count; i++) {
        all.Stock(qPrintable(QString("STK%1").arg(i)), any(2) ? 0 : any(200));
        TStokMas& stock = all.Stoklar.back();
        stock.ASGARI_STOK = any(3) ? 0 : any(20);
        // The days only rise, and each further document comes with a chance of two in three, so
        // many stocks have none.
        for (int day = any(20); any(2) && day < 60; day += 1 + any(20))
            stock.AcikBelgeler.push_back({Day(day), double(any(10)), double(any(10)), double(any(10))});
    }
    // Every stock but the last gets a recipe, in the order of the stocks, so a recipe has the
    // index of its product. Parts are only taken from later stocks, which rules out loops and lets
    // LevelByLevel go through them once.
    for (int i = 0; i < count - 1; i++) {
        std::vector<THamMadde> lines;
        for (int part = i + 1; part < count; part++)
            if (!any(4))
                lines.push_back({.Stok = part,
                    .Recete = part < count - 1 ? part : -1,
                    .Miktar = double(1 + any(4)),
                    .SabitFire = double(any(1))});
        all.Recipe(i, lines, {double(any(3)), double(10 * any(3))});
    }
    // After the recipes, since these replace the suppliers. Whole numbers throughout, as the
    // expected lots are counted with integers.
    for (TStokMas& stock : all.Stoklar)
        stock.CariList[0].Kural = {double(any(1) * any(30)), double(any(12)), any(1) ? 'S' : 'K'};
    for (int i = 0, lines = 1 + any(20); i < lines; i++) {
        const int stock = any(count - 1);
        // Days run from -2 to 58, so some needs are late and have to be moved to day 0.
        all.Need(stock, any(60) - 2, any(50), stock < count - 1 ? stock : -1);
    }
    return all;
}

namespace {
// What is received are new orders only; open documents show up in what is left at the end of the
// day.
struct TExpectedDay {
    double needed = 0, lacking = 0, received = 0, left = 0;
};
}

// The same from the top to the bottom, with whole numbers and nothing shared.
static std::map<std::pair<int, int>, TExpectedDay> LevelByLevel(const TSample& all)
{
    // Needs by day for each stock. When the loop below reaches a stock, all products that use it
    // have been done, so its needs are complete.
    std::vector<std::map<int, double>> needs(all.Stoklar.size());
    for (const TPlanSatiri& line : all.Plan)
        if (line.Miktar > 0 || all.Stoklar[size_t(line.Stok)].ASGARI_STOK > 0)
            needs[size_t(line.Stok)][std::max(0, int(Start.daysTo(line.Tarih)))] += line.Miktar;
    std::map<std::pair<int, int>, TExpectedDay> days;
    for (int i = 0; i < int(all.Stoklar.size()); i++) {
        const TStokMas& stock = all.Stoklar[size_t(i)];
        const TSiparisKurali& rule = stock.CariList[0].Kural;
        double balance = stock.DEPBAK;
        // Before any document, so the first day with a need also takes in everything that is open
        // up to then.
        int last = -1000;
        for (const auto& [day, needed] : needs[size_t(i)]) {
            double workOrders = 0;
            // Each document counts once, on the first day of need that it is there for. One that
            // comes after the last need is left out.
            for (const TAcikBelgeler& open : stock.AcikBelgeler)
                if (Start.daysTo(open.Tarih) > last && Start.daysTo(open.Tarih) <= day) {
                    balance += open.Siparis + open.IsEmri + open.Talep;
                    // The materials of an open work order are still needed, so it counts for them
                    // as well as for the balance.
                    workOrders += open.IsEmri;
                }
            last = day;
            const double lacking = std::max(
                0., needed + (all.Ayarlar.MinimumStokBakiye ? stock.ASGARI_STOK : 0) - balance);
            auto received = qint64(lacking > 0 ? std::max(lacking, rule.MinSipMiktar) : 0);
            // Up to the next whole lot: 25 with lots of 10 become 30. The test for a lot above
            // zero stands before the remainder, which would divide by zero.
            while (received && rule.SiparisPolitika == 'S' && rule.LotSize > 0 && received % qint64(rule.LotSize))
                received++;
            balance += double(received) - needed;
            days[{i, day}] = {needed, lacking, double(received), balance};

            const double made = double(received) + workOrders;
            if (!stock.MAMULMU || made <= 0)
                continue;
            const int batch = int(stock.Uretim.BazMiktar);
            // Rounded up: 25 in batches of 10 are (25 + 9) / 10 = 3. Without a batch size the time
            // holds for any quantity.
            const qint64 batches = batch ? (qint64(made) + batch - 1) / batch : 1;
            for (const THamMadde& line : all.Receteler[size_t(i)].Hammaddeler)
                needs[size_t(line.Stok)][int(std::max(qint64(0), day - batches * qint64(stock.Uretim.Sure)))] +=
                    line.Miktar * made + line.SabitFire;
        }
    }
    return days;
}

// Relative for large numbers and absolute near zero, as quantities multiply from level to level.
static bool Same(double left, double right) { return std::abs(left - right) < 1e-6 * (1 + std::abs(right)); }

// Each day begins with what the day before has left; proposals and what they are for add up to it.
static bool AddsUp(const TSonuc& result)
{
    // Sums by stock and day, from the details for what is needed and received, and from the
    // proposals for what is ordered. All of them have to agree with the rows, whatever the
    // settings.
    std::map<std::pair<int, QDate>, double> needed, received, proposed;
    for (const TDetail& each : result.Detail) {
        needed[{each.Ham, each.HamTar}] += each.HamMik;
        received[{each.Ham, each.HamTar}] += each.IsEmMik;
    }
    for (const TMrpSip& each : result.MrpSip)
        proposed[{each.Stok, each.SipTar}] += each.SipMik;
    bool right = true;
    const TMRP* before = nullptr;
    for (const TMRP& row : result.MRP) {
        const std::pair key(row.Stok, row.Tarih);
        // What comes in on the day without the open work orders, so just what this run proposes.
        const double comes = row.BugunGiris() - row.DevIsEm;
        // A key without details or proposals gives 0 here, so a row that has quantities but
        // nothing behind them is found.
        right &= Same(proposed[key], comes) && Same(received[key], comes) && Same(needed[key], row.UretMik)
            && Same(row.BugunBakiye, row.DevBakiye() + comes - row.UretMik);
        // Rows of a stock have to stand together with rising days; the balance is handed on
        // unchanged, so it is compared exactly.
        if (before && before->Stok == row.Stok)
            right &= row.DevStok == before->BugunBakiye && before->Tarih < row.Tarih;
        before = &row;
    }
    return right;
}

static void AnyRecipes()
{
    // A fixed seed, so the number of a plan in a message leads to the same plan in the next run.
    std::mt19937 random(26);
    for (int i = 0; i < 300; i++) {
        TSample all = AnyPlan(random);
        all.Run();
        const auto expected = LevelByLevel(all);
        // With the same number of rows as expected days, and each row found among them, no day can
        // be missing.
        bool right = AddsUp(all.result) && all.result.MRP.size() == expected.size();
        for (const TMRP& row : all.result.MRP) {
            const auto day = expected.find({row.Stok, int(Start.daysTo(row.Tarih))});
            right &= day != expected.end() && Same(row.UretMik, day->second.needed)
                && Same(row.NetGerek, day->second.lacking) && Same(row.BugunGiris() - row.DevIsEm, day->second.received)
                && Same(row.BugunBakiye, day->second.left);
        }
        if (!right)
            std::printf("plan %d differs\n", i), failures++;

        // With everything at once: several suppliers and recipes, alternatives, loops.
        for (TStokMas& stock : all.Stoklar) {
            // LevelByLevel knows one supplier and no alternatives, so from here on only the sums
            // within the result are checked. The shares of 30, 70 and 20 are more than 100 on
            // purpose.
            stock.CariList[0].Oran = 30;
            stock.CariList.push_back(
                {.CariKodu = all.ids.Of("S2"), .Oran = 70, .Fason = random() % 2 == 0, .Kapasite = 50});
            stock.CariList.push_back({.CariKodu = all.ids.Of("S3"), .Oran = 20});
            stock.FORMUL_TOPLAMI = 3;
        }
        const int count = int(all.Stoklar.size());
        for (TRecete& recipe : all.Receteler)
            for (THamMadde& line : recipe.Hammaddeler) {
                // One letter of the four policies that Alternatives goes through.
                line.MrpAltPol = "BYOH"[random() % 4];
                line.PLOran = 60;
                line.Oncelik = int(random() % 3);
                // Any stock, even the product itself or one before it, so recipes can now lead
                // back to themselves.
                const int other = int(random() % unsigned(count));
                line.Alternatifler = {{.Stok = other,
                    .Recete = other < count - 1 ? other : -1,
                    .Oncelik = 1,
                    .Planlama_Orani = 40,
                    .Miktar = 2}};
            }
        for (TPlanSatiri& line : all.Plan)
            line.BAKIYE_KONTROL = random() % 2 == 0;
        all.Ayarlar.MamulKontrol = random() % 2 == 0;
        all.Ayarlar.KapasiteyeGoreSatici = random() % 2 == 0;
        all.Ayarlar.IsemMamul = all.Ayarlar.SatMusSip = random() % 2 == 0;
        all.Run();
        if (!AddsUp(all.result))
            std::printf("plan %d does not add up\n", i), failures++;
    }
}

int main()
{
    LevelsAndLeadTimes();
    WhatLiesInStock();
    UsedUpExactly();
    AbsurdTerms();
    Cancelled();
    Loops();
    Suppliers();
    DatesOfProposals();
    Subcontractors();
    Alternatives();
    Revisions();
    Families();
    FaultyTerms();
    ProposalsByOrder();
    AutomaticProducts();
    AnyRecipes();
    // The number of failures is the exit status, so zero means that all checks have held.
    return failures;
}
