// Lines that come from other documents: by typed numbers, by pickers, and spread over open orders.
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/source_roads.h"
#include "module/invoice/lines/fifo_split.h"
#include "module/invoice/lines/line_marks.h"
#include "module/stock/dialogs/stock_restriction.h"

// Checks how lines of one document draw on another: offers on requests, waybills and invoices on
// orders, invoices on waybills, and returns on the invoices the goods came with. Splits tries
// SplitFifo on bare values; the other tests mostly type into the forms and then compare stored
// rows, delivered quantities and what the user was told. They share one demo database and run in
// the order given in main, some building on earlier ones: ClosedRequest needs the request of
// RequestAndOffer, and Return the order that OrderToInvoice has delivered. Document numbers and
// parameters that a test leaves behind are therefore met by the next ones.
static void Splits()
{
    const auto day = [](int month, int number) { return QDate(2026, month, number).startOfDay(); };
    // The lines are served by their first date, then by the second, then by number, which gives
    // the order 3, 2, 1, 0 by index. The last value is the quantity that is open.
    const std::vector<TFifoLine> lines{{day(3, 1), day(1, 1), 1, 5}, {day(2, 15), day(1, 9), 1, 0.1},
        {day(2, 15), day(1, 5), 2, 0.2}, {day(2, 15), day(1, 5), 1, 10}};
    const struct {
        double quantity;
        std::optional<QDateTime> dueBy;
        const char* expected;
    } cases[] = {{4, {}, "3:4 rest 0"}, {10.3, {}, "3:10 2:0.2 1:0.1 rest 0"},
        {20, {}, "3:10 2:0.2 1:0.1 0:5 rest 4.7"}, {12, day(2, 15), "3:10 2:0.2 1:0.1 rest 1.7"},
        {12, day(1, 20), "3:10 rest 2"}};
    for (const auto& [quantity, dueBy, expected] : cases) {
        // The rest is compared as text, so 10.3 less 10, 0.2 and 0.1 must come out as a true 0 and
        // not as the tiny remainder of binary fractions.
        const TFifoSplit split = SplitFifo(lines, quantity, dueBy);
        QString text;
        for (const auto& [line, taken] : split.pieces)
            text += QString("%1:%2 ").arg(line).arg(taken);
        if (text += QString("rest %1").arg(split.rest); text != expected)
            std::printf("%s instead of %s\n", qPrintable(text), expected), failures++;
    }
}

static void RequestAndOffer(TTypingUser& user)
{
    // These kinds are created directly and not by a program number. The form at hand is closed
    // first, and the messages are processed so that closing and creating are over before anything
    // is typed.
    const auto begin = [&](TAltFat kind, const char* number) {
        user.Open(1)->CloseForm();
        ProcessMessages();
        TGnlFatFrm::FormOlustur(nullptr, kind);
        ProcessMessages();
        user.Header(number);
    };
    begin(afSatTalep, "5");
    user.Line("STK-001", "7", "61");
    user.Line("STK-002", "3", "62");
    Finish(user);
    begin(afSatTeklif, "6");
    // The first line names its request by a typed number and the second by the picker. Neither
    // quantity nor price is typed, so 3 x 62 and 7 x 61 must come from the request, along with the
    // number of its line.
    user.Enter("Kod", "STK-002\n");
    user.Enter("TalepNo", "5\n");
    user.Enter("Kod");
    user.Enter("Kod", "STK-001\n");
    PickFirst(user, "TalepNoRehBtn");
    Finish(user);
    Expect("offer",
        "select string_agg(concat_ws(' ',stra_sipkont,ltrim(ambar_kabulno,'0'),stra_irskont,trim_scale(sthar_gcmik),"
        "trim_scale(sthar_bf)),', ' order by sira) from tekliftra where fisno like '%6'",
        "1 5 2 3 62, 2 5 1 7 61");
}

static void ClosedRequest(TTypingUser& user)
{
    // The type 1 closes the request. Storing is then refused and the line stays in the editor, so
    // that the same line can go in once the type is 2 again.
    Run("update tblteklifmas set tipi=1 where fatirs_no like '%5'");
    user.Open(1)->CloseForm();
    ProcessMessages();
    TGnlFatFrm::FormOlustur(nullptr, afSatTeklif);
    ProcessMessages();
    user.Header("7");
    Draw(user, "STK-002", "TalepNo", "5", "9");
    Store(user);
    CHECK(!user.Form()->KalemSayisi() && user.told.join(' ').contains("kapalı"));
    Run("update tblteklifmas set tipi=2");
    Store(user);
    CHECK(user.Form()->KalemSayisi() == 1);  // more may be offered than was asked for
    Finish(user);
}

static void OrderToInvoice(TTypingUser& user)
{
    // Two lines of the same goods at different prices show which line of the order was drawn on.
    Order(user, "10", "STK-001", {{"10", "71"}, {"5", "72"}});
    Begin(user, 3, "20");
    user.Enter("Kod", "STK-001\n");
    user.Enter("SiparisNo", "99\n");
    // A number that doesn't exist is told once, and the cursor stays in the field to have it
    // corrected.
    CHECK(user.Form()->SiparisNo->Focused() && user.told.size() == 1);
    user.Enter("SiparisNo", "10\n");
    user.Enter("SipKont", "2\n");
    user.Enter("Kod");
    user.Enter("Kod", "STK-001\n");  // the number is proposed, and only the first line is open
    user.Enter("Miktar", "4\n");
    Finish(user);
    // Each entry reads order/line quantity x price, in the order of the document's lines.
    // Delivered, below, lists the lines of the order instead: 4 of the first, 5 of the second.
    Lines("waybill", "20", "10/2 5x72, 10/1 4x71");
    Delivered("by the waybill", "10", "4 5");

    // The discount is set on the stored waybill, so that its arrival on the invoice can be told
    // from one that was typed.
    Run("update tblfatuirs set gen_isk1o=10 where ftirsip='3' and fatirs_no=lpad('20',15,'0')");
    Begin(user, 1, "30");
    // Counts the waybill lines on offer under a restriction taken from the settings. A text that
    // is no plain condition has to end in a warning, counted as -1, before it is run.
    const auto listed = [&](const char* restriction) {  // -1: refused
        WriteSetting("FATURA", "IRSFATKISIT", restriction);
        try {
            return int(OpenDocuments(*user.Form()->Query, *user.Form()->GnlPrm, {afSIrs, afSFat, true}).size());
        } catch (const EKorvanWarning&) {
            return -1;
        }
    };
    // The order of these calls matters: the last one empties the setting again, without which the
    // lines below would be drawn under a restriction.
    CHECK(listed("Sthar.Sthar_Bf = 72") == 1 && listed("1=1); delete from tblsthar; --") == -1 && listed("") == 2);
    user.Enter("Kod", "STK-001\n");
    user.Enter("IrsaliyeNo", "20\n");
    user.Enter("Miktar", "3\n");
    user.Enter("Kod");
    user.Enter("Kod", "STK-001\n");
    // The 3 typed above came from the waybill's line of 4 at 71, and the first row of the picker
    // is the 1 that is left of it.
    PickFirst(user, "IrsaliyeNoRehBtn");
    Finish(user);
    Lines("invoice", "30", "10/1 3x71, 10/1 1x71");
    Expect("discount of the waybill", "select trim_scale(gen_isk1o)::text from fatuirs where ftirsip='1'", "10");
    Delivered("an invoice of a waybill delivers nothing more", "10", "4 5");
}

