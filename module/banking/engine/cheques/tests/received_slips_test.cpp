// Received slips in the tables: what each way of posting writes, that completing again leaves the last state once, and
// that a cancelled slip leaves nothing.
#include "module/banking/engine/cheques/deletion.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/tests/stored_rows.h"
#include "module/invoice/posting/tests/whole_or_absent.h"
#include "module/ui/approval/process.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/test_database.h"

// The defaults are read from the tables at each call, so the papers must have been entered before.
// After a completion they also hold what that completion has stored, which is why many tests call
// this again instead of keeping the first result.
static TBordroParametreleri SlipParameters(const std::function<void(TBordroParametreleri&)>& choose = {})
{
    TBordroParametreleri params = BordroVarsayilanlari(mdMusteriCek, SampleSlip);
    if (choose)
        choose(params);
    return params;
}

// For texts that have been read already, such as Credits(); Expect runs a query itself.
static void Same(const char* what, const QString& found, const char* expected)
{
    if (found != expected)
        std::printf("%s: got      %s\n%s: expected %s\n", what, qPrintable(found), what, expected), failures++;
}

// Each way of posting is completed twice and then cancelled. A credit reads customer, amount, days
// until it is due; a ledger line reads account and amount, negative for a credit. A slash and #
// add the amount in foreign currency and the currency's number, as in 4000/100#1.
static void EveryWayOfPostingBalancesAndGoes(const db::TestCase& nothingStays)
{
    const std::vector<TSamplePaper> lira{{1000, 30}, {500, 60}, {250, 30}};
    const struct {
        const char* what;
        std::vector<TSamplePaper> papers;
        std::function<void(TBordroParametreleri&)> choose;
        const char *credits, *ledger;
    } cases[] = {
        {"one by one", lira, [](auto& p) { p.muhd = 'E'; }, "120001 1000 30, 120001 500 60, 120001 250 30",
            "101-01-001 1000, 120-01-001 -1000, 101-01-001 500, 120-01-001 -500, 101-01-001 250, 120-01-001 -250"},
        // (1000*30 + 500*60 + 250*30) / 1750 = 38.6
        {"as one", lira, [](auto& p) { p.carid = 'H'; }, "120001 1750 39", "101-01-001 1750, 120-01-001 -1750"},
        {"one credit for all", lira,
            [](auto& p) {
                // carid joins the credits and muhd keeps one ledger line for each cheque, so three
                // debits of 1000, 500 and 250 stand against one credit of 1750.
                p.carid = 'H';
                p.muhd = 'E';
            },
            "120001 1750 39", "101-01-001 1000, 101-01-001 500, 101-01-001 250, 120-01-001 -1750"},
        {"dollars", {{4000, 30, 1, 100}}, {}, "120001 4000/100#1 30", "101-01-001 4000/100#1, 120-01-001 -4000/100#1"},
        // a slip with a rate: the cheque in lira counts in dollars, too
        {"lira in dollars", {{4000, 30, 1, 100}, {2000, 30}},
            [](auto& p) {
                // At 40 the cheque of 2000 lira counts as 50 dollars. With the 100 of the other
                // one the single credit is 6000 lira or 150 dollars.
                p.carid = 'H';
                p.dovtip = 1;
                p.DovKur = 40;
            },
            "120001 6000/150#1 30",
            "101-01-001 4000/100#1, 120-01-001 -4000/100#1, 101-01-001 2000/50#1, 120-01-001 -2000/50#1"},
        {"currencies apart", {{4000, 30, 1, 100}, {4500, 60, 2, 90}, {10, 10}}, [](auto& p) { p.carid = 'H'; },
            "120001 10 10, 120001 4000/100#1 30, 120001 4500/90#2 60",
            "101-01-001 4000/100#1, 120-01-001 -4000/100#1, 101-01-001 4500/90#2, 120-01-001 -4500/90#2, "
            "101-01-001 10, 120-01-001 -10"},
        {"shared out", lira,
            [](auto& p) {
                // 1000 + 600 + 150 make up the 1750 of the slip. The last part has a day of its
                // own; the others fall due after 30 days, not at the slip's average of 38.6.
                p.ParcalamaOK = true;
                p.ParcalamaList = {{.CariKod = "120001", .Tutar = 1000}, {.CariKod = "120002", .Tutar = 600},
                    {.CariKod = "320001", .Tutar = 150, .VadeTrh = Today().addDays(5)}};
            },
            "120001 1000 30, 120002 600 30, 320001 150 5",
            "120-01-001 -1000, 120-01-001 -600, 320-01-001 -150, 101-01-001 1750"},
        {"dollars shared out, a part in lira", {{4000, 30, 1, 100}},
            [](auto& p) {
                // The part in dollars takes all 100 of them with its 3000 lira, and the other 1000
                // are plain lira. The portfolio still gets the cheque as it is, 4000/100.
                p.ParcalamaOK = true;
                p.ParcalamaList = {{.CariKod = "120002", .Tutar = 1000},
                    {.CariKod = "120001", .Tip = 'D', .DovTip = 1, .DovTut = 100, .Tutar = 3000}};
            },
            "120002 1000 30, 120001 3000/100#1 30", "120-01-001 -1000, 120-01-001 -3000/100#1, 101-01-001 4000/100#1"},
        // 3 * 10.004 is 30.01, but each line is 10
        {"fractions", {{10.004}, {10.004}, {10.004}},
            [](auto& p) {
                // Each line is rounded first and the credit is the sum of the lines, 30. Rounding
                // 30.012 instead would give 30.01 and leave the ledger open by 0.01.
                p.carid = 'H';
                p.muhd = 'E';
            },
            "120001 30 30", "101-01-001 10, 101-01-001 10, 101-01-001 10, 120-01-001 -30"},
    };
    Set("update tblparam set doviz_takibi='E'");
    // Taken after the setting and before the papers: cancelling has to lead back to exactly this.
    const TState before = Tables();
    for (const auto& c : cases) {
        EnterPapers(c.papers);
        BordroTamamlamaIsle(SlipParameters(c.choose));
        Same(c.what, Credits(), c.credits);
        Same(c.what, LedgerOfSlips(), c.ledger);
        // The same slip once more. Lines that were added to the old ones instead of replacing them
        // would show here as doubles.
        BordroTamamlamaIsle(SlipParameters(c.choose));
        Same(c.what, Credits(), c.credits);
        Same(c.what, LedgerOfSlips(), c.ledger);
        AlindiBordroSil(mdMusteriCek, SampleSlip);
        ExpectSame(c.what, before);
    }
    nothingStays.Undo();
}

