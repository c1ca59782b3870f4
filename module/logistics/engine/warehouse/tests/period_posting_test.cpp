// A month of warehouse slips and transfers between two branches, posted to every kind of ledger, again and again.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/engine/warehouse/posting_tasks.h"
#include "module/logistics/engine/warehouse/receipt_of_issue.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

// The SQL goes straight to the database and not through the document classes. The tests use it to
// change movements or parameters after the fact and then look at what the next posting makes of
// them.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// One line of a slip. With a cost, posting slip by slip takes the cost and a summary takes the
// price; a cost of 0 leaves the price for both. The account and the purpose are empty for
// transfers, whose accounts come from the stocks of the two branches.
struct TGoods {
    const char* stock;
    double quantity, price, cost;
    const char *account, *purpose;
};

// Saves a whole document of March 2026 the way a user would, under the program that belongs to its
// kind. It goes through Save, so whatever saving brings with it happens here too, such as a
// posting of its own while PostAtOnce is on.
static void Slip(TAltFat kind, const char* number, int day, std::initializer_list<TGoods> goods)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument d(kind);
    d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = DateOf(2026, 3, day);
    d.Head(number);
    d.fat.Ust.AmbHarTur = kind == afDepo ? 'B' : 'C';
    d.fat.Ust.CikisYeri = 'M';
    // A transfer has no customer but two branches: the goods leave 0 and enter 1. Head has to run
    // before this, as the customer is cleared after it.
    if (kind == afDepo) {
        d.fat.Ust.Cari = {};
        d.fat.Ust.GirisCikisKod = {0, 1};
    }
    for (const TGoods& of : goods) {
        d.Line(of.stock, of.quantity, of.price);
        // Line has just appended this entry, so the last one in the list is the one to complete.
        // Cost, account and purpose are no arguments of Line and are set on the entry itself.
        TGnlKalem& line = *d.fat.FGnlKalemler.KlmList().back();
        line.STra_IAF = of.cost;
        line.MuhasebeKodu = of.account;
        line.Ekalan = of.purpose;
        if (kind == afDepo)
            line.Gir_Depo_Kodu = 1;
    }
    // Tell is reached only when Save fails, so a document that cannot be saved counts as a failure
    // of its own and not merely as wrong sums later on.
    CHECK(d.Save() || d.Tell());
}

// The common stock of movements. Most tests change some of these rows and put them back at their
// end, since the next ones count on the same sums.
static void March()
{
    AddBranch();
    Run("insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('157-01-001', 'Şubedeki mallar', 'M')");
    // Branch 1 keeps its goods on 157-01-001 and the head office on 153-01-001. On one and the
    // same account the two sides of a transfer would cancel each other in Books, and a transfer
    // could not be told from none.
    Run("update tblstmuhdetay set alis_hesabi='157-01-001' where sube_kodu=1");
    Slip(afAmbarC, "S00000000000001", 5,
        {{"STK-001", 4, 70, 62.5, "770-01-010", "OFIS"}, {"STK-002", 2, 130, 125, "760-01-010", "TANITIM"}});
    // The receipt has no cost, so its 45 counts in both ways of posting and is taken off
    // 770-01-010.
    Slip(afAmbarG, "S00000000000002", 20, {{"STK-001", 1, 45, 0, "770-01-010", "OFIS"}});
    Slip(afDepo, "T00000000000001", 10, {{"STK-001", 3, 10, 0, "", ""}});
    // 2 at 20.005 make 40.01, an amount that shows whether the product is rounded and not the
    // price.
    Slip(afDepo, "T00000000000002", 31, {{"STK-002", 2, 20.005, 0, "", ""}});
}

// What the ledger has of all postings with this ending, by account; what was taken back does not count.
static QString Books(const char* ending)
{
    // Adds up both places where a posting can stand: rows in tblmuhagec, whose amounts carry their
    // sign, and vouchers in tblmuhfis, where ba '1' counts as plus and anything else as minus. In
    // '%%1' the first sign stays as the wildcard of LIKE and %1 takes the ending. An ending that
    // itself closes with % therefore finds the text anywhere in the key. Accounts that come to
    // zero are left out, so an empty result can also mean a posting that balances on each account.
    return Value(QString(
        "select coalesce(string_agg(hesap||' '||trim_scale(tutar),', ' order by hesap),'') from (select "
        "hesap, sum(tutar) tutar from (select heskod hesap, tutar from tblmuhagec where kayittipi in "
        "(1,2,4) and entegrefkey like '%%1' union all select hes_kod, case ba when '1' then tutar else "
        "-tutar end from tblmuhfis where entegrefkey like '%%1') l group by hesap having sum(tutar)<>0) b")
                     .arg(ending));
}
static void ExpectBooks(const QString& step, const char* ending, const char* expected)
{
    // A difference is printed and counted, and the run goes on, so one wrong step does not hide
    // those after it.
    if (const QString found = Books(ending); found != expected)
        std::printf("%s: %s\n      expected %s\n", qPrintable(step), qPrintable(found), expected), failures++;
}

// Posts the slips of one month, slip by slip or as a summary. With otExternal nobody is asked
// anything: what a user would hear is found in Told, and where a question would decide, an
// exception comes.
static TKorXAmbMuhFis Slips(bool bySlip, const char* month = "03")
{
    TKorXAmbMuhFis posting(otExternal);
    posting.FIntYil = "2026";
    posting.FIntAy = month;
    posting.FAmbFisNoKirilimliAktar = bySlip;
    return posting;
}
// Posts the transfers of March, in one voucher for both branches or in one for each. The
// difference account balances the voucher of each branch when they stand apart.
static TKorXDepTransMuh Transfers(bool together, const char* difference = "393-01-001")
{
    TKorXDepTransMuh posting(otExternal);
    posting.FYilKodu = "2026";
    // Transfers take the month without its zero, while Slips gives it as "03". Both mean March.
    posting.FAyKodu = "3";
    posting.FEntBilMerkezdeOlus = together;
    posting.FFarkTransferMuhKodu = difference;
    return posting;
}

// By cost 4 x 62.5 = 250 and 2 x 125 = 250 went out and 1 x 45 came back, which leaves 250 - 45 =
// 205 on 770 and -(500 - 45) = -455 on the stock account. By price it is 280 - 45 = 235, 260 and
// -495. The transfers are 3 x 10 + 2 x 20.005 = 70.01. The difference account does not appear
// there, as its two sides cancel each other.
static const char slipsAtCost[] = "153-01-001 -455, 760-01-010 250, 770-01-010 205",
                  slipsAtPrice[] = "153-01-001 -495, 760-01-010 260, 770-01-010 235",
                  transfers[] = "153-01-001 -70.01, 157-01-001 70.01";

