// Received invoices and waybills become purchases of ORTAK.
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/documents/matches.h"
#include "module/edoc/engine/incoming/unbooked.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/edoc/engine/incoming/discounts.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/incoming/links.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/edoc/engine/incoming/new_account.h"
#include "module/edoc/engine/incoming/tests/received_samples.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/invoice/posting/tests/line_editor.h"
#include "module/stock/serials/serial_records.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include <future>
#include <random>

// Takes the reasons of all imports of this test, whether they run through TEfaturaManager or
// directly through TIncomingImport.
static THataForm errors;
// What the program told the user during the last TryImport(): main() appends the text of each
// question and message, and TryImport() puts what the manager calls missing behind them.
static QStringList told;

// Prints a difference and counts it, but goes on, so that one run shows all of them.
static void Same(const char* what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s instead of %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}
// Twelve significant digits without trailing zeros: 100.0 becomes "100", and the binary remainder
// of a sum such as 0.1 + 0.2 doesn't show.
static QString Numbers(std::initializer_list<double> numbers)
{
    QStringList texts;
    for (const double number : numbers)
        texts += QString::number(number, 'g', 12);
    return texts.join(' ');
}
// An import can say no in two ways: it throws a warning, whose text is answered here, or it
// returns nothing and leaves the reason in "errors". Nothing is answered when no warning came;
// other exceptions pass through.
static QString WarningOf(const std::function<void()>& work)
{
    try {
        work();
    } catch (const EKorvanWarning& warning) {
        return QString::fromUtf8(warning.what());
    }
    return {};
}
// Changes the parameters of purchases with a piece of SQL, in all rows of the table. The session
// keeps copies, so they are read anew. A setting stays in force for the tests that follow until
// somebody sets it back.
static void Purchases(const char* setting)
{
    edoc::Run(QString("update tblafatuprm set ") + setting);
    RefreshParamQuery(PRM_AFATURA);
    RefreshFatParams();
}

// Books a received invoice as a clerk would. It returns null when the import refuses, with the
// reason in "errors"; warnings go through to the caller.
static std::unique_ptr<TGnlFat> TryImport(const TSampleReceived& received)
{
    // Cleared before each import, so that a test may count the messages of that one alone.
    told.clear();
    TEfaturaManager manager;
    manager.HataForm = &errors;
    auto purchase = manager.EfaturaToFatura(received.envelope, received.key);
    if (!manager.Missing.isEmpty())
        told += manager.Missing;
    return purchase;
}
// Receives the invoice anew each time, so a test can change one sample and book it again as
// another invoice. It throws instead of returning null, which lets callers use the result
// unchecked.
static std::unique_ptr<TGnlFat> Import(const TSampleInvoice& invoice, const QString& number = {})
{
    auto purchase = TryImport(Receive(invoice.root, number));
    if (!purchase)
        throw std::runtime_error(errors.HataMesajiGetir().toStdString());
    return purchase;
}
static QString Stored(const TGnlFat& purchase)  // complete or not, total, rows of the account and of the ledger
{
    // "done 2584 1 true" is a complete purchase of 2584 with one row in the supplier's account and
    // rows in the ledger. An incomplete one has update_kodu 'Y' and is in neither: "open 1200 0
    // false". The ledger is searched for both numbers, his own and the official one.
    return Value(Sql("select case when update_kodu='Y' then 'open ' else 'done ' end||trim_scale(geneltoplam)||' '||"
                     "(select count(*) from tblcahar where belge_no=%1)||' '||"
                     "(select (count(*)>0)::text from tblmuhagec where belge_no in (%1, gib_fatirs_no)) from "
                     "tblfatuirs where fatirs_no=%1",
        QString(purchase.Ust.FatIrs_No)));
}
// Answers the columns of each line, joined by spaces, in the order of the lines. "columns" goes
// into the statement as SQL, and concat_ws leaves out what is null.
static QString LinesOf(const TGnlFat& purchase, const char* columns)
{
    return Value(Sql("select string_agg(concat_ws(' ', %2), ', ' order by sira) from tblsthar where fisno=%1",
        QString(purchase.Ust.FatIrs_No), SqlPiece{columns}));
}

// The plain case from end to end: header, lines and e-document rows, then the same invoice again,
// the same number of another year, and an e-archive invoice.
static void TheFirstInvoice()
{
    TSampleInvoice invoice;
    invoice.First();
    // Two due dates, 9 and 45 days ahead. The header below has to show 45, the one from the
    // payment terms.
    invoice.root.set("PaymentMeans/PaymentDueDate", QDate::currentDate().addDays(9));
    invoice.root.set("PaymentTerms/PaymentDueDate", QDate::currentDate().addDays(45));
    const TSampleReceived received = Receive(invoice.root, "DMF2026000000123");
    Purchases("kdv_dh='H'");  // typed prices include VAT; these do not
    const auto purchase = TryImport(received);
    Purchases("kdv_dh='E'");
    Same("saved", Stored(*purchase), "done 2584 1 true");
    // His own number has 15 places and the official one 16: the year goes and the rest is filled
    // with zeros, so DMF2026000000123 becomes DMF000000000123.
    Expect("header", "select concat_ws(' ', fatirs_no, gib_fatirs_no, cari_kodu, odemegunu) from tblfatuirs",
        "DMF000000000123 DMF2026000000123 320100 45");
    Same("lines", LinesOf(*purchase, "stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_kdv), depo_kodu"),
        "STK-001 10 20 1, STK-002 4 20 1, STK-003 5 10 1");
    // The number and the card have to stand in all the rows of the e-document, that of its
    // envelope included, not only in the purchase.
    Expect("its rows",
        "select concat_ws(' ', e.fatirs_no, e.cari_kodu, m.fatirs_no, m.cari_isim, z.cari_kodu) from tblefatura e "
        "join tblefatmas m on m.efatinckeyno=e.inckeyno join tblefatzarf z on z.zarfid=e.zarfid",
        "DMF000000000123 320100 DMF000000000123 Demo Ticaret A.Ş. 320100");
    CHECK(told.isEmpty());

    // The second attempt on the same e-invoice names the purchase that it has already become.
    CHECK(WarningOf([&] { TryImport(received); }).contains("daha önce DMF000000000123"));
    // Without its year this number would be DMF000000000123 again.
    const auto nextYear = Import(invoice, "DMF2027000000123");  // its number is taken; its official one stays
    Expect("both",
        "select string_agg(gib_fatirs_no, ' ' order by 1) from (select * from tblfatuirs order by tarih, "
        "gib_fatirs_no) f",
        "DMF2026000000123 DMF2027000000123");
    CHECK(nextYear->Ust.FatIrs_No != purchase->Ust.FatIrs_No);

    // An e-archive invoice has no envelope. It lies in a table of its own and is found by its key
    // there, hence the empty envelope and the last argument.
    const int key = edoc::Insert(
        "tblearsiv", {{"ftirsip", "2"}, {"gib_fatirs_no", "DMA2026000000001"}, {"xmlveri", invoice.root.toXml()}});
    const TIncomingImport job{errors, afAFat, GetFatParam(afAFat)};
    Same("e-archive", Stored(*job.EfaturaToFatura({}, key, {}, true)), "done 2584 1 true");
    CHECK(WarningOf([&] { job.EfaturaToFatura({}, key, {}, true); }).contains("daha önce"));
    // A document that doesn't exist is a warning, too, and no silent nothing.
    CHECK(WarningOf([&] { job.EfaturaToFatura("none", -1); }).contains("bulunamadı"));
}

// What DEMO's own builder writes comes to the same total here.
static void FromTheOtherCompany(const TTwoCompanies& companies)
{
    QByteArray xml;
    const QString number = QString("DMF%1000000900").arg(QDate::currentDate().year());
    {
        // The sale is saved and converted in the seller's session. When the scope ends, the
        // partner's session of main() is in force again, and the import below runs there.
        const SessionScope seller(companies.demo.get());
        TSampleDocument sale;
        sale.First("DMF000000000900");
        sale.Head("DMF000000000900", "120100");
        sale.fat.Ust.Gib_Fatirs_No = number;
        CHECK(sale.Save() || sale.Tell());
        xml = TDocumentConverter().Convert(
            "DMF000000000900", [](TBuiltDocument& built) { return built.Document.toXml(); });
    }
    // The same total as that of the sample which was written by hand for TheFirstInvoice().
    Same("bought", Stored(*TryImport(Receive(UblNode::FromXml(xml), number))), "done 2584 1 true");
}

// DEMO has sold, and its customer sends some of it back: each piece is credited once, by the invoice that it was on.
static void GoodsSentBack(const TTwoCompanies& companies)
{
    struct TGoods {
        const char* stock;
        double pieces, price;
    };
    using TGoodsList = std::vector<TGoods>;
    const QString year = QString::number(QDate::currentDate().year());
    // Turns an own number into the official one: DMF000000000951 keeps its letters and its last
    // nine digits, with the year between them.
    const auto official = [&](const QString& own) { return own.left(3) + year + own.right(9); };
    // Saves an invoice in the company whose session is in force and answers its XML. With
    // "returned" it is a return, and each line names that invoice by the number that it has in the
    // sender's books.
    const auto send = [&](const QString& own, const char* to, const TGoodsList& goods, const QString& returned = {}) {
        TSampleDocument sale;
        sale.Head(qPrintable(own), to);
        sale.fat.Ust.Gib_Fatirs_No = official(own);
        sale.fat.Ust.KDV_Dahilmi = false;
        sale.fat.Ust.Tipi = returned.isEmpty() ? ftAcik : ftIade;
        for (const TGoods& each : goods) {
            sale.Line(each.stock, each.pieces, each.price);
            sale.fat.FGnlKalemler.SonKalem()->KalemDetay.IadeFaturaNo = returned;
        }
        CHECK(sale.Save() || sale.Tell());
        return UblNode::FromXml(
            TDocumentConverter().Convert(own, [](TBuiltDocument& built) { return built.Document.toXml(); }));
    };
    const QString first = "DMF000000000951", second = "DMF000000000952", back = "ORF000000000951",
                  cheap = "DMF000000000957", dear = "DMF000000000958";
    // In force to the end of the function: here DEMO, the seller, receives. Only the block within
    // InPartner() runs in the books of the buyer.
    const SessionScope seller(companies.demo.get());
    const UblNode sold = send(first, "120100", {{"STK-001", 5, 90}});
    // The lamps are on the second line of this invoice, which is why a return of them is expected
    // below as "952 2".
    send(second, "120100", {{"STK-002", 4, 50}, {"STK-001", 2, 90}});
    send(cheap, "120100", {{"STK-002", 10, 50}});
    send(dear, "120100", {{"STK-002", 10, 100}});

    // The buyer names the purchase by the number that it has in his books.
    const UblNode sentBack = companies.InPartner([&] {
        // The buyer has to have the purchase in his books before he can send something of it back.
        const auto bought = TryImport(Receive(sold, official(first)));
        CHECK(bought);
        return send(back, "320100", {{"STK-001", 3, 90}}, bought->Ust.FatIrs_No);
    });
    // What leaves the buyer's company names the invoice as the seller knows it, though the buyer
    // had given his own number.
    Same("the seller's number", sentBack.text("BillingReference/InvoiceDocumentReference/ID"), official(first));
    // Enters a return and answers either the refusal or the state and total, followed by what each
    // line gives back: the last three digits of the invoice, its line, and the days between its
    // date and today.
    const auto enter = [&](const UblNode& invoice, const QString& number) {
        std::unique_ptr<TGnlFat> entered;
        const QString refused = WarningOf([&] { entered = TryImport(Receive(invoice, number)); });
        return !entered ? refused + errors.HataMesajiGetir()
                        : Stored(*entered).section(' ', 0, 1) + ": "
                + Value(Sql(
                    "select string_agg(concat_ws(' ', ltrim(right(iadefaturano, 3)), iadesirano, "
                    "iadefaturatarihi::date - current_date), ', ' order by sira) from tblsthar h join "
                    "tblkalemdetay d on d.refinckeyno=h.inckeyno and d.tablotipi=1 where fisno=%1 and iadefaturano<>''",
                    QString(entered->Ust.FatIrs_No)));
    };
    Same("three of five", enter(sentBack, official(back)), "done 324: 951 1 0");

    const struct {
        const char* what;
        QStringList named;
        TGoodsList goods;
        // The cases build on each other, since what one gives back is gone for the next. Invoice
        // 951 had 5 lamps: 3 went above, so 3 more are refused, and one more leaves one. "dearer
        // than sold" asks for 95 x 1.2 = 114, but of 5 x 90 x 1.2 = 540 already 432 are credited.
        const char* expected;
        const char* type = "IADE";
        // Of the VAT in per cent of the goods, what the return really asks for. Two lamps at 90
        // with 2 % come to 183.6.
        double vat = 20;
        // A part of the message that an incomplete return has to tell.
        const char* why = "";
    } cases[] = {
        {"three more", {first}, {{"STK-001", 3, 90}}, "5 var; başka iadelerle 3"},
        {"of two invoices", {first, second}, {{"STK-001", 1, 90}, {"STK-002", 4, 50}}, "done 348: 951 1 0, 952 1 0"},
        {"at two prices", {cheap, dear}, {{"STK-002", 3, 100}, {"STK-002", 2, 50}}, "done 480: 958 1 0, 957 1 0"},
        {"dearer than sold", {first}, {{"STK-001", 1, 95}}, "540,00 TL eder; başka iadelere 432,00", "YTBIADE"},
        {"one and two are left", {first, second}, {{"STK-001", 3, 90}}, "open 324: "},
        {"two of the second", {first, second}, {{"STK-001", 2, 90}}, "done 183.6: 952 2 0", "TEVKIFATIADE",
            2},  // nine tenths of the VAT were never paid
        {"one is left", {first, second}, {{"STK-001", 2, 90}}, "5 var; başka iadelerle 4", "YTBTEVKIFATIADE"},
        {"never sold with it", {first}, {{"STK-003", 1, 90}}, "open 108: ", "IADE", 20, "yeterince yok"},
        {"by a code of his", {first}, {{"HK9", 1, 90}}, "open 108: ", "IADE", 20, "stok kartı yok"},
        {"older than the books", {"DMF000000000001"}, {{"STK-001", 1, 90}}, "done 108: "},
    };
    // Numbers the returns from 960 on, so that none is taken for one that was entered before.
    for (int number = 960; const auto& each : cases) {
        TSampleInvoice invoice("TRY", "9876543217");
        invoice.root.set("InvoiceTypeCode", each.type);
        for (const QString& own : each.named)
            invoice.root.add("BillingReference").set("InvoiceDocumentReference/ID", official(own));
        double total = 0;
        for (const TGoods& goods : each.goods) {
            invoice.Line(goods.stock, goods.pieces, goods.price);
            total += goods.pieces * goods.price;
        }
        // The rate stays 20 while the amount follows the case. With 2 the invoice says 20 % and
        // states a tenth of that tax.
        invoice.Tax(invoice.root, "0015", "KDV", 20, total * each.vat / 100);
        invoice.Totals(total, total * (1 + each.vat / 100));
        const QString found = enter(invoice.root, official(QString("ORF000000000%1").arg(number++)));
        // A refusal is longer than what is compared, so it is enough that it speaks of other
        // returns and contains the expected part.
        if (found != each.expected && !(found.contains("başka iade") && found.contains(each.expected)))
            Same(each.what, found, each.expected);
        // Something is told for an incomplete return and for no other.
        CHECK(told.size() == QString(each.expected).startsWith("open") && told.join(' ').contains(each.why));
    }

    // They are worth what they had cost when they were sold, not what the customer gets for them.
    TSampleDocument purchase(afAFat);
    // Ten pieces bought at 50 give the goods a known cost, before five of them are sold at 90.
    purchase.Head("A951", "320100");
    purchase.Line("STK-005", 10, 50);
    CHECK(purchase.Save() || purchase.Tell());
    send("DMF000000000953", "120100", {{"STK-005", 5, 90}});
    for (const char* own : {"DMF000000000953", "DMF000000000001"}) {  // the second is older than the books
        TSampleInvoice invoice("TRY", "9876543217");
        invoice.root.set("InvoiceTypeCode", "IADE");
        invoice.root.add("BillingReference").set("InvoiceDocumentReference/ID", official(own));
        invoice.Line("STK-005", 3, 75);
        invoice.Totals(225, 270);
        // The customer gets 75 a piece, but the goods go back into the stock at 50, also where the
        // invoice that he names can't be found.
        Same("cost", LinesOf(*Import(invoice), "trim_scale(sthar_iaf)"), "50");
    }

    // He owes dollars, and gets them back at the rate of the sale, though both invoices were sent in lira.
    const char* const currency = "update tblcasabit set doviz_tipi=%1 where cari_kod='120100'";
    // The customer's account is kept in dollars from here on. The last lines of the function set
    // it back.
    edoc::Run(QString(currency).arg(1));
    Purchases("doviz_takip='E'");
    TSampleDocument inDollars;
    inDollars.Head("DMF000000000954", "120100");
    inDollars.fat.Ust.Gib_Fatirs_No = official("DMF000000000954");
    inDollars.fat.Ust.KDV_Dahilmi = false;
    inDollars.Line("STK-002", 5, 400);
    inDollars.fat.FGnlKalemler.SonKalem()->STra_DOVTIP = 1;
    // 400 lira are 13.33333 dollars, so the sale was made at a rate of 30.
    inDollars.fat.FGnlKalemler.SonKalem()->STra_DOVFIAT = 13.33333;
    CHECK(inDollars.Save() || inDollars.Tell());
    TSampleInvoice lira("TRY", "9876543217");
    lira.root.set("InvoiceTypeCode", "IADE");
    lira.root.add("BillingReference").set("InvoiceDocumentReference/ID", official("DMF000000000954"));
    lira.Line("STK-002", 2, 400);
    lira.Totals(800, 960);
    const auto credited = Import(lira);
    Same("dollars", Stored(*credited), "done 960 1 true");
    // The return was sent in lira and names no dollars. Its line takes the dollar price of the
    // sale.
    Same("of the sale", LinesOf(*credited, "sthar_dovtip, trim_scale(round(sthar_dovfiat, 8))"), "1 13.33333");
    // 960 lira at the rate of the sale, 30, are 32 dollars.
    Expect("of his account",
        Sql("select trim_scale(doviz_tutar) from tblcahar where belge_no=%1", QString(credited->Ust.FatIrs_No)), "32");
    Purchases("doviz_takip='H'");
    edoc::Run(QString(currency).arg(0));
}

// Whatever was sold: the buyer owes what the invoice asks for, and declares the VAT that it states.
static void WhatWasSentIsBooked(const TTwoCompanies& companies)
{
    // A fixed seed gives the same random numbers on each run, so that a difference in "invoice 17"
    // can be looked at again.
    std::mt19937 random(42);
    // From 0 to limit - 1. The limit has to be at least 1.
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    for (int n = 0; n < 80; n++) {
        // Starting at 100 keeps the last part at three digits, and so the numbers at 15 and 16
        // places.
        const QString own = QString("DMF000000000%1").arg(100 + n),
                      number = QString("DMF%1000000%2").arg(QDate::currentDate().year()).arg(100 + n);
        QByteArray xml;
        {
            const SessionScope seller(companies.demo.get());
            TSampleDocument sale;
            TUstBilgiler& header = sale.fat.Ust;
            // About one invoice in four is in dollars, and one in five has its line discounts as
            // amounts instead of rates.
            const bool dollars = below(4) == 0, amounts = below(5) == 0;
            // From 30 up to just below 45, with four decimals.
            const double rate = 30 + below(150000) / 10000.0;
            header.KDV_Dahilmi = below(3) == 0;
            // Invoice 7 has 300 lines, the others 1 to 8. TStatedTotals tolerates a hundredth for
            // each line, and small differences of many lines add up.
            for (int lines = n == 7 ? 300 : 1 + below(8); lines > 0; lines--) {
                static constexpr const char* kStocks[] = {"STK-001", "STK-002", "STK-003"};
                // Half of the quantities are whole, the others have two decimals. The discount is
                // an amount below one lira, or in half of the lines a rate below 40 %.
                sale.Line(kStocks[below(3)], below(2) ? 1 + below(300) : (100 + below(90000)) / 100.0,
                    (100 + below(99999)) / 100.0, amounts ? below(90) / 100.0 : below(2) * below(400) / 10.0);
                TGnlKalem& line = *sale.fat.FGnlKalemler.SonKalem();
                line.Isk_Flag = amounts ? itTutar : itOran;
                // A second discount of 5 % on about every fourth line, but not beside amounts.
                line.STra_SatIsk2 = amounts || below(4) ? 0 : 5;
                // One line in six has one to three pieces for nothing.
                line.STra_MALFISK = below(6) ? 0 : 1 + below(3);
                if (dollars) {
                    line.STra_DOVTIP = 1;
                    // The price was drawn as dollars. It has to be kept here before the next line
                    // replaces it with its worth in lira.
                    line.STra_DOVFIAT = line.STra_BF;
                    line.STra_BF = line.Yed_Bf = line.STra_BF * rate;
                }
            }
            sale.Head(qPrintable(own), "120100");
            header.Gib_Fatirs_No = number;
            header.DovizTip = dollars;
            header.DovBazTar = header.Tarih;
            // The first general discount is there in half of the invoices, the second in a third
            // and the third in a quarter, each below 9 %.
            for (int k = 1; k <= 3; k++)
                header.Gen_Isk[k].Oran = below(k + 1) ? 0 : below(90) / 10.0;
            const int rounding = std::min(2, sale.fat.FGnlKalemler.KalemAdedi());  // a kurus a line
            // In one invoice of three the seller corrects the VAT by hand, by at most one kurus
            // for a single line and two for more lines.
            sale.typedVat = below(3) ? 0 : (below(2 * rounding + 1) - rounding) / 100.0;
            if (below(3) == 0) {
                sale.fat.Prm.Yuvarlama = 2;
                // The rounding to whole lira needs the total, so that is worked out first. From
                // 1234.40 it takes 0.40 off.
                sale.fat.ToplamOlustur();
                header.Yuvarlama = RoundToDecimals(RoundToDecimals(header.GenelToplam, 0) - header.GenelToplam, 2);
            }
            CHECK(sale.Save() || sale.Tell());
            TDocumentConverter converter;
            converter.Param = &sale.fat.Prm;
            // An invoice in dollars is written in dollars or in lira, so that both kinds of XML
            // are read back.
            converter.DovizliDegerBasilsin = dollars && below(2);
            converter.KalemKumule = below(4) == 0;
            xml = converter.Convert(own, [](TBuiltDocument& built) { return built.Document.toXml(); });
        }
        const UblNode sent = UblNode::FromXml(xml);
        Purchases(below(2) ? "c_yedek12='3'" : "c_yedek12='H'");  // he rounds to whole lira himself, or does not
        const auto purchase = TryImport(Receive(sent, number));
        const QString name = QString("invoice %1").arg(n);
        if (!purchase) {
            // Without a purchase there is nothing to compare. The reason is printed, and the
            // remaining invoices still run.
            Same(qPrintable(name), errors.HataMesajiGetir(), "a purchase");
            continue;
        }
        const TUstBilgiler& u = purchase->Ust;
        // An invoice in lira is compared by total and VAT. One in dollars is compared by its
        // dollar total alone, and 0 stands on both sides for the VAT.
        const bool inLira = sent.text("DocumentCurrencyCode") == "TRY";
        Same(qPrintable(name),
            Stored(*purchase) + ' ' + Numbers({inLira ? u.GenelToplam : u.DovizTut, inLira ? u.KDV : 0}),
            QString("done %1 1 true ").arg(u.GenelToplam, 0, 'f', QLocale::FloatingPointShortest)
                + Numbers(
                    {sent.number("LegalMonetaryTotal/PayableAmount"), inLira ? sent.number("TaxTotal/TaxAmount") : 0}));
    }
    Purchases("c_yedek12='H'");
}

