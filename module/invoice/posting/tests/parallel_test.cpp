// Eight users at the same stocks, customers and vouchers: invoices and transfers are made, corrected and cancelled.
// Nobody is refused, nothing is lost.
#include "module/core/messages/catalogue.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/at_once.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/posting/tests/line_editor.h"
#include "module/invoice/posting/tests/waits_for.h"
#include "module/stock/serials/serial_records.h"
#include "platform/database/test_database.h"
#include <atomic>
#include <barrier>
#include <random>

// Lets eight users post sales invoices, purchase invoices and transfers at once, then compares the
// totals kept in the database with the movements they come from. main prepares the data, runs
// User::Work for each user under three ledger settings, and asks its balancing queries after each
// round. The scenarios that follow each set up one point of contention in the same database, so
// their order matters: VatStandsApart sells the stocks D0 to D7 that LastOnesLeave makes.
// Mismatches add to failures, which becomes the exit status.
static constexpr int Users = 8, Steps = 25;
static const char* const kCustomers[] = {"120001", "C1", "C2"};
// The position counts: Prepare writes one order line per stock in this sequence, and AddLines
// finds that line again as index plus one.
static const char* const kStocks[] = {"STK-001", "STK-002", "STK-003", "STK-004", "STK-005"};
static const char* const kOrders[] = {"S00000000000001", "S00000000000002"};

// A second branch with the settings of the first, and more customers.
static void Prepare()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    AddBranch();
    // jsonb_populate_record lays the one key over a copy of the row, so the other columns keep the
    // values of 120001 and the new customers have the same terms.
    for (const std::string customer : {"C1", "C2"})
        for (const std::string table : {"tblcasabit", "tblcasabitek"})
            database.run("insert into " + table + " select (jsonb_populate_record(c, '{\"cari_kod\":\"" + customer
                + "\"}')).* from " + table + " c where cari_kod='120001'");
    const ProgramScope program(KindProgram(afSSip));
    for (const char* number : kOrders) {
        TSampleDocument order(afSSip);
        order.Head(number);
        // A million of each is far more than the users can deliver in three rounds, so an order
        // line does not run out.
        for (const char* stock : kStocks)
            order.Line(stock, 1000000, 10);
        CHECK(order.Save() || order.Tell());
    }
}

