// Purchase waybills that are posted before their invoice: whatever bills their goods, and in whichever order, the
// ledger has them as they were billed, and what nobody has billed yet waits on one account.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <random>

// Books one purchase waybill of two goods and up to two invoices for it, then compares the sums in
// the ledger table with what the lines are worth. Corrections and deletions load the stored
// document afresh, so a step sees only what the one before it wrote to the database. TwoAccounts
// follows one fixed story with its sums written out, while Walk draws random steps and leaves the
// expected sums to the query in Faults. The accounts and the company setting that main prepares
// must be there before either of them runs.
static const char *const kWaybill = "0000000000000W1", *const kInvoices[] = {"0000000000000I1", "0000000000000I2"};
using TChange = std::function<void(TGnlFat&)>;

static TGnlKalem& LineOf(TGnlFat& document, int index) { return *document.FGnlKalemler.GetKalem(index); }
static void Price(TGnlKalem& line, double price) { line.STra_BF = line.Yed_Bf = price; }
// Makes the waybill post its own goods, against account 159. The account has to exist in the
// chart, which is why main inserts it.
static void PostItself(TGnlFat& waybill)
{
    waybill.Flagler += fgAlisIrsMuh;
    waybill.Ust.AlisIrsKarsiKod = "159-01-001";
}

static void Load(TSampleDocument& d, const char* number)
{
    // The lines are fetched only if the head was found; a missing document fails the check here
    // and not in some later step.
    CHECK(d.fat.BulVeGetir(d.fat.FAltFat, number, "320001", true, false, false) && d.fat.KalemleriGetir(false));
}

// Without a change the std::function is empty and tests as false. The document is then saved just
// as it was loaded, which must leave the ledger as it is.
static void Correct(TAltFat kind, const char* number, const TChange& change = {})
{
    TSampleDocument d(kind);
    Load(d, number);
    if (change)
        change(d.fat);
    CHECK(d.Save() || d.Tell());
}

static void TypeInvoice(const char* number, const char* stock, double quantity, double price)
{
    TSampleDocument invoice(afAFat);
    invoice.Head(number, "320001");
    invoice.Line(stock, quantity, price);
    // The invoice is typed by hand and not made from the waybill, so this list is what ties the
    // two together.
    invoice.fat.Waybills.AnsweredPapers = {kWaybill};
    CHECK(invoice.Save() || invoice.Tell());
}

static void TakeLines(const char* invoice, const TChange& change)  // into an invoice that is made of them
{
    // The changes to the waybill stay in memory: it is never saved here, its lines only serve as
    // the pattern for the invoice.
    TSampleDocument part(afAIrs);
    Load(part, kWaybill);
    change(part.fat);
    TFaturaDocNumber next(&part.errors);
    TGnlFatNo number = invoice, slip;
    TXQuery q;
    CHECK(part.fat.IrsParcali_Fat(afAFat, number, &next, Today(), slip, q) || part.Tell());
    // Loading and saving the new invoice once more shows that posting it a second time gives the
    // same sums.
    Correct(afAFat, invoice);
}

static void Delete(TAltFat kind, const char* number)
{
    TSampleDocument d(kind);
    Load(d, number);
    CHECK(d.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || d.Tell());
}

// Compares the balance of each account, taken by its first three digits, as one string in the
// order of the accounts. Debits are positive and credits negative. An account that comes to zero
// is left out, so 159 vanishes from the text as soon as everything is billed.
static void Accounts(const char* step, const char* accounts)
{
    Expect(step,
        "select string_agg(account||' '||trim_scale(sum),',' order by account) from (select left(heskod,3) account, "
        "sum(tutar) from tblmuhagec where kayittipi in (1,2,4) group by 1) a where sum<>0",
        accounts);
}