// Whoever puts an order right reads that its waybill says still what it did, where it had the same before.
static void FormerTerms(TTypingUser& user)
{
    Order(user, "91", "STK-001", {{"4", "71"}});
    Begin(user, 3, "92");
    user.Enter("Kod", "STK-001\n");
    user.Enter("SiparisNo", "91\n");
    user.Enter("Miktar", "4\n");
    Finish(user);
    // The question about new prices is answered with No, and every other one goes on to the
    // handler that was there before. That one is copied into the lambda, as the member it came
    // from is overwritten.
    TAnswers answers = user.Answers();
    answers.Question = [listens = answers.Question](const QString& text, int kind) {
        return text.startsWith("Fiyat ve iskontolar yeni") ? int(mrNo) : listens(text, kind);
    };
    // Corrects one field of the order and returns whether the waybill was named. Each call starts
    // from what the call before has saved, so the order of the checks below is part of the test.
    // The date stands on the header page, the other fields in the first line.
    const auto tells = [&](const char* field, const QString& typed) {
        const TPreparedAnswers prepared(answers);
        Reopen(user, 7, "91");
        if (!qstrcmp(field, "Tarih"))
            user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
        else
            CHECK(user.Form()->KalemGetir(0, true));
        // Reopening may have told something as well; just what the correction says counts.
        user.told.clear();
        user.Enter(field, typed + '\n');
        Finish(user);
        return user.told.join(' ').contains("000000000000092");
    };
    CHECK(!tells("Miktar", "5") && !tells("Miktar", "4"));
    // The waybill has 71 and the order had it too, so 70 is worth a message. Going back from 70 to
    // 71 is not, as the two differed before that change.
    CHECK(tells("Fiyat", "70"));
    CHECK(!tells("Fiyat", "71"));
    // Both documents now hold 5 pieces with 1 of them free, which makes the net price 71 x 4 / 5 =
    // 56.8. Typing the quantity again must not pass for a new price.
    for (const char* table : {"tblsipatra", "tblsthar"})
        Run(QString("update %1 set sthar_gcmik=5,sthar_malfisk=1,sthar_nf=56.8 where fisno in (lpad('91',15,'0'),"
                    "lpad('92',15,'0'))")
                .arg(table));
    CHECK(!tells("Miktar", "5"));  // beside the free one: what they cost on average is no price
    Run("update tblsipatra set sthar_dovtip=1,sthar_dovfiat=2,fiyatesasi='D' where fisno=lpad('91',15,'0');"
        "update tblsthar set sthar_dovtip=1,sthar_dovfiat=2 where fisno=lpad('92',15,'0')");
    CHECK(tells("Tarih", DateText(Today().addDays(-1))));
    CHECK(!tells("Tarih", DateText(Today())));  // nor did it have the rate of yesterday
    CHECK(tells("Fiyat", "70"));                // and so other dollars
}

// The order waits for what its lines take by now, the one in the editor with them.
static void OrderServedInParts(TTypingUser& user)
{
    // The waybill takes all 10 of the order, and the correction below has to free and take them
    // anew.
    Order(user, "93", "STK-004", {{"10", "25"}});
    Begin(user, 3, "94");
    Draw(user, "STK-004", "SiparisNo", "93", "10");
    user.Enter("Kod");
    user.Line("STK-003", "1", "20");
    Finish(user);
    Parameter("fat_siparis_takibi='H'");  // lines don't show their orders
    Reopen(user, 3, "94");
    const auto passed = [&] { return user.Form()->Sources->Orders->PassedBy().size(); };
    user.Form()->KalemGetir(0, true);
    user.Form()->AskDeleteLine(0);
    // With the first line deleted the order has its 10 open again, and this line covers them. The
    // 2 after it find nothing left to take.
    user.Line("STK-004", "10", "25");  // the order's again
    user.Line("STK-004", "2", "20");
    // The line of 10 is in the editor now and must still count as serving the order, hence nobody
    // is passed by.
    CHECK(user.Form()->KalemGetir(1, true) && passed() == 0);
    // Lowered to 6, the line leaves 4 of the order waiting, and the order is reported.
    user.Enter("Miktar", "6\n");
    Store(user);
    CHECK(passed() == 1);
    Finish(user);
    Parameter("fat_siparis_takibi='E'");
}

static void Return(TTypingUser& user)
{
    // The parameters are written past the program, so they have to be read again before the form
    // is opened.
    Run("update tblafatuprm set fat_siparis_takibi='E', asipmaz='E', iadetesmik='E'");
    RefreshFatParams();
    Begin(user, 2, "40");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-001\n");
    user.Enter("SiparisNo", "10\n");
    CHECK(user.Form()->Miktar->AsFloat() == 4);
    user.Enter("Miktar", "3\n");
    user.Enter("IadeMlyt", "50\n");
    Finish(user);
    // The line keeps the 71 of the order; the 50 typed as cost doesn't replace the price.
    Lines("return", "40", "10/1 3x71");
    Expect("linked to the customer's order",
        "select kaynak_belge_tipi||' '||ltrim(kaynak_belge_no,'0') from belgebaglanti where hedef_belge_tipi='2' and "
        "hedef_belge_no like '%040'",
        "6 10");
    // Of the 4 delivered 3 came back, so the order counts 1 as delivered and has the others open
    // again.
    Delivered("open again", "10", "1 5");
}

