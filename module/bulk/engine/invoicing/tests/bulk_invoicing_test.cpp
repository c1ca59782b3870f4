// Waybills become invoices in a run: what falls together, what the books say afterwards, and what goes wrong.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/bulk/engine/transfer/archive.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/lines/line_serials.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

using namespace bulk_invoicing;
// Owned by main, which sets it before the first test. Each test that writes opens a TestCase on
// it.
static const db::TestDatabase* database;

// The kind of document and its number run together, without leading F and zeros: "11 4800" is kind
// 1, number 1, with a total of 4,800. In the texts expected below 1 and 2 are sales and purchase
// invoices, 3 and 4 open waybills of the two sides, and A a sales waybill that was kept after it
// was invoiced.
static QString Headers() { return Rows("ftirsip||ltrim(fatirs_no,'F0'),trim_scale(geneltoplam)", "tblfatuirs"); }
static QString InvoiceLines()
{
    return Rows("stok_kodu,trim_scale(sthar_gcmik),trim_scale(sthar_bf)", "tblsthar where sthar_ftirsip in ('1','2')");
}
// A sum over no rows is null, and concat_ws leaves nulls out. So "40 5040 0" means 40 pieces, a
// debt of 5,040 and a balanced ledger, while "40" alone means that there is neither a debt nor a
// ledger entry.
static QString Books()  // goods that left, the customers' debt, and what the ledger is out of balance
{
    return Value(
        "select concat_ws(' ',(select trim_scale(sum(top_cikis_mik+top_giris_mik)) from tblstokph where depo_kodu=1"
        " and sube_kodu in (0,1)),"
        "(select trim_scale(sum(borc-alacak)) from tblcahar),"
        "(select trim_scale(sum(tutar)) from tblmuhagec where kayittipi in (1,2)))");
}

// No database is needed, since InvoiceCount works on the rows alone. In each pair the second
// waybill is the first again or differs from it in one field, so a wrong count points to the rule
// for that field or to the option beside it.
static void Groups()
{
    const TIrsaliyeBilgi first{.CARI_KODU = "A"};
    using Row = TIrsaliyeBilgi;
    using Options = TInvoicingOptions;
    const struct {
        const char* name;
        Row second;
        Options options;
        int invoices;
    } cases[] = {{"alike", first, {}, 1}, {"not merged", first, {.IrsBir = false}, 2},
        {"customer", {.CARI_KODU = "B"}, {}, 2}, {"return", {.CARI_KODU = "A", .TIPI = ftIade}, {}, 2},
        {"code 1", {.CARI_KODU = "A", .KOD1 = "X"}, {}, 2}, {"plan", {.CARI_KODU = "A", .OdeKod = "P"}, {}, 2},
        {"delivery", {.CARI_KODU = "A", .CARI_KOD2 = "D"}, {}, 2},
        {"deliveries merge", {.CARI_KODU = "A", .CARI_KOD2 = "D"}, {.TesCariBirlestir = true}, 1},
        {"conditions merge", {.CARI_KODU = "A", .KosulKodu = "K"}, {}, 1},
        {"condition", {.CARI_KODU = "A", .KosulKodu = "K"}, {.KosulKoduBirlestir = false}, 2},
        {"descriptions merge", {.CARI_KODU = "A", .ACIKLAMA = "x"}, {}, 1},
        {"description", {.CARI_KODU = "A", .ACIKLAMA = "x"}, {.Kirilim = byDescription}, 2}};
    for (const auto& each : cases)
        if (InvoiceCount(std::vector{first, each.second}, each.options) != each.invoices)
            std::printf("%s\n", each.name), failures++;
}

