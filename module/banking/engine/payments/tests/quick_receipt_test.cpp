// Collections and payments without an invoice: what they post, their refunds, failures and several users.
#include "module/banking/engine/payments/tests/sample_receipts.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "platform/database/test_database.h"
#include "platform/database/tests/cut_connections.h"
#include <barrier>
#include <thread>

// Runs on the session of the calling thread, so a TCashier has to be in force first.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }
// A switch is on while its row exists: on writes the row, off removes it. With an empty key
// nothing happens, so the cases of Deductions that need no setting can make the same calls.
static void Set(const char* group, const char* key, bool on)
{
    if (*key)
        on ? WriteSetting(group, key, "") : RemoveSetting(group, key);
}

// Debits by account
static const char* const kLedger =
    "select coalesce(string_agg(heskod||' '||t,',' order by heskod),'') from (select heskod, sum(case when mgecdk like"
    " '%B' then -tutar else tutar end)::float t from muhagec where kayittipi in (1,2,4) group by heskod) x where t<>0";
// One word for each bank row in the order of booking: kind, side and amount run together, so two
// instalments of 250 read "4B250 4B250". Without rows the answer is an empty text, not null.
static const char* const kBank =
    "select coalesce(string_agg(harturu||ba||tutar::float,' ' order by inckeyno),'') from bnkhestra";
// One word for each statement row: the amount paid or refunded on it, then three flags, with "-"
// where the last is null. "100HEI" is thus 100 with the flags H, E and I.
static const char* const kStatements = "select string_agg(odenentutar::float||odendi||c_yedek1||coalesce(c_yedek2,'-'),"
                                       "' ' order by inckeyno) from kartodemetra";

// Compares the contents of each table that Tables() reads with the earlier copy. It counts one
// failure for each table that differs and goes on, so one run names them all.
static void Unchanged(const char* when, const TState& before)
{
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("%s: %s is not as it was\n", when, table.c_str()), failures++;
}

// 500 by card in two instalments; the bank keeps 2 % of each.
static void Deductions(const db::TestDatabase& database)
{
    // In kLedger debits are positive, so the customer who has paid 500 stands at -500 in every
    // case.
    const char* const customer = "120-01-001 -500";
    // Each case changes the terms by SQL or by a setting, saves the same receipt and compares bank
    // rows and ledger. 2 % of 250 is 5 for each instalment, 10 in all. In the last case a tenth of
    // 500 - 5 is 49.5, taken wholly from the first instalment: 250 - 49.5 = 200.5. The accounts of
    // a case add up to zero, as in 490 - 500 + 10.
    const struct {
        const char *what, *change, *group, *setting, *bank, *before, *after;
    } cases[] = {{"an expense", "", "", "", "4B250 4B250", "108-01-001 500", ",381-01-001 -10,780-01-001 10"},
        {"on the way", "", "KREDIKART", "YOLDAKIHESAP", "4B250 4B250", "108-01-001 490", ",381-01-001 10"},
        {"netted", "", "BANKA", "BANKA_KESINTI_DUZELTME_FARKI", "4B245 6B5 4B245 6B5", "108-01-001 500", ""},
        {"not posted", "update tblbnkparamsube set krtmsrfent='H'", "", "", "4B250 4B250", "108-01-001 500", ""},
        {"through the register", "update tblbnkparamsube set yedek1='E'", "", "", "", "100-01-001 500", ""},
        {"in one sum", "update tblkrtsoztra set tahsilatsekli=1", "", "", "4B500", "108-01-001 500",
            ",381-01-001 -10,780-01-001 10"},
        {"a tenth of the rest with the first",  // of 500 less 5
            "insert into tblbnkkstmas (inckeyno,kstkodu,kstorani,kstzamani,i_yedek1) values (90,'HIZ',10,0,1);"
            "insert into tblkrtsozkst select inckeyno,90,'1',2 from tblkrtsoztra",
            "", "", "4B200.5 6B49.5 4B250", "108-01-001 500", ",381-01-001 -10,780-01-001 10"}};
    for (const auto& c : cases) {
        // Each case saves receipt 1 as a new one and expects no rows but its own, so the changes
        // of one must not reach the next.
        const db::TestCase alone(database);
        if (*c.change)
            Run(c.change);
        // The terms were changed behind the program's back by plain SQL; what it remembers of
        // earlier parameter queries has to go before the save reads them.
        ForgetParamQueries();
        Set(c.group, c.setting, true);
        Collection("1").Save({ByCustomersCard(500, 2)});
        Expect(c.what, kBank, c.bank);
        // The accounts come sorted, so the customer's stands between the two parts. The last part
        // brings its own comma, and when it is empty no comma is left over.
        Expect(c.what, kLedger, QString("%1,%2%3").arg(c.before, customer, c.after));
        Set(c.group, c.setting, false);
    }
    // The last case has changed parameters as well, and the tests that follow must not meet them
    // in memory.
    ForgetParamQueries();
}

