// What comes back of an invoice: never more than it holds, in pieces and in money, whatever happens to either document.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/core/session/login.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

namespace {
// Filled by position in the tables below, so the order of the fields matters: {1, 100, 0, 0, 0,
// 10} is one piece at 100 with 10 % VAT. Prices are without VAT unless the case says otherwise.
struct TGoodsLine {
    double pieces, price, free = 0, discount = 0;
    double dollars = 0;  // the foreign price behind the price
    double vat = 20;
};
using TGoodsLines = std::vector<TGoodsLine>;
struct TReturn {
    TGoodsLines lines;
    // Found anywhere in the answer. The decimal sign tells the two apart: "540.00" is the total of
    // a saved return, "540,00" comes from a message.
    const char* expected;  // credited with VAT, or a part of the refusal
};
// One invoice and the returns tried against it, in order. A return that is saved uses up pieces
// and money for the next ones; a refused one uses up nothing.
struct TCase {
    const char* what;
    double general;  // discount of the whole invoice
    TGoodsLines sold;
    std::vector<TReturn> returns;
    bool vatIncluded = false;  // in the prices of the invoice; not in those of its returns
    // A parameter that Money sets to 'E' on the sale, or null when the case needs none.
    QChar PARAM::*setting = nullptr;
};
}

static void AddLines(TSampleDocument& document, const TGoodsLines& lines, const QString& invoice = {})
{
    for (const TGoodsLine& each : lines) {
        document.Line("STK-002", each.pieces, each.price, each.discount);
        // Line() has just appended this line, so the last one in the list is the one to complete.
        TGnlKalem& line = *document.fat.FGnlKalemler.KlmList().back();
        line.STra_MALFISK = each.free;
        line.STra_KDV = each.vat;
        line.STra_DOVTIP = each.dollars > 0 ? 1 : 0;
        line.STra_DOVFIAT = each.dollars;
        // Empty for an ordinary sale or purchase; otherwise the number of the document that the
        // goods come back from.
        line.KalemDetay.IadeFaturaNo = invoice;
        if (!invoice.isEmpty())
            line.STra_IAF = 40;  // what the goods cost
    }
}

static QString Number(int number) { return QString::number(number).rightJustified(15, '0'); }

// A customer's return; his or her money, or why not.
static QString GiveBack(int number, const TGoodsLines& lines, const QString& invoice, const char* customer = "120001")
{
    // A customer's return is a document of kind afAFat with the type ftIade, so it comes in like a
    // purchase. The object lives only for this call: later steps meet it again through the
    // database.
    TSampleDocument back(afAFat);
    back.Head(qPrintable(Number(number)), customer);
    back.fat.Ust.Tipi = ftIade;
    AddLines(back, lines, invoice);
    return back.Save() ? QString::number(back.fat.Ust.GenelToplam, 'f', 2) : back.errors.HataMesajiGetir();
}

// Counts a mismatch and goes on, unlike a step under CHECK that the rest depends on.
static void Says(const QString& what, const QString& found, const QString& expected)
{
    // Every string contains the empty one, so an empty expectation would pass whatever was found;
    // it is counted as a failure.
    if (!found.contains(expected) || expected.isEmpty())
        std::printf("%s: %s instead of %s\n", qPrintable(what), qPrintable(found), qPrintable(expected)), failures++;
}

