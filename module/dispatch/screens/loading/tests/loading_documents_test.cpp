// Documents from loading lines: what they hold, how lines are parted, and what a failure or a second user leaves.
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/param_rows.h"
#include "module/dispatch/engine/reports/statements.h"
#include "module/dispatch/screens/loading/tests/shipped_goods.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <latch>
#include <thread>

// Turns loadings into waybills, invoices and transfers on a test database and checks the rows that
// result. A case typically saves orders, puts them on a truck with Load, and hands the keys of the
// loading lines, with a TLoadingRun, to MakeDocumentsOfLoadings through Make or Refusal. The cases
// share one database and session, so documents, stock and settings carry over from one to the
// next, and a case that changes a setting for itself has to put it back. Parameter writes a
// setting and then refreshes what the program holds of it. Mismatches add to failures, which main
// returns.
static void Parameter(const char* setting)
{
    RunSql(QString("update tblsfatuprm set ") + setting);
    ForgetParamQueries();
    RefreshFatParams();
}

// The callback collects the numbers in the order the documents are made. If none is made the list
// is empty, which is why callers read it with value(0), giving an empty string.
static QStringList Make(const std::vector<int>& keys, const TLoadingRun& run)
{
    QStringList numbers;
    MakeDocumentsOfLoadings(keys, run, [&](TGnlFat& made) { numbers += made.Ust.FatIrs_No; });
    return numbers;
}

// An empty text means the run went through. Only EKorvanWarning counts as a refusal; another
// exception passes on and is not mistaken for one.
static QString Refusal(const std::vector<int>& keys, const TLoadingRun& run)
{
    try {
        MakeDocumentsOfLoadings(keys, run);
    } catch (const EKorvanWarning& refusal) {
        return refusal.what();
    }
    return {};
}

// Gives one digit per line, sorted by key and not by the order of the argument: "10" says that the
// first line has its document and the second is still open.
static QString Flags(const std::vector<int>& keys)
{
    return Value(
        "select string_agg(irsflag::text, '' order by inckeyno) from tblsevktra where inckeyno in " + KeyList(keys));
}

static void Waybill()
{
    Parameter("satistaek = 'E'");
    const QString order = SaveOrder("1", {{"STK-001", 8, 100, 2, 10}, {"STK-002", 4, 250}});
    // The payment date lies 12 days ahead while the days say 30. The header is expected to hold
    // 12, so the date decides.
    RunSql("update tblsipamas set odemetarihi = current_date + 12, odemegunu = 30, kod1 = 'K'");
    // The quote in the plate would break a statement that had it pasted in as plain text.
    const std::vector<int> keys = Load({order}, "06 O'K 1", "Veli");
    TLoadingRun run = RunOf(afSIrs);
    run.container = "KNT-7";
    const QStringList made = Make(keys, run);
    CHECK(made == QStringList{run.number} && Flags(keys) == "11");
    // 8 lamps at 90 and 4 chairs at 250 are 1,720; VAT falls on the two free lamps or not, as on the order
    Expect("header",
        "select concat_ws('|', trim_scale(bruttutar - sat_iskt - mfaz_iskt), odemegunu, kod1, tipi, update_kodu)"
        " from tblfatuirs",
        "1720|12|K|2");
    Expect("total", "select trim_scale(geneltoplam)::text from tblfatuirs",
        Value("select trim_scale(geneltoplam)::text from tblsipamas"));
    // Quantities include the free goods: 8 sold and 2 free make 10, of which 2 stand in
    // sthar_malfisk as well. The order lines are credited in the same way below.
    Expect("lines",
        "select string_agg(trim_scale(sthar_gcmik)||'/'||trim_scale(coalesce(sthar_malfisk, 0))||'/'||"
        "stra_sipkont, ' ' order by sira) from tblsthar",
        "10/2/1 4/0/2");
    Expect("delivered",
        "select string_agg(trim_scale(firma_dovtut)||'/'||trim_scale(firma_dovmal), ' ' order by sira)"
        " from tblsipatra",
        "10/2 4/0");
    Expect("the loading's own driver", "select acik5||'|'||acik6||'|'||acik7 from tblfatuek where fkod = '3'",
        "Veli|06 O'K 1|KNT-7");
    // Both lines are flagged by now. A second run does not throw; it makes nothing and counts them
    // as left out.
    const TLoadingResult again = MakeDocumentsOfLoadings(keys, RunOf(afSIrs));
    CHECK(again.documents == 0 && again.linesLeftOut == 2);

    // The shipment list follows the goods onto the invoice.
    TSampleDocument waybill(afSIrs);
    CHECK(waybill.Load(run.number.toUtf8()));
    TGnlFatNo invoice = "F00000000000900";
    // Tell() is reached only when the call before it has failed.
    CHECK(waybill.fat.Irs_Fat(invoice, afSFat, nullptr, Today(), Today(), false, 0) || waybill.Tell());
    // The whole table is read, so a row still standing under the waybill would show beside the
    // invoice's.
    Expect("shipment", "select string_agg(ftirsip||fatirs_no, ' ') from sevkiyatlist", "1F00000000000900");
}