// The bank asks for more since: what was collected before stays as it was booked, until it is another amount.
static void LaterTerms(const db::TestDatabase& database)
{
    const db::TestCase alone(database);
    // Amounts with the days from booking to due date. The same text serves the instalments in
    // bnkhestra and the deductions in bnkheskstdetay, as both have these columns.
    const QString booked = "select string_agg(tutar::float||' '||(vadetarih::date-tarih::date), ',' order by inckeyno)"
                           " from %1";
    TQuickReceipt receipt = Collection("1");
    receipt.Save({ByCustomersCard(500, 2)});
    const QString instalments = Value(booked.arg("bnkhestra")), kept = Value(booked.arg("bnkheskstdetay"));
    // 2 % of an instalment of 250; this makes sure that there is a deduction to keep before the
    // rate is raised.
    CHECK(kept.startsWith("5 "));
    Run("update tblbnkkstmas set kstorani=3; update tblkrtsoztra set blokajgun=blokajgun+5");
    // The stored row goes back with its key and unchanged, next to a new one in cash. The new row
    // must not cause the old one to be reckoned again at 3 %.
    receipt.Save({receipt.Rows()[0], InCash(100)});
    Expect("instalments", booked.arg("bnkhestra"), instalments);
    Expect("deductions", booked.arg("bnkheskstdetay"), kept);
    Expect("ledger", kLedger, "100-01-001 100,108-01-001 500,120-01-001 -600,381-01-001 -10,780-01-001 10");
    TTahsilatList more = receipt.Rows()[0];
    // The key is still the same, but the amount is not, so today's rate counts: 3 % of 600 is 18.
    more.Tutar = 600;
    receipt.Save({more});
    Expect("of another amount", "select sum(tutar)::float::text from bnkheskstdetay", "18");

    // So with the company's card: its statements come on another day, and one of them is refunded in part.
    const QString statements = "select string_agg(hesozettarih||' '||sonodetarih::date, ',' order by inckeyno)"
                               " from kartodemetra";
    TQuickReceipt paid = Payment("2");
    paid.Save({ByCompanyCard(600, 2)});
    const QString before = Value(statements);
    // The remainder by 28 plus one keeps the closing day between 1 and 28, which every month has,
    // and still moves it: 27 becomes 28, and 28 becomes 1.
    Run("update tblkrtmasfirma set heskesimgunu=heskesimgunu%28+1, odemegunu=odemegunu+3");
    // The first pass corrects an untouched payment and then refunds 100 of it, so the second
    // corrects one that has a refund on its statements. Both must leave the dates alone.
    for (const double cash : {50, 60}) {
        paid.Save({paid.Rows()[0], InCash(cash)});
        Expect("on its statements", statements, before);
        // A bank row and its statement are tied by i_yedek1 and must agree on the due date; both
        // instalments have to be found.
        Expect("due",
            "select count(*) from bnkhestra b join kartodemetra k on k.i_yedek1=b.inckeyno"
            " and k.sonodetarih=b.vadetarih",
            "2");
        if (cash == 50)
            paid.Refund({ByCompanyCard(100, 2)});
    }

    // Typed anew, or by another card or contract that books on the same account, it has today's terms.
    const QString due = "select string_agg((vadetarih::date-tarih::date)::text, ' ' order by inckeyno) from bnkhestra"
                        " where entegrefkey='%1'";
    // Days again, but of the statements, so that they can be compared directly with those of the
    // bank rows.
    const QString onStatements = "select string_agg((sonodetarih::date-hestratarih::date)::text, ' ' order by inckeyno)"
                                 " from kartodemetra where entegrefkey='%1'";
    // A second card on the same bank account, with another closing day and nine more days to pay.
    // The account alone does not show that the card has changed.
    Run("insert into tblkrtmasfirma (sube_kodu,krtkodu,heskesimgunu,odemegunu,kredikartbankahes) select sube_kodu,"
        "'IKINCI',heskesimgunu%28+1,odemegunu+9,kredikartbankahes from tblkrtmasfirma where krtkodu='FKART'");
    // Each pass corrects one payment and types another afresh; the fresh one tells what today's
    // terms are, so no date has to be written down here.
    for (const char* card : {"IKINCI", "FKART"}) {
        TQuickReceipt corrected = Payment(QString("3") + card), fresh = Payment(QString("4") + card);
        corrected.Save({ByCompanyCard(600, 2)});
        TTahsilatList way = corrected.Rows()[0];
        if (*card == 'F') {
            // Without a key the row counts as typed anew, although card, amount and instalments
            // are the same. The two extra days make old terms and new ones tell apart.
            way.IncKeyNo = 0;
            Run("update tblkrtmasfirma set odemegunu=odemegunu+2");
        }
        way.SozKodu = card;
        corrected.Save({way});
        fresh.Save({ByCompanyCard(600, 2, card)});
        const QString expected = Value(due.arg(fresh.Header().Entegrefkey));
        Expect(card, due.arg(corrected.Header().Entegrefkey), expected);
        // The statements must be due on the same days as the bank rows of the fresh payment, not
        // only the bank rows of the corrected one.
        Expect(card, onStatements.arg(corrected.Header().Entegrefkey), expected);
    }
    // The bank now pays in one sum, so another number of instalments changes neither the amount
    // nor the number of bank rows. Only the days can show whether the terms were taken again.
    Run("update tblkrtsoztra set tahsilatsekli=1; delete from tblkrtsozkst");
    TQuickReceipt inOneSum = Collection("5");
    inOneSum.Save({ByCustomersCard(600, 2)});
    Run("update tblkrtsoztra set blokajgun=blokajgun+5");
    TTahsilatList three = ByCustomersCard(600, 3);
    // The key of the stored row makes this a correction from two instalments to three, not a new
    // way to pay.
    three.IncKeyNo = inOneSum.Rows()[0].IncKeyNo;
    inOneSum.Save({three});
    TQuickReceipt today = Collection("6");
    today.Save({ByCustomersCard(600, 3)});
    Expect("three instalments", due.arg(inOneSum.Header().Entegrefkey), Value(due.arg(today.Header().Entegrefkey)));
}