// The limit covers the pieces returned so far together with the new ones. In "two prices" five go
// back for 540, so three more may bring it to the 720 that eight cost at most: 324 is refused, 180
// fits. Two at 50 then add 120 and use up all ten pieces. In "only money" a correction of 60
// leaves 180 of the 240, so two pieces at 75 pass and two at 100 do not. In "dollars" two pieces
// are worth 2 x 3 = 6 dollars, with VAT 7.20.
static const TCase kCases[] = {
    // 5 x 90 + 5 x 50 = 700, with VAT 840. Eight pieces cost 5 x 90 + 3 x 50 = 600 at most, with VAT 720.
    {"two prices", 0, {{5, 90}, {5, 50}},
        {{{{8, 90}}, "en çok 720,00 TL eder; başka iadelere 0,00 TL yazılmış. 864,00 TL"}, {{{5, 90}}, "540.00"},
            {{{3, 90}}, "720,00 TL eder; başka iadelere 540,00 TL yazılmış. 324,00 TL"}, {{{3, 50}}, "180.00"},
            {{{1, 50}, {1, 50}}, "120.00"}, {{{1, 50}}, "10 var"}}},
    // The cheap ones may go first.
    {"cheap first", 0, {{5, 90}, {5, 50}}, {{{{5, 50}}, "300.00"}, {{{5, 90}}, "540.00"}}},
    // 100 - 10 % - 5 % = 85.5; ten of them 855, with VAT 1026.
    {"discounts", 5, {{10, 100, 0, 10}},
        {{{{10, 100}}, "1.026,00"}, {{{10, 85.51}}, "1.026,12"}, {{{10, 85.5}}, "1026.00"}}},
    // Ten were paid, twelve came.
    {"free goods", 0, {{10, 90, 2}}, {{{{12, 90}}, "1.080,00"}, {{{10, 90, 2}}, "1080.00"}, {{{0, 90, 1}}, "12 var"}}},
    // The customer had given back three cheaper ones with it.
    {"an exchange", 0, {{2, 90}, {-3, 50}}, {{{{3, 90}}, "2 var"}, {{{1, 90}}, "108.00"}, {{{1, 90}}, "108.00"}}},
    {"for as much", 0, {{2, 90}, {-3, 60}}, {{{{2, 91}}, "216,00"}, {{{2, 90}}, "216.00"}}},
    {"two too many, taken off again", 0, {{5, 90}, {-2, 90}}, {{{{4, 90}}, "3 var"}, {{{3, 90}}, "324.00"}}},
    {"a higher VAT", 0, {{1, 100, 0, 0, 0, 10}}, {{{{1, 100}}, "110,00"}, {{{1, 100, 0, 0, 0, 10}}, "110.00"}}},
    // 59.90 with VAT is 49.91666... without it.
    {"VAT in the price", 0, {{2, 59.90}}, {{{{2, 50}}, "119,80"}, {{{2, 49.9167}}, "119.80"}}, true},
    {"and in the cost", 0, {{2, 59.90}}, {{{{2, 50}}, "119,80"}, {{{2, 49.9167}}, "119.80"}}, true,
        &PARAM::KDVEKLENSIN},
    // 10 - 10 % = 9 dollars, with VAT 10.80; the row keeps the gross price.
    {"gross prices", 0, {{1, 300, 0, 10, 10}},
        {{{{1, 300, 0, 0, 10}}, "10,80 USD eder"}, {{{1, 270, 0, 0, 9}}, "324.00"}}, false, &PARAM::BRUT_GECSIN},
    // Four at 3 dollars, which were 30 lira that day and are 45 now.
    {"dollars", 0, {{4, 90, 0, 0, 3}},
        {{{{4, 139.5, 0, 0, 3.1}}, "14,40 USD"}, {{{1, 135, 0, 0, 3}}, "162.00"}, {{{1, 135}}, "7,20 USD eder"},
            {{{1, 90}}, "108.00"}, {{{2, 90, 0, 0, 3}}, "216.00"}}},
    // A price is corrected without goods.
    {"only money", 0, {{2, 100}}, {{{{0, 50}}, "60.00"}, {{{2, 100}}, "240,00"}, {{{2, 75}}, "180.00"}}}};

static void Money()
{
    // Invoices and returns draw from the same counter, and a refused return uses up its number
    // too. The cases stay far below 5000, where Afterwards begins.
    int number = 1000;
    for (const TCase& each : kCases) {
        const QString invoice = Number(number++);
        TSampleDocument sale;
        sale.Head(qPrintable(invoice));
        sale.fat.Ust.KDV_Dahilmi = each.vatIncluded;
        // Set on the sale alone; GiveBack makes its own document and leaves the parameter as it
        // finds it.
        if (each.setting)
            sale.fat.Prm.*each.setting = 'E';
        sale.fat.Ust.Gen_Isk[1].Oran = each.general;
        AddLines(sale, each.sold);
        CHECK(sale.Save() || sale.Tell());
        for (const auto& [lines, expected] : each.returns)
            Says(each.what, GiveBack(number++, lines, invoice), expected);
    }
}

