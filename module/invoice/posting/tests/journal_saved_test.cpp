// Journals as a save writes them: whatever the stored rows of the document are changed to, the ledger has its amounts.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <functional>

// Saves documents and compares the journal that each save writes, entry by entry or summed by
// account. The cases in kCases all use the same sales invoice: company changes the company before
// the session begins, set changes the invoice before the save, and the invoice is then loaded and
// saved again, which must leave the same journal. The functions after Load take purchases from
// waybill to invoice, through corrections and deletions. Each case and each function runs in a
// TestCase of its own, so that the numbers W1 and I1 can be used again.
struct TCase {
    const char* what;
    // Runs when the lines are in and the save is still to come. An empty one leaves the invoice as
    // typed.
    std::function<void(TSampleDocument&)> set;
    // Accounts and signed amounts in the order of sira. The amounts of a journal add up to 0: 2185
    // + 361 + 38 - 2584.
    const char* journal;
    // Gets a copy of the company, so a change ends with its case.
    std::function<void(TG_VClass&)> company = {};
};

// The sales account then comes from the detail code of the stock: STK-002 has code 2 and goes to
// 600-01-002.
static const auto ByStock = [](TG_VClass& c) { c.Ent_S.SalesAccDetail = c.Ent_S.PurchaseAccDetail = true; };

// The 2185 of the single account are split: 855 of STK-001 and 380 of STK-003 make 1235, and 950
// belong to STK-002.
static const char kByStock[] = "600-01-001 1235,600-01-002 950,391-01-020 361,391-01-010 38,120-01-001 -2584";
static const TCase kCases[] = {
    {"one account", {}, "600-01-001 2185,391-01-020 361,391-01-010 38,120-01-001 -2584"},
    {"VAT in the cost of the stock", [](TSampleDocument& d) { d.fat.Prm.KDVEKLENSIN = 'E'; },
        "600-01-001 1444,600-01-002 1140,120-01-001 -2584", ByStock},
    {"gross prices in the stock rows", [](TSampleDocument& d) { d.fat.Prm.BRUT_GECSIN = 'E'; }, kByStock, ByStock},
    {"an export that begins with a price",
        [](TSampleDocument& d) {
            // A line with quantity 0 counts once with its price: 100 less 10 % and 5 % is 85.5,
            // and 380 of STK-003 make it 465.5. VAT at 20 % is taken from 85.5 + 950, which gives
            // 207.1.
            d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 0;
            d.fat.Ust.Tipi = ftIhracat;
        },
        "600-01-001 465.5,600-01-002 950,391-01-020 207.1,391-01-010 38,120-01-001 -1660.6", ByStock},
    {"a price without goods", [](TSampleDocument& d) { d.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 0; },
        "600-01-001 1235,600-01-002 237.5,391-01-020 218.5,391-01-010 38,120-01-001 -1729", ByStock},
    {"VAT in the cost of what goes back to its supplier",
        [](TSampleDocument& d) {
            // The setting changes in the table while the session is running, so the remembered
            // answers have to go before the save. With it the 2584 go to the goods account whole,
            // and there is no entry for VAT.
            NeededSession().Connection().run("update tblafatuprm set kdveklensin='E'");
            ForgetParamQueries();
            d.fat.Ust.Tipi = ftIade;
        },
        "153-01-001 2584,120-01-001 -2584"},
};

// Finds a document of the supplier 320001 by its kind and full number, and reads the lines only if
// the header was found. W1 is stored with zeros before it, 15 characters in all.
static bool Load(TSampleDocument& d, const char* number)
{
    return d.fat.BulVeGetir(d.fat.FAltFat, number, "320001", true, false, false) && d.fat.KalemleriGetir(false);
}