// Called with the setting off and on, with the same results expected. It takes back what it has
// saved, so the second call can use the same number.
static void CollectCorrectCancel(bool cashVoucher)
{
    const TState before = Tables();
    Set("KASA", "HIZLIKASANAKITENTEGRE", cashVoucher);
    Collection("7").Save({InCash(100), ByCustomersCard(300, 3), InCash(-20)});  // 20 are given back
    // Cash is 100 - 20 = 80. The card brings three instalments of 100 with 2 % kept of each, 6 in
    // all, and the customer is credited with 380.
    Expect("ledger", kLedger, "100-01-001 80,108-01-001 300,120-01-001 -380,381-01-001 -6,780-01-001 6");
    // One row for each way to pay, in the order given; money given back stays a row of its own and
    // is not netted. The text ends with the number of instalments and, for a card, its last four
    // digits.
    Expect("account", "select string_agg((alacak-borc)::float||' '||aciklama,',' order by inc_key_number) from cahar",
        "100 TAHSİLAT 00 NAKİT 0,300 TAHSİLAT 00 POS 3 1111,-20 TAHSİLAT 00 NAKİT 0");
    // Nothing is saved here: opening a payment with the number and customer of a collection is
    // refused by itself.
    CHECK(RefusalOf([] { Payment("7", "120001"); }).contains("başka bir makbuzu"));

    // Two users open the same receipt. The save of the first makes the rows that the second has
    // read out of date.
    TQuickReceipt again = Collection("7"), late = Collection("7");
    const std::vector<TTahsilatList> first = again.Rows();
    // A stored card number comes back with only its first six and last four digits.
    CHECK(first.size() == 3 && first[1].KartNo == "411111******1111");
    again.Save({first[0], InCash(5)});
    // A row given back with its key keeps it, while the new one gets a key above all earlier ones.
    // Callers can therefore follow a row through a correction.
    CHECK(again.Rows()[0].IncKeyNo == first[0].IncKeyNo && again.Rows()[1].IncKeyNo > first[2].IncKeyNo);
    Expect("corrected", kLedger, "100-01-001 105,120-01-001 -105");
    Expect("the card's rows went with it", "select (select count(*) from bnkhestra)+count(*) from bnkheskstdetay", "0");
    // Its row still exists, but the receipt has changed since it was opened. Without this refusal
    // the late save would silently undo the correction.
    CHECK(RefusalOf([&] { late.Save({first[0]}); }).contains("başka bir kullanıcı"));
    again.Save({});
    // The setting was written after the tables were copied, so it goes before they are compared.
    Set("KASA", "HIZLIKASANAKITENTEGRE", false);
    Unchanged("cancelled", before);
}