// Two of twelve are free, and bear VAT. With one rate that is plain; of two the user has to say which one has more.
static void FreeGoodsThatBearVat()
{
    TSampleInvoice invoice;
    UblNode line = invoice.Line("STK-001", 12, 100);
    // Twelve at 100, of which 200 come off for the two free ones: 1000 are left to pay, but the
    // VAT is 20 % of 1200, which is 240.
    invoice.Allowance(line, 0, 200, "[Mal Fazlası: 2]");
    line.setAmount("LineExtensionAmount", 1000, "TRY");
    invoice.Tax(invoice.root, "0015", "KDV", 20, 240);
    invoice.Totals(1000, 1240);
    invoice.root.setAmount("LegalMonetaryTotal/TaxExclusiveAmount", 1000, "TRY");
    Same("one rate", Stored(*Import(invoice)), "done 1240 1 true");

    invoice.Line("STK-003", 5, 80, 10).setAmount("LineExtensionAmount", 400, "TRY");
    invoice.Tax(invoice.root, "0015", "KDV", 10, 40);
    invoice.Totals(1400, 1680);
    invoice.root.setAmount("LegalMonetaryTotal/TaxExclusiveAmount", 1400, "TRY");
    // The invoice asks for 1400 and 280 of VAT, the lines make 200 + 40. The 40 that are left
    // could belong to either rate, so the purchase stays open at 1640.
    Same("two rates", Stored(*Import(invoice)), "open 1640 0 false");
}

// Off a line and off the whole, without a rate or with one that the sender has cut: the amounts tell them.
static void DiscountsAsAmounts()
{
    const struct {
        const char* what;
        // "net" is what remains of the first line after both discounts, the second line being left
        // whole in this sum: 1000 - 100 - 50 = 850, and with 200 beside it 1050 x 1.2 = 1260.
        double price, off, rate, offWhole, rateOfWhole, net;
    } cases[] = {
        {"no rates", 1000, 100, 0, 50, 0, 850},
        {"both are cut", 13158, 1.5, 0.0001, 50, 0.003, 13106.5},
        {"that of the whole is cut", 1000, 100, 0.1, 50, 0.05, 850},
    };
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        UblNode line = invoice.Line("STK-001", 1, each.price);
        // The written rate may be far off. 1.5 of 13158 is 0.000114, of which only 0.0001 is sent,
        // and that would be 1.32.
        invoice.Allowance(line, each.rate, each.off).setAmount("BaseAmount", each.price, "TRY");
        line.setAmount("LineExtensionAmount", each.price - each.off, "TRY");
        invoice.Line("STK-002", 1, 200).setAmount("LineExtensionAmount", 200, "TRY");
        invoice.Allowance(invoice.root, each.rateOfWhole, each.offWhole);
        // The amount off the whole is spread over both lines, which have the same VAT, so the
        // total doesn't depend on how it is spread.
        invoice.Totals(each.price - each.off + 200, (each.net + 200) * 1.2);
        Same(each.what, Stored(*Import(invoice)), QString("done %1 1 true").arg((each.net + 200) * 1.2, 0, 'g', 10));
    }
}

// 100 off the dearer goods alone, without a rate. Many senders tell that once more for the whole, whose amount is then
// that of the goods before it; others take something off the whole, too.
static void DiscountsOfOneLine()
{
    const struct {
        const char* what;
        double offWhole, payable;
        // Net prices of the two lines. After the line's own 100 they are 900 and 200. 55 off the
        // whole is 5 % of 1100, which leaves 855 and 190; the 100 that is told once more changes
        // nothing.
        const char* prices;
    } cases[] = {
        {"told once more", 100, 1320, "900, 200"},
        {"and 55 off the whole", 55, 1254, "855, 190"},
    };
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        UblNode line = invoice.Line("STK-001", 1, 1000);
        invoice.Allowance(line, 0, 100);
        line.setAmount("LineExtensionAmount", 900, "TRY");
        invoice.Line("STK-002", 1, 200).setAmount("LineExtensionAmount", 200, "TRY");
        invoice.Allowance(invoice.root, 0, each.offWhole);
        // The stated total of the goods is 1200 in both cases, before any discount. What is
        // payable decides how the second allowance is meant: 1320 is 1100 with its VAT.
        invoice.Totals(1200, each.payable);
        const auto purchase = Import(invoice);
        Same(each.what, Stored(*purchase), QString("done %1 1 true").arg(each.payable));
        // The total alone could come out right with the discount on the wrong line, so the net
        // price of each line is looked at as well.
        Same("net prices", LinesOf(*purchase, "trim_scale(round(sthar_nf, 4))"), each.prices);
    }
}

// 5000 at 0.333, of which the sender writes 0.33, and 1000 at 1.2355, of which he writes 1.24. What a charge adds is a
// part of the price, VAT in the amount isn't.
static void PricesWithTwoDecimals()
{
    const struct {
        // The amount of the line outweighs the written price. 5000 x 0.33 would be 1650, and 1665
        // / 5000 gives 0.333. In the last case 1200 is 10 x 100 with VAT, which the payable 1200
        // shows, and the price stays 100.
        double quantity, price, amount, charge, payable;
        const char *stored, *expected;
    } cases[] = {
        {5000, 0.33, 1665, 0, 1998, "done 1998 1 true", "0.333"},
        {1000, 1.24, 1235.5, 0, 1482.6, "done 1482.6 1 true", "1.2355"},
        {100, 5, 525, 25, 630, "done 630 1 true", "5.25"},
        {10, 100, 1200, 0, 1200, "done 1200 1 true", "100"},
    };
    // Writes a line with a charge of its own, also one of 0, and then sets the amount that the
    // sender states for it.
    const auto add = [](TSampleInvoice& invoice, const auto& each) {
        UblNode line = invoice.Line("STK-001", each.quantity, each.price);
        invoice.Allowance(line, 0, each.charge).set("ChargeIndicator", true);
        line.setAmount("LineExtensionAmount", each.amount, "TRY");
    };
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        add(invoice, each);
        invoice.Totals(each.amount, each.payable);
        const auto purchase = Import(invoice);
        Same("price cut", Stored(*purchase), each.stored);
        Same("its price", LinesOf(*purchase, "trim_scale(sthar_bf)"), each.expected);
    }
    TSampleInvoice both;
    UblNode dearer = both.Line("STK-001", 10, 100);
    both.Allowance(dearer, 0, 80).set("ChargeIndicator", true);
    // The 5 % are of 1000, the goods without the charge. So the line comes to 1000 + 80 - 50 =
    // 1030, with VAT to 1236.
    both.Allowance(dearer, 0.05, 50);
    dearer.setAmount("LineExtensionAmount", 1030, "TRY");
    both.Totals(1030, 1236);
    Same("a charge and a discount", Stored(*Import(both)), "done 1236 1 true");
    TSampleInvoice withDiscount;  // that has no rate: 200 less 100
    add(withDiscount, cases[0]);
    UblNode line = withDiscount.Line("STK-002", 1, 200);
    withDiscount.Allowance(line, 0, 100);
    line.setAmount("LineExtensionAmount", 100, "TRY");
    // 1665 and 100 make 1765, with VAT 2118. Both the cut price and the discount without a rate
    // have to be found in one invoice.
    withDiscount.Totals(1765, 2118);
    Same("beside a discount", Stored(*Import(withDiscount)), "done 2118 1 true");
}

// Rounding to whole lira has to be booked somewhere. Without an account for it the total is still
// right, but the purchase stays incomplete.
static void RoundingWithoutAnAccount()
{
    TSampleInvoice invoice;
    invoice.Line("STK-001", 1, 1028.67);
    // 1028.67 with VAT is 1234.40, and the supplier asks for 1234.
    invoice.Totals(1028.67, 1234);
    invoice.root.setAmount("LegalMonetaryTotal/PayableRoundingAmount", -0.4, "TRY");
    Same("whole lira", Stored(*Import(invoice)), "done 1234 1 true");
    // Both accounts are kept in one text, divided by a semicolon, and are put back at the end for
    // the later tests.
    const QString accounts = Value("select concat(yuvarlama_kodu, ';', yuvarlama_kodu_alacak) from tblparam");
    edoc::Run("update tblparam set yuvarlama_kodu=null, yuvarlama_kodu_alacak=null");
    NeededSession().ParamDoldur();
    Same("no account for it", Stored(*Import(invoice)), "open 1234 0 false");
    edoc::Run("update tblparam set yuvarlama_kodu=$1, yuvarlama_kodu_alacak=$2",
        {accounts.section(';', 0, 0), accounts.section(';', 1)});
    NeededSession().ParamDoldur();
}

// What the import can't settle stays as an open purchase for the clerk. First one is finished by
// hand, then a table shows where the line runs between what agrees and what doesn't.
static void WhatIsLeftIncomplete()
{
    TSampleInvoice unknownItem;
    unknownItem.Line("STK-004", 1, 100);
    unknownItem.Line("STK-005", 2, 10, 1);
    // 100 with 20 % and 20 with 1 % make 120.20 and, with the rest, 140.20 to pay.
    unknownItem.Totals(120, 140.2);
    auto purchase = Import(unknownItem);
    Same("unknown item", Stored(*purchase), "open 140.2 0 false");
    // A line whose goods aren't known goes on a temporary card and keeps the supplier's name and
    // code, from which the clerk can tell what it was.
    Same("its lines", LinesOf(*purchase, "stok_kodu, ekalan, ekalan1"),
        "NAKLIYE Mal STK-004 STK-004, EFATURA_STOK Mal STK-005 STK-005");
    // Finishes the purchase as a clerk does: loads the header, then the lines, and gives the
    // second line its real stock. Lines count from 0 here.
    TSampleDocument finished(afAFat);
    CHECK(finished.fat.BulVeGetir(afAFat, purchase->Ust.FatIrs_No, "320100", true, false, false)
        && finished.fat.KalemleriGetir(false));
    TGnlKalem& known = *finished.fat.FGnlKalemler.GetKalem(1);
    known.STra_KOD = "STK-002";
    known.STMUHDKOD = 1;
    CHECK(finished.Save() || finished.Tell());
    Same("finished", Stored(*purchase), "done 140.2 1 true");
    // The goods have left the temporary card together with the correction, and nothing of them
    // stays behind there.
    Expect("the temporary stock",
        "select trim_scale(coalesce(sum(top_giris_mik), 0))::text from tblstokph where stok_kodu='EFATURA_STOK'", "0");

    const struct {
        const char* what;
        double payable;
        // Changes the invoice of ten pieces at 100 before its totals are set. The line is handed
        // over for what belongs to it alone.
        std::function<void(TSampleInvoice&, UblNode line)> make;
        const char* stored;
    } cases[] = {
        {"a cent", 1200.01, [](auto&, auto) {}, "done 1200.01 1 true"},
        {"two cents", 1200.02, [](auto&, auto) {}, "open 1200 0 false"},
        {"freight with its VAT", 1320,
            [](auto& i, auto) { i.Allowance(i.root, 0.1, 100).set("ChargeIndicator", true); }, "done 1320 1 true"},
        {"another charge", 1300, [](auto& i, auto) { i.Allowance(i.root, 0.1, 100).set("ChargeIndicator", true); },
            "open 1200 0 false"},
        {"no rate", 1080, [](auto& i, auto line) { i.Allowance(line, 0, 100); }, "open 1200 0 false"},
        {"off the whole invoice", 1080, [](auto& i, auto) { i.Allowance(i.root, 0, 100); }, "done 1080 1 true"},
        {"withheld", 1020, [](auto& i, auto line) { i.Tax(line, "9015", "KDV TEVKİFAT", 90, 180); },
            "open 1200 0 false"},
    };
    // Purchases may have freight now, usually with 20 % VAT. This stays so for the later tests.
    Purchases("fat_altm1_varmi='E', nakliye_kdv_orani=20");
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        // The sample line states 20 % and the card 10 %; the total of 1200 shows that the invoice
        // counts. One line allows one kurus: 1200.01 is taken and 1200.02 isn't. Freight of 100
        // with its VAT explains 1320, but nothing explains 1300.
        each.make(invoice, invoice.Line("STK-003", 10, 100));  // its card says 10 %
        invoice.Totals(1000, each.payable);
        Same(each.what, Stored(*Import(invoice)), each.stored);
        // One message for an open purchase, none for a complete one.
        CHECK(told.size() == QString(each.stored).startsWith("open"));
    }
    // These messages are from the last case. The clerk has to see both sums, the one that is asked
    // for and the one that the lines make.
    CHECK(told.value(0).contains("1.020,00 TRY") && told.value(0).contains("1.200,00 TRY"));
}

// Freight bears the VAT of the goods that it brings, whatever is usual here.
static void VatOfFreight()
{
    const struct {
        const char* name;
        double freight, off, specialTax;
        // In the first case the special tax of 40 and the freight of 100 join the 1000 at 10 %:
        // 1140 x 0.10 + 50 x 0.01 = 114.50.
        std::map<double, double> bases;  // by rate: less what comes off the whole, with the freight
        double payable;
        // Total, VAT, freight and the freight's rate. The usual rate was set to 20 by
        // WhatIsLeftIncomplete(), so a 10 here comes from the invoice.
        const char* stored;
    } cases[] = {
        {"two rates", 100, 0, 40, {{1, 50}, {10, 1140}}, 1304.5, "1304.50 114.50 100.00 10"},
        {"a discount off the whole", 100, 105, 0, {{1, 45}, {10, 1000}}, 1145.45, "1145.45 100.45 100.00 10"},
        {"both", 100, 105, 40, {{1, 45}, {10, 1040}}, 1189.45, "1189.45 104.45 100.00 10"},
        {"as much as that", 100, 100, 0, {{10, 1000}}, 1100, "1100.00 100.00 100.00 10"},
    };
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        const UblNode taxed = invoice.Line("STK-003", 10, 100, 10).setAmount("LineExtensionAmount", 1000, "TRY");
        if (each.specialTax != 0)
            invoice.Tax(taxed, "0073", "ÖTV", 4, each.specialTax);
        // The second line exists only where the case has a base at 1 %.
        if (each.bases.contains(1))
            invoice.Line("STK-001", 1, 50, 1).setAmount("LineExtensionAmount", 50, "TRY");
        // In the last case the charge and the discount are both 100 and cancel each other in the
        // base, which stays 1000. They have to be kept apart all the same: the freight column must
        // show 100.
        invoice.Allowance(invoice.root, 0, each.freight).set("ChargeIndicator", true);
        // 105 is a tenth of 1050, so the lines keep 900 and 45. The freight isn't reduced by it:
        // 900 + 100 = 1000 at 10 %.
        if (each.off != 0)
            invoice.Allowance(invoice.root, 0, each.off);
        for (const auto& [rate, base] : each.bases)
            invoice.Tax(invoice.root, "0015", "KDV", rate, base * rate / 100).setAmount("TaxableAmount", base, "TRY");
        invoice.Totals(each.bases.contains(1) ? 1050 : 1000, each.payable);
        // Open purchases don't match the query, so one that was left incomplete fails here, too.
        Expect(each.name,
            Sql("select concat_ws(' ', geneltoplam::numeric(9,2), kdv::numeric(9,2), fat_altm1::numeric(9,2), "
                "fat_altm1_kdvoran) from tblfatuirs where fatirs_no=%1 and update_kodu is distinct from 'Y'",
                QString(Import(invoice)->Ust.FatIrs_No)),
            each.stored);
    }
}

// The books count lamps; the supplier sells them by the dozen as well.
static void VatOfTheHeaderAlone()
{
    TSampleInvoice invoice;
    // Built by hand, because this line is to state no VAT of its own. Only the header names a
    // rate, and that goes before the 10 % of the card.
    UblNode line = invoice.root.add("InvoiceLine").set("Item/SellersItemIdentification/ID", "STK-003");  // 10 % here
    line.setQuantity("InvoicedQuantity", 5, "C62").setAmount("Price/PriceAmount", 100, "TRY");
    invoice.Tax(invoice.root, "0015", "KDV", 20, 100);
    invoice.Totals(500, 600);
    Same("one rate for all", Stored(*Import(invoice)), "done 600 1 true");
}

// Lamps and tables bear the special tax that their supplier has worked out, whatever their cards say.
static void SpecialTax()
{
    edoc::Run("update tblstsabitek set b_yedek1=2, f_yedek1=5 where stok_kodu='STK-002'");  // 5 lira a table
    const struct {
        const char* what;
        // Special tax of the ten lamps and the four tables, in the currency of the invoice.
        double lamps, tables;
        // For a piece, in lira: 100 / 10 = 10 and 33.32 / 4 = 8.33. The whole is (2000 + 133.32) x
        // 1.2 = 2559.98.
        const char *taxes, *stored;  // of a piece, and the whole
        const char* currency = "TRY";
        // 200 off 2000 leaves 1800. The taxes, stated after the discount, are added to that before
        // the VAT: 1923.32 x 1.2 = 2307.98.
        double off = 0;
        // Where it is false the tax stands in the header only, and the lines show it just by the
        // base of their VAT.
        bool byLine = true;
    } cases[] = {
        {"a rate and an amount", 100, 33.32, "10 8.33", "done 2559.98 1 true"},
        {"in the header alone", 100, 33.32, "10 8.33", "done 2559.98 1 true", "TRY", 0, false},
        {"one of them", 100, 0, "10 0", "done 2520 1 true"},
        {"neither", 0, 0, "0 0", "done 2400 1 true"},
        {"behind a discount", 90, 33.32, "9 8.33", "done 2307.98 1 true", "TRY", 200},
        {"in dollars", 100, 33.32, "300 249.9", "done 76799.52 1 true", "USD"},
    };
    // The case in dollars comes to 76799.52, which is 2133.32 x 30 x 1.2. The rounded 2559.98
    // times 30 would be 76799.40.
    for (const auto& each : cases) {
        TSampleInvoice invoice(each.currency);
        invoice.root.make("PricingExchangeRate")
            .set("SourceCurrencyCode", "USD")
            .set("TargetCurrencyCode", "TRY")
            .set("CalculationRate", 30);
        for (const auto& [stock, pieces, tax] : {std::tuple("STK-001", 10, each.lamps), {"STK-002", 4, each.tables}}) {
            UblNode line = invoice.Line(stock, pieces, 1000.0 / pieces);
            line.setAmount("LineExtensionAmount", 1000, each.currency);
            // The base of a line's VAT includes its special tax, 1100 for the lamps. That is how
            // the tax of the whole can be shared out among the lines.
            line.setAmount("TaxTotal/TaxSubtotal/TaxableAmount", 1000 + tax, each.currency);
            if (tax != 0)
                invoice.Tax(each.byLine ? line : invoice.root, "0073", "ÖTV", 0, tax);
        }
        if (each.off != 0)
            invoice.Allowance(invoice.root, each.off / 2000, each.off);
        invoice.Totals(2000, RoundToDecimals((2000 - each.off + each.lamps + each.tables) * 1.2L, 2));
        const auto purchase = Import(invoice);
        Same(each.what, Stored(*purchase), each.stored);
        // The commas between the lines are taken out, so that the two taxes compare as one text.
        Same(each.what, LinesOf(*purchase, "trim_scale(round(redmik, 4))").replace(",", ""), each.taxes);
    }
    // The later tests expect the tables without a special tax on their card.
    edoc::Run("update tblstsabitek set b_yedek1=0, f_yedek1=0 where stok_kodu='STK-002'");
}

// Sets the books up so that the card of the goods decides about withheld VAT: the code in KOD_1
// leads to a row that says 5 of 10. The former settings are handed to WithholdAs() when the test
// is done.
static QString WithholdByLine()  // answers what counted before
{
    const QString before = Value("select concat(fat_altm2_varmi, ';', fat_altm2_tanim) from tblafatuprm limit 1");
    Purchases("fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT'");
    WriteSetting("FATURA", "ALISSATIRBAZITEVKIFAT", "KOD_1");
    edoc::Run("insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, alis_hesap_kodu, pay, payda)"
              " values ('A', -1, -1, '360-01-001', 5, 10) on conflict do nothing");
    // Both cards bear the code, so that an invoice can show that a line isn't withheld although
    // its card has one.
    edoc::Run("update tblstsabit set kod_1='A' where stok_kodu in ('STK-001', 'STK-002')");
    return before;
}
// Takes the codes off the cards and removes the setting. The column for withheld VAT stays in use
// until WithholdAs(), and the code itself stays in its table.
static void WithholdByNoLine()
{
    edoc::Run("update tblstsabit set kod_1=null");
    RemoveSetting("FATURA", "ALISSATIRBAZITEVKIFAT");
}
// Puts back what WithholdByLine() answered. The first semicolon divides the two values.
static void WithholdAs(const QString& before)
{
    Purchases(
        qPrintable(Sql("fat_altm2_varmi=%1, fat_altm2_tanim=%2", before.section(';', 0, 0), before.section(';', 1))));
}
static TSampleInvoice WithheldInvoice(const char* stock)  // nine tenths, of one of its lines
{
    TSampleInvoice invoice;
    const UblNode line = invoice.Line(stock, 10, 100);
    invoice.Line("STK-002", 1, 500);
    // The header repeats what was withheld of the line, so the 180 must count once: 1800 - 180 =
    // 1620.
    for (UblNode owner : {line, invoice.root})
        owner.make("WithholdingTaxTotal")
            .setAmount("TaxAmount", 180, "TRY")
            .set("TaxSubtotal/Percent", 90)
            .set("TaxSubtotal/TaxCategory/TaxScheme/TaxTypeCode", "606");
    invoice.Totals(1500, 1620);
    return invoice;
}