// The settings that decide where a posting ends up. Only with atOnce does it go to tblmuhfis as
// vouchers; "vouchers later" still leaves rows in tblmuhagec, as the checks in EveryLedger show.
// The number in atOnce also serves as the count of vouchers that a posting of slips must have
// made.
static const struct TLedger {
    const char* name;
    int integration, atOnce, reversed;
} ledgers[] = {{"rows", 0, 0, 0}, {"vouchers at once", 1, 1, 0}, {"vouchers later", 1, 0, 0},
    {"vouchers at once, reversed", 1, 1, 1}};

// Switches to another kind of ledger and empties the tables of the old one, so that nothing posted
// under other settings is counted or has to be taken back.
static void BeginLedger(const TLedger& ledger)
{
    Run(QString("update tblparam set muhenteg=%1, muhcevrimici=%2, muhterskayit=%3")
            .arg(ledger.integration)
            .arg(ledger.atOnce)
            .arg(ledger.reversed));
    Run("delete from tblmuhagec; delete from tblmuhfis; delete from tblmuhmas; delete from tblmuhfisek");
    // The session keeps the parameters it has read, and queries for them are remembered. Without
    // both calls the update above would not be seen by the next posting.
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

static void EveryLedger()
{
    // For each ledger the slips and then the transfers are posted five times over. The sums must
    // stay those of a single posting, whichever way the one before it was made.
    for (const TLedger& ledger : ledgers) {
        BeginLedger(ledger);
        const QString name(ledger.name);
        // Slips are posted under program 21 and transfers under 54. The scope decides which
        // program counts as running, so each group of postings opens its own.
        const ProgramScope program(1, 21);
        // The order covers each change: the same way twice, from slips to summary, the summary
        // twice, and back again. A posting that did not take back the one before it would show as
        // doubled sums, such as -910 in place of -455.
        for (const bool bySlip : {true, true, false, false, true}) {
            TKorXAmbMuhFis posting = Slips(bySlip);
            posting.Calistir();
            CHECK(posting.MuhFisList().size() == size_t(ledger.atOnce) && posting.Told().size() == 1);
            ExpectBooks(name + (bySlip ? ", by slip" : ", summary"), "AMBARMUH", bySlip ? slipsAtCost : slipsAtPrice);
        }
        const ProgramScope ofTransfers(1, 54);
        // Ends with the vouchers by branch, because the check of the balances below reads the
        // difference account of each branch.
        for (const bool together : {false, false, true, true, false}) {
            TKorXDepTransMuh posting = Transfers(together);
            posting.Calistir();
            // Vouchers are listed only where they are made at once: one for both branches
            // together, or one for each of the two.
            CHECK(posting.MuhFisList().size() == (!ledger.atOnce ? 0 : together ? 1 : 2));
            ExpectBooks(name + (together ? ", one voucher" : ", by branch"), "DEPTRANSMUH", transfers);
        }
        // each branch has its balance
        Expect(ledger.name,
            ledger.atOnce
                ? "select count(*)::text from (select sum(case ba when '1' then tutar else -tutar end) from "
                  "tblmuhfis group by ay_kodu, fisno having sum(case ba when '1' then tutar else -tutar "
                  "end)<>0) v"
                : "select string_agg(sube_kodu||':'||trim_scale(tutar),' ' order by sube_kodu) from tblmuhagec "
                  "where kayittipi in (1,2) and heskod='393-01-001'",
            ledger.atOnce ? "0" : "0:70.01 1:-70.01");
    }
    // Back to plain rows, which the tests that follow read and delete in tblmuhagec.
    BeginLedger(ledgers[0]);
}

// By document each line carries the quantity of its own group.
static void Lines()
{
    const ProgramScope program(1, 54);
    // One object is run twice with another FMuhTipi in between. The second run replaces the first,
    // so each check sees the lines of one run only.
    TKorXDepTransMuh posting = Transfers(true);
    posting.FMuhTipi = mtDetayli;
    posting.Calistir();
    const char* lines = "select string_agg(tutar||'/'||trim_scale(miktar)||'/'||aciklama,', ' order by sira) from "
                        "tblmuhagec where kayittipi in (1,2)";
    // Quantities stand on the lines of the giving branch, 3 and 2, and are 0 on those of the
    // receiving one.
    Expect("by document", lines,
        "-30/3/0 Kodlu Şube T00000000000001 Nolu Fiş, -40.01/2/0 Kodlu Şube T00000000000002 Nolu Fiş, 30/0/1 Kodlu "
        "Şube "
        "T00000000000001 Nolu Fiş, 40.01/0/1 Kodlu Şube T00000000000002 Nolu Fiş");
    posting.FMuhTipi = mtKumule;
    posting.Calistir();
    // Put together, the lines add amounts and quantities: 30 + 40.01 = 70.01 and 3 + 2 = 5. The
    // description loses the number of the document, as the line now stands for two.
    Expect("together", lines, "-70.01/5/0 Kodlu Şube , 70.01/0/1 Kodlu Şube ");
    Run("delete from tblmuhagec");

    const ProgramScope slips(1, 21);
    // A posting of a single day up to a given slip. It takes the two lines of the first slip, 250
    // each at cost, and its key carries the day 05 after the month 03.
    TKorXAmbMuhFis bySlip = Slips(true);
    bySlip.FIntGun = 5;
    bySlip.FFisNo2 = "S00000000000001";
    bySlip.Calistir();
    Expect("slip lines",
        "select string_agg(heskod||' '||tutar||' '||aciklama||' '||muhrefkod||' '||refkod||' '||entegrefkey,"
        "', ' order by sira) from tblmuhagec where tutar>0 and kayittipi=1",
        "760-01-010 250 AMBAR FİŞİ TANITIM Tanıtım 9011 AC 012026030500000AMBARMUH, 770-01-010 250 AMBAR FİŞİ OFIS "
        "Ofis "
        "kullanımı 9011 AC 012026030500000AMBARMUH");
    Run("delete from tblmuhagec");
}

// Months were once keyed without their zero, and an emptied period loses its posting.
static void EarlierPostings()
{
    const ProgramScope program(1, 21);
    Slips(true).Calistir();
    // Gives the posting a key of the earlier form, with 3 and not 03 after the year. If the next
    // run did not know this form it would post beside the old rows, and -455 would become -910.
    Run("update tblmuhagec set entegrefkey='012026300000AMBARMUH'");
    Slips(true).Calistir();
    ExpectBooks("keyed without a zero", "AMBARMUH", slipsAtCost);
    // With no slip left in March the run has nothing to post. It must still take back what stands
    // there and say so, or the old sums would stay in the ledger for good.
    Run("update tblsthar set sthar_tarih=date '2026-04-02' where fisno like 'S%'");
    TKorXAmbMuhFis empty = Slips(true);
    empty.Calistir();
    CHECK(empty.Told().join('|').contains("geri alındı"));
    ExpectBooks("emptied", "AMBARMUH", "");
    // The receipt was dated the 20th and comes back on the 5th like the issue. The month has the
    // same sums, but a posting of day 5 finds both from here on.
    Run("update tblsthar set sthar_tarih=date '2026-03-05' where fisno like 'S%'");
}

// The year's end finds that March was wrong.
static void ChangedLongAgo()
{
    const ProgramScope program(1, 21);
    Slips(true).Calistir();
    // Changed in the table, not through a document, so nobody was told at the time. December has
    // no slips of its own, yet its posting compares the earlier months with their movements and
    // names 03.2026.
    Run("update tblsthar set sthar_gcmik=sthar_gcmik+1 where fisno='S00000000000001'");
    TKorXAmbMuhFis december = Slips(true, "12");
    december.Calistir();
    CHECK(december.Told().join('|').contains("03.2026"));
    Run("update tblsthar set sthar_gcmik=sthar_gcmik-1 where fisno='S00000000000001'; delete from tblmuhagec");
}

// Slips that users enter have no cost of their own: 4 at 70 and 2 at 130 went out.
static void WithoutCosts()
{
    const ProgramScope program(1, 21);
    // Changes the columns of each slip, posts March again and returns what the user would be told.
    const auto post = [](const char* columns) {
        Run(QString("update tblsthar set %1 where fisno like 'S%'").arg(columns));
        TKorXAmbMuhFis posting = Slips(true);
        posting.Calistir();
        return posting.Told().join('|');
    };
    // Keeps costs and prices by the key of the movement, so that both can be put back at the end
    // whatever the steps between have cleared.
    Run("create temp table kept as select inckeyno, sthar_iaf, sthar_nf from tblsthar where fisno ~ '^[ST]'");
    // Without a cost the price takes its place even slip by slip, so this way now gives the sums
    // of a summary.
    post("sthar_iaf=0");
    ExpectBooks("at their price", "AMBARMUH", "153-01-001 -495, 760-01-010 260, 770-01-010 235");
    // With neither cost nor price nothing is left to post. The earlier posting is taken back, and
    // the message names each slip with its stock, so that the user can find what lacks a value.
    const QString told = post("sthar_nf=0");
    CHECK(told.contains("geri alındı")
        && told.contains("S00000000000001 STK-001, S00000000000001 STK-002, S00000000000002 STK-001"));
    ExpectBooks("worth nothing", "AMBARMUH", "");
    {
        const ProgramScope ofTransfers(1, 54);
        TKorXDepTransMuh posting = Transfers(true);
        posting.Calistir();
        // The first run finds values and has nothing to explain. Once the prices are 0 the same
        // object must report the opposite, so Posted and WhyNot belong to the latest run.
        CHECK(posting.Posted() && posting.WhyNot().isEmpty());
        Run("update tblsthar set sthar_nf=0 where fisno like 'T%'");
        posting.Calistir();
        CHECK(!posting.Posted() && posting.WhyNot().contains("geri alındı"));
        ExpectBooks("transfers worth nothing", "DEPTRANSMUH", "");
    }
    Run("update tblsthar t set sthar_iaf=k.sthar_iaf, sthar_nf=k.sthar_nf from kept k where k.inckeyno=t.inckeyno");
}

// Whatever fails, the books stay as they were.
static void Refusals()
{
    const ProgramScope program(1, 54);
    // The posting that each refusal below must leave untouched.
    Transfers(false).Calistir();
    // Runs a posting that has to fail with an EKorvanWarning whose text names the cause, and then
    // compares the ledger with the transfers posted above. The second half matters as much as the
    // first: a run that took back the old posting before it noticed the fault would leave the
    // books empty.
    const auto refused = [](const char* why, const auto& post) {
        try {
            post();
            std::printf("%s: not refused\n", why), failures++;
        } catch (const EKorvanWarning& refusal) {
            if (!QString(refusal.what()).contains(why))
                std::printf("%s: %s\n", why, refusal.what()), failures++;
        }
        ExpectBooks(why, "DEPTRANSMUH", transfers);
    };
    refused("393-99-999", [] { Transfers(false, "393-99-999").Calistir(); });
    refused("STK-00", [] {  // the stocks of the second branch have no such account
        TKorXDepTransMuh posting = Transfers(false);
        posting.FGirisHesapTipi = htSatDiger2;
        posting.Calistir();
    });
    Run("update tblstsabit set muh_detaykodu=999 where stok_kodu='STK-002'");  // it has no ledger detail
    refused("STK-002", [] { Transfers(false).Calistir(); });
    // Slips have the same stock, so both ways of posting them must stop at it too. The books
    // compared are still those of the transfers.
    for (const bool bySlip : {true, false})
        refused("STK-002", [&] { Slips(bySlip).Calistir(); });
    // STK-002 gets the detail code of STK-001 again. Both stocks post to 153-01-001, so the sums
    // come out as before.
    Run("update tblstsabit s set muh_detaykodu=o.muh_detaykodu from tblstsabit o where o.stok_kodu='STK-001' and "
        "s.stok_kodu='STK-002'");
    // The ledger has lost an account that a slip names.
    Run("update tblsthar set muh_kodu='770-99' where fisno='S00000000000001' and stok_kodu='STK-001'");
    for (const bool bySlip : {true, false})
        refused("770-99", [&] { Slips(bySlip).Calistir(); });
    Run("update tblsthar set muh_kodu=null where muh_kodu='770-99'");  // and one that names none
    for (const bool bySlip : {true, false})
        refused("S00000000000001, STK-001", [&] { Slips(bySlip).Calistir(); });
    Run("update tblsthar set muh_kodu='770-01-010' where muh_kodu is null and fisno='S00000000000001'");
    // 13 is no month, and the run has to stop before it touches the ledger.
    refused("gün veya ay", [] {
        TKorXDepTransMuh posting = Transfers(false);
        posting.FAyKodu = "13";
        posting.Calistir();
    });

    // Another user posts the month between this one's question and his answer.
    const QStringList keys{"012026032DEPTRANSMUH"};
    // The object remembers what was posted when it was made. The run after it replaces that
    // posting, so Replace finds another state than the one the user was asked about and refuses.
    // Otherwise it would remove the work of the other user, here in exchange for no vouchers at
    // all.
    TPeriodPosting late(keys, {0, 1});
    CHECK(late.WasPosted());
    Transfers(false).Calistir();
    refused("başka bir kullanıcı", [&] { late.Replace([] { return std::vector<TPeriodPosting::TVoucher>(); }); });

    // Only the head office can take its common voucher apart.
    Transfers(true).Calistir();
    ExpectBooks("in one voucher", "DEPTRANSMUH", transfers);
    const BranchScope branch(1);
    // Both calls must fail from branch 1: taking the common voucher apart, and making it anew. If
    // the branch were a head office neither refusal could be expected, so the other arm fails on
    // purpose: a negated string literal is false.
    if (!NeededSession().Company().MerkezMi) {
        refused("merkez", [] { Transfers(false).Calistir(); });
        refused("yalnızca merkez", [] { Transfers(true).Calistir(); });
    } else
        CHECK(!"the second branch is a head office");
}

// Groups are rounded apart: 0.333 three times is 1, and 0.33 on each of three accounts.
static void Rounding()
{
    const ProgramScope program(1, 21);
    TPeriodPosting posting({"ROUNDING"}, {0});
    // Makes one voucher, dated the last day of March, from pairs of account and amount.
    const auto lines = [](std::initializer_list<std::pair<const char*, double>> amounts) {
        TPeriodPosting::TVoucher voucher;
        for (const auto& [account, amount] : amounts) {
            Enteg_rec line = NewPeriodLine(DateOf(2026, 3, 31));
            line.Kod = account;
            line.Tutar = amount;
            voucher.Satirlar.push_back(line);
        }
        return std::vector{voucher};
    };
    // Three times -0.33 and 1 leave 0.01 over. The voucher has to balance, so the cent comes off
    // the line of 1, which is posted as 0.99.
    posting.Replace([&] {
        return lines({{"153-01-001", -0.33}, {"157-01-001", -0.33}, {"393-01-001", -0.33}, {"770-01-010", 1}});
    });
    ExpectBooks("rounding", "ROUNDING", "153-01-001 -0.33, 157-01-001 -0.33, 393-01-001 -0.33, 770-01-010 0.99");
    // A gap of 2 between -5 and 7 is no matter of rounding and must be refused, not levelled out
    // on some line.
    CHECK_RAISES(EKorvanWarning, TPeriodPosting({"ROUNDING"}, {0}).Replace([&] {
        return lines({{"153-01-001", -5}, {"770-01-010", 7}});
    }));
}

// With AMBARMUHFISTEKRAR the user says what becomes of the earlier posting.
static void Questions()
{
    const ProgramScope program(1, 21);
    WriteSetting("FATURA", "AMBARMUHFISTEKRAR", "1");
    Run("delete from tblmuhagec");
    // Read through a reference by the handler below, so each step sets the answer before it posts.
    // Messages that ask nothing get OK whatever the answer is.
    int answer = mrNone;
    const TPreparedAnswers user(
        {.Question = [&](const QString&, int kind) { return IsQuestion(kind) ? answer : int(mrOk); }});
    // Posts as a user at the screen would: otInternal lets the run ask its questions. It posts a
    // summary, as the way by slip is not switched on, and day 0 stands for the whole month.
    const auto post = [](int day = 0) {
        TKorXAmbMuhFis posting(otInternal);
        posting.FIntYil = "2026";
        posting.FIntAy = "03";
        posting.FIntGun = day;
        posting.Calistir();
    };
    post();
    ExpectBooks("first", "AMBARMUH", slipsAtPrice);
    answer = mrYes;
    post();
    ExpectBooks("replaced", "AMBARMUH", slipsAtPrice);
    answer = mrCancel;
    // Giving up ends the run with EAbort, and the earlier posting stays as it was.
    CHECK_RAISES(EAbort, post());
    ExpectBooks("given up", "AMBARMUH", slipsAtPrice);
    answer = mrNo;
    post();
    // No means that the earlier posting stays and the new one is added: 2 x 495 = 990, 2 x 260 =
    // 520 and 2 x 235 = 470.
    ExpectBooks("beside it", "AMBARMUH", "153-01-001 -990, 760-01-010 520, 770-01-010 470");
    RemoveSetting("FATURA", "AMBARMUHFISTEKRAR");

    // A day of a month that was posted counts twice. Where nobody can be asked it is not posted.
    CHECK_RAISES(EAbort, post(5));
    TKorXAmbMuhFis day = Slips(false);
    day.FIntGun = 5;
    // With otExternal the same case ends in a warning and not in a question. In both cases the
    // doubled sums from above must still be there unchanged.
    CHECK_RAISES(EKorvanWarning, day.Calistir());
    ExpectBooks("a day of the month", "AMBARMUH", "153-01-001 -990, 760-01-010 520, 770-01-010 470");
    // The other way round: the ledger now holds a posting of day 5 and the whole month is asked
    // for, which would count that day again. The answer is still No, so the run is given up.
    Run("update tblmuhagec set entegrefkey='012026030500000AMBARMUH' where entegrefkey like '%AMBARMUH'");
    CHECK_RAISES(EAbort, post());
}

// A monthly task posts the month of its run, with those that are open since it was due, and answers nothing for a month
// without movements.
static void Tasks()
{
    Run("delete from tblmuhagec");
    // The settings name January and the task starts on 1 February, so each run takes the month
    // before its own date.
    TKorXAmbMuhFis settings = Slips(true, "01");
    settings.FTurKisit = tkMamYarMamYarUr;
    TSchedulerTask task = TaskOf(settings);
    // A task carries its settings as texts under their keys. The number of parameters is checked
    // too, so that a setting which is added or lost shows here.
    CHECK(task.SETTINGS.Value("prmMuh.Ay") == "01" && task.SETTINGS.Value("prmMuh.KirilimliAktar") == "true"
        && task.SETTINGS.Value("prmMuh.TurKisit") == "1" && task.SETTINGS.PARAMS.size() == 13);
    task.RECURRENCETYPE = rtMonth;
    task.STARTTIME = DateOf(2026, 2, 1);
    // Runs the task on the first of a month as its predefined job would, under the program of that
    // job. Without due it is on time. The task is taken by value, so the changed NEXTTIME does not
    // reach the next call.
    const auto run = [](TSchedulerTask of, int month, int due = 0) {
        of.NEXTTIME = DateOf(2026, due ? due : month, 1);
        const TPredefinedJob& job = *TPredefinedJob::Find(of.SETTINGS.PREDEFINEDTASKTYPE);
        const ProgramScope program(job.Program);
        return job.Run(of, DateOf(2026, month, 1));
    };
    // A run on 1 March takes February, which has no movements: no message and no posting.
    CHECK(run(task, 3).isEmpty() && Books("AMBARMUH").isEmpty());
    CHECK(run(task, 4).startsWith("03.2026"));
    ExpectBooks("by a task", "AMBARMUH", slipsAtCost);
    Run("delete from tblmuhagec");
    // Due on 1 April but run on 1 June, so March, April and May are open. Only March has
    // movements, and the answer begins with it.
    CHECK(run(task, 6, 4).startsWith("03.2026"));
    ExpectBooks("by a late task", "AMBARMUH", slipsAtCost);
    Run("delete from tblmuhagec");
    {
        Run("insert into tblkullanp (kullanici_no, sube_kodu) values (77, 0);"
            "insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, kayit) values"
            " (77, -1, 1, 21, 'E')");
        // A user who is no administrator, with a right to program 21 alone and a lock that leaves
        // March closed to him.
        TSessionState state = NeededSession().State();
        state.AdminKullanici = false;
        state.KorvanUserId = 77;
        state.KilitBaslangicTarih = DateOf(2026, 4, 1);
        state.KilitBitisTarih = DateOf(2026, 12, 31);
        TBasisClass clerk(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
            NeededSession().Login());
        const SessionScope inForce(&clerk);
        // The late run covers several months and reports the closed one in its answer; the run for
        // March alone fails with a warning. Neither may post anything.
        CHECK(run(task, 6, 4).startsWith("03.2026 Bu dönem kilitli") && Books("AMBARMUH").isEmpty());
        CHECK_RAISES(EKorvanWarning, run(task, 4));
    }
    // This task is given no monthly recurrence, so a run in December still posts the month in its
    // settings, March.
    TSchedulerTask once = TaskOf(Transfers(true));
    CHECK(once.SETTINGS.PARAMS.size() == 9 && run(once, 12).startsWith("03.2026"));
    ExpectBooks("transfers by a task", "DEPTRANSMUH", transfers);
    for (TScheduleTaskParam& param : once.SETTINGS.PARAMS)
        if (param.KEY == "prmMuh.TurKisit")
            param.VALUE = "7";
    // 7 is no valid restriction. The task must fail over it and not post with some other choice.
    CHECK_RAISES(EKorvanWarning, run(once, 12));
}

// Posts March both ways, by slip at cost and then as a summary at price. The summary comes last
// and is what stays in the ledger, which several callers build on.
static void ExpectMonth(const char* step, const char* atCost, const char* atPrice)
{
    for (const bool bySlip : {true, false}) {
        const ProgramScope program(1, 21);
        Slips(bySlip).Calistir();
        ExpectBooks(QString(step) + (bySlip ? ", by slip" : ", summary"), "AMBARMUH", bySlip ? atCost : atPrice);
    }
}

// Switches on or off that slips and transfers are posted as they are saved, and makes the session
// read the parameter again.
static void PostAtOnce(char on)
{
    Run(QString("update tblparam set depo_trans_ent='%1', satis_hes_det='E', alis_hes_det='E'").arg(on));
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

// Both ways take the same slips, each of them once.
static void WhichSlips()
{
    Run("delete from tblmuhagec");
    // Maintenance hands out parts as goods that were carried over, for a purpose that is no expense code.
    Run("update tblsthar set sthar_htur='A', ekalan='M-1' where fisno='S00000000000001'");
    ExpectMonth("parts for a machine", slipsAtCost, slipsAtPrice);
    Run("update tblsthar set sthar_htur='C', ekalan='OFIS' where fisno='S00000000000001'");

    THataForm errors;
    {
        const ProgramScope program(1, 47);
        // The receipt brings back what the first slip issued, so the two cancel each other and
        // only the old receipt of 45 is left, with its signs turned: 45 on stock and -45 on the
        // expense.
        CHECK(!MakeReceiptOfIssue({.issue = "S00000000000001", .receipt = "S00000000000003"}, errors).isEmpty());
    }
    ExpectMonth("brought back", "153-01-001 45, 770-01-010 -45", "153-01-001 45, 770-01-010 -45");
    Run("delete from tblsthar where fisno='S00000000000003'; delete from tblfatuirs where fatirs_no='S00000000000003'");

    Run("update tblstmuhdetay set satis_diger_3=alis_hesabi");
    PostAtOnce('E');
    // Both documents post themselves while they are saved: 3 x 80 = 240, under a key that holds
    // their own number. Books finds them by that number, and a search for the ending AMBARMUH does
    // not count them.
    Slip(afAmbarC, "S00000000000004", 6, {{"STK-001", 3, 80, 0, "770-01-010", "OFIS"}});
    Slip(afDepo, "T00000000000003", 11, {{"STK-001", 3, 80, 0, "", ""}});
    CHECK(Books("S00000000000004%").contains("770-01-010 240") && !Books("T00000000000003%").isEmpty());
    PostAtOnce('H');
    // The month must pass over what was posted already, with the header there and without it.
    // Taken again, the slip would add 240 to 770-01-010 and turn 205 into 445.
    for (const bool cleared : {false, true}) {  // 1/133 takes the headers and leaves the movements
        if (cleared)
            Run("delete from tblfatuirs where fatirs_no in ('S00000000000004', 'T00000000000003')");
        const QString step = cleared ? ", without header" : "";
        ExpectMonth(qPrintable("posted as it was saved" + step), slipsAtCost, slipsAtPrice);
        const ProgramScope program(1, 54);
        Transfers(false).Calistir();
        ExpectBooks("a transfer that was posted as it was saved" + step, "DEPTRANSMUH", transfers);
    }
    Run("delete from tblsthar where fisno in ('S00000000000004', 'T00000000000003')");
}

// Slip by slip the ledger gets what was used: 4 at 62.5 and 2 at 125 went out, 1 at 45 came in. A summary takes all.
static void SlipBySlip()
{
    // Changes the line of STK-001 in the first slip. It finds the row by its stock code, so it
    // cannot reach it once that code was changed; the service below is put back by a statement of
    // its own.
    const auto change = [](const char* columns) {
        Run(QString("update tblsthar set %1 where fisno='S00000000000001' and stok_kodu='STK-001'").arg(columns));
    };
    const auto projects = [](const char* on) {
        Run(QString("update tblparam set yedek11='%1'").arg(on));
        CurrentSession()->ParamDoldur();
    };
    // What remains by slip: the issues without the receipt, 250 + 250 = 500, or the line of
    // STK-002 alone once that of STK-001 does not count.
    const char issues[] = "153-01-001 -500, 760-01-010 250, 770-01-010 250", one[] = "153-01-001 -250, 760-01-010 250";
    RemoveSetting("FATURA", "AMBARGIRIS");
    ExpectMonth("without receipts", issues, slipsAtPrice);
    // Movements of these kinds are left out slip by slip, and the summary still takes them.
    for (const char* kind : {"B", "F"}) {
        change(qPrintable(QString("sthar_htur='%1'").arg(kind)));
        ExpectMonth(kind, one, slipsAtPrice);
    }
    change("sthar_htur='D'");
    // The same kind D counts without projects and is left out with them, so the setting is
    // switched on and off around an unchanged movement.
    ExpectMonth("miscellaneous", issues, slipsAtPrice);
    projects("E");
    ExpectMonth("miscellaneous, with projects", one, slipsAtPrice);
    projects("H");
    // A service needs a card of its own, so the card of STK-001 is copied under the new code.
    // Price, quantity and ledger detail stay the same, and the code alone makes the difference.
    Run("create temp table card as select * from tblstsabit where stok_kodu = 'STK-001'; update card set stok_kodu = "
        "'HIZ-NAK'; insert into tblstsabit select * from card; insert into tblstsabitek (stok_kodu) values "
        "('HIZ-NAK')");
    change("sthar_htur='C', stok_kodu='HIZ-NAK'");
    ExpectMonth("a service", one, slipsAtPrice);
    Run("update tblsthar set stok_kodu='STK-001' where stok_kodu='HIZ-NAK' and fisno='S00000000000001'");

    const ProgramScope program(1, 21);
    // Up to R nothing is found, and the summary left by ExpectMonth stays: its -495 is a sum that
    // posting by slip does not give here. A limited range without slips thus takes nothing back,
    // unlike a whole month that was emptied. Up to the first number its two issues replace the
    // summary.
    for (const char* last : {"R", "S00000000000001"}) {  // no slip has such a number; the first one alone
        TKorXAmbMuhFis some = Slips(true);
        some.FFisNo2 = last;
        some.Calistir();
        ExpectBooks(QString("up to ") + last, "AMBARMUH", *last == 'R' ? slipsAtPrice : issues);
    }
    WriteSetting("FATURA", "AMBARGIRIS", "1");
}

// A slip that was posted with its month does not post itself when it is corrected, unless it leaves the month.
static void PostedWithItsMonth()
{
    Run("delete from tblmuhagec");
    ExpectMonth("before", slipsAtCost, slipsAtPrice);
    PostAtOnce('E');
    // For each step the month the slip is saved into, what its own posting must hold then, and
    // what March has after it is posted again.
    const struct {
        // Corrected within March the slip has no posting of its own. In April it posts itself at
        // price, 280 + 260 = 540, and March keeps the receipt of 45.
        const char* step;
        int month;
        const char *own, *march;
    } steps[] = {{"corrected", 3, "", "153-01-001 -495, 760-01-010 260, 770-01-010 235"},
        {"moved to April", 4, "153-01-001 -540, 760-01-010 260, 770-01-010 280", "153-01-001 45, 770-01-010 -45"}};
    for (const auto& [step, month, own, march] : steps) {
        {
            const ProgramScope program(KindProgram(afAmbarC));
            TSampleDocument slip(afAmbarC);
            CHECK(slip.Load("S00000000000001"));
            slip.fat.Ust.Tarih = slip.fat.Ust.Entegre_Trh = DateOf(2026, month, 5);
            CHECK(slip.Save() || slip.Tell());
            // In both steps the user must be told that March needs posting again, as its summary
            // still has the slip as it was.
            CHECK(std::ranges::any_of(slip.errors.Mesajlar(), [](const THataKayit& note) {
                return note.HataKod1 == 21919 && QString(note.Aciklama).contains("03.2026");
            }));
        }
        ExpectBooks(step, "S00000000000001%", own);
        const ProgramScope program(1, 21);
        Slips(false).Calistir();
        ExpectBooks(QString(step) + ", March", "AMBARMUH", march);
    }
    {
        const ProgramScope program(1, 54);
        Transfers(false).Calistir();
    }
    const ProgramScope program(KindProgram(afDepo));
    TSampleDocument transfer(afDepo);
    // The month of the transfers was posted just before, so saving one of them again must not add
    // a posting under its own number.
    CHECK((transfer.Load("T00000000000001") && transfer.Save()) || transfer.Tell());
    ExpectBooks("a transfer that was posted with its month", "T00000000000001%", "");
    PostAtOnce('H');
    Run("delete from tblmuhagec; update tblsthar set sthar_tarih=date '2026-03-05' where fisno='S00000000000001'");
}

static void HandIn()  // the ledger of March
{
    // Two things close a month: the control is switched on, and a row says that the ledger of this
    // company, branch, year and month was handed in. The remembered parameters are dropped
    // afterwards so that the control takes effect.
    Run("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
    Run("insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values ("
        + QuotedSQLStr(NeededSession().State().DatabaseName) + ", 1, 0, 2026, 3)");
    ForgetParamQueries();
}

// Where slips are posted by the month alone, whoever changes something in one that was posted hears that it wants to be
// posted again: it has a new slip, another quantity, one from April, one less.
static void ToldOfItsMonth()
{
    // Counts the notes about a posted month and does not just look for one, since a save that
    // touches March must tell it exactly once.
    const auto told = [](const TSampleDocument& d) {
        return int(std::ranges::count(d.errors.Mesajlar(), 21919, &THataKayit::HataKod1));
    };
    // Loads a document, dates it to the 5th of the given month and saves it. The steps build on
    // each other: each finds the slip in the month where the last one left it.
    const auto save = [&](const char* step, TAltFat kind, const char* number, int month, int expected) {
        const ProgramScope program(KindProgram(kind));
        TSampleDocument d(kind);
        CHECK(d.Load(number));
        d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = DateOf(2026, month, 5);
        CHECK(d.Save() || d.Tell());
        if (told(d) != expected)
            std::printf("%s: told %d times\n", step, told(d)), failures++;
    };
    save("not posted yet", afAmbarC, "S00000000000001", 3, 0);
    ExpectMonth("before", slipsAtCost, slipsAtPrice);
    save("corrected", afAmbarC, "S00000000000001", 3, 1);
    save("out of it", afAmbarC, "S00000000000001", 4, 1);
    // The slip is in April already and April was not posted, so nothing in the ledger is affected.
    save("elsewhere", afAmbarC, "S00000000000001", 4, 0);
    save("into it", afAmbarC, "S00000000000001", 3, 1);
    save("transfers have postings of their own", afDepo, "T00000000000001", 3, 0);

    // Once its ledger was handed in the month cannot be posted again, and its slips stay as they are.
    HandIn();
    for (const bool deleted : {false, true}) {
        const ProgramScope program(KindProgram(afAmbarC));
        TSampleDocument slip(afAmbarC);
        CHECK(slip.Load("S00000000000001"));
        // Saving and deleting must both fail, and with a message that names the month whose ledger
        // was handed in.
        CHECK(!(deleted ? slip.fat.Iptal(nullptr, false, false, true, fiDefault) : slip.Save()));
        CHECK(slip.errors.HataMesajiGetir().contains("03.2026 dönemi e-defteri"));
    }
    Run("delete from tblbformmas; delete from korvan.tbledefter");
    ForgetParamQueries();

    QString asked;
    const TPreparedAnswers refuses({.Question = [&](const QString& text, int) { return asked = text, int(mrNo); }});
    const ProgramScope program(KindProgram(afAmbarC));
    TSampleDocument slip(afAmbarC);
    // The user says no to the question about March, so the deletion does not happen and the slip
    // is there for the tests after this one.
    CHECK(slip.Load("S00000000000001") && !slip.fat.Iptal(nullptr, true, true, true, fiDefault));
    CHECK(asked.contains("03.2026"));
    Run("delete from tblmuhagec");
}

// What is dated in April instead of March stands in the ledger once: whoever posts April posts March again.
static void DatedAnew()
{
    Run("delete from tblmuhagec");
    const ProgramScope program(1, 21);
    Slips(false).Calistir();
    Run("update tblsthar set sthar_tarih=date '2026-04-05' where fisno='S00000000000001'");
    int asked = 0, answer = mrNo;
    // Counts the questions that name March, and answers each question with the current answer.
    const TPreparedAnswers user({.Question = [&](const QString& text, int kind) {
        asked += text.contains("03.2026");
        return IsQuestion(kind) ? answer : int(mrOk);
    }});
    const auto postApril = [] {
        TKorXAmbMuhFis april(otInternal);
        april.FIntYil = "2026";
        april.FIntAy = "04";
        april.Calistir();
    };
    postApril();
    // After No the slip stands in the ledger twice, in the old summary of March and in April, so
    // the sums differ from those of one posting.
    CHECK(asked == 1 && Books("AMBARMUH") != slipsAtPrice);
    answer = mrYes;
    postApril();
    CHECK(asked == 2);
    // After Yes March is posted again with the receipt alone. Together with April this gives the
    // old sums: -540 + 45 = -495, 260, and 280 - 45 = 235. A further run then has nothing to ask.
    ExpectBooks("dated anew", "AMBARMUH", slipsAtPrice);
    postApril();
    CHECK(asked == 2);
    Run("update tblsthar set sthar_tarih=date '2026-03-05' where fisno='S00000000000001'");

    const ProgramScope ofTransfers(1, 54);
    Transfers(false).Calistir();
    Run("update tblsthar set sthar_tarih=date '2026-04-10' where fisno='T00000000000001'");
    TKorXDepTransMuh april(otInternal);
    april.FYilKodu = "2026";
    april.FAyKodu = "4";
    april.FFarkTransferMuhKodu = "393-01-001";
    april.Calistir();
    // The answer is still Yes, so both months are posted in one run: 40.01 stays in March and 30
    // goes to April, 70.01 as before.
    CHECK(asked == 3 && april.Posted());
    ExpectBooks("transfer dated anew", "DEPTRANSMUH", transfers);

    // Mostly the branches keep their goods on the same account, which has nothing more or less then.
    Run("delete from tblmuhagec; update tblstmuhdetay set alis_hesabi='153-01-001' where sube_kodu=1;"
        " update tblsthar set sthar_tarih=date '2026-03-10' where fisno='T00000000000001'");
    // With one account for both branches the sums are zero before and after the change. The
    // question must come all the same, so the comparison cannot rest on the balance of the
    // accounts.
    Transfers(false).Calistir();
    Run("update tblsthar set sthar_tarih=date '2026-04-10' where fisno='T00000000000001'");
    april.Calistir();
    CHECK(asked == 4);
    Run("update tblstmuhdetay set alis_hesabi='157-01-001' where sube_kodu=1");
    Run("delete from tblmuhagec; update tblsthar set sthar_tarih=date '2026-03-10' where fisno='T00000000000001'");
}

// What came in was worth what went out: 250 and 250, and 500. The ledger has it, though no account has more or less.
static void ComesToNothing()
{
    const ProgramScope program(1, 21);
    const auto slips = [](const char* columns) {
        Run(QString("update tblsthar set %1 where fisno like 'S%'").arg(columns));
    };
    // Posts April, which has no slips, and tells whether that run points at March. This shows
    // whether March counts as posted and as changed.
    const auto asksForMarch = [] {
        TKorXAmbMuhFis april = Slips(true, "04");
        april.Calistir();
        return april.Told().join('|').contains("03.2026");
    };
    // Whole rows are kept, because account and price are overwritten for each slip and come back
    // from here at the end.
    Run("create temp table before as select * from tblsthar where fisno like 'S%'");
    // Everything goes to one account, and the receipt is priced at 500. Its 1 x 500 equals the 4 x
    // 62.5 + 2 x 125 that went out.
    slips("muh_kodu='770-01-010', sthar_nf=case sthar_gckod when 'G' then 500 else sthar_nf end");
    for (const TLedger& ledger : ledgers) {
        BeginLedger(ledger);
        const auto expect = [&](const char* step, bool right) {
            if (!right)
                std::printf("%s, %s\n", ledger.name, step), failures++;
        };
        expect("never posted", !asksForMarch());
        Slips(true).Calistir();
        ExpectBooks(ledger.name, "AMBARMUH", "");
        expect("nothing has changed", !asksForMarch());
        TKorXAmbMuhFis day = Slips(true);
        day.FIntGun = 5;
        // A day of this month would count twice even though the sums are zero, so it must be
        // refused like any other day of a posted month.
        CHECK_RAISES(EKorvanWarning, day.Calistir());
        // One more of each: 5 x 62.5 + 3 x 125 = 687.5 go out and 2 x 500 = 1000 come in, so March
        // no longer agrees with its posting.
        slips("sthar_gcmik=sthar_gcmik+1");
        expect("changed", asksForMarch());
        Slips(true).Calistir();
        expect("posted again", !asksForMarch());
        // The quantities return and the slips move to another year, so March is empty and its
        // posting is taken back. When they return too, March has slips but no posting, and April
        // has nothing to warn of.
        slips("sthar_gcmik=sthar_gcmik-1, sthar_tarih=sthar_tarih-interval '1 year'");
        Slips(true).Calistir();
        slips("sthar_tarih=sthar_tarih+interval '1 year'");
        expect("taken back", !asksForMarch());
    }

    // The reversal of a voucher waits for the ledger, and what takes its place.
    BeginLedger(ledgers[3]);
    slips("sthar_gcmik=sthar_gcmik+1");
    Slips(true).Calistir();
    Run("update tblparam set muhcevrimici=0");
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
    slips("sthar_gcmik=sthar_gcmik-1");
    Slips(true).Calistir();
    Expect("reversals", "select (count(*)>0)::text from tblmuhagec where kayitsekli='T' and kayittipi=2", "true");
    CHECK(!asksForMarch());
    BeginLedger(ledgers[0]);
    // The quantities and dates are right again after the steps above, so account and price are all
    // that has to come back.
    Run("update tblsthar h set muh_kodu=b.muh_kodu, sthar_nf=b.sthar_nf from before b where b.inckeyno=h.inckeyno;"
        " drop table before");
}

// Where documents are approved, nothing else goes to the ledger. The user reads what was left out.
static void Approvals()
{
    Run("delete from tblmuhagec; update tblsthar set onaytipi='I' where fisno in ('S00000000000002', "
        "'T00000000000002')");
    for (const bool approving : {false, true}) {
        // A session of its own with the approval switched, in force for this round only. The state
        // is a copy, so the session of main keeps its value.
        TSessionState state = NeededSession().State();
        state.DeskhubVarmi = approving;
        TBasisClass session(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
            NeededSession().Login());
        const SessionScope inForce(&session);
        for (const bool bySlip : {true, false}) {
            const ProgramScope program(1, 21);
            TKorXAmbMuhFis posting = Slips(bySlip);
            posting.Calistir();
            CHECK(posting.Told().join('\n').contains("S00000000000002") == approving);
            // With approval the receipt drops out and only the issues are posted, 500 at cost or
            // 540 at price. Without it the same mark on the movement has no effect.
            ExpectBooks("slips", "AMBARMUH",
                !approving   ? (bySlip ? slipsAtCost : slipsAtPrice)
                    : bySlip ? "153-01-001 -500, 760-01-010 250, 770-01-010 250"
                             : "153-01-001 -540, 760-01-010 260, 770-01-010 280");
        }
        const ProgramScope program(1, 54);
        TKorXDepTransMuh posting = Transfers(false);
        posting.Calistir();
        // Posted and WhyNot do not exclude each other: one transfer is posted, 3 x 10 = 30, and
        // the other is named as left out.
        CHECK(posting.Posted() && posting.WhyNot().contains("T00000000000002") == approving);
        ExpectBooks("transfers", "DEPTRANSMUH", approving ? "153-01-001 -30, 157-01-001 30" : transfers);
    }
    Run("delete from tblmuhagec; update tblsthar set onaytipi='A' where onaytipi='I'");
}

// A transport that is confirmed again takes the costs of goods back and writes them anew: what stays as it was, since
// its ledger was handed in, is told once.
static void ToldOnce()
{
    // The costs are set to 1, so there is something to correct, but March is handed in and its
    // slips have to stay as they are.
    Run("update tblsfatuprm set maliyet_tipi='E'; update tblsthar set sthar_bf=1, sthar_iaf=1 where"
        " fisno='S00000000000001'");
    RefreshFatParams();
    HandIn();
    QStringList told;
    const TPreparedAnswers user({.Question = [&](const QString& text, int) { return told += text, int(mrOk); }});
    // Both rounds run in one transaction, as when a document takes its costs back and writes them
    // anew. The message may come once for the two.
    db::Transaction again(Database());
    for (int times = 0; times < 2; times++)
        LetCostsFollow("fisno='S00000000000001'");
    again.commit();
    if (told.size() != 1 || !told[0].contains("S00000000000001"))
        std::printf("told: %s\n", qPrintable(told.join(" / "))), failures++;
}

// 4 of 10 that had come without a price were used, and March was posted. In April others come for 60: these cost that,
// too, as long as their invoice is there.
static void PricedLater()
{
    // Also removes the row with which ToldOnce had handed in March, as the costs could not follow
    // in a closed month.
    Run("update tblsfatuprm set maliyet_tipi='B'; delete from tblmuhagec; delete from tblbformmas; delete from "
        "korvan.tbledefter");
    RefreshFatParams();
    // Buys 10 of STK-004. The document belongs to the caller, who later reads the notes of the
    // invoice and cancels that same invoice.
    const auto buy = [](TSampleDocument& d, const char* number, const QDateTime& day, double price) {
        const ProgramScope program(KindProgram(d.fat.FAltFat));
        d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = day;
        d.Head(number, "320001");
        d.Line("STK-004", 10, price);
        CHECK(d.Save() || d.Tell());
    };
    TSampleDocument waybill(afAIrs), invoice(afAFat);
    buy(waybill, "W00000000000001", DateOf(2026, 3, 2), 0);
    // Issued while the goods have no price, so the slip is posted with March at a cost of 0.
    Slip(afAmbarC, "S00000000000005", 3, {{"STK-004", 4, 0, 0, "770-01-010", "OFIS"}});
    {
        const ProgramScope program(1, 21);
        Slips(true).Calistir();
    }
    const char* cost = "select trim_scale(sthar_bf) from tblsthar where fisno='S00000000000005'";
    Expect("nobody knows", cost, "0");
    buy(invoice, "P00000000000001", DateOf(2026, 4, 5), 60);
    Expect("as the others", cost, "60");
    // The 4 that were used now cost 60 each, 240 in all, and March was posted without them. Saving
    // the invoice has to name that month.
    CHECK(CostsToldOf(invoice.errors).join('|').contains("03.2026"));
    const ProgramScope program(KindProgram(afAFat));
    CHECK(invoice.fat.Iptal(nullptr, false, false, true, fiDefault) || invoice.Tell());
    // With the invoice gone no price is left to go by, and the cost must return to 0 and not stay
    // at 60.
    Expect("nobody knows any more", cost, "0");
}

// A product of 100 is taken apart: what came out of it stands on another account. With projects these are the purposes.
static void Disassembly()
{
    // One STK-001 worth 100 goes out and four STK-003 worth 25 each come in. STK-003 gets a detail
    // code that leads to 157-01-001, otherwise both sides would meet on one account and show
    // nothing.
    Run("insert into tblstmuhdetay (sube_kodu, muh_detaykod, alis_hesabi) values (0, 77, '157-01-001'); update "
        "tblstsabit set muh_detaykodu=77 where stok_kodu='STK-003'; insert into tblproje (proje_kodu, proje_aciklama, "
        "tur, ref_kod) values ('P1', 'Yeni depo', 'M', 'R-77'); insert into tblsthar (sube_kodu, stok_kodu, fisno, "
        "sthar_tarih, sthar_gcmik, sthar_nf, sthar_iaf, sthar_gckod, sthar_htur, sthar_bgtip, sthar_aciklama, "
        "proje_kodu) values (0, 'STK-001', 'P1', date '2026-03-07', 1, 100, 100, 'C', 'A', 'U', 'STK-001', 'P1'), "
        "(0, 'STK-003', 'P1', date '2026-03-07', 4, 25, 25, 'G', 'A', 'V', 'STK-001', 'P1')");
    const ProgramScope program(1, 21);
    for (const char* projects : {"H", "E"}) {
        Run(QString("update tblparam set yedek11='%1'; update tblsthar set proje_kodu='P1' where fisno like 'S%'")
                .arg(projects));
        CurrentSession()->ParamDoldur();
        for (const bool bySlip : {true, false}) {
            Run("delete from tblmuhagec");
            TKorXAmbMuhFis posting = Slips(bySlip);
            // Disassembly is posted with the slips only when this is set. It adds -100 to the
            // stock account and 100 to the other one: -455 becomes -555 and -495 becomes -595,
            // with the expenses unchanged.
            posting.MamulParcalamaDahil = true;
            posting.Calistir();
            ExpectBooks(QString("taken apart, projects ") + projects, "AMBARMUH",
                bySlip ? "153-01-001 -555, 157-01-001 100, 760-01-010 250, 770-01-010 205"
                       : "153-01-001 -595, 157-01-001 100, 760-01-010 260, 770-01-010 235");
            if (bySlip && *projects == 'E')
                Expect("projects", "select distinct proje_kodu||' '||muhrefkod from tblmuhagec", "P1 R-77");
        }
    }
}

int main()
{
    const db::TestDatabase database;
    // Declared after the database and before the session, so it outlives the session and ends
    // before the database does.
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    March();
    // Lets receipts count when slips are posted one by one; slipsAtCost with its 205 depends on
    // it. SlipBySlip takes the setting away and puts it back.
    WriteSetting("FATURA", "AMBARGIRIS", "1");
    // The order of the calls matters. The tests share one database, and some start from what the
    // last one left, such as the plain rows chosen at the end of EveryLedger or the month that
    // ToldOnce hands in and PricedLater opens again.
    EveryLedger();
    Lines();
    EarlierPostings();
    ChangedLongAgo();
    WithoutCosts();
    Refusals();
    Rounding();
    Questions();
    Tasks();
    WhichSlips();
    SlipBySlip();
    PostedWithItsMonth();
    ToldOfItsMonth();
    DatedAnew();
    ComesToNothing();
    Approvals();
    Disassembly();
    ToldOnce();
    PricedLater();
    // The number of failures is the exit code, so 0 means that each check held.
    return failures;
}