// Where vouchers are made at once: one for the receipt, whatever is corrected.
static void OneVoucher(const db::TestDatabase& database)
{
    // The number of different vouchers, then the sums of their two sides, which have to be equal.
    // Without rows the sums are 0 instead of null.
    const char* const voucher =
        "select count(distinct fisno)||' '||coalesce(sum(tutar) filter (where ba='1'),0)::float||' '"
        "||coalesce(sum(tutar) filter (where ba='2'),0)::float from muhfis";
    for (const bool cashVoucher : {false, true}) {
        const db::TestCase alone(database);
        Run("update tblparam set muhenteg=1, muhcevrimici=1");
        // The session holds its parameters in memory, so it has to read them again after the
        // update.
        NeededSession().ParamDoldur();
        Set("KASA", "HIZLIKASANAKITENTEGRE", cashVoucher);
        TQuickReceipt receipt = Collection("6");
        receipt.Save({InCash(100), ByCustomersCard(300, 3)});
        CHECK(!receipt.Voucher().No.isEmpty());
        // 100 in cash, 300 by card and the 6 that the bank keeps, all on one voucher: 406 on each
        // side.
        Expect("voucher", voucher, "1 406 406");
        receipt.Save({InCash(150)});
        Expect("corrected voucher", voucher, "1 150 150");
        receipt.Save({});
        Expect("no voucher", voucher, "0 0 0");
        Set("KASA", "HIZLIKASANAKITENTEGRE", false);
    }
    // This session serves the tests that follow, and would otherwise go on with the parameters of
    // the last case.
    NeededSession().ParamDoldur();
}

