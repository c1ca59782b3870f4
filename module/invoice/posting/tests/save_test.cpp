// A sales invoice without a form: saved, reopened, corrected and cancelled. After each step the books balance, and in
// the end nothing is left.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/mail/send.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include <QFile>
#include <QTemporaryDir>
#include "module/ui/notify/notification.h"

// Takes documents through saving, loading, correcting and cancelling on one test database, and
// compares what stands in the tables with expected text. Most functions take a snapshot with
// Tables first and compare it at the end, so a row left behind by a cancellation is found in
// whatever table it stands. All of them share the database and the session that main opens, so
// parameters and settings changed by one stay in force for the next unless it takes them back. The
// balance check here serves both finished invoices and those without postings.
static void CheckBalance(const char* step, const char* total)
{
    // The name of the step also chooses the number of journal rows: 0 for "cancelled", 4 for
    // "saved", 5 for any other. Rename a step and the expected number changes.
    const QString rows = QString(step) == "cancelled" ? "0" : QString(step) == "saved" ? "4" : "5";
    Expect(step, "select count(*)::text from muhagec where kayittipi in (1,2)", rows);
    // Live journal rows sum to zero, the customer owes the total, and the header says the same.
    Expect(step, "select trim_scale(coalesce(sum(tutar),0))::text from muhagec where kayittipi in (1,2)", "0");
    Expect(step, "select trim_scale(coalesce(sum(borc-alacak),0))::text from cahar", total);
    Expect(step, "select trim_scale(cm_borct-cm_alact)::text from tblcasabit where cari_kod='120001'", total);
}