// Four of ten are invoiced: what the truck carried is worth as much as before.
static void PartlyInvoiced()
{
    const QStringList made = Make(Load({SaveOrder("69", {{"STK-001", 10, 100}})}), RunOf(afSIrs));
    TSampleDocument waybill(afSIrs);
    CHECK(waybill.Load(made.value(0).toUtf8()));
    // Changed on the loaded waybill only, before IrsParcali_Fat splits it: this is the part to be
    // invoiced.
    waybill.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 4;
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo number = "F00000000000901", slip;
    TXQuery q;
    TSampleDocument invoice;  // the user confirms its totals
    CHECK((waybill.fat.IrsParcali_Fat(afSFat, number, &next, Today(), slip, q) && invoice.Load("F00000000000901")
              && invoice.Save())
        || waybill.Tell());
    // With 20 % VAT four lamps at 100 are 480 and the six that stay on the waybill 720, together
    // the 1,200 of all ten.
    Expect("shipped",
        Sql("select string_agg(ftirsip||' '||trim_scale(tutar), ', ' order by ftirsip) from sevkiyatlist"
            " where fatirs_no in %1",
            QStringList{made.value(0), "F00000000000901"}),
        "1 480, 3 720");
}

// The truck and its driver stand on the e-waybill, unless the user has named others.
static void EWaybill()
{
    RunSql("insert into tblefatprm (sube_kodu, irsaliye) values (0, 'E') on conflict (sube_kodu) do update set"
           " irsaliye = 'E'");
    RunSql("insert into tbleirsseri (seri) values ('IRS')");
    Parameter("satistaek = 'E'");
    int number = 70;
    // The last word of the loading's driver becomes the family name, and a single word serves as
    // both names. A typed name stands without the loading's family name, and a typed plate drops
    // the loading's driver altogether, as he goes with the other truck.
    struct {
        const char *driver, *typedPlate, *typedName, *expected;
    } const cases[] = {{"Can Deniz Ak", "", "", "06 TIR 2|Can Deniz|Ak"}, {"Can", "", "", "06 TIR 2|Can|Can"},
        {"Can", "", "Ece", "06 TIR 2|Ece|"}, {"Can", "34 AB 1", "", "34 AB 1||"}};
    for (const auto& [driver, typedPlate, typedName, expected] : cases) {
        const auto keys = Load({SaveOrder(QByteArray::number(++number), {{"STK-001", 1, 10}})}, "06 TIR 2", driver);
        TLoadingRun run = RunOf(afSIrs);
        run.number = QString("IRS0000000000%1").arg(number);
        // The e-waybill data must be present even when nothing is typed; blank fields are what the
        // loading fills.
        run.eWaybill.emplace();
        run.eWaybill->LICENSEPLATEID = typedPlate;
        run.eWaybill->DPERSON1FIRSTNAME = typedName;
        const QStringList made = Make(keys, run);
        Expect("vehicle",
            Sql("select licenseplateid||'|'||coalesce(dperson1firstname, '')||'|'||coalesce(dperson1familyname, '')"
                " from tbleirsek where fatirs_no = %1",
                made.value(0)),
            expected);
    }
    // Put back, as the later cases share this table.
    RunSql("update tblefatprm set irsaliye = 'H'");
    Parameter("satistaek = 'E'");
}

