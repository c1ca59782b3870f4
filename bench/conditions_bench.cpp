// Round trips of conditions, variants and own fields: they must not grow with the document.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/conditions/customer_terms.h"
#include "module/conditions/dialogs/combination_form.h"
#include "module/conditions/line_terms.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "platform/database/test_database.h"
#include <QElapsedTimer>

// Counts the calls to the server while conditions, card prices, combinations and own fields are
// worked on, and checks that a larger document needs no more of them than a small one. Trips does
// the counting around a piece of work and returns the number, which main compares with that of a
// smaller or plainer case. The cards and conditions are inserted first, because the sample
// invoices refer to them. One comparison by time, repricing before a save, stands in between.
static int Trips(const char* what, const auto& work)
{
    const db::ServerCalls heard;
    QElapsedTimer timer;
    timer.start();
    work();
    std::printf("%-50s %3zu round trips %6lld ms\n", what, heard.texts.size(), timer.elapsed());
    return int(heard.texts.size());
}

// Builds an unsaved invoice with lines K1 to Kn, under condition BAYI and with its dates set to
// that of the document. main must have inserted the cards and the condition's rows, which go up to
// K400.
static std::unique_ptr<TSampleDocument> DealersInvoice(int count)
{
    auto d = std::make_unique<TSampleDocument>();
    d->Head("B");
    d->fat.Ust.KosulKodu = "BAYI";
    d->fat.Ust.KosulTarihi = d->fat.Ust.FiyatTarihi = d->fat.Ust.Tarih;
    for (int i = 1; i <= count; i++)
        d->Line(qPrintable(QString("K%1").arg(i)), i, 100);
    return d;
}

static void Reprice(TGnlFat& invoice)
{
    TCustomerTerms(invoice, invoice.Ust).FollowLines(Occasion::CorrectionOfTyped);
    // 7 is the value that main gives BAYI for each of its cards. Finding it on the last line shows
    // that the terms were applied down to the end and that the count is of real work.
    CHECK(invoice.FGnlKalemler.KlmList().back()->STra_SatIsk == 7);
}

// Loads into a new document each time, so nothing is left over in it from an earlier load.
static int Loading(const char* what, const QString& number)
{
    TSampleDocument d;
    return Trips(what, [&] { CHECK(d.Load(qPrintable(number))); });
}

int main()
{
    db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const auto run = [&](std::initializer_list<const char*> statements) {
        for (const char* sql : statements)
            session->Connection().run(sql);
    };

    // The cards are copies of STK-001 with another code: jsonb_populate_record replaces stok_kodu
    // and keeps the other columns.
    run({"insert into tblstsabit select (jsonb_populate_record(s, jsonb_build_object('stok_kodu','K'||n))).* from "
         "tblstsabit s, generate_series(1,400) n where stok_kodu='STK-001'",
        "insert into tblstsabitek select (jsonb_populate_record(s, jsonb_build_object('stok_kodu','K'||n))).* from "
        "tblstsabitek s, generate_series(1,400) n where stok_kodu='STK-001'",
        "insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,listefiati,degeri) select 'BAYI',date "
        "'2020-01-01','K'||n,1,7 from generate_series(1,400) n"});
    const auto small = DealersInvoice(10), large = DealersInvoice(400);
    const int few = Trips("repricing 10 lines", [&] { Reprice(small->fat); });
    CHECK(Trips("repricing 400 lines", [&] { Reprice(large->fat); }) <= few);
    const auto notePrices = [](TGnlFat& invoice) {
        std::vector<TGnlKalem*> lines;
        // The lines are handed over together as plain pointers; the invoice goes on owning them.
        for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList())
            lines.push_back(line.get());
        NoteCardPrices(invoice, lines);
    };
    const int fewNoted = Trips("10 lines with the price of their cards", [&] { notePrices(small->fat); });
    CHECK(Trips("400 lines with the price of their cards", [&] { notePrices(large->fat); }) <= fewNoted);
    const auto save = [&](bool repriced) {
        // Each pass posts a copy, so large stays unsaved for the next one. The two sides differ by
        // the repricing and the ToplamOlustur after it.
        const auto copy = CopyOf(*large);
        if (repriced) {
            Reprice(copy->fat);
            copy->fat.ToplamOlustur();
        }
        Post(*copy);
    };
    failures += Compare(
        "400 lines repriced and saved, against saved", 2, 5, [&] { save(false); }, [&] { save(true); });

    run({"insert into tblesnoztra (ozkod,degerkod) select 'RENK','R'||n from generate_series(1,37) n",
        "insert into tblesnoztra (ozkod,degerkod) select 'BEDEN','B'||n from generate_series(1,47) n"});
    TForm::New<TfrmComb>(TCombinationRequest{"AYK-001"})->Free();  // rights and settings are read once
    CHECK(Trips("a list of 2,000 combinations", [] {
        auto* window = TForm::New<TfrmComb>(TCombinationRequest{"TSR-001"});
        window->Show();
        window->tbSabitGec->Click();
        // One row more than the 2,000 combinations. Without this check an empty list would pass
        // the limit of 10 with ease.
        CHECK(window->Page().Grid().RowCount() == 2001);
        window->Free();
    }) <= 10);

    const auto invoice = CopyOf(*Invoice(100));
    Post(*invoice);
    // Not compared with anything: it takes up what is read once, so that plain is the cost of a
    // repeated load.
    Loading("loading 100 lines, the first time", invoice->fat.Ust.FatIrs_No);
    const int plain = Loading("loading 100 lines", invoice->fat.Ust.FatIrs_No);
    // The column must exist before the inserts below, the last of which fills etiket_1 for each
    // row in tblsthar.
    RunAsProgram("alter table tblstharsahaek add column etiket_1 varchar(30)");
    run({"insert into tblurtyenialan (tip,alanadi,alantipi,baslik,componenttip,uzunluk) values "
         "(4,'ETIKET',1,'Etiket',1,30)",
        "insert into tblurtyenialantablo (tabloadi,tip,alanadi,aktif,gostersirasi) values "
        "('TBLSTHARSAHAEK_1',4,'ETIKET','E',1)",
        "insert into tblstharsahaek (refinckeyno,etiket_1) select inckeyno,'x' from tblsthar"});
    // Comes between the new definitions and the next load, because the loads above ran before
    // there were any own fields.
    ForgetParamQueries();
    Loading("the same with own fields, the first time", invoice->fat.Ust.FatIrs_No);
    // Two more round trips are allowed for the whole document, where reading the fields line by
    // line would take about 100.
    CHECK(Loading("the same with own fields", invoice->fat.Ust.FatIrs_No) <= plain + 2);
    return failures;
}