// Goods come back at the price of their invoice, and never more of them than it holds.
static void ReturnedInvoices(TTypingUser& user)
{
    // Enters one line of a return and says whether it went in; finishing is left to the caller, as
    // a refused line leaves nothing to save. Program 2 takes back from customers and asks for the
    // cost, program 1 gives back to suppliers and asks for the price. The messages are cleared
    // just before storing, so that they tell of the refusal alone.
    const auto giveBack =
        [&](int program, const char* number, const char* stock, const char* invoice, const char* quantity) {
            Begin(user, program, number);
            user.Form()->DocumentType->Set(ftIade);
            user.Enter("Kod", QString(stock) + '\n');
            user.Enter("Miktar", QString(quantity) + '\n');
            user.Enter(program == 2 ? "IadeMlyt" : "Fiyat", "40\n");
            user.Enter("IadeFatNo", QString(invoice) + '\n');
            user.told.clear();
            Store(user);
            return user.Form()->KalemSayisi() == 1;
        };
    Begin(user, 1, "50");
    user.Line("STK-002", "5", "90", "10");
    Finish(user);
    // Five were sold: 6 are too many, and 3 may come back.
    CHECK(!giveBack(2, "60", "STK-002", "50", "6") && user.told.join(' ').contains("iade"));
    CHECK(giveBack(2, "61", "STK-002", "50", "3"));
    Finish(user);
    Expect("credited", "select trim_scale(geneltoplam)::text from fatuirs where ftirsip='2' and fatirs_no like '%061'",
        "291.6");  // 3 x 90, less 10 %, with 20 % VAT
    // The whole invoice had 10 % off, and was in dollars at 30 lira
    Run("update tblfatuirs set gen_isk1o=10 where ftirsip='1' and fatirs_no like '%050'");
    Run("update tblsthar set sthar_dovtip=1, sthar_dovfiat=3 where sthar_ftirsip='1' and fisno like '%050'");
    // Returns add up over documents. With 3 of the 5 back already, another 3 are refused and the
    // last 2 go in. The foreign price of 3 has to come along from the invoice.
    CHECK(!giveBack(2, "62", "STK-002", "50", "3") && giveBack(2, "63", "STK-002", "50", "2"));
    Finish(user);
    Expect("less both discounts",
        "select trim_scale(geneltoplam)||' '||(select trim_scale(sthar_dovfiat) from sthar where fisno like '%063') "
        "from fatuirs where ftirsip='2' and fatirs_no like '%063'",
        "174.96 3");  // 2 x 90 x 0.9 x 0.9, with VAT
    Expect("its source",
        "select kaynak_belge_tipi||' '||ltrim(kaynak_belge,'0') from ksf_belgebaglantigetir2(lpad('61',15,'0'),'2',"
        "'120001')",
        "1 50");

    Begin(user, 2, "51");
    user.Line("STK-003", "4", "30");
    Finish(user);
    // This invoice of another supplier bears the same official number as invoice 51. The return
    // has to find the one of its own supplier.
    Run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,tarih) values (0,'2',lpad('5',15,'0'),'320001',"
        "current_date)");
    Run("update tblfatuirs set gib_fatirs_no='GIB2026000000123' where ftirsip='2' and ltrim(fatirs_no,'0') in "
        "('5','51')");  // two suppliers count alike
    // The invoice is found by its own number and by the official one, and both count against the
    // same 4 pieces: once all are back by the second, not even one more goes by the first.
    CHECK(!giveBack(1, "70", "STK-003", "51", "5") && giveBack(1, "71", "STK-003", "GIB2026000000123", "4"));
    Finish(user);
    CHECK(!giveBack(1, "72", "STK-003", "51", "1"));
    Run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,tarih,gib_fatirs_no) values "
        "(0,'1','GIB000000000124','120001',current_date,null), "
        "(0,'1','M00000000000009','120001',current_date,'GIB2026000000124')");
    CHECK(InSeries(afSFat, "GIB2026000000124") == "M00000000000009");  // it bears the number, the other only looks so

    Begin(user, 1, "M5");  // another branch has sold them
    user.Line("STK-003", "4", "25");
    Finish(user);
    // Line and header have to move together, or the sale would lie in two branches.
    Run("update tblsthar set sube_kodu=1 where fisno='M00000000000005'");
    Run("update tblfatuirs set sube_kodu=1 where fatirs_no='M00000000000005'");
    // The limit holds across branches: 5 of the 4 sold there are refused, while 2 go in at the
    // price of that branch.
    CHECK(!giveBack(2, "75", "STK-003", "M5", "5") && giveBack(2, "76", "STK-003", "M5", "2"));
    Finish(user);
    Expect("at its price there", "select trim_scale(sthar_bf)::text from sthar where fisno like '%076'", "25");

    Parameter("kdveklensin='E'");  // it has its VAT in the price
    Begin(user, 1, "55");
    user.Line("STK-003", "4", "30");
    Finish(user);
    // The parameter is off again before the return is typed, so invoice and return treat VAT
    // differently. The return must convert: 2 x 30 = 60, and 10 % on it once makes 66.
    Parameter("kdveklensin='H'");
    CHECK(giveBack(2, "73", "STK-003", "55", "2"));
    Finish(user);
    Expect("at the price without VAT",
        "select concat_ws(' ', trim_scale(sthar_bf), trim_scale(sthar_kdv)) from sthar where fisno like '%073'",
        "30 10");
    Expect("VAT is paid back once",
        "select trim_scale(geneltoplam)::text from fatuirs where ftirsip='2' and fatirs_no like '%073'", "66");
}

// The invoice is asked for before the quantity and the price, and proposes the price of what it still holds.
static void ReturnedPrices(TTypingUser& user)
{
    Begin(user, 1, "53");
    // The same goods stand on the invoice at two prices, so the price proposed shows which of its
    // lines is being used up.
    user.Line("STK-002", "5", "90");
    user.Line("STK-002", "5", "50");
    Finish(user);
    Begin(user, 2, "65");
    user.Form()->DocumentType->Set(ftIade);
    // The first 5 use up the line at 90, and the next 3 therefore get 50. The cursor must go from
    // the code to the invoice and then to the quantity, as what is typed in between goes to
    // wherever it stands.
    for (const char* quantity : {"5\n", "3\n"}) {
        user.Enter("Kod", "STK-002\n");
        CHECK(user.Form()->IadeFatNo->Focused());
        user.Form()->Type("53\n");
        CHECK(user.Form()->Miktar->Focused());
        user.Form()->Type(quantity);
        user.Enter("IadeMlyt", "40\n");
        Store(user);
    }
    Finish(user);
    Lines("each at its price", "65", "- 5x90, - 3x50");
    Begin(user, 2, "65");
    user.Enter("Kod");
    user.Form()->StartNewLine();
    // The stored line is fetched and lowered to 4. It has to keep its 90 and not be priced anew by
    // what the invoice still holds.
    user.Form()->KalemGetir(0, true);
    user.Enter("Miktar", "4\n");
    Store(user);
    Finish(user);
    Lines("corrected", "65", "- 4x90, - 3x50");
}

// Sold at 70, whatever the list says today.
static void LastDigitsOfTheInvoice(TTypingUser& user)
{
    Begin(user, 1, "ZKL000000000095");
    user.Line("STK-002", "2", "70");
    Finish(user);
    // The last digits alone are enough, and so is the series in small letters before them. The two
    // returns of 1 each use up the 2 that were sold.
    for (const auto& [number, typed] : {std::pair("97", "95"), {"98", "zkl95"}}) {
        Begin(user, 2, number);
        user.Form()->DocumentType->Set(ftIade);
        user.Enter("Kod", "STK-002\n");
        user.Enter("IadeFatNo", QString(typed) + '\n');
        user.Enter("Miktar", "1\n");
        user.Enter("IadeMlyt", "40\n");
        Finish(user);
        Lines(typed, number, "- 1x70");
    }
    // Nothing is left of it: the list offers the next invoice. A number that fits none says so.
    Begin(user, 1, "ZKL000000000096");
    user.Line("STK-002", "2", "71");
    Finish(user);
    Begin(user, 2, "99");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-002\n");
    PickFirst(user, "IadeFatNoRehBtn");
    CHECK(user.Form()->IadeFatNo->Text() != "ZKL000000000095");
    user.told.clear();
    // Digits that end no number must not be matched to a similar invoice; the message repeats what
    // was typed.
    user.Enter("IadeFatNo", "ZKL9500\n");
    CHECK(user.told.join(' ').contains("ZKL9500"));
}

