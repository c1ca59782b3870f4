// What is made out of documents adds up to its sources, on every road, whole or in parts.
#include "module/bulk/engine/tools/period_end.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "module/invoice/posting/tests/waits_for.h"
#include "module/orders/engine/states/repricing.h"
#include <QScopedValueRollback>

// ---- Sums

using TSums = std::map<QString, double>;

// The numbers are given by their beginning: "S" sums up the sources and "N" what was made of them.
// Both sides come back under the same names, so AddUp can compare them field by field.
static TSums SumsOf(TAltFat kind, const QString& numbers, bool withheld)
{
    const QString of = QString("ftirsip='%1' and fatirs_no like '%2%'").arg(QChar(AltFatKod[kind])).arg(numbers);
    // Lines marked 'G' are left out. The comparison is "is distinct from", because a plain
    // inequality would drop the lines that have no mark at all.
    const QString lines =
        QString(" from %1 l where sthar_ftirsip='%2' and fisno like '%3%' and sthar_gckod is distinct from 'G'")
            .arg(KalemTablosu(kind))
            .arg(QChar(AltFatKod[kind]))
            .arg(numbers);
    // Opens the brackets that each caller closes with its own end of the statement. The coalesce
    // turns a missing document into 0, which then shows up as a difference and not as an empty
    // text.
    const auto number = [](const QString& sql) { return Value("select (coalesce(sum(" + sql).toDouble(); };
    const QString header = QString("),0))::text from %1 where ").arg(AltFatUstTablo[kind]) + of;
    // The second cost holds the withheld VAT here, so it is the only figure compared in this mode.
    if (withheld)
        return {{"withheld", number("fat_altm2" + header)}};
    return {{"total", number("geneltoplam" + header)}, {"VAT", number("kdv" + header)},
        {"first cost", number("fat_altm1" + header)}, {"second cost", number("fat_altm2" + header)},
        {"second quantity", number("sthar_gcmik2),0))::text" + lines)},
        {"levy",
            number("(select gekaptutar from tblkalemdetay d where d.refinckeyno=l.inckeyno and d.tablotipi="
                + QString::number(BelgeTipiGrubu(QChar(AltFatKod[kind]))) + ")),0))::text" + lines)}};
}

// What is still wrong. Whoever mends one takes its name away: a name too many fails as well.
static const std::map<QString, QString> kStillWrong;

// Saves the sources, takes the road and notes each field whose sum differs. The names are added to
// the list of the caller, who judges them after both modes have run.
static void AddUp(const TRoad& road, const QString& how, bool withheld, QStringList& wrong)
{
    const bool two = how == "two sources";
    QStringList sources{"S00000000000001"};
    if (two)
        sources += "S00000000000002";
    for (const QString& number : sources)
        SaveSource(road.from, number, withheld);
    // The sums are read before the road is taken, so nothing that a conversion does to its sources
    // can move the mark.
    TSums whole = SumsOf(road.from, "S", withheld);
    if (IsTransfer(road.to)) {  // which bears no VAT
        if (withheld)
            whole["withheld"] = 0;
        else
            whole["total"] -= std::exchange(whole["VAT"], 0);
    }
    // The first call takes 4 of each line, the second one what is left, which is 6. Both results
    // begin with "N" and are summed together.
    if (how == "parts")
        CHECK(road.take({sources, 4, "N00000000000001"}) && road.take({sources, 0, "N00000000000002"}));
    else if (!road.take({sources, 0, "N00000000000001"}))
        CHECK(
            two && road.take({{sources[0]}, 0, "N00000000000001"}) && road.take({{sources[1]}, 0, "N00000000000002"}));
    // The limit lies below half a kurus: noise of floating point passes, while a difference of
    // 0.01 is reported.
    for (const auto& [field, sum] : SumsOf(road.to, "N", withheld))
        if (std::fabs(sum - whole.at(field)) > 0.004) {
            wrong += field;
            // A difference that is listed as known is noted without being printed. Whether it
            // matches the list is decided at the end of main.
            if (!kStillWrong.contains(road.name + (", " + how)))
                std::printf(
                    "%s, %s: %s %g of %g\n", road.name, qPrintable(how), qPrintable(field), sum, whole.at(field));
        }
    Forget();
}

static void SaveWithFreeGoods(TAltFat kind, const QString& number)
{
    // The costs and the levy are cleared so that the discount alone shapes the total. It is an
    // amount for each piece, not a rate, and it counts for free pieces too: 22 times 5 is 110 off
    // 2,000.
    SaveSource(kind, number, false, [](TGnlFat& source) {
        source.Ust.Fat_AltM = {};
        TGnlKalem& line = *source.FGnlKalemler.IlkKalem();
        line.STra_GCMIK = 20;
        line.STra_MALFISK = 2;
        line.Isk_Flag = itTutar;
        line.STra_SatIsk = 5;
        line.KalemDetay.GEKAPTutar = 0;
    });
}

// Twenty for 100 and two on top, less 5 for each of them all, are 1,890 and VAT, in whatever parts they leave.
static void AmountOffFreeGoods()
{
    for (const TRoad& road : kRoads) {
        if (!road.inParts)
            continue;
        const QString source = "S00000000000001";
        SaveWithFreeGoods(road.from, source);
        // On the roads that use Take, the first part has 10 paid and both free pieces, which is
        // 1,000 less 60. The second has 10 paid ones, 1,000 less 50. Together they are 940 and
        // 950, or 1,890.
        CHECK(road.take({{source}, 10, "N00000000000001"}) && road.take({{source}, 0, "N00000000000002"}));
        Expect(road.name,
            QString("select trim_scale(sum(geneltoplam))::text from %1 where fatirs_no like 'N%' and ftirsip = '%2'")
                .arg(AltFatUstTablo[road.to])
                .arg(QChar(AltFatKod[road.to])),
            IsTransfer(road.to) ? "1890" : "2268");
        Forget();
    }
    SaveWithFreeGoods(afSIrs, "S00000000000001");
    // The same waybill serves both rounds, so each has to give back everything it took. In one
    // round the free goods leave first, in the other the paid ones.
    for (const bool freeFirst : {true, false}) {
        const auto some = [&](const TGnlKalem&, double pieces, double free) {
            return freeFirst ? std::pair(0.0, free) : std::pair(pieces, 0.0);
        };
        CHECK(OnOrderPage(afSIrs, afSFat, {{"S00000000000001"}, 0, "N00000000000001", {}, some})
            && OnOrderPage(afSIrs, afSFat, {{"S00000000000001"}, 0, "N00000000000002"}));
        Expect(
            "the free ones apart", "select trim_scale(sum(geneltoplam))::text from fatuirs where ftirsip='1'", "2268");
        Cancel("N00000000000001", afSFat);
        Cancel("N00000000000002", afSFat);
        // The query expects a single line. The parts must have been joined again, and the discount
        // must be 5 for each piece as before.
        Expect("given back", "select trim_scale(sthar_satisk)::text from sthar", "5");
    }
    Forget();
}