// Waybills that alternate are sorted, so that those which may share an invoice do.
static void StandTogether()
{
    using Row = TIrsaliyeBilgi;
    const struct {
        const char* name;
        Row one, other;
        TInvoicingOptions options;
    } cases[] = {{"descriptions", {.ACIKLAMA = "x"}, {.ACIKLAMA = "y"}, {.Kirilim = byDescription}},
        {"codes", {.KOD1 = "X"}, {.KOD1 = "Y"}, {.Kirilim = byCustomer}},
        {"plans", {.OdeKod = "P"}, {}, {.Kirilim = byCustomer}}};
    for (const auto& each : cases) {
        std::vector<Row> rows{each.one, each.other, each.one, each.other};
        for (int number = 1; Row & row : rows)
            row.FATIRS_NO = QString::number(number++);
        SortWaybills(rows, each.options);
        // The rows are numbered 1 to 4 and alternate between two sorts. Two invoices with number 3
        // in the second place mean that 1 and 3 now stand together at the front, with 2 and 4
        // behind them.
        if (InvoiceCount(rows, each.options) != 2 || rows[1].FATIRS_NO != u"3")
            std::printf("%s stand apart\n", each.name), failures++;
    }
}

// Customer 120001 has waybills of 1,000 and 3,000, customer 120002 two of 100. With 20 per cent
// VAT that makes invoices of 4,800 and 240, whether the waybills are kept or not; only the A rows
// of the headers depend on it.
static void Merged(bool kept)
{
    const db::TestCase nothingStays(*database);
    // The days go into the header and into each line, so that both agree. They are captured by
    // value, because the inner function is called after dueIn has returned.
    const auto dueIn = [](int days) {
        return [=](TGnlFat& w) {
            w.Ust.OdemeTarihi = w.Ust.Tarih.addDays(w.Ust.OdemeGunu = int16_t(days));
            for (const TGnlKalemPtr& line : w.FGnlKalemler.KlmList())
                line->STra_ODEGUN = int16_t(days);
        };
    };
    SaveWaybill("1", {{"STK-001", 10, 100}}, "120001", dueIn(30));
    SaveWaybill("2", {{"STK-001", 1, 100}}, "120002");
    SaveWaybill("3", {{"STK-001", 20, 100}, {"STK-001", 8, 125}}, "120001", dueIn(60));
    SaveWaybill("4", {{"STK-001", 1, 100}}, "120002");  // all of it goes into the line of another
    TSampleInvoicing sample;
    sample.prm.IrsSaklansin = kept ? 'E' : 'H';
    sample.prm.IrsaliyeVadeDegis = 'E';
    // The customers alternate, and in this order no two neighbours may share an invoice. Only the
    // break by customer, set next, brings each customer's waybills together.
    CHECK(InvoiceCount(sample.Begin().Rest(), sample.options) == 4);
    sample.options.Kirilim = byCustomer;
    sample.options.MallarBir = true;
    CHECK(sample.All() == 2 && sample.Listed().empty() && sample.options.FatNo == "F00000000000003");
    // The 10 and 20 pieces at 100 become one line of 30. The 8 pieces at 125 stay apart because of
    // their price.
    CHECK_TEXT(InvoiceLines(), "STK-001 2 100, STK-001 30 100, STK-001 8 125");
    CHECK_TEXT(Headers(), (kept ? "11 4800, 12 240, A1 1200, A2 120, A3 3600, A4 120" : "11 4800, 12 240"));
    CHECK_TEXT(Books(), "40 5040 0");
    // The days are weighted by amount: (1,200 x 30 + 3,600 x 60) / 4,800 = 52.5, and the half day
    // is dropped.
    CHECK_TEXT(Rows("odemegunu", "tblfatuirs where ftirsip='1' and cari_kodu='120001'"), "52");  // of 52.5
    CHECK_TEXT(Rows("ltrim(kaynak_belge_no,'0'),ltrim(hedef_belge_no,'F0')", "tblbelgebaglanti"), "1 1, 2 2, 3 1, 4 2");
    if (!kept)
        return;
    Cancel("F00000000000001");
    Cancel("F00000000000002");
    // Cancelling opens the four waybills again. The 40 pieces stay delivered, while debt and
    // ledger rows are gone.
    CHECK(sample.Listed().size() == 4);
    CHECK_TEXT(Books(), "40");
}