// The company, or its portfolio, is posted no longer. What was posted before goes with the next completion, or with the
// slip.
static void TheLedgerWasGivenUp()
{
    for (const std::string setting : {"mh_hes_ent", "mcek_ent"}) {
        const auto post = [&](const char* on) { Set("update tblparam set " + setting + "='" + on + "'"); };
        const TState before = Tables();
        // The first round completes the slip again with the posting switched off, the second
        // cancels it at once. Both ways have to remove what was posted while it was on.
        for (const bool completed : {true, false}) {
            EnterPapers({{1000, 30}});
            BordroTamamlamaIsle(SlipParameters());
            // Switched off only now, when the lines are already in the ledger.
            post("H");
            if (completed) {
                BordroTamamlamaIsle(SlipParameters());
                Same(setting.c_str(), LedgerOfSlips(), "");
            }
            AlindiBordroSil(mdMusteriCek, SampleSlip);
            post("E");
            ExpectSame(setting.c_str(), before, [](const std::string& table) { return table == "tblparam"; });
        }
    }
}

static void TheControlAccountTakesTheCredit()
{
    Set("update tblparam set muh_mustd='H', must_hes_kod='120-01-001'");
    // Without an account of his own the customer is posted to the one named in the settings. Where
    // the control account is not in force, the same gap is refused, as RefusalsLeaveEverything
    // shows.
    Database().run("update tblcasabit set m_kod=null where cari_kod='120001'");
    EnterPapers({{1000}, {500}});
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.carid = 'H'; }));
    Same("ledger", LedgerOfSlips(), "101-01-001 1500, 120-01-001 -1500");
}

static void WhoKeepsToLiraSharesDollarsOutInLira()
{
    Set("update tblparam set doviz_takibi='E'");
    Set("update tblmcekpar set sadece_tl='E'");
    EnterPapers({{4000, 30, 1, 100}});
    // The slip that is offered for sharing out is already in lira: 4000, with no currency and no
    // amount in one, although the cheque is over 100 dollars.
    const auto slip = ParcalanacakBordro(mdMusteriCek, SampleSlip);
    CHECK(slip && slip->DovTip == 0 && slip->DovTut == 0 && slip->Tutar == 4000);
    // The parts name no currency either, and the ledger follows them on both sides.
    BordroTamamlamaIsle(SlipParameters([](auto& p) {
        p.ParcalamaOK = true;
        p.ParcalamaList = {{.CariKod = "120001", .Tutar = 1000}, {.CariKod = "120002", .Tutar = 3000}};
    }));
    Same("credits", Credits(), "120001 1000 30, 120002 3000 30");
    Same("ledger", LedgerOfSlips(), "120-01-001 -1000, 120-01-001 -3000, 101-01-001 4000");
}