static void Groups()
{
    const std::vector<TSampleOrderLine> three{{"STK-001", 1, 10}, {"STK-002", 1, 10}, {"STK-003", 1, 10}};
    // Eight lines in all: seven for the first customer, from orders 11, 13 and 14, and one for
    // 120002 from order 12.
    const QStringList orders{SaveOrder("11", three), SaveOrder("12", {three[0]}, "120002"), SaveOrder("13", three),
        SaveOrder("14", {three[0]})};
    RunSql(Sql("update tblsipamas set aciklama = 'acil' where fatirs_no = %1", orders[2]));
    RunSql("update tblstsabit set kod_2 = 'R1' where stok_kodu = 'STK-002'");
    const std::vector<int> keys = Load(orders);
    // Writes one digit per group, which stays readable because eight lines cannot make a group of
    // more than eight.
    const auto sizes = [&](const TDocumentBreaks& breaks) {
        QString text;
        for (const std::vector<int>& group : GroupLoadedLines(keys, breaks))
            text += QString::number(group.size());
        return text;
    };
    const std::pair<TDocumentBreaks, const char*> cases[] = {{{}, "71"}, {{.mostLines = 3}, "3311"},
        {{.description = true}, "341"}, {{.order = true}, "3311"}, {{.stockCode = 2}, "251"},
        {{.anyCustomer = true}, "8"}};
    for (const auto& [breaks, expected] : cases)
        if (sizes(breaks) != expected)
            std::printf("groups %s instead of %s\n", qPrintable(sizes(breaks)), expected), failures++;
    // Prices with VAT included cannot share a document with the others, so order 14 leaves the
    // seven as 1 and 6. Order 12 becomes an export and is the line that withoutExports drops,
    // hence "161" and then "16".
    RunSql(Sql("update tblsipamas set kdv_dahilmi = 'E' where fatirs_no = %1", orders[3]));
    RunSql(Sql("update tblsipamas set tipi = 6 where fatirs_no = %1", orders[1]));
    CHECK(sizes({}) == "161" && sizes({.withoutExports = true}) == "16");
}

static void Failures()
{
    // The second order has a price of 0, which this setting makes the invoice refuse, while the
    // first order is in order.
    Parameter("sf_fiat0 = 'H'");
    const std::vector<int> keys = Load(
        {SaveOrder("21", {{"STK-001", 1, 10}}), SaveOrder("22", {{"STK-002", 1, 0}}, "120002")});
    // With one transaction for the whole run, the refusal of the second invoice takes back the
    // first as well, so the tables must equal their earlier state.
    Switch("TRANS_TUM_BELGE", true);
    const TState before = Tables();
    const QString why = Refusal(keys, RunOf(afSFat));
    CHECK(why.contains("120002") && why.contains("STK-002"));
    ExpectSame("one transaction", before);
    Switch("TRANS_TUM_BELGE", false);
    // With a transaction for each document the first invoice stays, and only the refused line
    // remains open.
    CHECK(!Refusal(keys, RunOf(afSFat)).isEmpty() && Flags(keys) == "10");

    // The price is no longer in the way, so the next refusal can come only from the stock check
    // switched on below.
    RunSql("update tblsipatra set sthar_bf = 50 where sthar_bf = 0");
    Parameter("eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'");
    Switch("EKSI_BAKIYE_KONTROL", true);
    CHECK(Refusal(keys, RunOf(afSFat)).contains("Eksi bakiye"));
    Switch("EKSI_BAKIYE_KONTROL", false);
    Parameter("eksi_bakiye_gosterim = 'H', ekside_cikma = 'H'");
    const QStringList rest = Make(keys, RunOf(afSFat));  // a second run makes just the rest
    CHECK(rest.size() == 1 && Flags(keys) == "11");
    // 50 and 20 % VAT are 60.
    Expect("posted", Sql("select trim_scale(borc)::text from tblcahar where belge_no = %1", rest.value(0)), "60");
}