// The customer owed the waybills, and serial numbers hung on their lines: both go over to the one invoice, and back.
static void OwedWithSerials()
{
    const db::TestCase nothingStays(*database);
    for (const QString number : {"1", "2"})
        SaveWaybill(
            number, {{"TKP-001", 1, 100}, {"STK-001", 1, 50}}, "120001",
            [&](TGnlFat& w) {
                // The waybill itself is posted to the customer's account. The run gets the same
                // setting below and must replace these debts, not add to them: twice 150 with VAT
                // is 360, owed once.
                w.Prm.IRS_CARI = 'E';
                w.FGnlKalemler.IlkKalem()->Seriler = std::make_shared<TSeriListesi>(
                    TSeriListesi{{.SeriNo = 'S' + number, .Miktar = 1}});
            },
            afAIrs);
    TSampleInvoicing sample(afAFat);
    sample.prm.IRS_CARI = 'E';
    sample.options.MallarBir = true;
    CHECK(sample.All() == 1);
    CHECK_TEXT(InvoiceLines(), "STK-001 2 50, TKP-001 1 100, TKP-001 1 100");
    CHECK_TEXT(Rows("trim_scale(alacak)", "tblcahar"), "360");
    CHECK_TEXT(Rows("seri_no,sthar_ftirsip,l.sira", "tblseritra join tblsthar l on l.inckeyno=stra_inc and miktar>0"),
        "S1 2 1, S2 2 3");
}

// Two lines of the same goods and price on one waybill, which would merge if the change did not
// prevent it. Some changes make the lines differ by their place; the discount as an amount and the
// depot with cells are the same on both lines and still keep them apart.
static void LinesThatStayApart()
{
    const struct {
        const char* name;
        void (*change)(TGnlKalem&);
    } cases[] = {{"discount as an amount", [](TGnlKalem& line) { line.Isk_Flag = itTutar; }},
        {"another discount", [](TGnlKalem& line) { line.STra_SatIsk = line.Sira; }},
        {"in cells", [](TGnlKalem& line) { line.DEPO_KODU = 2; }},
        {"names of their own",
            [](TGnlKalem& line) {
                line.Ekalanneden = '1';
                line.Ekalan = line.Sira == 1 ? "March" : "April";
            }},
        {"another account", [](TGnlKalem& line) { line.MuhasebeKodu = line.Sira == 1 ? "600-01-001" : "600-01-002"; }},
        {"another reference", [](TGnlKalem& line) { line.ReferansKodu = line.Sira == 1 ? "R1" : "R2"; }}};
    for (const auto& each : cases) {
        const db::TestCase nothingStays(*database);
        SaveWaybill("1", {{"STK-001", 1, 100}, {"STK-001", 1, 100}}, "120001", [&](TGnlFat& w) {
            // The place is set before the change is made, because several changes read Sira to
            // tell the two lines apart.
            for (int place = 0; const TGnlKalemPtr& line : w.FGnlKalemler.KlmList())
                line->Sira = ++place, each.change(*line);
        });
        // Must come before the run begins: TInvoicingRun reads the depots with cells once, when it
        // is constructed.
        Database().run("update tblstokdp set c_yedek1='E' where depo_kodu=2");
        TSampleInvoicing sample;
        sample.options.MallarBir = true;
        if (sample.All() != 1 || InvoiceLines() != "STK-001 1 100, STK-001 1 100")
            std::printf("%s: %s\n", each.name, qPrintable(InvoiceLines())), failures++;
    }
}

// Goods that came before their invoice wait on an account, which the invoice clears.
static void PostedWaybills()
{
    const db::TestCase nothingStays(*database);
    Database().run("insert into tblmuplan (hesap_kodu,agm) values ('159-1','M'), ('159-2','M')");
    for (int number = 0; const char* account : {"159-1", "159-2", "159-1"})
        SaveWaybill(
            QString::number(++number), {{"STK-001", 1, 100}}, "120001",
            [&](TGnlFat& w) {
                w.Flagler += fgAlisIrsMuh;
                w.Ust.AlisIrsKarsiKod = account;
            },
            afAIrs);
    TSampleInvoicing sample(afAFat);
    // An invoice clears one account only. The first run bills the two waybills on 159-1 and
    // reports the one on 159-2 in HataList; that one stays open, and the second run bills it.
    // Afterwards both accounts are at 0 and the goods stand at 300.
    CHECK(sample.All() == 1 && sample.run->HataList.size() == 1 && sample.All() == 1);
    CHECK_TEXT(Rows("heskod,trim_scale(sum(tutar))", "tblmuhagec where heskod like '15%' group by heskod"),
        "153-01-001 300, 159-1 0, 159-2 0");
}