// Three tenths of 30.05 are 9.015, and six tenths 18.03.
static void ToTheLastKurus()
{
    SaveSource(afSSip, "S00000000000001", false);
    // The cost is set directly in the stored order, past the calculation of totals, because only
    // an amount with an odd last digit shows how shares are rounded.
    Database().run("update tblsipamas set fat_altm1=30.05");
    for (const auto& [quantity, number] :
        {std::pair{3, "N00000000000001"}, {3, "N00000000000002"}, {0, "N00000000000003"}})
        CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, double(quantity), number}));
    // Each part gets the rounded share of all taken so far, less what was charged before. Three
    // lamps give 9.015, rounded to 9.02. Six give 18.03, which leaves 9.01, and the last four get
    // 30.05 less 18.03, or 12.02. Rounding each alone would give 9.02 twice.
    Expect("three parts", "select string_agg(trim_scale(fat_altm1)::text,' ' order by fatirs_no) from fatuirs",
        "9.02 9.01 12.02");
    Forget();
}

// What is made of a source, or of two, charges its costs and its levy once, whichever of them is cancelled, and
// whatever joins the source meanwhile.
static void ChargedOnce()
{
    const QString first = "S00000000000001", second = "S00000000000002";
    for (const auto& [from, to] : {std::pair{afSIrs, afSFat}, {afAIrs, afAFat}, {afSSip, afSIrs}, {afSSip, afSFat}}) {
        // Costs and levy are set to the same amount and the discount of the second source is
        // removed. One expected text can then serve for both queries, and two sources behave
        // alike.
        const auto save = [&](const QString& number, double costs) {
            SaveSource(from, number, false, [&](TGnlFat& source) {
                if (IsWaybill(from))
                    source.Ust.Tipi = ftAcik;
                source.Ust.Gen_Isk[1].Oran = 0;
                source.Ust.Fat_AltM = {{costs, 0, 0}};
                source.FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar = costs;
            });
        };
        const auto make = [&](const QStringList& sources, double quantity, const char* number) {
            CHECK(OnOrderPage(from, to, {sources, quantity, number}));
        };
        // Looks at the costs in the headers and at the levies of the lines, in the order of the
        // document numbers. The invoice "I" that is made further down is left out by its first
        // letter.
        const auto expect = [&](const char* what, const char* charged) {
            Expect(what,
                "select string_agg(trim_scale(fat_altm1)::text,' ' order by fatirs_no) from fatuirs where fatirs_no"
                " like 'N%'",
                charged);
            Expect(what,
                "select string_agg(levy::text,' ' order by fisno) from (select fisno, trim_scale(sum(gekaptutar)) levy"
                " from sthar l join tblkalemdetay on refinckeyno=l.inckeyno where fisno like 'N%' group by 1) made",
                charged);
        };
        for (const bool two : {false, true}) {
            save(first, 30.05);
            if (two)
                save(second, 30.05);
            const QStringList sources = two ? QStringList{first, second} : QStringList{first};
            make(sources, 3, "N00000000000001");
            make(sources, 3, "N00000000000002");
            make(sources, 0, "N00000000000003");
            // Each source is rounded by itself and then added: twice 9.02 is 18.04. A share of the
            // common 60.10 would have been 18.03.
            expect("three parts", two ? "18.04 18.02 24.04" : "9.02 9.01 12.02");
            // Invoicing the second waybill must not change what the order believes it has charged,
            // so the figures expected below are the same for every pair.
            if (from == afSSip && to == afSIrs)  // it has its share, invoiced or not
                CHECK(WholeWaybill({{"N00000000000002"}, 0, "I00000000000001"}));
            // Only the first part is open again. The new document takes those 3 lamps and gets
            // what the others have not charged: 30.05 less 9.01 and 12.02 is 9.02. It stands last,
            // because it has the highest number.
            Cancel("N00000000000001", to);
            make(sources, 0, "N00000000000004");
            expect("the first again", two ? "18.02 24.04 18.04" : "9.01 12.02 9.02");
            Forget();
        }

        save(first, 30);
        make({first}, 4, "N00000000000001");
        // The source is loaded after 4 of its lamps have gone and gets a line as dear as the
        // first. The costs must not be spread anew over 2,000, so the rest still owes 30 less 12,
        // and the new line brings no levy.
        TSampleDocument source(from);
        CHECK(source.Load(qPrintable(first)));
        source.Line("STK-002", 10, 100);
        // The new line needs a number of its own, since the first already has 1.
        source.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = 2;
        CHECK(source.Save() || source.Tell());
        make({first}, 0, "N00000000000002");
        expect("one line more", "12 18");
        Forget();
    }
}

// Ordered at 10 % VAT, of which nine tenths are withheld; delivered at 20 %. Of 1,100 with their VAT that is 183.33.
static void WithheldOfTodaysVat()
{
    NameCosts(true);
    // The last order: half of 100.33 is 50.17, and half of 200.66 is 100.33.
    for (const auto& [included, price, withheld, expected] : {std::tuple(false, 100.0, 90.0, "-72 -108"),
             {true, 110.0, 90.0, "-66 -99"}, {false, 100.33, 50.17, "-40.13 -60.2"}}) {
        SaveSource(afSSip, "S00000000000001", true, [&](TGnlFat& order) {
            TGnlKalem& line = *order.FGnlKalemler.IlkKalem();
            // Only the order is set to 10 %, the card is left as it is. The share that was
            // withheld has to be carried over, not the amount: 90 of 100 becomes 180 of 200, in
            // parts of 72 and 108.
            line.STra_KDV = 10;
            line.STra_BF = line.Yed_Bf = price;
            order.Ust.KDV_Dahilmi = included;
            order.Ust.Fat_AltM[2] = -withheld;
        });
        for (const auto& [quantity, number] : {std::pair{4, "N00000000000001"}, {0, "N00000000000002"}})
            CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, double(quantity), number}));
        Expect(
            "withheld", "select string_agg(trim_scale(fat_altm2)::text,' ' order by fatirs_no) from fatuirs", expected);
        Forget();
    }
    // The title of the second cost goes back to insurance, as the tests that follow charge 20
    // under it.
    NameCosts(false);
}

// Two sources are picked, and the second one, without costs, gives nothing. The first one's costs come along.
static void OneOfTwo()
{
    for (const auto& [from, to] : {std::pair{afSSip, afSIrs}, {afSSip, afLokalDepo}, {afSIrs, afSFat}}) {
        for (const char* number : {"S00000000000001", "S00000000000002"})
            SaveSource(from, number, false, [](TGnlFat& source) {
                source.Ust.Gen_Isk[1].Oran = 0;
                if (source.Ust.FatIrs_No.endsWith('2'))
                    source.Ust.Fat_AltM = {};
            });
        // The page lists both orders, and the lines of the second are thrown out afterwards. This
        // is the case where a header could lose its costs, because more sources were picked than
        // are used.
        CHECK(OnOrderPage(from, to, {{"S00000000000001", "S00000000000002"}, 0, "N00000000000001", "S00000000000001"}));
        // The distinct joins equal pairs, so the answer is a single pair even if a road stores
        // more than one header.
        Expect("one of two",
            "select string_agg(distinct trim_scale(fat_altm1)||' '||trim_scale(fat_altm2),', ') from tblfatuirs where"
            " fatirs_no like 'N%'",
            "30 20");
        Forget();
    }
}