// 1,000 with 25 % of special tax and 10 % of VAT. The rate rises to 50 %: neither the old invoice nor its return
// follows.
static void TaxOfItsDay(TTypingUser& user)
{
    Run("insert into tblstokotvkodtra (otvkod,altlimit,ustlimit,oran) values ('D1',0,100000,25);"
        "update tblstsabitek set b_yedek1=1, otvkod='D1' where stok_kodu='STK-003'");
    // Looks a total up by kind and by the last two digits, which is why the numbers in this test
    // have to differ in these.
    const auto owes = [](const char* kind, const char* number, const char* total) {
        Expect(number,
            QString("select trim_scale(geneltoplam)::text from fatuirs where ftirsip='%1' and right(fatirs_no,2)='%2'")
                .arg(kind, number),
            total);
    };
    const auto sell = [&](const char* number) {
        Begin(user, 1, number);
        user.Line("STK-003", "1", "1000");
        Finish(user);
    };
    sell("81");
    // 1,000 and 250 of special tax make 1,250, and 10 % on both brings 1,375.
    owes("1", "81", "1375");
    Run("update tblstokotvkodtra set oran=50");
    // The invoice is opened and saved untouched after the rise. Working its taxes out again by
    // today's rate would make it 1,650.
    Reopen(user, 1, "81");
    Finish(user);
    owes("1", "81", "1375");
    Begin(user, 2, "82");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-003\n");
    user.Enter("IadeFatNo", "81\n");
    user.Enter("Miktar", "1\n");
    user.Enter("IadeMlyt", "40\n");
    Finish(user);
    owes("2", "82", "1375");
    // A new sale does get the new rate, (1,000 + 500) x 1.10 = 1,650, which shows that the rise
    // has reached the program.
    sell("83");
    owes("1", "83", "1650");

    // Who withheld the special tax gets no more back than he paid: 1,000 and the VAT of 150 on both.
    Run("update tblstsabitek set otvtevkifat='E' where stok_kodu='STK-003'");
    // Sale and return both get an account for the withheld tax. It is set on the loaded company
    // itself, so it holds for the tests after this one, too.
    auto& accounts = const_cast<TG_VClass&>(user.session.Company()).Ent_O;
    accounts.SalesWithheldAcc = accounts.PurchaseReturnWithheldAcc = "600-01-001";
    Begin(user, 1, "84");
    user.Line("STK-003", "2", "1000");
    user.Totals();
    CHECK(user.Form()->Menus->Run("tvTevkifatHesapla1"));
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    // Two pieces at 1,000 carry 1,000 of special tax and 300 of VAT on the 3,000. The special tax
    // is withheld, so 2,300 are owed, and one piece returned is worth half of that.
    owes("1", "84", "2300");
    Begin(user, 2, "86");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-003\n");
    user.Enter("IadeFatNo", "84\n");
    user.Enter("Miktar", "1\n");
    user.Enter("IadeMlyt", "40\n");
    Finish(user);
    owes("2", "86", "1150");
    Run("update tblstsabitek set otvtevkifat=null where stok_kodu='STK-003'");
    Run("update tblstsabitek set b_yedek1=0, otvkod=null where stok_kodu='STK-003'");
}

// Whatever is corrected or cancelled afterwards: an invoice holds what came back of it.
static void CorrectedReturns(TTypingUser& user)
{
    // Lowers or raises the first line of a stored document. A correction that is told something
    // counts as refused: it is dropped by starting a new line, and the stored document stays as it
    // was.
    const auto correct = [&](int program, const char* number, const char* quantity) {
        if (program == 1) {
            Reopen(user, program, number);
        } else {  // suppliers may have the same number
            Begin(user, program, number);
            user.Enter("Kod");
            user.Form()->StartNewLine();
        }
        user.Form()->KalemGetir(0, true);
        user.Enter("Miktar", QString(quantity) + '\n');
        user.told.clear();
        Store(user);
        if (user.told.isEmpty())
            Finish(user);
        else
            user.Form()->StartNewLine();
    };
    const auto expect = [](const char* what, const char* quantities) {  // sold, returned
        Expect(what,
            "select string_agg(trim_scale(sthar_gcmik)::text, ' ' order by fisno) from sthar where fisno in "
            "(lpad('52',15,'0'), lpad('64',15,'0'))",
            quantities);
    };
    Begin(user, 1, "52");
    user.Line("STK-002", "5", "90");
    Finish(user);
    Begin(user, 2, "64");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "5\n");
    user.Enter("IadeMlyt", "40\n");
    user.Enter("IadeFatNo", "52\n");
    Store(user);
    Finish(user);
    // The limit is tried from both ends. With 5 sold the return may be 3 but not 6; with 3
    // returned the invoice may go down to 4 but not to 2. After each refusal the stored quantities
    // are the ones from before.
    correct(2, "64", "3");
    expect("fewer came back", "5 3");
    correct(2, "64", "6");
    expect("more than was sold", "5 3");
    correct(1, "52", "4");
    expect("the rest may go", "4 3");
    correct(1, "52", "2");
    expect("more came back than would be left", "4 3");
    user.Form()->CloseForm();
    ProcessMessages();
    user.told.clear();
    TSampleDocument sale;
    // The cancellation is expected to return true and to tell of the return, so its result alone
    // doesn't show that something came back of the invoice.
    CHECK(sale.Load("000000000000052") && sale.fat.Iptal(nullptr, false, false, true, fiDefault));
    CHECK(user.told.join(' ').contains("iade"));
}

// Five were sold, and came back by a waybill. Its invoice has three of them, and then all: they come back once.
static void BilledReturn(TTypingUser& user)
{
    Run("update tblafatuprm set irssaklansin='E', irsaliyeparcalama='E'");
    RefreshFatParams();
    Begin(user, 1, "56");
    user.Line("STK-002", "5", "90");
    Finish(user);
    // The waybill of the return takes all 5 of the invoice, which leaves nothing for a further
    // return.
    Begin(user, 4, "67");
    user.Form()->DocumentType->Set(ftIade);
    Draw(user, "STK-002", "IadeFatNo", "56", "5");
    user.Enter("IadeMlyt", "40\n");
    Store(user);
    Finish(user);
    Begin(user, 2, "68");
    user.Form()->DocumentType->Set(ftIade);
    // The invoice draws on the waybill and not on invoice 56. If both papers were counted, 5 + 3
    // would exceed the 5 that were sold, and the line would be refused.
    Draw(user, "STK-002", "IrsaliyeNo", "67", "3");
    Store(user);
    Finish(user);
    Begin(user, 2, "68");
    user.Enter("Kod");
    user.Form()->KalemGetir(0, true);
    user.Enter("Miktar", "5\n");
    Store(user);
    Finish(user);
    Lines("all of them", "68", "- 5x90");
    // The cost was typed on the waybill alone, so the 40 must have been carried over to its
    // invoice.
    Expect("at the cost of the waybill", "select trim_scale(sthar_iaf) from sthar where fisno like '%068'", "40");
}