// Waybills of 10,000 and 30,000 with 20 % VAT; the company withholds half of it, but 1 was typed on each. That counts
// for goods that go back, and where the user wants it to stay, even if the run withholds nothing; also of both
// together.
static void Withholding()
{
    // What is expected is the second footer amount and the total of each invoice. Half the VAT on
    // 10,000 is 1,000, which leaves 11,000 of 12,000; on 30,000 it is 3,000, which leaves 33,000
    // of 36,000. Merged, the two typed amounts add up: 48,000 - 2 = 47,998.
    const struct {
        TTevkifatCalculationType method;
        TFatTip type;
        const char* expected;
        bool keeps = false, merged = false;
    } cases[] = {{tctCalcAll, ftAcik, "-1000 11000, -3000 33000"}, {tctDontCalc, ftAcik, "0 12000, 0 36000"},
        {tctCalcWithOrderValue, ftAcik, "-1 11999, -1 35999"}, {tctDontCalc, ftIade, "-1 11999, -1 35999"},
        {tctDontCalc, ftAcik, "-1 11999, -1 35999", true}, {tctDontCalc, ftAcik, "-2 47998", true, true}};
    for (const auto& [method, type, expected, keeps, merged] : cases) {
        const db::TestCase nothingStays(*database);
        Database().run("update tblsfatuprm set fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT', tevkifatoranipay=5,"
                       " tevkifatoranipayda=10");
        ForgetParamQueries();
        // The number serves both as the waybill's number and as its quantity.
        for (const int quantity : {1, 3})
            SaveWaybill(QString::number(quantity), {{"STK-001", double(quantity), 10000}}, "120001", [&](TGnlFat& w) {
                w.Ust.Tipi = type;
                SetSecondFooterAmount(w, -1);
            });
        TSampleInvoicing sample;
        sample.options.IrsBir = merged;
        sample.options.Tevkifat = method;
        sample.options.KeepsWithheld = keeps;
        sample.filter.Types = {type, type};
        CHECK(sample.All() == (merged ? 1 : 2));
        CHECK_TEXT(Rows("trim_scale(coalesce(fat_altm2,0)),trim_scale(geneltoplam)", "tblfatuirs where ftirsip='1'"),
            expected);
    }
    // The last TestCase has ended with its loop, so the parameters are back as they were and the
    // ones read meanwhile must be forgotten.
    ForgetParamQueries();
}