// Either part of the key may be left empty: Afterwards changes the number alone or the customer
// alone. The answer is "done" or the message of the refusal.
static QString Rename(const QString& number, const QString& to, const char* customer = "", TAltFat kind = afSFat)
{
    TSampleDocument saved(kind);
    CHECK(saved.Load(qPrintable(number)));
    TKeyChange key{.number = to, .customer = QString(customer)};
    return ChangeDocumentKey(saved.fat, key) ? QString("done") : saved.errors.HataMesajiGetir();
}

// Loads the saved document, changes its first line only and saves it again. Other lines stay, as
// the exchange in Afterwards needs. Each call starts from what is stored, so an edit that was
// refused does not reach the next call.
static QString Change(TAltFat kind, const QString& number, double pieces, double price)
{
    TSampleDocument saved(kind);
    CHECK(saved.Load(qPrintable(number)));
    TGnlKalem& line = *saved.fat.FGnlKalemler.KlmList()[0];
    line.STra_GCMIK = pieces;
    // Both price fields are set together, as a typed price would otherwise disagree with the one
    // already on the line.
    line.STra_BF = line.Yed_Bf = price;
    return saved.Save() ? QString::number(saved.fat.Ust.GenelToplam, 'f', 2) : saved.errors.HataMesajiGetir();
}