// One user's work. His documents are his own; everything they move is everybody's.
class User {
public:
    // The seed is the user's number, so a user draws the same random numbers in each of the three
    // rounds; what differs is how the users' statements interleave.
    explicit User(int number) : me(number), random(unsigned(number)) {}
    void Work()
    {
        // Kind and number are enough to open a document again; nothing else is kept between steps,
        // so each correction starts from what the database holds.
        std::vector<std::pair<TAltFat, QString>> mine;
        for (int step = 0; step < Steps; step++) {
            // A user with fewer than three documents makes a new one. After that 0 makes, 1
            // corrects, 2 cancels and 3 moves a sale to another customer.
            const int what = mine.size() < 3 ? 0 : int(random() % 4);
            if (!what) {
                // afSFat stands twice, so about half of the documents are sales.
                const TAltFat kind = std::array{afSFat, afSFat, afAFat, afDepo}[random() % 4];
                // The letter keeps the users' numbers apart: user 0 at step 0 gets
                // M00000000000001, user 7 gets T00000000000001.
                const QString number = QString("%1%2").arg(QChar('M' + me)).arg(step + 1, 14, 10, QChar('0'));
                TSampleDocument made(kind, kind == afDepo ? me % 2 : 0);
                made.Head(qPrintable(number), kind == afAFat ? "320001" : Any(kCustomers));
                if (kind == afDepo) {
                    // Head was given a customer for a transfer too, so it is emptied here, after
                    // that call.
                    made.fat.Ust.Cari = {};
                    // Even users get the pair 0, 1 and odd users 1, 0, so both orders occur at the
                    // same time.
                    made.fat.Ust.GirisCikisKod = {int16_t(me % 2), int16_t(1 - me % 2)};
                }
                AddLines(made);
                Check("new", made.Save(), made);
                // The number is taken from the document after Save, not from the variable, so a
                // later Load asks for the one the document really carries.
                mine.push_back({kind, made.fat.Ust.FatIrs_No});
                continue;
            }
            // At least three documents are there at this point, so the modulus is not zero.
            const auto chosen = mine.begin() + long(random() % mine.size());
            TSampleDocument known(chosen->first, chosen->first == afDepo ? me % 2 : 0);
            Check("reopened", known.Load(qPrintable(chosen->second)), known);
            if (what == 2) {
                Check("cancelled", known.fat.Iptal(nullptr, false, false, true, fiDefault), known);
                // The entry goes even if the cancellation failed, so one failure is not reported
                // again at later steps. The iterator is invalid from here on.
                mine.erase(chosen);
                continue;
            }
            // The customer is drawn before the test of what, so a correction uses up a random
            // number here as well.
            if (TKeyChange change{.customer = Any(kCustomers)}; what == 3) {
                // Odd users are left out because their sales can hold lines of an order. A draw of
                // the present customer is skipped too, and the step then does nothing.
                if (me % 2 == 0 && chosen->first == afSFat && change.customer != known.fat.Ust.Cari.Kod)
                    Check("given to another customer", ChangeDocumentKey(known.fat, change), known);
                continue;
            }
            // New quantities from 1 to 9 can be above or below the old ones, so a correction moves
            // the totals either way.
            for (const auto& line : known.fat.FGnlKalemler.KlmList())
                line->STra_GCMIK = 1 + int(random() % 9);
            if (random() % 2) {  // else one statement moves all stocks
                // One line goes and four come, so a document grows from four lines to seven, then
                // to ten.
                known.fat.FGnlKalemler.KalemSil(0);
                AddLines(known);
            }
            Check("corrected", known.Save(), known);
        }
    }
private:
    // N is deduced from the array itself, so the index stays inside whatever list is passed; a
    // plain pointer would not compile.
    template <size_t N> const char* Any(const char* const (&of)[N]) { return of[random() % N]; }
    void AddLines(TSampleDocument& d)
    {
        for (int i = 0; i < 4; i++) {
            // Each line draws its stock independently, so one document can hold the same stock
            // twice, and two users can name the same stocks in opposite order.
            const int stock = int(random() % std::size(kStocks));
            d.Line(kStocks[stock], 1 + int(random() % 9), 10);
            // documents of orders keep their customer
            if (TGnlKalem& line = *d.fat.FGnlKalemler.KlmList().back(); me % 2 && d.fat.FAltFat == afSFat && i < 2) {
                line.STra_SIPNUM = Any(kOrders);
                line.STra_SIPKONT = stock + 1;
            }
        }
        // This goes over all lines, not just the four new ones, so lines that were loaded get the
        // same value.
        for (const auto& line : d.fat.FGnlKalemler.KlmList())
            line->Gir_Depo_Kodu = d.fat.FAltFat == afDepo ? 1 : 0;
    }
    // A failure is printed with user, action and document number and then counted; the user goes
    // on with the next step, so one run can show several.
    void Check(const char* what, bool done, TSampleDocument& d) const
    {
        if (!done)
            std::printf("user %d, %s %s: ", me, what, qPrintable(d.fat.Ust.FatIrs_No)), failures += !d.Tell();
    }
    // Parity splits the work: even users change customers, odd users take from orders, and the two
    // halves transfer with opposite codes.
    const int me;
    std::mt19937 random;
};