// Between the look at an order and the save somebody else delivers from it.
static void TwoUsers()
{
    SaveSource(afSSip, "S00000000000001", false);
    TSampleDocument order(afSSip), waybill(afSIrs);
    CHECK(order.Load("S00000000000001"));
    TGnlKalem& line = *order.fat.FGnlKalemler.IlkKalem();
    // Plays the part of a user who has an order open. Read notes what is there, TakeLine what he
    // wants, and CheckUntouched compares with the database right before a save.
    TSourceParts parts(waybill.fat, afSSip);
    parts.Read(order.fat.FGnlKalemler.KlmList(), true);
    line.STra_GCMIK = 3;
    parts.TakeLine(line, line.IncKeyNo);
    // Nothing has happened yet, so this must pass. It proves that the refusal below comes from the
    // other delivery.
    parts.CheckUntouched();
    // Three and three are well within the ten that were ordered. The change alone has to be enough
    // for a refusal, not a lack of goods.
    CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, 3, "N00000000000001"}));
    CHECK_RAISES(EKorvanWarning, parts.CheckUntouched());
    Forget();
}

// One lamp and one chair were ordered, and more may be delivered. Who takes a lamp beyond that is refused when somebody
// has taken one since he saw the order, and by nothing else.
static void MoreThanOrdered()
{
    // The two parameters are needed together: one lets deliveries exceed the order, the other
    // counts goods moved to another warehouse apart. Both are reset at the end of this test.
    Database().run("update tblsfatuprm set c_yedek6='E', dat_tesayri='E'");
    RefreshFatParams();
    // Each case holds the changes to the order's lines made before it is looked at, and those made
    // between the look and the check. An empty text means that there is no change.
    const struct {
        const char *before, *meanwhile;
        bool isRefused;
    } cases[] = {{"", "firma_dovtut = 1 where stok_kodu = 'STK-001'", true},
        {"", "firma_dovtut = 3 where stok_kodu = 'STK-002'", false},
        {"firma_dovtut = 0.3, f_yedek3 = 0.1 where stok_kodu = 'STK-001'", "",
            false}};  // 0.1 went to another warehouse
    // The text goes straight into an update and carries its own condition. An empty one has to be
    // skipped, since the statement would not be complete.
    const auto change = [](const QString& columns) {
        if (!columns.isEmpty())
            Database().run(("update tblsipatra set " + columns).toStdString());
    };
    for (const auto& [before, meanwhile, isRefused] : cases) {
        SaveSource(afSSip, "S00000000000001", false, [](TGnlFat& order) {
            order.Ust.Fat_AltM = {};
            TGnlKalem& lamp = *order.FGnlKalemler.IlkKalem();
            lamp.STra_GCMIK = 1;
            lamp.STra_GCMIK2 = lamp.KalemDetay.GEKAPTutar = 0;
            // The chair is copied from the lamp after its levy and second quantity were cleared,
            // and differs in its stock and its line number. A change to it must not touch what the
            // user has taken.
            TGnlKalem chair = lamp;
            chair.STra_KOD = "STK-002";
            chair.STra_SIPKONT = 2;
            order.FGnlKalemler.KalemEkleDuzelt(chair, nullptr, true);
        });
        change(before);
        TSampleDocument order(afSSip), waybill(afSIrs);
        CHECK(order.Load("S00000000000001"));
        TSourceParts parts(waybill.fat, afSSip);
        parts.Read(order.fat.FGnlKalemler.KlmList(), false);
        TGnlKalem& lamp = *order.fat.FGnlKalemler.IlkKalem();
        parts.TakeLine(lamp, lamp.IncKeyNo);
        // The look is over here, and only a change to the lamp may matter now. The chairs are
        // overdrawn in the second case, and in the third nothing changes at all, so both have to
        // pass.
        change(meanwhile);
        bool refused = false;
        try {
            parts.CheckUntouched();
        } catch (const EKorvanWarning&) {
            refused = true;
        }
        // The printf gives the number of characters, at least the line break, so its negation is
        // false. The check fails just as it should, but the case is named first.
        CHECK(refused == isRefused || !std::printf("%s%s\n", before, meanwhile));
        Forget();
    }
    Database().run("update tblsfatuprm set c_yedek6='H', dat_tesayri='H'");
    RefreshFatParams();
}

// Where waybills are owed, a part that is invoiced changes nothing in what the customer owes.
static void OwedWaybill()
{
    Database().run("update tblsfatuprm set irs_cari='E'");
    RefreshFatParams();
    SaveSource(afSIrs, "S00000000000001", false);
    const QString owed = "select string_agg(trim_scale(borc)::text,' ' order by borc) from cahar";
    // VAT of 20 % falls on the goods and the levy, which makes 1,060 into 1,272. The costs of 50
    // are added without VAT.
    Expect("waybill", owed, "1322");
    CHECK(OnOrderPage(afSIrs, afSFat, {{"S00000000000001"}, 4, "N00000000000001"}));
    // Four tenths are 424 with VAT, or 508.8, and 20 of costs. The other six are 763.2 and 30.
    // Together they are 1,322 as before.
    Expect("invoice and the rest", owed, "528.8 793.2");
    Database().run("update tblsfatuprm set irs_cari='H'");
    RefreshFatParams();
    Forget();
}

// The end of a period leaves of an order what its deliveries have not taken: levies go with all pieces, costs with
// those that are paid.
static void CarriedOver()
{
    for (const int free : {0, 2}) {
        SaveSource(afSSip, "S00000000000001", false,
            [&](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->STra_MALFISK = free; });
        CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, 4, "N00000000000001"}));
        CarryOrdersOver(Today());
        // The costs go by paid pieces. Four of ten have left, so 18 of 30 and 12 of 20 stay,
        // whether or not there were free goods in the order.
        Expect("freight and insurance", "select trim_scale(fat_altm1) || ' ' || trim_scale(fat_altm2) from tblsipamas",
            "18 12");
        // With two free pieces the levy would be spread over twelve, so these figures hold only
        // without them: six tenths of 60 are 36, and of 2 cases 1.2.
        if (!free)
            Expect("levy and cases",
                "select trim_scale(gekaptutar) || ' ' || trim_scale(sthar_gcmik2) from tblsipatra l"
                " join tblkalemdetay on refinckeyno = l.inckeyno and tablotipi = 2",
                "36 1.2");
        CHECK(SharesAddUp("carried over"));
        Forget();
    }
    SaveSource(afSSip, "S00000000000001", false);  // free goods that nobody ordered come on top of it
    CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, 4, "N00000000000001"}));
    // Seven pieces went out and three of them were free, so only four count against the order. Six
    // are still to come, with 18 of the 30.
    Database().run("update tblsthar set sthar_gcmik = 7, sthar_malfisk = 3");
    CarryOrdersOver(Today());
    Expect("still to come",
        "select trim_scale(sthar_gcmik) || ' ' || trim_scale(fat_altm1) from tblsipatra, tblsipamas", "6 18");
    Forget();
}