static void Road()
{
    // Taken before the first document, so the comparison at the end covers every table in the
    // snapshot, not just those queried in between.
    const auto before = Tables();
    {
        TSampleDocument d;
        d.First();
        CHECK(d.Save() || d.Tell());
        CheckBalance("saved", "2584");
        // The net prices carry the discounts: 10 x 85.5 + 4 x 237.5 + 5 x 76 = 2185, which is the
        // amount on account 600 below.
        Expect("saved lines",
            "select string_agg(stok_kodu||' '||sthar_gcmik||' '||round(sthar_nf,4),',' order by sira) from sthar",
            "STK-001 10 85.5000,STK-002 4 237.5000,STK-003 5 76.0000");
        // Debits are negative in tutar, so the customer's -2584 is balanced by 38 + 361 + 2185.
        Expect("journal",
            "select string_agg(heskod||' '||trim_scale(tutar),',' order by heskod) from muhagec where kayittipi=1",
            "120-01-001 -2584,391-01-010 38,391-01-020 361,600-01-001 2185");
        // 2400 is the amount before discounts, 399 the VAT of 38 + 361. The dash stands for an
        // empty update_kodu, the sign of a finished document; an unfinished one has Y there.
        Expect("saved header", "select bruttutar||' '||kdv||' '||geneltoplam||coalesce(update_kodu,'-') from fatuirs",
            "2400 399 2584-");
    }
    {  // a line changed, one added, one deleted
        TSampleDocument d;
        CHECK(d.Load("A00000000000001") && d.fat.FGnlKalemler.KalemAdedi() == 3);
        d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 20;
        CHECK(d.fat.FGnlKalemler.KalemSil(1));
        d.Line("STK-005", 1, 10);
        CHECK(d.Save() || d.Tell());
        // The two old lines come to 1710 + 342 VAT and 380 + 38 VAT, together 2470; the new line
        // adds 9.6. It has a VAT rate of its own, which gives the journal its fifth row.
        CheckBalance("corrected", "2479.6");
        // Lines that stay keep their place and their key, 1 and 3, so they were updated and not
        // written anew. The deleted line's number 2 is not used again; the new line gets 4.
        Expect("corrected lines",
            "select string_agg(sira||' '||stok_kodu||' '||sthar_gcmik||' '||inckeyno,',' order by sira) from sthar",
            "1 STK-001 20 1,3 STK-003 5 3,4 STK-005 1 4");
        Expect("details", "select string_agg(refinckeyno::text,',' order by refinckeyno) from kalemdetay", "1,3,4");
        // STK-002 is missing because its issue went back to zero when the line was deleted.
        Expect("stock",
            "select string_agg(stok_kodu||' '||top_cikis_mik,',' order by stok_kodu) from stokph where depo_kodu=1 and "
            "top_cikis_mik<>0",
            "STK-001 20,STK-003 5,STK-005 1");
        // Without arguments the counter lets all calls pass and only keeps their texts.
        const db::ServerCalls calls;
        CHECK(d.Save() || d.Tell());  // again, without a change
        // No line or detail may be written when nothing has changed. The first letters are left
        // out so that small and capital spelling are both found.
        CHECK(std::ranges::none_of(calls.texts, [](const std::string& sql) {
            return sql.npos != sql.find("pdate tblsthar") || sql.npos != sql.find("nto tblsthar")
                || sql.npos != sql.find("kalemdetay S");
        }));
        CheckBalance("saved again", "2479.6");
    }
    {
        TSampleDocument d;
        CHECK((d.Load("A00000000000001") && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
        CheckBalance("cancelled", "0");
    }
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("%s is not as it was\n", table.c_str()), failures++;
}

// A discount by amount beside one on the whole, and prices that include VAT: every row to the last kurus.
static void Examples()
{
    // The header reads: gross, discounts of the lines, discount of the invoice, VAT, total. In the
    // first example 100.11 + 29.33 + 250 = 379.44; less 7.5 that is 371.94, of which 3.3% is
    // 12.27; the remaining 359.67 and 20.75 VAT make 380.42.
    const struct {
        const char *header, *account, *goods, *journal, *discounts;
    } expected[] = {
        {"379.44 7.5 12.27 20.75 380.42", "380.42", "STK-001 3 29.85162365,STK-003 7 4.05177529,STK-004 1 241.75270205",
            "120-01-001 -380.42,391-01-010 2.84,391-01-020 17.91,600-01-001 359.67", "7.5 3.05,0 0.97,0 8.25"},
        {"177.33 0 0 26.82 204.15", "204.15", "STK-001 2 49.91666667,STK-003 3 22.5,STK-005 1 10",
            "120-01-001 -204.15,391-01-001 0.1,391-01-010 6.75,391-01-020 19.97,600-01-001 177.33", "0 0,0 0,0 0"}};
    for (int i = 0; i < 2; i++) {
        TSampleDocument d;
        d.Head("E00000000000001");
        // With VAT inside, 2 x 59.9 + 3 x 24.75 + 10.1 = 204.15 is already the total. The net
        // price is worked back from it, as in 24.75 / 1.1 = 22.5.
        d.fat.Ust.KDV_Dahilmi = i == 1;
        if (i == 0) {
            d.Line("STK-001", 3, 33.37, 2.5);
            // Makes the 2.5 an amount for each piece and not a percentage: 3 x 2.5 = 7.5.
            d.fat.FGnlKalemler.GetKalem(0)->Isk_Flag = itTutar;
            d.Line("STK-003", 7, 4.19);
            d.Line("STK-004", 1, 250);
            d.fat.Ust.Gen_Isk[1].Oran = 3.3;
        } else {
            d.Line("STK-001", 2, 59.9);
            d.Line("STK-003", 3, 24.75);
            d.Line("STK-005", 1, 10.1);
        }
        CHECK(d.Save() || d.Tell());
        const auto check = [&](const char* step) {
            Expect(step,
                "select concat_ws(' "
                "',trim_scale(bruttutar),trim_scale(sat_iskt),trim_scale(gen_isk1t),trim_scale(kdv),trim_scale("
                "geneltoplam)) from fatuirs",
                expected[i].header);
            Expect(step, "select trim_scale(sum(borc-alacak))::text from cahar", expected[i].account);
            Expect(step,
                "select string_agg(stok_kodu||' '||trim_scale(sthar_gcmik)||' '||trim_scale(round(sthar_nf,8)),',' "
                "order by sira) from sthar",
                expected[i].goods);
            // The lines' shares of the invoice discount must add up to the header: 3.05 + 0.97 +
            // 8.25 = 12.27, although 3.3% of 92.61 alone would round to 3.06.
            Expect(step,
                "select string_agg(trim_scale(satisk1)||' '||trim_scale(genisk1),',' order by refinckeyno) from "
                "kalemdetay",
                expected[i].discounts);
            Expect(step,
                "select string_agg(heskod||' '||trim_scale(tutar),',' order by heskod) from muhagec where kayittipi in "
                "(1,2)",
                expected[i].journal);
        };
        check("example");
        TSampleDocument again;  // what is stored gives the same again
        CHECK(again.Load("E00000000000001") && (again.Save() || again.Tell()));
        check("example saved again");
        // The queries above read whole tables, so the first example must be gone before the second
        // is saved.
        CHECK(again.fat.Iptal(nullptr, true, false, true, fiDefault) || again.Tell());
    }
}

// While it is typed a document stands in the tables without postings. Whoever opens it again completes it, or throws it
// away.
static void Incomplete()
{
    const auto before = Tables();
    // The first round completes the document, the second throws it away unfinished; both must
    // leave the tables as they were.
    for (const bool completed : {true, false}) {
        {
            TSampleDocument typed;
            typed.Head("I7");
            TFaturaDocNumber number(&typed.errors);
            // Stores the header alone, as a first step of typing. The comma lets the commit stand
            // in the condition, where it runs only if the header was stored.
            CHECK(typed.fat.HeaderRows.UstBilgileriKaydet(true, nullptr, &number) && (CommitTransaction(), true));
            typed.First("I7");
            // With this flag the save writes header and lines but no postings, so the balance
            // check is asked for the empty books of "cancelled".
            typed.fat.Save.StaysUnfinished = true;
            CHECK(typed.Save() || typed.Tell());
            CheckBalance("cancelled", "0");
            Expect("incomplete",
                "select update_kodu||' '||(select count(*) from sthar) from fatuirs where fatirs_no='I7'", "Y 3");
        }
        TSampleDocument d;
        CHECK(d.Load("I7") && !d.fat.Onaylandimi());
        if (completed) {
            // A plain save of the loaded document is enough to complete it: the postings appear
            // and the mark Y goes.
            CHECK(d.Save() || d.Tell());
            CheckBalance("saved", "2584");
            Expect("complete", "select coalesce(update_kodu,'-') from fatuirs where fatirs_no='I7'", "-");
        }
        CHECK(d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell());
        CheckBalance("cancelled", "0");
    }

    // Of a transfer only the issuing side stands there.
    TSampleDocument transfer(afLokalDepo);
    transfer.Head("I8");
    // The sample header names a customer, and a transfer between depots has none.
    transfer.fat.Ust.Cari = {};
    transfer.Line("STK-001", 3, 10);
    transfer.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 2;
    transfer.fat.Save.StaysUnfinished = true;
    CHECK(transfer.Save() || transfer.Tell());
    // Takes away the receiving side, type 9, to imitate the unfinished state. The details go
    // first, since they are found through the lines that the second statement deletes.
    for (const char* sql :
        {"delete from tblkalemdetay where refinckeyno in (select inckeyno from tblsthar where sthar_ftirsip='9')",
            "delete from tblsthar where sthar_ftirsip='9'", "delete from tblfatuirsdovinfo where ftirsip='9'",
            "delete from tblfatuirs where ftirsip='9'"})
        NeededSession().Connection().run(sql);
    TSampleDocument completed(afLokalDepo);
    // Loads by the number that the document holds after saving, not by the I8 given to it.
    CHECK((completed.Load(qPrintable(transfer.fat.Ust.FatIrs_No)) && completed.Save()) || completed.Tell());
    // The missing side is back: issued from depot 1, received in depot 2.
    Expect("transfer", "select string_agg(sthar_gckod||depo_kodu,' ' order by sthar_gckod) from sthar", "C1 G2");
    CHECK(completed.fat.Iptal(nullptr, false, false, true, fiDefault) || completed.Tell());
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("incomplete: %s is not as it was\n", table.c_str()), failures++;
}

// Every kind is saved, corrected and taken back in its own tables.
static void OtherKinds()
{
    for (const TAltFat kind : {afAFat, afSIrs, afAIrs, afDepo, afLokalDepo, afASip, afSSip, afAmbarG, afAmbarC,
             afAlTalep, afAlTeklif, afSatTalep, afSatTeklif, afSProforma, afAProforma}) {
        // Each kind is handled under its own module and program; the scope ends with the round, so
        // the next kind does not inherit it.
        const ProgramScope program(KindProgram(kind).module, KindProgram(kind).program);
        // Taken for each kind anew, so what one kind leaves behind is not reported again for the
        // next.
        const auto before = Tables();
        const QString rows =
            QString("select count(*)||' '||sum(sthar_gcmik)::int from %1 where fisno='K00000000000001'")
                .arg(KalemTablosu(kind));
        const bool transfer = kind == afDepo || kind == afLokalDepo;
        // A transfer needs a receiving depot on every line and no customer. It is called again
        // after the correction, because the added line has no depot yet.
        const auto prepare = [&](TSampleDocument& d) {
            if (transfer) {
                d.fat.Ust.Cari = {};
                d.fat.Ust.GirisCikisKod = {0, 0};
                for (const auto& line : d.fat.FGnlKalemler.KlmList())
                    line->Gir_Depo_Kodu = 2;
            }
        };
        // Prints the kind and the step first, so that the messages from Tell can be told apart.
        const auto step = [&](const char* name, bool done, TSampleDocument& d) {
            if (!done)
                std::printf("kind %d, %s: ", kind, name), failures += !d.Tell();
        };
        TSampleDocument typed(kind);
        typed.Head("K00000000000001");
        typed.Line("STK-001", 3, 10);
        typed.Line("STK-002", 4, 10);
        prepare(typed);
        step("saved", typed.Save(), typed);
        // A transfer writes each line twice, once for issue and once for receipt: 3 + 4 = 7 in 2
        // rows becomes 14 in 4 rows. After the correction 5 + 1 = 6 becomes 12.
        Expect("rows", rows, transfer ? "4 14" : "2 7");
        TSampleDocument corrected(kind);
        step("loaded", corrected.Load("K00000000000001"), corrected);
        // The steps below reach for lines by position, so a document that was not loaded whole is
        // left out.
        if (corrected.fat.FGnlKalemler.KalemAdedi() != 2)
            continue;
        corrected.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
        corrected.fat.FGnlKalemler.KalemSil(1);
        corrected.Line("STK-003", 1, 10);
        prepare(corrected);
        step("corrected", corrected.Save(), corrected);
        Expect("corrected rows", rows, transfer ? "4 12" : "2 6");
        TSampleDocument last(kind);
        step("cancelled", last.Load("K00000000000001") && last.fat.Iptal(nullptr, true, false, true, fiDefault), last);
        for (const auto& [table, contents] : Tables())
            if (before.at(table) != contents)
                std::printf("kind %d: %s is not as it was\n", kind, table.c_str()), failures++;
    }
}

// Documents of another branch: made there from here, and a transfer to it.
static void Branches()
{
    // Comes before the snapshot, otherwise the new branch itself would count as a difference.
    AddBranch();
    const auto before = Tables();
    const QString rows = "select (select count(*) from tblfatuirs where sube_kodu=1)||' '||(select count(*) from "
                         "tblsthar where sube_kodu=1)||' '||(select count(*) from tblcahar where sube_kodu=1)"
                         "||' '||(select count(*) from tblmuhagec where sube_kodu=1 and kayittipi in (1,2))";
    // The second argument is the branch. The session stays in its own, so a posting that took the
    // branch from the session would be missing from these counts.
    TSampleDocument there(afSFat, 1);
    there.First("B00000000000001");
    CHECK(there.Save() || there.Tell());
    Expect("other branch", rows, "1 3 1 4");
    there.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 11;
    CHECK(there.Save() || there.Tell());
    Expect("corrected there", rows, "1 3 1 4");
    CHECK(there.fat.Iptal(nullptr, false, false, true, fiDefault) || there.Tell());
    Expect("cancelled there", rows, "0 0 0 0");

    TSampleDocument transfer(afDepo);
    transfer.Head("D00000000000001");
    transfer.fat.Ust.Cari = {};
    transfer.fat.Ust.GirisCikisKod = {0, 1};
    transfer.Line("STK-001", 3, 10);
    transfer.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 1;
    CHECK(transfer.Save() || transfer.Tell());
    // Reads as branch, direction, type, quantity: branch 0 issues 3 as type 8, branch 1 receives 3
    // as type 9.
    Expect("transfer",
        "select string_agg(sube_kodu||sthar_gckod||sthar_ftirsip||trim_scale(sthar_gcmik),' ' order by sube_kodu) from "
        "tblsthar where fisno='D00000000000001'",
        "0C83 1G93");
    TSampleDocument again(afDepo);
    CHECK(again.Load("D00000000000001"));
    // Only the issuing document is loaded and changed; the row in the other branch has to follow.
    again.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 4;
    CHECK(again.Save() || again.Tell());
    Expect("corrected transfer",
        "select string_agg(sube_kodu||sthar_gckod||sthar_ftirsip||trim_scale(sthar_gcmik),' ' order by sube_kodu) from "
        "tblsthar where fisno='D00000000000001'",
        "0C84 1G94");
    CHECK(again.fat.Iptal(nullptr, true, false, true, fiDefault) || again.Tell());
    for (const auto& [table, contents] : Tables())
        if (before.at(table) != contents)
            std::printf("branches: %s is not as it was\n", table.c_str()), failures++;
}

// Where the company wants it, a new document is open to its writer only.
static void LockedByDefault()
{
    WriteSetting("GENEL", "BELGE_KILIT_VARSAYILAN_KILITKOY", "1_1,1_3");
    // The key joins the number and the customer. The inner join counts a lock only if a user is
    // entered for it.
    const char* locks = "select count(*)::text from lockeddatamas m join lockeddatayetkililer y on "
                        "y.lockeddatamas_id=m.inckeyno where keydata='A00000000000077#$$#120001'";
    TSampleDocument d;
    d.First("A00000000000077");
    CHECK(d.Save() || d.Tell());
    Expect("locked", locks, "1");
    // Saving again must find the existing lock and not add a second one.
    CHECK(d.Save() || d.Tell());
    Expect("locked once", locks, "1");
    TSampleDocument gone;
    CHECK(gone.Load("A00000000000077") && (gone.fat.Iptal(nullptr, true, false, true, fiDefault) || gone.Tell()));
    Expect("cancelled", locks, "0");
    // Later functions save invoices on the same database and should find it without this setting.
    RemoveSetting("GENEL", "BELGE_KILIT_VARSAYILAN_KILITKOY");
}

// Whatever makes the vouchers: a document is posted, corrected and cancelled, every voucher balances in both
// currencies, and its number is the document's.
static void Ledgers()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("update tblparam set depo_trans_ent='E', sat_hes_kod3='153-01-001'");
    // The depot slips below post to this account, so the plan must have it before they are saved.
    database.run(
        "insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('770-01-001', 'Genel yönetim giderleri', 'M')");
    const struct {
        const char* name;
        int integration, atOnce, reversed;
        char days;
    } ledgers[] = {{"rows", 0, 0, 0, 'H'}, {"rows for a ledger", 1, 0, 0, 'H'}, {"rows, reversed", 1, 0, 1, 'H'},
        {"at once", 1, 1, 0, 'H'}, {"vouchers of a day", 1, 1, 0, 'E'}, {"at once, reversed", 1, 1, 1, 'H'}};
    // Both ledgers as one: voucher, account, debit less credit in both currencies.
    const QString live =
        "(select fisno voucher, hes_kod account, case ba when '1' then tutar else -tutar end amount, case ba when '1' "
        "then doviztut else -doviztut end foreign_amount from tblmuhfis union all"
        " select entegrefkey, heskod, case when mgecdk like '%B' then -tutar else tutar end, case when "
        "(tutar>0)=(mgecdk like '%B') then -dovtut else dovtut end from tblmuhagec where kayittipi in (1,2,4)) l";
    // The lines come to 30 + 40 = 70, with 20% VAT 84; after the correction 90 and 108. A purchase
    // stands on the credit side, hence the minus. A transfer debits and credits 153 alike, which
    // gives 0, and the slips carry no VAT.
    const struct {
        TAltFat kind;
        const char *account, *saved, *corrected;
    } documents[] = {{afSFat, "120", "84", "108"}, {afAFat, "320", "-84", "-108"}, {afDepo, "153", "0", "0"},
        {afAmbarC, "770", "70", "90"}, {afAmbarG, "770", "-70", "-90"}};
    for (const auto& ledger : ledgers) {
        database.run("update tblparam set muhenteg=$1, muhcevrimici=$2, muhterskayit=$3",
            {std::to_string(ledger.integration), std::to_string(ledger.atOnce), std::to_string(ledger.reversed)});
        database.run("update tblmuhaprm set gunbazaktarim=$1", {std::string(1, ledger.days)});
        // The session holds parameters read earlier, so the rows just changed count only once they
        // are read again.
        CurrentSession()->ParamDoldur();
        ForgetParamQueries();
        // Rows of the ledger tried before would otherwise be added into the sums of this one.
        database.run("delete from tblmuhagec");
        for (const auto& [kind, account, saved, corrected] : documents) {
            const ProgramScope program(KindProgram(kind).module, KindProgram(kind).program);
            const auto before = Tables();
            const auto check = [&](const char* step, const TGnlFat& document, const char* amount) {
                const std::string where = std::string(ledger.name) + ", kind " + std::to_string(kind) + ", " + step;
                // Looks at each voucher for itself, since two wrong vouchers could cancel each
                // other out in a common sum.
                Expect(where.c_str(),
                    "select count(*) from (select 1 from " + live
                        + " group by voucher having sum(amount)<>0 or sum(foreign_amount)<>0) v",
                    "0");
                Expect(where.c_str(),
                    "select trim_scale(coalesce(sum(amount),0)) from " + live + " where account like '" + account
                        + "%'",
                    amount);
                // A voucher header exists only where posting is done at once. Cancelling removes
                // it, except where vouchers are reversed: there it stays.
                Expect(where.c_str(),
                    QString("select count(*) from tblmuhmas where mas_fisno='%1' and ay_kodu=%2 and yil_kodu=%3")
                        .arg(document.Ledger.FMuhFisNo)
                        .arg(document.Ledger.FMuhFisAyKod)
                        .arg(document.Ledger.FMuhFisYilKod),
                    ledger.atOnce && (ledger.reversed || QString(step) != "cancelled") ? "1" : "0");
            };
            // These two kinds name the other account on each line instead of taking it from a
            // customer.
            const bool slip = kind == afAmbarC || kind == afAmbarG;
            TSampleDocument d(kind);
            d.Head("L00000000000001", kind == afAFat ? "320001" : "120001");
            d.Line("STK-001", 3, 10);
            d.Line("STK-002", 4, 10);
            if (slip) {
                d.fat.Ust.CikisYeri = 'M';
                for (const auto& line : d.fat.FGnlKalemler.KlmList())
                    line->MuhasebeKodu = "770-01-001";
            } else if (kind == afDepo) {
                d.fat.Ust.Cari = {};
                d.fat.Ust.GirisCikisKod = {0, 1};  // to another branch
                for (const auto& line : d.fat.FGnlKalemler.KlmList())
                    line->Gir_Depo_Kodu = 1;
            }
            CHECK(d.Save() || d.Tell());
            check("saved", d.fat, saved);
            d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 5;
            CHECK(d.Save() || d.Tell());
            check("corrected", d.fat, corrected);
            CHECK(d.fat.Iptal(nullptr, true, false, true, fiDefault) || d.Tell());
            check("cancelled", d.fat, "0");
            // Reversal leaves the old voucher and its counterpart standing, so the tblmuh tables
            // may differ then. All other tables must still be as they were.
            for (const auto& [table, contents] : Tables())
                if (before.at(table) != contents && !(ledger.reversed && table.starts_with("tblmuh")))
                    std::printf("%s, kind %d: %s is not as it was\n", ledger.name, kind, table.c_str()), failures++;
        }
    }
}

// Where transfers do not stand on the account, a setting puts those with special code K there, as long as they have it.
static void TransferByCode()
{
    const ProgramScope program(KindProgram(afDepo));
    WriteSetting("FATURA", "OZELKOD2DEPOCARI", "");
    TKorvanBaseDbConnection& database = NeededSession().Connection();  // the branch's account is kept in dollars
    // The customer's account gets currency 1, and both rates become 10, so the result does not
    // depend on which of them is used.
    database.run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120001'");
    database.run("update doviz set dov_alis=10, dov_satis=10");
    database.run("update tblsfatuprm set doviz_takip='E'");
    RefreshFatParams();
    TSampleDocument d(afDepo);
    d.Head("N00000000000003");
    d.Line("STK-001", 3, 10);
    d.fat.Ust.GirisCikisKod = {0, 1};
    d.fat.FGnlKalemler.GetKalem(0)->Gir_Depo_Kodu = 1;
    // Without VAT the movement is exactly 3 x 10 = 30, and at a rate of 10 that is 3 in the
    // foreign currency: "30 1 3".
    d.fat.FGnlKalemler.GetKalem(0)->STra_KDV = 0;
    // The second K shows that saving again does not double the movement, the A that changing the
    // code removes it. string_agg over no rows gives null, hence the nullptr.
    for (const auto& [code, movements] : {std::pair('K', "30 1 3"), {'K', "30 1 3"}, {'A', nullptr}}) {
        d.fat.Ust.Kod2 = code;
        CHECK(d.Save() || d.Tell());
        Expect("transfer on the account",
            "select string_agg(concat_ws(' ', trim_scale(borc), doviz_turu, trim_scale(doviz_tutar)), ',') from cahar "
            "where belge_no='N00000000000003'",
            movements);
    }
    // The functions after this one save for the same customer and expect his account in local
    // currency.
    database.run("update tblcasabit set dovizlimi='H', doviz_tipi=0 where cari_kod='120001'");
}

// The customer hears of his document; the users of what was done with it. A cancellation is no news to send to him.
static QStringList heard;
// The functions registered here take the place of the message libraries. They capture nothing, so
// what they are told goes into a list outside the function.
static void Notices()
{
    NeededSession().Connection().run(
        "update tblparam set smsacik='E'; update tblcariemail set ceptel='05320000000', smsislemtipi='T'");
    NeededSession().ParamDoldur();
    // The comma first notes the customer and then reports the message as sent.
    RegisterExport<bool(TBasisClass&, bool, const QString&, const QString&, const QString&, const QString&,
        const QString&)>("Sms", "SendSMS",
        [](TBasisClass&, bool, const QString&, const QString&, const QString&, const QString& customer,
            const QString&) { return heard += customer, true; });
    Database().run(
        "insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid) values (0, '43', '2'), (0, '45', '2')");
    ForgetParamQueries();
    RegisterExport<TBildirimAl>("Bildirim", "BildirimAl", [](TBasisClass&, const TNotificationMessage& message) {
        heard += message.Msg.contains("[İptal]") ? "users: cancelled" : "users";
    });
    TSampleDocument d;
    d.First("N00000000000001");
    // Taking the list out empties it, so the comparison after the cancellation sees only what came
    // since.
    CHECK((d.Save() || d.Tell()) && std::exchange(heard, {}) == QStringList({"120001", "users"}));
    CHECK(d.fat.Iptal(nullptr, true, false, true, fiDefault) && heard == QStringList("users: cancelled"));
}

// Goods for the depots of two customers: each owner gets a message, and a mail for each of his stocks.
static void NoticesOfTransfer()
{
    // Address and phone number are built from the customer's code, so each entry heard shows whom
    // it was meant for. Depot 71 belongs to the first customer, 72 to the second.
    for (const char* sql :
        {"delete from tblcariemail",
            "insert into tblcariemail (cari_kod, aktif, yetkilikisi, email, ceptel, islemtipi, smsislemtipi) select "
            "code, 1, 'Depo', code||'@example.com', '05320'||code, 'Z', 'Z' from unnest(array['120001','120002']) code",
            "insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye, cari_kodu) values "
            "(0, 71, 'Birinci', 'H', 'E', '120001'), (0, 72, 'İkinci', 'H', 'E', '120002')"})
        Database().run(sql);
    const MailScope mailOn(true);
    // The plus turns the lambda into a plain function pointer, from which the template can deduce
    // the signature.
    RegisterExport(
        "EPosta", "EPostaGonder", +[](TBasisClass&, const TEPosta& mail) {
            // Marks which stocks the text names. A mail that dealt with both would end in " 1 3"
            // and match none of the expected ones.
            return heard += mail.To + (mail.Body.contains("STK-001") ? " 1" : "")
                       + (mail.Body.contains("STK-003") ? " 3" : ""),
                   true;
        });
    RegisterExport<bool(TBasisClass&, bool, const QString&, const QString&, const QString&, const QString&,
        const QString&)>("Sms", "SendSMS",
        [](TBasisClass&, bool, const QString& numbers, const QString&, const QString&, const QString&, const QString&) {
            return heard += numbers, true;
        });
    // The cancellation heard in Notices is still in the list.
    heard.clear();
    TSampleDocument d(afLokalDepo);
    d.Head("N00000000000004");
    d.fat.Ust.Cari = {};
    for (const char* stock : {"STK-001", "STK-003", "STK-001", "STK-001"})
        d.Line(stock, 1, 10);
    // The third line goes to the second customer, the others to the first. STK-001 therefore
    // reaches depot 71 on two lines, but only one mail is expected for it.
    for (int i = 0; i < 4; i++)
        d.fat.FGnlKalemler.GetKalem(i)->Gir_Depo_Kodu = i == 2 ? 72 : 71;
    CHECK(d.Save() || d.Tell());
    // The users' notices registered in Notices are still active and are not the subject here.
    heard.removeAll("users");
    const QStringList expected{
        "120001@example.com 1", "120001@example.com 3", "120002@example.com 1", "05320120001", "05320120002"};
    if (heard != expected)
        std::printf("notices of a transfer: %s\n", qPrintable(heard.join("; "))), failures++;
}

// The file names the account that the ledger lacks.
static void FailureFile()
{
    const QTemporaryDir folder;
    qputenv("KORVAN_DATA", folder.path().toUtf8());
    // 391-01-010 takes the 38 of VAT in the first invoice, so its posting has to fail on exactly
    // this account.
    NeededSession().Connection().run("update tblmuplan set agm='G' where hesap_kodu='391-01-010'");
    WriteSetting("FATURA", "HESAPTEST", "");
    TSampleDocument d;
    d.First("N00000000000002");
    CHECK(!d.Save());
    QFile file(folder.filePath("FatError.txt"));
    CHECK(file.open(QIODevice::ReadOnly) && file.readAll().contains("391-01-010"));
}

// Codes that look like places in a statement lock their own rows.
static void PercentInCodes()
{
    // %1 and %3 are also the places that QString::arg fills. A code put in too early would be
    // replaced in part, and the row would stand under another code.
    for (const char* stock : {"SUT%1", "SUT%3"}) {
        StockLocks locks;
        locks.Add({.stock = stock, .warehouse = 1});
        Database().run(locks.Statements().last().toStdString());
        CHECK(Database().run("select 1 from tblstokph where stok_kodu=$1 and depo_kodu=1", {stock})->rows() == 1);
    }
}

// His window is still open, and he an administrator in it.
static void SwitchedOffMeanwhile()
{
    TSampleDocument d;
    d.First("S00000000000001");
    // The session was opened before this, so only a look into the database during the save can
    // notice it.
    Database().run("update tblkullanp set aktif = 'H' where kullanici_no = 1");
    CHECK(!d.Save());
    Database().run("update tblkullanp set aktif = 'E' where kullanici_no = 1");
    // The refused save must leave the document usable: the same object is saved once the user is
    // active again.
    CHECK(d.Save() || d.Tell());
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    // Must run first, since it expects the row keys 1, 3 and 4 of a fresh database and reads whole
    // tables.
    Road();
    Examples();
    Incomplete();
    OtherKinds();
    Branches();
    LockedByDefault();
    Ledgers();
    // The transfer saved here is not cancelled, so the functions that read or compare whole tables
    // come before it.
    TransferByCode();
    Notices();
    // Follows Notices, which has set smsacik to E.
    NoticesOfTransfer();
    SwitchedOffMeanwhile();
    // Leaves account 391-01-010 closed to postings, so functions that save the first invoice have
    // to come before it.
    FailureFile();
    PercentInCodes();
    return failures;
}
