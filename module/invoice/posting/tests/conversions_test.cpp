// One document becomes another, as far as the invoice, and each step can be taken back.
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <thread>

// Midnight of the current day, so that dates written through it carry no time of day and differ
// from current_date, or from one another, by whole days.
static QDateTime Today() { return QDate::currentDate().startOfDay(); }

static void Same(const char* step, const TState& before) { ExpectSame(step, before); }

// Opens the document afresh from the database, cancels it and compares the tables with a snapshot.
// The snapshot has to be the one taken just before that document was made, so a chain is cancelled
// from its end: the invoice first, the request last.
static void Cancel(const char* step, TAltFat kind, const char* number, const TState& before)
{
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    // Tell is reached only when loading or cancelling fails, so the errors of the document are
    // told there. The same pattern of a chain in brackets followed by Tell is used throughout.
    CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
    Same(step, before);
}

// What counts in the end: goods, debts, the ledger and the invoice itself.
static QString Books()
{
    // Joins five lists into one string, so that two ways of making an invoice can be compared at
    // once. In SQL a null in a chain of || makes the whole result null, and string_agg over no
    // rows is null: goods, debts, ledger entries, the invoice and its lines must therefore be
    // there when this is asked. The net price is rounded to eight places, which hides the noise of
    // different calculations.
    return Value(
        "select (select string_agg(concat_ws(' "
        "',stok_kodu,depo_kodu,trim_scale(top_giris_mik),trim_scale(top_cikis_mik)),',' order by stok_kodu,depo_kodu) "
        "from stokph where top_giris_mik+top_cikis_mik<>0)"
        "||' | '||(select string_agg(concat_ws(' "
        "',cari_kod,tarih::date,vade_tarihi::date,trim_scale(borc),trim_scale(alacak),hareket_turu),',') from cahar)"
        "||' | '||(select string_agg(concat_ws(' ',heskod,trim_scale(tutar),trim_scale(miktar),aciklama),',' order by "
        "heskod,tutar) from muhagec where kayittipi in (1,2))"
        "||' | '||(select string_agg(concat_ws(' "
        "',fatirs_no,trim_scale(bruttutar),trim_scale(sat_iskt),trim_scale(gen_isk1t),trim_scale(kdv),trim_scale("
        "geneltoplam),update_kodu),',') from fatuirs where ftirsip='1')"
        "||' | '||(select string_agg(concat_ws(' "
        "',stok_kodu,trim_scale(sthar_gcmik),trim_scale(round(sthar_nf,8)),trim_scale(sthar_bf),sthar_kdv,vade_tarihi::"
        "date),',' order by sira) from sthar where sthar_ftirsip='1')");
}