static void PortfoliosHaveSubAccounts()
{
    Set("update tblparam set doviz_takibi='E', yedek13='E'");
    // Two more accounts for the portfolio: the first is expected for currency 2, the other once
    // the customer's account decides.
    Database().run("insert into tblmuplan (hesap_kodu, agm) values ('101-01-002', 'M'), ('123-01-001', 'M')");
    EnterPapers({{4500, 30, 2, 90}, {10}});
    BordroTamamlamaIsle(SlipParameters());
    Same("by currency", LedgerOfSlips(), "101-01-002 4500/90#2, 120-01-001 -4500/90#2, 101-01-001 10, 120-01-001 -10");
    WriteSetting("CEKSENET", "PORTFOY_CARI_HESABINDAN", "E");
    // Only the cheque of 10 lira stays. The second completion has to move it from 101-01-001 to
    // 123-01-001 and drop the 4500 that were posted before.
    Database().run("delete from tblmcek where dovtip=2");
    BordroTamamlamaIsle(SlipParameters());
    Same("by customer", LedgerOfSlips(), "123-01-001 10, 120-01-001 -10");
    RemoveSetting("CEKSENET", "PORTFOY_CARI_HESABINDAN");
}

static void ProjectsHaveCreditsOfTheirOwn()
{
    Set("update tblparam set yedek11='E'");
    // One credit for the slip is asked for below, but there is one for each project: P1 gets 1000
    // + 3000 and P2 its 100, each with its own average day.
    EnterPapers({{1000, 10, 0, 0, "P1"}, {100, 20, 0, 0, "P2"}, {3000, 50, 0, 0, "P1"}});
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.carid = 'H'; }));
    Same("credits", Credits(), "120001 4000 40, 120001 100 20");  // (1000*10 + 3000*50) / 4000
    Expect("projects", "select string_agg(proje_kodu, ' ' order by inc_key_number) from tblcahar", "P1 P2");
    // Project and amount are joined without a space: P11000 is 1000 of P1. The portfolio has a
    // line for each cheque, so P1 comes twice.
    Expect("portfolio by project",
        "select string_agg(proje_kodu||trim_scale(tutar), ' ' order by sira) from tblmuhagec where heskod='101-01-001'",
        "P11000 P2100 P13000");
}

// The ledger says of each project what the giver's account says of it, however few lines it has.
static void TheLedgerKnowsTheProjects()
{
    Set("update tblparam set yedek11='E'");
    EnterPapers({{1000, 10, 0, 0, "P1"}, {500, 20, 0, 0, "P2"}, {200, 20, 0, 0, "P1"}});
    // The second round replaces the lines of the first. However they are grouped, the sums by
    // project must be the same: 1000 + 200 for P1 and 500 for P2.
    for (const char line : {'E', 'H'}) {  // for each cheque, or for the slip
        BordroTamamlamaIsle(SlipParameters([&](auto& p) {
            p.carid = 'H';
            p.muhd = line;
        }));
        // The customer's side has the portfolio's sums with the opposite sign, project by project.
        // A total that balances would not be enough.
        for (const auto& [account, expected] :
            {std::pair("101-01-001", "P1 1200, P2 500"), {"120-01-001", "P1 -1200, P2 -500"}})
            Expect(account,
                Sql("select string_agg(proje_kodu||' '||t, ', ' order by proje_kodu) from (select proje_kodu,"
                    " trim_scale(sum(tutar)) t from tblmuhagec where heskod=%1 and kayittipi not in (3,5)"
                    " group by 1) x",
                    account),
                expected);
        Expect("credited", "select string_agg(proje_kodu||trim_scale(alacak), ' ' order by proje_kodu) from tblcahar",
            "P11200 P2500");
    }
}

static void TheLastStateCountsOnce()
{
    EnterPapers({{1000}, {500}});
    BordroTamamlamaIsle(SlipParameters());
    // Completion marks every cheque of the slip, in two columns each.
    Expect("marks", "select string_agg(giris_bordro||yedek6, ' ') from mcek", "EE EE");
    Expect("header", "select bordrotamamlandi from bordromas", "E");
    // another giver, amount and day, one cheque less, one more, and one movement in place of two
    Database().run("update tblmcek set sc_verenk='320001', tutar=700, sc_girtrh=current_date-3, yedek10=null");
    Database().run("delete from tblmcek where sc_no='A00000000000012'");
    // The new cheque names the changed giver, so that the slip still has a single one.
    EnterPapers({{.Tutar = 50, .Veren = "320001"}});
    // 700 + 50 are credited at once. The cheques fall due in 30 days and the slip's day is three
    // days back, which makes 33.
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.carid = 'H'; }));
    Same("credits", Credits(), "320001 750 33");
    Same("ledger", LedgerOfSlips(), "101-01-001 750, 320-01-001 -750");
    // The stored balances have to follow as well: if the 1500 were left with the first customer,
    // he would be listed here too.
    Expect("balances",
        "select string_agg(cari_kod||trim_scale(cm_alact), ' ' order by cari_kod) from tblcasabit"
        " where cm_alact<>0",
        "320001750");
}