// Takes the assignments of an update as text and applies them to sales and purchases alike.
// Nothing is undone by itself, so each test that uses it sets the old values again at its end.
static void SetParameters(const char* values)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run(std::string("update ") + table + " set " + values);
    RefreshFatParams();
}

// Whoever charges other costs in an invoice leaves the difference to the rest of the waybill, at once.
static void OtherCosts()
{
    SetParameters("irs_cari='E'");
    for (const TAltFat kind : {afSIrs, afAIrs}) {
        const TAltFat billing = kind == afSIrs ? afSFat : afAFat;
        SaveSource(kind, "S00000000000001", false, [](TGnlFat& waybill) {
            waybill.Ust.Tipi = ftAcik;
            waybill.FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar = 0;
        });
        // Sales are owed on one side and purchases on the other, so the sum of the two columns
        // serves both kinds.
        const QString owed = "select string_agg(trim_scale(borc+alacak)::text,' ' order by borc+alacak) from tblcahar";
        CHECK(OnOrderPage(kind, billing, {{"S00000000000001"}, 4, "N00000000000001"}));
        // Without a levy the waybill is worth 1,200 and 50 of costs. Four tenths of 1,250 are 500,
        // which leaves 750.
        Expect("a part is invoiced", owed, "500 750");
        TSampleDocument invoice(billing);
        CHECK(invoice.Load("N00000000000001"));
        // The part charges 8 more than its share, so it grows to 508 and the rest has to shrink to
        // 742 without being opened. The sum remains 1,250, and cancelling the invoice has to bring
        // that back in one amount.
        invoice.fat.Ust.Fat_AltM[1] = 20;  // of 30, in place of 12
        CHECK(invoice.Save() || invoice.Tell());
        Expect("with other costs", owed, "508 742");
        Cancel("N00000000000001", billing);
        Expect("cancelled", owed, "1250");
        Forget();
    }
    SetParameters("irs_cari='H'");
}

// Ten lamps for 1,000 with costs of 30, and 20 more or nine tenths of the VAT withheld. Four are invoiced, then the
// price doubles. At each step the customer owes what the documents say, and the header has the totals of the whole,
// invoiced or not.
struct TDivided {
    const char* name;
    TAltFat kind = afSIrs;
    struct {
        double whole, part, rest, dearWhole, dearPart, dearRest;
    } amounts;
    bool foreign = false;  // 10 dollars a lamp, at a rate of 10 and then of 20
    bool withheld = false, vatInside = false;
};

// The rate matters only for waybills in a foreign currency, where 500 at a rate of 10 has to be
// booked as 50 as well.
struct TOwed {
    double amount, rate = 10;
};

// The steps build on each other: each starts from the books that the last one left. When several
// messages are printed, the first is the one to look at.
static void DivideWaybill(const TDivided& each)
{
    const auto& amounts = each.amounts;
    const TOwed whole{amounts.whole}, part{amounts.part}, rest{amounts.rest}, dearWhole{amounts.dearWhole, 20},
        dearPart{amounts.dearPart, 20}, dearRest{amounts.dearRest, 20};
    const TAltFat billing = each.kind == afSIrs ? afSFat : afAFat;
    const QString waybill = "S00000000000001";
    // Compares two things at each step: the amounts owed, one for each part, and the total that
    // the header of the waybill shows. An amount in local currency has no second figure, which the
    // nullif in the query takes care of.
    const auto expect = [&](const char* step, const std::vector<TOwed>& owed, const TOwed& all) {
        QStringList rows;
        for (const TOwed& one : owed)
            rows += QString::number(one.amount) + (each.foreign ? '/' + QString::number(one.amount / one.rate) : "");
        rows.sort();
        const QString wanted = rows.join(", ") + " of " + QString::number(all.amount),
                      found = Rows("trim_scale(borc+alacak)||coalesce('/'||trim_scale(nullif(doviz_tutar,0)),'')",
                                  "tblcahar")
            + " of "
            + Value("select string_agg(distinct trim_scale(geneltoplam)::text,' ') from tblfatuirs where fatirs_no='"
                + waybill + "'");
        // The comma ties the count to the message, so both belong to the condition although there
        // are no braces.
        if (found != wanted)
            std::printf(
                "%d, %s, %s: %s instead of %s\n", each.kind, each.name, step, qPrintable(found), qPrintable(wanted)),
                failures++;
    };
    const auto invoice = [&](double quantity, const char* number) {
        CHECK(OnOrderPage(each.kind, billing, {{waybill}, quantity, number}));
    };
    // Buying and selling get the same rate, so that sales and purchases can share their expected
    // amounts.
    const auto setRate = [](const char* rate) {
        Database().run(std::string("update doviz set dov_alis=") + rate + ", dov_satis=" + rate);
    };

    NameCosts(each.withheld);
    setRate("10");
    SaveSource(each.kind, waybill, each.withheld, [&](TGnlFat& made) {
        made.Ust.Tipi = ftAcik;
        made.Ust.KDV_Dahilmi = each.vatInside;
        TGnlKalem& line = *made.FGnlKalemler.IlkKalem();
        line.KalemDetay.GEKAPTutar = 0;
        // The flag serves as the number of the currency, 1 or 0. Ten dollars at a rate of 10 are
        // 100, the price that the lamps have anyway.
        line.STra_DOVTIP = each.foreign;
        line.STra_DOVFIAT = each.foreign ? 10 : 0;
    });
    expect("saved", {whole}, whole);
    invoice(4, "N00000000000001");
    expect("a part is invoiced", {part, rest}, whole);
    TSampleDocument again(each.kind);
    CHECK(again.Load(qPrintable(waybill)));
    // The same object is saved twice. The first save must neither spread the costs again nor leave
    // the object with amounts that would spoil the second.
    for (const char* step : {"saved again", "saved once more"}) {
        CHECK(again.Save() || again.Tell());
        expect(step, {part, rest}, whole);
    }
    Cancel("N00000000000001", billing);
    expect("cancelled", {whole}, whole);

    invoice(4, "N00000000000001");
    setRate("20");
    // A foreign waybill becomes dearer through the rate of 20, a local one through the second
    // price of the card, which DividedWaybills has set to 200. Either way 100 turns into 200.
    const TRepriced repriced = Reprice(
        {.kind = each.kind, .priceKind = each.foreign ? pkLineCurrency : pkCard1 + 1, .rateDate = Today()});
    // Only the waybill may be repriced. The invoice of the four lamps has to stay at 500, or what
    // its case says.
    CHECK(repriced.documents == 1 && repriced.problems.isEmpty());
    expect("new price", {part, dearRest}, dearWhole);
    if (each.withheld) {
        CHECK(again.Load(qPrintable(waybill)));
        // Six lamps at 200 bear 240 of VAT, and nine tenths of it are 216. The amount typed is
        // that of the open rest, while the header must go on showing the whole.
        again.fat.Ust.Fat_AltM[2] = -216;  // of 240 for six lamps
        CHECK(again.Save() || again.Tell());
        expect("withheld anew", {part, dearRest}, dearWhole);
    }
    invoice(0, "N00000000000002");
    expect("the rest is invoiced", {part, dearRest}, dearWhole);
    Cancel("N00000000000002", billing);
    expect("the rest is open again", {part, dearRest}, dearWhole);
    {
        TSampleDocument open(each.kind);
        // The same rest is now invoiced by the conversion of whole waybills, under the number that
        // was just given free. It has to arrive at the same amounts as the order page.
        TGnlFatNo number = "N00000000000002";
        TFaturaDocNumber next(&open.errors);
        CHECK((open.Load(qPrintable(waybill)) && open.fat.Irs_Fat(number, billing, &next, Today(), Today(), false, 0))
            || open.Tell());
    }
    expect("the rest is invoiced whole", {part, dearRest}, dearWhole);
    Cancel("N00000000000001", billing);
    // The four lamps that come back join a waybill with the new price, so they are now owed at it:
    // 980 in place of 500 in the first case. The invoice for the rest is untouched.
    expect("only the rest is invoiced", {dearPart, dearRest}, dearWhole);
    Cancel("N00000000000002", billing);
    expect("both are cancelled", {dearWhole}, dearWhole);
    TSampleDocument stored(each.kind);
    // After all the cancelling there must be one line again, not one for each part.
    CHECK(stored.Load(qPrintable(waybill)) && stored.fat.FGnlKalemler.KalemAdedi() == 1);
    // The totals are calculated anew from the joined line. That they agree with the expected whole
    // shows that the stored total was not just carried along.
    stored.fat.ToplamOlustur({.first = false});
    CHECK(stored.fat.Ust.GenelToplam == dearWhole.amount);
    Forget();
}