// Four pieces of account 153 and ten of 770, each at 100, came in November and are posted for December.
static void TwoAccounts()
{
    // Collects the distinct days on which these entries stand. A single "31.12." means that none
    // of them fell back to the waybill's own date, 20 November.
    const auto month = [](const char* step) {
        Expect(step,
            "select string_agg(distinct to_char(tarih,'DD.MM.'),',') from tblmuhagec where kayittipi in "
            "(1,2,4) and entegrefkey like '014%'",
            "31.12.");
    };
    TSampleDocument waybill(afAIrs);
    waybill.Head(kWaybill, "320001");
    waybill.fat.Ust.Tarih = waybill.fat.Ust.Entegre_Trh = DateOf(2026, 11, 20);
    waybill.Line("STK-001", 4, 100);
    waybill.Line("STK-002", 10, 100);
    CHECK(waybill.Save() || waybill.Tell());
    TypeInvoice(kInvoices[0], "STK-002", 5, 100);
    Accounts("five are billed", "191 100,320 -600,770 500");
    Correct(afAIrs, kWaybill, [](TGnlFat& fat) {
        // The waybill is worth 400 + 1000. Of that 500 is billed already, so 159 takes only the
        // other 900, while 770 rises from 500 to the full 1000.
        PostItself(fat);
        fat.Ust.Entegre_Trh = DateOf(2026, 12, 31);
    });
    Accounts("the others wait", "153 400,159 -900,191 100,320 -600,770 1000");
    month("posted");
    // Nothing sets the posting date this time, so it has to come back from the database.
    Correct(afAIrs, kWaybill);
    month("saved again");
    Correct(afAFat, kInvoices[0], [](TGnlFat& fat) { LineOf(fat, 0).STra_GCMIK = 10; });
    Accounts("all of 770 are billed", "153 400,159 -400,191 200,320 -1200,770 1000");
    // Four pieces at 110 are 440 with 88 of VAT. Account 153 follows the invoice and not the 400
    // of the waybill, and 159 is settled without a remainder of 40.
    TakeLines(kInvoices[1], [](TGnlFat& fat) { Price(LineOf(fat, 0), 110); });
    Accounts("those of 153 are dearer", "153 440,191 288,320 -1728,770 1000");
    // Five at 110 make 550 although four came. The surplus belongs to 153 as well and must not
    // turn up on 159.
    Correct(afAFat, kInvoices[1], [](TGnlFat& fat) { LineOf(fat, 0).STra_GCMIK = 5; });
    Accounts("one more than came", "153 550,191 310,320 -1860,770 1000");
    // The ten pieces of 770 lose their invoice but have still been received: their 1000 stays on
    // 770 and goes back to 159, and only 153 remains billed.
    Delete(afAFat, kInvoices[0]);
    Accounts("those of 770 wait again", "153 550,159 -1000,191 110,320 -660,770 1000");
}

// What the ledger lacks or has too much, by what lines of invoices, and open ones of the posted waybill, are worth.
static QString Faults()
{
    // An open waybill line is due twice, on its goods account and negatively on 159; an invoice
    // line only on its goods account. The full join also finds accounts that stand on one side
    // alone. Differences up to a cent pass as rounding, and VAT and supplier are left out. Without
    // a fault there are no rows to join, and the result is empty.
    return Value(
        "with lines as (select *, sthar_nf*sthar_gcmik as worth from tblsthar l where sthar_ftirsip='2' or "
        "sthar_ftirsip='4' and exists (select from tblfatuirs where ftirsip='4' and fatirs_no=fisno and yedek='F')), "
        "due as (select case stok_kodu when 'STK-002' then '770' else '153' end account, sum(worth) amount from lines "
        "group by 1 union all select '159', -sum(worth) from lines where sthar_ftirsip='4'), posted as (select "
        "left(heskod,3) account, sum(tutar) amount from tblmuhagec where kayittipi in (1,2,4) and heskod !~ "
        "'^(191|320)' group by 1) select string_agg(account||' '||coalesce(p.amount,0)||' instead of "
        "'||round(coalesce(d.amount,0),2), ', ') from due d full join posted p using (account) where "
        "abs(coalesce(d.amount,0)-coalesce(p.amount,0))>0.011");
}