// What was typed at the first completion is proposed at the next.
static void CompletedAgainAsItIs()
{
    Set("update tblparam set doviz_takibi='E', crapkod='E'");
    Database().run("update tblcasabit set doviz_tipi=1, dovizlimi='E' where cari_kod='120001'");
    // 700.01 at a rate of 40 is not a round amount in dollars, so a rate or amount that comes back
    // slightly changed would be noticed.
    EnterPapers({{700.01}, {1500}});
    // Both books as one text. Days are counted from today, so the text does not depend on when the
    // test runs.
    const QString books =
        "select (select string_agg(concat_ws(' ', tarih::date-current_date, trim_scale(alacak), "
        "trim_scale(doviz_tutar),"
        " odeme_gunu, rapor_kodu, rapor_kodu2), ', ' order by inc_key_number) from tblcahar)||' | '||(select"
        " string_agg(concat_ws(' ', tarih::date-current_date, heskod, trim_scale(tutar), trim_scale(dovtut)), ', ' "
        "order"
        " by sira) from tblmuhagec where kayittipi not in (3, 5))";
    for (const char whole : {'H', 'E'}) {
        // The first completion gets everything from the user: both days, both codes, the currency
        // and its rate.
        BordroTamamlamaIsle(SlipParameters([&](auto& p) {
            p.carid = whole;
            p.kayitTar = 'H';
            p.AdatTarihi = Today().addDays(-3);
            p.EntegreTarihi = Today().addDays(-2);
            p.RaporKodu = "R";
            p.RapKod = "KOD1";
            p.dovtip = 1;
            p.DovKur = 40;
        }));
        const QString first = Value(books);
        // Only the two choices are repeated. Days, codes and rate have to come from what the first
        // completion has stored.
        BordroTamamlamaIsle(SlipParameters([&](auto& p) {
            p.carid = whole;
            p.kayitTar = 'H';
        }));
        Expect("the same books", books, first);
    }
    // The last round ran with E, so each of the two cheques has its credit, and the single one of
    // the round before is gone.
    Expect("as one", "select count(*) from tblcahar", "2");
}

// A rate belongs to cheques in lira: one in dollars that becomes one in lira has none, and his account is in lira.
static void ACorrectedCurrencyGoes()
{
    EnterPapers({{4000, 30, 1, 100}});
    BordroTamamlamaIsle(SlipParameters());
    Database().run("update tblmcek set dovtip=0, dovtut=0, tutar=1500");
    // The currency came from the cheque and was not chosen by anybody, so nothing of it is
    // proposed once the cheque is in lira.
    CHECK(SlipParameters().dovtip == 0);
    BordroTamamlamaIsle(SlipParameters());
    Same("credits", Credits(), "120001 1500 30");
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.dovtip = 1, p.DovKur = 40; }));
    // A currency and rate that the user named himself are proposed again.
    CHECK(SlipParameters().dovtip == 1 && SlipParameters().DovKur == 40);
}

// The invoice that a cheque pays counts on its customer's credit.
static void ACollectedChequeStaysWithItsCustomer()
{
    EnterPapers({{1000}, {500}});
    // Ties each part to one cheque, so that the test can move the credit of either cheque to
    // another customer.
    const auto complete = [](const char* first, const char* second) {
        BordroTamamlamaIsle(SlipParameters([&](auto& p) {
            p.ParcalamaOK = true;
            p.ParcalamaList = {{.CariKod = first, .Tutar = 1000, .CekSenNo = "A00000000000011"},
                {.CariKod = second, .Tutar = 500, .CekSenNo = "A00000000000012"}};
        }));
    };
    BordroTamamlamaIsle(SlipParameters());
    // The first cheque now pays 1000 of an invoice of 120001.
    Database().run("insert into tbltahsilat (sube_kodu, entegrefkey, tahtip, sozkodu, tutar) values"
                   " (0, '011F00000000000001120001', 2, 'A00000000000011', 1000)");
    // Completing is still allowed while 120001 keeps the credit of 1000.
    BordroTamamlamaIsle(SlipParameters());
    // Only the cheque that pays no invoice goes to somebody else, so this passes too.
    complete("120001", "120002");
    const TState before = Tables();
    // 120001 would be left with a credit of 500 here and with none in the next case, both less
    // than the 1000 that were collected.
    Refused("Bir faturanın tahsilatında", [&] { complete("120002", "120001"); });
    Refused("Bir faturanın tahsilatında", [&] { complete("120002", "120002"); });
    ExpectSame("refused", before);
}