// Five were sold at 90. Each step is done to what the steps before have left.
static void Afterwards()
{
    const QString invoice = Number(5000), other = Number(5001), back = Number(5100), more = Number(5101),
                  again = Number(5102);
    QStringList asked;
    // Answers yes to each question and keeps its text, so that cancelling runs without a user and
    // the test can read what was asked.
    const TPreparedAnswers answers({.Question = [&](const QString& text, int) {
        asked += text;
        return int(mrYes);
    }});
    const auto cancel = [&](TAltFat kind, const QString& number) {
        // Leaves only the questions of this cancellation in the result.
        asked.clear();
        TSampleDocument saved(kind);
        CHECK(saved.Load(qPrintable(number))
            && (saved.fat.Iptal(nullptr, false, false, true, fiDefault) || saved.Tell()));
        return asked.join(' ');
    };
    const auto sell = [](const QString& number) {
        TSampleDocument sale;
        sale.Head(qPrintable(number));
        AddLines(sale, {{5, 90}});
        CHECK(sale.Save() || sale.Tell());
    };
    sell(invoice);
    Says("three come back", GiveBack(5100, {{3, 90}}, invoice), "324.00");
    // Three pieces at 80 come to 288 with VAT, less than the 324 already credited, so the invoice
    // has to stay as it was.
    Says("cheaper than returned", Change(afSFat, invoice, 5, 80), "324,00");
    // Two pieces cannot cover the three that came back.
    Says("fewer than returned", Change(afSFat, invoice, 2, 90), "kalamaz");
    Says("dearer", Change(afSFat, invoice, 5, 100), "600.00");
    Says("as it was", Change(afSFat, invoice, 5, 90), "540.00");
    // An edited return is measured without its own earlier pieces: from 2 it may grow to 4,
    // although 2 + 4 would be more than the five sold.
    Says("a return may shrink", Change(afAFat, back, 2, 90), "216.00");
    Says("and grow", Change(afAFat, back, 4, 90), "432.00");
    Says("not beyond the invoice", Change(afAFat, back, 6, 90), "5 var");
    // 4 x 91 is 436.80 with VAT, above the 432 that four pieces cost.
    Says("nor beyond its price", Change(afAFat, back, 4, 91), "432,00");
    Says("another number", Rename(invoice, other), "done");
    // The return of four was saved under the old number. It is still counted, so it has followed
    // the invoice to the new one, and two more would make six.
    Says("its returns know it", GiveBack(5101, {{2, 90}}, other), "başka iadelerle 4");
    Says("another customer", Rename(other, {}, "120002"), "Carisi");
    Says("nor has the return", Rename(back, {}, "120002", afAFat), "Carisi");
    // Here the return is itself the document that goods go back from: a sale of type ftIade names
    // it, and five pieces are more than the four it holds.
    Says(
        "what went back may be sent again",
        [&] {
            TSampleDocument sent;
            sent.Head(qPrintable(again));
            sent.fat.Ust.Tipi = ftIade;
            AddLines(sent, {{5, 90}}, back);
            return sent.Save() ? QString("sent") : sent.errors.HataMesajiGetir();
        }(),
        "4 var");
    // Cancelling the return frees its four pieces, so the next step can give back all five. It
    // takes number 5101, which the refused attempt left unused.
    cancel(afAFat, back);
    Says("all can come back", GiveBack(5101, {{5, 90}}, other), "540.00");
    // The question has to name the return that still refers to the invoice.
    Says("the invoice is cancelled", cancel(afSFat, other), "iade edilmiş: " + more);
    sell(other);
    // Return 5101 outlived the cancelled invoice and counts against the new one of the same
    // number, so its five pieces leave nothing until it is cancelled as well.
    Says("and entered again", GiveBack(5102, {{1, 90}}, other), "başka iadelerle 5");
    cancel(afAFat, more);
    Says("without the return", GiveBack(5102, {{1, 90}}, other), "108.00");

    // Two were sold against three cheaper ones, and come back: 2 x 90 - 3 x 50 = 30, with VAT 36.
    TSampleDocument exchange;
    exchange.Head(qPrintable(Number(5004)));
    AddLines(exchange, {{2, 90}, {-3, 50}});
    CHECK(exchange.Save() || exchange.Tell());
    Says("the new ones", GiveBack(5104, {{2, 90}}, Number(5004)), "216.00");
    // Only the first line drops to one piece, below the two that were returned. The negative line
    // is not touched.
    Says("there were two", Change(afSFat, Number(5004), 1, 90), "kalamaz");
    Says("and are", Change(afSFat, Number(5004), 2, 90), "36.00");

    // Three dollars each, which were 90 lira that day, and are 60 on another one.
    TSampleDocument dollars;
    dollars.Head(qPrintable(Number(5003)));
    AddLines(dollars, {{4, 90, 0, 0, 3}});
    CHECK(dollars.Save() || dollars.Tell());
    Says("one of them", GiveBack(5103, {{1, 90, 0, 0, 3}}, Number(5003)), "108.00");
    // Change leaves the dollar price at 3 and sets only the lira price. A piece would then come to
    // 72 with VAT, while 108 have been credited for one.
    Says("a day with another rate", Change(afSFat, Number(5003), 4, 60), "108,00 TL");
    Says("a dearer one", Change(afSFat, Number(5003), 4, 120), "576.00");
}