// Four lamps and four of ten chairs are invoiced, and the chairs become the first line. The paper had a kurus more of
// VAT. Whoever opens the waybill and changes nothing leaves it all as it is, and the parts find together again.
static void OpenedWaybill()
{
    QChar& serials = const_cast<TG_VClass&>(NeededSession().Company()).SeriTakibi;
    // Puts the old value back when the test is left. The parameters further down are plain rows in
    // the database and have to be reset by hand.
    const QScopedValueRollback unsorted(serials, QChar('H'));  // they allow no order
    SetParameters("siralama_turu='I'");
    SaveSource(afSIrs, "S00000000000001", false, [](TGnlFat& waybill) {
        waybill.FGnlKalemler.IlkKalem()->STra_GCMIK = 4;
        TGnlKalem chairs;
        CHECK(waybill.KalemBulVeGetir("STK-002", 1, true, chairs, nullptr));
        chairs.STra_GCMIK = 10;
        chairs.STra_BF = chairs.Yed_Bf = 50;
        chairs.DEPO_KODU = 1;
        chairs.STra_SatIsk = 7;
        waybill.FGnlKalemler.KalemEkleDuzelt(chairs, nullptr, true);
    });
    // The stored header no longer agrees with its lines. A save that calculates the totals anew
    // would lose the 0.01, which is what the comparisons below would show.
    Database().run("update tblfatuirs set kdv=kdv+0.01, geneltoplam=geneltoplam+0.01");
    // The version and the time and user of the last change differ after each save, so they are
    // taken out of the header. Everything else has to be equal, column by column.
    const auto stored = [] {
        return Rows("stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_nf)", "tblsthar where sthar_ftirsip='3'")
            + Value("select (to_jsonb(h)-'surum'-'duzeltmetarihi'-'duzeltmeyapankul')::text from tblfatuirs h where "
                    "ftirsip='3'");
    };
    const QString before = stored();
    // This takes all four lamps but only four of the ten chairs. Six chairs are left, and so the
    // first line is gone from the open part.
    CHECK(OnOrderPage(afSIrs, afSFat, {{"S00000000000001"}, 4, "N00000000000001"}));
    const QString rest = stored();
    TSampleDocument waybill(afSIrs);
    CHECK(waybill.Load("S00000000000001"));
    for (const char* time : {"once", "twice"}) {
        // Imitates a form: the totals are built, but the header that is posted is the one the user
        // has seen. Without putting it back, the calculated VAT would replace that of the paper.
        const TUstBilgiler shown = waybill.fat.Ust;
        waybill.fat.ToplamOlustur();
        waybill.fat.Ust = shown;
        TFaturaDocNumber number(&waybill.errors);
        CHECK(waybill.fat.HesaplaraIsle(&number) || waybill.Tell());
        if (stored() != rest)
            std::printf("%s:\n%s\n%s\n", time, qPrintable(rest), qPrintable(stored())), failures++;
    }
    // The lamps and the four chairs come back. Order of the lines, quantities and the odd 0.01
    // have to be as they were before the invoice.
    Cancel("N00000000000001");
    if (stored() != before)
        std::printf("together:\n%s\n%s\n", qPrintable(before), qPrintable(stored())), failures++;
    SetParameters("siralama_turu='G'");
    Forget();
}

// Where the customer pays a quarter in 30 days and the rest in 90, so he does for what is left.
static void OwedInInstalments()
{
    SetParameters("irs_cari='E', caride_bolunsun='E', vade_gun='H', vade_tar='H'");
    SaveWaybill("S00000000000001", {{"STK-001", 10, 100}}, "120001", [](TGnlFat& waybill) {
        waybill.DueDates.CarideBolunsun = true;
        // The second array holds the days and the first the weights, here 1 and 3. Of 1,200 that
        // is 300 in 30 days and 900 in 90.
        waybill.Ust.Bolor[1] = 1, waybill.Ust.Gunler[1] = 30;
        waybill.Ust.Bolor[2] = 3, waybill.Ust.Gunler[2] = 90;
    });
    const QString owed = "select string_agg(trim_scale(borc)||' in '||vade_tarihi::date-tarih::date,', ' order by borc)"
                         " from tblcahar";
    CHECK(OnOrderPage(afSIrs, afSFat, {{"S00000000000001"}, 4, "N00000000000001"}));
    // Both parts are split by the same weights: four tenths are 480, or 120 and 360, and the rest
    // of 720 is 180 and 540.
    const char* const rest = "120 in 30, 180 in 30, 360 in 90, 540 in 90";
    Expect("invoice and the rest", owed, rest);
    CHECK(Confirm(afSIrs, "S00000000000001"));
    Expect("the rest is saved again", owed, rest);
    // The due dates stored with the waybill still describe the whole. The parts are worked out of
    // them, so they have to survive the save of a rest.
    Expect("the whole",
        "select string_agg(trim_scale(tutar)::text,' ' order by sirano) from tblfatuvade where fkod='3'", "300 900");
    Cancel("N00000000000001");
    Expect("the waybill again", owed, "300 in 30, 900 in 90");
    SetParameters("irs_cari='H', caride_bolunsun='H'");
    Forget();
}