// A slip that was shared out and is completed whole: nothing of the parts stays, and the cheques have their own codes.
static void SharedOutNoLonger()
{
    Set("update tblparam set crapkod='E'");
    EnterPapers({{1000}, {500}});
    // Only the first cheque has codes, so a code that spreads to the second one would be seen.
    Database().run("update tblmcek set rapor_kodu='K', rap_kod='ISTANBUL' where sc_no='A00000000000011'");
    // The parts differ from the cheques, 900 and 600 against 1000 and 500, so any part that stays
    // behind shows in the credits.
    BordroTamamlamaIsle(SlipParameters([](auto& p) {
        p.ParcalamaOK = true;
        p.ParcalamaList = {{.CariKod = "120001", .Tutar = 900}, {.CariKod = "120002", .Tutar = 600}};
    }));
    BordroTamamlamaIsle(SlipParameters());
    Same("credits", Credits(), "120001 1000 30, 120001 500 30");
    Expect("parts", "select count(*) from tblmcekparca", "0");
    // One query for two tables, with a dash for each missing code. The cheque's rap_kod is
    // rapor_kodu2 in the customer's account.
    const QString codes = "select string_agg(coalesce(rapor_kodu, '-')||coalesce(%1, '-'), ' ' order by %2) from %3";
    Expect("cheques", codes.arg("rap_kod", "sc_no", "tblmcek"), "KISTANBUL --");
    Expect("account", codes.arg("rapor_kodu2", "inc_key_number", "tblcahar"), "KISTANBUL --");
}

// A part that belongs to a cheque falls due with it, and is not worth more.
static void PartsOfACheque()
{
    EnterPapers({{1000, 10}, {500, 45}});
    // The third part takes the rest, so the parts always add up to the 1500 of the slip and that
    // check has nothing to refuse.
    const auto complete = [](double first, double second) {
        BordroTamamlamaIsle(SlipParameters([&](auto& p) {
            p.ParcalamaOK = true;
            p.ParcalamaList = {{.CariKod = "120001", .Tutar = first, .CekSenNo = "A00000000000012"},
                {.CariKod = "120002", .Tutar = second, .CekSenNo = "A00000000000012"},
                {.CariKod = "120002", .Tutar = 1500 - first - second}};
        }));
    };
    // 300 + 200.01 is 0.01 more than the cheque of 500, and the message has to name the cheque.
    Refused("A00000000000012", [&] { complete(300, 200.01); });
    complete(300, 200);
    // Both parts of the second cheque are due with it, after 45 days. The part that names no
    // cheque is due after 10.
    Same("due", Credits(), "120001 300 45, 120002 200 45, 120002 1000 10");
}

static void OnlyTheBooksMayFollow()
{
    EnterPapers({{1000}});
    // Nothing is posted and the header stays open, but the base day for the average is stored with
    // the cheque.
    BordroTamamlamaEntegresiz(SlipParameters());
    CHECK(Credits().isEmpty() && LedgerOfSlips().isEmpty());
    Expect("header", "select bordrotamamlandi from bordromas", "H");
    // The expected text is asked from the server too, so the test need not know how a true value
    // is written.
    Expect("base of the average", "select yedek10=current_date from mcek", Value("select true"));
    // The complete posting can still follow and finds nothing in its way.
    BordroTamamlamaIsle(SlipParameters());
    Same("credits", Credits(), "120001 1000 30");
}

static void VouchersAtOnceBalance()
{
    Set("update tblparam set muhenteg=1, muhcevrimici=1");
    EnterPapers({{1000}, {500}});
    BordroTamamlamaIsle(SlipParameters());
    // The two sides of the vouchers separately. A total of 0 would not show whether the old lines
    // were replaced or doubled.
    const QString sums = "select trim_scale(sum(tutar) filter (where ba='1'))||' '||trim_scale(sum(tutar) filter"
                         " (where ba<>'1')) from tblmuhfis";
    Expect("voucher", sums, "1500 1500");
    // This hits both cheques, so the sides have to fall from 1500 to 200.
    Database().run("update tblmcek set tutar=100");
    BordroTamamlamaIsle(SlipParameters());
    Expect("again", sums, "200 200");
    AlindiBordroSil(mdMusteriCek, SampleSlip);
    // A sum over no rows is null, and so is the joined text: an empty answer means that no voucher
    // line is left.
    Expect("cancelled", sums, "");
}