// The card names the code, the supplier what is withheld: of one line nine tenths, where the code says half.
static void VatWithheldByLine()
{
    const QString before = WithholdByLine();
    TSampleInvoice whole;
    // Nine tenths of the 200 VAT on the first line are 180. Going by the code, half would give
    // 1700.
    Same("withheld by line", Stored(*Import(WithheldInvoice("STK-001"))), "done 1620 1 true");
    whole.Line("STK-001", 10, 100);
    whole.Totals(1000, 1200);
    // The card has the code, but this supplier has withheld nothing, and then nothing is withheld.
    Same("not withheld", Stored(*Import(whole)), "done 1200 1 true");

    // Of the whole invoice: its return will need the code.
    WithholdByNoLine();
    edoc::Run("update tbltevkifatkod set i_yedek3=699 where ozelkod='A'");
    const struct {
        const char* what;
        // The VAT is 200 + 100 = 300. 210 is seven tenths of it all and 140 seven tenths of the
        // first line. 100 is no such share, although the invoice says 70 there.
        double percent, amount;  // of 10 x 100 and 1 x 500
        bool firstLineAlone;
        // The total after the clerk has corrected 10 to 5. A share goes along: of 200 VAT 140 are
        // withheld, 1200 - 140 = 1060. Of the first line alone it is 70, which gives 1130. An
        // amount that is no share stays 100.
        const char *total, *ofHalf;  // 5 of the 10
    } shares[] = {
        {"seven tenths", 70, 210, false, "done 1590 1 true", "done 1060 1 true"},
        {"of one line", 70, 140, true, "done 1660 1 true", "done 1130 1 true"},
        {"no share of it", 70, 100, false, "done 1700 1 true", "done 1100 1 true"},
    };
    for (const auto& each : shares) {
        TSampleInvoice invoice;
        const UblNode first = invoice.Line("STK-001", 10, 100);
        invoice.Line("STK-002", 1, 500);
        for (UblNode owner : {invoice.root, first})
            if (owner == invoice.root || each.firstLineAlone)
                owner.make("WithholdingTaxTotal")
                    .setAmount("TaxAmount", each.amount, "TRY")
                    .set("TaxSubtotal/Percent", each.percent);
        invoice.Totals(1500, 1800 - each.amount);
        const auto purchase = Import(invoice);
        Same(each.what, Stored(*purchase), each.total);
        TSampleDocument corrected(afAFat);
        CHECK(corrected.Load(qPrintable(QString(purchase->Ust.FatIrs_No))));
        // Half of the first line goes, and saving has to work out the withheld VAT again from what
        // is left.
        corrected.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 5;
        corrected.fat.Ust.Tarih = corrected.fat.Ust.Tarih.addDays(-1);  // booked on another day
        CHECK(corrected.Save() || corrected.Tell());
        // Stored() reads the row by its number, so the purchase that was imported shows the
        // corrected total here.
        Same(each.what, Stored(*purchase), each.ofHalf);
    }
    TSampleInvoice carried;  // the freight's VAT isn't withheld
    const UblNode goods = carried.Line("STK-001", 10, 100);
    // Half of the 200 on the goods. Were the 20 on the freight included, it would be 110.
    for (UblNode owner : {carried.root, goods})
        owner.make("WithholdingTaxTotal").setAmount("TaxAmount", 100, "TRY").set("TaxSubtotal/Percent", 50);
    carried.root.add("AllowanceCharge")
        .set("ChargeIndicator", true)
        .set("AllowanceChargeReason", "Nakliye")
        .setAmount("Amount", 100, "TRY");
    carried.Totals(1000, 1220);
    const QString withFreight = Import(carried)->Ust.FatIrs_No;
    // 1000 + 200 - 100 + 100 + 20 = 1220. The rounding has to be 0, or it would hide that a wrong
    // sum was withheld.
    Same("beside freight",
        Value(Sql("select concat_ws(' ', trim_scale(geneltoplam), trim_scale(fat_altm2), trim_scale(yuvarlama)) from "
                  "tblfatuirs where fatirs_no=%1",
            withFreight)),
        "1220 -100 0");
    TSampleInvoice ofAll;
    ofAll.Line("STK-001", 10, 100);
    // Here the invoice states no percentage, only the amount and a code. The code leads to the 'A'
    // whose row was given 699 above.
    ofAll.root.make("WithholdingTaxTotal")
        .setAmount("TaxAmount", 180, "TRY")
        .set("TaxSubtotal/TaxCategory/TaxScheme/TaxTypeCode", "699");
    ofAll.Totals(1000, 1020);
    const auto purchase = Import(ofAll);
    Same("withheld of all", Stored(*purchase), "done 1020 1 true");
    Same("its code", Value(Sql("select kod2 from tblfatuirs where fatirs_no=%1", QString(purchase->Ust.FatIrs_No))),
        "A");

    // Whose prices held VAT states a kuruş less of it than the lines make, and withholds of that.
    TSampleInvoice included;
    // The amounts make 17293.03. Their VAT, rounded line by line, is 525.45 + 132.68 + 2800.48 =
    // 3458.61, and the supplier states 3458.60.
    for (const auto& [pieces, price, amount] :
        {std::tuple(30, 87.575, 2627.25), {3, 221.125, 663.38}, {23, 608.8, 14002.4}})
        included.Line("STK-001", pieces, price).setAmount("LineExtensionAmount", amount, "TRY");
    included.Tax(included.root, "0015", "Katma Değer Vergisi", 20, 3458.6);
    included.root.make("WithholdingTaxTotal").setAmount("TaxAmount", 3112.74, "TRY").set("TaxSubtotal/Percent", 90);
    // Nine tenths of 3458.60 are 3112.74, and 17293.03 + 3458.60 - 3112.74 = 17638.89.
    included.Totals(17293.03, 17638.89);
    Same("he is owed what he asks for", Stored(*Import(included)), "done 17638.89 1 true");
    WithholdAs(before);
}

// The supplier's units are turned into ours by the factors on the card. What the card doesn't know
// stays as he wrote it, and the purchase stays open.
static void Units()
{
    // One KL holds 12 pieces, one TO 500.
    edoc::Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=12, olcu_br3='TO', pay2=1, payda2=500 where "
              "stok_kodu='STK-001'");
    const struct {
        const char* unit;
        double quantity, price;
        // Pieces and price change together, so the amount stays. 3 cartons at 100 are 36 pieces at
        // 8.33333333, and 2 tonnes at 1000 are 1000 pieces at 2.
        const char *stored, *line;
    } cases[] = {
        {"CT", 2, 120, "done 288 1 true", "24 10"},
        {"CT", 3, 100, "done 360 1 true", "36 8.33333333"},
        {"C62", 2, 120, "done 288 1 true", "2 120"},
        {"H87", 2, 120, "done 288 1 true", "2 120"},
        {"NIU", 2, 120, "done 288 1 true", "2 120"},  // another "Adet"
        {"TNE", 2, 1000, "done 2400 1 true", "1000 2"},
        {"KGM", 2, 120, "open 288 0 false", "2 120"},
    };
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        // Line() has set the quantity already; this sets it again with the unit of the case.
        invoice.Line("STK-001", each.quantity, each.price).setQuantity("InvoicedQuantity", each.quantity, each.unit);
        invoice.Totals(each.quantity * each.price, each.quantity * each.price * 1.2);
        const auto purchase = Import(invoice);
        Same(each.unit, Stored(*purchase), each.stored);
        Same(each.unit, LinesOf(*purchase, "trim_scale(sthar_gcmik), trim_scale(sthar_bf)"), each.line);
    }
    // From the last case. The message names the goods, the unit in words and the code under which
    // it can be entered on the card.
    CHECK(told.value(0).contains("STK-001") && told.value(0).contains("Kilogram") && told.value(0).contains("KG diye"));
    // Somebody may have typed on the card what the supplier writes. His PK is a carton, and ours a packet.
    const struct {
        // The same letters on the card and in the invoice needn't mean the same. BX, BG and DR are
        // taken as the card has them. PK means the carton, which our card calls KL: where KL is
        // the third unit it counts 500, and where the card has no KL the line stays at 2 and the
        // clerk is told.
        const char *second, *third, *sent, *line, *told;
    } letters[] = {{"BX", "TO", "BX", "24 10", ""}, {"BG", "TO", "BG", "24 10", ""}, {"DR", "TO", "DR", "24 10", ""},
        {"PK", "KL", "PK", "1000 0.24", ""}, {"PK", "TO", "PK", "2 120", "KL diye"},
        {"PL", "TO", "PL", "2 120", "KV diye"}, {"SA", "TO", "SA", "2 120", "CU diye"}};
    for (const auto& each : letters) {
        told.clear();
        edoc::Run(
            "update tblstsabit set olcu_br2=$1, olcu_br3=$2 where stok_kodu='STK-001'", {each.second, each.third});
        TSampleInvoice invoice;
        invoice.Line("STK-001", 2, 120).setQuantity("InvoicedQuantity", 2, each.sent);
        invoice.Totals(240, 288);
        Same(each.sent, LinesOf(*Import(invoice), "trim_scale(sthar_gcmik), trim_scale(sthar_bf)"), each.line);
        // A message has to come exactly where the case expects one.
        CHECK(told.join(' ').contains(each.told) && told.isEmpty() == !*each.told);
    }
    // KL is the second unit again, with its 12 pieces, for the waybill that follows.
    edoc::Run("update tblstsabit set olcu_br2='KL' where stok_kodu='STK-001'");

    UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
    waybill.add("DespatchLine")
        .set("Item/SellersItemIdentification/ID", "STK-001")
        .setQuantity("DeliveredQuantity", 3, "CT");
    const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
    const auto arrived = waybills.EirsaliyeToIrsaliye(Receive(waybill).envelope, -1, "320100", emfIrsMik);
    // Waybills convert as well: 3 x 12 = 36.
    Same("three boxes", LinesOf(*arrived, "trim_scale(sthar_gcmik)"), "36");
    // The later tests count lamps in single pieces.
    edoc::Run("update tblstsabit set olcu_br2=null, pay_1=null, payda_1=null, olcu_br3=null, pay2=null, payda2=null "
              "where stok_kodu='STK-001'");
}

// Foreign currencies, and the invoice types that aren't plain purchases: gifts, goods registered
// for export, and returns. The function ends with a supplier whose account is in dollars.
static void CurrenciesAndTypes()
{
    Purchases("doviz_takip='E'");
    TSampleInvoice dollars("USD");
    dollars.Line("STK-001", 10, 2.5);
    dollars.Totals(25, 30);
    // Without a rate nothing can be worth anything in lira, so the purchase is kept open with a
    // total of 0.
    Same("without a rate", Stored(*Import(dollars)), "open 0 0 false");
    dollars.root.make("PricingExchangeRate")
        .set("SourceCurrencyCode", "USD")
        .set("TargetCurrencyCode", "TRY")
        .set("CalculationRate", 30);
    auto purchase = Import(dollars);
    // 30 dollars at 30 are 900 lira. The line keeps both prices, 2.5 dollars and 75 lira.
    Same("dollars", Stored(*purchase), "done 900 1 true");
    Same("their line", LinesOf(*purchase, "sthar_dovtip, trim_scale(sthar_dovfiat), trim_scale(sthar_bf)"), "1 2.5 75");
    Expect("their account",
        Sql("select concat_ws(' ', trim_scale(alacak), doviz_turu, trim_scale(doviz_tutar)) from tblcahar"
            " where belge_no=%1",
            QString(purchase->Ust.FatIrs_No)),
        "900 1 30");
    // A rate below zero is treated like none at all.
    dollars.root.set("PricingExchangeRate/CalculationRate", -30);
    Same("a rate below zero", Stored(*Import(dollars)), "open 0 0 false");
    dollars.root.set("PricingExchangeRate/CalculationRate", 30);
    // One line is priced in lira within a dollar invoice. The lines make (750 + 5000) x 1.2 = 6900
    // lira, far from the 30 dollars that are asked for, so somebody has to look at it.
    dollars.Line("STK-002", 1, 0).setAmount("Price/PriceAmount", 5000, "TRY");
    Same("lira hidden among dollars", Stored(*Import(dollars)), "open 6900 0 false");

    TSampleInvoice gift("USD");  // nothing but its VAT is owed
    UblNode sample = gift.Line("STK-001", 1, 0.1);
    // The whole price is taken off, and 0.02 of VAT remains. No line has an amount from which that
    // could come, so the purchase stays open.
    gift.Allowance(sample, 1, 0.1);
    sample.setAmount("LineExtensionAmount", 0, "USD");
    gift.Tax(gift.root, "0015", "KDV", 20, 0.02);
    gift.Totals(0, 0.02);
    gift.root.make("PricingExchangeRate")
        .set("SourceCurrencyCode", "USD")
        .set("TargetCurrencyCode", "TRY")
        .set("CalculationRate", 30);
    Same("a gift", Stored(*Import(gift)), "open 0 0 false");

    TSampleInvoice zloty("PLN");
    zloty.Line("STK-001", 1, 1);
    // A currency that the books don't know is a warning that begins with its code, before anything
    // is entered.
    CHECK(WarningOf([&] { Import(zloty); }).startsWith("PLN"));

    TSampleInvoice passedOn;
    passedOn.root.set("InvoiceTypeCode", "IHRACKAYITLI");
    passedOn.Line("STK-001", 10, 100);
    passedOn.Totals(1000, 1200);
    // Totals() has written 1200. The VAT of goods registered for export isn't paid, so the
    // supplier asks for 1000 only.
    passedOn.root.setAmount("LegalMonetaryTotal/PayableAmount", 1000, "TRY");
    purchase = Import(passedOn);
    // It is entered as a waybill with the full 1200, and neither the supplier's account nor the
    // ledger has a row yet.
    Same("export-registered", Stored(*purchase), "done 1200 0 false");
    Expect("its row",
        Sql("select ftirsip||yedek2 from tblefatura where fatirs_no=%1", QString(purchase->Ust.FatIrs_No)), "24");
    CHECK(purchase->Ust.FtIrSip == afAIrs && purchase->Ust.Exporttype == ftIhrKayit);
    // Its invoice owes the net amount alone, and waits for the accounts of the VAT that nobody pays.
    const auto bill = [&purchase] {
        // Turns that waybill into an invoice. The text is "billed" or the reason why not, so the
        // same step can be tried before and after the accounts are set.
        TSampleDocument waybill(afAIrs);
        CHECK(waybill.Load(qPrintable(QString(purchase->Ust.FatIrs_No))));
        TGnlFatNo number("KAYITLI00000001");
        TFaturaDocNumber next(&waybill.errors);
        return waybill.fat.Irs_Fat(number, afAFat, &next, purchase->Ust.Tarih, purchase->Ust.Tarih, false, 0)
            ? QString("billed")
            : waybill.errors.HataMesajiGetir();
    };
    CHECK(bill().contains("Tecil - Terkin"));
    Purchases("tecterkullan='E', tecterkdvkodu='191-01-020', borclukdvkodu='391-01-020'");
    Same("export-registered invoice", bill(), "billed");
    Expect("what is owed", "select trim_scale(alacak) from tblcahar where belge_no='KAYITLI00000001'", "1000");
    Purchases("tecterkullan='H'");

    // In lira the goods count with the price of the return itself. 100 dollars at 40 are worth
    // 4000.
    for (const auto& [currency, goods, cost] : {std::tuple{"TRY", "STK-004", "L 100"}, {"USD", "STK-006", "L 4000"}}) {
        TSampleInvoice returned(currency);
        returned.root.set("InvoiceTypeCode", "IADE");
        returned.root.make("PricingExchangeRate")
            .set("SourceCurrencyCode", "USD")
            .set("TargetCurrencyCode", "TRY")
            .set("CalculationRate", 40);
        returned.Line(goods, 1, 100);  // nobody knows what they had cost
        returned.Totals(100, 120);
        Same("returned", LinesOf(*Import(returned), "sthar_htur, trim_scale(sthar_iaf)"), cost);
    }

    // Whose account is in dollars is owed so many of them, at the rate that his invoice names.
    edoc::Run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='320100'");
    // What he is owed in lira and in dollars: 120 lira at 40 are 3 dollars, and 120 dollars are
    // 4800 lira.
    for (const auto& [currency, owed] : {std::pair{"TRY", "120 3"}, {"USD", "4800 120"}}) {
        TSampleInvoice sold(currency);
        sold.root.make("PricingExchangeRate")
            .set("SourceCurrencyCode", "USD")
            .set("TargetCurrencyCode", "TRY")
            .set("CalculationRate", 40);
        sold.Line("STK-001", 1, 100);
        sold.Totals(100, 120);
        const auto purchase = Import(sold);
        CHECK(Stored(*purchase).startsWith("done"));
        Expect(currency,
            Sql("select concat_ws(' ', trim_scale(alacak), trim_scale(doviz_tutar)) from tblcahar where belge_no=%1",
                QString(purchase->Ust.FatIrs_No)),
            owed);
    }
    // Back to an account in lira, which most of the later tests count on.
    edoc::Run("update tblcasabit set dovizlimi='H', doviz_tipi=0 where cari_kod='320100'");
}

// Accounts and amounts of a purchase, sorted by account. The tests ask only how the text begins or
// ends, that is for the lowest or the highest account.
static QString LedgerOf(const TGnlFat& purchase)
{
    return Value(Sql("select string_agg(heskod||' '||trim_scale(tutar), ', ' order by heskod, tutar) from tblmuhagec"
                     " where belge_no in (%1, %2)",
        QString(purchase.Ust.FatIrs_No), QString(purchase.Ust.Gib_Fatirs_No)));
}

static void AccommodationTax()  // two nights, 10 % VAT and 2 % of this tax
{
    CreateAccountCode("770-01-010", "Konaklama vergisi");
    // The tax gets an account of its own, and only with that can the ledger show it apart from the
    // cost of the nights.
    edoc::Run("update tblparam set alism_hes_kod_1='770-01-010'");
    NeededSession().ParamDoldur();
    Purchases("konaklama=1, konveroran=1");
    const struct {
        const char *currency, *type;
        // 2 x 1500 = 3000, with 10 % and 2 % it is 3360. The third case is an invoice for the tax
        // alone: it shows the same nights but asks for 60.
        double night, payable;
        const char* stored;
    } cases[] = {
        {"TRY", "SATIS", 1500, 3360, "done 3360 1 true"},
        {"USD", "SATIS", 50, 112, "done 3360 1 true"},
        {"TRY", "KONAKLAMAVERGISI", 1500, 60, "done 60 1 true"},
    };
    const auto book = [&](const auto& each) {
        TSampleInvoice invoice(each.currency);
        invoice.root.set("InvoiceTypeCode", each.type);
        invoice.root.make("PricingExchangeRate")
            .set("SourceCurrencyCode", "USD")
            .set("TargetCurrencyCode", "TRY")
            .set("CalculationRate", 30);
        // 0.04 of one night is 2 % of both nights.
        invoice.Tax(invoice.Line("STK-003", 2, each.night, 10), "0059", "Konaklama Vergisi", 2, each.night * 0.04)
            .setAmount("TaxableAmount", 2 * each.night, each.currency);
        invoice.Totals(2 * each.night, each.payable);
        auto purchase = Import(invoice);
        Same(each.currency, Stored(*purchase), each.stored);
        return purchase;
    };
    // In all three cases 60 lira go to the account of the tax, also where the invoice is in
    // dollars: 2 at 30.
    for (const auto& each : cases)
        CHECK(LedgerOf(*book(each)).endsWith("770-01-010 60"));
    // Without an account for it the tax joins the cost. The totals have to be the same, and only
    // they are checked.
    Purchases("konaklama=0");  // it is a part of what the nights cost
    for (const auto& each : cases)
        book(each);
}

// A service is booked on an account instead of in the stock. Without any the purchase stays open;
// then a general account serves, and then the one that the card leads to.
static void ServiceAccounts()
{
    edoc::Run("insert into tblstsabit (stok_kodu, sube_kodu, isletme_kodu, muh_detaykodu) values ('HIZ1', 0, 1, 1)");
    edoc::Run("insert into tblstsabitek (stok_kodu, tur) values ('HIZ1', 'D')");
    TSampleInvoice invoice;
    invoice.Line("HIZ1", 1, 100);
    invoice.Totals(100, 120);
    // From here on a service needs its account. The end of the function turns that off again.
    Purchases("c_yedek1='E'");
    Same("no account", Stored(*Import(invoice)), "open 120 0 false");
    CreateAccountCode("760-01-010", "Hizmetler");
    WriteSetting("FATURA", "HIZMETONDEGER", "760-01-010");
    CHECK(LedgerOf(*Import(invoice)).endsWith("760-01-010 100"));
    // Now the detail code on the card goes before the general account of the setting.
    Purchases("hizmetmuhdetay='E'");
    CHECK(LedgerOf(*Import(invoice)).startsWith("153-01-001 100"));
    Purchases("c_yedek1='H'");
}

// His account is in dollars, and his invoices are in lira: he is owed what they ask for, at the rate of their day.
static void LiraOfWhoIsOwedDollars()
{
    Purchases("doviz_takip='E', doviz_takip_hangisi=2");  // selling
    edoc::Run("update tblcasabit set doviz_tipi=1 where cari_kod='320100'");
    TSampleInvoice invoice;
    invoice.Allowance(invoice.Line("STK-001", 10, 423.8), 0.1, 423.8);
    // 4238 less a tenth is 3814.20, and 42.38 beside it makes 3856.58, with VAT 4627.90. At 42.38
    // the lines are worth 10 and 1 dollars, and what is owed comes to 109.2.
    invoice.Line("STK-002", 1, 42.38);
    // A line without a price has to stay at 0 in both currencies and must not keep the purchase
    // from being completed.
    invoice.Line("STK-003", 1, 0);
    invoice.Totals(4280.38, 4627.9);  // 3856.58 and its VAT
    const auto purchase = Import(invoice);
    Same("lira", Stored(*purchase), "done 4627.9 1 true");
    Same("its lines", LinesOf(*purchase, "sthar_dovtip, trim_scale(sthar_dovfiat), trim_scale(sthar_bf)"),
        "1 10 423.8, 1 1 42.38, 1 0 0");  // at 42.38
    Expect("of his account",
        Sql("select concat_ws(' ', trim_scale(alacak), doviz_turu, trim_scale(doviz_tutar)) from tblcahar where "
            "belge_no=%1",
            QString(purchase->Ust.FatIrs_No)),
        "4627.9 1 109.2");
    // Both the account and the kind of rate are set back for the tests that follow.
    edoc::Run("update tblcasabit set doviz_tipi=0 where cari_kod='320100'");
    Purchases("doviz_takip_hangisi=0");
}