// Customers who take e-invoices have a run of their own. A gift needs a reason why it bears no VAT.
static void EInvoices()
{
    const db::TestCase nothingStays(*database);
    SaveWaybill("1", {{"STK-001", 1, 100}});
    // A discount of 100 per cent turns the last line into the gift.
    SaveWaybill("2", {{"STK-001", 1, 100}, {"STK-003", 1, 100}}, "120002",
        [](TGnlFat& w) { w.FGnlKalemler.SonKalem()->STra_SatIsk = 100; });
    // Customer 120002 becomes a taker of e-invoices because the tax number on the card is also in
    // tblefatcari.
    Database().runMany(std::vector<std::string>{"update tblefatprm set efatenteg='E'",
        "insert into tblefatseri (seri) values ('EFA')",
        "update tblcasabit set vergi_numarasi='2222222222' where cari_kod='120002'",
        "insert into tblefatcari (identifier,alias,tarih) values ('2222222222','pk','2020-01-01')"});
    ForgetParamQueries();
    TSampleInvoicing sample;
    for (const char* since : {"'2020-01-01'", "null"}) {  // the list of users may say no day
        Database().run(std::string("update tblefatcari set tarih=") + since);
        // Only the other customer is listed, whether the entry has a day or none; the waybill of
        // 120002 waits for a run with EFatCari.
        CHECK(sample.Listed().size() == 1 && sample.Listed()[0].CARI_KODU == "120001");
    }
    sample.options.EFatCari = true;
    sample.options.FatNo = "EFA000000000001";
    {
        const TPreparedAnswers declines(
            {.Form = {}, .Question = [](const QString&, int) { return int(mrNo); }, .Dialog = {}});
        // The gift has no reason yet and the question is answered with no, so nothing is invoiced.
        // The run leaves TopOnay set in the caller's options; it is checked and cleared here, so
        // that it does not carry over into the next run.
        CHECK(sample.All() == 0 && std::exchange(sample.options.TopOnay, false));
    }
    sample.options.IstisnaKodu = 351;
    CHECK(sample.All() == 1 && sample.options.FatNo == "EFA000000000002");
    CHECK_TEXT(Rows("gib_fatirs_no", "tblfatuirs where ftirsip='1'"), "EFA" + Today().toString("yyyy") + "000000001");
    TSampleDocument invoice;
    // The reason goes only to the line without VAT. The first line, which bears VAT, keeps 0.
    CHECK(invoice.Load("EFA000000000001") && invoice.fat.FGnlKalemler.IlkKalem()->KalemDetay.ExemptionCode == 0
        && invoice.fat.FGnlKalemler.SonKalem()->KalemDetay.ExemptionCode == 351);
    ForgetParamQueries();
}

static void WholesaleMarket()
{
    const db::TestCase nothingStays(*database);
    SaveWaybill("1", {{"STK-001", 1, 100}}, "120001",
        [](TGnlFat& waybill) { waybill.Ust.HalFaturasi = THalFatTip::ftEirsaliye; });
    CHECK(TSampleInvoicing().All() == 1);
    // The kind is not copied from the waybill: ftEirsaliye there becomes ftSatici on the invoice.
    CHECK_TEXT(Rows("halfat", "tblfatuirs where ftirsip='1'"), QString::number(int(THalFatTip::ftSatici)));
}

// Nothing may stay of a trial, whether or not the user is asked to confirm the invoice. The tables
// are compared with their state before both runs.
static void TrialPrint()
{
    const db::TestCase nothingStays(*database);
    SaveWaybill("1", {{"STK-001", 1, 100}});
    const TState before = Tables();
    const TPreparedAnswers agrees(
        {.Form = {}, .Question = [](const QString&, int) { return int(mrYes); }, .Dialog = {}});
    TSampleInvoicing sample;
    sample.options.DenBas = true;
    for (const bool confirmed : {false, true}) {
        double printed = 0;
        sample.options.TopOnay = confirmed;
        sample.Begin().Confirm = [](TGnlFat&) { return true; };
        // Adds up the totals of trial prints only. The 120 expected below therefore means exactly
        // one print, made as a trial and with the full total.
        sample.run->Print = [&](TGnlFat& invoice, bool trial) { printed += trial ? invoice.Ust.GenelToplam : 0; };
        CHECK(sample.Finish() == 0 && printed == 120);
    }
    ExpectSame("trial", before);
}

// Of the 50 for goods of 1,500 the invoices bear 50 x 200 / 1,500 and 50 x 700 / 1,500 without it; the rest waits.
static void ByCondition()
{
    const db::TestCase nothingStays(*database);
    WriteSetting("FATURA", "KOSULAGOREKALEMBIRLESTIR", "1");
    SaveWaybill("1", {{"STK-001", 1, 100}, {"STK-001", 2, 100}, {"STK-001", 4, 100}, {"STK-001", 8, 100}}, "120001",
        [](TGnlFat& w) {
            for (int i = 0; const char* code : {"PESIN", "BAYI", "PESIN", ""})
                w.FGnlKalemler.GetKalem(i++)->Stra_KosulK = code;
            w.Ust.Fat_AltM[1] = 50;
        });
    TSampleInvoicing sample;
    sample.prm.IrsaliyeParcalama = 'E';
    sample.options.MallarBir = true;
    CHECK(sample.All() == 2);
    // The shares are rounded on the running sum: 50 x 200 / 1,500 = 6.67, then 50 x 700 / 1,500 =
    // 23.33, less 6.67 = 16.66. Rounded by itself the second would be 16.67.
    CHECK_TEXT(Rows("ltrim(fatirs_no,'F0'),kosulkodu,trim_scale(bruttutar),trim_scale(coalesce(fat_altm1,0))",
                   "tblfatuirs where ftirsip='1'"),
        "1 BAYI 200 6.67, 2 PESIN 500 16.66");
    // The 1 and 4 pieces of PESIN are merged into 5. The three lines that were billed remain as
    // kind E with a quantity of 0, and only the 8 pieces are still open as kind 3.
    CHECK_TEXT(Rows("sthar_ftirsip,trim_scale(sthar_gcmik)", "tblsthar"), "1 2, 1 5, 3 8, E 0, E 0, E 0");
    WriteSetting("FATURA", "KOSULAGOREKALEMBIRLESTIR", "0");
}