// Invoices one stock of a waybill, where the order page would take the same quantity of each line.
// The waybill must have an open line of that stock, because the search below deletes lines until
// it stands first.
static void BillStock(
    TAltFat kind, const char* stock, double quantity, const char* number, const char* waybill = "S00000000000001")
{  // its first line
    TSampleDocument d(kind);
    CHECK(d.Load(waybill));
    TGnlKalemler& lines = d.fat.FGnlKalemler;
    while (lines.IlkKalem()->STra_KOD != stock)
        CHECK(lines.KalemSil(0));
    // What remains behind the wanted line goes too. This only touches the document in memory, and
    // the stored waybill keeps its other lines.
    while (lines.KalemAdedi() > 1)
        CHECK(lines.KalemSil(1));
    lines.IlkKalem()->STra_GCMIK = quantity;
    TFaturaDocNumber next(&d.errors);
    TXQuery q;
    TGnlFatNo wanted = number, slip;
    const TAltFat billing = kind == afSIrs ? afSFat : afAFat;
    // The conversion leaves an unfinished invoice, so it is confirmed by its number before the
    // next step counts on it.
    CHECK((d.fat.IrsParcali_Fat(billing, wanted, &next, Today(), slip, q) && Confirm(billing, number)) || d.Tell());
}
static void BillLamps(double quantity, const char* number) { BillStock(afSIrs, "STK-001", quantity, number); }

// Two chairs at 100, and ten lamps at 100 of which a tenth is off. Two invoices take the lamps. Then the waybill gets
// three more, at 150, and another date. Each line keeps its place, its discount and its note, whoever gives it back
// first.
static void LinesOfOneStock()
{
    SetParameters("irs_cari='E', c_yedek3='E'");
    SaveWaybill("S00000000000001", {{"STK-002", 2, 100}, {"STK-001", 10, 100}}, "120001", [](TGnlFat& waybill) {
        waybill.FGnlKalemler.IlkKalem()->KalemGenIskOran[1] = -1;
        waybill.FGnlKalemler.SonKalem()->KalemGenIskOran[1] = 10;
        waybill.FGnlKalemler.SonKalem()->KalemSatirAc.Aciklamalar[1] = "kırılır";
    });
    // The amounts owed change with each step, but the header of the waybill must show 1,860 each
    // time: 200 and 900 and 450 are 1,550, and VAT of 20 % comes on top. Invoices are left out of
    // the second query.
    const auto expect = [](const char* step, const char* owed) {
        Expect(step, "select string_agg(trim_scale(borc)::text,' ' order by borc) from tblcahar", owed);
        Expect(step, "select string_agg(distinct trim_scale(geneltoplam)::text,' ') from tblfatuirs where ftirsip<>'1'",
            "1860");
    };
    BillLamps(4, "N00000000000001");
    BillLamps(6, "N00000000000002");
    BillStock(afSIrs, "STK-002", 2, "N00000000000003");
    {
        TSampleDocument waybill(afSIrs);
        CHECK(waybill.Load("S00000000000001"));
        // Nothing is open any more, so a save has to be refused, and for this reason. The text of
        // the message is checked so that another error does not pass for it.
        CHECK(!waybill.Save() && waybill.errors.HataMesajiGetir().contains("faturalanmış"));
    }
    Expect("all is invoiced",
        "select string_agg(distinct trim_scale(geneltoplam)::text,' ') from tblfatuirs where ftirsip='E'", "1320");
    Cancel("N00000000000003");
    {
        TSampleDocument waybill(afSIrs);
        CHECK(waybill.Load("S00000000000001"));
        // The date moves while ten lamps are with their invoices. What they give back later has to
        // take the new date, which the query for days checks.
        waybill.fat.Ust.Tarih = waybill.fat.Ust.Tarih.addDays(-2);
        waybill.Line("STK-001", 3, 150);
        waybill.fat.FGnlKalemler.SonKalem()->KalemGenIskOran[1] = -1;
        CHECK(waybill.Save() || waybill.Tell());
    }
    // Four lamps at 90 are 432 with VAT, and six are 648. The open part has the chairs and the new
    // lamps: 650, or 780 with VAT.
    expect("three more", "432 648 780");
    Cancel("N00000000000001");
    // The 432 go back to the open part, which makes 1,212. The other invoice is not touched.
    expect("four are given back", "648 1212");
    Cancel("N00000000000002");
    expect("all are", "1860");
    // Four and six lamps are one line of ten again, with the note. The three at 150 are the same
    // stock but stay apart.
    Expect("lines",
        "select string_agg(concat_ws(' ',trim_scale(sthar_gcmik),trim_scale(sthar_bf),aciklama1),', ' order by "
        "sthar_bf,sthar_gcmik) from tblsthar l left join tblssatirac a on sirano=sira and fatno=fisno and bgtip='3'",
        "2 100, 10 100 kırılır, 3 150");
    Expect("days",
        "select count(distinct day) from (select tarih from tblfatuirs union all select sthar_tarih from tblsthar) q "
        "(day)",
        "1");
    // Three lines need three different numbers, in both columns. A part that comes back must not
    // bring a number that a new line has taken meanwhile.
    Expect("numbers", "select count(distinct stra_irskont)||' '||count(distinct sira) from tblsthar", "3 3");
    SetParameters("irs_cari='H', c_yedek3='H'");
    Database().run("delete from tblssatirac");
    Forget();
}

// Ten lamps at 100 and ten chairs at 50, with a discount on all. The lamps are invoiced. Then come ten lamps at 100 of
// which 30 % are off, and with them the header shows an average. What was invoiced keeps its own rate, whichever
// invoice is cancelled first; a rate that is typed for all counts for it as well.
static void DiscountsOfTheirOwn()
{
    // The expected amounts are written out for each case, smallest first. At 10 % the lamps are
    // 900 and the chairs 450, which gives 1,080 and 540 with VAT. The second rate makes them 1,120
    // and 560.
    SetParameters("irs_cari='E'");
    const QString owed = "select string_agg(trim_scale(borc+alacak)::text,' ' order by borc+alacak) from tblcahar",
                  whole = "select string_agg(distinct trim_scale(geneltoplam)::text,' ') from tblfatuirs where ftirsip"
                          " not in ('1','2')";
    const struct {
        double rate;  // 10 %, or 100 of 1,500
        bool lampsFirst;
        const char *lampsInvoiced, *oneMore, *chairsInvoiced, *oneCancelled, *all;
    } cases[] = {{10, true, "540 1080", "1080 1380", "540 840 1080", "540 1920", "2460"},
        {100 / 15.0, false, "560 1120", "1120 1400", "560 840 1120", "1120 1400", "2520"}};
    // Goes through the three general discounts in turn. The second one is tried on purchases, so
    // that both kinds are covered without doubling the cases.
    for (int number = 1; number <= 3; number++)
        for (const auto& each : cases) {
            const TAltFat kind = number == 2 ? afAIrs : afSIrs, billing = number == 2 ? afAFat : afSFat;
            const char *const lamps = "N00000000000001", *const chairs = "N00000000000002";
            SaveWaybill(
                "S00000000000001", {{"STK-001", 10, 100}, {"STK-002", 10, 50}}, "120001",
                [&](TGnlFat& made) { made.Ust.Gen_Isk[number].Oran = each.rate; }, kind);
            BillStock(kind, "STK-001", 10, lamps);
            Expect("lamps are invoiced", owed, each.lampsInvoiced);
            TSampleDocument waybill(kind);
            CHECK(waybill.Load("S00000000000001"));
            waybill.Line("STK-001", 10, 100);
            waybill.fat.FGnlKalemler.SonKalem()->KalemGenIskOran[number] = 30;
            CHECK(waybill.Save() || waybill.Tell());
            // The new lamps at 30 % off are 700, or 840 with VAT. Together with the open chairs
            // that is 1,380 or 1,400. The invoiced lamps must not follow the average rate that the
            // header now has.
            Expect("one line more", owed, each.oneMore);
            Expect("the whole", whole, each.all);
            BillStock(kind, "STK-002", 10, chairs);
            Expect("chairs are invoiced", owed, each.chairsInvoiced);
            Cancel(each.lampsFirst ? lamps : chairs, billing);
            // What comes back joins the new lamps in the open part: the lamps give 840 and 1,080,
            // or 1,920. In the second case it is the chairs, 840 and 560, or 1,400.
            Expect("one is cancelled", owed, each.oneCancelled);
            Cancel(each.lampsFirst ? chairs : lamps, billing);
            Expect("both are", owed, each.all);

            BillStock(kind, "STK-002", 10, chairs);
            CHECK(waybill.Load("S00000000000001"));
            // The rate is typed while the chairs are invoiced. After their return all three lines
            // have it, also the one with 30 % of its own: 2,500 less a fifth is 2,000, or 2,400
            // with VAT.
            waybill.fat.Ust.Gen_Isk[number].Oran = 20;
            CHECK(waybill.Save() || waybill.Tell());
            Cancel(chairs, billing);
            Expect("20 % off all", owed, "2400");
            Forget();
        }
    SetParameters("irs_cari='H'");
}