// The invoice has the first line of one loading and the second of another: only these two are given back.
static void Reuse()
{
    Switch("YUKTEKRARKULLAN", true);
    int number = 30;
    // The same steps run under two sets of parameters, with new order numbers each time, as the
    // first round's documents are still there.
    for (const char* notes : {"c_yedek3 = 'E'", "c_yedek3 = 'H', satistaek = 'H'"}) {
        Parameter(notes);
        const std::vector<TSampleOrderLine> two{{"STK-001", 1, 10}, {"STK-002", 1, 10}};
        const auto a = Load({SaveOrder(QByteArray::number(++number), two)}),
                   b = Load({SaveOrder(QByteArray::number(++number), two)});
        const QStringList first = Make({a[0], b[1]}, RunOf(afSFat));
        // Takes the two lines the first invoice left, so all four are flagged before one invoice
        // is cancelled. Otherwise an open line would prove nothing.
        Make({a[1], b[0]}, RunOf(afSFat));
        TSampleDocument invoice;
        CHECK(invoice.Load(first.value(0).toUtf8()));
        CHECK(invoice.fat.Iptal(nullptr, true, false, true, fiDefault) || invoice.Tell());
        // Cancelling frees a[0] and b[1] only: the first digit of a and the second of b go back to
        // 0.
        CHECK(Flags(a) == "01" && Flags(b) == "10");
        // Freed lines can be used again, and two loadings of one customer still make one invoice.
        CHECK(Make({a[0], b[1]}, RunOf(afSFat)).size() == 1);
    }
    Switch("YUKTEKRARKULLAN", false);
}

static void Transfer()
{
    Parameter("c_yedek3 = 'E'");
    Switch("YUKTEKRARKULLAN", true);
    // The orders belong to two customers, yet one transfer takes both, since the goods go to a
    // warehouse and not to them. 3 and 4 arrive as 7.
    const auto keys = Load({SaveOrder("41", {{"STK-005", 3, 10}}), SaveOrder("42", {{"STK-005", 4, 10}}, "120002")});
    TLoadingRun run = RunOf(afLokalDepo);
    run.toWarehouse = 2;
    const QStringList made = Make(keys, run);
    CHECK(made.size() == 1 && Flags(keys) == "11");
    Expect("arrived",
        "select trim_scale(top_giris_mik)::text from tblstokph where stok_kodu = 'STK-005' and depo_kodu = 2 and "
        "sube_kodu = 0",
        "7");
    Expect("notes",
        "select string_agg(aciklama10, '' order by sirano) from tblssatirac where bgtip = '8' and inckeyno > 0", "12");
    Switch("YUKTEKRARKULLAN", false);
    Parameter("c_yedek3 = 'H'");

    // Between branches the run also names the other branch and a counter account.
    run = RunOf(afDepo);
    run.toBranch = run.toWarehouse = 1;
    run.counterAccount = "120002";
    CHECK(Make(Load({SaveOrder("43", {{"STK-005", 5, 10}})}), run).size() == 1);
    // Looks for the receiving side, G, in branch 1. The five must have come in there, not merely
    // have left here.
    Expect("other branch",
        "select trim_scale(sum(sthar_gcmik))::text from tblsthar where sube_kodu = 1 and sthar_gckod = 'G'", "5");
}

// Bought at 50 and ordered at 100 less 10 %: in the other warehouse they are worth 50.
static void MovedAtCost()
{
    // This purchase gives the goods their cost, so it has to be saved before the transfer is made.
    TSampleDocument bought(afAIrs);
    bought.Head("A00000000000003", "320001");
    bought.Line("STK-003", 10, 50);
    CHECK(bought.Save() || bought.Tell());
    const auto keys = Load({SaveOrder("46", {{"STK-003", 4, 100, 0, 10}})});
    TLoadingRun run = RunOf(afLokalDepo);
    run.toWarehouse = 2;
    const QStringList made = Make(keys, run);
    // 4 at the cost of 50 are 200; at the order's net price of 90 they would be 360.
    Expect("worth", Sql("select trim_scale(geneltoplam)::text from tblfatuirs where fatirs_no = %1", made.value(0)),
        "200");
}