// An import costs more than its supplier gets, also after the invoice was opened and corrected. He gives a tenth off
// the first line: 90 and 100 dollars at 12, and 100 lira of customs.
static void Import()
{
    const ProgramScope purchases(1, 4);
    NeededSession().Connection().run("insert into tblmuplan (hesap_kodu, agm) values ('760-01-001', 'M')");
    // Three views of one save: the journal in lira and in currency, what the supplier is credited
    // with, and the cost of one piece in the stock rows of the invoice.
    const auto check = [](const char* step, const char* journal, const char* supplier, const char* prices) {
        Expect(step,
            "select string_agg(heskod||' '||trim_scale(tutar)||' '||trim_scale(dovtut),',' order by sira) from muhagec "
            "where kayittipi in (1,2)",
            journal);
        Expect(step, "select string_agg(trim_scale(alacak)::text,',') from cahar", supplier);
        Expect(step,
            "select string_agg(trim_scale(round(sthar_nf,4))||' '||trim_scale(round(sthar_dovfiat,4)),',' order by "
            "sira) from sthar where sthar_ftirsip='2'",
            prices);
    };
    TSampleDocument waybill(afAIrs);
    waybill.Head("W1", "320001");
    waybill.Line("STK-001", 10, 100, 10);
    waybill.Line("STK-002", 4, 250);
    for (const TGnlKalemPtr& line : waybill.fat.FGnlKalemler.KlmList()) {
        line->STra_DOVTIP = 1;
        // Prices of 10 and 25 dollars: 10 pieces less 10 % are 90, and 4 pieces are 100.
        line->STra_DOVFIAT = line->STra_BF / 10;
    }
    CHECK(waybill.Save() || waybill.Tell());

    TSampleDocument d(afAIrs);
    CHECK(Load(d, "0000000000000W1"));
    // 190 dollars at 12 are 2280 lira, which the supplier gets. The 100 of customs go to
    // 760-01-001 and raise the goods to 2380. They are shared by value: the first line bears 100 x
    // 90 / 190 = 47.37, so one piece costs (1080 + 47.37) / 10 = 112.7368.
    d.fat.Ust.Ithalat = {
        .Fob = 190, .TLFob = 2280, .Kur = 12, .Masraf = {{"760-01-001"}}, .Tutar = {{100, 0, 0, 0, 0, 2280}}};
    d.fat.Flagler += fgIthalat;
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo number = "I1";
    CHECK(d.fat.Irs_Fat(number, afAFat, &next, Today(), Today(), false, 0) || d.Tell());
    check("import", "153-01-001 2380 198.33,760-01-001 -100 8.33,320-01-001 -2280 190", "2280",
        "112.7368 9.3947,313.1579 26.0965");
    // The first round changes nothing and has to give the same figures, so that customs aren't
    // added twice. In the second, 2 pieces for 50 dollars leave 140 dollars, or 1680 lira; with
    // customs the goods cost 1780.
    for (const bool corrected : {false, true}) {
        TSampleDocument again(afAFat);
        CHECK(Load(again, "0000000000000I1"));
        if (corrected)
            again.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 2;
        CHECK(again.Save() || again.Tell());
        if (corrected)
            check("corrected", "153-01-001 1780 148.33,760-01-001 -100 8.33,320-01-001 -1680 140", "1680",
                "114.4286 9.5357,317.8571 26.4881");
        else
            check("saved again", "153-01-001 2380 198.33,760-01-001 -100 8.33,320-01-001 -2280 190", "2280",
                "112.7368 9.3947,313.1579 26.0965");
    }
}