static void Walk(unsigned seed)
{
    std::mt19937 chance(seed);
    // The remainder is taken by hand because the standard fixes the numbers of mt19937, but not
    // those of its distributions.
    const auto one = [&](int of) { return int(chance() % unsigned(of)); };
    // Two of the prices do not come out even, so rounding is put to the test: three pieces at
    // 14.285 are 42.855.
    const auto price = [&] { return std::array{100.0, 33.33, 14.285}[size_t(one(3))]; };
    const auto dearer = [](TGnlFat& fat) { Price(LineOf(fat, 0), LineOf(fat, 0).STra_BF + 5); };
    TSampleDocument waybill(afAIrs);
    waybill.Head(kWaybill, "320001");
    waybill.Line("STK-001", 3 + one(5), price());
    waybill.Line("STK-002", 3 + one(5), price());
    CHECK(waybill.Save() || waybill.Tell());
    // The story collects the seed and each deed, so that a failure prints the way that led to it.
    std::string story = std::to_string(seed);
    for (int step = 0; step < 9; step++) {
        const char* invoice = kInvoices[one(2)];
        const auto stored = [](const char* kind, const char* number) {
            return Value(Sql("select 1 from tblfatuirs where ftirsip=%1 and fatirs_no=%2", kind, number)) == "1";
        };
        // Drawn before the branches, and read differently in each: for a stored invoice 0 deletes,
        // 1 makes dearer and 2 saves again. For a waybill 0 corrects and the others post.
        const int deed = one(3);
        if (stored("2", invoice)) {
            // The thirteen zeros are skipped, which leaves "I1" or "I2".
            story += std::array{" deleted", " dearer", " saved"}[size_t(deed)] + std::string(invoice + 13);
            deed ? Correct(afAFat, invoice, deed == 1 ? TChange(dearer) : TChange()) : Delete(afAFat, invoice);
        } else if (!stored("4", kWaybill)) {
            // With neither the invoice nor the waybill stored there is nothing to work on, and the
            // ledger needs no new look.
            continue;
        } else if (one(2)) {
            story += deed ? " posted" : " corrected";
            Correct(afAIrs, kWaybill, deed ? TChange(PostItself) : TChange(dearer));
        } else if (deed) {
            story += " typed" + std::string(invoice + 13);
            TypeInvoice(invoice, one(2) ? "STK-001" : "STK-002", 1 + one(3), price());
        } else {
            story += " taken" + std::string(invoice + 13);
            TakeLines(invoice, [&](TGnlFat& fat) { LineOf(fat, 0).STra_GCMIK = 1; });
        }
        // The walk ends at the first fault, since later steps would only build on a wrong ledger.
        if (const QString faults = Faults(); !faults.isEmpty())
            return void((std::printf("%s: %s\n", story.c_str(), qPrintable(faults)), failures++));
    }
}

int main()
{
    const db::TestDatabase database;
    const auto demo = LogIn({"demo", "demo"}, database.login());
    // The setting is changed on a copy of the company, and the session under test is built from
    // that copy.
    const auto company = std::make_shared<TG_VClass>(demo->Company());
    company->Ent_S.PurchaseAccDetail = true;
    TBasisClass session(demo->State(), company, SpecialParams(), demo->Login());
    const SessionScope inForce(&session);
    const ProgramScope purchases(1, 4);
    session.Connection().run("insert into tblmuplan (hesap_kodu, agm) values ('159-01-001', 'M'), ('770-01-001', 'M')");
    session.Connection().run(
        "insert into tblstmuhdetay (sube_kodu, muh_detaykod, alis_hesabi) values (0, 2, '770-01-001')");
    // STK-002 gets the detail code whose purchase account is 770. STK-001 keeps its own, so the
    // two goods post to different accounts.
    session.Connection().run("update tblstsabit set muh_detaykodu=2 where stok_kodu='STK-002'");
    {
        const db::TestCase alone(database);
        TwoAccounts();
    }
    for (unsigned seed = 1; seed <= 12; seed++) {
        // Every walk enters its waybill under the same number, so each one needs a test case to
        // itself.
        const db::TestCase alone(database);
        Walk(seed);
    }
    return failures;
}