static void TwoUsers()
{
    // Both orders name the same goods, but in opposite order, so runs that locked stock line by
    // line could end up waiting for each other.
    const auto keys = Load({SaveOrder("51", {{"STK-001", 1, 10}, {"STK-002", 1, 10}}),
        SaveOrder("52", {{"STK-002", 1, 10}, {"STK-001", 1, 10}}, "120002")});
    const TLoadingRun run = RunOf(afSIrs);
    std::atomic<int> documents = 0;
    std::latch start(2);
    // Each thread works in a session of its own, and the scope must be opened inside the thread
    // that uses it. The latch then lets both begin together.
    const auto work = [&](std::unique_ptr<TBasisClass> session) {
        const SessionScope inForce(session.get());
        start.arrive_and_wait();
        documents += MakeDocumentsOfLoadings(keys, run).documents;
    };
    {
        // A jthread joins when the block ends, so documents is read only after both have finished.
        const std::jthread one(work, NeededSession().ForWorker()), other(work, NeededSession().ForWorker());
    }
    // One waybill per customer, whichever thread made it; more would mean that a line was used
    // twice.
    CHECK(documents == 2);
    Expect("ordered is delivered, on dispatch or open",
        "select count(*) from sevksiparis where miktar <> tesmiktar + toplam3 or tesmiktar > miktar", "0");
}

// Of five desks each of eight users has loaded four. One of them gets his, where the company watches its stock.
static void LastPieces()
{
    TSampleDocument bought(afAIrs);
    bought.Head("A00000000000001", "320001");
    bought.Line("STK-004", 5, 60);
    CHECK(bought.Save() || bought.Tell());
    std::vector<std::vector<int>> loadings;
    // Together the loadings hold 32 pieces of the five. The stock check is switched on only after
    // they are all on their trucks.
    for (const char* number : {"53", "54", "55", "56", "57", "58", "59", "60"})
        loadings.push_back(Load({SaveOrder(number, {{"STK-004", 4}})}));
    Parameter("eksi_bakiye_gosterim = 'E', ekside_cikma = 'E'");
    Switch("EKSI_BAKIYE_KONTROL", true);
    const TLoadingRun run = RunOf(afSIrs);
    // Refusals are expected here, so their text is dropped and the quantity that left the stock
    // decides.
    AtOnce(8, [&](int user) { Refusal(loadings[size_t(user)], run); });
    // Two successful runs would have taken 8, and none would leave the sum empty.
    Expect("left the stock",
        "select trim_scale(sum(sthar_gcmik))::text from tblsthar where sthar_gckod = 'C' and stok_kodu = 'STK-004'",
        "4");

    // With another five there are six. Five are kept for a line, and the other line has the sixth.
    Parameter("stok_ayir = 'E'");
    const QString order = SaveOrder("68", {{"STK-004", 5}, {"STK-004", 1}});
    TSampleDocument more(afAIrs);
    more.Head("A00000000000002", "320001");
    more.Line("STK-004", 5, 60);
    CHECK(more.Save() || more.Tell());
    RunSql(Sql("update tblsipatra set sthar_sip_turu = case stra_sipkont when 1 then 'S' else 'B' end where fisno = %1",
        order));
    // Lines of five and one use up all six pieces, so this run must go through although the goods
    // are reserved.
    if (const QString why = Refusal(Load({order}), run); !why.isEmpty())
        std::printf("kept goods: %s\n", qPrintable(why)), failures++;
    Parameter("stok_ayir = 'H'");
    Switch("EKSI_BAKIYE_KONTROL", false);
    Parameter("eksi_bakiye_gosterim = 'H', ekside_cikma = 'H'");
}

// Ten lamps at 100 are ordered and loaded; then the order line is changed.
static std::vector<int> LoadLamps(const char* number, const char* change)
{
    const QString order = SaveOrder(number, {{"STK-001", 10, 100}});
    const std::vector<int> keys = Load({order});
    // The change comes after loading, so a document that shows it has read the order line when it
    // was made. It goes in as a piece of SQL, not as a value, so it must be valid SQL as it
    // stands.
    RunSql(Sql("update tblsipatra set %1 where fisno = %2", SqlPiece{change}, order));
    return keys;
}