// Half of the VAT was withheld of 20 for 1,000 each. Whoever gives five back gets what he paid for them, though so few
// would be below the limit, and the share is another one by now.
static void WithheldReturn(TTypingUser& user)
{
    // The share is found by the first code of the stock, for which the setting below names the
    // field: 5 / 10 of the VAT is withheld.
    Run("update tblstsabit set kod_1='T' where stok_kodu='STK-001'; delete from tbltevkifatkod where ozelkod='T';"
        "insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, alis_hesap_kodu, pay, payda)"
        " values ('T', -1, -1, '136-01-001', '360-01-001', 5, 10)");
    WriteSetting("FATURA", "SATIRBAZITEVKIFAT", "KOD_1");
    // Sales and purchases have their own table of parameters, and both get the limit of 12,000, as
    // the sale is checked by the one side and its return by the other.
    const auto settings = [](const char* on) {
        for (const char* table : {"tblsfatuprm", "tblafatuprm"})
            Run(QString("update %1 set fat_altm2_tanim='TEVKİFAT', fat_alt_limit=12000, fat_altm2_varmi='%2'")
                    .arg(table, on));
        RefreshFatParams();
    };
    settings("E");
    Begin(user, 1, "57");
    // 20,000 carry 4,000 of VAT, of which 2,000 are withheld, so 22,000 are owed.
    user.Line("STK-001", "20", "1000");
    Finish(user);
    // The share changes after the sale to tell the two apart. Five pieces are 5,000 with 1,000 of
    // VAT: half withheld makes 5,500, nine tenths would make 5,100, and nothing withheld for being
    // below the limit 6,000.
    Run("update tbltevkifatkod set pay=9 where ozelkod='T'");
    Begin(user, 2, "69");
    user.Form()->DocumentType->Set(ftIade);
    Draw(user, "STK-001", "IadeFatNo", "57", "5");
    user.Enter("IadeMlyt", "40\n");
    Store(user);
    Finish(user);
    Begin(user, 2, "69");  // opened, and saved as it is
    user.Enter("Kod");
    Finish(user);
    Expect("owed and credited",
        "select string_agg(trim_scale(geneltoplam)::text,' ' order by ftirsip) from fatuirs where fatirs_no in"
        " (lpad('57',15,'0'),lpad('69',15,'0'))",
        "22000 5500");
    RemoveSetting("FATURA", "SATIRBAZITEVKIFAT");
    Run("update tblstsabit set kod_1=null where stok_kodu='STK-001'");
    settings("H");
}

// A saved invoice takes more of its waybill, and a second line of it: the waybill knows only when that is confirmed.
static void CorrectedInvoice(TTypingUser& user)
{
    // The waybill's own lines shrink by what invoices take, so their quantity is what is still
    // open: 3 of 10 billed leave 7.
    const char* const open = "select string_agg(trim_scale(sthar_gcmik)::text,' ' order by sira) from sthar "
                             "where sthar_ftirsip='3' and fisno like '%024'";
    Begin(user, 3, "24");
    user.Line("STK-002", "10", "50");
    user.Line("STK-003", "6", "20");
    Finish(user);
    Begin(user, 1, "31");
    Draw(user, "STK-002", "IrsaliyeNo", "24", "3");
    Finish(user);
    Expect("first part", open, "7 6");
    // The same correction is typed twice. The first time it is left unconfirmed, and the tables
    // have to be just as they were; the second time it is saved.
    for (const bool confirmed : {false, true}) {
        const TState before = Tables();
        Reopen(user, 1, "31");
        user.Form()->KalemGetir(0, true);
        user.Enter("Miktar", "8\n");
        user.Enter("Kod");
        Draw(user, "STK-003", "IrsaliyeNo", "24", "4");
        user.Enter("Kod");
        CHECK(user.Form()->KalemSayisi() == 2);
        ExpectSame("a correction waits", before);
        if (confirmed)
            Finish(user);
    }
    // 8 of 10 and 4 of 6 are billed by now, which leaves 2 of each.
    Expect("larger parts", open, "2 2");
    Reopen(user, 1, "31");
    user.Form()->KalemGetir(1, true);
    user.Form()->AskDeleteLine(1);
    Finish(user);
    Expect("a deleted line gives its part back", open, "2 6");
    Reopen(user, 1, "31");
    // The copy keeps goods and quantity but not the waybill. If it named it, it would ask for
    // another 8 where 2 are open.
    CHECK(user.Form()->KalemGetir(0, false) && user.Form()->Menus->Run("KalemKopyala"));
    Finish(user);
    Expect("a copied line is delivered by its invoice",
        "select string_agg(concat(trim_scale(sthar_gcmik), ' ', ltrim(irsaliye_no, '0')), ',' order by sira) from sthar"
        " where sthar_ftirsip='1' and fisno like '%031'",
        "8 24,8 ");
    Expect("and takes nothing of its waybill", open, "2 6");
}

// An invoice of an order names no waybill: whoever passes that field keeps the order. The quantity that came with a
// waybill is closed, and that of the next line is open.
static void CorrectedConversions(TTypingUser& user)
{
    Order(user, "44", "STK-001", {{"10", "71"}});
    Begin(user, 3, "45");
    user.Line("STK-002", "10", "50");
    Finish(user);
    // Each source is turned into an invoice by the document code, without a form, and the invoice
    // is then corrected in the form. Order and waybill have conversions of their own, which is why
    // the kind is carried along.
    for (const auto& [from, source, number] : {std::tuple(afSSip, "44", "46"), {afSIrs, "45", "47"}}) {
        TSampleDocument d(from);
        const auto whole = [](const char* text) { return QString(text).rightJustified(15, '0'); };
        TFaturaDocNumber next(&d.errors);
        TXQuery q;
        TGnlFatNo wanted = whole(number);
        const QDateTime today = QDate::currentDate().startOfDay();
        // Tell is reached when loading or converting has failed, so that the errors are shown with
        // the failed check.
        CHECK((d.Load(qPrintable(whole(source)))
                  && (from == afSSip ? d.fat.Sip_IrsFat(afSFat, wanted, &next, today, {}, q, true)
                                     : d.fat.Irs_Fat(wanted, afSFat, &next, today, today, false, 0)))
            || d.Tell());
        Reopen(user, 1, number);
        user.Form()->KalemGetir(0, true);
        // The quantity may be changed on the invoice of an order; on that of a waybill the goods
        // have left already, and it is closed.
        CHECK(user.Form()->Miktar->Enabled() == (from == afSSip));
        user.Enter("Fiyat", "80\n");
        user.Enter("Kod");
        if (from == afSIrs) {
            // A new line is begun straight after one with a closed quantity. Its own quantity must
            // be open again, or the 2 below couldn't be typed.
            user.Form()->Perform(ToForm::Navigate, naInsert, 0);
            ProcessMessages();
            user.Line("STK-003", "2", "20");
        }
        Finish(user);
    }
    // The correction must neither lose the order nor deliver it a second time.
    Delivered("by the corrected invoice", "44", "10");
    Lines("of an order", "46", "44/1 10x80");
    Lines("of a waybill", "47", "- 10x80, - 2x20");
}

// A stock code that was saved wrong on an ordered waybill is put right on its invoice.
static void WrongOnItsWaybill(TTypingUser& user)
{
    const auto correct = [&](int program, const char* number, const char* stock) {
        Reopen(user, program, number);
        user.Form()->KalemGetir(0, false);
        FocusAndSelect(user.Form()->Kod, true);
        user.Enter("Kod", QString(stock) + '\n');
        user.Form()->Key(VK_F5);
        Finish(user);
    };
    Order(user, "148", "STK-001", {{"10", "71"}});
    Begin(user, 3, "149");
    Draw(user, "STK-001", "SiparisNo", "148", "10");
    Finish(user);
    // With other goods on the waybill the order has received nothing, and its delivered quantity
    // has to fall from 10 to 0.
    correct(3, "149", "STK-002");
    Delivered("nothing of other goods", "148", "0");
    TSampleDocument waybill(afSIrs);
    TFaturaDocNumber next(&waybill.errors);
    TGnlFatNo invoice = QString("150").rightJustified(15, '0');
    const QDateTime today = QDate::currentDate().startOfDay();
    // The invoice is made while the waybill still has the wrong code, so it starts without the
    // order.
    CHECK((waybill.Load(qPrintable(QString("149").rightJustified(15, '0')))
              && waybill.fat.Irs_Fat(invoice, afSFat, &next, today, today, false, 0))
        || waybill.Tell());
    // With the right code the line finds its order again: the price is 71, and the 10 count as
    // delivered by the invoice.
    correct(1, "150", "STK-001");
    Lines("the order's again", "150", "148/1 10x71");
    Delivered("by the invoice", "148", "10");
}