// Goods that were posted with their waybill wait on an account for the invoice. Both can be corrected.
static void Waybill()
{
    const ProgramScope purchases(1, 4);
    NeededSession().Connection().run("insert into tblmuplan (hesap_kodu, agm) values ('159-01-001', 'M')");
    // This query reads kayittipi 4 as well. The order of sira shows whose entries were written
    // last.
    const auto check = [](const char* step, const char* journal) {
        Expect(step,
            "select string_agg(heskod||' '||trim_scale(tutar),',' order by sira) from muhagec where kayittipi in "
            "(1,2,4)",
            journal);
    };
    {
        TSampleDocument waybill(afAIrs);
        waybill.Head("W1", "320001");
        waybill.Line("STK-001", 10, 100, 10);
        // The flag has the waybill posted on its own, against the account named in the next line.
        // 10 x 100 less 10 % gives 900.
        waybill.fat.Flagler += fgAlisIrsMuh;
        waybill.fat.Ust.AlisIrsKarsiKod = "159-01-001";
        CHECK(waybill.Save() || waybill.Tell());
        check("waybill", "153-01-001 900,159-01-001 -900");
    }
    {
        TSampleDocument waybill(afAIrs);
        CHECK(Load(waybill, "0000000000000W1"));
        waybill.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 20;
        CHECK(waybill.Save() || waybill.Tell());
        check("waybill corrected", "153-01-001 1800,159-01-001 -1800");
    }
    {
        TSampleDocument part(afAIrs), invoice(afAFat), waybill(afAIrs);
        CHECK(Load(part, "0000000000000W1"));
        // 5 x 90 = 450 leave the waiting account again, and with 20 % VAT the supplier gets 540.
        // The goods account isn't touched, because the waybill has posted all 20 there.
        part.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
        TFaturaDocNumber next(&part.errors);
        TGnlFatNo number = "0000000000000I0", slip;
        TXQuery q;
        CHECK(part.fat.IrsParcali_Fat(afAFat, number, &next, Today(), slip, q) || part.Tell());
        CHECK(Load(invoice, "0000000000000I0") && (invoice.Save() || invoice.Tell()));
        check("5 of 20 are invoiced", "153-01-001 1800,159-01-001 -1800,159-01-001 450,191-01-020 90,320-01-001 -540");
        // Saving the waybill replaces its entries, so they move behind those of the invoice. They
        // have to stay at 1800 for all 20 pieces, though 5 are billed.
        CHECK(Load(waybill, "0000000000000W1") && (waybill.Save() || waybill.Tell()));
        check("the waybill is saved again",
            "159-01-001 450,191-01-020 90,320-01-001 -540,153-01-001 1800,159-01-001 -1800");
        // With the invoice its three entries go, and the entries of the waybill stay.
        CHECK(Load(invoice, "0000000000000I0")
            && (invoice.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || invoice.Tell()));
        check("the waybill alone", "153-01-001 1800,159-01-001 -1800");
    }
    TSampleDocument waybill(afAIrs);
    CHECK(Load(waybill, "0000000000000W1"));
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo number = "I1";
    CHECK(waybill.fat.Irs_Fat(number, afAFat, &next, Today(), Today(), false, 0) || waybill.Tell());
    // The check comes before the save in each round, so it sees the invoice as it was made, after
    // one save and after two. 1800 and 20 % VAT make 2160.
    for (const char* step : {"invoice", "invoice saved again", "and again"}) {
        check(step, "153-01-001 1800,159-01-001 -1800,159-01-001 1800,191-01-020 360,320-01-001 -2160");
        TSampleDocument invoice(afAFat);
        CHECK(Load(invoice, "0000000000000I1") && (invoice.Save() || invoice.Tell()));
    }
    TSampleDocument invoice(afAFat);
    // Nothing is left this time: the entries of the waybill go too, unlike after the deletion with
    // fiFromDorbex above.
    CHECK(Load(invoice, "0000000000000I1")
        && (invoice.fat.Iptal(nullptr, true, false, true, fiDefault) || invoice.Tell()));
    check("cancelled", "");
}

// Adds up each account and drops those that come to 0, so neither the order of entries nor a pair
// that cancels out matters. An empty text means that nothing is left open.
static void CheckAccounts(const char* step, const char* accounts)
{
    Expect(step,
        "select string_agg(heskod||' '||trim_scale(sum),',' order by heskod) from (select heskod, sum(tutar) from "
        "muhagec where kayittipi in (1,2,4) group by 1) a where sum<>0",
        accounts);
}