// Finds the document line by ambar_kabulno, which holds the key of its loading line. Only the
// first key is looked at, and concat_ws leaves out columns that are null.
static void ExpectLine(const char* what, const std::vector<int>& keys, const char* columns, const char* expected)
{
    Expect(what,
        Sql("select concat_ws('|', %1) from tblsthar t join tblfatuirs h on h.ftirsip = sthar_ftirsip"
            " and fatirs_no = fisno where ambar_kabulno = %2",
            SqlPiece{columns}, QString::number(keys.front())),
        expected);
}

// The cash condition gives 15 % on lamps, and seven days; lines keep days of their own here. It counts where it renews
// orders, or where the run names it.
static void Conditions()
{
    // The net price as a percentage of the gross one, then the days: "85|7" is 15 % off and seven
    // days.
    const char* terms = "round(sthar_nf / sthar_bf * 100), sthar_odegun";
    Parameter("c_yedek16 = 'E', mal_bazi_iskontosu = 'E', vade_gun = 'E'");
    // The condition does not renew orders now, so the first line keeps its full price and 0 days
    // although it names the condition.
    RunSql("update tblkosulmas set sipfyengectargun = 'H' where kosul_kod = 'PESIN'");
    const auto agreed = LoadLamps("47", "kosulkodu = 'PESIN'");
    Make(agreed, RunOf(afSFat));
    ExpectLine("as agreed", agreed, terms, "100|0");
    RunSql("update tblcasabit set kosulkodu = 'PESIN' where cari_kod = '120001'");
    TLoadingRun cards = RunOf(afSFat);
    cards.customersCondition = true;
    // The order has 10 % of its own. Normally the customer's condition replaces it and gives 85; a
    // line with "-E" keeps what was typed, 90, and takes just the days from the condition.
    for (const auto& [number, said, expected] : {std::tuple("48", "", "85|7"), {"49", "-E", "90|7"}}) {
        const QString order = SaveOrder(number, {{"STK-001", 10, 100, 0, 10}});
        RunSql(Sql("update tblsipatra set soyleyen = %1 where fisno = %2", QString(said), order));
        const auto ofCard = Load({order});
        Make(ofCard, cards);
        ExpectLine("of his card, but for what was typed", ofCard, terms, expected);
    }
    // The card no longer names the condition, so what follows comes from the order line and from
    // the condition's own leave to renew.
    RunSql("update tblcasabit set kosulkodu = null where cari_kod = '120001';"
           "update tblkosulmas set sipfyengectargun = 'E' where kosul_kod = 'PESIN'");
    const auto renewed = LoadLamps("61", "kosulkodu = 'PESIN'");
    Make(renewed, RunOf(afSFat));
    ExpectLine("evaluated anew", renewed, terms, "85|7");
    const auto typed = LoadLamps("38", "kosulkodu = 'PESIN'");
    // The discount is set in the header and also recorded as typed in externalrefid, and the 3 %
    // must outlast the renewal of the condition.
    RunSql(Sql("update tblsipamas set gen_isk1o = 3, externalrefid = '{\"TypedDiscount1\":3}' where fatirs_no = %1",
        PaddedNumber("38")));
    Make(typed, RunOf(afSFat));
    ExpectLine("3 % off the whole, as somebody typed", typed, "trim_scale(gen_isk1o)", "3");

    // With this switch on the order's terms stand even where the condition would renew them: full
    // price, and the three days up to its own due date.
    Switch("KOSULGUNCELLEME", true);
    const auto kept = LoadLamps("62", "kosulkodu = 'PESIN', vade_tarihi = current_date + 3");
    Make(kept, RunOf(afSFat));
    ExpectLine("as ordered", kept, terms, "100|3");
    Switch("KOSULGUNCELLEME", false);
    Parameter("c_yedek16 = 'H', vade_gun = 'H'");
}

static void Currency()
{
    Parameter("sipkurguncelle = 'E'");
    // Without a rate for today the run must refuse and leave the line open, not fall back on
    // another price.
    RunSql("delete from doviz");
    const auto keys = LoadLamps("63", "sthar_dovtip = 1, sthar_dovfiat = 4");
    CHECK(!Refusal(keys, RunOf(afSIrs)).isEmpty() && Flags(keys) == "0");
    RunSql("insert into doviz values (current_date, 1, 30, 30, 30, 30)");
    Make(keys, RunOf(afSIrs));
    // 4 at a rate of 30 are 120 each; ten are 1,200, and 1,440 with 20 % VAT.
    ExpectLine("today's rate", keys, "trim_scale(sthar_bf), trim_scale(geneltoplam)", "120|1440");
    Parameter("sipkurguncelle = 'H'");
}