static void Import()
{
    const db::TestCase nothingStays(*database);
    for (const char* number : {"1", "2", "3"})
        SaveWaybill(
            number, {{"STK-001", 10, 30}}, "120001",
            [](TGnlFat& w) {
                w.Prm.DOVIZ_TAKIP = 'E';
                w.FGnlKalemler.IlkKalem()->STra_DOVTIP = 1;
                w.FGnlKalemler.IlkKalem()->STra_DOVFIAT = 1;
            },
            afAIrs);
    TSampleInvoicing sample(afAFat);
    sample.options.IrsBir = false;
    // A reference into the options, so the assignment below changes what the run will read. First
    // comes the value that ImportValue finds: three times 10 pieces at 1 in foreign money is 30,
    // at a rate of 30 / 1.
    TIthalat& import = sample.options.Ithalat.emplace(ImportValue(sample.Listed()));
    CHECK(import.Fob == 30 && import.Kur == 30);
    import = {.Fob = 30, .TLFob = 1200, .Kur = 40, .Masraf = {{"760-01-010"}}, .Tutar = {{100, 0, 0, 0, 0, 1200}}};
    CHECK(sample.All() == 3);
    CHECK_TEXT(Books(), "30 -1200 0");
    // The cost of 100 is spread over three invoices of 10 out of 30 each. The shares cannot be
    // equal to the cent, but they have to add up to 100 again.
    CHECK_TEXT(
        Rows("trim_scale(-tutar)", "tblmuhagec where heskod='760-01-010'"), "33.33, 33.33, 33.34");  // to the goods
    for (const auto& [number, customer] : sample.run->Faturalasanlar)
        Cancel(qPrintable(number), afAFat);
    // Cancelling has to take the costs and the other rate out of the goods again: the lines are
    // back on open waybills with their net price of 30.
    CHECK_TEXT(Rows("sthar_ftirsip,trim_scale(sthar_nf)", "tblsthar"), "4 30, 4 30, 4 30");
    CHECK_TEXT(Books(), "30");
}