// The clerk may have chosen the goods of an e-invoice beforehand. His choice is kept by line, and
// counts only when a setting says so.
static void StocksThatTheUserChose()
{
    TSampleInvoice invoice;
    invoice.Line("STK-001", 1, 100);
    invoice.Line("X", 2, 50);
    invoice.Line("STK-001", 3, 10);
    invoice.Totals(230, 276);
    const auto stocks = [&] {
        const TSampleReceived received = Receive(invoice.root);
        // The rows go in backwards, so only their own line number can tell where they belong. The
        // third line has no choice.
        edoc::Run("insert into tblefatkalem (efatmasinc, sira, stok_kodu) select inckeyno, n, stok from tblefatmas,"
                  " (values (3, null), (2, 'STK-003'), (1, 'STK-002')) k(n, stok) where efatinckeyno=$1",
            {received.key});
        return LinesOf(*TryImport(received), "stok_kodu");
    };
    // Without the setting the supplier's codes decide, and "X" is known to nobody.
    Same("not heeded", stocks(), "STK-001, EFATURA_STOK, STK-001");
    WriteSetting("EFATURA", "ALISEFATKALEMKULLAN", "");
    Same("heeded", stocks(), "STK-002, STK-003, STK-001");
    RemoveSetting("EFATURA", "ALISEFATKALEMKULLAN");
}

// Imports that have to leave nothing behind: an unknown supplier, locked goods, a locked card, and
// an error of the database halfway through.
static void Refusals()
{
    const QString before = Value("select count(*) from tblfatuirs");
    // These refusals come without a warning: nothing is returned, and the reason is among the
    // errors.
    const auto refused = [](const TSampleInvoice& invoice, const char* reason) {
        CHECK(!TryImport(Receive(invoice.root)));
        if (const QString said = errors.HataMesajiGetir(); !said.contains(reason))
            Same("refusal", said, reason);
    };
    TSampleInvoice stranger("TRY", "5555555555"), known;
    stranger.First();
    known.First();
    refused(stranger, "cari kartı bulunamadı");  // the user wants no card
    edoc::Run("update tblstsabit set kilit='E' where stok_kodu='STK-002'");
    refused(known, "(STK-002)");
    edoc::Run("update tblstsabit set kilit='H'");
    edoc::Run("update tblcasabit set c_yedek1='C' where cari_kod='320100'");
    refused(known, "kilitli");
    edoc::Run("update tblcasabit set c_yedek1=null");
    // An invoice without lines gives a document that is still new, which means that it wasn't
    // saved.
    CHECK(TryImport(Receive(TSampleInvoice().root))->IsYeni());  // no lines

    // "not valid" spares the rows that are there and checks only what is written from now on. The
    // import therefore fails just when it enters the card into the envelope.
    RunAsProgram("alter table tblefatzarf add constraint broken check (cari_kodu is null) not valid");
    const TSampleReceived received = Receive(known.root);
    CHECK(!WarningOf([&] { TryImport(received); }).isEmpty());
    RunAsProgram("alter table tblefatzarf drop constraint broken");
    // Compared with the count at the start: none of the refused imports, the broken one included,
    // has left a purchase.
    Expect("nothing was saved", "select count(*) from tblfatuirs", before);
    // The same e-invoice can still be entered, so the broken attempt hasn't marked it as booked
    // either.
    CHECK(TryImport(received));
}

static void TwoUsers(const TTwoCompanies& companies)
{
    TSampleInvoice invoice;
    invoice.First();
    const TSampleReceived received = Receive(invoice.root);
    // Runs on a thread of its own, so it needs its own session, its own answers and its own list
    // of errors instead of the shared one.
    const auto user = [&] {
        const auto session = companies.LogInTo("ORTAK");
        const SessionScope inForce(session.get());
        const TPreparedAnswers answers({.Form = [](TForm& window) { return window.ModalResult = mrNo, true; }});
        THataForm own;
        return WarningOf([&] {
            TIncomingImport{own, afAFat, GetFatParam(afAFat)}.EfaturaToFatura(received.envelope, -1);
        });
    };
    // std::launch::async makes both really run at the same time, instead of one after the other
    // when their results are fetched.
    auto one = std::async(std::launch::async, user), other = std::async(std::launch::async, user);
    // Which of the two comes second isn't known, so the texts are joined: exactly one of them has
    // to say that the invoice was entered before.
    CHECK((one.get() + other.get()).count("daha önce") == 1);
    Expect("once", Sql("select count(*) from tblfatuirs where gib_fatirs_no=%1", received.number), "1");
}

// From whatever list a clerk books: what he may do in purchase invoices counts, and on which days.
static void RightsAreThoseOfPurchases(const TTwoCompanies& companies)
{
    // In program 2, the purchase invoices, the clerk may look and save. In 113, the list from
    // which he books here, he may only look.
    edoc::Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit) values "
              "(2, 0, 1, 2, 'E', 'E'), (2, 0, 1, 113, 'E', 'H') on conflict (kullanici_no, sube_kodu, modul_no, "
              "program_no) do update set sorgu=excluded.sorgu, kayit=excluded.kayit");
    const auto clerk = LogIn({.user = "MEMUR", .password = "memur", .company = "ORTAK"}, companies.database.login());
    const SessionScope inForce(clerk.get());
    // Everything below is done from that list.
    const ProgramScope list(1, 113);
    const auto book = [] {
        TSampleInvoice invoice;
        invoice.Line("STK-001", 1, 100);
        invoice.Totals(100, 120);
        return WarningOf([&] { CHECK(TryImport(Receive(invoice.root))); });
    };
    Same("a clerk of purchases", book(), "");
    // Restricts saving in purchase invoices to days that are long past, so today is closed.
    edoc::Run("update tblkullanprogp set yedek5='2020-01-01', yedek6='2020-01-31' where program_no=2");
    // The rights were changed in the table, and the session must not go on with those that it has
    // read before.
    ForgetParamQueries();
    const QString closed = book();
    CHECK(closed.startsWith("Alış Faturası: ") && closed.contains("Bu tarihte"));
    // The rights are exchanged: the list may save, purchase invoices may not. The booking has to
    // be refused for the purchase.
    edoc::Run("update tblkullanprogp set yedek5=null, yedek6=null, kayit='H' where program_no=2");
    edoc::Run("update tblkullanprogp set kayit='E' where program_no=113");
    ForgetParamQueries();
    CHECK(book().startsWith("Alış Faturası: İşlem: Kayıt\nBu işlem için"));
}

// Tests how TIncomingDiscounts reads rates, without importing anything. Each case has up to four
// allowances of the whole and of the line, and senders write them in many ways.
static void Discounts()
{
    struct TAllowance {
        // Either a fraction or a percentage. 0.1 with an amount of 100 out of 1000 is 10 %, while
        // 0.5 with an amount of 5 is half a per cent. The amount decides.
        double rate, amount;
        const char* reason = "";
        bool charge = false;
    };
    const struct {
        std::vector<TAllowance> header, line;  // of 1000 lira
        // In the first case 100 is 10 % of 1000, 45 is 5 % of the 900 that are left and 17.1 is 2
        // % of 855. Only three general discounts are compared; the fourth isn't shown.
        const char* rates;                     // three general ones, three of the line
        // What is known of the sender. It helps where the amount is of no use: 0.15 with an amount
        // of 0 is 15 % as a rule, but 0.15 % for one who writes per cent.
        TSenderHabits habits{};
    } cases[] = {
        {{{0.1, 100}, {0.05, 45}, {0.02, 17.1}, {0.01, 8}}, {}, "10 5 2 0 0 0"},
        {{{5, 50, "GENEL ISK.2"}, {0.03, 28.5}}, {}, "0 5 3 0 0 0"},
        {{{0.1, 100, "Nakliye", true}, {0.5, 5}}, {}, "0.5 0 0 0 0 0"},
        {{{0.5, 500}}, {{0.5, 5}, {0.1, 100, "", true}, {1, 1000}}, "50 0 0 0.5 0 100"},
        {{{0.5, 0}}, {{0.15, 0}}, "50 0 0 15 0 0"},
        {{}, {{0.15, 0}}, "0 0 0 0.15 0 0", {.writesPercent = true}},
        {{{0.07, 70}}, {{0.2, 200, "[7; 12,5; 7]"}}, "7 0 0 12.5 7 0"},
        {{}, {{0.28, 280, "[10]    [Mal Fazlası: 2]"}}, "0 0 0 28 0 0"},
        {{}, {{0, 145, "ISK:10!12,5!"}}, "0 0 0 10 5 0"},
        {{}, {{0, 100}}, "0 0 0 10 0 0", {.omitsRate = true}},
    };
    for (const auto& each : cases) {
        TSampleInvoice invoice;
        const UblNode invoiceLine = invoice.Line("A", 10, 100);
        invoice.Totals(1000, 0);
        for (const TAllowance& a : each.header)
            invoice.Allowance(invoice.root, a.rate, a.amount, a.reason).set("ChargeIndicator", a.charge);
        // A charge among the discounts of a line gives no rate. In the fourth case its place, the
        // second, stays 0, and 100 % comes third. In "ISK:10!12,5!" the first rate takes 100 of
        // the 145, and the 45 that are left are 5 % of 900, whatever the note says.
        for (const TAllowance& a : each.line)
            invoice.Allowance(invoiceLine, a.rate, a.amount, a.reason)
                .set("ChargeIndicator", a.charge)
                .setAmount("BaseAmount", 1000, "TRY");
        TSampleDocument purchase(afAFat);
        // Allows the fourth and fifth general discount, since the first case has more than three.
        purchase.fat.Prm.ISKONTO4 = purchase.fat.Prm.ISKONTO5 = 'E';
        TIncomingDiscounts discounts(invoice.root, purchase.fat, each.habits);
        TGnlKalem line;
        // The header comes first. The note "[7; 12,5; 7]" of a line lists the general 7 % as well,
        // which then must not be taken off the line again.
        discounts.TakeHeader();
        discounts.TakeLine(invoiceLine, line);
        const auto& general = purchase.fat.Ust.Gen_Isk;
        Same("rates",
            Numbers({general[1].Oran, general[2].Oran, general[3].Oran, line.STra_SatIsk, line.STra_SatIsk2,
                line.STra_SatIsk3}),
            each.rates);
    }
}

// 1,000 at 20 %; 400 and the 7 lira of its packaging at 10 %.
static void PackagingContribution()
{
    TSampleInvoice invoice;
    invoice.Line("STK-001", 10, 100);
    invoice.Line("STK-003", 5, 80, 10);
    // The charge names no rate. With 10 % it adds 0.70 of VAT, 200 + 40 + 0.70 = 240.70, and only
    // so does the total reach 1647.70. With 20 % it would be 1648.40.
    invoice.Allowance(invoice.root, 0, 7, "GERİ KAZANIM KATILIM PAYI").set("ChargeIndicator", true);
    invoice.Totals(1400, 1647.7);
    const auto purchase = Import(invoice);
    Same("packaging", Stored(*purchase), "done 1647.7 1 true");
    // The 7 lira have a field of their own in the header and aren't a line or freight.
    Same("its place", Numbers({purchase->Ust.GekapTutar, purchase->Ust.KDV}), "7 240.7");
}

// Invoices of the wholesale market for produce: market dues, the tag number of the goods, and the
// commission that the agent keeps.
static void TheProduceMarket()
{
    edoc::Run("update tblparam set alism_hes_kod_2='153-01-001', alism_hes_kod_3='153-01-001'");
    NeededSession().ParamDoldur();
    Purchases("halfaturasi='E'");
    // With this the dues go into the second extra field of the header.
    WriteSetting("EFATURA", "HALFATURASI_RUSUM_EKMALIYETKULLANILSIN", "2");
    TSampleInvoice invoice;
    invoice.root.set("ProfileID", "HKS");
    UblNode line = invoice.Line("STK-001", 10, 100);
    line.add("Item/AdditionalItemIdentification").setId("ID", "K-77", "KUNYENO");
    invoice.Tax(line, "9944", "Rüsum", 1, 10);
    // 1000 with VAT is 1200, and the dues of 10 come on top.
    invoice.Totals(1000, 1210);
    auto purchase = Import(invoice);
    CHECK(purchase->Ust.Fat_AltM[2] == 10 && purchase->FGnlKalemler.IlkKalem()->KalemDetay.KunyeNo == "K-77");
    // Two rows of dues in the header are added up, 30 + 20. The 10 on the line is no longer
    // counted beside them.
    invoice.Tax(invoice.root, "9944", "Rüsum", 1, 30);
    invoice.Tax(invoice.root, "9944", "Rüsum", 1, 20);
    CHECK(Import(invoice)->Ust.Fat_AltM[2] == 50);

    invoice.root.set("InvoiceTypeCode", "KOMISYONCU");
    // Commission of 8 % is 80, and its VAT of 20 % is 16. Both are kept back, so the third extra
    // field gets -96 and 1200 - 96 = 1104 is owed.
    invoice.Allowance(invoice.root, 8, 80, "HKSKOMISYON");
    invoice.Allowance(invoice.root, 20, 16, "HKSKOMISYONKDV");
    invoice.Totals(1000, 1104);
    purchase = Import(invoice);
    const TGnlFatHalEk& costs = purchase->FatHalEkBilgiler;
    Same("commission", Numbers({costs.HKSKOMISYONORAN, costs.HKSKOMISYONKDVTUTAR, purchase->Ust.Fat_AltM[3]}),
        "8 16 -96");
    Same("its total", Stored(*purchase).left(9), "done 1104");
}

// Goods that come with records of their own: packs of drugs with lot and expiry, and machines that
// are bought under an investment certificate.
static void DrugsAndMachines()
{
    // The code on the card decides which record a line needs: 7 for the drug, 9 for the machine.
    edoc::Run(
        "update tblstsabitek set stokmevzuat=case stok_kodu when 'STK-001' then 7 when 'STK-002' then 9 else 0 end");
    edoc::Run("update tblstsabit set giris_seri='E' where stok_kodu='STK-001'");
    // The settings name the columns of the serial records into which serial, lot and expiry go.
    Purchases(
        "ilacfaturasi='E', yatirimtesvik='E', sirano='SERI_NO', partino='ACIK1', sonkultar='SON_KULLANMA_TARIHI'");
    edoc::Run("update tblparam set seri_takibi='E'");
    NeededSession().ParamDoldur();
    TSampleInvoice drugs;
    drugs.root.set("ProfileID", "ILAC_TIBBICIHAZ");
    UblNode line = drugs.Line("STK-001", 2, 100);
    // One entry for each of the two packs. The parts are marked in parentheses, and the expiry is
    // year, month, day. A day of 00 means the end of the month, so 280200 is the 29th of February.
    for (const char* id : {"(GTIN)869(BN)B1(SN)S1(XD)291130", "(GTIN)869(BN)B1(SN)S2(XD)280200"})
        line.add("Item/AdditionalItemIdentification").setId("ID", id, "ILAC");
    drugs.Totals(200, 240);
    Import(drugs);
    Expect("drugs",
        "select string_agg(concat_ws(' ', stok_kodu, urunno, partino, d.sirano, sonkultar::date), ', ' order by "
        "d.inckeyno) "
        "from tblefatilacdetay d join tblsthar h on h.inckeyno=d.refinckeyno",
        "STK-001 869 B1 S1 2029-11-30, STK-001 869 B1 S2 2028-02-29");
    // The same packs have to be among the serials of the stock, too, not only in the drug records.
    Expect("serials",
        "select string_agg(concat_ws(' ', seri_no, acik1, son_kullanma_tarihi::date), ', ' order by seri_no) from "
        "tblseritra",
        "S1 B1 2029-11-30, S2 B1 2028-02-29");
    // Four digits are no full date. The warning names the form that is expected.
    line.add("Item/AdditionalItemIdentification").setId("ID", "(GTIN)869(XD)2911", "ILAC");
    CHECK(WarningOf([&] { Import(drugs); }).contains("YYAAGG"));

    TSampleInvoice machines;
    machines.root.set("ProfileID", "YATIRIMTESVIK").set("ContractDocumentReference/ID", "123456");
    machines.root.set("ContractDocumentReference/IssueDate", QDate(2026, 2, 5));
    machines.Line("STK-002", 1, 100)
        .set("Item/ItemInstance/SerialID", "M1")
        .set("Item/ItemInstance/ProductTraceID", "7");
    machines.Totals(100, 120);
    // Number and date of the certificate are kept with the purchase as JSON, the date with a year
    // of two digits.
    Same("certificate", Import(machines)->Ek.EbelgeDetayJson, R"({"YTBNo":"123456","YTBTarih":"05.02.26"})");
    Expect("machines", "select makineid||' '||makinesirano from tblyattesvikdetay where refinckeyno>0", "M1 7");
    machines.Line("STK-003", 1, 100);
    // The second line has no machine record, and its card isn't marked for one. One such line is
    // enough to refuse the whole invoice, and the message begins with its stock.
    CHECK(!TryImport(Receive(machines.root)) && errors.HataMesajiGetir().startsWith("STK-003"));
}

// The communication tax is outside of the VAT, and owed all the same.
static void BillsWithTheirOwnTaxes()
{
    edoc::Run("insert into tblstsabit (stok_kodu, sube_kodu, isletme_kodu, muh_detaykodu) values ('HIZ-TEL', 0, 1, 1),"
              " ('ELEKTRIK', 0, 1, 1)");
    // Tariffs, too, are services, cards of type 'D', which need no waybill. GoodsComeOnce() uses
    // HIZ-TEL again later.
    edoc::Run("insert into tblstsabitek (stok_kodu, tur) values ('HIZ-TEL', 'D'), ('ELEKTRIK', 'D')");
    const struct {
        const char *service, *tax;
        // "base" is what bears VAT. For the telephone that is 100: 20 of VAT and 10 of its own tax
        // make 130. For electricity the tax is part of the base, 110 x 1.2 = 132.
        double base, total;
        // The tax becomes a second line. Its rate tells whether it bears VAT: "10 0" for the
        // telephone, "10 20" for electricity.
        const char *stored, *lines;
        // A discount reduces the service and not the tax: 90 x 1.2 + 10 = 118.
        double off = 0;  // the whole, in per cent
        bool headerAlone = false;
    } bills[] = {{"HIZ-TEL", "4080", 100, 130, "done 130 1 true", "100 20, 10 0"},
        {"ELEKTRIK", "4071", 110, 132, "done 132 1 true", "100 20, 10 20"},
        {"HIZ-TEL", "4080", 100, 118, "done 118 1 true", "100 20, 10 0", 10},
        {"HIZ-TEL", "4081", 100, 130, "done 130 1 true", "100 20, 10 0", 0, true},
        {"ELEKTRIK", "4071", 110, 132, "done 132 1 true", "100 20, 10 20", 0, true}};
    for (const auto& [service, tax, base, total, stored, lines, off, headerAlone] : bills) {
        TSampleInvoice invoice;
        UblNode line = invoice.Line(service, 1, 100);
        line.setAmount("LineExtensionAmount", 100, "TRY");
        // Where the tax is in the header alone, the line's base says 100 for both services. Then
        // only the VAT row of the header shows whether the tax is in it.
        line.make("TaxTotal/TaxSubtotal").setAmount("TaxableAmount", headerAlone ? 100 : base, "TRY");
        invoice.Tax(invoice.root, "0015", "KDV", 20, (base - off) * 0.2).setAmount("TaxableAmount", base - off, "TRY");
        invoice.Tax(headerAlone ? invoice.root : line, tax, "Vergi", 10, 10);
        if (off != 0)
            invoice.Allowance(invoice.root, off, off);
        invoice.Totals(100, total);
        invoice.root.setAmount("LegalMonetaryTotal/TaxExclusiveAmount", 100 - off, "TRY");
        const auto purchase = Import(invoice);
        Same(service, Stored(*purchase), stored);
        Same("its tax", LinesOf(*purchase, "trim_scale(sthar_bf), trim_scale(sthar_kdv)"), lines);
    }
}

// E-waybills become waybills in the books. How much is entered depends on the policy: what was
// sent, what the buyer has accepted, or that and what came in excess.
static void Waybills()
{
    TSampleInvoice halved;  // whose price their goods have where they name none
    halved.Allowance(halved.Line("STK-002", 4, 250), 0.5, 500);
    halved.Totals(500, 600);
    Import(halved);
    // The answer accepts 8 of the 10 and reports 3 in excess, hence 10, 8 and 8 + 3 = 11. The
    // second line wasn't answered and keeps its 4 in each case. Its price of 125 is that of the
    // halved invoice above.
    const std::pair<TEirsMiktarFlag, const char*> cases[] = {
        {emfIrsMik, "10 7.5, 4 125"}, {emfKabulMik, "8 7.5, 4 125"}, {emfKabulFazlaMik, "11 7.5, 4 125"}};
    const TIncomingImport job{errors, afAIrs, GetFatParam(afAIrs)};
    // Each round receives a new waybill, as one that has been entered can't be entered again under
    // another policy.
    for (const auto& [policy, lines] : cases) {
        UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
        waybill.add("DespatchLine")
            .set("Item/SellersItemIdentification/ID", "STK-001")
            .setQuantity("DeliveredQuantity", 10, "C62")
            .setAmount("Shipment/GoodsItem/InvoiceLine/Price/PriceAmount", 7.5, "TRY");
        waybill.add("DespatchLine")
            .set("Item/BuyersItemIdentification/ID", "STK-002")
            .setQuantity("DeliveredQuantity", 4, "C62");
        const TSampleReceived received = Receive(waybill);
        // The answer refers to the waybill by the UUID in its XML.
        edoc::Run(
            "insert into tblefatyanit (yanitid, refzarfid) values ($1, $2)", {received.envelope, waybill.text("UUID")});
        edoc::Run("insert into tbleirsyanitkalem (refyanitid, kalem_sirano, teslim_miktar, fazla_miktar) values ($1, "
                  "1, 8, 3)",
            {received.envelope});

        // No card is given, and the supplier isn't looked for any further: that is a refusal and
        // not yet an entry, so the same waybill can be entered below.
        CHECK(!job.EirsaliyeToIrsaliye(received.envelope, -1, {}, policy)
            && errors.HataMesajiGetir().contains("cari kartı"));
        // A waybill mustn't be booked as an invoice, though both arrive in envelopes.
        CHECK(WarningOf([&] { TryImport(received); }).contains("başka türden"));
        const auto purchase = job.EirsaliyeToIrsaliye(received.envelope, -1, "320100", policy);
        Same("waybill", LinesOf(*purchase, "trim_scale(sthar_gcmik), trim_scale(coalesce(sthar_bf, 0))"), lines);
        CHECK(Stored(*purchase).startsWith("done"));
        Expect("its header", Sql("select supp_cari_isim from tbleirsmas where efatinckeyno=%1", received.key),
            "Demo Ticaret A.Ş.");
        // Another card doesn't help: the waybill as such has been entered.
        CHECK(
            WarningOf([&] { job.EirsaliyeToIrsaliye(received.envelope, -1, "120100", policy); }).contains("daha önce"));
    }
}