static void Export()
{
    Parameter("ihrexportmik = 'H'");
    InstallForeignTrade();
    const auto keys = LoadLamps("64", "sthar_kdv = 20");
    RunSql(Sql("update tblsipamas set tipi = 6, exporttype = 1 where fatirs_no = %1", PaddedNumber("64")));
    // An export order gets no invoice from a loading here: its line is left out and stays free for
    // the waybill that follows.
    CHECK(MakeDocumentsOfLoadings(keys, RunOf(afSFat)).linesLeftOut == 1);
    Make(keys, RunOf(afSIrs));
    const char* quantities = "trim_scale(sthar_gcmik), trim_scale(exportmik), trim_scale(geneltoplam)";
    // The ten stand in exportmik while the stock quantity stays 0, and the total is 1,000, without
    // the line's 20 % VAT.
    ExpectLine("not cleared yet", keys, quantities, "0|10|1000");

    // A transfer of the same kind of order is no export: the ten count as ordinary stock in the
    // other warehouse.
    const auto moved = LoadLamps("44", "sthar_kdv = 20");
    RunSql(Sql("update tblsipamas set tipi = 6, exporttype = 1 where fatirs_no = %1", PaddedNumber("44")));
    TLoadingRun run = RunOf(afLokalDepo);
    run.toWarehouse = 2;
    Make(moved, run);
    Expect("the other warehouse has them",
        Sql("select trim_scale(sthar_gcmik)::text from tblsthar where sthar_gckod = 'G' and ambar_kabulno = %1",
            QString::number(moved.front())),
        "10");
}

// Ten parcels that hold the lamps, and chairs beside them.
static void Parcels()
{
    RunSql("update tblparam set karma_koli = 'E'");
    NeededSession().ParamDoldur();
    const QString order = SaveOrder("45", {{"STK-003", 1}, {"STK-001", 20}, {"STK-002", 10}});
    const QString key = Value(Sql("select inckeyno from tblsipatra where fisno = %1 and sira = 1", order));
    // In l_yedek9, -1 marks the line that holds others, the key of that line marks its contents,
    // and 0 a line on its own. The parcels are counted in the second quantity, so the first is 0.
    RunSql(Sql("update tblsipatra set l_yedek9 = -1, sthar_gcmik = 0, sthar_gcmik2 = 10 where inckeyno = %1", key));
    RunSql(Sql("update tblsipatra set l_yedek9 = %1 where fisno = %2 and sira = 2", key, order));
    const auto made = [](const std::vector<int>& keys) {
        return Value(Sql("select string_agg(stok_kodu||' '||case l_yedek9 when -1 then 'holds' when 0 then 'alone' else"
                         " (select stok_kodu from tblsthar p where p.inckeyno = t.l_yedek9) end, ', ' order by sira)"
                         " from tblsthar t where fisno = %1",
            Make(keys, RunOf(afSIrs)).value(0)));
    };
    std::vector<int> keys = Load({order});
    Expect("ordered",
        Sql("select string_agg(trim_scale(siparis_miktar)::text, ' ' order by sipkn) from sevkotr where siparisno = %1",
            order),
        "10 20 10");
    // The chairs are split off to get a waybill of their own; after pop_back the last key in the
    // list is that of the lamps.
    const std::vector<int> last{keys.back()};
    keys.pop_back();
    // Expect takes a statement, so the text already fetched is wrapped in a select.
    Expect("parcels", Sql("select %1", made(keys)), "STK-003 holds, STK-001 STK-003");
    Expect("chairs", Sql("select %1", made(last)), "STK-002 alone");
    // Opens the lamps again while their parcel keeps its document. With no parcel line in the run
    // they have nothing to point to and stand alone.
    RunSql(Sql("update tblsevktra set irsflag = 0 where inckeyno = %1", keys.back()));
    Expect("lamps without them", Sql("select %1", made({keys.back()})), "STK-001 alone");
}