// The goods come with return waybills, which are invoiced one by one or in bulk: they count once.
static void ByWaybill()
{
    // The setting is switched on for sales and purchases alike and is not put back, so the tests
    // after this one run with it too.
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run(std::string("update ") + table + " set irssaklansin='E'");
    // The tables were changed directly by SQL, so the parameters are refreshed before the first
    // document is made.
    RefreshFatParams();
    const QString invoice = Number(7000);
    TSampleDocument sale;
    sale.Head(qPrintable(invoice));
    AddLines(sale, {{5, 90}});
    CHECK(sale.Save() || sale.Tell());
    // Saves a return waybill under the program of its kind; the scope ends with the call and the
    // invoice program is in force again.
    const auto arrive = [&](int number, double pieces) {
        const ProgramScope program(KindProgram(afAIrs));
        TSampleDocument back(afAIrs);
        back.Head(qPrintable(Number(number)));
        back.fat.Ust.Tipi = ftIade;
        AddLines(back, {{pieces, 90}}, invoice);
        return back.Save() ? QString("saved") : back.errors.HataMesajiGetir();
    };
    Says("first", arrive(7001, 3), "saved");
    // 3 + 3 would exceed the five sold. The number stays free, and the next step uses it for the
    // two pieces that are left.
    Says("too many", arrive(7002, 3), "başka iadelerle 3");
    Says("second", arrive(7002, 2), "saved");
    {
        // The first waybill is invoiced by itself as 7003. The block closes the program scope
        // before the bulk run starts.
        const ProgramScope program(KindProgram(afAIrs));
        TSampleDocument waybill(afAIrs);
        TFaturaDocNumber next(&waybill.errors);
        TGnlFatNo number = Number(7003);
        CHECK(waybill.Load(qPrintable(Number(7001)))
            && (waybill.fat.Irs_Fat(number, afAFat, &next, waybill.fat.Ust.Tarih, waybill.fat.Ust.Tarih, false, 0)
                || waybill.Tell()));
    }
    TSampleInvoicing run(afAFat);
    run.options.FatNo = Number(7004);
    // The same type at both ends limits the run to returns.
    run.filter.Types = {ftIade, ftIade};
    // One and not two, since waybill 7001 has already become an invoice.
    CHECK(run.All() == 1);
    // Both invoices must carry over the pieces and the number of the sale from their waybills.
    Expect("invoiced",
        "select string_agg(trim_scale(sthar_gcmik)||' '||ltrim(d.iadefaturano,'0'), ', ' order by fisno) from sthar "
        "join "
        "tblkalemdetay d on refinckeyno=sthar.inckeyno where sthar_ftirsip='2' and fisno in (lpad('7003',15,'0'),"
        "lpad('7004',15,'0'))",
        "3 7000, 2 7000");
    // Waybills and invoices now both hold the five pieces. The message must say 5 and not 10.
    Says("nothing is left", GiveBack(7005, {{1, 90}}, invoice), "başka iadelerle 5");
    // The invoice gets another number, and the return waybills are open again.
    Says("another number", Rename(invoice, Number(7010)), "done");
    // Cancelling the two invoices leaves the waybills as the only record of the five pieces, so
    // the last step shows that these were renumbered too.
    for (const int billed : {7003, 7004}) {
        TSampleDocument back(afAFat);
        CHECK(back.Load(qPrintable(Number(billed)))
            && (back.fat.Iptal(nullptr, false, false, true, fiFromDorbex) || back.Tell()));
    }
    Says("they know it", GiveBack(7005, {{1, 90}}, Number(7010)), "başka iadelerle 5");
}

// Another branch takes goods back, and somebody has not finished his return.
static void OthersAtWork()
{
    // CostsOfTheirSale also works in branch 1 without adding it, so this test has to run before
    // that one.
    AddBranch();
    const QString invoice = Number(6000);
    TSampleDocument sale;
    sale.Head(qPrintable(invoice));
    AddLines(sale, {{5, 90}});
    CHECK(sale.Save() || sale.Tell());
    // Prepares a return without saving it, so that one can be kept open while others are saved.
    const auto begin = [&](int number, int branch, double pieces) {
        auto back = std::make_unique<TSampleDocument>(afAFat, branch);
        back->Head(qPrintable(Number(number)));
        back->fat.Ust.Tipi = ftIade;
        AddLines(*back, {{pieces, 90}}, invoice);
        return back;
    };
    const auto save = [](TSampleDocument& back) {
        return back.Save() ? QString("saved") : back.errors.HataMesajiGetir();
    };
    Says("too many in the branch", save(*begin(6001, 1, 6)), "5 var");
    Says("in the branch", save(*begin(6001, 1, 1)), "saved");
    // Kept in a variable because the same object is saved twice: first unfinished, then finished.
    const auto unfinished = begin(6002, -1, 3);
    unfinished->fat.Ust.Update_Kodu = 'Y';
    unfinished->fat.Save.StaysUnfinished = true;
    Says("unfinished", save(*unfinished), "saved");
    // One piece from the branch and three from the unfinished return make 4, so an unfinished
    // return holds its pieces as well. Only one of the five is left.
    Says("two others", save(*begin(6003, -1, 2)), "başka iadelerle 4");
    Says("one other", save(*begin(6003, -1, 1)), "saved");
    // The finished return must not count against itself: 1 + 1 from the others and its own 3 are
    // exactly five.
    Says("finished", save(*unfinished), "saved");
}