// Only what the waybill has posted waits: the goods themselves bear what they cost more since. What is deleted of it
// leaves the others there.
static void BilledInParts()
{
    const ProgramScope purchases(1, 4);
    NeededSession().Connection().run("insert into tblmuplan (hesap_kodu, agm) values ('159-01-001', 'M')");
    TSampleDocument waybill(afAIrs);
    waybill.Head("W1", "320001");
    waybill.Line("STK-001", 10, 100);
    waybill.fat.Flagler += fgAlisIrsMuh;
    waybill.fat.Ust.AlisIrsKarsiKod = "159-01-001";
    CHECK(waybill.Save() || waybill.Tell());
    // Bills a part of the waybill at a price of its own, then loads and saves the invoice again,
    // so that the sums checked afterwards are those of a corrected invoice.
    const auto bill = [](TGnlFatNo number, double quantity, double price) {
        TSampleDocument part(afAIrs), invoice(afAFat);
        CHECK(Load(part, "0000000000000W1"));
        TGnlKalem& line = *part.fat.FGnlKalemler.GetKalem(0);
        line.STra_GCMIK = quantity;
        line.STra_BF = line.Yed_Bf = price;
        TFaturaDocNumber next(&part.errors);
        TGnlFatNo slip;
        TXQuery q;
        CHECK(part.fat.IrsParcali_Fat(afAFat, number, &next, Today(), slip, q) || part.Tell());
        CHECK(Load(invoice, qPrintable(QString(number))) && (invoice.Save() || invoice.Tell()));
    };
    const auto cancel = [](TAltFat kind, const char* number) {
        TSampleDocument document(kind);
        CHECK(
            Load(document, number) && (document.fat.Iptal(nullptr, true, false, true, fiDeleteAll) || document.Tell()));
    };
    // The waybill had posted 1000. 4 x 110 = 440 are billed, but only 4 x 100 stop waiting, which
    // leaves 600. The 40 of difference go to the goods: 1040.
    bill("0000000000000I1", 4, 110);
    CheckAccounts("dearer", "153-01-001 1040,159-01-001 -600,191-01-020 88,320-01-001 -528");
    bill("0000000000000I2", 3, 100);
    // 7 of 10 pieces are billed by now. Deleting the waybill takes back the 300 of the other 3,
    // and the goods keep 440 + 300 = 740.
    cancel(afAIrs, "0000000000000W1");
    CheckAccounts("the rest is deleted", "153-01-001 740,191-01-020 148,320-01-001 -888");
    cancel(afAFat, "0000000000000I1");
    CheckAccounts("an invoice is, with its goods", "153-01-001 300,191-01-020 60,320-01-001 -360");
}