static void Refusals(const db::TestDatabase& database)
{
    // Each case spoils one thing in the definitions and names a piece of the refusal that it must
    // lead to. The limit of 99, for one, is just below the 100 in cash.
    const struct {
        const char *change, *told;
    } cases[] = {{"update tblbnkhessabit set doviztipi=1 where korheskodu='POS-TL'", "yalnızca kendi dövizinden"},
        {"update tblkrtsozmas set bittar='2021-01-01'", "Tahsilat tipi geçersiz"},
        {"update tblbnkkstmas set masrafmuhkodu='780-YOK'", "780-YOK hesabı"},
        {"update tblcasabit set dovizlimi='E', doviz_tipi=1", "dövizinden farklı"},
        {"update tblkasamas set kontrolturu='E', kontrolpolitika='D', gelirlimtutar=99", "gelir limiti"},
        {"delete from tblbnkparamsube", "banka parametreleri"}};
    // Made before any case, because ByCustomersCard checks its row and would fail on a contract
    // that has ended. So it is the save that has to find what changed after the row was typed.
    const std::vector rows{InCash(100), ByCustomersCard(300, 3)};
    for (const auto& c : cases) {
        const db::TestCase alone(database);
        Run(c.change);
        ForgetParamQueries();
        const QString told = RefusalOf([&] { Collection("1").Save(rows); });
        // When the refusal is another one, printf shows the expected and the given text. It
        // answers the number of characters written, whose negation is false, so the check fails as
        // well.
        CHECK(told.contains(c.told) || !std::printf("%s: %s\n", c.told, qPrintable(told)));
    }
    ForgetParamQueries();
}

// The condition goes into the query as it is. "true" takes the refunds of all payments, so it
// serves only where one payment has any.
static std::vector<int> RefundKeys(const char* condition)
{
    const CachedRows rows(Database().run(std::string("select inckeyno from firmakkiade where ") + condition));
    std::vector<int> keys;
    for (int i = 0; i < rows.RowCount(); i++)
        keys.push_back(rows.Integer("INCKEYNO", i));
    return keys;
}

// 600 in three and 600 in two instalments, 100 with points and 200 in cash.
static void Refunds()
{
    const TState before = Tables();
    // Points have no instalments, and with 0 the row passes the same rule as cash.
    TTahsilatList points = ByCompanyCard(100, 0, "PKART");
    points.PuanKullan = true;
    TQuickReceipt paid = Payment("8");
    paid.Save({ByCompanyCard(600, 3), ByCompanyCard(600, 2), points, InCash(200)});
    // Two times 600 by card, 100 in points and 200 in cash make the 1500 of the supplier.
    Expect("paid", kLedger, "100-01-001 -200,309-01-001 -1200,320-01-001 1500,649-01-050 -100");
    const TState unrefunded = Tables();
    // 300 is spread over the three statements of the first 600, 100 on each; the payment in two
    // instalments is not touched.
    paid.Refund({ByCompanyCard(300, 3)});
    Expect("shares", kStatements, "100HEI 100HEI 100HEI 0HH- 0HH-");
    // Only 300 of these 600 fit on the first payment, whose statements then reach 200 each. The
    // other 300 go on to the second, 150 on each of its two statements.
    paid.Refund({ByCompanyCard(600, 3), InCash(250)});
    Expect("the first is settled", kStatements, "200EEI 200EEI 200EEI 150HEI 150HEI");
    // The refunds come to 900 by card and 250 in cash. The card account goes from -1200 to -300,
    // cash from -200 to 50 and the supplier from 1500 to 350. Cash may thus come back beyond what
    // was paid in cash.
    Expect("refunded", kLedger, "100-01-001 50,309-01-001 -300,320-01-001 350,649-01-050 -100");
    // Refunds count in Refunded, but are not among the rows of the payment.
    CHECK(paid.Refunded() == 1150 && Payment("8").Rows() == paid.Rows());

    const TState refunded = Tables();
    // The card has 1200 - 900 = 300 left, and a cent more is refused.
    CHECK(RefusalOf([&] { paid.Refund({ByCompanyCard(300.01, 3)}); }).contains("FKART"));
    // Here the card keeps to its 300, but 350.01 is more than the 350 left of the whole payment.
    // Both limits count.
    CHECK(RefusalOf([&] { paid.Refund({ByCompanyCard(300, 3), InCash(50.01)}); }).contains("aşamaz"));
    CHECK(RefusalOf([&] { paid.Save({ByCompanyCard(1200, 1), InCash(300)}); }).contains("hesap özetinde"));
    CHECK(RefusalOf([&] { paid.Save({}); }).contains("hesap özetinde"));
    Unchanged("refused", refunded);

    // This gives back the 100 that this refund had taken on each of the first three statements.
    // The shares of the later refund stay where they are and are not spread anew.
    paid.CancelRefunds(RefundKeys("iadetutari=300"));
    Expect("one is cancelled", kStatements, "100HEI 100HEI 100HEI 150HEI 150HEI");
    paid.CancelRefunds(RefundKeys("true"));
    Unchanged("all are cancelled", unrefunded);
    // A refund in cash touches no statement, so the payment can still be corrected, but not to
    // less than the 400 refunded.
    paid.Refund({InCash(400)});
    CHECK(RefusalOf([&] { paid.Save({InCash(399)}); }).contains("aşamaz"));
    paid.Save({});
    Unchanged("the payment goes with its refund in cash", before);
}