// All lines of a shared voucher go at the same moment: one of the users takes its header along.
static void LastOnesLeave()
{
    // nothing else makes them wait for each other
    const std::string each = " t, generate_series(0," + std::to_string(Users - 1) + ") n where ";
    // Each user gets a stock of his own, D0 to D7, copied from STK-001; the series runs from 0 to
    // Users - 1 to match the index AtOnce passes.
    for (const std::string table : {"tblstsabit", "tblstsabitek"})
        NeededSession().Connection().run("insert into " + table
            + " select (jsonb_populate_record(t, jsonb_build_object('stok_kodu', 'D'||n))).* from " + table + each
            + "stok_kodu='STK-001'");
    for (const std::string table : {"tblcasabit", "tblcasabitek"})
        NeededSession().Connection().run("insert into " + table
            + " select (jsonb_populate_record(t, jsonb_build_object('cari_kod', 'D'||n))).* from " + table + each
            + "cari_kod='120001'");
    // Emptied beforehand, since the final count takes in the whole tables. The settings of the
    // last round in main still apply, under which the day's postings share a voucher.
    for (const char* table : {"tblmuhfisek", "tblmuhfis", "tblmuhmas"})
        NeededSession().Connection().run(std::string("delete from ") + table);
    // Nobody may cancel until all eight have saved; otherwise an early user could remove the
    // voucher while it is his alone, and the removals would not meet.
    std::barrier saved(Users);
    AtOnce(Users, [&](int i) {
        TSampleDocument d;
        d.Head(qPrintable(QString("Z%1").arg(i + 1, 14, 10, QChar('0'))), qPrintable(QString("D%1").arg(i)));
        d.Line(qPrintable(QString("D%1").arg(i)), 1, 10);
        CHECK(d.Save() || d.Tell());
        // A user whose Save failed still has to arrive here, or the others would wait for ever.
        saved.arrive_and_wait();
        CHECK(d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell());
    });
    // Headers are counted first, lines second. A header that everyone left to somebody else would
    // show as "1 0".
    Expect("voucher of the day", "select count(*)||' '||(select count(*) from tblmuhfis) from tblmuhmas", "0 0");
}

// A customer bought ten lamps. Eight users take three of them back each, and three can.
static void AllGiveBack()
{
    TSampleDocument sale;
    sale.Head("R00000000000000", "C1");
    sale.Line("STK-001", 10, 100);
    CHECK(sale.Save() || sale.Tell());
    // Atomic because all users add to it at the same time.
    std::atomic<int> returned = 0;
    AtOnce(Users, [&](int i) {
        TSampleDocument back(afAFat);
        back.Head(qPrintable(QString("R%1").arg(i + 1, 14, 10, QChar('0'))), "C1");
        back.fat.Ust.Tipi = ftIade;
        back.Line("STK-001", 3, 100);
        TGnlKalem& line = *back.fat.FGnlKalemler.KlmList().back();
        line.STra_IAF = 40;
        // Ties the return to the sale above, so all eight draw on the same ten pieces.
        line.KalemDetay.IadeFaturaNo = "R00000000000000";
        // A refusal is an expected result here, so it is counted instead of checked.
        returned += back.Save();
    });
    // Three returns take 9 of the 10, and the one left does not cover a fourth. More than three
    // would mean that two users counted the same pieces as free.
    CHECK(returned == 3);
}

// All sell to one customer, and another account, whose code comes before his, takes the VAT.
static void VatStandsApart()
{
    NeededSession().Connection().run("update tblsfatuprm set kdv_ayrilsin='E', kdv_ozel_kodu='K', kdvckodmaske='C1'");
    // Must follow the update, so that the new settings are asked for again.
    ForgetParamQueries();
    AtOnce(Users, [](int i) {
        for (int step = 0; step < Steps; step++) {
            TSampleDocument d;
            // i * Steps + step gives every invoice its own number: user 2 at step 3 writes 53.
            d.Head(qPrintable(QString("V%1").arg(i * Steps + step, 14, 10, QChar('0'))), "C2");
            // Matches the kdv_ozel_kodu set above; this is what marks the invoice for separate
            // VAT.
            d.fat.Ust.Kod1 = 'K';
            // Each user sells his own stock, so the users meet at the two accounts and not at a
            // stock.
            d.Line(qPrintable(QString("D%1").arg(i)), 1, 10);
            CHECK(d.Save() || d.Tell());
            // The second Save corrects the first, so the VAT row has to be replaced and not added
            // to.
            d.fat.FGnlKalemler.KlmList()[0]->STra_GCMIK = 2;
            CHECK(d.Save() || d.Tell());
        }
    });
    // Two pieces at 10 make 20, with 4 of VAT; 200 invoices give 800. If the 2 from the first Save
    // stayed behind, the sum would be higher.
    Expect("VAT apart", "select sum(borc)::float::text from tblcahar where cari_kod='C1' and ent_ref_key like '011V%'",
        QString::number(Users * Steps * 4));
}