// At the rate of its day, which is all that is known until its invoice comes: nobody enters goods that cost nothing.
static void AWaybillInDollars()
{
    Purchases("doviz_takip_hangisi=2");  // selling
    UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
    for (const double price : {2.5, 10.0})
        waybill.add("DespatchLine")
            .set("Item/SellersItemIdentification/ID", "STK-001")
            .setQuantity("DeliveredQuantity", 10, "C62")
            .setAmount("Shipment/GoodsItem/InvoiceLine/Price/PriceAmount", price, "USD");
    const TIncomingImport job{errors, afAIrs, GetFatParam(afAIrs)};
    const auto purchase = job.EirsaliyeToIrsaliye(Receive(waybill).envelope, -1, "320100", emfIrsMik);
    // 2.5 x 42.38 = 105.95, and 10 x 42.38 = 423.8. The dollar price stays on the line.
    Same("in dollars", LinesOf(*purchase, "trim_scale(sthar_bf), trim_scale(sthar_dovfiat), sthar_dovtip"),
        "105.95 2.5 1, 423.8 10 1");  // at 42.38

    edoc::Run("update doviz set sira=sira+100");  // nobody has entered rates
    // Received once and tried twice. The attempt without rates fails with a warning that names the
    // goods, and must leave the waybill free for the second one.
    const QString envelope = Receive(waybill).envelope;
    CHECK(WarningOf([&] { job.EirsaliyeToIrsaliye(envelope, -1, "320100", emfIrsMik); }).contains("STK-001"));
    edoc::Run("update doviz set sira=sira-100");
    Purchases("doviz_takip_hangisi=0");  // kept in lira: the company's kind counts
    CHECK(job.EirsaliyeToIrsaliye(envelope, -1, "320100", emfIrsMik));

    // Whose account is in dollars: what was paid last is so many of them, and nobody has to say it.
    Purchases("doviz_takip='E'");
    edoc::Run("update tblcasabit set doviz_tipi=1 where cari_kod='320100'");
    UblNode bare = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
    bare.add("DespatchLine")
        .set("Item/SellersItemIdentification/ID", "STK-001")
        .setQuantity("DeliveredQuantity", 10, "C62");
    // The waybill names no price at all. The line still gets one in dollars, and the mark 'S'
    // tells where it came from.
    const auto priced = job.EirsaliyeToIrsaliye(Receive(bare).envelope, -1, "320100", emfIrsMik);
    CHECK(Stored(*priced).startsWith("done"));
    Same("without a price", LinesOf(*priced, "sthar_dovtip, sthar_dovfiat>0, left(soyleyen, 1)"), "1 t S");
    // Account and currency setting go back, since GoodsComeOnce() and those after it count in
    // lira.
    edoc::Run("update tblcasabit set doviz_tipi=0 where cari_kod='320100'");
    Purchases("doviz_takip='H'");
}

// The waybill's number as its sender writes it in the invoice: his own, without the year.
static UblNode WaybillOf(double quantity)
{
    UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
    waybill.add("DespatchLine")
        .set("Item/SellersItemIdentification/ID", "STK-001")
        .setQuantity("DeliveredQuantity", quantity, "C62");
    return waybill;
}
// "quantity" pieces at 100 with 20 % VAT. The waybills are named in the XML only. Tests in which
// the waybill comes after the invoice also write the reference into tblefatdocref, where it can be
// looked up later.
static TSampleInvoice InvoiceFor(
    double quantity, std::initializer_list<const char*> waybills, const char* stock = "STK-001")
{
    TSampleInvoice invoice;
    invoice.Line(stock, quantity, 100);
    invoice.Totals(100 * quantity, 120 * quantity);
    for (const char* number : waybills) {
        UblNode reference = invoice.root.add("DespatchDocumentReference");
        reference.set("ID", number).set("IssueDate", QDate::currentDate());
    }
    return invoice;
}
// All incoming lamps in all warehouses and branches. Since the tests before have left some, only
// differences mean anything.
static QString InStock()
{
    return Value(
        "select trim_scale(sum(sthar_gcmik))::text from tblsthar where stok_kodu='STK-001' and sthar_gckod='G'");
}

// Goods that both a waybill and an invoice name are in stock once, whichever comes first, and wait
// on the waybill again when the invoice goes. The later parts are the cases in which somebody has
// to decide: too many billed, another card, another branch, or a time before the books.
static void GoodsComeOnce()
{
    const QString year = QString::number(QDate::currentDate().year());
    const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
    // Enters an e-waybill and answers its own number, or the error instead, which then shows up in
    // the comparisons that use it.
    const auto arrive = [&](double quantity, const QString& number) {
        const TSampleReceived received = Receive(WaybillOf(quantity), number);
        const auto entered = waybills.EirsaliyeToIrsaliye(received.envelope, -1, "320100", emfIrsMik);
        CHECK(entered);
        return entered ? QString(entered->Ust.FatIrs_No) : errors.HataMesajiGetir();
    };
    // "before" is read when the lambda is made, so each later call answers what has come since the
    // start of this function.
    const auto stockAfter = [before = InStock().toDouble()] { return InStock().toDouble() - before; };

    // Two waybills and their invoice, whose lines stay in the warehouses and projects to which the goods came
    const QString first = arrive(6, "DMI" + year + "000000051"), second = arrive(4, "DMI" + year + "000000052");
    // Gives the two waybills different projects, and the second another warehouse as well, so that
    // it can be seen from which one a line of the invoice has its place.
    edoc::Run("update tblsthar set proje_kodu='P1' where fisno=$1", {first});
    edoc::Run("update tblsthar set depo_kodu=2, proje_kodu='P2' where fisno=$1", {second});
    auto purchase = Import(InvoiceFor(10, {"DMI000000000051", "DMI000000000052"}));
    Same("billed", Stored(*purchase), "done 1200 1 true");
    // The single line of 10 is split over the waybills, 6 and 4. Each part keeps the warehouse,
    // the project and the number of its waybill.
    Same("its lines", LinesOf(*purchase, "trim_scale(sthar_gcmik), depo_kodu, proje_kodu, irsaliye_no"),
        "6 1 P1 " + first + ", 4 2 P2 " + second);
    Same("its project", purchase->Ust.Proje_Kodu, "P1");
    Same("once in stock", QString::number(stockAfter()), "10");
    // A billed waybill no longer has kind '4', under which open ones are kept.
    Expect("no waybill waits",
        Sql("select count(*) from tblfatuirs where ftirsip='4' and fatirs_no in %1", QStringList{first, second}), "0");
    TSampleDocument cancelled(afAFat);
    CHECK(cancelled.Load(qPrintable(QString(purchase->Ust.FatIrs_No))));
    // As long as the e-invoice is tied to it, the purchase can't be cancelled. The message tells
    // where to untie it.
    CHECK(!cancelled.fat.Iptal(nullptr, false, false, true, fiDefault)
        && cancelled.errors.HataMesajiGetir().contains("E-Fatura Eşleştirme İptali"));
    ReleaseEfaturaRecord(cancelled.fat);
    CHECK(cancelled.fat.Iptal(nullptr, false, false, true, fiDefault) || cancelled.Tell());
    // Still 10: the goods move from the lines of the purchase back to those of the waybills.
    Same("given back", QString::number(stockAfter()), "10");
    Expect("both wait again",
        Sql("select string_agg(trim_scale(sthar_gcmik)||' '||depo_kodu, ', ' order by sthar_gcmik desc) from tblsthar "
            "where sthar_ftirsip='4' and fisno in %1",
            QStringList{first, second}),
        "6 1, 4 2");

    // The invoice came first: its waybill brings nothing, except what was not billed
    const TSampleReceived invoice = Receive(InvoiceFor(5, {"DMI000000000053"}).root);
    edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, "
              "'DMI000000000053', 'IRSALIYE', current_date from tblefatmas where efatinckeyno=$1",
        {invoice.key});
    // The 5 enter the stock with the invoice, 10 + 5 = 15, because their waybill isn't there yet.
    purchase = TryImport(invoice);
    Same("billed before", QString::number(stockAfter()), "15");
    const QString late = arrive(7, "DMI" + year + "000000053");
    // Of the 7 on the waybill 5 had come already, so only 2 are added.
    Same("the rest came", QString::number(stockAfter()), "17");
    // The waybill has two rows now: 2 pieces that still wait, and a billed one of 0 pieces that
    // points to the purchase.
    Expect("what waits of it",
        Sql("select string_agg(sthar_ftirsip||trim_scale(sthar_gcmik)||' '||coalesce(irsaliye_no,''), ', ' order by "
            "sthar_ftirsip) from tblsthar where fisno=%1",
            late),
        "42 " + late + ", B0 " + purchase->Ust.FatIrs_No);

    // More was billed than delivered, or the waybill has nothing left: somebody has to look at it
    arrive(1, "DMI" + year + "000000054");
    for (const char* bill : {"too much", "a second bill"}) {
        // The waybill brought 1 and the invoice bills 3. The first time two are too many, and the
        // second time nothing at all is left. Both stay open, with one message that speaks of the
        // waybill.
        purchase = Import(InvoiceFor(3, {"DMI000000000054"}));
        Same(bill, Stored(*purchase), "open 360 0 false");
        CHECK(told.size() == 1 && told[0].contains("irsaliye"));
    }

    // The invoice is typed, and its e-invoice tied to it
    const double before = stockAfter();
    const QString typedFor = arrive(3, "DMI" + year + "000000056");
    const TSampleReceived paper = Receive(InvoiceFor(3, {"DMI000000000056"}).root);
    edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, "
              "'DMI000000000056', 'IRSALIYE', current_date from tblefatmas where efatinckeyno=$1",
        {paper.key});
    TSampleDocument typed(afAFat);
    typed.Head("T00000000000056", "320100");
    typed.Line("STK-001", 3, 100);
    typed.fat.fFatnoLinkedEfatnoId = paper.key;
    CHECK(typed.Save() || typed.Tell());
    // Ties the typed purchase to its e-invoice, whose reference names the waybill. It has to be
    // done in a transaction, as it is when the program does it.
    edoc::Atomically([&] { UpdateEfaturaNo(typed.fat); });
    // The waybill had brought 3 and the typed invoice the same 3, and together they count once.
    Same("typed", QString::number(stockAfter() - before), "3");
    // 'B' and the number of the purchase: the waybill knows by which invoice it was billed.
    Expect("its waybill", Sql("select ftirsip||s_yedek1 from tblfatuirs where fatirs_no=%1", typedFor),
        "BT00000000000056");
    ReleaseEfaturaRecord(typed.fat);  // without the invoice the waybill holds its goods again
    CHECK(typed.Load("T00000000000056") && (typed.fat.Iptal(nullptr, false, false, true, fiDefault) || typed.Tell()));
    Same("given back", QString::number(stockAfter() - before), "3");
    Expect("open again", Sql("select ftirsip from tblfatuirs where fatirs_no=%1", typedFor), "4");

    // The goods stand on another card of the same company
    arrive(1, "DMI" + year + "000000055");
    TEfaturaManager manager;
    manager.HataForm = &errors;
    const TSampleReceived other = Receive(InvoiceFor(1, {"DMI000000000055"}).root);
    CHECK(!manager.EfaturaToFatura(other.envelope, other.key, "120100") && errors.HataMesajiGetir().contains("320100"));

    // They came to another branch
    edoc::Run("insert into tblsubeler (sube_kodu, isletme_kodu, unvan) values (8, 1, 'Kıyı')");
    // The waybill is entered here, and then its header is moved to branch 8.
    edoc::Run("update tblfatuirs set sube_kodu = 8 where fatirs_no = $1", {arrive(1, "DMI" + year + "000000057")});
    CHECK(!TryImport(Receive(InvoiceFor(1, {"DMI000000000057"}).root)) && errors.HataMesajiGetir().contains("Kıyı"));
    // This one stays in the main branch. An invoice for waybills of two branches can't be entered
    // as a whole in either of them.
    arrive(1, "DMI" + year + "000000059");
    CHECK(!TryImport(Receive(InvoiceFor(2, {"DMI000000000057", "DMI000000000059"}).root))
        && errors.HataMesajiGetir().contains("merkezde"));
    // The invoice names a waybill of the other branch, but bills a service, which no waybill
    // brings. So it may be entered here.
    Same("their freight", Stored(*Import(InvoiceFor(1, {"DMI000000000057"}, "HIZ-TEL"))), "done 120 1 true");
    const TSampleReceived there = Receive(InvoiceFor(1, {}).root),
                          itsWaybill = Receive(WaybillOf(1), "DMI" + year + "000000058");
    edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, "
              "'DMI000000000058', 'IRSALIYE', current_date from tblefatmas where efatinckeyno=$1",
        {there.key});
    CHECK(TryImport(there));
    // Moves the purchase to branch 8, the row of the e-invoice and its lines together. The waybill
    // that it names is then refused here.
    edoc::Run("with bill as (update tblefatura set sube_kodu = 8 where inckeyno = $1 returning fatirs_no) update "
              "tblsthar set sube_kodu = 8 from bill where fisno = fatirs_no",
        {there.key});
    CHECK(!waybills.EirsaliyeToIrsaliye(itsWaybill.envelope, -1, "320100", emfIrsMik)
        && errors.HataMesajiGetir().contains("Kıyı"));
    edoc::Run("update tblsthar set stok_kodu = 'HIZ-TEL' where sube_kodu = 8");  // it bills their freight alone
    CHECK(waybills.EirsaliyeToIrsaliye(itsWaybill.envelope, -1, "320100", emfIrsMik));
    edoc::Run("delete from tblsubeler where sube_kodu = 8");

    // They had come before the books began
    edoc::Run("insert into tblacilismas (sube_kodu, fisno, tarih, islendi) values (0, 1, current_date + 1, 'E')");
    edoc::Run("insert into tblacilistra (sube_kodu, fisno, tur, sira, kod) values (0, 1, 'S', 1, 'STK-001')");
    CHECK(!TryImport(Receive(InvoiceFor(1, {"DMI000000000077"}).root))
        && errors.HataMesajiGetir().contains("DMI000000000077"));
    // Counted today, the waybill is no longer older than the books, and the invoice may bring its
    // goods.
    edoc::Run("update tblacilismas set tarih = current_date");
    CHECK(TryImport(Receive(InvoiceFor(1, {"DMI000000000077"}).root)));
    edoc::Run("delete from tblacilistra");
    edoc::Run("delete from tblacilismas");
}

// They ask for more money, and nothing enters the stock again.
static void PriceDifferences()
{
    const QString year = QString::number(QDate::currentDate().year());
    // Writes the reference for a received invoice and hands the invoice back, so that it can be
    // imported in one expression.
    const auto naming = [](const TSampleReceived& invoice, const char* waybill) {
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2, "
                  "'IRSALIYE', current_date from tblefatmas where efatinckeyno=$1",
            {invoice.key, QString(waybill)});
        return invoice;
    };
    const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
    CHECK(waybills.EirsaliyeToIrsaliye(
        Receive(WaybillOf(12), "DMI" + year + "000000151").envelope, -1, "320100", emfIrsMik));
    // Each invoice bills 10. Of the first waybill, which brought 12, 2 are left; the goods of the
    // second came with its invoice.
    for (const char* waybill : {"DMI000000000151", "DMI000000000152"})  // nobody enters the second one
        CHECK(TryImport(naming(Receive(InvoiceFor(10, {waybill}).root), waybill)));
    const struct {
        const char *what, *waybill, *note, *item;
        double price;
        // The M is put behind by the test when the purchase is marked as a price difference. Such
        // a line has 0 pieces and the whole amount as its price, "0 50" for 10 x 5. At the full
        // price of 100 it is taken for goods: 2 are left on the waybill and 8 were never
        // delivered, so it stays open.
        const char *type, *stored, *lines;
    } cases[] = {
        {"of a waybill that was billed", "DMI000000000151", "", "", 5, "SATIS", "done 60 1 true M", "0 50"},
        {"of one that nobody has entered", "DMI000000000152", "", "", 5, "SATIS", "done 60 1 true M", "0 50"},
        {"billed a second time", "DMI000000000151", "", "", 100, "SATIS", "open 1200 0 false ", "2 100, 8 100"},
        {"in a note", "", "DMF2026000000001 nolu faturanın FİYAT FARKIDIR", "", 5, "SATIS", "done 60 1 true M", "0 50"},
        {"on its line", "", "", "Masa lambası fiyat farkı", 5, "SATIS", "done 60 1 true M", "0 50"},
        {"from the buyer", "", "Fiyat farkı iade faturası", "", 5, "IADE", "done 60 1 true M", "0 50"},
        {"may follow", "", "Geç ödemede fiyat farkı faturası kesilir.", "", 5, "SATIS", "done 60 1 true ", "10 5"},
    };
    for (const auto& [what, waybill, note, item, price, type, stored, lines] : cases) {
        TSampleInvoice invoice = *waybill ? InvoiceFor(10, {waybill}) : InvoiceFor(10, {});
        // The note counts by its meaning: one that calls the invoice a price difference makes it
        // one, and one that only says that such an invoice may follow doesn't.
        invoice.root.set("InvoiceTypeCode", type).addText("Note", note);
        UblNode line = invoice.root.find("InvoiceLine");
        line.setAmount("Price/PriceAmount", price, "TRY");
        if (*item)
            line.set("Item/Name", item);
        invoice.Totals(10 * price, 12 * price);
        const auto purchase = Import(invoice);
        Same(what, Stored(*purchase) + ' ' + QString(purchase->Ust.Yedek.isNull() ? "" : "M"), stored);
        Same(what, LinesOf(*purchase, "trim_scale(sthar_gcmik), trim_scale(sthar_nf)"), lines);
    }
    // The invoice for 10 had brought the goods of this waybill, and the price difference brought
    // none. So the stock must not change when the waybill itself arrives.
    const QString before = InStock();
    CHECK(waybills.EirsaliyeToIrsaliye(
        Receive(WaybillOf(10), "DMI" + year + "000000152").envelope, -1, "320100", emfIrsMik));
    Same("the waybill comes last", InStock(), before);

    // What the first invoice has left of a waybill may be cheap: it is billed, and no difference
    CHECK(waybills.EirsaliyeToIrsaliye(
        Receive(WaybillOf(12), "DMI" + year + "000000153").envelope, -1, "320100", emfIrsMik));
    Import(InvoiceFor(5, {"DMI000000000153"}));
    TSampleInvoice rest = InvoiceFor(7, {"DMI000000000153"});
    // 20 instead of 100 looks like a difference. But 7 pieces are still open on this waybill, just
    // as many as are billed, so it is an ordinary purchase of 140 and VAT.
    rest.root.setAmount("InvoiceLine/Price/PriceAmount", 20, "TRY");
    rest.Totals(140, 168);
    const auto purchase = Import(rest);
    Same("the rest", Stored(*purchase), "done 168 1 true");
    Same("the rest", LinesOf(*purchase, "trim_scale(sthar_gcmik), trim_scale(sthar_nf)"), "7 20");
}