// First an invoice is typed directly, its books are kept as the yardstick, and it is cancelled.
// Then the same goods go from request to offer, order, waybill and invoice, once with the waybill
// kept and once without. The books must come out equal, and cancelling must lead back through the
// same states.
static void WholeChain()
{
    const TState nothing = Tables();
    {
        TSampleDocument d;
        d.First();
        CHECK(d.Save() || d.Tell());
    }
    // Read before the cancellation, which takes these entries away again.
    const QString typed = Books();
    Cancel("typed", afSFat, "A00000000000001", nothing);

    // 'E' keeps the waybill beside its invoice and 'H' does not. That decides the links, the
    // travel record and how far one cancellation reaches back.
    for (const QChar kept : {QChar('E'), QChar('H')}) {
        // Index 0 is the empty state. Every step adds the state before it: 1 has the request, 2
        // also the offer, 3 also the order, 4 also the waybill. The cancellations below rely on
        // these positions.
        std::vector<TState> before{nothing};
        // Takes the snapshot first, then loads the source and converts it. The conversion is a
        // generic argument because the calls differ in method and parameters; they share only the
        // document and the source of numbers.
        const auto step = [&](TAltFat from, const char* number, auto convert) {
            before.push_back(Tables());
            TSampleDocument d(from);
            TFaturaDocNumber next(&d.errors);
            d.fat.Prm.IrsSaklansin = kept;
            CHECK((d.Load(number) && convert(d.fat, &next)) || d.Tell());
        };
        {
            TSampleDocument request(afSatTalep);
            request.First("T00000000000001");
            CHECK(request.Save() || request.Tell());
        }
        step(afSatTalep, "T00000000000001", [](TGnlFat& d, auto* n) {
            return d.TalepTeklifDonustur(afSatTeklif, "O00000000000001", n, Today(), {}, true);
        });
        step(afSatTeklif, "O00000000000001",
            [](TGnlFat& d, auto* n) { return d.TalepTeklifDonustur(afSSip, "S00000000000001", n, Today(), {}, true); });
        // The table has the lines of the request and of the offer. Both show 10, 4 and 5 as passed
        // on, so the request is used up by the offer and the offer by the order.
        Expect("ordered",
            "select string_agg(trim_scale(firma_dovtut)::text,',' order by sthar_ftirsip,sira) from tekliftra",
            "10,4,5,10,4,5");
        // Declared outside the lambda, which captures it by reference for the call within step.
        TXQuery q;
        step(afSSip, "S00000000000001",
            [&](TGnlFat& d, auto* n) { return d.Sip_IrsFat(afSIrs, "W00000000000001", n, Today(), {}, q, true); });
        Expect(
            "delivered", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra", "10,4,5");
        {
            // The waybill is opened and saved once before it is billed, as its user would do.
            // OpenOrders leaves this save out and clears update_kodu by hand instead.
            TSampleDocument waybill(afSIrs);
            CHECK((waybill.Load("W00000000000001") && waybill.Save()) || waybill.Tell());
        }
        // A travel record names the waybill by its kind, '3', and its number. The check of
        // "travels" below follows what becomes of this row.
        Database().run("insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod)"
                       " values (0, 'N1', '3', 'W00000000000001', '120001')");
        // The same number as that of the typed invoice, because Books contains the number and
        // would differ otherwise.
        TGnlFatNo number = "A00000000000001";
        step(afSIrs, "W00000000000001",
            [&](TGnlFat& d, auto* n) { return d.Irs_Fat(number, afSFat, n, Today(), Today(), false, 0); });
        // Both strings are printed in full on a difference, as one of the five lists is enough to
        // make them unequal.
        const QString books = Books();
        if (books != typed)
            std::printf("typed:     %s\nconverted: %s\n", qPrintable(typed), qPrintable(books)), failures++;
        // Billing must not count the goods as delivered a second time, nor take the delivery back.
        Expect("delivered still", "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra",
            "10,4,5");
        // With a waybill that stays, the order (6) points to the waybill (3) and that to the
        // invoice (1). Without it the order's link leads to the invoice itself, so 6>3 becomes
        // 6>1.
        Expect("links",
            "select string_agg(kaynak_belge_tipi||'>'||hedef_belge_tipi,' ' order by kaynak_belge_tipi desc) from "
            "belgebaglanti",
            kept == 'E' ? "17>6 16>17 6>3 3>1" : "17>6 16>17 6>1 3>1");
        // The record stays with a waybill that is kept: N1, kind 3, its number. Otherwise it is
        // rewritten to kind 1 and the number of the invoice.
        Expect("travels", "select nakliyeno||belgetipi||belgeno from tblnakliyebelgelink",
            kept == 'E' ? "N13W00000000000001" : "N11A00000000000001");

        // A kept waybill has to be cancelled by itself, from state 4 to 3. Without one, cancelling
        // the invoice undoes the delivery too and leads straight to state 3, where only the order
        // is open.
        if (kept == 'E') {
            Cancel("invoice", afSFat, "A00000000000001", before[4]);
            Cancel("waybill", afSIrs, "W00000000000001", before[3]);
        } else
            Cancel("invoice with its waybill", afSFat, "A00000000000001", before[3]);
        Cancel("order", afSSip, "S00000000000001", before[2]);
        Cancel("offer", afSatTeklif, "O00000000000001", before[1]);
        Cancel("request", afSatTalep, "T00000000000001", before[0]);
    }
}

// Waybill with lines that were picked; a quantity below zero takes the whole line.
struct TPick {
    // The number as it is stored, in its full fifteen characters; Load gets it unchanged.
    const char* waybill;
    // Position among the lines as they are loaded at that moment, counted from zero. Lines that
    // earlier invoices used up no longer count.
    int line;
    double quantity;
};
// Makes one invoice of lines from several waybills, as the page for picking lines does. A refused
// conversion returns false without telling, so that a caller can expect the refusal and read the
// reason from d.
static bool Invoice(TSampleDocument& d, const char* number, const std::vector<TPick>& picks)
{
    TKalemListesi picked;
    for (const TPick& pick : picks) {
        // Each pick loads its waybill into the same document, also when the one before came from
        // the same waybill. In the end the header is that of the last waybill loaded.
        if (!d.Load(pick.waybill))
            return false;
        // The line is changed in place and then moved out of the document. The slot it leaves
        // empty doesn't matter, since the next load or the assignment after the loop replaces the
        // list.
        TGnlKalemPtr& line = d.fat.FGnlKalemler.KlmList().at(size_t(pick.line));
        if (pick.quantity >= 0)
            line->STra_GCMIK = pick.quantity;
        picked.push_back(std::move(line));
    }
    // The picked lines take the place of those of the last waybill, so exactly these are
    // converted.
    d.fat.FGnlKalemler.KlmList() = std::move(picked);
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo wanted = number, slip;
    TXQuery q;
    if (!d.fat.IrsParcali_Fat(afSFat, wanted, &next, Today(), slip, q))
        return false;
    TSampleDocument invoice;  // the user confirms its totals
    return invoice.Load(number) && (invoice.Save() || invoice.Tell());
}

static const char* const kWaybillLines =
    "select string_agg(concat_ws(' "
    "',fisno,sthar_ftirsip,sira,trim_scale(sthar_gcmik),trim_scale(f_yedek3),irsaliye_no),',' order by "
    "fisno,sira,inckeyno) from sthar where fisno like 'W%'";

// A line has the label of its waybill line, wherever that was sorted to.
static void LabelOfLine()
{
    // Checks that a label is found by the line it belongs to and not by its position. The two
    // lines are swapped after their labels were given, and the one that is first now is billed.
    const TState nothing = Tables();
    TSampleDocument d(afSIrs);
    d.Head("W1");
    d.fat.Ust.IDIS = true;
    d.Line("STK-001", 10, 100);
    d.Line("STK-002", 4, 250);
    CHECK(d.Save() || d.Tell());
    // The stock code serves as the label, so a label on the wrong line can be seen at once.
    Database().run("insert into tblidisdetay (tablotipi,refinckeyno,etiketno) select 1,inckeyno,stok_kodu from "
                   "tblsthar where fisno like '%W1'");
    // Swaps the two lines: 3-1 is 2 and 3-2 is 1. The snapshot follows this change, because
    // cancelling the invoice must restore the swapped order.
    Database().run("update tblsthar set sira=3-sira where fisno like '%W1'");
    const TState before = Tables();
    CHECK(Invoice(d, "A00000000000001", {{"0000000000000W1", 0, -1}}) || d.Tell());
    // One invoice line is expected, with the stock code first and its label after it. A label
    // taken by the old position would give "STK-002 STK-001".
    Expect("label",
        "select string_agg(stok_kodu||' '||etiketno,',') from tblsthar l join tblidisdetay on refinckeyno="
        "l.inckeyno where sthar_ftirsip='1'",
        "STK-002 STK-002");
    Cancel("invoice", afSFat, "A00000000000001", before);
    Cancel("waybill", afSIrs, "0000000000000W1", nothing);
}

// Three invoices take a waybill, and lines of another one, step by step. Then they are cancelled, the middle one first.
static void InParts()
{
    // Bills two waybills in three steps and checks after each what is still open, where the
    // attached file goes and that the goods left only once. The cancellations then run out of
    // order.
    const TState nothing = Tables();
    for (const char* number : {"W1", "W2"}) {
        TSampleDocument d(afSIrs);
        d.Head(number);
        d.Line("STK-001", 10, 100);
        d.Line("STK-002", 4, 250);
        CHECK(d.Save() || d.Tell());
    }
    // The key of the file is the kind of the document, its number and the customer. The check of
    // "files" cuts it to 16 characters, which are the kind and the number.
    NeededSession().Connection().run(
        "insert into tblevrak (tablotipi,kod,dosyaadi) values (11,'30000000000000W1120001','irsaliye.pdf')");
    NeededSession().Connection().run(
        "insert into tblssatirac (sube_kodu,bgtip,fatno,ckod,sirano,aciklama1) values "
        "(0,'3','0000000000000W1','120001',1,'kırılır'),(0,'3','0000000000000W1','120001',2,'ağır')");
    // Two waybills send 10 and 4 pieces each, so 20 and 8 are out. Step expects the same after
    // every invoice, because billing must not move goods.
    const QString goods = "select string_agg(stok_kodu||' '||trim_scale(top_cikis_mik),',' order by stok_kodu) from "
                          "stokph where depo_kodu=1 and top_cikis_mik<>0",
                  out = "STK-001 20,STK-002 8";
    // Entry 0 is the state before the first invoice, 1 the state after it, 2 the state after the
    // second.
    std::vector<TState> before;
    const auto step = [&](const char* number, const std::vector<TPick>& picks) {
        before.push_back(Tables());
        TSampleDocument d(afSIrs);
        CHECK(Invoice(d, number, picks) || d.Tell());
        Expect(number, goods, out);
    };
    const char *const w1 = "0000000000000W1", *const w2 = "0000000000000W2";
    // Six of the ten STK-001 of the first waybill and the whole STK-002 line of the second one.
    step("A00000000000001", {{w1, 0, 6}, {w2, 1, -1}});
    // A waybill that is billed in part has two headers: under 3 what is still open, under E what
    // invoices have taken.
    Expect("first", "select string_agg(concat_ws(' ',ftirsip,fatirs_no),',' order by ftirsip,fatirs_no) from fatuirs",
        "1 A00000000000001,3 0000000000000W1,3 0000000000000W2,E 0000000000000W1,E 0000000000000W2");
    step("A00000000000002", {{w1, 0, 3}});
    // After 6 and 3 of ten, the rest of the first line is 1. With the whole second line nothing of
    // this waybill stays open.
    step("A00000000000003", {{w1, 0, -1}, {w1, 1, -1}});
    // The three invoices have the file as well, and the waybill's own entry is now under E, since
    // its header under 3 is gone.
    Expect("files", "select string_agg(substr(kod,1,16),',' order by kod) from evrak",
        "1A00000000000001,1A00000000000002,1A00000000000003,E0000000000000W1");
    Expect("nothing left of the first",
        "select string_agg(concat_ws(' ',ftirsip,fatirs_no),',' order by ftirsip,fatirs_no) from fatuirs where "
        "ftirsip<>'1'",
        "3 0000000000000W2,E 0000000000000W1,E 0000000000000W2");
    // The invoices come to 1600, 300 and 1100, together 3000, and with 20 % VAT to 3600. That is
    // what both waybills are worth without what is still open of W2.
    Expect("owed", "select trim_scale(sum(borc-alacak))::text from cahar", "3600");

    // Eleven pieces are asked of a line that has ten. The refusal must say that goods were billed
    // already.
    TSampleDocument again(afSIrs);
    CHECK(!Invoice(again, "A00000000000004", {{w2, 0, 11}}));
    CHECK(again.errors.HataMesajiGetir().contains("faturalandı"));

    // In the middle: its part is open again, that of the others is not.
    TSampleDocument second;
    // The waybill has nothing open at this moment, so its row under 3 has to be made again for the
    // three pieces that come back.
    CHECK((second.Load("A00000000000002") && second.fat.Iptal(nullptr, true, false, true, fiFromDorbex))
        || second.Tell());
    Expect("second cancelled", goods, out);
    Expect("its part",
        "select string_agg(trim_scale(sthar_gcmik)::text,',') from sthar where sthar_ftirsip='3' and "
        "fisno='0000000000000W1'",
        "3");
    TSampleDocument third;
    CHECK((third.Load("A00000000000003") && third.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || third.Tell());
    // With the second and the third gone, the state after the first invoice is reached, although
    // the second was cancelled before the third.
    Same("second and third cancelled", before[1]);
    Cancel("first", afSFat, "A00000000000001", before[0]);
    for (const char* number : {w2, w1}) {
        TSampleDocument d(afSIrs);
        CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
    }
    Same("parts", nothing);
}

// Two users convert one document at the same time. One of them gets it; the other one learns why not.
static void TwoUsers(const db::TestDatabase& database)
{
    // Runs eight rounds in which two threads load the same document and convert it under different
    // numbers. Even rounds deliver the order, odd rounds bill the waybill. The winner's document
    // is cancelled after each round, so each begins from the same state.
    const TState nothing = Tables();
    TSampleDocument order(afSSip), waybill(afSIrs);
    order.First("S00000000000001");
    waybill.First("W00000000000009");
    CHECK((order.Save() || order.Tell()) && (waybill.Save() || waybill.Tell()));
    const TState before = Tables();
    for (int round = 0; round < 8; round++) {
        const TAltFat from = round % 2 ? afSIrs : afSSip, to = round % 2 ? afSFat : afSIrs;
        const char* const source = round % 2 ? "W00000000000009" : "S00000000000001";
        // Both counters are changed by the two threads, hence atomic. They are local to the round,
        // which is why the threads are joined before it ends.
        std::atomic<int> ready = 0, done = 0;
        std::vector<std::thread> users;
        for (const char* number : {"N00000000000001", "N00000000000002"})
            users.emplace_back([&, number] {
                // Each thread logs in for itself and puts its own session and program in force, as
                // two users at two machines would.
                const auto session = LogIn({"demo", "demo"}, database.login());
                const SessionScope inForce(session.get());
                const ProgramScope program(KindProgram(to));
                TSampleDocument d(from);
                d.fat.Prm.IrsSaklansin = 'E';
                // The result is kept and not acted on yet: a thread that left before raising ready
                // would let the other one wait for ever.
                const bool loaded = d.Load(source);
                // Neither goes on until both have loaded. So both hold the document as it was
                // unconverted, and the refusal has to come from the conversion and not from Load.
                for (ready++; ready < 2;)
                    std::this_thread::yield();
                TFaturaDocNumber next(&d.errors);
                TXQuery q;
                TGnlFatNo wanted = number;
                // One call succeeds and is counted. The loser's message has to speak of the other
                // user ("kullanıcı"); another reason is printed as a failure.
                if (loaded
                    && (from == afSSip ? d.fat.Sip_IrsFat(to, wanted, &next, Today(), {}, q, true)
                                       : d.fat.Irs_Fat(wanted, to, &next, Today(), Today(), false, 0)))
                    done++;
                else if (const QString why = d.errors.HataMesajiGetir(); !why.contains("kullanıcı"))
                    std::printf("%s\n", qPrintable(why)), failures++;
            });
        for (std::thread& user : users)
            user.join();
        // Neither two documents nor none: the goods would leave twice, or both users would be
        // turned away.
        CHECK(done == 1);
        // The order and the waybill have 19 pieces each (10, 4 and 5). Delivering the order adds
        // 19 to those of the waybill, which makes 38; billing the waybill leaves 19.
        Expect("goods", "select trim_scale(sum(top_cikis_mik))::text from stokph where depo_kodu=1",
            round % 2 ? "19" : "38");
        // Which thread won is not known, so both numbers are tried; the first that loads is
        // cancelled.
        TSampleDocument made(to);
        CHECK((made.Load("N00000000000001") || made.Load("N00000000000002"))
            && made.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
        Same("two users", before);
    }
    TSampleDocument last(afSIrs);
    CHECK((last.Load("W00000000000009") && last.fat.Iptal(nullptr, true, false, true, fiDefault)) || last.Tell());
    Cancel("order", afSSip, "S00000000000001", nothing);
}

// What a warehouse lacks is not promised. The earlier line takes first.
static void AsStockAllows()
{
    // Twelve STK-001 are in stock, where the order will ask for twenty, and more than enough
    // STK-002. The snapshot comes after this and so contains the stock.
    NeededSession().Connection().run(
        "insert into tblstokph (stok_kodu,sube_kodu,depo_kodu,top_giris_mik,top_cikis_mik,stok_dagitim) values "
        "('STK-001',0,1,12,0,0),('STK-002',0,1,50,0,0)"
        " on conflict (stok_kodu,sube_kodu,depo_kodu,yapkod) do update set top_giris_mik=excluded.top_giris_mik, "
        "top_cikis_mik=0");
    const TState nothing = Tables();
    TSampleDocument order(afSSip);
    order.Head("S1");
    for (const auto& [stock, quantity] : {std::pair("STK-001", 10.0), {"STK-001", 10.0}, {"STK-002", 5.0}})
        order.Line(stock, quantity, 100);
    // Two free pieces come with the five of the third line, which makes seven to deliver.
    order.fat.FGnlKalemler.GetKalem(2)->STra_MALFISK = 2;
    CHECK(order.Save() || order.Tell());
    const TState ordered = Tables();
    // Loads the order, delivers it under a limit by stock and compares either the lines that came
    // out or the message. With tells 'E' a shortage is refused and named; with 'H' the quantities
    // are cut to what there is. A first below zero leaves the first line as it is.
    const auto deliver = [](const char* number, QChar tells, const char* expected, double first = -1) {
        TSampleDocument d(afSSip);
        CHECK(d.Load("0000000000000S1"));
        d.fat.Prm.SIPTE_STOK_KONT = 'E';
        d.fat.Prm.EKSI_BAKIYE_GOSTERIM = tells;
        if (first >= 0)
            d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = first;
        TFaturaDocNumber next(&d.errors);
        TXQuery q;
        const bool done = d.fat.Sip_IrsFat(afSIrs, number, &next, Today(), {}, q, true);
        const QString text = d.errors.HataMesajiGetir();
        // A line reads "quantity+free": the free pieces are contained in sthar_gcmik and are
        // subtracted, and a zero is left out. The number is matched by its end, as it is stored
        // with zeros in front.
        const QString found = done
            ? Value(QString("select string_agg(concat_ws('+',stok_kodu||' "
                            "'||trim_scale(sthar_gcmik-sthar_malfisk),nullif(trim_scale(sthar_malfisk),0)),',' order "
                            "by sira) from sthar where fisno like '%%1'")
                        .arg(number))
            : text;
        if (!found.contains(expected))
            std::printf("%s: %s instead of %s\n", number, qPrintable(found), expected), failures++;
    };
    // Two lines of ten want 20 of 12, so 8 are missing.
    deliver("W1", 'E', "STK-001\r\n8 Eksi bakiye");
    // The first line is limited to 4 by hand. Of the twelve pieces 8 are left, and the second
    // line, which wants ten, gets just those.
    deliver("W2", 'H', "STK-001 4,STK-001 8,STK-002 5+2", 4);
    // What was delivered includes the free pieces, so the third line counts 7, of which 2 are
    // free.
    Expect("open",
        "select string_agg(trim_scale(firma_dovtut)||' '||trim_scale(firma_dovmal),',' order by sira) from sipatra",
        "4 0,8 0,7 2");
    // The first two lines still lack 6 and 2 pieces, but the stock is used up, and the third is
    // complete. No line is left, so no waybill may come of it.
    deliver("W3", 'H', "Siparişte teslim edilecek kalem kalmadı");
    Cancel("limited waybill", afSIrs, "0000000000000W2", ordered);
    // The second line leaves from a warehouse that shares its goods with the first.
    Database().run(
        "update tblstokdp set s_yedek2='P' where sube_kodu=0; update tblsipatra set depo_kodu=2 where sira=2");
    // The common stock of twelve gives ten to the first line and the remaining 2 to the second,
    // although that one names warehouse 2.
    deliver("W4", 'H', "STK-001 10,STK-001 2,STK-002 5+2");
    // The warehouses and the order are set back by hand, since cancelling restores only what a
    // conversion has changed and the last comparison covers the rest.
    Database().run("update tblstokdp set s_yedek2=null; update tblsipatra set depo_kodu=1");
    TSampleDocument pooled(afSIrs);
    CHECK(pooled.Load("0000000000000W4") && pooled.fat.Iptal(nullptr, true, false, true, fiDefault));
    Cancel("order", afSSip, "0000000000000S1", nothing);
}

// An order of 1000 withholds 180 of its 200 VAT. Its deliveries of 600 and 400 share that.
static void WithheldInParts()
{
    const TState nothing = Tables();
    TSampleDocument order(afSSip);
    order.Head("S1");
    order.Line("STK-001", 10, 100);
    CHECK(order.Save() || order.Tell());
    // Written straight to the header of the order. A withheld amount is negative there, because it
    // lowers the total.
    NeededSession().Connection().run("update tblsipamas set fat_altm2=-180 where fatirs_no='0000000000000S1'");
    const TState ordered = Tables();
    // 600 of 1000 bears 120 of VAT and withholds 108 of the 180, so 600+120-108 is 612. The rest
    // bears 80 and withholds 72: 408. Together that is again 200 and 180.
    for (const auto& [number, upTo, amounts] :
        {std::tuple("0000000000000W1", 6, "120 -108 612"), {"0000000000000W2", 10, "80 -72 408"}}) {
        TSampleDocument d(afSSip);
        d.fat.Prm.FAT_ALTM2_VARMI = 'E';
        d.fat.Prm.FAT_ALTM2_TANIM = "TEVKİFAT";
        CHECK(d.Load("0000000000000S1"));
        // The quantity counts from the start of the order, not from the last delivery. After six
        // were delivered, 10 means the four that remain.
        d.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = upTo;
        TFaturaDocNumber next(&d.errors);
        TXQuery q;
        CHECK(d.fat.Sip_IrsFat(afSIrs, number, &next, Today(), {}, q, true) || d.Tell());
        Expect(number,
            QString("select concat_ws(' ',trim_scale(kdv),trim_scale(fat_altm2),trim_scale(geneltoplam)) from fatuirs "
                    "where fatirs_no='%1'")
                .arg(number),
            amounts);
    }
    // The later part goes first. Only after the earlier one is gone, too, are the tables those of
    // the untouched order.
    TSampleDocument second(afSIrs);
    CHECK(second.Load("0000000000000W2") && second.fat.Iptal(nullptr, true, false, true, fiFromDorbex));
    Cancel("first part", afSIrs, "0000000000000W1", ordered);
    Cancel("order", afSSip, "0000000000000S1", nothing);
}

// Nine tenths of the VAT of ten lamps are withheld. Four of them go on.
static void WithheldInOtherWays()
{
    using TWay = bool (*)(TGnlFat&, TFaturaDocNumber*);
    // Each way has the kind of its source and a conversion that first fills in what a user would
    // enter: the receiving warehouse, the expense, or nothing. The lambdas capture nothing and so
    // fit the plain function pointer.
    const std::tuple<const char*, TAltFat, TWay> ways[] = {
        {"transfer", afSSip,
            [](TGnlFat& order, TFaturaDocNumber* next) {
                order.Ust.Cari.Kod = "000000000000000";
                order.FGnlKalemler.IlkKalem()->Gir_Depo_Kodu = 2;
                return order.Sip_DepTrans(afLokalDepo, "N1", next, Today(), {}, true);
            }},
        {"slip", afSSip,
            [](TGnlFat& order, TFaturaDocNumber* next) {
                order.Ust.CikisYeri = 'M';
                order.Ust.Cari.Kod = order.FGnlKalemler.IlkKalem()->Ekalan = "NUMUNE";
                order.Ust.AmbHarTur = 'C';
                return order.Sip_Ambar(afAmbarC, "N1", next, Today(), {}, true);
            }},
        {"part of a waybill", afSIrs, [](TGnlFat& waybill, TFaturaDocNumber* next) {
             TGnlFatNo number = "N1", slip;
             TXQuery q;
             return waybill.IrsParcali_Fat(afSFat, number, next, Today(), slip, q);
         }}};
    // A database of its own, with a session that is in force until this function returns. The
    // leftovers of the cases stay away from the snapshots of the other functions.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Database().run("insert into tblmasraf (mkod,muhkod,aciklama) values ('NUMUNE','760-01-001','Numune')");
    for (const auto& [what, kind, convert] : ways) {
        TSampleDocument whole(kind), part(kind);
        whole.Head("S1");
        whole.Line("STK-001", 10, 100);
        CHECK(whole.Save() || whole.Tell());
        // Only one of the two tables has the source: orders are in tblsipamas, waybills in
        // tblfatuirs. Updating both saves a distinction here.
        Database().run("update tblsipamas set fat_altm2=-180; update tblfatuirs set fat_altm2=-180");
        part.fat.Prm.FAT_ALTM2_VARMI = 'E';
        part.fat.Prm.FAT_ALTM2_TANIM = "TEVKİFAT";
        part.fat.Prm.MALIYET_TIPI = 'U';
        CHECK(part.Load("0000000000000S1"));
        part.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 4;
        TFaturaDocNumber next(&part.errors);
        CHECK(convert(part.fat, &next) || part.Tell());
        // Four of ten pieces are worth 400. The invoice bears 80 of VAT and withholds 72, which
        // gives 408. The transfer and the slip are made of an order and must show neither.
        Expect(what,
            "select distinct concat_ws(' ',trim_scale(kdv),trim_scale(fat_altm2),trim_scale(geneltoplam)) from fatuirs "
            "where fatirs_no='0000000000000N1'",
            kind == afSSip ? "0 0 400" : "80 -72 408");  // goods that only move bear no VAT
        // Emptied instead of cancelled, so that the next way can use the numbers S1 and N1 again.
        for (const char* table : {"tblkalemdetay", "tblsthar", "tblfatuirs", "tblsipatra", "tblsipamas", "tblfatuno"})
            Database().run(std::string("delete from ") + table);
    }
}

// Bought at 50 and ordered at 100 less discounts, in dollars or not: what only moves, or leaves for an expense, is
// worth 50.
static void WorthTheirCost()
{
    // Relies on the expense NUMUNE in this database, which IntoWarehouse inserts; main runs that
    // one before.
    TSampleDocument bought(afAFat), order(afSSip);
    bought.Head("P1", "320001");
    bought.Line("STK-001", 10, 50);
    CHECK(bought.Save() || bought.Tell());
    order.Head("S00000000000002");
    // Ten per cent off the line and five off the whole order. Neither may show in the worth of the
    // goods below.
    order.Line("STK-001", 10, 100, 10);
    order.fat.Ust.Gen_Isk[1].Oran = 5;
    CHECK(order.Save() || order.Tell());
    for (const TAltFat kind : {afLokalDepo, afAmbarC}) {
        TSampleDocument part(afSSip);
        CHECK(part.Load("S00000000000002"));
        TGnlKalem& line = *part.fat.FGnlKalemler.IlkKalem();
        // Both rounds take four pieces of the same order. The delivered quantity is set to zero,
        // as the four of the first round would otherwise be counted against the four wanted now.
        line.STra_GCMIK = 4;
        line.TesMik = 0;
        // A price in dollars, which must not carry over either: the total in foreign currency is
        // expected to be 0.
        line.STra_DOVTIP = 1;
        line.STra_DOVFIAT = 2.5;
        line.Gir_Depo_Kodu = 2;
        part.fat.Ust.CikisYeri = 'M';
        part.fat.Ust.AmbHarTur = 'C';
        part.fat.Ust.Cari.Kod = kind == afAmbarC ? "NUMUNE" : "000000000000000";
        line.Ekalan = "NUMUNE";
        TFaturaDocNumber next(&part.errors);
        // Both methods have the same parameters, so one pointer serves for either. Calls through a
        // pointer know no default arguments, hence the nullptr written out at the end.
        const auto convert = kind == afAmbarC ? &TGnlFat::Sip_Ambar : &TGnlFat::Sip_DepTrans;
        CHECK((part.fat.*convert)(kind, "W1", &next, Today(), {}, true, nullptr) || part.Tell());
        // Four pieces at the purchase price of 50 are 200. From the order's price of 100 it would
        // be 400 less the discounts.
        Expect("worth",
            QString(
                "select concat_ws(' ',trim_scale(geneltoplam),trim_scale(doviztut)) from fatuirs where ftirsip='%1'")
                .arg(AltFatKod[kind]),
            "200 0");
    }
    for (const char* table :
        {"tblkalemdetay", "tblsthar", "tblfatuirs", "tblsipatra", "tblsipamas", "tblfatuno", "tblcahar"})
        Database().run(std::string("delete from ") + table);
}

// An order goes to the second warehouse, and onto a slip that books an expense.
static void IntoWarehouse()
{
    // Inserted before the snapshot and left there. The slips below book to its account, and
    // WorthTheirCost uses it later.
    NeededSession().Connection().run(
        "insert into tblmasraf (mkod,muhkod,aciklama) values ('NUMUNE','760-01-001','Numune')");
    const TState nothing = Tables();
    TSampleDocument order(afSSip);
    order.First("S00000000000001");
    CHECK(order.Save() || order.Tell());
    const TState ordered = Tables();
    // Two columns for each order line that must agree after a transfer as well as after a slip.
    const QString delivered =
        "select string_agg(trim_scale(firma_dovtut)||' '||trim_scale(f_yedek3),',' order by sira) from sipatra";
    {
        TSampleDocument d(afSSip);
        CHECK(d.Load("S00000000000001"));
        d.fat.Ust.Cari.Kod = "000000000000000";  // as the form prepares a transfer within the branch
        for (const auto& line : d.fat.FGnlKalemler.KlmList())
            line->Gir_Depo_Kodu = 2;
        // One of the four pieces of the second line. "transferred" expects 1 there and the full 10
        // and 5 beside it.
        d.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 1;
        TFaturaDocNumber next(&d.errors);
        CHECK(d.fat.Sip_DepTrans(afLokalDepo, "L1", &next, Today(), {}, true) || d.Tell());
    }
    Expect("transferred", delivered, "10 10,1 1,5 5");
    // Each line is there twice, going out (C) of warehouse 1 and coming in (G) to warehouse 2 in
    // the same quantity.
    Expect("both sides",
        "select string_agg(concat_ws(' ',sthar_gckod,depo_kodu,stok_kodu,trim_scale(sthar_gcmik)),',' order by "
        "sthar_gckod,sira) from sthar",
        "C 1 STK-001 10,C 1 STK-002 1,C 1 STK-003 5,G 2 STK-001 10,G 2 STK-002 1,G 2 STK-003 5");
    Cancel("transfer", afLokalDepo, "0000000000000L1", ordered);
    // The same code is tried as an expense ('M') and as a stock ('S'). The second try has to fail,
    // and the checks after the loop show that it changed nothing in what the order delivered.
    for (const char* place : {"M", "S"}) {
        TSampleDocument d(afSSip);
        CHECK(d.Load("S00000000000001"));
        d.fat.Ust.CikisYeri = *place;
        d.fat.Ust.Cari.Kod = "NUMUNE";
        d.fat.Ust.AmbHarTur = 'C';
        for (const auto& line : d.fat.FGnlKalemler.KlmList())
            line->Ekalan = "NUMUNE";
        TFaturaDocNumber next(&d.errors);
        // NUMUNE is no stock
        CHECK(d.fat.Sip_Ambar(afAmbarC, "M1", &next, Today(), {}, true) == (*place == 'M') || d.Tell());
    }
    // Without a limit on the second line its four pieces go, too.
    Expect("issued", delivered, "10 10,4 4,5 5");
    // The lines bear the account of the expense, not one of the stock.
    Expect("account", "select string_agg(distinct muh_kodu,',') from sthar", "760-01-001");
    Cancel("slip", afAmbarC, "0000000000000M1", ordered);
    Cancel("order", afSSip, "S00000000000001", nothing);
}

// Ten days later: what is due, what a dollar costs, and what the condition says by now.
static void RenewedTerms()
{
    // Bills a waybill of ten days ago under different parameters. It has a line in lira and one in
    // dollars, so that the change of the due date, of the rate and of the price by condition can
    // be told apart.
    NeededSession().Connection().run(
        "insert into tblkosulmas (kosul_kod,kosraporkodu,sipdfiatfattlcev) values ('YENI',0,'H')");
    NeededSession().Connection().run("update tblkosulmas set kostabgirdegfiat='E', sipfyengectargun='E', "
                                     "irsfyengectargun='E' where kosul_kod='YENI'");
    // The condition sets 120 for STK-001 only. STK-002 is not in it and must keep its 300.
    NeededSession().Connection().run(
        "insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,orantutar,degeri,iskoran2,kapatilmis) values "
        "('YENI',current_date-5,'STK-001','T',120,0,'H')");
    const TState nothing = Tables();
    const QDateTime before = Today().addDays(-10);
    const struct {
        // 'H' keeps the due date of the waybill: thirty days from ten days ago leave 20. 'E'
        // counts the thirty days from the invoice again.
        char days;
        // Which rate the invoice takes. With 0 the dollar line keeps its 300; with 2 its ten
        // dollars become 423.8, that is 42.38 for a dollar.
        int rate;
        // An empty condition leaves prices alone. In terms are the days of the header; in lines
        // stand price, dollar price and days of both lines.
        const char *condition, *terms, *lines;
        bool picked = false;  // line by line, on the page of orders and waybills
    } cases[] = {{'H', 0, "", "20", "100 0 20,300 10 20"}, {'E', 0, "", "30", "100 0 30,300 10 30"},
        {'H', 2, "", "20", "100 0 20,423.8 10 20"}, {'H', 0, "YENI", "20", "120 0 20,300 10 20"},
        {'H', 0, "YENI", "20", "120 0 20,300 10 20", true}};
    for (const auto& each : cases) {
        TSampleDocument waybill(afSIrs);
        waybill.Head("W1");
        waybill.fat.Ust.Tarih = waybill.fat.Ust.Entegre_Trh = before;
        waybill.fat.Ust.OdemeTarihi = before.addDays(30);
        waybill.Line("STK-001", 1, 100);
        waybill.Line("STK-002", 1, 300);
        waybill.fat.FGnlKalemler.GetKalem(1)->STra_DOVTIP = 1;
        waybill.fat.FGnlKalemler.GetKalem(1)->STra_DOVFIAT = 10;
        waybill.fat.Ust.KosulKodu = each.condition;
        waybill.fat.Ust.KosulTarihi = waybill.fat.Ust.FiyatTarihi = Today();
        CHECK(waybill.Save() || waybill.Tell());
        TSampleDocument d(afSIrs);
        CHECK(d.Load("0000000000000W1"));
        d.fat.Prm.IrsaliyeVadeDegis = each.days;
        // Conditions are applied only in the cases that name one.
        d.fat.Prm.Kosul_Uygula = *each.condition ? 'E' : 'H';
        TFaturaDocNumber next(&d.errors);
        TGnlFatNo number = "0000000000000A1", slip;
        TXQuery q;
        CHECK((each.picked ? d.fat.IrsParcali_Fat(afSFat, number, &next, Today(), slip, q)
                           : d.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, each.rate))
            || d.Tell());
        TSampleDocument invoice;
        CHECK(invoice.Load("0000000000000A1"));
        if (each.picked)  // the user confirms its totals
            CHECK(invoice.Save() || invoice.Tell());
        Expect("due", "select odemegunu::text from fatuirs where ftirsip='1'", each.terms);
        Expect("renewed",
            "select string_agg(concat_ws(' ',trim_scale(sthar_bf),trim_scale(sthar_dovfiat),sthar_odegun),',' order by "
            "sira) from sthar where sthar_ftirsip='1'",
            each.lines);
        // Without picking, cancelling the invoice takes the waybill along, so the tables are
        // compared at once. A picked one leaves its waybill, which Cancel removes first.
        CHECK(invoice.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || invoice.Tell());
        if (each.picked)  // its waybill has the lines again
            Cancel("renewed", afSIrs, "0000000000000W1", nothing);
        else
            Same("renewed", nothing);
    }
}

// Where waybills are owed already, the invoice takes the debt over, in parts as well.
static void OwedWaybills()
{
    // Sets the parameters and hands the same document back, so that it can stand inside an
    // expression. Each document has its own parameters, so every one that is opened here needs
    // this.
    const auto open = [](TSampleDocument& d) -> TSampleDocument& {
        return d.fat.Prm.IRS_CARI = 'E', d.fat.Prm.IrsSaklansin = 'E', d;
    };
    // The third character of the key is the kind of the document that is owed: 3 for the waybill,
    // 1 for an invoice.
    const QString debts = "select string_agg(concat_ws(' ',substr(ent_ref_key,3,1),trim_scale(borc)),',' order by "
                          "ent_ref_key) from cahar";
    TSampleDocument waybill(afSIrs);
    open(waybill).Head("W1");
    waybill.Line("STK-001", 10, 100);
    waybill.Line("STK-002", 4, 250);
    CHECK(waybill.Save() || waybill.Tell());
    // 1000 and 1000 of goods with 20 % VAT.
    Expect("waybill", debts, "3 2400");
    TSampleDocument part(afSIrs);
    CHECK(Invoice(open(part), "A00000000000001", {{"0000000000000W1", 0, 4}}) || part.Tell());
    // Four pieces for 100 are 480 with VAT. That much passes to the invoice and leaves 1920 on the
    // waybill: the sum stays 2400.
    Expect("part invoiced", debts, "1 480,3 1920");
    TSampleDocument rest(afSIrs);
    TFaturaDocNumber next(&rest.errors);
    TGnlFatNo number = "A00000000000002";
    CHECK((open(rest).Load("0000000000000W1") && rest.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || rest.Tell());
    Expect("invoiced", debts, "1 480,1 1920");
    // The first invoice gives its 480 back while the second still has 1920. After the second the
    // waybill owes the whole 2400 in one entry again, not in two.
    for (const auto& [invoice, expected] :
        {std::pair("A00000000000001", "1 1920,3 480"), {"A00000000000002", "3 2400"}}) {
        TSampleDocument d;
        CHECK((open(d).Load(invoice) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
        Expect("given back", debts, expected);
    }
    // What was billed in two parts has come together under one header.
    Expect("one waybill", "select string_agg(concat_ws(' ',ftirsip,fatirs_no),',') from fatuirs", "3 0000000000000W1");
    TSampleDocument last(afSIrs);
    CHECK((open(last).Load("0000000000000W1") && last.fat.Iptal(nullptr, true, false, true, fiDefault)) || last.Tell());
    Expect("nothing owed", "select count(*)::text from cahar", "0");
}

// Goods that an invoice no longer bills have left with their waybill all the same.
static void LineGivenUp()
{
    // Bills a whole waybill, deletes a line of the invoice and checks that this line is open on
    // the waybill again while the stock doesn't change.
    TSampleDocument waybill(afSIrs);
    waybill.Head("W1");
    waybill.Line("STK-001", 10, 100);
    waybill.Line("STK-002", 4, 250);
    CHECK(waybill.Save() || waybill.Tell());
    const TState before = Tables();
    TSampleDocument d(afSIrs), invoice;
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo number = "A00000000000001";
    // Both documents need the parameters: the first for keeping the waybill when it is billed, the
    // second for handing a line back to it on saving.
    d.fat.Prm.IrsSaklansin = invoice.fat.Prm.IrsSaklansin = invoice.fat.Prm.IrsaliyeParcalama = 'E';
    CHECK((d.Load("0000000000000W1") && d.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0)) || d.Tell());
    CHECK(
        (invoice.Load("A00000000000001") && invoice.fat.FGnlKalemler.KalemSil(1) && invoice.Save()) || invoice.Tell());
    Expect("goods",
        "select string_agg(trim_scale(top_cikis_mik)::text,',' order by stok_kodu) from stokph where depo_kodu=1 and "
        "top_cikis_mik<>0",
        "10,4");
    // The invoice has the first line left, and the second is back under 3 with its four pieces.
    // What is billed stays with the waybill under A with quantity 0, so it moves no goods of its
    // own.
    Expect("open again",
        "select string_agg(concat_ws(' ',ftirsip,stok_kodu,trim_scale(sthar_gcmik)),',' order by ftirsip,stok_kodu) "
        "from fatuirs join sthar on fisno=fatirs_no and sthar_ftirsip=ftirsip",
        "1 STK-001 10,3 STK-002 4,A STK-001 0");
    // The waybill must be whole again, though its two lines were in different places before.
    Cancel("line given up", afSFat, "A00000000000001", before);
    CHECK((waybill.Load("0000000000000W1") && waybill.fat.Iptal(nullptr, true, false, true, fiDefault))
        || waybill.Tell());
}

// In bulk the rows of a waybill become those of the invoice, and of one invoice only.
static void RowsTakenOver()
{
    const TState before = Tables();
    TSampleDocument waybill(afSIrs);
    waybill.Head("W1");
    waybill.Line("STK-001", 10, 100);
    waybill.Line("STK-002", 4, 250);
    CHECK(waybill.Save() || waybill.Tell());
    // The query ends with the table, so that a condition can be appended to it below. The keys are
    // read while the rows still belong to the waybill.
    const QString keys = "select string_agg(inckeyno::text,',' order by sira) from sthar", rows = Value(keys);
    // Makes an invoice of the line objects of the waybill, which still have the keys of their
    // rows. Saved as a bulk correction, it changes these rows instead of adding new ones.
    const auto bill = [&](TSampleDocument& invoice, const char* number) {
        invoice.Head(number);
        for (const auto& line : waybill.fat.FGnlKalemler.KlmList())
            invoice.fat.FGnlKalemler.KalemEkleDuzelt(*line, nullptr, true);
        invoice.fat.Flagler += fgTopluFat;
        invoice.fat.Flagler += fgDuzeltme;
        return invoice.Save();
    };
    TSampleDocument first, second;
    CHECK(bill(first, "A00000000000001") || first.Tell());
    // The second invoice uses the same keys after the first has taken the rows. It has to be
    // refused with the hint that they may be billed already, or one delivery would be billed
    // twice.
    CHECK(!bill(second, "A00000000000002") && second.errors.HataMesajiGetir().contains("faturalanmış olabilir"));
    Expect("the same rows", keys + " where sthar_ftirsip='1' and fisno='A00000000000001'", rows);
    Expect("goods leave once",
        "select string_agg(trim_scale(top_cikis_mik)::text,',' order by stok_kodu) from stokph where depo_kodu=1 and "
        "top_cikis_mik<>0",
        "10,4");
    Expect("owed", "select trim_scale(sum(borc))::text from cahar", "2400");
    // The rows went to the invoice, but the header of the waybill is still there. It is deleted by
    // hand so that the cancellation can end in the empty state.
    CHECK(waybill.fat.HeaderRows.UstBilgileriSil(false, nullptr));
    Cancel("rows taken over", afSFat, "A00000000000001", before);
}

// An invoice is typed line by line from a waybill that stays.
static void TypedFromWaybill()
{
    // Takes a quantity from a waybill line and gives it back while the invoice is still being
    // typed. The invoice is never saved, so the tables show only what this does to the waybill.
    const TState nothing = Tables();
    TSampleDocument waybill(afSIrs);
    waybill.Head("W1");
    waybill.Line("STK-001", 10, 100);
    CHECK(waybill.Save() || waybill.Tell());
    const TState before = Tables();
    TSampleDocument d;
    d.Head("A00000000000001");
    d.Line("STK-001", 6, 100);
    TGnlKalem& line = *d.fat.FGnlKalemler.GetKalem(0);
    line.Irsaliyeno = "0000000000000W1";
    line.Stra_IrsKont = 1;
    TXQuery q, none;
    // A new quantity replaces the former one: what the line holds is given back first, then the
    // new quantity is taken. Irs_Inckeyno is 0 as long as it holds nothing. The fourth argument
    // tells the two apart, false for giving back and true for taking.
    const auto take = [&](double quantity, double free) {
        CHECK(line.Irs_Inckeyno == 0
            || d.fat.Waybills.IrsaliyeKalemSaklaGeriAl(nullptr, line, false, false, afSIrs, q, false, none));
        line.STra_GCMIK = quantity;
        line.STra_MALFISK = free;
        return d.fat.Waybills.IrsaliyeKalemSaklaGeriAl(nullptr, line, false, true, afSIrs, q, false, none);
    };
    struct TTake {
        double quantity, free;
        const char* expected;  // pieces that are open, and held, of each row, and how many of them are free
    };
    // Of ten pieces six are held and four stay open; after a change to two it is 8 and 2. At ten
    // the open row vanishes, and twelve get no more than those ten. Four and one free make five
    // held, none of them as free.
    for (const auto& [quantity, free, expected] : {TTake{6, 0, "3 4 0 0,E 0 6 0"}, {2, 0, "3 8 0 0,E 0 2 0"},
             {10, 0, "E 0 10 0"}, {12, 0, "E 0 10 0"}, {4, 1, "3 5 0 0,E 0 5 0"},  // the waybill has none that are free
             {3, 0, "3 7 0 0,E 0 3 0"}}) {
        CHECK(take(quantity, free));
        Expect("taken",
            "select string_agg(concat_ws(' ',sthar_ftirsip,trim_scale(sthar_gcmik),trim_scale(f_yedek3),"
            "trim_scale(sthar_malfisk+coalesce(f_yedek4,0))),',' order by sthar_ftirsip) from sthar",
            expected);
    }
    // Writes the number of an invoice into the open header of the waybill; an empty string becomes
    // null.
    const auto billedBy = [](const char* invoice) {  // what is open of it, without its lines
        NeededSession().Connection().run(
            "update tblfatuirs set s_yedek1=nullif($1,'') where ftirsip='3'", {std::string(invoice)});
    };
    billedBy("A00000000000002");
    CHECK(d.fat.Waybills.IrsaliyeKalemSaklaGeriAl(nullptr, line, false, false, afSIrs, q, false, none)
        && line.Irs_Inckeyno == 0);
    // Giving back removes the header of what was held, but the mark of the other invoice has to
    // survive on the open one.
    Expect("still billed by another invoice", "select ftirsip||s_yedek1 from tblfatuirs", "3A00000000000002");
    // The mark was set by hand and must be gone before the comparison.
    billedBy("");
    Same("typed and given back", before);
    line.Stra_IrsKont = 7;
    CHECK(
        !d.fat.Waybills.IrsaliyeKalemSaklaGeriAl(nullptr, line, false, true, afSIrs, q, false, none));  // no such line
    Cancel("waybill", afSIrs, "0000000000000W1", nothing);
}

// What is open of an order, and which documents belong to it.
static void OpenOrders()
{
    TSampleDocument order(afSSip);
    order.First("S00000000000001");
    order.fat.FGnlKalemler.GetKalem(0)->STra_MALFISK = 2;
    CHECK(order.Save() || order.Tell());
    TSampleDocument d(afSSip);
    CHECK(d.Load("S00000000000001"));
    // Delivers the first line in part, four and one free of ten and two, the second in full, and
    // the third not at all, since kfSil leaves it out.
    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 4;
    d.fat.FGnlKalemler.GetKalem(0)->STra_MALFISK = 1;
    d.fat.FGnlKalemler.GetKalem(2)->KalemFlag += kfSil;
    TFaturaDocNumber next(&d.errors);
    TXQuery q;
    CHECK(d.fat.Sip_IrsFat(afSIrs, "W1", &next, Today(), {}, q, true) || d.Tell());

    TSampleDocument reader;
    // Shows a line as its number, the ordered quantity plus free pieces, and then what is already
    // used of both. The last pair grows with deliveries, so "4+1" means that four and one have
    // gone, not that they are left. The query is a copy, in which the order number is filled in.
    const auto lines = [&](TSipKalanSorgu wanted) {
        QStringList shown;
        wanted.GnlSipNo = "S00000000000001";
        for (const TSipKalanKalem& line : reader.fat.Sources.SipTesKalMikGetir(wanted))
            shown += QString("%1 %2+%3 %4+%5")
                         .arg(line.KontNo)
                         .arg(line.Miktar)
                         .arg(line.MalFazlasi)
                         .arg(line.KalanMiktar)
                         .arg(line.KalanMalFazlasi);
        return shown.join(", ");
    };
    CHECK(lines({}) == "1 10+2 4+1, 2 4+0 4+0, 3 5+0 0+0");
    // With TesMik only lines with a delivery are listed, so the third is missing. A different
    // customer or a purchase order finds nothing.
    CHECK(lines({.TesMik = true}) == "1 10+2 4+1, 2 4+0 4+0" && lines({.StokKod = "STK-003"}) == "3 5+0 0+0"
        && lines({.CariKod = "120002"}).isEmpty() && lines({.SipAltFat = afASip}).isEmpty());
    NeededSession().Connection().run("insert into tblsevktra (tip,sipno,sipkont,belgeno,sira,miktar,malfisk) values "
                                     "(1,'S00000000000001',3,'D1',1,3,0),(3,'D1',1,'Y1',1,1,0)");
    NeededSession().Connection().run("update tblsevktra set irsflag=1 where tip=3");
    // Three pieces are dispatched, and one of them is on a waybill already, so two count as used.
    CHECK(
        lines({.StokKod = "STK-003"}) == "3 5+0 2+0" && reader.fat.Sources.SipariseBagliSevkVar(q, "S00000000000001"));
    NeededSession().Connection().run("update tblsevktra set sipkont=1, miktar=4, malfisk=1 where tip=1");
    // Four pieces with one free, less the one on a waybill, come on top of the four and one
    // delivered: 4+2 and 1+1.
    CHECK(lines({.StokKod = "STK-001"}) == "1 10+2 6+2");  // 3 wait, and one of them is free
    NeededSession().Connection().run("delete from tblsevktra");

    TGnlKalem line;
    // The search by stock finds the order only through lines that have something open: six of the
    // first, nothing of the second, the whole third.
    for (const auto& [stock, open] : {std::pair("STK-001", true), {"STK-002", false}, {"STK-003", true}}) {
        line.STra_KOD = stock;
        CHECK(reader.fat.Sources.SiparisBul(q, afSSip, {}, "120001", false, {}, true, false, &line) == open);
    }
    const auto waybillFound = [&] {
        return reader.fat.Sources.SiparisBul(q, afSIrs, {}, "120001", true, {}, true, false, nullptr);
    };
    CHECK(!waybillFound());  // its user has not confirmed it yet
    // An empty update_kodu marks the waybill as confirmed, and from then on it is found.
    NeededSession().Connection().run("update tblfatuirs set update_kodu=null where fatirs_no='0000000000000W1'");
    CHECK(waybillFound() && !reader.fat.Sources.SiparisBul(q, afSSip, {}, "120002", false, {}, true, false, nullptr));
    CHECK(reader.fat.Sources.SiparisKontrol(true, '2', true) && !reader.fat.Sources.SiparisKontrol(true, '1', true)
        && !reader.fat.Sources.SiparisKontrol(true, '3', false));
    for (const auto& [kind, number] : {std::pair(afSIrs, "0000000000000W1"), {afSSip, "S00000000000001"}}) {
        TSampleDocument last(kind);
        CHECK((last.Load(number) && last.fat.Iptal(nullptr, true, false, true, fiDefault)) || last.Tell());
    }
}

// Costs of 150 on goods for 1000: every price is raised by the same share, and the value of the goods itself is no
// cost.
static void ImportCosts()
{
    // 50 pieces at 2 dollars and a rate of 10 are worth 1000. The costs of 100 and 50 add 15 %;
    // the 999 must stay out. The second round has no value to share the costs by, so prices stay
    // as they are instead of being divided by zero.
    for (const double value : {1000.0, 0.0}) {
        TSampleDocument d;
        d.Line("STK-001", 50, 0);
        d.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = 2;
        TIthalat& import = d.fat.Ust.Ithalat;
        import.TLFob = value;
        import.Kur = 10;
        import.Tutar.items = {100, 50, 0, 0, 0, 999};
        // The costs are written into the copies that are made here. The typed line keeps its 2
        // dollars, as the check of GetKalem shows, while the copy has 2.3.
        d.fat.FGnlKalemler.KalemBackUp();
        d.fat.Totals.Ithalat_Dagit();
        const TGnlKalem& line = *d.fat.FGnlKalemler.GetYedekKalem(0);
        const double factor = value ? 1.15 : 1;
        CHECK(std::fabs(line.STra_NF - 20 * factor) < 1e-9 && line.Yed_Bf == 20
            && std::fabs(line.STra_DOVFIAT - 2 * factor) < 1e-9 && d.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT == 2);
        // The 150 stand in the header in both rounds, even where they could not be shared out, and
        // the total stays the bare value of the goods.
        CHECK(d.fat.Ust.Fat_AltM[1] == 150 && d.fat.Ust.GenelToplam == value && d.fat.Ek.Acik[8] == "0 0 999");
    }
    TSampleDocument withFree;  // the supplier gives one beside ten for 2 dollars each
    withFree.Line("STK-001", 10, 0);
    withFree.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = 2;
    withFree.fat.FGnlKalemler.GetKalem(0)->STra_MALFISK = 1;
    withFree.fat.Ust.Ithalat = {.Fob = 20, .TLFob = 200, .Kur = 10};
    withFree.fat.FGnlKalemler.KalemBackUp();
    withFree.fat.Totals.Ithalat_Dagit();
    const TUstBilgiler& header = withFree.fat.Ust;
    // Eleven pieces arrive for 200, so each costs 200/11. The gross amount counts the free one, 11
    // times 20, and a discount of 20 takes it off again.
    CHECK(std::fabs(withFree.fat.FGnlKalemler.GetYedekKalem(0)->STra_NF - 200 / 11.0) < 1e-9 && header.BrutTutar == 220
        && header.MFaz_IskT == 20 && header.GenelToplam == 200);
}

// A supplier abroad is owed no VAT: the customs take it. Without its invoice the waybill is as it was.
static void ImportedGoods()
{
    TSampleDocument import(afAIrs);
    import.Head("W1", "320001");
    import.Line("STK-001", 10, 100);
    import.fat.Ust.Tipi = ftIhracat;
    CHECK(import.Save() || import.Tell());
    const TState before = Tables();
    TSampleDocument d(afAIrs);
    d.fat.Prm.IrsSaklansin = 'E';
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo number = "A1";
    CHECK((d.Load("0000000000000W1") && d.fat.Irs_Fat(number, afAFat, &next, Today(), Today(), false, 0)) || d.Tell());
    // The goods are worth 1000, and the supplier is owed just that. VAT of 20 % would have made it
    // 1200.
    Expect("owed", "select trim_scale(kdv)||' '||trim_scale(geneltoplam) from fatuirs where ftirsip='2'", "0 1000");
    Cancel("import", afAFat, "0000000000000A1", before);
    CHECK((import.Load("0000000000000W1") && import.fat.Iptal(nullptr, true, false, true, fiDefault)) || import.Tell());
}

// Serial numbers go with the goods, and goods for export stay what they are.
static void SerialsAndExport(const db::TestDatabase& database)
{
    // Serial tracking is switched on before the login, so that the new session starts with it.
    // This function leaves its waybill W1 and the switch behind; main therefore calls it after the
    // functions that use that number.
    NeededSession().Connection().run("update tblparam set seri_takibi='E'");
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    TSampleDocument waybill(afSIrs);
    waybill.Head("W1");
    waybill.Line("STK-001", 1, 100);
    // Nothing is delivered of this line. Its five pieces are only noted as export, and that
    // quantity has to survive the way to the invoice and back.
    waybill.Line("STK-002", 0, 100);
    waybill.fat.FGnlKalemler.GetKalem(1)->Stra_Exportmik = 5;
    CHECK(waybill.Save() || waybill.Tell());
    NeededSession().Connection().run(
        "insert into tblseritra (sube_kodu,stok_kodu,seri_no,gckod,belgeno,miktar,stra_inc) select "
        "0,stok_kodu,'SN1','C',fisno,1,inckeyno from tblsthar where sira=1");
    const TState before = Tables();
    // Follows the serial number to the row it hangs on and shows its own document number beside
    // the kind of that row. Both must change together.
    const QString place =
        "select s.belgeno||' '||l.sthar_ftirsip from tblseritra s join tblsthar l on l.inckeyno=s.stra_inc";
    TSampleDocument d(afSIrs);
    d.fat.Prm.IrsSaklansin = 'E';
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo number = "A1";
    CHECK((d.Load("0000000000000W1") && d.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0)) || d.Tell());
    Expect("serial", place, "0000000000000A1 1");
    Cancel("serial and export", afSFat, "0000000000000A1", before);

    // They return with a line that the invoice gives up. Cells that were filled for the invoice go to the waybill when
    // it is cancelled.
    const QString cells = "select string_agg(d.depoharfisno||' '||l.sthar_ftirsip||' '||l.stok_kodu, ',' order by "
                          "l.stok_kodu) from tbldephar d join tblsthar l on l.inckeyno=d.stharinc";
    // Puts a cell on the line of a stock, of the waybill with kind "3" or of the invoice with "1".
    const auto fill = [](const char* stock, const char* kind) {
        NeededSession().Connection().run("insert into tbldephar (depoharfisno,stharinc) select fisno,inckeyno from "
                                         "tblsthar where stok_kodu=$1 and sthar_ftirsip=$2",
            {stock, kind});
    };
    fill("STK-001", "3");
    TSampleDocument again(afSIrs), invoice;
    again.fat.Prm.IrsSaklansin = invoice.fat.Prm.IrsSaklansin = invoice.fat.Prm.IrsaliyeParcalama = 'E';
    number = "A2";
    CHECK((again.Load("0000000000000W1") && again.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || again.Tell());
    // This cell is filled only after the billing, so the waybill never knew of it.
    fill("STK-002", "1");
    CHECK(
        (invoice.Load("0000000000000A2") && invoice.fat.FGnlKalemler.KalemSil(0) && invoice.Save()) || invoice.Tell());
    // The invoice gave up its first line, and the serial number is with the waybill again, by
    // number and by row.
    Expect("serial of a line given up", place, "0000000000000W1 3");
    // The first cell went back with its line; the second is still on the invoice.
    Expect("cell of a line given up", cells, "0000000000000W1 3 STK-001,0000000000000A2 1 STK-002");
    CHECK(invoice.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || invoice.Tell());
    Expect("cells", cells, "0000000000000W1 3 STK-001,0000000000000W1 3 STK-002");
}

// Six of ten lamps are billed, and then their waybill gets the day before: they left on that, too.
static void DayPutRight()
{
    // Three copies of one waybill: the one typed, the one loaded before the billing for the part,
    // and the one loaded after it with what is left.
    TSampleDocument waybill(afSIrs), part(afSIrs), rest(afSIrs);
    waybill.Head("W1");
    waybill.Line("STK-001", 10, 100);
    CHECK((waybill.Save() || waybill.Tell()) && part.Load("0000000000000W1"));
    part.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 6;
    TFaturaDocNumber next(&part.errors);
    TGnlFatNo number = "A00000000000001", slip;
    TXQuery q;
    CHECK(part.fat.IrsParcali_Fat(afSFat, number, &next, Today(), slip, q) || part.Tell());
    CHECK(rest.Load("0000000000000W1"));
    rest.fat.Ust.Tarih = Today().addDays(-1);
    CHECK(rest.Save() || rest.Tell());
    // The invoice line has a date of its waybill, which must follow the correction: one day before
    // today.
    Expect("the day of its goods",
        "select (current_date-irsaliye_tarih::date)::text from sthar where sthar_ftirsip='1'", "1");
    for (const auto& [kind, document] : {std::pair(afSFat, "A00000000000001"), {afSIrs, "0000000000000W1"}}) {
        TSampleDocument d(kind);
        CHECK((d.Load(document) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
    }
}

// Customs hold five lamps, and two more are given away. Three of them go on an invoice, one of those for nothing.
static void PartThatCustomsHold()
{
    const TState nothing = Tables();
    TSampleDocument waybill(afSIrs), part(afSIrs);
    waybill.Head("W1");
    waybill.Line("STK-001", 0, 100);
    // The ordinary quantity is zero; what the line has are the five that are held and the two free
    // ones.
    waybill.fat.FGnlKalemler.IlkKalem()->Stra_Exportmik = 5;
    waybill.fat.FGnlKalemler.IlkKalem()->STra_MALFISK = 2;
    CHECK(waybill.Save() || waybill.Tell());
    CHECK(part.Load("0000000000000W1"));
    part.fat.FGnlKalemler.IlkKalem()->Stra_Exportmik = 2;
    part.fat.FGnlKalemler.IlkKalem()->STra_MALFISK = 1;
    TFaturaDocNumber next(&part.errors);
    TGnlFatNo number = "A00000000000001", slip;
    TXQuery q;
    CHECK(part.fat.IrsParcali_Fat(afSFat, number, &next, Today(), slip, q) || part.Tell());
    // concat_ws leaves nulls out, so the rows have different lengths. Open are 1 in the stock, 3
    // held and 1 free. The part under E has no quantities of its own; it notes 3 pieces in all, 1
    // free and 2 held.
    const QString rows = "select string_agg(concat_ws(' ',sthar_ftirsip,trim_scale(sthar_gcmik),trim_scale(exportmik),"
                         "trim_scale(sthar_malfisk),trim_scale(f_yedek3),trim_scale(f_yedek4),trim_scale("
                         "sakliexportmik)),',' order by sthar_ftirsip) from sthar where fisno like '%W1'";
    Expect("in the stock, held, free; and of the part", rows, "3 1 3 1 0,E 0 0 0 3 1 2");
    TSampleDocument invoice;
    CHECK((invoice.Load("A00000000000001") && invoice.fat.Iptal(nullptr, true, false, true, fiFromDorbex))
        || invoice.Tell());
    // 3 and 2 held make five, 1 and 1 free make two, and the row under E is gone.
    Expect("whole again", rows, "3 2 5 2 0");
    Cancel("waybill that customs hold", afSIrs, "0000000000000W1", nothing);
}

// Goods are bought: what is requested is ordered, received and billed.
static void Bought()
{
    // The purchase side of WholeChain in shorter form: the request becomes an order without an
    // offer, and only the end of the cancellations is compared, not each state between.
    const TState nothing = Tables();
    TSampleDocument request(afAlTalep);
    request.First("T1");
    CHECK(request.Save() || request.Tell());
    const auto step = [](TAltFat from, const char* number, auto convert) {
        TSampleDocument d(from);
        TFaturaDocNumber next(&d.errors);
        d.fat.Prm.IrsSaklansin = 'E';
        CHECK((d.Load(number) && convert(d.fat, &next)) || d.Tell());
    };
    step(afAlTalep, "0000000000000T1",
        [](TGnlFat& d, auto* n) { return d.TalepTeklifDonustur(afASip, "S1", n, Today(), {}, true); });
    TXQuery q;
    step(afASip, "0000000000000S1",
        [&](TGnlFat& d, auto* n) { return d.Sip_IrsFat(afAIrs, "W1", n, Today(), {}, q, true); });
    TSampleDocument waybill(afAIrs);
    CHECK((waybill.Load("0000000000000W1") && waybill.Save()) || waybill.Tell());
    TGnlFatNo number = "A1";
    step(afAIrs, "0000000000000W1",
        [&](TGnlFat& d, auto* n) { return d.Irs_Fat(number, afAFat, n, Today(), Today(), false, 0); });
    // Purchases come in, so the quantities are in the first sum and nothing has left.
    Expect("received",
        "select string_agg(concat_ws(' ',stok_kodu,trim_scale(top_giris_mik),trim_scale(top_cikis_mik)),',' order by "
        "stok_kodu) from stokph where sube_kodu=0 and depo_kodu=1 and top_giris_mik<>0",
        "STK-001 10 0,STK-002 4 0,STK-003 5 0");
    // The supplier is on the credit side: the debit is 0 and the credit above it, printed as t.
    Expect("owed to them", "select string_agg(concat_ws(' ',hareket_turu,trim_scale(borc),alacak>0),',') from cahar",
        "B 0 t");
    for (const auto& [kind, made] : {std::pair(afAFat, "0000000000000A1"), {afAIrs, "0000000000000W1"},
             {afASip, "0000000000000S1"}, {afAlTalep, "0000000000000T1"}}) {
        TSampleDocument d(kind);
        const ProgramScope program(KindProgram(kind));
        CHECK((d.Load(made) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
    }
    Same("bought", nothing);
}

// An invoice with lines of its own names the waybills that it bills. They no longer move goods, nor deliver their
// order.
static void Linked()
{
    // Switched on before the first snapshot, so it is part of the state that the end is compared
    // with.
    WriteSetting("FATURA", "IRSBAGLAVESIL", "E");
    const TState nothing = Tables();
    TSampleDocument order(afSSip);
    order.Head("S9");
    order.Line("STK-001", 10, 100);
    CHECK(order.Save() || order.Tell());
    const auto delivered = [](const char* what, const char* pieces) {
        Expect(what, "select trim_scale(firma_dovtut)::text from sipatra where fisno='0000000000000S9'", pieces);
    };
    for (const char* number : {"W1", "W2"}) {
        TSampleDocument waybill(afSIrs);
        waybill.Head(number);
        waybill.Line("STK-001", 5, 100);
        // Both waybills deliver five of the ten pieces on the one line of the order, which ties
        // them to it.
        const TGnlKalemPtr& line = waybill.fat.FGnlKalemler.KlmList()[0];
        line->STra_SIPNUM = "0000000000000S9";
        line->STra_SIPKONT = 1;
        CHECK(waybill.Save() || waybill.Tell());
    }
    const TState before = Tables();
    const QString goods = "select trim_scale(sum(top_cikis_mik))::text from stokph where depo_kodu=1";
    TSampleDocument d;
    d.Head("A00000000000001");
    d.Line("STK-001", 4, 90);
    d.Line("STK-001", 6, 90);
    // The invoice has 4 and 6 pieces of its own and names two waybills of 5. Ten must have left in
    // the end; without the link it would be twenty.
    d.fat.Waybills.YeniIrsListe = {"0000000000000W1", "0000000000000W2"};
    CHECK(d.Save() || d.Tell());
    Expect("linked", goods, "10");
    delivered("by the invoice", "10");
    TSampleDocument edited;
    CHECK(edited.Load("A00000000000001"));
    // Saving has to know which waybills were linked before, since it compares the two lists to
    // find those that were let go.
    edited.fat.Waybills.EskiIrsListe = d.fat.Waybills.YeniIrsListe;
    edited.fat.Waybills.YeniIrsListe = {"0000000000000W1"};
    CHECK(edited.Save() || edited.Tell());
    // The ten of the invoice and the five of the second waybill, which moves its goods again.
    Expect("one let go", goods, "15");
    // Five by the waybill that was let go, and six by the second line of the invoice.
    delivered("by the waybill again, and by a line of the invoice", "11");
    Cancel("linked", afSFat, "A00000000000001", before);
    for (const char* number : {"0000000000000W1", "0000000000000W2"}) {
        TSampleDocument waybill(afSIrs);
        CHECK((waybill.Load(number) && waybill.fat.Iptal(nullptr, true, false, true, fiDefault)) || waybill.Tell());
    }
    Cancel("its order", afSSip, "0000000000000S9", nothing);
}

// An offer of one customer becomes the order of another one.
static void ForAnotherCustomer()
{
    TSampleDocument offer(afSatTeklif);
    offer.First("O1");
    // A contract number on the header and on a line, which belongs to the customer of the offer.
    offer.fat.Ust.BaglantiNo = offer.fat.FGnlKalemler.IlkKalem()->BaglantiNo = 7;
    CHECK(offer.Save() || offer.Tell());
    // Returns the result without telling errors, because the first call is expected to fail. Both
    // calls use the number S1, so the refused one must not have used it up.
    const auto order = [](const char* customer) {
        TSampleDocument d(afSatTeklif);
        TFaturaDocNumber next(&d.errors);
        CHECK(d.Load("0000000000000O1"));
        return d.fat.TalepTeklifDonustur(afSSip, "S1", &next, Today(), customer, true);
    };
    // This mark on the new customer blocks the order; the same call succeeds once it is cleared.
    NeededSession().Connection().run("update tblcasabit set c_yedek1='B' where cari_kod='120002'");
    CHECK(!order("120002"));
    NeededSession().Connection().run("update tblcasabit set c_yedek1=null");
    CHECK(order("120002"));
    Expect("contract of the other", "select count(*)::text from tblsipamas where cari_kodu='120002' and bag_tutar<>7",
        "1");
}

// The functions share one database and mostly clean up after themselves, but their order matters:
// IntoWarehouse inserts the expense that WorthTheirCost needs, and SerialsAndExport leaves
// documents behind and so comes near the end. The exit code is the number of failures, zero when
// everything agrees.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    WholeChain();
    Bought();
    LabelOfLine();
    InParts();
    DayPutRight();
    PartThatCustomsHold();
    // Gets the database because it logs in again for each of its threads; SerialsAndExport does
    // the same for its own session.
    TwoUsers(database);
    AsStockAllows();
    WithheldInParts();
    WithheldInOtherWays();
    IntoWarehouse();
    WorthTheirCost();
    RenewedTerms();
    OwedWaybills();
    LineGivenUp();
    RowsTakenOver();
    TypedFromWaybill();
    OpenOrders();
    ImportCosts();
    ImportedGoods();
    Linked();
    SerialsAndExport(database);
    ForAnotherCustomer();
    return failures;
}