static void WhatTheMovementsSay()
{
    EnterPapers({{1000}, {500}});
    // Only the second cheque has a typed note; the first has to get the standard text with its own
    // number, S1.
    BordroTamamlamaIsle(SlipParameters([](auto& p) {
        p.muhd = 'E';
        p.HarAcikList["A00000000000012"] = "Mart kirası";
    }));
    const QString texts = "select string_agg(belge_no||':'||aciklama, ', ' order by inc_key_number) from tblcahar";
    const QString expected = "A00000000000011:Çek alındı S1, A00000000000012:Mart kirası";
    Expect("typed notes", texts, expected);
    // No note is typed this time. It has to come from the stored movements.
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.muhd = 'E'; }));
    Expect("they stay", texts, expected);
    Expect("ledger",
        "select aciklama||'|'||belge_no||'|'||belge_tipi||'|'||odeme_turu from tblmuhagec where kayittipi"
        " not in (3,5) and tutar>0 order by sira limit 1",
        "Demo Müşter ÇEK NO:S1|S1|M.Çek|Çek");
    // Both credits share one key, which holds the slip's number and ends with the customer's code.
    Expect("key", "select distinct ent_ref_key from tblcahar", "09AA00000000000001120001");

    // The second round begins with what the first has stored, and the texts of the parts must not
    // wander from one to the other.
    for (int time = 0; time < 2; time++) {
        BordroTamamlamaIsle(SlipParameters([](auto& p) {
            // The note from before would be proposed again, so it is taken out. The second part
            // has no text of its own and gets the standard one.
            p.HarAcikList.remove("A00000000000012");
            p.ParcalamaOK = true;
            p.ParcalamaList = {
                {.CariKod = "120001", .Tutar = 1000, .Cari_Acik = "Ortak payı"}, {.CariKod = "120002", .Tutar = 500}};
        }));
        Expect("each part has its own", texts, "A00000000000011:Ortak payı, A00000000000011:Çek alındı S1");
    }
}

// Whatever day the slip is completed for now.
static void CreditsOfClosedDaysStay()
{
    // Puts the credits 60 days back, before the first day that the clerk below may touch.
    BordroTamamlamaIsle(SlipParameters([](auto& p) {
        p.kayitTar = 'H';
        p.AdatTarihi = Today().addDays(-60);
    }));
    // User 2 may save and delete here, but only from 30 days ago to 30 days ahead.
    Database().run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, kayit, silme, yedek5,"
                   " yedek6) values (2, 0, 9, 3, 'E', 'E', current_date-30, current_date+30)");
    const TState before = Tables();
    {
        const auto clerk = LogIn({"memur", "memur"}, NeededSession().Login());
        const SessionScope inForce(clerk.get());
        // The day proposed now does not help: the existing credits would be removed, and it is
        // their day that is closed.
        CHECK_RAISES(EKorvanWarning, BordroTamamlamaIsle(SlipParameters()));
        CHECK_RAISES(EKorvanWarning, AlindiBordroSil(mdMusteriCek, SampleSlip));
    }
    ExpectSame("closed days", before);
    Database().run("delete from tblkullanprogp where kullanici_no=2 and modul_no=9 and program_no=3");
    // The first session is in force again and may cancel. New papers are entered because the
    // caller goes on with a slip of two cheques.
    AlindiBordroSil(mdMusteriCek, SampleSlip);
    EnterPapers({{1000}, {500}});
}