// Goods that stand on a waybill are not given back to the truck when their invoice goes.
static void StillOnWaybill()
{
    Switch("YUKTEKRARKULLAN", true);
    const auto keys = LoadLamps("65", "sthar_kdv = 20");
    TSampleDocument invoice;
    CHECK(invoice.Load(Make(keys, RunOf(afSFat)).value(0).toUtf8()));
    DeliverOrderLine(PaddedNumber("65"), 1, 10);
    // Ties the delivery to the loading line, which is then on a waybill as well as on the invoice.
    RunSql(Sql("update tblsthar set ambar_kabulno = %1 where fisno = 'R1'", QString::number(keys.front())));
    CHECK(invoice.fat.Iptal(nullptr, true, false, true, fiDefault) || invoice.Tell());
    // The flag stays although reuse is switched on, as the waybill still holds the goods.
    CHECK(Flags(keys) == "1");
    Switch("YUKTEKRARKULLAN", false);
}

static void ReferenceAndOrderOfLines()
{
    const std::vector<int> ordered = LoadLamps("98", "s_yedek1 = 'R1'");
    Make(ordered, RunOf(afSIrs));
    ExpectLine("posted as the order says", ordered, "t.s_yedek1", "R1");
    const std::vector<int> keys = Load({SaveOrder("67", {{"STK-002", 1, 10}, {"STK-001", 1, 10}})});
    RunSql("update tblmuhaprm set ref = 'E'; update tblparam set seri_takibi = 'H', karma_koli = 'H'");
    NeededSession().ParamDoldur();
    Parameter("c_yedek11 = 'E', siralama_turu = 'I'");
    Switch("KUMULE", true);
    TLoadingRun run = RunOf(afSIrs);
    run.reference = "TYPED";
    Make(keys, run);
    // The first key is STK-002, which comes second once lines are sorted by stock code. The
    // reference is the plate and not the typed one.
    ExpectLine("posted under the plate, sorted by stock", keys, "t.s_yedek1, t.sira", "06 TIR 2|2");
    Switch("KUMULE", false);
    Parameter("c_yedek11 = 'H', siralama_turu = 'G'");
}

static void Serials()
{
    const auto keys = LoadLamps("66", "sthar_kdv = 20");
    RunSql("update tblparam set seri_takibi = 'E'");
    RunSql("update tblstsabit set cikis_seri = 'E' where stok_kodu = 'STK-001'");
    NeededSession().ParamDoldur();
    Make(keys, RunOf(afSFat));
    // The invoice is made but not finished: Y marks it as open while serial numbers are wanted.
    ExpectLine("waits for its serials", keys, "h.update_kodu", "Y");
}

static void Picking()
{
    // Thirty in boxes of twelve are 2 boxes and 6 loose, or as plain conversions 2.5 boxes and 30
    // pieces. The last case has two larger units: 154 is 3 times 49 and once 7, with nothing over.
    CHECK((InUnits(30, 1.0 / 12, 0, false) == TPickedUnits{0, 2, 6}));
    CHECK((InUnits(30, 1.0 / 12, 0, true) == TPickedUnits{0, 2.5, 30}));
    CHECK((InUnits(49 * 3 + 7, 1.0 / 7, 1.0 / 49, false) == TPickedUnits{3, 1, 0}));
}

int main()
{
    // Declared before the session and its scope, so it is destroyed after them.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 61);
    RunSql("update tblparam set local_depo = 'E'");
    AddBranch();
    // Reads the parameters again, since local_depo was changed after the login.
    session->ParamDoldur();
    AddTrucks();
    // Has to come first: it reads and updates whole tables without naming a document, which works
    // only while they hold nothing else.
    Waybill();
    PartlyInvoiced();
    EWaybill();
    Groups();
    Failures();
    Reuse();
    Transfer();
    MovedAtCost();
    TwoUsers();
    LastPieces();
    Conditions();
    Currency();
    Export();
    Parcels();
    StillOnWaybill();
    ReferenceAndOrderOfLines();
    Serials();
    Picking();
    return failures;
}