// Four of ten lamps for 1,000 are invoiced, with their share of 50 more. Then the rest of the waybill is deleted, or
// the invoice with its part. What stays has totals of its own, and is owed as such. Its number is not given again.
static void DeletedParts()
{
    SetParameters("irs_cari='E'");
    const QString waybill = "S00000000000001";
    for (const TAltFat kind : {afSIrs, afAIrs})
        for (const bool rest : {true, false}) {
            const TAltFat billing = kind == afSIrs ? afSFat : afAFat;
            SaveSource(kind, waybill, false, [](TGnlFat& made) {
                made.Ust.Tipi = ftAcik;
                made.FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar = 0;
            });
            CHECK(OnOrderPage(kind, billing, {{waybill}, 4, "N00000000000001"}));
            if (rest)
                Cancel(qPrintable(waybill), kind);
            TSampleDocument invoice(billing);
            // The last argument decides about the part behind the invoice. Where the rest was
            // deleted the part has to come back as a waybill, otherwise it goes together with its
            // invoice.
            CHECK((invoice.Load("N00000000000001")
                      && invoice.fat.Iptal(nullptr, true, false, true, rest ? fiFromDorbex : fiDeleteAll))
                || invoice.Tell());
            // One header is left, and it must no longer show the whole: four lamps are 480 and 20
            // of costs, six are 720 and 30. The amount owed has to be the same.
            Expect(rest ? "invoiced part" : "rest",
                "select concat_ws(' ',trim_scale(geneltoplam),trim_scale(fat_altm1),trim_scale(fat_altm2),(select"
                " trim_scale(sum(borc+alacak)) from tblcahar)) from tblfatuirs",
                rest ? "500 12 8 500" : "750 18 12 750");
            // Invoicing all that stayed proves that the quantities are right as well as the
            // totals.
            CHECK(OnOrderPage(kind, billing, {{waybill}, rest ? 4.0 : 6.0, "N00000000000002"}));
            // The old number is asked for once more while a document still bears it or did so. Two
            // different numbers have to be found afterwards.
            SaveSource(kind, waybill, false);
            Expect("numbers", "select count(distinct fatirs_no)::text from tblfatuirs where ftirsip not in ('1','2')",
                "2");
            Forget();
        }
    SetParameters("irs_cari='H'");
}

// Four of ten ordered lamps are invoiced, and of the other six two are delivered. The waybill bears the costs of six,
// and the rest of the order those of four. So it is with VAT that is withheld.
static void ShortenedWaybill()
{
    const QString order = "S00000000000001", waybill = "N00000000000001";
    for (const bool withheld : {false, true})
        for (const auto& [from, kind, billing] : {std::tuple(afSSip, afSIrs, afSFat), {afASip, afAIrs, afAFat}})
            for (const bool savedBefore : {false, true}) {
                NameCosts(withheld);
                SaveSource(from, order, withheld,
                    [](TGnlFat& made) { made.FGnlKalemler.IlkKalem()->KalemDetay.GEKAPTutar = 0; });
                CHECK(OnOrderPage(from, kind, {{order}, 0, waybill}));
                CHECK(OnOrderPage(kind, billing, {{waybill}, 4, "I00000000000001"}));
                // Half of the runs open and save the rest before it is shortened. That save must
                // not change how the costs are divided later.
                CHECK(!savedBefore || Confirm(kind, waybill));
                TSampleDocument shorter(kind);
                CHECK(shorter.Load(qPrintable(waybill)));
                // Has to be made before the quantity changes, as Follow measures the change
                // against what was there at this moment.
                const TTakenCosts costs(shorter.fat);
                shorter.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 2;
                CHECK(costs.Follow());
                CHECK(shorter.Save() || shorter.Tell());
                CHECK(OnOrderPage(from, kind, {{order}, 0, "N00000000000002"}));
                // The first waybill stands for 4 invoiced and 2 open lamps, so it bears six
                // tenths: 18 of 30 and 12 of 20, or 108 of 180. The distinct is there because its
                // two parts show the same costs.
                Expect("shortened",
                    "select string_agg(distinct concat_ws(' ',right(fatirs_no,1),trim_scale(fat_altm1),"
                    "trim_scale(fat_altm2)),', ') from tblfatuirs where fatirs_no like 'N%'",
                    withheld ? "1 18 -108, 2 12 -72" : "1 18 12, 2 12 8");
                Forget();
            }
    NameCosts(false);
}

// Four lamps and four chairs of two orders go out in one waybill, and the chairs are invoiced. The costs of the lamps'
// order are 30 all the same: 12 were charged, and 18 are left.
static void OneOfTwoInvoiced()
{
    const QString lamps = "S00000000000001", chairs = "S00000000000002";
    SaveSource(afSSip, lamps, false);
    SaveSource(afSSip, chairs, false);
    // The waybill charges 12 of the lamps' 30 and 4 of the chairs' 10, which is 16 in one header.
    // The order can no longer read its own share from there without dividing it.
    CHECK(OnOrderPage(afSSip, afSIrs, {{lamps, chairs}, 4, "N00000000000001"}));
    // Now one header covers the chairs and another the lamps, and each shows all 16. The share of
    // the lamps' order still has to be found as 12, so that 18 are left for its second waybill.
    BillStock(afSIrs, "STK-002", 4, "I00000000000001", "N00000000000001");
    CHECK(OnOrderPage(afSSip, afSIrs, {{lamps}, 0, "N00000000000002"}));
    Expect("costs of the waybills",
        "select string_agg(distinct right(fatirs_no,1)||' '||trim_scale(fat_altm1),', ') from tblfatuirs where"
        " fatirs_no like 'N%'",
        "1 16, 2 18");
    Forget();
}