// What a customer gave back goes to him again: his return is taken back, and no supplier's goods are.
static void SoldAgain()
{
    TSampleDocument sale(afSFat), again(afSFat);
    sale.Head(qPrintable(Number(901)), "120001");
    AddLines(sale, {{4, 100}});
    CHECK(sale.Save() || sale.Tell());
    Says("given back", GiveBack(902, {{4, 100}}, Number(901)), "480.00");
    again.Head(qPrintable(Number(903)), "120001");
    again.fat.Ust.Tipi = ftIade;
    AddLines(again, {{4, 100}}, Number(902));
    CHECK(again.Save() || again.Tell());
    // The key ends in the document number and the customer code, which picks the rows of this
    // document alone. The amount goes to 610, where the reversal of a return belongs, and the
    // three sums come to zero.
    Expect("sold again",
        "select string_agg(left(heskod,3)||' '||trim_scale(tutar),', ' order by heskod) from tblmuhagec where "
        "kayittipi "
        "in (1,2) and entegrefkey like '%903120001'",
        "120 -480, 391 80, 610 400");

    // A supplier sends again what he had got back: it enters the account that it had left.
    TSampleDocument bought(afAFat), back(afSFat), sent(afAFat);
    // Saves a document of the supplier 320001; with a number in returned it becomes a return of
    // that document.
    const auto trade = [](TSampleDocument& document, int number, const QString& returned) {
        document.Head(qPrintable(Number(number)), "320001");
        if (!returned.isEmpty())
            document.fat.Ust.Tipi = ftIade;
        AddLines(document, {{4, 100}}, returned);
        CHECK(document.Save() || document.Tell());
    };
    trade(bought, 904, {});
    trade(back, 905, Number(904));
    trade(sent, 906, Number(905));
    // Both move the 400 on account 153. Only the VAT account differs: 391 when the goods go out,
    // 191 when they come in again.
    for (const auto& [number, expected] :
        {std::pair("905", "153 400, 320 -480, 391 80"), {"906", "153 400, 191 80, 320 -480"}})
        Expect(number,
            QString("select string_agg(left(heskod,3)||' '||trim_scale(tutar),', ' order by heskod) from tblmuhagec"
                    " where kayittipi in (1,2) and entegrefkey like '%")
                + number + "320001'",
            expected);
}

// Four were bought at 90, and typed as 100. One goes back for 100, and stays so once it was sent.
static void PutRightBehindAReturn()
{
    const QString bought = Number(991), back = Number(992);
    const auto trade = [](TAltFat kind, const QString& number, double pieces, double price, const QString& returned) {
        TSampleDocument document(kind);
        document.Head(qPrintable(number), "320001");
        if (!returned.isEmpty())
            document.fat.Ust.Tipi = ftIade;
        AddLines(document, {{pieces, price}}, returned);
        return document.Save() ? QString::number(document.fat.Ust.GenelToplam, 'f', 2)
                               : document.errors.HataMesajiGetir();
    };
    Says("bought", trade(afAFat, bought, 4, 100, {}), "480.00");
    Says("one goes back", trade(afSFat, back, 1, 100, bought), "120.00");
    // At 90 a piece costs 108 with VAT, but 120 were credited for the one that went back, so the
    // purchase cannot change yet.
    Says("it can be put right first", Change(afAFat, bought, 4, 90), "120,00");
    // Marks the return as sent by writing its row directly. This has to follow the refused change
    // above, as the same change is allowed afterwards.
    Database().run(Sql("insert into tblefatura (sube_kodu,ftirsip,fatirs_no,cari_kodu,durum,zarfid) values"
                       " (0,'1',%1,'320001',2,'sent')",
        back)
                       .toStdString());
    Says("not any more", Change(afAFat, bought, 4, 90), "432.00");
    // Three at 91 make 327.60 with VAT, over the 324 that three cost now. The 120 of the sent
    // return are not held against them: 120 + 324 would exceed the 432 of the whole purchase, and
    // yet 324 is accepted.
    Says("the others for no more than they cost", trade(afSFat, Number(993), 3, 91, bought), "327,60 TL yazılamaz");
    Says("and for as much", trade(afSFat, Number(993), 3, 90, bought), "324.00");
}