// All take pieces of the same waybill and give them back, while others invoice what is left of it.
static void PiecesOfOneWaybill()
{
    TSampleDocument waybill(afSIrs);
    waybill.Head("PIECES");
    for (const char* stock : kStocks)
        waybill.Line(stock, 1000, 10);
    CHECK(waybill.Save() || waybill.Tell());
    const QString open = "select string_agg(trim_scale(sthar_gcmik)::text,',') from tblsthar where sthar_ftirsip='3'";
    // Read after the waybill is saved and before anyone takes from it, so the test compares with
    // the actual state.
    const QString before = Value(open);
    AtOnce(Users, [](int i) {
        for (int step = 0; step < Steps; step++) {
            const QString number = QString("W%1").arg(i * Steps + step, 14, 10, QChar('0'));
            // Runs until the pieces are taken. The message that another user changed the waybill
            // leads to a new attempt; any other refusal is reported and ends this user's work.
            for (bool taken = false; !taken;) {
                // Loaded anew at each attempt, because the quantities of the last one are out of
                // date once somebody else has taken some.
                TSampleDocument source(afSIrs);
                CHECK(source.Load("000000000PIECES"));
                // User 0 takes 1 of each stock and user 7 takes 8. Each cancels before taking
                // again, so at most 36 of the 1000 are out at once and shortage is no reason to
                // fail.
                for (const auto& line : source.fat.FGnlKalemler.KlmList())
                    line->STra_GCMIK = 1 + i;
                TFaturaDocNumber next(&source.errors);
                TGnlFatNo wanted = number, slip;
                TXQuery q;
                taken = source.fat.IrsParcali_Fat(afSFat, wanted, &next, source.fat.Ust.Tarih, slip, q);
                if (!taken && !source.errors.HataMesajiGetir().contains(Msg(9100, "Another user changed"))) {
                    CHECK(source.Tell());
                    return;
                }
            }
            // The invoice is loaded from the database, since source still holds the waybill.
            TSampleDocument invoice;
            CHECK(invoice.Load(qPrintable(number)));
            CHECK(invoice.fat.Iptal(nullptr, false, false, true, fiFromDorbex) || invoice.Tell());
        }
    });
    Expect("given back", open, before);
}

// Serials ask for their stocks also where no total changes.
static void SerialsBeforeCustomer()
{
    const ProgramScope purchases(KindProgram(afAFat));
    // Each call builds a new list with one serial of quantity 1, which fits the line's quantity of
    // 1.
    const auto pieces = [](const char* serial) {
        return std::make_shared<TSeriListesi>(TSeriListesi{{.SeriNo = serial, .Miktar = 1}});
    };
    TSampleDocument bought(afAFat);
    bought.Head("S00000000000000", "320001");
    bought.Line("TKP-001", 1, 100);
    bought.fat.FGnlKalemler.GetKalem(0)->Seriler = pieces("N1");
    CHECK(bought.Save() || bought.Tell());
    // First the serial changes from N1 to N2, then the date moves back a day; quantity and price
    // stay as they are in both.
    for (const bool otherDay : {false, true})
        WaitsFor("tblstokph where stok_kodu='TKP-001'", "tblcasabit where cari_kod='320001'", [&] {
            const ProgramScope program(KindProgram(afAFat));
            TSampleDocument d(afAFat);
            CHECK(d.Load("S00000000000000"));
            if (otherDay)
                d.fat.Ust.Tarih = d.fat.Ust.Tarih.addDays(-1);
            else
                d.fat.FGnlKalemler.GetKalem(0)->Seriler = pieces("N2");
            CHECK(d.Save() || d.Tell());
        });
}