static void Branches()
{
    // Declared before the TestCase and so destroyed after it: the settings are read again only
    // when the database has its old contents back. In the other order the session would keep the
    // settings of this test.
    const auto settingsAgain = qScopeGuard([] { CurrentSession()->ParamDoldur(), ForgetParamQueries(); });
    const db::TestCase nothingStays(*database);
    AddBranch();
    Database().run("update tblcasabit set sube_kodu=-1");
    Database().run("update tblstsabit set sube_kodu=-1");
    Database().run("update tblsfatuprm set irs_cari='E'");
    // Has deleted invoices archived, so that there is something to restore further down.
    Database().run("insert into silinenkayitlarparam (sira, geri_alinabilsin) values (1, 'E')");
    Database().run("insert into silinenkayitlar_belgetipi values (1, 1, 'E', 30, 'E')");
    ForgetParamQueries();
    SaveWaybill("1", {{"STK-001", 1, 100}});
    {
        // The same number as the waybill before it, but in branch 1. A run that covers both must
        // tell them apart by branch.
        const BranchScope there(1);
        SaveWaybill("1", {{"STK-001", 2, 100}});
    }
    TSampleInvoicing sample;
    // Without Subeler the list has only the session's own branch.
    CHECK(sample.Listed().size() == 1);
    sample.options.Subeler = {0, 1};
    sample.options.MallarBir = true;
    CHECK(sample.All() == 1);
    const auto lines = [] { return Rows("sthar_ftirsip,sube_kodu,trim_scale(sthar_gcmik)", "tblsthar"); };
    // The one invoice keeps a line for each branch, even with MallarBir, since each branch
    // delivered its own goods. The kept waybills are at 0, so the 3 pieces count once.
    CHECK_TEXT(lines(), "1 0 1, 1 1 2, A 0 0, A 1 0");
    CHECK_TEXT(Books(), "3 360 0");
    {
        TSampleDocument made;
        // An invoice over several branches cannot get another number here; the change is refused
        // with a message.
        TKeyChange change{.number = "F00000000000009"};
        CHECK(made.Load("F00000000000001") && !ChangeDocumentKey(made.fat, change)
            && made.errors.HataMesajiGetir().contains("merkezden"));
    }
    Cancel("F00000000000001");
    CHECK_TEXT(lines(), "3 0 1, 3 1 2");
    CHECK_TEXT(Rows("sube_kodu,trim_scale(borc)", "tblcahar"), "0 120, 1 240");  // each branch has its own again

    // Deleted, it comes back only while nobody bills its waybills again; and then each branch has delivered its own.
    const auto bill = [] {
        TSampleInvoicing again;
        again.options.Subeler = {0, 1};
        return again.All() == 1;
    };
    CHECK(bill());
    Cancel("F00000000000001");
    const auto restore = [] {
        const auto kinds = OpenArchive(1);
        // The row lies inside kinds, which must therefore live until the document is restored.
        const TSilinenKayit& row = *kinds.at(0).SilinenKayitList.at(0);
        RestoreDocument(row, *SilinenFaturaGetir(row));
    };
    CHECK_RAISES(EKorvanWarning, restore());
    CHECK(bill());
    {
        TSampleDocument invoice;
        const ProgramScope program(1, 1);
        CHECK((invoice.Load("F00000000000001") && invoice.fat.Iptal(nullptr, true, false, true, fiDeleteAll))
            || invoice.Tell());
    }
    // fiDeleteAll takes the waybills along with the invoice. What is restored afterwards is the
    // invoice alone: its lines know their branches, but no A rows come back.
    CHECK_TEXT(lines(), "");
    restore();
    CHECK_TEXT(lines(), "1 0 1, 1 1 2");
    {
        TSampleDocument invoice;
        const ProgramScope program(1, 1);
        CHECK((invoice.Load("F00000000000001") && invoice.Save()) || invoice.Tell());
        CHECK(!(invoice.Load("F00000000000001") && invoice.Save()));  // from then on it stays as it is
    }
    CHECK_TEXT(lines(), "1 0 1, 1 1 2");
    CHECK_TEXT(Books(), "3 360 0");
    Cancel("F00000000000001");
    // The waybills went with the deletion above, so the last part needs new ones.
    SaveWaybill("1", {{"STK-001", 1, 100}});
    {
        const BranchScope there(1);
        SaveWaybill("1", {{"STK-001", 2, 100}});
    }

    // With projects each branch has its goods in the ledger. They leave it, though the company posts in another way by
    // then.
    const auto ledger = [](const char* settings) {
        // Both the session and the parameter queries hold what they read earlier, so both are
        // renewed after each change of tblparam.
        Database().run(std::string("update tblparam set yedek11='E', muhenteg=1, ") + settings);
        CurrentSession()->ParamDoldur();
        ForgetParamQueries();
    };
    // Looks for the sales in both places where entries may be, tblmuhfis and tblmuhagec, and
    // brings them to one sign. A branch whose entries cancel out is dropped, so an empty text
    // means that nothing is left in any branch.
    const auto goods = [] {
        return Rows("sube,trim_scale(sum(tutar))",
            "(select sube_kodu sube, case ba when '1' then tutar else -tutar end tutar from tblmuhfis where hes_kod ~ "
            "'^600' union all select case yedek5 when 'E' then yedek9 else sube_kodu end, -tutar from tblmuhagec where "
            "kayittipi in (1,2,4) and heskod ~ '^600') l group by sube having sum(tutar)<>0");
    };
    ledger("muhcevrimici=1");
    TSampleInvoicing posted;
    posted.options.Subeler = {0, 1};
    CHECK(posted.All() == 1);
    CHECK_TEXT(goods(), "0 -100, 1 -200");
    // The invoice was posted with muhcevrimici on and is cancelled with it off. The sum over both
    // tables has to be 0 all the same.
    ledger("muhcevrimici=0, muhterskayit=1");
    Cancel("F00000000000001");
    CHECK_TEXT(goods(), "");
}