// He withholds a part of the VAT after all: what he got back for goods holds what he never paid.
static void WithheldLater()
{
    TSampleDocument sale(afSFat), later(afSFat);
    sale.Head(qPrintable(Number(911)), "120001");
    AddLines(sale, {{4, 100}});
    CHECK(sale.Save() || sale.Tell());
    Says("given back", GiveBack(912, {{1, 100}}, Number(911)), "120.00");
    // Set before Load, so the document is opened with this parameter already in force.
    later.fat.Prm.FAT_ALTM2_TANIM = "TEVKİFAT";
    CHECK(later.Load(qPrintable(Number(911))));
    WithholdShare(later.fat);
    // The refusal is checked first; the text below is then read from the errors of the same
    // document.
    CHECK(!later.Save());
    Says("withheld later", later.errors.HataMesajiGetir(), Number(912) + " numaralı iadede KDV tevkifatı");
}

// 60 of 100 pieces for 50 go to the other branch, which buys 60 for 70 and sells them all at a cost of 60. 40 come back
// there and 10 here, where a piece then costs (40 x 50 + 10 x 60) / 50. The first purchase had been typed as 500.
static void CostsOfTheirSale()
{
    // daysAgo puts the movements in order, on which the costs depend. Numbers below 930 belong to
    // the supplier, the others to the customer. The callback more runs after the line exists and
    // before it is saved.
    const auto save = [](TAltFat kind, int branch, int number, double pieces, double price, int daysAgo,
                          const std::function<void(TGnlFat&, TGnlKalem&)>& more = {}) {
        const ProgramScope program(KindProgram(kind));
        TSampleDocument d(kind, branch);
        d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = d.fat.Ust.FiiliTarih = Today().addDays(-daysAgo);
        d.Head(qPrintable(Number(number)), number < 930 ? "320001" : "120001");
        d.Line("STK-003", pieces, price);
        if (more)
            more(d.fat, *d.fat.FGnlKalemler.IlkKalem());
        CHECK(d.Save() || d.Tell());
    };
    const auto comesBack = [](TGnlFat& fat, TGnlKalem& line) {
        fat.Ust.Tipi = ftIade;
        line.KalemDetay.IadeFaturaNo = Number(930);
        // The cost while the purchase stands at 500: (60 x 500 + 60 x 70) / 120 = 285.
        line.STra_IAF = line.KalemDetay.IadeMaliyeti = 285;
    };
    const auto isUsed = [](TGnlFat& fat, TGnlKalem& line) {
        fat.Ust.CikisYeri = 'F';
        line.Ekalan = QString("120001");
        line.STra_IAF = line.STra_BF;
    };
    save(afAFat, 0, 921, 100, 500, 9);
    // A transfer has no customer, so the one filled in by Head is taken out again. It carries the
    // purchase price as its cost.
    save(afDepo, 0, 922, 60, 500, 8, [](TGnlFat& fat, TGnlKalem& line) {
        fat.Ust.Cari = {};
        fat.Ust.GirisCikisKod = {0, 1};
        line.Gir_Depo_Kodu = 1;
        line.STra_IAF = line.STra_BF;
    });
    save(afAFat, 1, 923, 60, 70, 7);
    save(afSFat, 1, 930, 120, 80, 6);
    save(afAFat, 1, 931, 40, 80, 5, comesBack);
    save(afAFat, 0, 932, 10, 80, 4, comesBack);
    save(afAmbarC, 1, 933, 1, 285, 3, isUsed);
    // After the return of ten, a piece here costs (40 x 500 + 10 x 285) / 50 = 457.
    save(afAmbarC, 0, 934, 1, 457, 2, isUsed);
    // Ordered by date and branch, so the last figure is the piece used here two days ago.
    const QString costs = "select string_agg(trim_scale(sthar_iaf)::text, ' ' order by sthar_tarih, sube_kodu) from"
                          " tblsthar where stok_kodu = 'STK-003' and sthar_iaf > 0";
    Expect("at 500", costs, "500 500 285 285 285 457");
    const ProgramScope program(KindProgram(afAFat));
    TSampleDocument purchase(afAFat);
    CHECK(purchase.Load(qPrintable(Number(921))));
    // Only the purchase is saved again, yet the later costs in both branches have to follow: (60 x
    // 50 + 60 x 70) / 120 = 60 there and 52 here.
    purchase.fat.FGnlKalemler.IlkKalem()->STra_BF = purchase.fat.FGnlKalemler.IlkKalem()->Yed_Bf = 50;
    CHECK(purchase.Save() || purchase.Tell());
    Expect("at 50", costs, "50 50 60 60 60 52");
}