// Whatever has become of its link, and whichever card of its sender was chosen.
static void NothingIsBookedTwice()
{
    // A second card with the tax number of the first, so that an invoice can be booked on the
    // wrong one.
    edoc::Run("insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vergi_numarasi, sube_kodu, isletme_kodu)"
              " select '320199', 'Öteki kart', cari_tip, m_kod, vergi_numarasi, sube_kodu, isletme_kodu from tblcasabit"
              " where cari_kod = '320100'");
    edoc::Run("insert into tblcasabitek (cari_kod) values ('320199')");
    const QString year = QString::number(QDate::currentDate().year());
    const TIncomingImport invoices{errors, afAFat, GetFatParam(afAFat)}, waybills{errors, afAIrs, GetFatParam(afAIrs)};
    // Takes the link between the document and its e-document away. The document itself stays in
    // the books.
    const auto undo = [](const TSampleReceived& received, bool waybill) {
        UndoDocumentMatch(ReadEDocumentRow(received.key, waybill), waybill);
    };

    // An invoice and a waybill on the wrong card: first that is deleted
    const TSampleReceived invoice = Receive(InvoiceFor(10, {}).root),
                          waybill = Receive(WaybillOf(14), "DMI" + year + "000000161");
    const auto purchase = invoices.EfaturaToFatura(invoice.envelope, invoice.key, "320199");
    const auto arrived = waybills.EirsaliyeToIrsaliye(waybill.envelope, -1, "320199", emfIrsMik);
    CHECK(purchase && arrived);
    undo(invoice, false);
    undo(waybill, true);
    // Tries both once more on the right card. Each refusal has to name the wrong card on which the
    // document still stands, hence the count of 2.
    const auto again = [&] {
        return WarningOf([&] { invoices.EfaturaToFatura(invoice.envelope, invoice.key, "320100"); })
            + WarningOf([&] { waybills.EirsaliyeToIrsaliye(waybill.envelope, -1, "320100", emfIrsMik); });
    };
    CHECK(again().count("320199") == 2);
    // A waybill that has been billed is no longer of the open kind, and has to be found all the
    // same.
    edoc::Run("update tblfatuirs set ftirsip = 'B' where fatirs_no = $1", {QString(arrived->Ust.FatIrs_No)});  // billed
    CHECK(again().count("320199") == 2);
    for (const auto& [kind, document] : {std::pair{afAFat, purchase.get()}, {afAIrs, arrived.get()}}) {
        // Opens the waybill again, as it is to be deleted as an open one. For the purchase nothing
        // changes.
        edoc::Run("update tblfatuirs set ftirsip = '4' where ftirsip = 'B' and fatirs_no = $1",
            {QString(document->Ust.FatIrs_No)});
        TSampleDocument wrong(kind);
        CHECK(wrong.Load(qPrintable(QString(document->Ust.FatIrs_No)))
            && (wrong.fat.Iptal(nullptr, true, false, true, fiDefault) || wrong.Tell()));
    }
    Same("on the right card", again(), "");

    // It was booked as a voucher, which stayed
    const TSampleReceived rent = Receive(InvoiceFor(1, {}).root);
    // A voucher that owes the supplier 120 and names the invoice by its official number.
    edoc::Run("insert into tbldekotra (sube_kodu, seri_no, dekont_no, sira_no, fisno, tarih, c_m, kod, b_a, tutar)"
              " values (0, 'GD', 61, 1, $1, current_date, 'C', '320100', 'A', 120)",
        {rent.number});
    CHECK(WarningOf([&] { TryImport(rent); }).contains("GD/61"));
    // The check can also be called on its own, within a transaction, and finds the same voucher.
    CHECK(WarningOf([&] {
        edoc::Atomically([&] { NeedUnbooked({.key = rent.key, .customer = "320100"}); });
    }).contains("GD/61"));
    // On the other side of the account the voucher is a payment of the invoice, and that doesn't
    // stand in the way of booking it.
    edoc::Run("update tbldekotra set b_a = 'B' where dekont_no = 61 and seri_no = 'GD'");  // it is paid by it
    CHECK(TryImport(rent));

    // Goods for export: their invoice becomes a waybill itself
    const auto forExport = [](const char* names) {
        TSampleInvoice invoice = InvoiceFor(10, {names});
        // The supplier asks for the net amount of 1000, as is usual for this type.
        invoice.root.set("InvoiceTypeCode", "IHRACKAYITLI").setAmount("LegalMonetaryTotal/PayableAmount", 1000, "TRY");
        const TSampleReceived received = Receive(invoice.root);
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2,"
                  " 'IRSALIYE', current_date from tblefatmas where efatinckeyno = $1",
            {received.key, names});
        return received;
    };
    CHECK(waybills.EirsaliyeToIrsaliye(
        Receive(WaybillOf(10), "DMI" + year + "000000162").envelope, -1, "320100", emfIrsMik));
    // The invoice would be entered as a waybill, and the one that it names has brought the goods.
    // Only one of the two may be in the books.
    CHECK(!TryImport(forExport("DMI000000000162")) && errors.HataMesajiGetir().contains("DMI"));
    CHECK(TryImport(forExport("DMI000000000163")));
    // The other way round: the invoice has become a waybill, so the real one is refused when it
    // comes.
    CHECK(!waybills.EirsaliyeToIrsaliye(
              Receive(WaybillOf(10), "DMI" + year + "000000163").envelope, -1, "320100", emfIrsMik)
        && errors.HataMesajiGetir().contains("ihraç kayıtlı"));
}

// Its printed copy was typed, with a mistake in the number: on the same day, on another, and longer ago.
static void TypedWithAnotherNumber()
{
    const struct {
        const char* what;
        int daysAgo;
        double total;
        // What the user says, and 0 where he must not be asked at all. Five days apart and the
        // same total lead to the question; seven days or one lira of difference don't.
        int answer;
        const char* becomes;  // purchases of that supplier, and those with an e-invoice
    } cases[] = {{"it is this", 0, 1200, mrYes, "1 1"}, {"it is another", 0, 1200, mrNo, "2 1"},
        {"typed as of another day", 5, 1200, mrYes, "1 1"}, {"last week's", 7, 1200, 0, "2 1"},
        {"another total", 0, 1201, 0, "2 1"}};
    for (const auto& [what, daysAgo, total, answer, becomes] : cases) {
        // Empties the tables completely, for the purchases of all suppliers. That is why main()
        // runs this test last.
        for (const char* table : {"tblsthar", "tblfatuirs", "tblefatura"})
            edoc::Run(QString("delete from ") + table);
        TSampleDocument typed(afAFat);
        // The typed purchase has a number that resembles nothing, and comes to 1200 with VAT.
        typed.Head("0000000MISTYPED", "320100");
        typed.fat.Ust.Gib_Fatirs_No = "DMX2026000000999";
        typed.fat.Ust.Tarih = typed.fat.Ust.Tarih.addDays(-daysAgo);
        typed.Line("STK-002", 10, 100);
        CHECK(typed.Save() || typed.Tell());
        int asked = 0;
        const TPreparedAnswers answers({.Form = [](TForm& window) { return window.ModalResult = mrNo, true; },
            .Question = [&](const QString&, int) { return asked++, answer; }});
        TSampleInvoice invoice;
        // Ten pieces at total / 12 give the total again when 20 % is added: 1200 / 12 = 100.
        invoice.Line("STK-002", 10, total / 12);
        invoice.Totals(total / 1.2, total);
        const TSampleReceived received = Receive(invoice.root);
        const auto purchase = TIncomingImport{errors, afAFat, GetFatParam(afAFat)}.EfaturaToFatura(
            received.envelope, received.key);
        // A purchase results in each case. The question comes once where an answer is planned and
        // otherwise never.
        CHECK(purchase && asked == (answer != 0));
        // With "yes" the typed purchase is taken over: one purchase, which carries the numbers of
        // the e-invoice. With "no" there are two, of which one has it.
        Same(what,
            edoc::Read("select concat_ws(' ', count(*), count(e.inckeyno)) found from tblfatuirs f left join "
                       "tblefatura e on e.fatirs_no = f.fatirs_no and e.gib_fatirs_no = f.gib_fatirs_no where "
                       "f.ftirsip = '2'")
                .Text("found"),
            becomes);
    }
}

// With another number or card a purchase goes on standing for its e-document.
static void ItsEDocumentFollows()
{
    const TSampleReceived received = Receive(InvoiceFor(1, {}).root);
    const auto purchase = TryImport(received);
    TKeyChange change{.number = "T00000000000078"};
    TSampleDocument renamed(afAFat);
    CHECK(renamed.Load(qPrintable(QString(purchase->Ust.FatIrs_No)))
        && (ChangeDocumentKey(renamed.fat, change) || renamed.Tell()));
    // Both rows of the e-document follow the new number, or it would stand for a purchase that no
    // longer exists.
    Expect("linked",
        Sql("select concat_ws(' ', e.fatirs_no, m.fatirs_no, e.cari_kodu) from tblefatura e join tblefatmas m on"
            " m.efatinckeyno = e.inckeyno where e.inckeyno = %1",
            received.key),
        "T00000000000078 T00000000000078 320100");
    {
        const char* const owed =
            "select trim_scale(geneltoplam)::text from fatuirs where fatirs_no = 'T00000000000078'";
        const QString before = Value(owed);
        // The new card has a discount of 10 %. The purchase has to owe the same as before, because
        // the invoice says how much it is.
        edoc::Run("update tblcasabit set iskonto_orani = 10 where cari_kod = '120001'");
        TKeyChange other{.customer = "120001"};
        TSampleDocument given(afAFat);
        CHECK(given.Load("T00000000000078") && (ChangeDocumentKey(given.fat, other) || given.Tell()));
        Expect("owed as it says", owed, before);
    }
    TSampleDocument kept(afAFat);
    // After both changes the purchase is still tied to its e-invoice, and so it still can't be
    // cancelled just like that.
    CHECK(kept.Load("T00000000000078") && !kept.fat.Iptal(nullptr, true, false, true, fiDefault));
}

// The clerk types the number of a printed waybill as he reads it, and its sender names it as he writes it.
static void PrintedWaybills()
{
    // What was typed, and what the invoice names. Zeros in the middle, a space, a dash or a letter
    // that one of them left out make no difference.
    const char* const numbers[][2] = {{"A201", "A201"}, {"A000202", "A 202"}, {"B203", "B-000203"}, {"204", "A204"}};
    for (const auto& [typed, named] : numbers) {
        // Own numbers have 15 places and are filled up with zeros from the left.
        const QString number = QString(typed).rightJustified(15, '0');
        TSampleDocument waybill(afAIrs);
        waybill.Head(qPrintable(number), "320100");
        waybill.Line("STK-001", 10, 100);
        CHECK(waybill.Save() || waybill.Tell());
        TSampleInvoice invoice;
        invoice.root.make("DespatchDocumentReference").set("ID", named).set("IssueDate", QDate::currentDate());
        invoice.Line("STK-001", 10, 100);
        invoice.Totals(1000, 1200);
        // The line of the purchase points to the waybill by the number that was typed, not by the
        // one that the invoice names.
        Same(named, LinesOf(*Import(invoice), "irsaliye_no"), number);
    }
}

// What is corrected, cancelled or entered in another order.
static void GoodsInOtherOrders()
{
    // The year in a number belongs to the day of the waybill, not to the day on which it is
    // entered: one of December may arrive in January. The same digits of the next year's series
    // are another waybill.
    const TNamedWaybill inDecember{"IRS2026000000004", {2026, 12, 29}};
    CHECK(inDecember.Is("IRS026000000004", "IRS2026000000004", {2027, 1, 2}));  // the goods came after the holidays
    CHECK(!inDecember.Is("IRS027000000004", "IRS2027000000004", {2027, 1, 2}));
    // The series GB1 and GB2 differ only in a digit next to the year. An own number that has lost
    // one of these digits could be read as either, so the official one decides.
    CHECK(!TNamedWaybill{"GB12026000000004"}.Is("GB2026000000004", "GB22026000000004", {2026, 12, 29}));
    const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
    // Receives an e-waybill but doesn't enter it, so that a test can decide when that happens.
    const auto receive = [](double quantity, const QString& waybill) {
        const QString number = "DMI" + QString::number(QDate::currentDate().year()) + waybill.rightJustified(9, '0');
        return Receive(WaybillOf(quantity), number);
    };
    const auto arrive = [&](double quantity, const QString& waybill) {
        const auto entered = waybills.EirsaliyeToIrsaliye(receive(quantity, waybill).envelope, -1, "320100", emfIrsMik);
        return entered ? QString(entered->Ust.FatIrs_No) : errors.HataMesajiGetir();
    };
    // Writes a reference for each of the waybills, which are given by their last digits with
    // spaces between them: "74 75" gives DMI000000000074 and DMI000000000075.
    const auto naming = [](const TSampleReceived& invoice, const QString& waybills) {
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, 'DMI' || "
                  "lpad(waybill, 12, '0'), 'IRSALIYE', current_date from tblefatmas, string_to_table($2, ' ') waybill "
                  "where efatinckeyno=$1",
            {invoice.key, waybills});
        return invoice;
    };
    // The XML names nothing here. The waybills are known from the table of references alone.
    const auto invoiceFor = [&](double quantity, const QString& waybills) {
        return naming(Receive(InvoiceFor(quantity, {}).root), waybills);
    };
    // Types a document, or corrects the quantity on the first line of one that exists. "eDocument"
    // is the key of the received document that it is tied to, 0 for none.
    const auto save = [](TAltFat kind, const char* number, double quantity, int eDocument) {
        TSampleDocument typed(kind);
        if (!typed.Load(number)) {
            typed.Head(number, "320100");
            typed.Line("STK-001", quantity, 100);
        }
        typed.fat.FGnlKalemler.KlmList()[0]->STra_GCMIK = quantity;
        typed.fat.Prm.EIRSALIYE = true;
        typed.fat.fFatnoLinkedEfatnoId = eDocument;
        CHECK(typed.Save() || typed.Tell());
    };
    // Types a waybill of 4 lamps, with other goods beside them if "others" is above 0, and turns
    // it into an invoice within the program, without any e-invoice.
    const auto typeAndBill = [](const char* number, const char* billedBy, double others) {
        TSampleDocument typed(afAIrs);
        typed.Head(number, "320100");
        typed.Line("STK-001", 4, 100);
        if (others > 0)
            typed.Line("STK-003", others, 100);
        CHECK(typed.Save() || typed.Tell());
        TSampleDocument waybill(afAIrs);
        waybill.fat.Prm.IrsSaklansin = 'E';
        TGnlFatNo billing = billedBy;
        TFaturaDocNumber next(&errors);
        CHECK(
            (waybill.Load(number)
                && waybill.fat.Irs_Fat(billing, afAFat, &next, waybill.fat.Ust.Tarih, waybill.fat.Ust.Tarih, false, 0))
            || waybill.Tell());
    };
    // Unties the purchase from its e-invoice and cancels it.
    const auto cancel = [](const QString& number) {
        TSampleDocument purchase(afAFat);
        CHECK(purchase.Load(qPrintable(number)));
        ReleaseEfaturaRecord(purchase.fat);
        CHECK(purchase.fat.Iptal(nullptr, false, false, true, fiDefault) || purchase.Tell());
    };
    // in stock since then; open and set aside of the waybill
    const auto expect = [before = InStock().toDouble()](
                            const char* what, const QString& waybill, const char* expected) {
        // "10: billed 6, open 4" means that 10 lamps have come since the start of this function,
        // and that the waybill's rows are billed with 6 and open with 4. The first number runs on
        // from part to part, so a part that is added or moved changes all later ones.
        Same(what,
            QString::number(InStock().toDouble() - before) + ": "
                + Value(Sql("select string_agg(case sthar_ftirsip when '4' then 'open '||trim_scale(sthar_gcmik) else "
                            "'billed '||trim_scale(f_yedek3) end, ', ' order by inckeyno) from tblsthar where fisno=%1 "
                            "and sthar_ftirsip in ('4','B','F')",
                    waybill)),
            expected);
    };

    // One waybill of 10 and two invoices for it. When one goes, its 4 are open again and can be
    // billed anew, while the stock stays at 10.
    const QString parts = arrive(10, "61");
    const auto first = Import(InvoiceFor(4, {"DMI000000000061"}));
    Import(InvoiceFor(6, {"DMI000000000061"}));
    expect("two invoices", parts, "10: billed 6, billed 4");
    cancel(first->Ust.FatIrs_No);
    expect("one cancelled", parts, "10: billed 6, open 4");
    Import(InvoiceFor(4, {"DMI000000000061"}));
    expect("and entered again", parts, "10: billed 6, billed 4");

    // The wrong e-invoice was chosen, and then the right one
    const QString other = arrive(2, "62");
    // The e-invoice names waybill 62, so the typed purchase bills it, and the 2 lamps count once:
    // 12.
    save(afAFat, "T00000000000062", 2, invoiceFor(2, "62").key);
    expect("chosen", other, "12: billed 2");
    // The right e-invoice names no waybill. The purchase then brings its own 2 lamps, and the
    // waybill is open again: 14.
    save(afAFat, "T00000000000062", 2, Receive(InvoiceFor(2, {}).root).key);
    expect("corrected", other, "14: open 2");

    // The invoice came first, and its waybill is typed, for the day on which the goods came
    const TSampleReceived before = invoiceFor(3, "63");
    TryImport(before);
    // The waybill is typed as of a later day than that of the purchase. It still has to find its
    // invoice: of its 5 the 3 billed ones are in stock, and 2 are new, 17 + 2 = 19.
    edoc::Run("update tblefatura set tarih = tarih - interval '2 days' where inckeyno = $1", {before.key});
    save(afAIrs, "T00000000000063", 5, receive(5, "63").key);
    expect("typed late", "T00000000000063", "19: open 2, billed 3");

    // Two invoices came before their waybill
    for (const double quantity : {4, 5})
        TryImport(invoiceFor(quantity, "71"));
    // 4 and 5 had come with the invoices, so of the 10 on the waybill only 1 is added and waits.
    expect("both bill it", arrive(10, "71"), "29: open 1, billed 4, billed 5");

    // One of them bills another waybill as well
    TryImport(invoiceFor(5, "74 75"));
    TryImport(invoiceFor(3, "74"));
    arrive(5, "74");
    expect("one bills another, too", arrive(3, "75"), "37: billed 3");

    // The same goods in two waybills: each line takes those of the one that it names
    const QString one = arrive(5, "72"), two = arrive(5, "73");
    // The first invoice bills 2 of the one waybill and all 5 of the other, on two lines with equal
    // goods and prices. Only the reference on each line tells them apart; the second invoice finds
    // the remaining 3.
    for (const auto& lines : {std::vector<std::pair<double, const char*>>{{2, "72"}, {5, "73"}}, {{3, "72"}}}) {
        TSampleInvoice invoice;
        double total = 0;
        for (const auto& [quantity, waybill] : lines) {
            UblNode reference = invoice.Line("STK-001", quantity, 100).make("DespatchLineReference/DocumentReference");
            reference.set("ID", QString("DMI0000000000") + waybill).set("IssueDate", QDate::currentDate());
            total += quantity * 100;
        }
        invoice.Totals(total, total * 1.2);
        CHECK(TryImport(Receive(invoice.root)) && told.isEmpty());
    }
    expect("the one", one, "47: billed 3, billed 2");
    expect("the other", two, "47: billed 5");

    // A corrected purchase leaves with the waybill what it no longer bills
    const QString corrected = arrive(3, "65");
    save(afAFat, "T00000000000065", 3, invoiceFor(3, "65").key);
    expect("all is billed", corrected, "50: billed 3");
    // The same quantity is saved twice on purpose, since saving without a change must move
    // nothing. The stock stays at 50 all the time, because what isn't billed waits on the waybill.
    for (const auto& [quantity, expected] : {std::pair(1, "50: open 2, billed 1"), {2, "50: open 1, billed 2"},
             {2, "50: open 1, billed 2"}, {3, "50: billed 3"}}) {
        save(afAFat, "T00000000000065", quantity, 0);
        expect("corrected", corrected, expected);
    }

    // The invoice of a waybill had its goods put right, before its e-invoice was tied to it: the wrong ones are gone,
    // and of the others waits what it doesn't bill
    for (const QString wrong : {"76", "77"}) {
        // With "77" the waybill has 5 pieces of other goods beside the lamps, with "76" it has the
        // lamps alone.
        const bool hasOthers = wrong == "77";
        const QByteArray number = "DMI0000000000" + wrong.toLatin1(), billedBy = "T000000000000" + wrong.toLatin1();
        typeAndBill(number, billedBy, hasOthers ? 5 : 0);
        // An e-invoice that names a waybill which was billed in the program must not bring its
        // goods once more. It is refused with the number of that invoice, even where its own code
        // for the goods is unknown.
        for (const char* code : {"STK-001", "their own"})  // it was billed for this very e-invoice
            CHECK(hasOthers
                || (!TryImport(Receive(InvoiceFor(4, {number}, code).root))
                    && errors.HataMesajiGetir().contains(billedBy)));
        const char* expected = hasOthers ? "50: billed 4, billed 5" : "50: billed 4";
        // Saved twice without an e-invoice, then tied to one, and then saved again: the correction
        // of the goods must be carried over to the waybill once and not again with each save.
        for (const int eInvoice : {0, 0, invoiceFor(4, wrong).key, 0}) {
            TSampleDocument invoice(afAFat);
            CHECK(invoice.Load(billedBy));
            TGnlKalem& first = *invoice.fat.FGnlKalemler.IlkKalem();
            // Two ways to put the goods right: the code is changed on the line, or a new line is
            // added and the wrong one deleted.
            if (hasOthers)
                first.STra_KOD = "STK-002";
            else if (first.STra_KOD == "STK-001") {
                invoice.Line("STK-002", 4, 100);
                invoice.fat.FGnlKalemler.KalemSil(0);
            }
            if (hasOthers && eInvoice) {
                // Together with the e-invoice the second line goes down from 5 to 3, so 2 of these
                // goods wait on the waybill from now on.
                invoice.fat.FGnlKalemler.SonKalem()->STra_GCMIK = 3;
                expected = "50: billed 4, open 2, billed 3";
            }
            invoice.fat.fFatnoLinkedEfatnoId = eInvoice;
            CHECK(invoice.Save() || invoice.Tell());
            expect("other goods", number, expected);
        }
    }

    // A paper waybill, typed after the e-invoice that names it
    const TSampleReceived paper = invoiceFor(3, "66");
    // The invoice names the paper waybill by its short number, as its sender wrote it.
    edoc::Run("update tblefatdocref set docrefid='66' where efatmasinc=(select inckeyno from tblefatmas where "
              "efatinckeyno=$1)",
        {paper.key});
    TryImport(paper);
    save(afAIrs, "000000000000066", 5, 0);
    // 3 had come with the invoice. The typed waybill of 5 adds 2, which wait: 53 + 2 = 55.
    expect("on paper", "000000000000066", "55: open 2, billed 3");

    save(afAIrs, "000000000000069", 2, 0);
    Import(InvoiceFor(2, {"69"}));
    expect("on paper, first", "000000000000069", "57: billed 2");

    // ... and one whose number was mistyped, until somebody puts it right
    save(afAIrs, "000000000000080", 2, 0);
    TryImport(invoiceFor(2, "70"));
    // The invoice names 70 and the waybill was typed as 80. They don't find each other, so the 2
    // lamps count twice: 57 + 2 + 2 = 61.
    expect("mistyped", "000000000000080", "61: open 2");
    TSampleDocument mistyped(afAIrs);
    TKeyChange change{.number = "000000000000070"};
    // With the right number the waybill meets its invoice, and the goods that had counted twice
    // are taken out: 59.
    CHECK(mistyped.Load("000000000000080") && (ChangeDocumentKey(mistyped.fat, change) || mistyped.Tell()));
    expect("put right", "000000000000070", "59: billed 2");

    // A warehouse receipt brings the goods in place of a waybill, or the invoice does
    const TIncomingImport receipts{errors, afAmbarG, GetFatParam(afAmbarG)};
    const auto enterReceipt = [&](const QString& waybill) {
        const auto slip = receipts.EirsaliyeToIrsaliye(receive(1, waybill).envelope, -1, "320100", emfIrsMik);
        return slip ? "slip" : errors.HataMesajiGetir();
    };
    Same("received", enterReceipt("67"), "slip");
    // The receipt has brought the goods for good, so an invoice that names this waybill is
    // refused. In the other direction the receipt is refused, because the invoice was first.
    CHECK(!TryImport(Receive(InvoiceFor(1, {"DMI000000000067"}).root)) && errors.HataMesajiGetir().contains("fişiyle"));
    TryImport(invoiceFor(1, "68"));
    CHECK(enterReceipt("68").contains("alış irsaliyesi"));
    // One lamp by the receipt and one by the invoice: 59 + 2 = 61. No waybill is looked at here.
    expect("each once", "", "61: ");

    // No waybill brings a service
    edoc::Run("insert into tblstsabit (stok_kodu, sube_kodu, isletme_kodu, muh_detaykodu) values ('HIZ2', 0, 1, 1)");
    edoc::Run("insert into tblstsabitek (stok_kodu, tur) values ('HIZ2', 'D')");
    const QString withFreight = arrive(1, "64");
    TSampleInvoice invoice = InvoiceFor(1, {"DMI000000000064"});
    invoice.Line("HIZ2", 1, 50);
    invoice.Totals(150, 180);
    // The service isn't on the waybill and needn't be. Only goods have to be covered by one: (100
    // + 50) x 1.2 = 180.
    Same("with a service", Stored(*Import(invoice)), "done 180 1 true");
    expect("its goods", withFreight, "62: billed 1");

    // Two e-invoices wait, and the newer one is entered first: of its waybills the other one names only this
    const QString ofBoth = arrive(5, "78");
    arrive(3, "79");
    // Received before the newer one, but entered after it. It names waybill 78 alone, from which
    // it needs 3.
    const TSampleReceived older = naming(Receive(InvoiceFor(3, {"DMI000000000078"}).root), "78");
    // 5 pieces, from 78 and 79. If it took all 5 from 78, nothing would be left for the older one.
    // It has to take 3 from 79 and 2 from 78.
    Import(InvoiceFor(5, {"DMI000000000078", "DMI000000000079"}));
    TryImport(older);
    expect("the newer one first", ofBoth, "70: billed 3, billed 2");

    // The older one comes only then: received, typed and tied to it afterwards, before the second waybill, where
    // waybills are invoiced in parts, or where the second one's goods lie in another warehouse
    for (const auto& [way, expected] : {std::pair(1, "94: billed 10, billed 10"), {2, "118: billed 10, billed 10"},
             {3, "142: billed 10, billed 10"}, {4, "166: billed 10, billed 10"}, {5, "190: billed 10, billed 10"}}) {
        Purchases(way == 4 ? "irssaklansin='E', irsaliyeparcalama='E'" : "irsaliyeparcalama='H'");
        const QString one = QString::number(200 + way), both = one + ' ' + QString::number(210 + way),
                      shared = arrive(20, one);
        // Except in the third way, the second waybill is there before the invoices. In the fifth
        // its goods lie in warehouse 2.
        if (way != 3)
            edoc::Run("update tblsthar set depo_kodu=case when $1='5' then 2 else depo_kodu end where fisno=$2",
                {way, arrive(4, both.right(3))});
        const QByteArray first = "DMI000000000" + one.toLatin1(), second = "DMI000000000" + both.right(3).toLatin1();
        const auto newer = TryImport(naming(Receive(InvoiceFor(14, {first, second}).root), both));
        const TSampleReceived late = invoiceFor(10, one);
        // The older purchase is typed without its e-invoice, saved, and tied to it only
        // afterwards.
        if (way == 2) {
            save(afAFat, "T00000000000202", 10, 0);
            TSampleDocument typed(afAFat);
            CHECK(typed.Load("T00000000000202"));
            typed.fat.fFatnoLinkedEfatnoId = late.key;
            edoc::Atomically([&] { UpdateEfaturaNo(typed.fat); });
        } else {
            const auto purchase = TryImport(late);
            // In the third way the second waybill isn't there yet, so the state isn't compared at
            // that point.
            if (way != 3)
                Same("at once", Stored(*purchase), "done 1200 1 true");
            TSampleDocument again(afAFat);
            // Saving the finished purchase once more has to leave the division as it is.
            CHECK(again.Load(qPrintable(QString(purchase->Ust.FatIrs_No))) && again.Save());
        }
        if (way == 3)
            arrive(4, both.right(3));
        expect("the older one last", shared, expected);
        // The shift between the waybills must not move goods: 10 of the newer invoice lie in
        // warehouse 1, and the 4 of the second waybill in 2.
        if (way == 5)
            Same("they lie where they came", LinesOf(*newer, "trim_scale(sthar_gcmik), depo_kodu"), "10 1, 4 2");
    }
    Purchases("irsaliyeparcalama='H'");

    // One invoice had too many of them, and is put right after the other
    const QString miscounted = arrive(10, "83");
    // 8 and 6 are more than the 10 that came. Once the first purchase is corrected to 4, both fit
    // exactly and the stock holds the 10 of the waybill: 190 + 10 = 200.
    save(afAFat, "T00000000000083", 8, invoiceFor(4, "83").key);
    save(afAFat, "T00000000000084", 6, invoiceFor(6, "83").key);
    save(afAFat, "T00000000000083", 4, 0);
    expect("miscounted", miscounted, "200: billed 6, billed 4");

    // Two goods had each other's name on the waybill, and so on its invoice
    typeAndBill("DMI000000000085", "T00000000000085", 4);
    TSampleDocument exchanged(afAFat);
    CHECK(exchanged.Load("T00000000000085"));
    // The clerk exchanges the goods of the two lines on the invoice. The waybill's rows have to be
    // exchanged with them, or its goods would be wrong again once the invoice goes.
    std::swap(exchanged.fat.FGnlKalemler.IlkKalem()->STra_KOD, exchanged.fat.FGnlKalemler.SonKalem()->STra_KOD);
    CHECK(exchanged.Save() || exchanged.Tell());
    Expect("they follow",
        "select string_agg(stok_kodu, ' ' order by inckeyno) from tblsthar where fisno='DMI000000000085'",
        "STK-003 STK-001");
}