static void Limits(TTypingUser& user)
{
    // Each try begins waybill 25 anew, so a refused line can't stand in the way of the next one.
    const auto taken = [&](const char* quantity) {
        Begin(user, 3, "25");
        user.told.clear();
        Draw(user, "STK-002", "SiparisNo", "14", quantity);
        Store(user);
        return user.Form()->KalemSayisi() == 1;
    };
    Order(user, "14", "STK-002", {{"10", "80"}});
    // Of the 12 ordered 2 are free, which leaves 10 to be sold; 11 are too many although the order
    // holds 12.
    Run("update tblsipatra set sthar_gcmik=12, sthar_malfisk=2 where fisno like '%014'");
    CHECK(!taken("11"));  // the free goods of an order are not for sale
    // 20 % more may be delivered now, reckoned from the 10 that are sold: 10 x 1.20 = 12. So 12.5
    // is refused with the limit in the message, and 12 goes in.
    Parameter("c_yedek6='E', faztesorankont='E', faztesoran=20");
    CHECK(!taken("12,5") && user.told.join(' ').contains("12") && taken("12"));
    Finish(user);
    Parameter("c_yedek6='H', faztesorankont='H'");
}

static void Revisions(TTypingUser& user)  // neither the revised order nor its revision loses a line
{
    for (const char* number : {"15", "16"})
        Order(user, number, "STK-002", {{"1", "80"}, {"2", "80"}});
    // This makes order 16 the revision of order 15. The link is kept in the revision alone, but
    // deleting a line has to be refused in both.
    Run("update tblsipamas set s_yedek1=lpad('15',15,'0') where fatirs_no like '%016'");
    for (const char* number : {"15", "16"}) {
        Reopen(user, 7, number);
        user.Form()->KalemGetir(0, true);
        user.Form()->AskDeleteLine(0);
        CHECK(user.Form()->KalemSayisi() == 2);
    }
    CHECK(user.told.last().contains("revizyon"));
}

// The packaging levy goes by the share of the quantity, a foreign price by the rate of the day.
static void CarriedValues(TTypingUser& user)
{
    Order(user, "18", "STK-002", {{"10", "80"}});
    Run("update tblsipatra set sthar_dovtip=1, sthar_dovfiat=2 where fisno like '%018'");
    // 4 of the 10 ordered take 4 / 10 of both amounts: 5 becomes 2, and 2 becomes 0.8.
    Run("update tblkalemdetay set gekaptutar=5, gekapambalajtutar=2 where tablotipi=2");
    Run("delete from doviz");
    // The one rate left is today's: a foreign price of 2 at 45 is 90, which must replace the 80 of
    // the order.
    Run("insert into doviz (tarih,sira,dov_alis,dov_satis,eff_alis,eff_satis) values (current_date,1,45,45,45,45)");
    Parameter("gekap='E', sipkurguncelle='E', doviz_takip='E'");
    Begin(user, 3, "27");
    Draw(user, "STK-002", "SiparisNo", "18", "4");
    const TGnlKalemDetay& detail = user.Form()->FGnlKalem.KalemDetay;
    CHECK(detail.GEKAPTutar == 2 && detail.GEKAPAmbTutar == 0.8);
    CHECK(user.Form()->Fiyat->AsFloat() == 90);
    // The line was needed for its values alone and is dropped without being stored.
    user.Form()->StartNewLine();
    Parameter("gekap='H', sipkurguncelle='H', doviz_takip='H'");
}

// Each of three lines came from a loading. One is deleted while the waybill is typed, one in a correction.
static void LoadingsWaitAgain(TTypingUser& user)
{
    const char* const taken = "select string_agg(irsflag::text,' ' order by sira) from tblsevktra";
    const auto remove = [&] {
        // Deleting reads the loading from the notes: its number from the tenth note of the
        // document, and its line from the tenth note of the line.
        user.Form()->GnlFat->Ek.Acik[9] = "Y1";
        user.Form()->KalemGetir(0, true);
        user.Form()->AskDeleteLine(0);
    };
    Parameter("c_yedek3='E'");
    WriteSetting("SEVKYUKLEME", "YUKTEKRARKULLAN", "E");
    Run("insert into tblsevktra (tip,belgeno,sira,irsflag) select 3,'Y1',10+n,1 from generate_series(1,3) n");
    const auto note = [] {
        Run("delete from tblssatirac");
        Run("insert into tblssatirac (sube_kodu,bgtip,fatno,ckod,sirano,aciklama10)"
            " select 0,'3',fisno,'120001',sira,(10+sira)::text from sthar where fisno like '%029'");
    };
    Begin(user, 3, "29");
    for (const char* stock : {"STK-001", "STK-002", "STK-003"})
        user.Line(stock, "1", "10");
    note();
    // While the waybill is first typed, a deleted line frees its loading at once.
    remove();
    Expect("typed", taken, "0 1 1");
    Finish(user);
    // Line numbers don't move up after a deletion: the first line left is number 2, so its note
    // names 12.
    note();
    Reopen(user, 3, "29");
    remove();
    // In a correction the mark waits for the confirmation, as the user may still give the
    // correction up. Then 12 is freed as well.
    Expect("not yet confirmed", taken, "0 1 1");
    Finish(user);
    Expect("corrected", taken, "0 0 1");
    Parameter("c_yedek3='H'");
}

static void OtherMarks(TTypingUser&)
{
    // The marks are made so that one of two must go: two places of the same document, the same key
    // 7 under the types 2 and 1, and another key under type 3.
    Run("insert into tblisemrirezervestok (belgeno,sira,belgetipi) values ('K1',1,'U'),('K1',2,'U')");
    Run("insert into tblbkmsbisstoktra (harekettipi,durumu,belgeno,hareket_id) values "
        "(2,1,'K1',7),(1,1,'K1',7),(3,1,'K1',8)");
    for (const TAltFat kind : {afLokalDepo, afAmbarC}) {
        TSampleDocument document(kind);
        document.Head("K1");
        // Two kinds of document release the same key and place. Place 1 is gone afterwards and 2
        // is left; of the three movements just the one with type 2 and key 7 is set to 0.
        ReleaseLineMarks(document.fat, {.keys = {7}, .places = {1}});
    }
    Expect("reservations", "select string_agg(sira::text,' ') from tblisemrirezervestok", "2");
    Expect("maintenance", "select string_agg(durumu::text,' ' order by harekettipi) from tblbkmsbisstoktra", "1 0 1");
}