// Ten went by waybill when a piece cost 40, ten more when it cost 50. All come back on one line, which names the first.
static void OneLineForTwo()
{
    const auto save = [](TAltFat kind, int number, int daysAgo, const std::function<void(TSampleDocument&)>& fill) {
        const ProgramScope program(KindProgram(kind));
        TSampleDocument d(kind);
        d.fat.Ust.Tarih = d.fat.Ust.Entegre_Trh = d.fat.Ust.FiiliTarih = Today().addDays(-daysAgo);
        d.Head(qPrintable(Number(number)), number < 945 ? "320001" : "120001");
        fill(d);
        CHECK(d.Save() || d.Tell());
    };
    save(afAFat, 941, 9, [](TSampleDocument& d) { d.Line("STK-001", 10, 40); });
    save(afAFat, 942, 6, [](TSampleDocument& d) { d.Line("STK-001", 10, 50); });
    save(afSFat, 945, 5, [](TSampleDocument& d) {
        // The two lines differ only in the waybill they name. Eight days ago just the pieces for
        // 40 had been bought; by the second date these were gone and those for 50 had come.
        for (const int daysAgo : {8, 5}) {
            d.Line("STK-001", 10, 80);
            TGnlKalem& line = *d.fat.FGnlKalemler.KlmList().back();
            line.Irsaliyeno = Number(945 - daysAgo);
            line.Irsaliyetar = Today().addDays(-daysAgo);
        }
    });
    save(afAFat, 946, 4, [](TSampleDocument& d) {
        d.Line("STK-001", 20, 80);
        TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
        d.fat.Ust.Tipi = ftIade;
        line.KalemDetay.IadeFaturaNo = Number(945);
        // Names the first line of the sale, although twenty pieces are more than the ten on it.
        line.KalemDetay.IadeSiraNo = 1;
        // Typed as the cost of the first line alone. Saving has to replace it by (10 x 40 + 10 x
        // 50) / 20 = 45.
        line.STra_IAF = line.KalemDetay.IadeMaliyeti = 40;
    });
    Expect("of both", "select trim_scale(sthar_iaf) from tblsthar where fisno = '" + Number(946) + "'", "45");
}

// The tests share one database and one login, so each keeps to document numbers of its own. The
// two that compare costs use STK-003 and STK-001, away from the STK-002 of AddLines, whose
// movements would change their averages.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    Money();
    Afterwards();
    ByWaybill();
    SoldAgain();
    WithheldLater();
    OthersAtWork();
    CostsOfTheirSale();
    OneLineForTwo();
    PutRightBehindAReturn();
    return failures;
}