// An invoice with lines of its own costs what it says, whatever the waybill of its goods had posted for them.
static void TypedInvoice()
{
    const ProgramScope purchases(1, 4);
    NeededSession().Connection().run("insert into tblmuplan (hesap_kodu, agm) values ('159-01-001', 'M')");
    // AnsweredPapers links the two kinds of document in either direction: here a waybill names the
    // invoices that came before it, and in bill an invoice names its waybills.
    const auto deliver = [](const char* number, const QStringList& invoices) {
        TSampleDocument waybill(afAIrs);
        waybill.Head(number, "320001");
        waybill.Line("STK-001", 20, 100);
        waybill.fat.Flagler += fgAlisIrsMuh;
        waybill.fat.Ust.AlisIrsKarsiKod = "159-01-001";
        waybill.fat.Waybills.AnsweredPapers = invoices;
        CHECK(waybill.Save() || waybill.Tell());
    };
    const auto bill = [](const char* number, const QStringList& waybills) {
        TSampleDocument invoice(afAFat);
        invoice.Head(number, "320001");
        invoice.Line("STK-001", 12, 110);
        invoice.fat.Waybills.AnsweredPapers = waybills;
        CHECK(invoice.Save() || invoice.Tell());
    };
    // Changes quantity and price of the first line. STra_BF and Yed_Bf get the same price.
    const auto correct = [](TAltFat kind, const char* number, double quantity, double price) {
        TSampleDocument document(kind);
        CHECK(Load(document, number));
        TGnlKalem& line = *document.fat.FGnlKalemler.GetKalem(0);
        line.STra_GCMIK = quantity;
        line.STra_BF = line.Yed_Bf = price;
        CHECK(document.Save() || document.Tell());
    };
    const auto cancel = [](TAltFat kind, const char* number) {
        TSampleDocument document(kind);
        CHECK(Load(document, number)
            && (document.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || document.Tell()));
    };
    const char *const waybill = "0000000000000W1", *const invoice = "0000000000000I1";
    deliver("W1", {});
    CheckAccounts("delivered", "153-01-001 2000,159-01-001 -2000");
    // 12 x 110 = 1320 are billed, and 8 x 100 = 800 still wait. The goods cost 2000 and 12 x 10 of
    // difference, 2120.
    bill("I1", {waybill});
    CheckAccounts("12 of 20 are billed", "153-01-001 2120,159-01-001 -800,191-01-020 264,320-01-001 -1584");
    correct(afAFat, invoice, 20, 110);
    CheckAccounts("all are", "153-01-001 2200,191-01-020 440,320-01-001 -2640");
    // With five billed, the other 15 wait again at 100, and the goods fall to 2000 + 5 x 10 =
    // 2050.
    correct(afAFat, invoice, 5, 110);
    CheckAccounts("five are", "153-01-001 2050,159-01-001 -1500,191-01-020 110,320-01-001 -660");
    // The 15 are what is still open of the waybill. At 120 they make 1800, and the five on the
    // invoice keep their 550, together 2350.
    correct(afAIrs, waybill, 15, 120);
    CheckAccounts("the waybill had said 120", "153-01-001 2350,159-01-001 -1800,191-01-020 110,320-01-001 -660");
    cancel(afAIrs, waybill);
    CheckAccounts("no more has come", "153-01-001 550,191-01-020 110,320-01-001 -660");
    // The five pieces come back at the 120 of the waybill and not at the 110 they were billed at:
    // 600.
    cancel(afAFat, invoice);
    CheckAccounts("its five wait again", "153-01-001 600,159-01-001 -600");
    cancel(afAIrs, waybill);
    CheckAccounts("cancelled", "");
    // The other way round, the invoice is saved first and the waybill names it. The sums have to
    // be those of 12 out of 20 billed above.
    bill("I2", {});
    deliver("W2", {"0000000000000I2"});
    CheckAccounts("the waybill comes last", "153-01-001 2120,159-01-001 -800,191-01-020 264,320-01-001 -1584");
}