// The n-th call to the server fails: nothing of the deed is there, and the next try succeeds.
static void WholeOrAbsent(const char* what, const std::function<void()>& deed)
{
    const TState before = Tables();
    // Each round lets one more call succeed before the failure, until the deed gets through. It is
    // tried again on the same objects, so a receipt has to stay usable after a failed save.
    for (int n = 1; n < 200; n++) {
        // The trouble ends with this block; the checks below need the server themselves.
        const QString told = [&] {
            const db::ServerCalls calls(n);
            return RefusalOf(deed);
        }();
        CHECK(!Database().inTransaction());
        if (told.isEmpty()) {
            // The deed got through without meeting the failure. More than ten rounds show that its
            // calls were really cut, and the changed tables that it did something.
            CHECK(n > 10 && Tables() != before);
            return;
        }
        Unchanged(what, before);
    }
    // Reached only when 199 rounds were not enough; the negation of a text is false, so this
    // fails.
    CHECK(!"it never ended");
}

// A receipt is typed again with the day, the register or the customer that was meant: it moves, and stands once.
static void Moved()
{
    const TState before = Tables();
    // The same number for any kind, customer, register and day, so the receipts below differ just
    // in what was mistyped.
    const auto at = [](bool ofPayment, const char* customer, const char* box, int ago) {
        TTahsilatFormInput head = ReceiptHead("R1", customer);
        head.KsKodu = box;
        head.KsTarihi = Today().addDays(-ago);
        return TQuickReceipt(ofPayment, head);
    };
    const char* const customers =
        "select string_agg(concat_ws(' ',cari_kod,ago,t),',' order by cari_kod) from (select"
        " cari_kod, current_date-tarih::date ago, sum(alacak-borc)::float t from cahar"
        " group by 1,2) x";
    const char* const registers =
        "select string_agg(ksmas_kod||' '||t,',' order by ksmas_kod) from (select ksmas_kod,"
        " sum(case io when 'G' then tutar else -tutar end)::float t from kasa where"
        " gecerli='E' group by 1) x where t<>0";
    // The second register books on the same ledger account, so only the rows in kasa can tell the
    // two apart.
    Run("insert into tblkasamas (sube_kodu,ksmas_kod,ksmas_name,muh_kod) select sube_kodu,'01','Second',muh_kod from"
        " tblkasamas where ksmas_kod='00'");
    TQuickReceipt wrong = at(false, "120001", "00", 9);
    wrong.Save({InCash(100), ByCustomersCard(500, 2)});
    // A stored receipt does not find itself elsewhere, nor is a number found that nobody has used.
    CHECK(!wrong.StandsElsewhere() && !Collection("R2").StandsElsewhere());
    TQuickReceipt receipt = at(false, "120002", "01", 0);
    const auto place = receipt.StandsElsewhere();
    CHECK(place && place->CariKod == "120001" && place->KsKodu == "00" && place->KsTarihi == Today().addDays(-9));
    // This only hands over the rows; the old place is emptied by the save, in the same transaction
    // that fills the new one.
    const std::vector<TTahsilatList> rows = receipt.MoveFrom(*place);
    WholeOrAbsent("moved", [&] { receipt.Save(rows); });
    // The old customer would show as a second entry if anything were left there.
    Expect("its customer", customers, "120002 0 600");
    Expect("its register", registers, "01 100");
    Expect("its ledger", kLedger, "100-01-001 100,108-01-001 500,120-01-001 -600,381-01-001 -10,780-01-001 10");
    CHECK(at(false, "120001", "00", 9).Rows().empty() && receipt.Rows().size() == 2);
    receipt.Save({});

    // A payment has the number of its supplier, and stays where its card was refunded.
    TQuickReceipt paid = at(true, "320001", "00", 1);
    paid.Save({ByCompanyCard(600, 3), InCash(50)});
    // The number of a payment is looked for only with its own supplier, so another supplier may
    // use it on any day.
    CHECK(!at(true, "320002", "00", 0).StandsElsewhere());
    TQuickReceipt today = at(true, "320001", "00", 0);
    CHECK(today.StandsElsewhere());
    paid.Refund({InCash(50)});
    // The refusal comes from MoveFrom itself, before any save.
    CHECK(RefusalOf([&] { today.MoveFrom(*today.StandsElsewhere()); }).contains("değişiklik yapamazsınız"));
    paid.Save({});
    // The second register was added after the tables were copied, so it has to go before the
    // comparison.
    Run("delete from tblkasamas where ksmas_kod='01'");
    Unchanged("cancelled where it was meant", before);
}