// Somebody says later what the supplier's own code or unit means: the goods came with the waybill all the same.
static void GoodsNamedLater()
{
    const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
    // Numbers the waybills from 171 on, one for each case.
    int last = 170;
    // Lamps that have come since this function began. Each case takes the difference to its own
    // start.
    const auto stock = [before = InStock().toDouble()] { return QString::number(InStock().toDouble() - before); };
    const struct {
        const char *what, *code, *unit;
        // Pieces on the invoice, in the unit of the case: one tonne, for instance, which the clerk
        // later corrects to 10 pieces.
        double billed;
        std::vector<std::pair<const char*, double>> corrections;  // what the line has after each save
        // The waybill has brought 10. Whatever the invoice calls them, they count once as soon as
        // the line says STK-001. With 12 billed 2 more come in, and corrected to 8 the stock goes
        // down to 8, though the waybill stays billed with 10.
        const char* expected;  // in stock since the waybill came, and what has become of that
    } cases[] = {
        {"his own code", "BRD-7", "C62", 10, {{"STK-001", 10}}, "10: billed 10"},
        {"confirmed twice", "BRD-7", "C62", 10, {{"STK-001", 10}, {"STK-001", 10}}, "10: billed 10"},
        {"a wrong one first", "BRD-7", "C62", 10, {{"STK-002", 10}, {"STK-001", 10}}, "10: billed 10"},
        {"a wrong one later", "BRD-7", "C62", 10, {{"STK-001", 10}, {"STK-002", 10}}, "10: open 10"},
        {"a part", "BRD-7", "C62", 4, {{"STK-001", 4}}, "10: open 6, billed 4"},
        {"more than came", "BRD-7", "C62", 12, {{"STK-001", 12}}, "12: billed 10"},
        {"fewer have come", "BRD-7", "C62", 10, {{"STK-001", 10}, {"STK-001", 8}}, "8: billed 10"},
        {"a unit that the card lacks", "STK-001", "TNE", 1, {{"STK-001", 10}}, "10: billed 10"},
    };
    for (const auto& each : cases) {
        const QString number = QString("DMI000000000%1").arg(++last), before = stock();
        const TSampleReceived came = Receive(
            WaybillOf(10), number.left(3) + QString::number(QDate::currentDate().year()) + number.right(9));
        const auto waybill = waybills.EirsaliyeToIrsaliye(came.envelope, -1, "320100", emfIrsMik);
        // The goods lie in warehouse 2, which the invoice can't know.
        edoc::Run("update tblsthar set depo_kodu = 2 where fisno = $1", {QString(waybill->Ust.FatIrs_No)});
        TSampleInvoice invoice = InvoiceFor(each.billed, {number.toUtf8().constData()});
        invoice.root.find("InvoiceLine")
            .set("Item/SellersItemIdentification/ID", each.code)
            .setQuantity("InvoicedQuantity", each.billed, each.unit);
        const TSampleReceived received = Receive(invoice.root);
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2,"
                  " 'IRSALIYE', current_date from tblefatmas where efatinckeyno = $1",
            {received.key, number});
        const auto purchase = TryImport(received);
        // The clerk is told that something isn't known, but not that the waybill doesn't fit: that
        // can't be said before the goods are named.
        CHECK(purchase && !told.isEmpty() && !told.last().contains("irsaliye"));
        for (const auto& [code, quantity] : each.corrections) {
            TSampleDocument corrected(afAFat);
            CHECK(corrected.Load(qPrintable(QString(purchase->Ust.FatIrs_No))));
            TGnlKalem& line = *corrected.fat.FGnlKalemler.IlkKalem();
            // The clerk names the goods and saves. Several steps stand for a mistake or for a
            // second save.
            line.STra_KOD = code;
            line.STra_GCMIK = quantity;
            CHECK(corrected.Save() || corrected.Tell());
        }
        // Once it is known that they are the goods of the waybill, the line of the invoice moves
        // to where they lie.
        if (each.corrections.size() == 1)
            Same("their warehouse", LinesOf(*purchase, "depo_kodu"), "2");
        Same(each.what,
            QString::number(stock().toDouble() - before.toDouble()) + ": "
                + Value(Sql("select string_agg(case sthar_ftirsip when '4' then 'open '||trim_scale(sthar_gcmik) else "
                            "'billed '||trim_scale(f_yedek3) end, ', ' order by inckeyno) from tblsthar where fisno=%1 "
                            "and sthar_ftirsip in ('4','B','F')",
                    QString(waybill->Ust.FatIrs_No))),
            each.expected);
    }
}

// What the waybills of a typed purchase had delivered stays delivered, also where one line bills several of them.
static void OrdersOfItsWaybills()
{
    // Types a document with one line of lamps. "orderLine" above 0 ties it to that line of order
    // 81.
    const auto type = [](TAltFat kind, const char* number, double quantity, int orderLine, int eDocument) {
        TSampleDocument typed(kind);
        typed.Head(number, "320100");
        typed.Line("STK-001", quantity, 100);
        if (orderLine) {
            typed.fat.FGnlKalemler.KlmList()[0]->STra_SIPNUM = "000000000000081";
            typed.fat.FGnlKalemler.KlmList()[0]->STra_SIPKONT = orderLine;
        }
        typed.fat.fFatnoLinkedEfatnoId = eDocument;
        CHECK(typed.Save() || typed.Tell());
    };
    const auto delivered = [](const char* what, const char* expected) {
        Expect(what, "select trim_scale(firma_dovtut)::text from tblsipatra where fisno='000000000000081'", expected);
    };
    type(afASip, "000000000000081", 10, 0, 0);
    // 6 and 3 of the 10 ordered lamps come with two waybills. Order and waybill may have the same
    // number, being of different kinds.
    type(afAIrs, "000000000000081", 6, 1, 0);
    type(afAIrs, "000000000000082", 3, 1, 0);
    delivered("by waybill", "9");
    const TSampleReceived invoice = Receive(InvoiceFor(9, {}).root);
    edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, waybill, "
              "'IRSALIYE', current_date from tblefatmas, unnest(array['81', '82']) waybill where efatinckeyno=$1",
        {invoice.key});
    // One line of 9 for both waybills, and it names no order. The order must still know that 9
    // have come, and not 0 or 18.
    type(afAFat, "T00000000000081", 9, 0, invoice.key);
    Expect("both are billed",
        "select string_agg(ftirsip, '' order by fatirs_no) from tblfatuirs where s_yedek1='T00000000000081'", "BB");
    delivered("billed", "9");
    // The order is closed. Untying and cancelling the purchase must not take back what the
    // waybills have delivered for it, even so.
    edoc::Run("update tblsipatra set sthar_htur='K' where fisno='000000000000081'");  // wants no more
    TSampleDocument purchase(afAFat);
    CHECK(purchase.Load("T00000000000081"));
    ReleaseEfaturaRecord(purchase.fat);
    delivered("the e-invoice was another's", "9");
    CHECK(purchase.fat.Iptal(nullptr, false, false, true, fiDefault) || purchase.Tell());
    delivered("cancelled", "9");
}

// One of the goods is known, the other is named later: the order has got both.
static void OrderOfGoodsNamedLater()
{
    // The order and its waybill have the same two lines. With "ordered" each line of the waybill
    // names its line of the order, counted from 1.
    const auto type = [](TAltFat kind, bool ordered) {
        TSampleDocument typed(kind);
        typed.Head("000000000000091", "320100");
        typed.Line("STK-001", 6, 100);
        typed.Line("STK-002", 4, 100);
        for (int place = 1; const TGnlKalemPtr& line : typed.fat.FGnlKalemler.KlmList())
            if (ordered) {
                line->STra_SIPNUM = "000000000000091";
                line->STra_SIPKONT = place++;
            }
        CHECK(typed.Save() || typed.Tell());
    };
    type(afASip, false);
    type(afAIrs, true);
    TSampleInvoice invoice = InvoiceFor(6, {"91"});
    // The second line has a code that nobody knows yet, so at first only the 6 lamps can be
    // matched with the waybill.
    invoice.Line("BRD-7", 4, 100);
    invoice.Totals(1000, 1200);
    const TSampleReceived received = Receive(invoice.root);
    edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, '91',"
              " 'IRSALIYE', current_date from tblefatmas where efatinckeyno = $1",
        {received.key});
    const auto purchase = TryImport(received);
    const auto delivered = [](const char* what) {
        Expect(what,
            "select string_agg(trim_scale(firma_dovtut)::text, ' ' order by stra_sipkont) from tblsipatra where "
            "fisno='000000000000091'",
            "6 4");
    };
    delivered("by waybill");
    // The same correction is saved twice. In both cases the order has to show 6 and 4, neither
    // less while the goods were unknown nor more after the second save.
    for (const char* what : {"billed", "confirmed again"}) {
        TSampleDocument corrected(afAFat);
        CHECK(purchase && corrected.Load(qPrintable(QString(purchase->Ust.FatIrs_No))));
        corrected.fat.FGnlKalemler.SonKalem()->STra_KOD = "STK-002";
        CHECK(corrected.Save() || corrected.Tell());
        delivered(what);
    }
}

// The buyer has answered the waybill before it is entered: what he refused isn't booked, and a
// waybill refused as a whole can't be entered at all.
static void RefusedWaybillLines()
{
    UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
    for (const auto& [stock, quantity] : {std::pair{"X", 10}, {"STK-001", 0}, {"STK-002", 4}})
        waybill.add("DespatchLine")
            .set("Item/SellersItemIdentification/ID", stock)
            .setQuantity("DeliveredQuantity", quantity, "C62");
    const TSampleReceived received = Receive(waybill);
    edoc::Run(
        "insert into tblefatyanit (yanitid, refzarfid) values ($1, $2)", {received.envelope, waybill.text("UUID")});
    edoc::Run("insert into tbleirsyanitkalem (refyanitid, kalem_sirano, teslim_miktar, fazla_miktar)"
              " values ($1, 1, 0, 0), ($1, 3, 0, 2)",
        {received.envelope});

    TEfaturaManager manager;
    // Counting only what was accepted, no line remains, and that is an error instead of an empty
    // waybill.
    CHECK(!manager.EirsaliyeToIrsaliye(received.envelope, -1, "320100", emfKabulMik));
    CHECK(manager.GetHataForm().HataMesajiGetir().contains("kalem"));
    const auto purchase = manager.EirsaliyeToIrsaliye(received.envelope, -1, "320100", emfKabulFazlaMik);
    Same("what came", LinesOf(*purchase, "sira, stok_kodu, trim_scale(sthar_gcmik)"), "1 STK-002 2");

    // The same goods with a new identity, so that the answer below belongs to this one alone.
    const TSampleReceived refused = Receive(waybill.set("UUID", NewUuid()));  // as a whole, if only in a draft
    edoc::Run("insert into tblefatyanit (yanitid, refzarfid, durum) values ($1, $2, 1)",
        {refused.envelope, waybill.text("UUID")});
    // Even the policy that books what was sent doesn't get past a refusal of the whole.
    CHECK(WarningOf([&] {
        manager.EirsaliyeToIrsaliye(refused.envelope, -1, "320100", emfIrsMik);
    }).contains("reddedil"));
}

// How goods, cards and numbers of an incoming document are found in the books, each asked directly
// without an import.
static void Matching()
{
    // U1 is the maker's code of one card and a barcode of another, so a search for it has to
    // choose.
    edoc::Run("update tblstsabit set barkod3='869', uretici_kodu='U1' where stok_kodu='STK-003'");
    edoc::Run("update tblstsabit set barkod1='U1' where stok_kodu='STK-002'");
    const std::vector<TIncomingItem> items{
        {"STK-002", "STK-001"}, {"", "x", "y", "869"}, {"", "U1"}, {"", "", "", "", "STK-004"}, {}};
    // The first field goes before the second, a barcode is found in any of the places, and for U1
    // the maker's code wins over the barcode. Goods without any name get the temporary card.
    Same("stocks", MatchIncomingStocks(items, "320100").join(' '), "STK-002 STK-003 STK-003 NAKLIYE EFATURA_STOK");
    // What STK-004 means was learned from the supplier 320100. The same code from somebody else
    // says nothing.
    Same("of another supplier", MatchIncomingStocks({{"", "STK-004"}}, "120100").join(' '), "EFATURA_STOK");
    // A space before the number doesn't matter. The second number is that of a person, which
    // stands in another field of the card.
    Same("cards", FindCustomerByTaxNumber(" 1234567890") + ' ' + FindCustomerByTaxNumber("10000000146"),
        "320100 120101");
    edoc::Run("update tblcasabit set vergi_numarasi='10000000146' where cari_kod='120100'");  // another sole trader's
    QStringList traders;
    for (const QStringList& card : CardsWithTaxNumber("10000000146").usable)
        traders += card[0];
    // Now the same number is in one field of one card and in the other field of another, and both
    // are found.
    Same("in either field", traders.join(' '), "120100 120101");
    // The setting says how much of the year stays in the own number. With four digits of it the
    // running number loses one, so that the whole still has 15 places.
    for (const auto& [setting, number] : {std::pair{"4", "ABC202300000123"}, {"3", "ABC023000000123"}}) {
        WriteSetting("EFATURA", "ALISFATNOYIL", setting);
        Same("number", PurchaseNumberFromEInvoiceId("ABC2023000000123"), number);
    }
    RemoveSetting("EFATURA", "ALISFATNOYIL");

    TSampleInvoice invoice("EUR");
    invoice.root.setId("AccountingCustomerParty/Party/PartyIdentification/ID", "777", "VKN");
    invoice.Totals(10, 12);
    const TIncomingHeader header = EfaturaToAraTablo(invoice.root.toXml());
    CHECK(header.FCariKod == "777" && header.FDovTip == 2 && header.FBrutTutar == 10 && header.FDovTutar == 12);
}

// The number of statements sent to the server must be the same for 5 lines and for 100, or large
// invoices would become slow.
static void StatementsDoNotGrowWithLines()
{
    const auto statements = [](int lines) {
        TSampleInvoice invoice;
        for (int i = 1; i <= lines; i++)
            invoice.Line(qPrintable(QString("M%1").arg(i)), 1, 100);
        invoice.Totals(100 * lines, 120 * lines);
        const TSampleReceived received = Receive(invoice.root);
        // Created only after the invoice was received, so that it counts the statements of the
        // import alone.
        const db::ServerCalls calls;
        CHECK(TryImport(received)->Ust.Update_Kodu != 'Y');
        return calls.texts.size();
    };
    // A hundred cards that are found by barcode, M1 to M100. All lines must be known, because an
    // incomplete purchase would take another path.
    edoc::Run("insert into tblstsabit (stok_kodu, barkod2, sube_kodu, isletme_kodu, muh_detaykodu) "
              "select 'B'||n, 'M'||n, 0, 1, 1 from generate_series(1, 100) n");
    edoc::Run("insert into tblstsabitek (stok_kodu, tur) select 'B'||n, 'M' from generate_series(1, 100) n");
    // The result is thrown away. What the session reads once and keeps must not count for either
    // of the two runs that are compared.
    statements(5);  // reads what the session keeps
    const size_t few = statements(5);
    Same("statements", QString::number(statements(100)), QString::number(few));
}

// Ties an e-invoice to a voucher and takes it off again, while another branch has a voucher of the
// same number. Then it checks which series suits which kind of invoice.
static void Links()
{
    const TSampleReceived ours = Receive(TSampleInvoice().root), theirs = Receive(TSampleInvoice().root);
    // The JSON says that this link belongs to branch 5.
    edoc::Run(R"(update tblefatura set fatirs_no='A12', yedek10='{"FSube_Kodu":5}' where inckeyno=$1)", {theirs.key});
    // Series and number come with spaces around them and have to give A12 all the same. The answer
    // is the official number of the e-invoice.
    Same("official", LinkIncomingEInvoiceToVoucher(" A ", "12 ", "320100", ours.key, false), ours.number);
    // One that is tied already can't be tied to a second document.
    CHECK(!WarningOf([&] { LinkIncomingEInvoiceToDocument("K1", "320100", ours.key, 1, false); }).isEmpty());
    Expect("linked", "select count(*) from tblefatura where fatirs_no='A12'", "2");
    // Only the link of this branch goes. The other row with A12 keeps its number.
    UnlinkIncomingEInvoiceFromVoucher("A", "12", false);
    Expect("the other branch's", "select string_agg(gib_fatirs_no, '') from tblefatura where fatirs_no='A12'",
        theirs.number);
    // The card that the voucher had given to the envelope is taken away again with the link.
    Expect("envelope", Sql("select count(cari_kodu) from tblefatzarf where zarfid=%1", ours.envelope), "0");

    edoc::Run("insert into tblefatseri (seri, c_yedek1, c_yedek2) values ('ARS', 'A', null), ('IHX', null, 'I')");
    QString fits;
    for (const char* series : {"ARS", "IHX", "ORF", "ORA", "YEN"})
        for (const TSeriesKind kind : {TSeriesKind::EInvoice, TSeriesKind::EArchive, TSeriesKind::Export})
            fits += CheckSeriesKind(series, kind) ? 'y' : '-';
    Same("series", fits,
        "-y-"
        "--y"
        "y-y"
        "-y-"
        "yyy");
}