static void RefusalsLeaveEverything()
{
    EnterPapers({{1000}, {500}});
    Set("update tblparam set doviz_takibi='E'");
    // Each case spoils one thing, names words that the refusal must contain, and puts the thing
    // back. The last two set a column to itself, since there it is the parameters that are wrong:
    // parts of 1499 for a slip of 1500, and a slip that does not exist.
    const struct {
        const char *change, *back, *words;
        std::function<void(TBordroParametreleri&)> choose;
    } cases[] = {
        {"tblcasabit set doviz_tipi=1 where cari_kod='120001'", "tblcasabit set doviz_tipi=0 where cari_kod='120001'",
            "120001 kodlu cari başka bir dövizle", {}},
        {"tblcasabit set c_yedek1='C' where cari_kod='120001'", "tblcasabit set c_yedek1=null where cari_kod='120001'",
            "120001", {}},
        {"tblcasabit set m_kod=null where cari_kod='120001'",
            "tblcasabit set m_kod='120-01-001' where cari_kod='120001'", "120001 kodlu carinin muhasebe", {}},
        {"tblparam set mcek_hes_kod=null", "tblparam set mcek_hes_kod='101-01-001'", "portföyünün muhasebe", {}},
        {"tblmuplan set agm='A' where hesap_kodu='101-01-001'", "tblmuplan set agm='M' where hesap_kodu='101-01-001'",
            "101-01-001", {}},
        {"tblparam set yedek12=yedek12", "tblparam set yedek12=yedek12", "Parçaların toplamı",
            [](auto& p) {
                p.ParcalamaOK = true;
                p.ParcalamaList = {{.CariKod = "120002", .Tutar = 1499}};
            }},
        {"tblparam set yedek12=yedek12", "tblparam set yedek12=yedek12", "çek ya da senet yok",
            [](auto& p) { p.belgeno = "A00000000000099"; }},
    };
    const TState before = Tables();
    for (const auto& c : cases) {
        Set(std::string("update ") + c.change);
        Refused(c.words, [&] { BordroTamamlamaIsle(SlipParameters(c.choose)); });
        Set(std::string("update ") + c.back);
        // With the change undone, any difference that is left was written by the refused
        // completion.
        ExpectSame(c.words, before);
    }
    Refused("yeniden açın", [] { AlindiBordroSil(mdMusteriCek, SampleSlip, 1); });
    CreditsOfClosedDaysStay();
    // One cheque that has left the portfolio or been settled holds the whole slip back. The second
    // change returns it to its place first, so that only its state can be the reason.
    for (const char* moved : {"sc_yeri='C'", "sc_yeri='P', sc_sondur='O'"}) {
        Database().run(std::string("update tblmcek set ") + moved + " where sc_no='A00000000000012'");
        Refused("A00000000000012", [] { AlindiBordroSil(mdMusteriCek, SampleSlip); });
    }
    // No TestCase undoes this test, so it clears its own rows and setting for the ones that
    // follow.
    Database().run("delete from tblmcek");
    Set("update tblparam set doviz_takibi='H'");
}

static void NotesTakeTheirGuarantorsAlong()
{
    const TState before = Tables();
    EnterPapers({{1000}}, mdMusteriSenet);
    // A row for the slip's guarantors. The snapshot is older, so cancelling has to remove this row
    // as well.
    Database().run(Sql("Insert Into TBLKEFILTRA (SUBE_KODU, BORDRO_NO) Values (0, %1)", SampleSlip).toStdString());
    BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriSenet, SampleSlip));
    // Notes have a portfolio account of their own, 121-01-001 in place of 101-01-001.
    Same("ledger", LedgerOfSlips(), "121-01-001 1000, 120-01-001 -1000");
    AlindiBordroSil(mdMusteriSenet, SampleSlip);
    ExpectSame("notes", before);
}

static void ASlipWaitsWithItsPostings()
{
    Set("update tblparam set deskhubvarmi='E'");
    // An approval path with a single step, for user 1.
    Database().run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 1, 1)");
    EnterPapers({{1000}});
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.FRetPath = "P"; }));
    // The distinct states of cheques, customers' movements and ledger together: a single letter
    // means that all three agree.
    const QString states = "select string_agg(distinct onaytipi, '') from (select onaytipi from tblmcek union all"
                           " select onaytipi from tblcahar union all select onaytipi from tblmuhagec) t";
    Expect("waiting", states, "I");
    // Completing again while the slip waits must not ask for a second approval.
    BordroTamamlamaIsle(SlipParameters([](auto& p) { p.FRetPath = "P"; }));
    Expect("one approval", "select count(*) from tblworkflowtra", "1");
    // Approves the only waiting row, and with it the slip and everything that was posted for it.
    WFObjProcess::ObjProcess(wfDOnaylanmis, WFObjProcess::WaitingRows(wfCallDefault).at(0));
    Expect("approved", states, "A");
}

static void NoStepLeavesHalfADeed()
{
    const TState before = Tables();
    EnterPapers({{1000}, {500}});
    WholeOrAbsent("complete", [] { BordroTamamlamaIsle(SlipParameters()); });
    // Amount and giver both change, so the old and the new postings differ and a mixture of them
    // would be noticed.
    Database().run("update tblmcek set tutar=90, sc_verenk='120002'");
    WholeOrAbsent("complete again", [] { BordroTamamlamaIsle(SlipParameters()); });
    WholeOrAbsent("cancel", [] { AlindiBordroSil(mdMusteriCek, SampleSlip); });
    ExpectSame("cancelled", before);
}