// Who takes from several orders holds all of them, in the order in which others do.
static void OrdersAreHeld()
{
    const QStringList orders{"S00000000000001", "S00000000000002"};
    for (const QString& order : orders)
        SaveSource(afSSip, order, false);
    // The numbers are given in the order in which the rows should be locked. Two users who locked
    // the same orders the other way round could each wait for the other without end.
    WaitsFor("tblsipamas where fatirs_no='S00000000000001'", "tblsipamas where fatirs_no='S00000000000002'", [&] {
        CHECK(OnOrderPage(afSSip, afSIrs, {orders, 4, "N00000000000001"}));
    });
    Forget();
}

// Runs DivideWaybill for sales and purchases, in local and foreign currency, and for three ways of
// pricing. In each case the part is four tenths of the whole and the rest six.
static void DividedWaybills()
{
    SetParameters("irs_cari='E', doviz_takip='E'");
    // The second price of the card is the one that Reprice is told to use there, so it has to be
    // twice the first before the cases begin.
    Database().run("update tblstsabit set satis_fiat2=200, alis_fiat2=200 where stok_kodu='STK-001'");
    for (const TAltFat kind : {afSIrs, afAIrs})
        for (const bool foreign : {false, true})
            for (const TDivided& each : {TDivided{"20 more", kind, {1250, 500, 750, 2450, 980, 1470}, foreign},
                     {"withheld", kind, {1050, 420, 630, 2070, 828, 1242}, foreign, true},
                     {"VAT in the prices", kind, {1050, 420, 630, 2050, 820, 1230}, foreign, false, true}})
                DivideWaybill(each);
    NameCosts(false);
    SetParameters("irs_cari='H', doviz_takip='H'");
}

// Where transfers are counted apart, goods that moved to another warehouse are delivered from there, and once.
static void MovedGoods()
{
    Database().run("update tblsfatuprm set dat_tesayri='E'");
    RefreshFatParams();
    for (const TRoad& road : kRoads) {
        if (road.from != afSSip || road.to != afSIrs)
            continue;
        SaveSource(afSSip, "S00000000000001", false);
        const TTaking moved{{"S00000000000001"}, 0, "M00000000000001"}, delivered{moved.sources, 0, "N00000000000001"};
        // The second transfer has to fail, because all ten lamps have been moved. It uses the same
        // wish as the first, so only the state of the order can make the difference.
        CHECK(OnOrderPage(afSSip, afLokalDepo, moved) && !OnOrderPage(afSSip, afLokalDepo, moved));
        // The moved goods are still to be delivered, on each road from orders to waybills. After
        // that nothing is open, and another delivery has to be refused.
        CHECK(road.take(delivered) && !OnOrderPage(afSSip, afSIrs, delivered));
        // The first column counts ten that were moved and ten that were delivered. The second
        // holds the moved ones, which keeps the two apart.
        Expect(road.name, "select trim_scale(firma_dovtut)||' '||trim_scale(f_yedek3) from tblsipatra", "20 10");
        Forget();
    }
    Database().run("update tblsfatuprm set dat_tesayri='H'");
    RefreshFatParams();
}

// Lamps for 1,000 go out now, chairs for 500 are moved to an order of their own: 50 of costs are charged once.
static void RevisedInPart()
{
    SaveSource(afSSip, "S00000000000001", false, [](TGnlFat& order) {
        TGnlKalem chairs;
        CHECK(order.KalemBulVeGetir("STK-002", 1, true, chairs, nullptr));
        chairs.STra_GCMIK = 10;
        chairs.STra_BF = chairs.Yed_Bf = 50;
        chairs.DEPO_KODU = 1;
        chairs.STra_SIPKONT = 2;
        order.FGnlKalemler.KalemEkleDuzelt(chairs, nullptr, true);
    });
    // Each line is due as many days from now as its number says: the lamps tomorrow and the chairs
    // in two days. With the first loading two days ahead, only the chairs go to the new order.
    Database().run("update tblsipatra set irsaliye_tarih=current_date+stra_sipkont");
    TSampleDocument order(afSSip);
    CHECK(order.Load("S00000000000001")
        && (ReviseOrder(order.fat, {.number = "S00000000000002", .firstLoading = Today().addDays(2)}) || order.Tell()));
    for (const char* number : {"1", "2"})
        CHECK(
            OnOrderPage(afSSip, afSIrs, {{QString("S0000000000000") + number}, 0, QString("N0000000000000") + number}));
    // The costs are divided by value, 1,000 to 500. The lamps keep 20 of 30 and 13.33 of 20, the
    // chairs take 10 and 6.67, and nothing is lost in rounding.
    Expect("revised in part",
        "select string_agg(trim_scale(fat_altm1)||'+'||trim_scale(fat_altm2), ' ' order by fatirs_no) from fatuirs",
        "20+13.33 10+6.67");
    Forget();
}

// The database, the session and its scope have to exist before the first document, and the
// accounts and titles of costs before the first posting. The tests share all of it, so each one
// clears its documents and resets its parameters.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    NameAccounts(*session);
    NameCosts(false);
    AmountOffFreeGoods();
    ToTheLastKurus();
    ChargedOnce();
    WithheldOfTodaysVat();
    OneOfTwo();
    TwoUsers();
    MoreThanOrdered();
    OwedWaybill();
    OtherCosts();
    CarriedOver();
    DividedWaybills();
    OpenedWaybill();
    OwedInInstalments();
    LinesOfOneStock();
    DiscountsOfTheirOwn();
    DeletedParts();
    ShortenedWaybill();
    OneOfTwoInvoiced();
    OrdersAreHeld();
    MovedGoods();
    RevisedInPart();
    // The key is the road and the way it was taken. Both modes add to the same list, so its fields
    // are those of the plain sums first and then "withheld".
    std::map<QString, QStringList> wrong;
    for (const bool withheld : {false, true}) {
        NameCosts(withheld);
        for (const TRoad& road : kRoads)
            for (const char* how : {"whole", "parts", "two sources"})
                if ((road.inParts || QString(how) == "whole") && (road.keepsWithheld || !withheld))
                    AddUp(road, how, withheld, wrong[road.name + QString(", ") + how]);
    }
    for (const auto& [name, fields] : wrong) {
        const auto known = kStillWrong.find(name);
        const QString expected = known == kStillWrong.end() ? QString() : known->second;
        // Prints the pair in the form in which it would stand in kStillWrong. The order of the
        // fields counts, since the joined texts are compared.
        if (fields.join(", ") != expected)
            std::printf("{\"%s\", \"%s\"} and not \"%s\"\n", qPrintable(name), qPrintable(fields.join(", ")),
                qPrintable(expected)),
                failures++;
    }
    // The number of failures is the exit code, so 0 means that everything added up.
    return failures;
}