static void OrderList(TTypingUser& user)
{
    Begin(user, 7, "17");
    for (const char* stock : {"STK-003", "STK-001", "STK-002"})
        user.Line(stock, "2", "10");
    Finish(user);
    // The third line goes to another customer than the first two, so one order has two places of
    // delivery.
    Run("update tblsipatra set sthar_carikod=case sira when 3 then '120002' else '120001' end where fisno like '%017'");
    Parameter("farkli_teslim_yeri='E'");
    TSiparisTab& page = *user.Open(3)->Siparisler;
    // Each row is written as the last digit of its stock, then > and the last digit of the place.
    // A row that stands for a whole place has no stock, and so begins with >.
    const auto listed = [&] {
        page.SiparisleriGetir->Click();
        QStringList rows;
        for (const auto& row : page.fDataList)
            rows += row->StokKodu.right(1) + '>' + row->TesCariKod.right(1);
        return rows.join(' ');
    };
    page.SiparisNumarasi->SetText("17");
    CHECK(listed() == ">1 >2");  // once for each place
    page.MalDetay->Click();
    CHECK(listed() == "3>1 1>1 2>2");
    page.KalemSiralama->SetItemIndex(int(TOrderSorting::StockCode));
    CHECK(listed() == "1>1 2>2 3>1");
    // The selection goes by place: sorted by stock, the rows 0 and 2 go to the first customer and
    // are ticked, while the row between them goes to the second.
    page.Tmnse1->Click();
    CHECK(page.fDataList[0]->Selected && !page.fDataList[1]->Selected && page.fDataList[2]->Selected);

    TAnswers answers = user.Answers();
    // Two windows can open below, and each is filled in by its type. The cast to a reference
    // throws if another one appears, so an unexpected window is not answered by mistake.
    answers.Form = [](TForm& window) {
        if (auto* restriction = dynamic_cast<TfrmFatStokKisit*>(&window)) {
            restriction->vKisit->AddFilter("STOK_KODU", otEquals, "STK-002");
            restriction->btnTamam->Click();
        } else {
            auto& delivery = dynamic_cast<TSipOnaylama&>(window);
            delivery.UstNo->SetText("26");
            delivery.Tamam->Click();
        }
        return true;
    };
    const TPreparedAnswers windows(answers);
    page.cbStokKisiti->SetChecked(true);
    CHECK(listed() == "2>2");
    page.MalDetay->Click();
    CHECK(listed() == ">1 >2");
    // Row 1 is the second place, and its customer has to reach the field before the transfer. Of
    // the three lines just the one for that customer is then delivered.
    page.OrderRowClick(nullptr, 1, nullptr);
    CHECK(page.TeslimCariKodu->Text() == "120002");
    page.SipAktarBtn->Click();
    Delivered("what goes to the second place", "17", "0 0 2");
    Parameter("farkli_teslim_yeri='H'");
    // The tests after this one look for open orders by their goods, and would otherwise find those
    // of the tests before.
    Run("update tblsipamas set tipi=1");  // all are closed
}

static void Fifo(TTypingUser& user)
{
    Order(user, "12", "STK-003", {{"5", "31"}, {"10", "32"}});
    Run("update tblsipatra set sthar_testar=current_date+9-sira, depo_kodu=3-sira where fisno like '%012'");
    Order(user, "37", "STK-003", {{"7", "30"}});  // due before them, and nobody has approved it
    Run("update tblsipamas set tipi='3' where fatirs_no like '%037';"
        "update tblsipatra set sthar_testar=current_date where fisno like '%037'");
    Parameter("siparisfifo='E'");
    Begin(user, 3, "22");
    user.told.clear();
    for (const char* quantity : {"12\n", "8\n"}) {
        user.Enter("Kod", "STK-003\n");
        user.Enter("Miktar", quantity);
        // The quantity ends the entry: the pieces are stored by themselves, and the editor is
        // empty for the next code.
        CHECK(user.Form()->Kod->Focused() && user.Form()->Kod->Text().isEmpty());
    }
    CHECK(user.told.size() == 1 && user.told.value(0).startsWith('5'));
    Finish(user);
    Lines("split", "22", "12/2 10x32, 12/1 2x31, 12/1 3x31, - 5x31");
    Delivered("split", "12", "5 10");
    Expect("each from the warehouse of its order",
        "select string_agg(depo_kodu::text,' ' order by sira) from sthar where fisno like '%022' and sthar_ftirsip='3'",
        "1 2 2 2");

    Order(user, "48", "STK-003", {{"3", "31"}, {"4", "32"}});
    Begin(user, 3, "49");
    user.Enter("Kod");
    // Seven pieces are spread over 3 and 4. Price and discount given with them hold for each part
    // instead of the terms of the order, so the second part has its 10 % too.
    CHECK(user.Form()->Feed->Add({{"STK-003", 7, {{"Fiyat", 25.0}, {"Iskonto1", 10.0}}}}));
    CHECK(user.Form()->GnlFat->FGnlKalemler.GetKalem(1)->STra_SatIsk == 10);
    Finish(user);
    Lines("fed with terms of its own", "49", "48/1 3x25, 48/2 4x25");

    Order(user, "19", "STK-002", {{"10", "41"}, {"5", "42"}});
    Run("update tblsipatra set sthar_testar=current_date+sira*10-11 where fisno like '%019'");
    WriteSetting("FATURA", "FIFOTESTAR", "E");
    Parameter("c_yedek6='E', faztesoran=10");
    Begin(user, 3, "28");
    user.Enter("Kod", "STK-002\n");
    // Of the 12 typed 11 go in: the 10 of the first line and a tenth of them on top, as a second
    // piece at the same price.
    user.Enter("Miktar", "12\n");
    Finish(user);
    Lines("the second line is not due: a tenth goes beyond the first", "28", "19/1 10x41, 19/1 1x41");

    Begin(user, 3, "32");  // typed for other goods: the order isn't served, and he hears so
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "5\n");
    Store(user);
    CHECK(user.Form()->KalemGetir(0, true));
    user.Form()->Kod->SelectAll();
    user.Enter("Kod", "STK-002\n");
    Store(user);
    user.Enter("Kod", "STK-004\n");
    user.Enter("Miktar", "1\n");
    Store(user);
    {
        // Counts the queries while the form looks for orders passed by. There must be one for all
        // the stocks on the waybill, not one for each line.
        const db::ServerCalls heard;
        CHECK(user.Form()->Sources->Orders->PassedBy().size() == 1);
        CHECK(heard.texts.size() == 1);  // for all stocks
    }
    user.told.clear();
    Finish(user);
    CHECK(user.told.join(' ').contains("STK-002 (000000000000019)"));

    Order(user, "13", "STK-003", {{"1", "33"}, {"4", "34"}});
    // Codes are scanned now, and each scan stands for one piece without a quantity being typed.
    Parameter("barkodluislem='E', miktar_bir_gelsin='E'");
    WriteSetting("STOK", "BARKODTEKRARLANSIN", "E");
    Begin(user, 3, "23");
    user.Enter("Kod", "STK-003\n");
    user.Enter("Kod", "STK-003\n");
    user.told.clear();
    user.Enter("Kod", "STK-001\n");  // nobody ordered it: he hears so, and nothing of it stays
    CHECK(user.told.value(0).contains("STK-001") && user.Form()->Kod->Text().isEmpty());
    Finish(user);
    Lines("scanned", "23", "13/1 1x33, 13/2 1x34");
}