static void EightUsersCompleteTheSameSlip()
{
    EnterPapers({{1000}, {500}});
    // All eight get through, one after the other, and still there is one credit for each cheque
    // instead of sixteen.
    CHECK(AtOnce([] { BordroTamamlamaIsle(SlipParameters()); }) == 8);
    Same("credits", Credits(), "120001 1000 30, 120001 500 30");
    // Only one can cancel the slip; the others no longer find it and are refused.
    CHECK(AtOnce([] { AlindiBordroSil(mdMusteriCek, SampleSlip); }) == 1);
    CHECK(Credits().isEmpty() && LedgerOfSlips().isEmpty());
}

// Slips that share their customers, each in another order, and are completed and cancelled at once.
static void NobodyWaitsForever()
{
    const QStringList customers{"120001", "120002", "320001"};
    std::atomic<int> next = 0;
    for (int i = 0; i < 8; i++)
        EnterPapers({{300}}, mdMusteriCek, "B" + QString::number(i));
    CHECK(AtOnce([&] {
        // Each thread takes a number of its own, and with it a slip of its own from B0 to B7.
        const int own = next++;
        TBordroParametreleri params = BordroVarsayilanlari(mdMusteriCek, "B" + QString::number(own));
        params.ParcalamaOK = true;
        // Even slips name the customers forwards and odd ones backwards: slip 0 begins with
        // 120001, 120002 and slip 1 with 120002, 120001. If each locked them in its own order, the
        // two could wait for each other.
        for (int i = 0; i < 3; i++)
            params.ParcalamaList.push_back({.CariKod = customers[(own + (own % 2 ? 3 - i : i)) % 3], .Tutar = 100});
        // Repeated to make the slips meet more often. Each completion replaces the one before, so
        // the balances do not grow with it.
        for (int i = 0; i < 5; i++)
            BordroTamamlamaIsle(params);
        if (own % 2)
            AlindiBordroSil(mdMusteriCek, params.belgeno);
    }) == 8);
    // The four even slips are left, each with 100 for every customer. Four times 100 is 400, and
    // an update lost between two threads would show here.
    Expect("balances", "select string_agg(trim_scale(cm_alact)::text, ' ') from tblcasabit where cm_alact<>0",
        "400 400 400");
    for (int i = 0; i < 8; i += 2)
        AlindiBordroSil(mdMusteriCek, "B" + QString::number(i));
}

// As many calls for many cheques as for few.
static void TheServerIsAskedPerSlip()
{
    const auto calls = [](int papers) {
        EnterPapers(std::vector<TSamplePaper>(size_t(papers), {10}));
        // Read before the counting starts, so that only the calls of the completion itself are
        // counted.
        const TBordroParametreleri params = SlipParameters();
        size_t count = 0;
        {
            const db::ServerCalls heard;
            BordroTamamlamaIsle(params);
            count = heard.texts.size();
        }
        AlindiBordroSil(mdMusteriCek, SampleSlip);
        return count;
    };
    // One run beforehand, not compared: what is read once and then kept must not count against the
    // first of the two that are.
    calls(1);
    // A query inside a loop over the cheques would make the larger slip need more calls.
    CHECK(calls(60) == calls(5));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    {
        const db::TestCase nothingStays(database);
        // Gets the TestCase because it undoes its own changes; the loop below does that for the
        // others.
        EveryWayOfPostingBalancesAndGoes(nothingStays);
        for (const auto test :
            {TheControlAccountTakesTheCredit, TheLedgerWasGivenUp, WhoKeepsToLiraSharesDollarsOutInLira,
                PortfoliosHaveSubAccounts, ProjectsHaveCreditsOfTheirOwn, TheLedgerKnowsTheProjects,
                TheLastStateCountsOnce, CompletedAgainAsItIs, ACorrectedCurrencyGoes,
                ACollectedChequeStaysWithItsCustomer, SharedOutNoLonger, PartsOfACheque, OnlyTheBooksMayFollow,
                VouchersAtOnceBalance, WhatTheMovementsSay, NotesTakeTheirGuarantorsAlong, ASlipWaitsWithItsPostings}) {
            // Settings are kept in memory as well, both by the parameter queries and by the
            // session. Undo turns back only the tables, so without these two lines a test would
            // run with the settings of the one before.
            ForgetParamQueries();
            session->ParamDoldur();
            test();
            nothingStays.Undo();
        }
    }
    // The last test of the loop has changed settings too, and its Undo came after the last reload.
    ForgetParamQueries();
    session->ParamDoldur();
    // From here on nothing is undone from outside. Each test has to leave the tables as the next
    // one needs them, by cancelling its slips or deleting its rows.
    RefusalsLeaveEverything();
    NoStepLeavesHalfADeed();
    EightUsersCompleteTheSameSlip();
    NobodyWaitsForever();
    TheServerIsAskedPerSlip();
    return failures;
}