// The deeds build on each other: each begins with what the one before has left, and the two
// cancelled receipts bring back the first state.
static void Failures()
{
    const TState before = Tables();
    TQuickReceipt in = Collection("9"), out = Payment("9");
    const std::vector collected{InCash(100), ByCustomersCard(300, 3)};
    WholeOrAbsent("collection", [&] { in.Save(collected); });
    // The rows are read anew at each try, so after a failed save the receipt must still hold what
    // is stored.
    WholeOrAbsent("row deleted", [&] { in.Save({in.Rows()[0]}); });
    WholeOrAbsent("cancellation", [&] { in.Save({}); });
    WholeOrAbsent("payment", [&] { out.Save({ByCompanyCard(600, 3), InCash(50)}); });
    WholeOrAbsent("refund", [&] { out.Refund({ByCompanyCard(300, 3), InCash(50)}); });
    // Read beforehand, so that this query is not among the calls that are made to fail.
    const std::vector<int> keys = RefundKeys("true");
    WholeOrAbsent("refund cancelled", [&] { out.CancelRefunds(keys); });
    out.Save({});
    Unchanged("after the failures", before);
}

// The answer to one call after the other is lost, that to the commit too. Who is refused tries again: nothing is
// doubled.
static void LostAnswers()
{
    const TState before = Tables();
    // Tries the deed once with trouble at the given call, and again without it if it was refused.
    // The second try is not caught: a refusal there ends the test. Answers whether the trouble was
    // met.
    const auto insist = [](int call, const auto& deed) {
        const bool refused = [&] {
            // Only the reading side is shut: the server still gets the command and may carry it
            // out, while the program sees a failure.
            const db::ServerCalls troubled(call, CutConnections<SHUT_RD>);
            return !RefusalOf(deed).isEmpty();
        }();
        if (refused)
            deed();
        return refused;
    };
    // One round is a whole life of a payment. The rounds end when none of its four deeds has met
    // the trouble, that is when the call number is beyond the longest of them.
    for (int call = 1, refusals = 1; refusals && call < 100; call++) {
        TQuickReceipt paid = Payment("5");
        refusals = insist(call, [&] { paid.Save({ByCompanyCard(600, 3)}); });
        refusals += insist(call, [&] { paid.Refund({ByCompanyCard(300, 3)}); });
        // A commit whose answer was lost and which was then repeated would show as a second 600 or
        // -300.
        Expect("each once", "select string_agg((borc-alacak)::float::text,' ' order by inc_key_number) from cahar",
            "600 -300");
        const std::vector<int> keys = RefundKeys("true");
        refusals += insist(call, [&] { paid.CancelRefunds(keys); });
        refusals += insist(call, [&] { paid.Save({}); });
    }
    Unchanged("after the lost answers", before);
}