// One of two goods is billed before the waybill is posted: only the other one waits. 10 x 100 less 10% is billed, and
// 4 x 100 less 10% is open. Its goods come back to it when the invoice is deleted.
static void BilledBeforePosting()
{
    const ProgramScope purchases(1, 4);
    NeededSession().Connection().run("insert into tblmuplan (hesap_kodu, agm) values ('159-01-001', 'M')");
    TSampleDocument waybill(afAIrs), invoice(afAFat), rest(afAIrs), gone(afAFat), whole(afAIrs);
    waybill.Head("W1", "320001");
    waybill.Line("STK-001", 10, 100);
    waybill.Line("STK-002", 4, 100);
    waybill.fat.Ust.Gen_Isk[1].Oran = 10;
    // Saved without the flag for posting, so the journal is still empty when the invoice comes.
    CHECK(waybill.Save() || waybill.Tell());
    invoice.Head("I1", "320001");
    invoice.Line("STK-001", 10, 100, 10);
    invoice.fat.Waybills.AnsweredPapers = {"0000000000000W1"};
    CHECK(invoice.Save() || invoice.Tell());
    CheckAccounts("one is billed", "153-01-001 900,191-01-020 180,320-01-001 -1080");
    CHECK(Load(rest, "0000000000000W1"));
    // Only now is the waybill posted. STK-001 is billed, so just 4 x 100 less 10 % = 360 go to the
    // waiting account, and the goods have 900 + 360.
    rest.fat.Flagler += fgAlisIrsMuh;
    rest.fat.Ust.AlisIrsKarsiKod = "159-01-001";
    CHECK(rest.Save() || rest.Tell());
    CheckAccounts("the other one waits", "153-01-001 1260,159-01-001 -360,191-01-020 180,320-01-001 -1080");
    // The 900 of STK-001 wait as well when the invoice is gone: 1260, though this line was billed
    // before the waybill was ever posted.
    CHECK(Load(gone, "0000000000000I1") && (gone.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || gone.Tell()));
    CheckAccounts("both wait", "153-01-001 1260,159-01-001 -1260");
    CHECK(Load(whole, "0000000000000W1") && whole.fat.FGnlKalemler.KalemAdedi() == 2);
}

int main()
{
    const db::TestDatabase database;
    const auto demo = LogIn({"demo", "demo"}, database.login());
    for (const TCase& c : kCases) {
        const db::TestCase alone(database);
        // A copy, since demo goes on to serve the other cases and the purchases at the end.
        auto company = std::make_shared<TG_VClass>(demo->Company());
        if (c.company)
            c.company(*company);
        TBasisClass session(demo->State(), company, SpecialParams(), demo->Login());
        const SessionScope inForce(&session);
        const ProgramScope invoices(1, 1);
        NeededSession().Connection().run(
            "insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('600-01-002', 'x', 'M')");
        // The detail code 2 leads to 600-01-002. It has an effect only in the cases with ByStock;
        // the others post to one account.
        NeededSession().Connection().run(
            "insert into tblstmuhdetay (sube_kodu, muh_detaykod, satis_hesabi, satistan_iade, alis_hesabi, "
            "alistan_iade) values (0, 2, '600-01-002', '610-01-001', '153-02-001', '153-02-001')");
        NeededSession().Connection().run("update tblstsabit set muh_detaykodu=2 where stok_kodu='STK-002'");
        TSampleDocument d;
        d.Head("J00000000000001");
        d.Line("STK-001", 10, 100, 10);
        d.Line("STK-002", 4, 250);
        d.Line("STK-003", 5, 80);
        // The lines come to 900, 1000 and 400; less 5 % that is 855, 950 and 380, together 2185.
        // VAT is 20 % of 1805 = 361 and 10 % of 380 = 38, so the customer owes 2584.
        d.fat.Ust.Gen_Isk[1].Oran = 5;
        if (c.set)
            c.set(d);
        CHECK(d.Save() || d.Tell());
        const auto check = [&] {
            Expect(c.what,
                "select string_agg(heskod||' '||trim_scale(tutar),',' order by sira) from muhagec where kayittipi in "
                "(1,2)",
                c.journal);
        };
        check();
        TSampleDocument again;  // what is stored is posted as it was
        // Some cases change the settings only in d. Without them the second save would post by
        // other rules and the journals would differ.
        again.fat.Prm = d.fat.Prm;
        CHECK(again.Load("J00000000000001") && (again.Save() || again.Tell()));
        check();
    }
    const SessionScope inForce(demo.get());
    // The last case changed a setting, and its TestCase has taken that back in the table. The
    // remembered answer would still hold it for the purchases.
    ForgetParamQueries();  // of the last case
    for (const auto purchase : {Import, Waybill, BilledInParts, TypedInvoice, BilledBeforePosting}) {
        const db::TestCase alone(database);
        purchase();
    }
    return failures;
}