// Where transfers deliver the oldest orders, too, they pass by one that nobody has approved. They bring the goods to
// the warehouse from which the order is delivered.
static void FifoOfTransfers(TTypingUser& user)
{
    Parameter("siparisfifo='E', barkodluislem='H', miktar_bir_gelsin='H', dep_sipno='E'");
    WriteSetting("FATURA", "DATSIPARISFIFO", "E");
    Order(user, "57", "STK-005", {{"10", "5"}});
    Order(user, "58", "STK-005", {{"10", "5"}});
    // Order 57 is the older one but isn't approved, and 58 is delivered from warehouse 2. The
    // transfer must therefore pass by 57 and serve 58.
    Run("update tblsipamas set tipi='3' where fatirs_no like '%057';"
        "update tblsipatra set depo_kodu=2 where fisno like '%058'");
    user.Open(1)->CloseForm();
    ProcessMessages();
    TGnlFatFrm::FormOlustur(nullptr, afLokalDepo);
    ProcessMessages();
    // The form may open on the page of orders, depending on the parameters; its button leads on to
    // where the number is typed.
    if (user.Form()->SayfaKontrol->ActivePage() == user.Form()->SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Form()->Type("59\n");
    user.Enter("Kod", "STK-005\n");
    user.Enter("GDKod", "2\n");
    user.Enter("Miktar", "4\n");
    Finish(user);
    // A transfer writes a row for each direction. The outgoing one is read here, as it holds the
    // source warehouse, the target and the order.
    Expect("transferred",
        "select string_agg(concat_ws(' ', sthar_sipnum, 'from', depo_kodu, 'to', i_yedek8), ', ') from sthar "
        "where fisno like '%059' and sthar_gckod='C'",
        "000000000000058 from 1 to 2");
    WriteSetting("FATURA", "DATSIPARISFIFO", "H");
    Parameter("dep_sipno='H'");
}

static void BoughtInAnotherBranch(TTypingUser& user)
{
    AddBranch();
    // The sale is saved by the document code for branch 1, so the form below belongs to another
    // branch than the invoice it has to find.
    TSampleDocument sale(afSFat, 1);
    sale.Head("000000000000054");
    sale.Line("STK-002", 2, 90, 10);
    sale.Line("STK-004", 3, 25);
    CHECK(sale.Save() || sale.Tell());
    Begin(user, 2, "66");
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-002\n");
    user.Enter("IadeFatNo", "54\n");
    user.Enter("Miktar", "2\n");
    user.Enter("IadeMlyt", "40\n");
    Store(user);
    Finish(user);
    Expect("credited", "select trim_scale(geneltoplam)::text from fatuirs where ftirsip='2' and fatirs_no like '%066'",
        "194.4");  // 2 x 90, less 10 %, with 20 % VAT

    Begin(user, 2, "96");  // the list offers it, too
    user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", "STK-004\n");
    PickFirst(user, "IadeFatNoRehBtn");
    // The picker names the full number, and the price of 25 has to come from the other branch as
    // it does for a typed number.
    CHECK(user.Form()->IadeFatNo->Text() == "000000000000054");
    user.Enter("Miktar", "1\n");
    user.Enter("IadeMlyt", "10\n");
    Store(user);
    Finish(user);
    Lines("picked", "96", "- 1x25");
}

// What was delivered is corrected up to what was open, whatever became of its order: the head office had delivered that
// of a branch, or somebody has closed it, as the rest won't be delivered.
static void DeliveredBefore(TTypingUser& user)
{
    Parameter("barkodluislem='H', miktar_bir_gelsin='H', c_yedek6='H'");
    // Each case gives the order, its waybill and what befalls the order once the waybill has taken
    // its part. The change is run after the first delivery, since the order must still be open
    // then.
    for (const auto& [order, waybill, since] :
        {std::tuple("98", "97",
             "update tblsipamas set sube_kodu=1 where fatirs_no like '%098';"
             "update tblsipatra set sube_kodu=1 where fisno like '%098'"),
            {"36", "35", "update tblsipatra set sthar_htur='K' where fisno like '%036'"}}) {
        Order(user, order, "STK-001", {{"10", "5"}});
        Begin(user, 3, waybill);
        user.Enter("Kod", "STK-001\n");  // the open order comes by itself
        user.Enter("Miktar", "4\n");
        Finish(user);
        Run(since);
        // Of the order's 10 the waybill has 4, and may grow to 6 but not to 11, though the order
        // itself isn't open to it any more. The refusal names the limit of 10.
        for (const char* quantity : {"6", "11"}) {  // the second is refused
            Reopen(user, 3, waybill);
            user.Form()->KalemGetir(0, true);
            user.Enter("Miktar", QString(quantity) + '\n');
            user.told.clear();
            Store(user);
            if (user.told.isEmpty())
                Finish(user);
        }
        CHECK(user.told.join(' ').contains("10"));
        // In the pattern %%1 the first sign stays for the like and %1 is replaced, so the number
        // is matched by its ending.
        Expect(order,
            QString("select trim_scale(firma_dovtut)::text from tblsipatra where fisno like '%%1'").arg(order), "6");
    }
}

// Where transfers are counted apart, slips see of an order what they took themselves.
static void SlipsOfAnOrder(TTypingUser& user)
{
    Parameter("dat_tesayri='E', dep_sipno='E'");
    Order(user, "71", "STK-001", {{"10", "5"}});
    // The first slip sees all 10 open. It takes 4, so the second must be offered 6 and not 10
    // again.
    for (const auto& [number, open] : {std::pair{"81", "10,000"}, {"82", "6,000"}}) {
        user.Open(1)->CloseForm();
        ProcessMessages();
        TGnlFatFrm::FormOlustur(nullptr, afAmbarC);
        ProcessMessages();
        if (user.Form()->SayfaKontrol->ActivePage() == user.Form()->SipTS)
            user.Enter("SipAktarBtn", "\n");
        user.Header(number, "OFIS");
        user.Enter("Kod", "STK-001\n");
        user.Enter("SiparisNo", "71\n");
        CHECK(user.Form()->Miktar->Text() == open);
        user.Enter("Miktar", "4\n");
        Finish(user);
    }
    Delivered("by slips", "71", "8");
    Parameter("dat_tesayri='H', dep_sipno='H'");
}

int main()
{
    ChoosePapers = nullptr;  // the same goods on two papers moved twice
    Splits();
    // The first entry switches on the tracking of orders for the ones after it. OrderList has to
    // stay before Fifo, as it closes the orders that the earlier tests have left open.
    return WorkInDemo(
        {[](TTypingUser&) {
             Parameter("fat_siparis_takibi='E', ssipmaz='E', sipkn='E', irssaklansin='E', irsaliyeparcalama='E'");
         },
            SlipsOfAnOrder, RequestAndOffer, ClosedRequest, OrderToInvoice, FormerTerms, OrderServedInParts, Return,
            ReturnedInvoices, ReturnedPrices, LastDigitsOfTheInvoice, TaxOfItsDay, CorrectedReturns, BilledReturn,
            WithheldReturn, CorrectedInvoice, CorrectedConversions, WrongOnItsWaybill, Limits, Revisions, CarriedValues,
            LoadingsWaitAgain, OtherMarks, OrderList, Fifo, FifoOfTransfers, BoughtInAnotherBranch, DeliveredBefore});
}