// All have opened their receipts before any saves. Answers how many got through.
static int AtOnce(const db::Login& login, int users, const auto& open, const auto& save)
{
    std::barrier ready(users);
    std::atomic<int> done = 0;
    std::vector<std::jthread> threads;
    for (int user = 0; user < users; user++)
        threads.emplace_back([&, user] {
            // Each user has a session of their own in their own thread.
            const TCashier cashier(login);
            TQuickReceipt receipt = open(user);
            // Nobody saves before the last has opened, so all go by what was there before the
            // first save.
            ready.arrive_and_wait();
            const QString told = RefusalOf([&] { save(receipt); });
            CHECK(!told.contains("deadlock"));
            done += told.isEmpty();
        });
    // Emptying the list waits for the threads to end; only then is the count complete.
    threads.clear();
    return done;
}

static void SeveralUsers(const db::Login& login)
{
    const auto customer = [](int user) { return user % 2 ? "120001" : "320001"; };
    const auto byCard = [](TQuickReceipt& receipt) { receipt.Save({ByCustomersCard(10, 1)}); };
    // Eight new receipts open with the same proposed number for two customers, and all must be
    // saved.
    CHECK(AtOnce(
              login, 8, [&](int user) { return Collection("000000000000001", customer(user), true); }, byCard)
        == 8);
    // Eight different numbers of which the highest is 8: none is given twice and none is left out.
    Expect("proposed numbers", "select count(distinct belge_no)||' '||max(belge_no) from cahar", "8 000000000000008");
    // A typed number that another user has taken in the meantime moves on in the same way, from A1
    // to A8.
    CHECK(AtOnce(
              login, 8, [](int) { return Collection("A1"); }, byCard)
        == 8);
    Expect("typed numbers", "select count(distinct belge_no)||' '||max(belge_no) from cahar where belge_no like 'A%'",
        "8 A8");

    // Corrections, which do not wait for a number
    for (const int user : {0, 1})
        Payment("B1", customer(user)).Save({InCash(1)});
    // Each limit is 1000, which has room for one payment of 600 but not for two.
    Run("update tblkrtmasfirma set kartlimiti=1000; update tblbnkparamsube set yedek6=1;"
        "update tblkasamas set kontrolturu='E', kontrolpolitika='D', giderlimtutar=-1000, gelirlimtutar=1000");
    ForgetParamQueries();
    const auto own = [&](int user) { return Payment("B1", customer(user)); };
    // Each user corrects another payment, so no receipt is out of date. The second is refused only
    // if its save sees the 600 of the first: 1200 is over the limit of the card.
    CHECK(AtOnce(login, 2, own, [](TQuickReceipt& receipt) { receipt.Save({ByCompanyCard(600, 2)}); }) == 1);
    CHECK(AtOnce(login, 2, own, [](TQuickReceipt& receipt) { receipt.Save({InCash(600)}); }) == 1);
    Payment("B2").Save({InCash(100)});
    // Both users refund the same payment. Each 60 fits into the 100 when it is opened, but
    // together they are 120.
    CHECK(AtOnce(
              login, 2, [](int) { return Payment("B2"); }, [](TQuickReceipt& paid) { paid.Refund({InCash(60)}); })
        == 1);
}

// The answer is the number of failures, so 0 is success. SeveralUsers comes last because it leaves
// its receipts behind, while the others compare sums over whole tables.
int main()
{
    const db::TestDatabase database;
    const TCashier cashier(database.login());
    Deductions(database);
    LaterTerms(database);
    Refusals(database);
    OneVoucher(database);
    CollectCorrectCancel(false);
    CollectCorrectCancel(true);
    Refunds();
    Moved();
    Failures();
    LostAnswers();
    SeveralUsers(database.login());
    return failures;
}