// New accounts in the ledger have to follow the levels of the plan, and what is above them is
// created along with them.
static void LedgerAccounts()
{
    // Too few dashes, a level that is too short, and one level that isn't there.
    for (const char* wrong : {"32001007", "320-1-007", "320-01"})
        CHECK(WarningOf([&] { CreateAccountCode(wrong, "X"); }).contains("seviye"));
    // The second call finds the account and must add nothing.
    for (int twice = 0; twice < 2; twice++)
        CreateAccountCode("339-01-007", "Yeni");
    // All three levels are there, though only the lowest was asked for, each with its own mark.
    Expect("accounts",
        "select string_agg(concat_ws(' ', hesap_kodu, agm, hs_adi), ', ' order by hesap_kodu) from tblmuplan "
        "join tblmuplanek on kod=hesap_kodu join tblmugrup on grup_kod=hs_grkod where calis_tip='B' and kod like "
        "'339%'",
        "339 A, 339-01 G, 339-01-007 M Yeni");

    // The card exists, and so saving it fails. The ledger account that it would have needed must
    // not be left behind.
    TCariMas card{.Kod = "320100", .Isim = "İkinci", .M_KOD = "32801001"};
    CHECK(WarningOf([&] { SaveNewAccount(card, TLedgerAccount::MadeWhenMissing); }).startsWith("Cari Daha Önce"));
    Expect("all or nothing", "select count(*) from tblmuplan where hesap_kodu like '328%'", "0");
}

// A waybill and the purchase that is tied to it name the same lots: they came once.
static void LotsOfItsWaybill()
{
    edoc::Run("update tblstsabit set giris_seri='E' where stok_kodu='STK-003'");
    // Types a document of five pieces in lot L7, as a waybill or as an invoice, tied to an
    // e-document or not.
    const auto type = [](TAltFat kind, const char* number, int eDocument) {
        TSampleDocument typed(kind);
        typed.Head(number, "320100");
        typed.Line("STK-003", 5, 100);
        typed.fat.FGnlKalemler.GetKalem(0)->Seriler = std::make_shared<TSeriListesi>(
            TSeriListesi{TSeri_Rec{.SeriNo = "L7", .Miktar = 5, .GcKodu = 'G'}});
        typed.fat.fFatnoLinkedEfatnoId = eDocument;
        CHECK(typed.Save() || typed.Tell());
    };
    const auto expect = [](const char* what) {
        // The lot has 5 pieces after each step. If both the waybill and its purchase brought it,
        // there would be 10.
        Expect(what, "select trim_scale(sum(miktar))::text from tblseritra where seri_no='L7' and kayit_tipi='A'", "5");
    };
    type(afAIrs, "000000000000095", 0);
    expect("by waybill");
    const TSampleReceived invoice = Receive(TSampleInvoice().root);
    edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, '95',"
              " 'IRSALIYE', current_date from tblefatmas where efatinckeyno = $1",
        {invoice.key});
    type(afAFat, "T00000000000095", invoice.key);
    expect("billed");
    TSampleDocument purchase(afAFat);
    CHECK(purchase.Load("T00000000000095"));
    ReleaseEfaturaRecord(purchase.fat);
    CHECK(purchase.fat.Iptal(nullptr, false, false, true, fiDefault) || purchase.Tell());
    expect("given back");

    // Its e-waybill comes after the purchase, and nobody types them again
    const TSampleReceived next = Receive(TSampleInvoice().root);
    edoc::Run(
        "insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, 'DMI000000000096',"
        " 'IRSALIYE', current_date from tblefatmas where efatinckeyno = $1",
        {next.key});
    type(afAFat, "T00000000000096", next.key);
    UblNode arrived = WaybillOf(5);
    arrived.find("DespatchLine").set("Item/SellersItemIdentification/ID", "STK-003");
    // This waybill arrives after its purchase and has no lots in its XML. It is complete all the
    // same, and nothing is reported as missing, because the purchase has named them.
    const TSampleReceived received = Receive(
        arrived, "DMI" + QString::number(QDate::currentDate().year()) + "000000096");
    QString missing;
    const auto waybill = TIncomingImport{errors, afAIrs, GetFatParam(afAIrs), false, &missing}.EirsaliyeToIrsaliye(
        received.envelope, -1, "320100", emfIrsMik);
    CHECK(waybill && missing.isEmpty());
    TSampleDocument stored(afAIrs);
    // Complete in the books, too, and not only in the answer of the import.
    CHECK(stored.Load(qPrintable(QString(waybill->Ust.FatIrs_No))) && stored.fat.Onaylandimi());
    TSampleDocument mistaken(afAFat);
    CHECK(mistaken.Load("T00000000000096"));
    ReleaseEfaturaRecord(mistaken.fat);
    CHECK(mistaken.fat.Iptal(nullptr, false, false, true, fiDefault) || mistaken.Tell());
    // With the purchase gone, the lot has to move to the line of the waybill that now holds the
    // goods again.
    Expect("with their goods",
        Sql("select concat_ws(' ', fisno=%1, seri_no, trim_scale(miktar)) from tblseritra join tblsthar l on "
            "l.inckeyno=stra_inc where fisno<>'000000000000095' and seri_no='L7'",
            waybill->Ust.FatIrs_No),
        "t L7 5");
    CHECK(stored.Load(qPrintable(QString(waybill->Ust.FatIrs_No))) && stored.fat.Onaylandimi());
}

// Ten and two for nothing came on one line of a waybill, and are two lines of its invoice: each has its own pieces, in
// the lots and cells where they lie.
static void LotsOfFreeGoods()
{
    // Builds the list of incoming lots for a line, each with its pieces.
    const auto lots = [](std::initializer_list<std::pair<const char*, double>> of) {
        auto list = std::make_shared<TSeriListesi>();
        for (const auto& [number, pieces] : of)
            list->push_back(TSeri_Rec{.SeriNo = number, .Miktar = pieces, .GcKodu = 'G'});
        return list;
    };
    const struct {
        const char *number, *parts;  // whether invoices take parts of waybills
        double delivered;
        // Lines by falling quantity, each with its lots. Of 12 delivered, 10 are paid and 2 free:
        // L8 has 4, so the first line takes 6 of L9 and the free one the last 2. Where invoices
        // take parts, the remaining 8 of 20 stay open as a third line. "gone" is the state after
        // the invoice was cancelled.
        const char *billed, *cells, *shorter, *gone;
    } waybills[] = {
        {"DMI000000000099", "H", 12, "10: L8 4 L9 6; 2: L9 2", "10 2", "9: L8 4 L9 5; 2: L9 2", "12: L8 4 L9 8"},
        {"DMI000000000098", "E", 20, "10: L8 4 L9 6; 8: L9 8; 2: L9 2", "10 8 2", "9: L8 4 L9 5; 9: L9 9; 2: L9 2",
            "20: L8 4 L9 16"},
    };
    for (const auto& [waybillNumber, parts, delivered, billed, cells, shorter, gone] : waybills) {
        Purchases(qPrintable(QString("irssaklansin='E', irsaliyeparcalama='%1'").arg(parts)));
        TSampleDocument waybill(afAIrs);
        waybill.Head(waybillNumber, "320100");
        waybill.Line("STK-003", delivered, 100);
        // The second lot has the rest, 8 of 12 or 16 of 20.
        waybill.fat.FGnlKalemler.GetKalem(0)->Seriler = lots({{"L8", 4}, {"L9", delivered - 4}});
        CHECK(waybill.Save() || waybill.Tell());
        // The whole delivery lies in one cell, in one row. Billing has to divide that row along
        // with the line.
        edoc::Run("insert into tbldephar (stokkodu, hucrekodu, gc, netmiktar, depoharfisno, stharinc) select stok_kodu,"
                  " 'A1', 'G', sthar_gcmik, fisno, inckeyno from tblsthar where fisno=$1",
            {QString(waybillNumber)});
        TSampleInvoice invoice;
        invoice.root.make("DespatchDocumentReference").set("ID", waybillNumber).set("IssueDate", QDate::currentDate());
        invoice.Line("STK-003", 10, 100);
        // The free pieces are a line of their own with a price of 0.
        invoice.Line("STK-003", 2, 0);
        invoice.Totals(1000, 1200);
        const QString number = Import(invoice)->Ust.FatIrs_No;
        const auto expect = [&, of = waybillNumber](const char* what, const char* expected) {
            Expect(what,
                Sql("select string_agg(lots, '; ' order by pieces desc, lots) from (select sthar_gcmik pieces,"
                    " concat(trim_scale(sthar_gcmik), ':', (select string_agg(lot, '') from (select concat(' ',"
                    " seri_no, ' ', trim_scale(sum(miktar))) lot from tblseritra where stra_inc=l.inckeyno and"
                    " miktar<>0 group by seri_no order by seri_no) s)) lots from tblsthar l where sthar_gcmik>0 and"
                    " fisno in (%1,%2)) l",
                    QString(of), number),
                expected);
        };
        expect("billed", billed);
        // The join asks for equal quantities, so a cell row that wasn't divided like its line
        // would be absent here.
        Expect("in their cells",
            "select string_agg(trim_scale(netmiktar)::text, ' ' order by netmiktar desc) from tbldephar join tblsthar "
            "l "
            "on l.inckeyno=stharinc and sthar_gcmik=netmiktar",
            cells);
        // The cells have been compared. The corrections below are about the lots alone.
        edoc::Run("delete from tbldephar");  // before they are corrected

        TSampleDocument purchase(afAFat);
        const TLineEditor editor(purchase.fat);
        CHECK(purchase.Load(qPrintable(number)));
        ReleaseEfaturaRecord(purchase.fat);
        // One paid piece fewer, taken from L9. Where parts are allowed it goes back to the
        // waybill, whose open line rises from 8 to 9; otherwise it is gone.
        TGnlKalem& paid = *purchase.fat.FGnlKalemler.GetKalem(0);
        paid.STra_GCMIK = 9;
        paid.Seriler = lots({{"L8", 4}, {"L9", 5}});
        paid.Iliskiler.IrsaliyeDegisti = *parts == 'E';
        CHECK(purchase.Save() || purchase.Tell());
        expect("one is missing", shorter);
        // After the cancellation all lines are one again on the waybill, with all their lots, and
        // the piece that was missing is back.
        CHECK(purchase.fat.Iptal(nullptr, false, false, true, fiDefault) || purchase.Tell());
        expect("without the invoice", gone);
    }
}

// Changes stock parameters and has the session read them again. The caller sets back what he has
// turned on.
static void SetStockParams(const char* change)
{
    edoc::Run(change);
    NeededSession().ParamDoldur();
}

// One line of his, and all that it holds of ours: in stock once, whichever of the two comes first.
static void MixedParcels()
{
    SetStockParams("update tblparam set karma_koli='E'");
    // Makes a card for the parcel from that of the lamp, with just the code and the mark of a
    // mixed parcel changed.
    for (const QString table : {"tblstsabit", "tblstsabitek"})
        edoc::Run("insert into " + table + " select copy.* from " + table + " s, jsonb_populate_record(s, '"
            + (table == "tblstsabit" ? R"({"stok_kodu": "KOLI", "b_yedek7": 1})" : R"({"stok_kodu": "KOLI"})")
            + "') copy where s.stok_kodu='STK-001'");
    // A parcel has two lamps and three desks, which bear 25 and 75 % of its price.
    edoc::Run("insert into tblstokkoli (kolistok_kodu, bilesenstok_kodu, miktar, oran, bilesenozelfiyat) values "
              "('KOLI', 'STK-001', 2, 25, 'E'), ('KOLI', 'STK-002', 3, 75, 'E')");
    const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
    const double before = InStock().toDouble();
    // The parcel itself has 0 pieces in stock, and the number of parcels is in the second
    // quantity. Of a price of 100, 25 for two lamps is 12.5 each, and 75 for three desks is 25
    // each.
    const char *open = "KOLI 0 2, STK-001 4 0, STK-002 6 0", *lines = "KOLI 0 2 100, STK-001 4 0 12.5, STK-002 6 0 25";
    // The same goods twice: first the waybill comes before the invoice, then after it.
    for (const auto& [number, invoiceFirst] : {std::pair("290", false), {"291", true}}) {
        const QString official = "DMI" + QString::number(QDate::currentDate().year()) + "000000" + number;
        const QByteArray named = "DMI000000000" + QByteArray(number);
        QString arrived;
        UblNode waybill = WaybillOf(2);
        waybill.find("DespatchLine").set("Item/SellersItemIdentification/ID", "KOLI");
        // What still waits on the waybill. Nothing is expected once the invoice is there.
        const auto goods = [&](const char* what, const char* expected) {
            Expect(what,
                Sql("select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_gcmik2)), "
                    "', ' order by sira) from tblsthar where sthar_ftirsip='4' and fisno=%1",
                    arrived),
                expected);
        };
        // Called at two places, as the order of the two documents asks for. If the entry fails,
        // the error takes the place of the number and shows in the comparison.
        const auto arrive = [&] {
            const auto made = waybills.EirsaliyeToIrsaliye(
                Receive(waybill, official).envelope, -1, "320100", emfIrsMik);
            arrived = made ? QString(made->Ust.FatIrs_No) : errors.HataMesajiGetir();
        };
        if (!invoiceFirst) {
            arrive();
            goods("arrived", open);
        }
        const TSampleReceived invoice = Receive(InvoiceFor(2, {named}, "KOLI").root);
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2, "
                  "'IRSALIYE', current_date from tblefatmas where efatinckeyno=$1",
            {invoice.key, QString(named)});
        const auto purchase = TryImport(invoice);
        if (!purchase)
            throw std::runtime_error(errors.HataMesajiGetir().toStdString());
        if (invoiceFirst)
            arrive();
        Same("billed", Stored(*purchase), "done 240 1 true");
        Same("its lines",
            LinesOf(*purchase, "stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_gcmik2), trim_scale(sthar_bf)"),
            lines);
        goods("none waits", "");
        // Two parcels have 4 lamps. The second round finds those of the first still in stock and
        // adds its own 4.
        Same("once in stock", QString::number(InStock().toDouble() - before), invoiceFirst ? "8" : "4");
        TSampleDocument cancelled(afAFat);
        CHECK(cancelled.Load(qPrintable(QString(purchase->Ust.FatIrs_No))));
        ReleaseEfaturaRecord(cancelled.fat);
        CHECK(cancelled.fat.Iptal(nullptr, false, false, true, fiDefault) || cancelled.Tell());
        // Parcel and contents come back together, with the quantities that they had at the start.
        goods("given back", open);
    }

    // Some of them are billed, with special tax, and the others wait for their own invoice
    UblNode waybill = WaybillOf(10);
    waybill.find("DespatchLine").set("Item/SellersItemIdentification/ID", "KOLI");
    const QString official = "DMI" + QString::number(QDate::currentDate().year()) + "000000292",
                  arrived = waybills.EirsaliyeToIrsaliye(Receive(waybill, official).envelope, -1, "320100", emfIrsMik)
                                ->Ust.FatIrs_No;
    // The lines that wait, each with a mark whether it points to the parcel line of the same
    // waybill. After the division the contents have to point to the row of the parcels that are
    // left: f for the parcel itself, t for what it holds.
    const auto rest = Sql("select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), "
                          "trim_scale(sthar_gcmik2), l_yedek9=(select max(inckeyno) from tblsthar where fisno=%1 and "
                          "sthar_ftirsip='4' and l_yedek9=-1)), ', ' order by sira) from tblsthar where "
                          "sthar_ftirsip='4' and fisno=%1",
        arrived);
    TSampleInvoice taxed = InvoiceFor(4, {"DMI000000000292"}, "KOLI");
    // Four parcels are 400 and their special tax is 100, with VAT 600. Of ten parcels six remain,
    // with 12 lamps and 18 desks.
    taxed.Tax(taxed.root.find("InvoiceLine"), "0073", "ÖTV", 25, 100);
    taxed.root.find("LegalMonetaryTotal").setAmount("PayableAmount", 600, "TRY");
    const auto some = Import(taxed);
    Same("some of them", Stored(*some), "done 600 1 true");
    Expect("the others", rest, "KOLI 0 6 f, STK-001 12 0 t, STK-002 18 0 t");
    Same("the next invoice", Stored(*Import(InvoiceFor(6, {"DMI000000000292"}, "KOLI"))), "done 720 1 true");
    Expect("none is left", rest, "");

    // The parcel's own card was copied before the codes were set, so the code has to be found on
    // the cards of its contents. The total is the same as for a single lamp line: 1620.
    const QString costs = WithholdByLine();  // as the cards of what they hold say
    Same("withheld", Stored(*Import(WithheldInvoice("KOLI"))), "done 1620 1 true");
    WithholdByNoLine();
    WithholdAs(costs);
    SetStockParams("update tblparam set karma_koli='H'");
}

// His codes mean the goods in any size: which one, the waybill tells.
static void SizesOfItsWaybill()
{
    edoc::Run("update tblstsabit set yapilandir='E' where stok_kodu='STK-002'");
    edoc::Run("insert into tblesnyapmas (yapkod, yplndrstokkod, yapacik) values ('41', 'STK-002', '41'), "
              "('43', 'STK-002', '43')");
    // Both codes of the supplier lead to the same stock, and neither says which size it is.
    edoc::Run("insert into tblcaristok (cari_kod, stok_kodu, caristok_kodu, bastar) values ('320100', 'STK-002', "
              "'BT-41', '1900-01-01'), ('320100', 'STK-002', 'BT-43', '1900-01-02')");
    SetStockParams("update tblstokparam set esnekyap='E'");
    const struct {
        const char* what;
        // Whether the lines of the waybill have kept the supplier's codes. If they have, the code
        // tells the size even when the order of the lines differs.
        bool hasCodes;
        std::vector<std::pair<const char*, double>> billed;
        // Without codes and at different prices it matters which line gets which size, so none is
        // set and the purchase stays open. At the same price it doesn't matter, and the sizes are
        // given out in turn.
        const char *lines, *state;
    } cases[] = {
        {"in another order", true, {{"BT-43", 300}, {"BT-41", 200}}, "43 300, 41 200", "done"},
        {"one of them", true, {{"BT-43", 300}}, "43 300", "done"},
        {"nothing tells them apart", false, {{"BT-43", 300}, {"BT-41", 200}}, "300, 200", "open"},
        {"nor needs to", false, {{"BT-43", 300}, {"BT-41", 300}}, "41 300, 43 300", "done"},
    };
    for (int number = 93; const auto& each : cases) {
        const QByteArray waybill = "DMI0000000000" + QByteArray::number(number++);
        TSampleDocument typed(afAIrs);
        typed.Head(waybill, "320100");
        for (const char* size : {"41", "43"}) {
            // Both sizes are the same stock, in the same quantity and at the same price, so that
            // only size and code tell the lines apart.
            typed.Line("STK-002", 10, 250);
            TGnlKalem& line = *typed.fat.FGnlKalemler.SonKalem();
            line.Yapkod = size;
            if (each.hasCodes)
                line.Ekalan1 = QString("BT-") + size;
        }
        CHECK(typed.Save() || typed.Tell());
        TSampleInvoice invoice;
        invoice.root.make("DespatchDocumentReference")
            .set("ID", waybill.constData())
            .set("IssueDate", QDate::currentDate());
        double total = 0;
        for (const auto& [code, price] : each.billed) {
            invoice.Line(code, 10, price);
            total += 10 * price;
        }
        invoice.Totals(total, total * 1.2);
        const auto purchase = Import(invoice);
        Same(each.what, LinesOf(*purchase, "yapkod, trim_scale(sthar_bf)"), each.lines);
        Same(each.what, Stored(*purchase).section(' ', 0, 0), each.state);
    }
    edoc::Run("update tblstsabit set yapilandir=null where stok_kodu='STK-002'");
    SetStockParams("update tblstokparam set esnekyap='H'");
}

int main()
{
    const TTwoCompanies companies;
    const SessionScope partner(companies.partner.get());
    // Any window is answered with "no", and any question, too. The texts are kept in "told", where
    // the tests look for them. A test that needs another answer puts its own in force.
    const TPreparedAnswers answers({.Form = [](TForm& window) { return window.ModalResult = mrNo, true; },
        .Question =
            [](const QString& text, int kind) {
                told += text;
                return IsQuestion(kind) ? int(mrNo) : int(mrOk);
            }});
    // The tests share one database, and their order matters. This one comes first because it
    // compares all the purchases that there are.
    TheFirstInvoice();
    FromTheOtherCompany(companies);
    GoodsSentBack(companies);
    WhatWasSentIsBooked(companies);
    FreeGoodsThatBearVat();
    DiscountsAsAmounts();
    DiscountsOfOneLine();
    PricesWithTwoDecimals();
    RoundingWithoutAnAccount();
    WhatIsLeftIncomplete();
    Units();
    // Runs after WhatIsLeftIncomplete(), which has allowed freight and set its usual rate to the
    // 20 % that must not be taken here.
    VatOfFreight();
    VatOfTheHeaderAlone();
    SpecialTax();
    VatWithheldByLine();
    CurrenciesAndTypes();
    LiraOfWhoIsOwedDollars();
    AccommodationTax();
    ServiceAccounts();
    StocksThatTheUserChose();
    Refusals();
    TwoUsers(companies);
    RightsAreThoseOfPurchases(companies);
    Discounts();
    // Creates the card HIZ-TEL, which GoodsComeOnce() needs further down.
    BillsWithTheirOwnTaxes();
    Waybills();
    AWaybillInDollars();
    GoodsComeOnce();
    PriceDifferences();
    PrintedWaybills();
    GoodsInOtherOrders();
    GoodsNamedLater();
    OrderOfGoodsNamedLater();
    OrdersOfItsWaybills();
    MixedParcels();
    SizesOfItsWaybill();
    NothingIsBookedTwice();
    ItsEDocumentFollows();
    RefusedWaybillLines();
    StatementsDoNotGrowWithLines();
    Matching();
    Links();
    LedgerAccounts();
    PackagingContribution();
    TheProduceMarket();
    DrugsAndMachines();
    LotsOfItsWaybill();
    LotsOfFreeGoods();
    // Has to stay the last one, as it empties the tables of purchases and e-invoices.
    TypedWithAnotherNumber();
    return failures;
}