// Somebody else is quicker, a write fails, the user gives up: the invoices before it stand, and its waybills are open.
static void Troubles()
{
    // Of five waybills, number 1 is billed by the rival after the run has begun, so it is only
    // reported. Number 2 changes while it is being billed, and the user goes on. Number 3
    // succeeds. The write fails for number 4, and the user cancels, so number 5 is never tried.
    const db::TestCase nothingStays(*database);
    for (const char* number : {"1", "2", "3", "4", "5"})
        SaveWaybill(number, {{"STK-001", 1, 100}});
    QStringList asked;
    const TPreparedAnswers answers({.Form = {},
        .Question = [&](const QString& text, int) { return asked += text, int(asked.size() < 2 ? mrYes : mrCancel); },
        .Dialog = {}});
    TSampleInvoicing sample, rival;
    sample.options.IrsBir = false;
    const auto listed = sample.Listed();
    // Raises the version of the waybills after this invoice was gathered, so what it was made from
    // is out of date when it is saved. Gathered is called outside a transaction, so the change
    // outlives the failed invoice. Later waybills are not hurt by it.
    sample.Begin().Gathered = [](const TGnlFat&, TWaybillGroup waybills) {
        if (waybills[0].FATIRS_NO.toInt() == 2)
            Database().run("update tblfatuirs set surum=surum+1");
    };
    rival.filter.Numbers = {"000000000000001", "000000000000001"};
    rival.options.FatNo = "R00000000000001";
    CHECK(rival.All() == 1);
    // The database now refuses to turn a waybill ending in 4 into a kept one, which makes the
    // write fail within the transaction of its invoice.
    RunAsProgram("alter table tblfatuirs add check (ftirsip<>'A' or fatirs_no not like '%4')");
    CHECK(sample.Finish() == 1 && sample.run->FatIptal && asked.size() == 2);
    CHECK(sample.run->HataList.size() == 1 && sample.run->HataList[0].fIrsNo.toInt() == 1);
    // Two invoices stand, the run's own for waybill 3 and the rival's for waybill 1. Waybills 2, 4
    // and 5 are still kind 3, and nothing is left of the attempts that failed.
    CHECK_TEXT(Headers(), "11 120, 1R00000000000001 120, 32 120, 34 120, 35 120, A1 120, A3 120");
    CHECK_TEXT(Books(), "5 240 0");
    try {
        // The list dates from before both runs, and two of its waybills have been billed since.
        // The check must raise; getting past it counts as a failure.
        CheckStillOpen(listed, sample.options);
        failures++;
    } catch (const EKorvanWarning& told) {
        CHECK(QString(told.what()).contains("faturalandı"));
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase own;
    database = &own;
    LogIn({"demo", "demo"}, own.login())
        ->Connection()
        .run("update tblparam set satism_hes_kod_1='760-01-010', satism_hes_kod_2='760-01-010'");
    const auto session = LogIn({"demo", "demo"}, own.login());
    const SessionScope inForce(session.get());
    Groups();
    StandTogether();
    Merged(true);
    Merged(false);
    OwedWithSerials();
    LinesThatStayApart();
    PostedWaybills();
    Withholding();
    TrialPrint();
    WholesaleMarket();
    ByCondition();
    Import();
    Branches();
    Troubles();
    EInvoices();
    return failures;
}