// Lines that take less of a waybill hold the stocks of all of them before the first, whatever their order.
static void PiecesInOrder()
{
    TSampleDocument waybill(afSIrs);
    waybill.Head("ORDERED");
    // STK-002 comes first on purpose: asking for stocks in line order would take it before
    // STK-001.
    for (const char* stock : {"STK-002", "STK-001"})
        waybill.Line(stock, 10, 10);
    CHECK(waybill.Save() || waybill.Tell());
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo number = "Y00000000000000", slip;
    TXQuery q;
    CHECK(waybill.Load("00000000ORDERED")
        && (waybill.fat.IrsParcali_Fat(afSFat, number, &next, waybill.fat.Ust.Tarih, slip, q) || waybill.Tell()));
    // Reopens the invoice, gives both lines the same quantity and saves; the editor lives until
    // the end of the lambda and so covers the Save.
    const auto change = [](double quantity, int contract) {
        const ProgramScope program(1, 1);
        TSampleDocument d;
        CHECK(d.Load("Y00000000000000"));
        const TLineEditor editor(d.fat);
        for (const auto& line : d.fat.FGnlKalemler.KlmList())
            line->STra_GCMIK = quantity, line->Iliskiler.IrsaliyeDegisti = true;
        d.fat.Ust.BaglantiNo = contract;
        CHECK(d.Save() || d.Tell());
    };
    const QString stock = "tblstokph where stok_kodu='STK-002' and depo_kodu=1 and sube_kodu=0";
    // The contract has to exist before the first change, which assigns it and waits for its row.
    Database().run("insert into tblbaglanti (baglantino,cari_kod,status,tipi,tutar,devirkap) values "
                   "(7,'120001','A','A',1000,0)");
    WaitsFor("tblbaglanti where baglantino=7", stock, [&] { change(5, 7); });
    WaitsFor("tblstokph where stok_kodu='STK-001'", stock, [&] { change(4, 0); });
    // The last change left 4 of 10 on each invoice line, so 6 remain open on each waybill line.
    // Both values are equal, so the order of the rows does not matter.
    Expect("left of the waybill",
        "select string_agg(trim_scale(sthar_gcmik)::text,' ') from tblsthar where sthar_ftirsip='3' and fisno like "
        "'%ORDERED'",
        "6 6");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    // Needs the session and program scopes above, since it works through NeededSession.
    Prepare();
    const struct {
        const char *name, *settings, *days;
    } ledgers[] = {{"rows for the ledger", "0", "H"}, {"vouchers at once", "1", "H"}, {"vouchers of a day", "1", "E"}};
    for (const auto& [name, settings, days] : ledgers) {
        // Both switches get the same value, so the rounds differ in whether postings wait as rows
        // or become vouchers, and in the last one whether a day shares them.
        NeededSession().Connection().run("update tblparam set muhenteg=$1, muhcevrimici=$1", {settings});
        NeededSession().Connection().run("update tblmuhaprm set gunbazaktarim=$1", {days});
        // The session holds its own copy of the parameters; without reading them again the round
        // would run with the previous settings.
        session->ParamDoldur();
        ForgetParamQueries();
        AtOnce(Users, [](int i) { User(i).Work(); });

        // Debits count as positive and credits as negative, so a voucher that lost a line or got
        // one twice does not come to zero.
        Expect(name,
            "select count(*)::text from (select 1 from tblmuhfis group by ay_kodu, fisno having sum(case ba when '1' "
            "then tutar else -tutar end)<>0) v",
            "0");
        Expect(name,
            "select count(*)::text from (select 1 from tblmuhagec where kayittipi in (1,2) group by entegrefkey having "
            "sum(tutar)<>0) v",
            "0");
        // The full join finds both halves of a broken voucher: a header without lines and lines
        // without a header.
        Expect(name,
            "select count(*)::text from tblmuhmas m full join (select distinct ay_kodu, fisno from tblmuhfis) f on "
            "f.ay_kodu=m.ay_kodu and f.fisno=m.mas_fisno where f.fisno is null or m.mas_fisno is null",
            "0");
        // Each invoice stands once on its customer's account and in the ledger, and nothing else does.
        const QString posted =
            "(select ftirsip, fatirs_no, geneltoplam from tblfatuirs where ftirsip in ('1','2')) d full join ";
        // "is distinct from" also counts a null, so an invoice without a posting and a posting
        // without an invoice both show up.
        const QString differs = " p on p.key=d.ftirsip||d.fatirs_no where p.amount is distinct from d.geneltoplam";
        // The 16 characters from the third on are the kind and the 15-character number, the same
        // key that the invoice side builds.
        Expect(name,
            "select count(*)::text from " + posted
                + "(select substr(ent_ref_key,3,16) as key, sum(borc+alacak) as amount from tblcahar group by 1)"
                + differs,
            "0");
        // Waiting rows and finished vouchers are read together, so one query serves all three
        // rounds. Waiting rows carry a sign, hence abs. The pattern finds accounts such as 120001
        // and 320001.
        Expect(name,
            "select count(*)::text from " + posted
                + "(select substr(entegrefkey,3,16) as key, sum(tutar) as amount from (select entegrefkey, abs(tutar) "
                  "as tutar from tblmuhagec where kayittipi in (1,2) and heskod like '_20%'"
                  " union all select entegrefkey, tutar from tblmuhfis where hes_kod like '_20%') l group by 1)"
                + differs,
            "0");
        // The left join keeps customers without movements, whose balance then has to be zero.
        Expect(name,
            "select count(*)::text from tblcasabit c left join (select cari_kod, "
            "sum(coalesce(borc,0)-coalesce(alacak,0)) as owed from tblcahar group by 1) m using (cari_kod) where "
            "coalesce(cm_borct,0)-coalesce(cm_alact,0)<>coalesce(owed,0)",
            "0");
        // Entries marked G add and the others subtract; the full join also finds a total without
        // movements and movements without a total.
        Expect(name,
            "select count(*)::text from (select stok_kodu, sube_kodu, depo_kodu, top_giris_mik-top_cikis_mik as "
            "left_over from tblstokph where depo_kodu<>0 and sube_kodu in (0,1)) s full join"
            " (select stok_kodu, sube_kodu, depo_kodu, sum(case sthar_gckod when 'G' then sthar_gcmik else "
            "-sthar_gcmik end) as moved from tblsthar group by 1,2,3) m using (stok_kodu, sube_kodu, depo_kodu) where "
            "coalesce(left_over,0)<>coalesce(moved,0)",
            "0");
        // What an order line counts as delivered must equal the lines that refer to it, after
        // corrections and cancellations too.
        Expect(name,
            "select count(*)::text from tblsipatra o where coalesce(firma_dovtut,0)<>(select "
            "coalesce(sum(sthar_gcmik),0) from tblsthar l where l.sthar_sipnum=o.fisno and "
            "l.stra_sipkont=o.stra_sipkont)",
            "0");
    }
    PiecesOfOneWaybill();
    AllGiveBack();
    LastOnesLeave();
    SerialsBeforeCustomer();
    PiecesInOrder();
    // Comes last because its VAT settings stay in force and its stocks come from LastOnesLeave.
    VatStandsApart();
    // Drops statistics already cached in this transaction, so the next query reads current ones.
    NeededSession().Connection().run("select pg_stat_clear_snapshot()");
    // The counter covers the whole database, so a deadlock that was hidden by a repeated attempt
    // shows here too.
    Expect("deadlocks", "select deadlocks::text from pg_stat_database where datname=current_database()", "0");
    return failures;
}
