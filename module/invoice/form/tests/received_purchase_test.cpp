// A received e-invoice whose goods have no card here: the user names them in the entry form, and owes what the supplier
// asked for.
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/engine/incoming/tests/received_samples.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/links/link_actions.h"

// Receives sample e-invoices and waybills, turns them into purchases and lets a typing user name,
// count, divide or price the goods in the entry form. Goods that are not recognised stand there as
// EFATURA_STOK until somebody names them. After the confirmation, the stored lines and the
// supplier's credit are compared with what he has billed. Sql only builds the text of a query and
// Expect runs it, so a text kept in a variable reads the current state each time it is used. The
// tests share one database: learned codes, boxes on the cards and parameters carry over from one
// to the next, in the order in which main calls them.
static QString Lines(const QString& number)
{
    return Sql("select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_bf), "
               "trim_scale(sthar_nf), trim_scale(sthar_kdv)), ', ' order by sira) from tblsthar where fisno=%1",
        number);
}

// Opens the stored document of supplier 320100 through its link, and works off the messages so
// that user.Form() is ready for typing. Waybills need ActAlisIrs instead of the default.
static void Open(const QString& number, TKorLinkAction program = ActAlisFat)
{
    TKorFormlinkFactory::GetKorLink(program, {number, "320100"}).LinkExecute();
    ProcessMessages();
}

// Books 2 at 90 less 10 %, which is 162 and with 20 % VAT 194.4, and returns the number of the
// purchase. The item must be one that nobody has named before, since the missing card is checked
// as well. For an archive invoice the XML is put into tblearsiv and booked by the key of that row,
// without an envelope.
static QString Book(const char* item, const char* unit, bool archive)
{
    TSampleInvoice invoice;
    UblNode line = invoice.Line(item, 2, 90);
    line.setQuantity("InvoicedQuantity", 2, unit);
    invoice.Allowance(line, 0.1, 18);
    invoice.Totals(162, 194.4);
    TEfaturaManager manager;
    const auto made = [&] {
        if (!archive) {
            const TSampleReceived received = Receive(invoice.root);
            return manager.EfaturaToFatura(received.envelope, received.key);
        }
        const int key = edoc::Insert(
            "tblearsiv", {{"ftirsip", "2"}, {"gib_fatirs_no", "DMA2026000000001"}, {"xmlveri", invoice.root.toXml()}});
        return manager.EfaturaToFatura({}, key, {}, true);
    }();
    CHECK(made && manager.Missing.contains("stok kartı yok"));
    return made->Ust.FatIrs_No;
}

// It opens on what nobody knows. The supplier's price stays, whatever the card says.
static void NameTheGoods(TTypingUser& user)
{
    // The expected text gives goods, quantity, price, price after discount and VAT rate, as Lines
    // builds it. X2 comes in boxes of 12, which main has put on the card of STK-001: 2 boxes at 90
    // become 24 pieces at 7.5, less 10 % 6.75. The 55 on the card must not show up.
    const struct {
        const char *item, *unit, *named;
        bool archive = false;
    } cases[] = {{"X1", "C62", "STK-001 2 90 81 20"}, {"X2", "CT", "STK-001 24 7.5 6.75 20"},
        {"X3", "C62", "STK-001 2 90 81 20", true}};
    for (const auto& [item, unit, named, archive] : cases) {
        if (archive)  // its sender has no e-invoices
            Run("delete from tblefatcari; delete from tbleirscari");
        const QString number = Book(item, unit, archive);
        Open(number);
        // The cursor has to wait in the code field of the unknown line, without the user looking
        // for it.
        CHECK(user.Form()->ActiveControl() == user.Form()->Kod && user.Form()->Kod->Text() == "EFATURA_STOK");
        CHECK(user.Form()->Isim->Text() == QString("Mal ") + item);  // as the supplier calls them
        user.Enter("Kod", "STK-0001\n");                             // a slip, which is told
        user.Enter("Kod", "STK-001\n");
        CHECK(user.Form()->Isim->Text() == "Masa lambası");
        user.Totals();
        user.Confirm();
        ProcessMessages();
        Expect(item, Lines(number), named);
        // 24 at 6.75 is 162 just as 2 at 81 is, so he is owed the same 194.4 in each case.
        Expect("owed", Sql("select trim_scale(sum(alacak))::text from tblcahar where belge_no=%1", number), "194.4");
    }
}

// It stands for its amount, in whatever unit that is counted.
static void NameWhatBecameDearer(TTypingUser& user)
{
    TSampleInvoice invoice;
    invoice.Line("X50", 10, 5).setQuantity("InvoicedQuantity", 10, "CT");
    // The note is what tells this invoice from an ordinary one for 10 boxes. The line then holds
    // quantity 0 and the whole 50 as its price instead of 120 pieces.
    invoice.root.addText("Note", "Fiyat farkı faturasıdır.");
    invoice.Totals(50, 60);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Enter("Kod", "STK-001\n");
    user.Totals();
    user.Confirm();
    ProcessMessages();
    Expect("dearer", Lines(number), "STK-001 0 50 50 20");
    Expect("owed", Sql("select trim_scale(sum(alacak))::text from tblcahar where belge_no=%1", number), "60");
}

// One after the other: what the window goes on to has no goods yet, and takes those that he names.
static void NameTheNextGoods(TTypingUser& user)
{
    TSampleInvoice invoice;
    invoice.Line("X6", 2, 90);
    invoice.Line("STK-003", 1, 30);
    invoice.Line("X7", 1, 20);
    invoice.Totals(230, 276);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Enter("Kod", "STK-001\n");
    user.Totals();
    // STK-003 between the two is known, so the window passes over it and stops at X7.
    CHECK(user.Form()->Kod->Text() == "EFATURA_STOK");
    user.Enter("Kod", "STK-002\n");
    user.Totals();
    user.Confirm();
    ProcessMessages();
    Expect("both", Lines(number), "STK-001 2 90 90 20, STK-003 1 30 30 20, STK-002 1 20 20 20");
}

// Names the goods of one line, counted from 0, on a purchase that may have been finished before,
// and confirms it. The price is typed after the goods, so that it stands whatever the new goods
// bring along; 90 is what Book has billed.
static void Name(TTypingUser& user, const QString& number, const char* goods, int line = 0, const QString& price = "90")
{
    Open(number);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Form()->KalemGetir(line, true);
    FocusAndSelect(user.Form()->Kod, true);
    user.Enter("Kod", QString(goods) + '\n');
    user.Enter("Fiyat", price + '\n');
    // Totals may lead to the next line without goods instead of the totals page, as in
    // NameTheNextGoods, so it is repeated while the lines are shown. Three tries keep a line that
    // can't be left from looping forever.
    for (int i = 0; i < 3 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->KalemTS; i++)
        user.Totals();
    user.Confirm();
    ProcessMessages();
}

// What stands on the purchase in the end is what his code means, and he may have several for the same goods.
static void HisCodesAreLearned(TTypingUser& user)
{
    // Asks the matching itself what four codes of this supplier mean, in one text; EFATURA_STOK
    // stands for a code that means nothing yet. X1 and X2 are known only because NameTheGoods has
    // run before.
    const auto means = [](const char* what, const char* expected) {
        const QString stocks =
            MatchIncomingStocks({{"", "X1"}, {"", "X2"}, {"", "X8"}, {"", "X9"}}, "320100").join(' ');
        if (stocks != expected)
            std::printf("%s: %s instead of %s\n", what, qPrintable(stocks), expected), failures++;
    };
    means("two codes", "STK-001 STK-001 EFATURA_STOK EFATURA_STOK");
    const QString number = Book("X8", "C62", false);
    Name(user, number, "STK-003");
    means("mistaken", "STK-001 STK-001 STK-003 EFATURA_STOK");
    Name(user, number, "STK-002");
    Name(user, number, "STK-001");
    // Three names in a row on the same purchase leave one meaning, the last.
    means("put right twice", "STK-001 STK-001 STK-001 EFATURA_STOK");
    // The wrong goods are put back on purpose, so that the next invoice arrives with them and the
    // correction there has something to change.
    Name(user, number, "STK-003");
    TSampleInvoice next;
    next.Line("X8", 2, 90);
    next.Totals(180, 216);
    const TSampleReceived received = Receive(next.root);
    Name(user, TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No, "STK-001");
    means("put right on the next one", "STK-001 STK-001 STK-001 EFATURA_STOK");
    // The supplier has a row for STK-003 already, with a lead time but without a code. X9 must be
    // learned beside it all the same.
    Run("insert into tblcaristok (cari_kod, stok_kodu, bastar, tedarik_suresi) values ('320100', 'STK-003',"
        " current_date, 5)");
    const QString last = Book("X9", "C62", false);
    Name(user, last, "STK-003");
    means("goods with a lead time", "STK-001 STK-001 STK-001 STK-003");
    Name(user, Book("", "C62", false), "STK-002");  // he has sent their name alone
    // Without a code the name is what gets learned, and the same lookup finds the goods by it.
    CHECK(MatchIncomingStocks({{"", "Mal"}}, "320100") == QStringList{"STK-002"});
    const QString hasty = Book("X14", "C62", false);  // put right before it was ever finished
    Open(hasty);
    user.Enter("Kod", "STK-003\n");
    user.Totals();
    // Closed after the goods were named but before the confirmation, so the first name is a draft
    // and the second is the one that counts.
    user.Form()->Close();
    ProcessMessages();
    Name(user, hasty, "STK-001");
    CHECK(MatchIncomingStocks({{"", "X14"}}, "320100") == QStringList{"STK-001"});
    Open(last);
    // A new line for 2 at 81 goes in before the old one is deleted. It comes to the same 162 as 2
    // at 90 less 10 %, but it is not the line on which X9 was billed.
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "2\n");
    user.Enter("Fiyat", "81\n");
    user.Totals();
    user.Form()->KalemGetir(0, true);
    user.Form()->AskDeleteLine(0);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KayitTS);
    user.Confirm();
    ProcessMessages();
    Expect("others in their place", Lines(last), "STK-002 2 81 81 20");
    // With the line that carried X9 gone from the purchase, the meaning that was learned from it
    // goes too.
    means("the wrong ones are gone", "STK-001 STK-001 STK-001 EFATURA_STOK");
}

// Books one line of 100 for each name, without a code. What follows a | in the name becomes the
// description.
static QString BookNames(const QStringList& names, const char* tax)
{
    TSampleInvoice invoice;
    for (const QString& name : names) {
        UblNode line = invoice.Line("", 1, 100);
        line.set("Item/Name", name.section('|', 0, 0)).setIfAny("Item/Description", name.section('|', 1));
        if (*tax)
            invoice.Tax(line, tax, "Özel İletişim Vergisi", 10, 10);
    }
    const double gross = 100 * double(names.size());
    // The 130 is 100, 10 of the special tax and 20 of VAT, so a tax may be passed only along with
    // a single name.
    invoice.Totals(gross, *tax ? 130 : gross * 1.2);
    const TSampleReceived received = Receive(invoice.root);
    return TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
}

// What he has no code for is known by its whole name, and the tax of a phone bill by itself. One name for two goods
// tells none of them.
static void NamesAreLearned(TTypingUser& user)
{
    // The names of a pair differ only at their very end, in the long case after 200 characters, so
    // a name that was cut short would make both goods the same.
    const QString shirt = "Erkek gömlek uzun kollu pamuklu lacivert ", longer = QString("uzun ").repeated(40);
    // typed has the goods for each line of the purchase, which for a taxed invoice means the
    // service and then the tax. first is what stands there after typing, next is what the same
    // invoice gets when it comes again.
    const struct {
        const char* what;
        QStringList names;
        const char* tax;
        QStringList typed;
        const char *first, *next;
    } cases[] = {
        {"sizes", {shirt + "XL", shirt + "M"}, "", {"STK-001", "STK-002"}, "STK-001 STK-002", "STK-001 STK-002"},
        {"sizes beside the name", {"Gömlek|XL", "Gömlek|M"}, "", {"STK-001", "STK-002"}, "STK-001 STK-002",
            "STK-001 STK-002"},
        {"long names", {longer + "XL", longer + "M"}, "", {"STK-001", "STK-002"}, "STK-001 STK-002", "STK-001 STK-002"},
        {"one name", {"Muhtelif", "Muhtelif"}, "", {"STK-001", "STK-002"}, "STK-001 STK-002",
            "EFATURA_STOK EFATURA_STOK"},
        {"phone", {"Telefon"}, "4080", {"HIZ-TEL", "HIZ-OIV"}, "HIZ-TEL HIZ-OIV", "HIZ-TEL HIZ-OIV"},
        {"line", {"Hat"}, "4081", {"HIZ-TEL", "HIZ-TEL"}, "HIZ-TEL HIZ-TEL", "HIZ-TEL HIZ-TEL"},
    };
    Run("insert into tblstsabit (stok_kodu, sube_kodu, isletme_kodu, muh_detaykodu) values ('HIZ-TEL', -1, -1, 1),"
        " ('HIZ-OIV', -1, -1, 1); insert into tblstsabitek (stok_kodu, tur) values ('HIZ-TEL', 'D'), ('HIZ-OIV', 'D')");
    const auto stocks = [](const QString& number) {
        return Sql("select string_agg(stok_kodu, ' ' order by sira) from tblsthar where fisno=%1", number);
    };
    for (const auto& each : cases) {
        const QString number = BookNames(each.names, each.tax);
        Open(number);
        for (const QString& stock : each.typed) {
            user.Enter("Kod", stock + '\n');
            user.Totals();
        }
        user.Confirm();
        ProcessMessages();
        Expect(each.what, stocks(number), each.first);
        // The second invoice is booked but never opened, so its goods can only come from what was
        // learned. Two goods under the one name Muhtelif leave both lines open.
        Expect(each.what, stocks(BookNames(each.names, each.tax)), each.next);
    }
    // Until he says otherwise, another tax is booked as its service, which is known by now.
    const QString number = BookNames({"Telefon"}, "4071");
    Expect("as its service", stocks(number), "HIZ-TEL HIZ-TEL");
    Name(user, number, "HIZ-OIV", 1, "10");
    Expect("apart since", stocks(BookNames({"Telefon"}, "4071")), "HIZ-TEL HIZ-OIV");
}

// The card lacks the box that he has billed: it gets it, or somebody counts the pieces. Without either he is asked.
static void CountHisBoxes(TTypingUser& user)
{
    // He bills 2 boxes at 90, which is 180. With a box of 12 that is 24 at 7.5, whether the card
    // gets the box or somebody types both numbers. With neither, 2 at 90 remain, and the user is
    // asked whether to go on.
    const struct {
        const char *what, *item;
        bool onCard;
        const char *quantity, *price, *expected;
    } cases[] = {
        {"on the card since", "STK-002", true, nullptr, nullptr, "STK-002 24 7.5 7.5 20"},
        {"nor was its code known", "X11", true, nullptr, nullptr, "STK-002 24 7.5 7.5 20"},
        {"counted by hand", "STK-002", false, "24", "7,5", "STK-002 24 7.5 7.5 20"},
        {"two pieces, he says", "STK-002", false, nullptr, nullptr, "STK-002 2 90 90 20"},
    };
    for (const auto& each : cases) {
        // Each case starts without a box on the card, also after a case that has put one there.
        Run("update tblstsabit set olcu_br2=null, pay_1=null, payda_1=null where stok_kodu='STK-002'");
        TSampleInvoice invoice;
        invoice.Line(each.item, 2, 90).setQuantity("InvoicedQuantity", 2, "CT");
        invoice.Totals(180, 216);
        const TSampleReceived received = Receive(invoice.root);
        const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
        const auto open = [&] {
            Open(number);
            user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
        };
        open();
        if (qstrcmp(each.item, "X11") == 0) {
            user.Enter("Kod", "STK-002\n");
            user.Totals();
        }
        // The card changes while the purchase is open, so the form is closed and opened again to
        // meet the new box.
        if (each.onCard) {
            Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=12 where stok_kodu='STK-002'");
            user.Form()->Close();
            ProcessMessages();
            open();
        }
        if (each.quantity) {
            user.Form()->KalemGetir(0, true);
            FocusAndSelect(user.Form()->Kod, true);
            user.Enter("Miktar", QString(each.quantity) + '\n');
            user.Enter("Fiyat", QString(each.price) + '\n');
        }
        // Cleared just before the totals, so that the question is looked for among the messages of
        // finishing alone.
        user.told.clear();
        for (int i = 0; i < 3 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->KalemTS; i++)
            user.Totals();
        user.Confirm();
        ProcessMessages();
        Expect(each.what, Lines(number), each.expected);
        // The question has to come in the last case and must stay away in the other three.
        CHECK(user.told.join(' ').contains("Devam edilsin mi") == (!each.onCard && !each.quantity));
    }
}

// He has billed boxes as pieces. Whoever counts what is in them owes no more, unless he types a price, and is asked
// again on the next invoice.
static void CountWhatIsInThem(TTypingUser& user)
{
    using TTyped = std::vector<std::pair<const char*, const char*>>;
    // He bills 10 at 200 less 10 %, which is 1,800 and with VAT 2,160. Counted as 5,000 pieces,
    // the price becomes 2,000 / 5,000 = 0.4 and after the discount 0.36, so the amount stays.
    // Unless a case says otherwise the code must stay unknown afterwards, because one of his units
    // was not one piece.
    const struct {
        const char* what;
        TTyped first, later;  // the next day
        const char *expected, *means = "EFATURA_STOK";
    } cases[] = {
        {"named, then counted", {{"Kod", "STK-003"}, {"Miktar", "5000"}}, {}, "STK-003 5000 0.4 0.36 20"},
        {"counted, then named", {{"Miktar", "5000"}, {"Kod", "STK-003"}}, {}, "STK-003 5000 0.4 0.36 20"},
        {"counted twice", {{"Kod", "STK-003"}, {"Miktar", "500"}, {"Miktar", "5000"}}, {}, "STK-003 5000 0.4 0.36 20"},
        {"mistyped, then counted", {{"Kod", "STK-003"}, {"Miktar", "6"}, {"Miktar", "5000"}}, {},
            "STK-003 5000 0.4 0.36 20"},
        {"at a price of his own", {{"Kod", "STK-003"}, {"Fiyat", "0,5"}, {"Miktar", "5000"}}, {},
            "STK-003 5000 0.5 0.45 20"},
        {"counted later", {{"Kod", "STK-003"}}, {{"Miktar", "5000"}}, "STK-003 5000 0.4 0.36 20"},
        {"counted, and named later", {{"Miktar", "5000"}}, {{"Kod", "STK-003"}}, "STK-003 5000 0.4 0.36 20"},
        {"the price was put right first", {{"Kod", "STK-003"}, {"Fiyat", "0,4"}}, {{"Miktar", "5000"}},
            "STK-003 5000 0.4 0.36 20"},
        {"20 lira off each box", {{"Kod", "STK-003"}, {"Tutarmi", " "}, {"Iskonto1", "20"}}, {{"Miktar", "5000"}},
            "STK-003 5000 0.4 0.36 20"},
        {"a zero too many", {{"Kod", "STK-003"}, {"Miktar", "50000"}}, {{"Miktar", "5000"}},
            "STK-003 5000 0.4 0.36 20"},
        {"three zeros too few", {{"Kod", "STK-003"}, {"Miktar", "5"}}, {{"Miktar", "5000"}},
            "STK-003 5000 0.4 0.36 20"},
        {"another line had the rest", {{"Kod", "STK-003"}, {"Miktar", "6"}}, {{"Miktar", "10"}},
            "STK-003 10 200 180 20", "STK-003"},
    };
    // The parameter is changed in the table and then read again by both calls, here and when it is
    // put back at the end.
    Run("update tblafatuprm set yuzde_sorulsun='E'");
    RefreshParamQuery(PRM_AFATURA);
    RefreshFatParams();
    for (const auto& [what, first, later, expected, means] : cases) {
        TSampleInvoice invoice;
        UblNode line = invoice.Line("X30", 10, 200);
        invoice.Allowance(line, 0.1, 200);
        invoice.Totals(1800, 2160);
        const TSampleReceived received = Receive(invoice.root);
        const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
        // Each list is a day of its own with opening, typing and confirming. An empty second day
        // is left out, so the purchase isn't confirmed twice.
        for (const TTyped& typed : {first, later}) {
            if (typed.empty())
                continue;
            Open(number);
            user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
            user.Form()->KalemGetir(0, true);
            // The order of typing is part of each case: a count of 6, 500 or 50,000 that is
            // replaced by 5,000 must leave no trace in the price, as it follows the amount billed
            // and not the count before.
            for (const auto& [field, text] : typed) {
                FocusAndSelect(dynamic_cast<TWinControl*>(user.Form()->FindComponent(field)), true);
                user.Enter(field, QString(text) + '\n');
            }
            for (int i = 0; i < 3 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->KalemTS; i++)
                user.Totals();
            // Cleared for each day, so the message checked below belongs to the last confirmation.
            user.told.clear();
            user.Confirm();
            ProcessMessages();
        }
        Expect(what, Lines(number), expected);
        // The message about a different total must come exactly when the credit is not 2,160. At
        // the typed price of 0.5 it is 5,000 x 0.45 x 1.2 = 2,700.
        const bool asAsked = Value(Sql("select trim_scale(sum(alacak)) from tblcahar where belge_no=%1", number))
            == "2160";
        CHECK(user.told.join(' ').contains("E-faturada 2.160,00, alışta") != asAsked);
        // Only the case that ends at the billed 10 pieces teaches the code, although it stood at 6
        // on the day before.
        CHECK(MatchIncomingStocks({{"", "X30"}}, "320100") == QStringList{means});
    }
    Run("update tblafatuprm set yuzde_sorulsun='H'");
    RefreshParamQuery(PRM_AFATURA);
    RefreshFatParams();
}

// Whoever divides the goods of a line among two warehouses, or joins those of two lines, owes what is asked for. Goods
// that he strikes out are not joined.
static void DivideAndJoin(TTypingUser& user)
{
    // One thing that the user does to a line. Without a quantity the line is deleted, and without
    // a price the form is left to find one.
    struct TDeed {
        int line;  // -1: a new one
        const char *quantity = nullptr, *price = nullptr;
    };
    // 3,000 and 2,000 are the 5,000 pieces of the ten boxes divided in two, at 2,000 / 5,000 =
    // 0.4.
    const TDeed count{0, "5000"}, lower{0, "3000"}, rest{-1, "2000", "0,4"};
    // sent has the boxes of each billed line, days has what is done between one opening and the
    // next, and owed is the credit with VAT. In the case divided and then counted, the second part
    // has 720 to keep: at 1,000 pieces instead of 2,000 that makes 0.72, or 0.8 before the
    // discount. In the joined cases 15 boxes at 180 make 2,700, with VAT 3,240.
    const struct {
        const char* what;
        std::vector<int> sent;
        std::vector<std::vector<TDeed>> days;
        const char* expected;
        int owed;
    } cases[] = {
        {"divided", {10}, {{count}, {lower, rest}}, "STK-003 3000 0.4 0.36 20, STK-003 2000 0.4 0.36 20", 2160},
        {"the new line first", {10}, {{count}, {rest, lower}}, "STK-003 3000 0.4 0.36 20, STK-003 2000 0.4 0.36 20",
            2160},
        {"while it is counted", {10}, {{lower, rest}}, "STK-003 3000 0.4 0.36 20, STK-003 2000 0.4 0.36 20", 2160},
        {"nobody has typed a price", {10}, {{{0, "6"}, {-1, "4"}}}, "STK-003 6 200 180 20, STK-003 4 200 180 20", 2160},
        {"divided, then counted", {10}, {{lower, rest}, {{1, "1000"}}},
            "STK-003 3000 0.4 0.36 20, STK-003 1000 0.8 0.72 20", 2160},
        {"joined", {10, 5}, {{{1}, {0, "15"}}}, "STK-003 15 200 180 20", 3240},
        {"joined, and deleted last", {10, 5}, {{{0, "15"}, {1}}}, "STK-003 15 200 180 20", 3240},
        {"joined the next day", {10, 5}, {{{1}}, {{0, "15"}}}, "STK-003 15 200 180 20", 3240},
        {"struck out", {10, 5}, {{count, {1}}}, "STK-003 5000 0.4 0.36 20", 2160},
    };
    const auto acceptNoPrice = [](const char* wanted) {
        // Without a new reading of the parameters the change would not reach the form. The last
        // call of the test puts the value back.
        Run(QString("update tblafatuprm set af_fiat0='%1'").arg(wanted));
        RefreshParamQuery(PRM_AFATURA);
        RefreshFatParams();
    };
    acceptNoPrice("E");
    for (const auto& [what, sent, days, expected, owed] : cases) {
        Run("delete from tblcaristok where caristok_kodu='STK-003'");  // he is not asked what it means
        TSampleInvoice invoice;
        int gross = 0;
        for (const int packs : sent) {
            // Each box costs 200 less 20, so the lines add up to 180 a box before VAT.
            invoice.Allowance(invoice.Line("STK-003", packs, 200), 0.1, packs * 20);
            gross += packs * 180;
        }
        invoice.Totals(gross, gross * 1.2);
        const TSampleReceived received = Receive(invoice.root);
        const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
        for (const std::vector<TDeed>& day : days) {
            Open(number);
            TGnlFatFrm& form = *user.Form();
            form.SayfaKontrol->SelectPage(form.KalemTS);
            for (const auto& [line, quantity, price] : day) {
                // The cast to void gives both branches the same type. An existing line is fetched
                // also when it is only to be deleted.
                line < 0 ? form.StartNewLine() : void(form.KalemGetir(line, true));
                if (!quantity) {
                    form.AskDeleteLine(line);
                    continue;
                }
                if (line < 0) {
                    FocusAndSelect(form.Kod, true);
                    user.Enter("Kod", "STK-003\n");
                }
                user.Enter("Miktar", QString(quantity) + '\n');
                if (price)
                    user.Enter("Fiyat", QString(price) + '\n');
                // Going back to the code field leaves the quantity or the price, so that it is
                // taken over before the next deed begins.
                user.Enter("Kod");
            }
            for (int i = 0; i < 3 && form.SayfaKontrol->ActivePage() == form.KalemTS; i++)
                user.Totals();
            user.Confirm();
            ProcessMessages();
        }
        Expect(what, Lines(number), expected);
        Expect(what, Sql("select trim_scale(sum(alacak))::text from tblcahar where belge_no=%1", number),
            QByteArray::number(owed).constData());
    }
    acceptNoPrice("H");
}

// Of his dollars nobody loses a cent, and whoever owes less is told so.
static void OweDollars(TTypingUser& user)
{
    TSampleInvoice invoice("USD");
    invoice.root.make("PricingExchangeRate")
        .set("SourceCurrencyCode", "USD")
        .set("TargetCurrencyCode", "TRY")
        .set("CalculationRate", 40);
    invoice.Line("STK-002", 3, 3.33);
    // 3 x 3.33 is 9.99 and 20 % more is 11.988, so the invoice asks for one cent more than the
    // rate gives.
    invoice.Totals(9.99, 12);  // 11.99 by rate
    const TSampleReceived received = Receive(invoice.root);
    Run(QString("update tblefatmas set doviztip=1 where efatinckeyno=%1").arg(received.key));
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    // Two pieces come first and owe 6.66 x 1.2 = 7.99. Back at three, the purchase must return to
    // his 12 and not to the 11.99 that the rate would give.
    for (const auto& [pieces, owed] : {std::pair("2", "7.99"), {"3", "12"}}) {
        Open(number);
        user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
        user.Form()->KalemGetir(0, true);
        user.Enter("Miktar", QString(pieces) + '\n');
        user.Totals();
        user.told.clear();
        user.Confirm();
        ProcessMessages();
        Expect(pieces, Sql("select trim_scale(doviztut)::text from tblfatuirs where fatirs_no=%1", number), owed);
        // The difference is told for two pieces, and for three, where his total is met, it must
        // not be.
        CHECK(user.told.join(' ').contains("E-faturada 12,00 USD, alışta 7,99 USD") == (pieces[0] == '2'));
    }
}

// On the first line
static void PutRight(TTypingUser& user, const QString& number, const char* field, const QString& text,
    TKorLinkAction program = ActAlisFat)
{
    Open(number, program);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Form()->KalemGetir(0, true);
    // The same name finds the control and is typed into, so it has to belong to a control of the
    // form that can take the focus.
    FocusAndSelect(dynamic_cast<TWinControl*>(user.Form()->FindComponent(field)), true);
    user.Enter(field, text + '\n');
    for (int i = 0; i < 4 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->KalemTS; i++)
        user.Totals();
    user.Confirm();
    ProcessMessages();
}

// Books a waybill with one line for supplier 320100 and returns its number. A price of 0 leaves
// the price out of the document altogether, as many waybills do.
static QString BookWaybill(const char* item, double quantity, const char* unit, double price)
{
    UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
    UblNode line = waybill.add("DespatchLine");
    line.set("Item/Name", QString("Mal ") + item).set("Item/SellersItemIdentification/ID", item);
    line.setQuantity("DeliveredQuantity", quantity, unit);
    if (price != 0)
        line.setAmount("Shipment/GoodsItem/InvoiceLine/Price/PriceAmount", price, "TRY");
    return TEfaturaManager().EirsaliyeToIrsaliye(Receive(waybill).envelope, -1, "320100", emfIrsMik)->Ust.FatIrs_No;
}

// His waybill has sent boxes as pieces, too. Whoever counts them there the next day is asked what the code means when
// the invoice comes: it would bill ten of 5,000 pieces.
static void CountBoxesOnTheWaybill(TTypingUser& user)
{
    // The four entries are made one after the other on the same waybill. A count of 5 or 12 for
    // the 10 sent is taken as pieces that are short or over, and the code keeps its meaning; 5,000
    // for 10 can only be another unit, and takes it away.
    for (const double price : {0.0, 200.0}) {
        const QString number = BookWaybill("X33", 10, "C62", price);
        for (const auto& [field, text, means] : {std::tuple("Kod", "STK-003", "STK-003"), {"Miktar", "5", "STK-003"},
                 {"Miktar", "12", "STK-003"}, {"Miktar", "5000", "EFATURA_STOK"}}) {
            PutRight(user, number, field, text, ActAlisIrs);
            CHECK(MatchIncomingStocks({{"", "X33"}}, "320100") == QStringList{means});
            // More pieces of the same unit cost the same each: the price stays 200 and the amount
            // grows.
            if (price != 0 && qstrcmp(text, "12") == 0)  // two more came
                Expect(text, Sql("select trim_scale(sthar_bf)::text from tblsthar where fisno=%1", number), "200");
        }
        // The price is compared inside the query, giving t or f. It is 10 x 200 / 5,000 = 0.4,
        // from the 10 that he sent and not from the 12 typed before. The waybill without a price
        // must not get that one.
        Expect("counted",
            Sql("select concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), sthar_bf=0.4) from tblsthar where fisno=%1",
                number),
            price == 0 ? "STK-003 5000 f" : "STK-003 5000 t");
    }
}

// Two boxes stay two boxes of the right goods, at the waybill's price and the VAT of their card.
static void PutTheGoodsOfAWaybillRight(TTypingUser& user)
{
    // STK-002 has boxes of 6, which PutTheGoodsRight has put on its card, and STK-001 boxes of 12:
    // 2 boxes at 90 are 12 at 15 or 24 at 7.5. STK-003 has no box, so it keeps the 24 pieces of
    // the goods before it, but takes the 10 % VAT of its own card.
    for (const auto& [price, named, right, other] :
        {std::tuple(0, "STK-002 12 0 20", "STK-001 24 0 20", "STK-003 24 0 10"),
            {90, "STK-002 12 15 20", "STK-001 24 7.5 20", "STK-003 24 7.5 10"}}) {
        // The two rounds use different codes, so that the second waybill doesn't arrive with the
        // goods learned from the first.
        const QString number = BookWaybill(price ? "X35" : "X34", 2, "CT", price);
        for (const auto& [goods, expected] : {std::pair("STK-002", named), {"STK-001", right}, {"STK-003", other}}) {
            PutRight(user, number, "Kod", goods, ActAlisIrs);
            Expect(goods,
                Sql("select concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_bf), "
                    "trim_scale(sthar_kdv)) from tblsthar where fisno=%1",
                    number),
                expected);
        }
    }
}

// His code is by chance one of ours, or he has packed the wrong goods: the next time somebody says what he means.
static void HisCodeIsOneOfOurs(TTypingUser& user)
{
    // Three invoices with the same code follow each other, and each finds what the one before has
    // left behind. Counting 5,000 for 10 makes the code doubtful, naming STK-003 confirms it, and
    // naming other goods makes it doubtful again, where a foreign code would simply have taken the
    // new meaning.
    for (const auto& [field, text, means] : {std::tuple("Miktar", "5000", "EFATURA_STOK"),
             {"Kod", "STK-003", "STK-003"}, {"Kod", "STK-001", "EFATURA_STOK"}}) {
        TSampleInvoice invoice;
        invoice.Line("STK-003", 10, 200);
        invoice.Totals(2000, 2400);
        const TSampleReceived received = Receive(invoice.root);
        const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
        PutRight(user, number, field, text);
        CHECK(MatchIncomingStocks({{"", "STK-003"}}, "320100") == QStringList{means});
    }
}

// Put right later, they still cost what he asked for, in his boxes. What he gives away costs nothing.
static void PutTheGoodsRight(TTypingUser& user)
{
    // Sets up what the corrections below go through: a service without a box, a box of 6 for
    // STK-002, and a tax on the card of STK-003 that must not be added to the one on the invoice.
    Run("insert into tblstsabit (stok_kodu, sube_kodu, isletme_kodu, olcu_br1, muh_detaykodu) values ('HIZ1', -1, -1, "
        "'AD', 1);"
        " insert into tblstsabitek (stok_kodu, tur) values ('HIZ1', 'D');"
        " update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=6 where stok_kodu='STK-002';"
        " update tblstsabitek set b_yedek1=2, f_yedek1=7 where stok_kodu='STK-003'");  // a special tax of its own
    TSampleInvoice invoice;
    UblNode line = invoice.Line("X13", 2, 90);
    line.setQuantity("InvoicedQuantity", 2, "CT");
    invoice.Allowance(line, 0.1, 18);
    invoice.Tax(line, "0073", "ÖTV", 10, 16.2);
    invoice.Line("STK-002", 1, 0);
    // 162 and 16.2 of special tax are 178.2, and 20 % VAT on that makes 213.84. The free line adds
    // nothing.
    invoice.Totals(162, 213.84);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    // The goods are changed five times on the same purchase. 2 at 81, 24 at 6.75 and 12 at 13.5
    // are all 162. STK-003 appears twice with different counts, because without a box of its own
    // it keeps those of the goods before it: first the 2 of the service, then the 12 of STK-002.
    for (const auto& [goods, expected] :
        {std::pair("HIZ1", "HIZ1 2 90 81 20, STK-002 1 0 0 20"), {"STK-003", "STK-003 2 90 81 20, STK-002 1 0 0 20"},
            {"STK-001", "STK-001 24 7.5 6.75 20, STK-002 1 0 0 20"},
            {"STK-002", "STK-002 12 15 13.5 20, STK-002 1 0 0 20"},
            {"STK-003", "STK-003 12 15 13.5 20, STK-002 1 0 0 20"}}) {
        PutRight(user, number, "Kod", goods);
        Expect(goods, Lines(number), expected);
        Expect("owed", Sql("select trim_scale(sum(alacak))::text from tblcahar where belge_no=%1", number), "213.84");
    }
}

// His invoice doesn't say in which size they came: somebody has to, before they stand in stock.
static void NameTheSize(TTypingUser& user)
{
    // STK-002 now needs a size, and the price list has 70 for S2 but 90 without a size. An invoice
    // for 90 must keep its price when the size is named later. X12 is already written down with
    // both goods and size.
    Run("update tblstokparam set esnekyap='E'; update tblstsabit set yapilandir='E' where stok_kodu='STK-002';"
        " insert into tblesnyapmas (yapkod, yplndrstokkod, yapacik) values ('S2', 'STK-002', 'Küçük');"
        " insert into tblcaristok (cari_kod, stok_kodu, yapkod, caristok_kodu, bastar) values ('320100', 'STK-002', "
        "'S2',"
        " 'X12', current_date);"
        " update tblparam set fiat_sistemi='E', detayli_fiat_listesi='E'; delete from tblstokfiat where "
        "stokkodu='STK-002';"
        " insert into tblstokfiat (stokkodu, yapkod, a_s, bastar, fiyat1, fiyatdoviztipi, olcubr, sube_kodu) values"
        " ('STK-002', null, 'A', '2020-01-01', 90, 0, 1, -1), ('STK-002', 'S2', 'A', '2020-01-01', 70, 0, 1, -1)");
    // The session has read its parameters before, and has to read them again for sizes and price
    // lists to count.
    NeededSession().ParamDoldur();
    for (const auto& [code, price] : {std::pair("X12", 70), {"STK-002", 90}, {"X10", 90}, {"X10", 90}}) {
        TSampleInvoice invoice;
        invoice.Line(code, 2, price);
        invoice.Totals(2 * price, 2.4 * price);
        const TSampleReceived received = Receive(invoice.root);
        const auto made = TEfaturaManager().EfaturaToFatura(received.envelope, received.key);
        const QString number = made->Ust.FatIrs_No;
        // concat_ws leaves out what is null, so a line without a size shows only goods and price,
        // and the word open appears while the purchase is not in the books.
        const auto size = [&](const char* what, const char* expected) {
            Expect(what,
                Sql("select concat_ws(' ', stok_kodu, yapkod, trim_scale(sthar_bf), case when f.update_kodu='Y' then "
                    "'open' end) from"
                    " tblsthar join tblfatuirs f on fatirs_no=fisno and f.ftirsip='2' where fisno=%1",
                    number),
                expected);
        };
        if (qstrcmp(code, "X12") == 0) {  // written down with the supplier
            size("known", "STK-002 S2 70");
            continue;
        }
        Open(number);
        // An unknown code opens on the goods, which have to be named before the size. Where the
        // goods are known, the form must open on the size itself.
        if (user.Form()->ActiveControl() == user.Form()->Kod)
            user.Enter("Kod", "STK-002\n");
        else {
            CHECK(user.Form()->ActiveControl() == user.Form()->dbyapkod->Entry());
            CHECK(user.Form()->Isim->Text() == QString("Mal ") + code);
            // However often the totals are asked for, the line isn't left without a size. The
            // purchase stays open and the message names the field.
            for (int i = 0; i < 3; i++)
                user.Totals();
            size("nobody has said it", "STK-002 90 open");
            CHECK(user.told.join(' ').contains("Yapılandırma kodu"));
        }
        user.Enter("dbeYapKod", "S2\n");
        user.Totals();
        user.Confirm();
        ProcessMessages();
        size("said", "STK-002 S2 90");
    }
}

// Two boxes hold twenty of them, which somebody counts by size.
static void CountTheSizes(TTypingUser& user)
{
    // S2 and the need for a size come from NameTheSize, so this test can't run before it.
    Run("insert into tblesnyapmas (yapkod, yplndrstokkod, yapacik) values ('S3', 'STK-002', 'Orta')");
    // Stands in for the window in which the sizes are counted: 8 of S2 and 12 of S3 are its answer
    // whatever it is asked.
    CombinationDialog() = [](const TCombinationRequest&) {
        std::vector<TKombinasyonKalemRec> sizes(2);
        sizes[0].YapKod = "S2";
        sizes[0].Miktar = 8;
        sizes[1].YapKod = "S3";
        sizes[1].Miktar = 12;
        return std::optional(sizes);
    };
    TSampleInvoice invoice;
    invoice.Line("X31", 2, 1000);
    invoice.Totals(2000, 2400);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Enter("Kod", "STK-002\n");
    user.Form()->dbyapkod->sbCombination->Click();
    user.Totals();
    user.Confirm();
    ProcessMessages();
    // 2 boxes at 1,000 are 2,000, spread over 20 pieces at 100 each. The one billed line becomes
    // two, one for each size.
    Expect("by size", Lines(number), "STK-002 8 100 100 20, STK-002 12 100 100 20");
}

// He may pay less than was asked for, but not unknowingly.
static void ChangeThePrice(TTypingUser& user)
{
    Open(Book("X5", "C62", false));
    user.Enter("Kod", "STK-002\n");
    user.Enter("Fiyat", "80\n");
    user.Totals();
    user.told.clear();
    user.Confirm();
    ProcessMessages();
    // 2 at 80 less the 10 % of the invoice are 144, with VAT 172.80, against the 194.40 that he
    // asks for.
    CHECK(user.told.join(' ').contains("E-faturada 194,40, alışta 172,80 yazıyor"));
}

// Ordered at 95 less 5 %. He asks for 100, and who names the order afterwards owes that.
static void NameItsOrder(TTypingUser& user)
{
    // Switches the order tracking on for this test and off again at its end, each time with a new
    // reading of the parameters.
    const auto track = [](const char* on) {
        Run(QString("update tblafatuprm set sipkn = 'H', asipmaz = 'E', fat_siparis_takibi = '%1'").arg(on));
        RefreshFatParams();
    };
    track("E");
    TSampleDocument order(afASip);
    order.Head("000000000000500", "320100");
    order.Line("STK-001", 10, 95, 5);
    order.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = 1;
    // Tell runs only when the save has failed, so that the reason is told along with the failed
    // check.
    CHECK(order.Save() || order.Tell());
    TSampleInvoice invoice;
    invoice.Line("STK-001", 10, 100);
    invoice.Totals(1000, 1200);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Form()->KalemGetir(0, true);
    // The short number is filled up with zeros to the 15 places under which the order was saved.
    user.Enter("SiparisNo", "500\n");
    user.Totals();
    user.Confirm();
    ProcessMessages();
    // The order would bring 95 and its 5 % discount. Neither may replace the 100 on the invoice.
    Expect("as he asks", Lines(number), "STK-001 10 100 100 20");
    Expect("of its order", Sql("select sthar_sipnum from tblsthar where fisno = %1", number), "000000000000500");
    track("H");
}

// Its goods have come by waybills of three days: their costs go by those, and he is owed what he asks for although it
// can't be divided. Who puts a price right later owes what the lines come to.
static void GoodsHaveCome(TTypingUser& user)
{
    TSampleInvoice invoice;
    invoice.Line("X21", 3, 3.33333333);
    invoice.Totals(10, 12);
    const TSampleReceived received = Receive(invoice.root);
    const QDate today = QDate::currentDate();
    // Three waybills with one piece each, saved from the oldest to the newest, so that each billed
    // piece has a day of its own to cost from.
    for (const auto& [number, quantity, daysAgo] :
        {std::tuple("000000000000041", 1, 9), {"000000000000042", 1, 4}, {"000000000000043", 1, 2}}) {
        TSampleDocument waybill(afAIrs);
        waybill.Head(number, "320100");
        waybill.fat.Ust.Tarih = waybill.fat.Ust.OdemeTarihi = today.addDays(-daysAgo).startOfDay();
        waybill.Line("STK-002", quantity, 5);
        CHECK(waybill.Save() || waybill.Tell());
        // Ties each waybill to the received invoice, which must be done before it is booked. The
        // values fill $1 to $3 in the order given: key, number, date.
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2, "
                  "'IRSALIYE', $3 from tblefatmas where efatinckeyno=$1",
            {received.key, number, today.addDays(-daysAgo)});
    }
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Enter("Kod", "STK-002\n");
    user.Totals();
    user.Confirm();
    ProcessMessages();
    Expect("by the day on which they came",
        Sql("select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), current_date-maliyettarihi::date), ', ' order "
            "by "
            "maliyettarihi) from tblmaliyethareket where fisno=%1",
            number),
        "1 9, 1 4, 1 2");
    // This is the text of the query and not its result, so the check at the end reads the credit
    // again after the price has changed.
    const QString owed = Sql("select trim_scale(sum(alacak))::text from tblcahar where belge_no=%1", number);
    Expect("owed", owed, "12");
    Open(number);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Form()->KalemGetir(0, true);
    FocusAndSelect(user.Form()->Kod, true);
    user.Enter("Fiyat", "5\n");
    for (int i = 0; i < 3 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->KalemTS; i++)
        user.Totals();
    user.Confirm();
    ProcessMessages();
    // The purchase has three lines of one piece. With the first at 5 they come to 5 + 3.33 + 3.33
    // = 11.66, and with VAT to 13.99. His own total of 12 no longer holds once a price is typed.
    Expect("owed since", owed, "13.99");
}

// While it is false, the answer in main says no to SameGoodsForm. NoWaybillIsNamed sets it just
// around its own confirmation, so that there the usual answers of the user decide.
static bool sameGoods = false;  // what others have brought is asked about, too, and is not this

// He names no waybill, and his code says nothing until somebody has named the goods: then he is asked whose bill it is.
static void NoWaybillIsNamed(TTypingUser& user)
{
    TSampleDocument waybill(afAIrs);
    waybill.Head("000000000000045", "320100");
    waybill.Line("STK-002", 7, 5);
    CHECK(waybill.Save() || waybill.Tell());
    TSampleInvoice invoice;
    // The code is new and the price is 6 instead of the 5 of the waybill, so only the goods and
    // the 7 pieces connect the two.
    invoice.Line("X45", 7, 6);
    invoice.Totals(42, 50.4);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Enter("Kod", "STK-002\n");
    user.Totals();
    sameGoods = true;
    user.Confirm();
    ProcessMessages();
    sameGoods = false;
    // On the line of the waybill the 7 have moved from the open quantity to the billed one,
    // leaving 0 open, and the line carries the number of the invoice.
    Expect("it is the bill of that one",
        Sql("select concat_ws(' ', irsaliye_no=%1, trim_scale(f_yedek3), trim_scale(sthar_gcmik)) from tblsthar where "
            "fisno='000000000000045'",
            number),
        "t 7 0");
}

// Of ten pieces on a waybill he has billed six, and all had the wrong name. What the invoice holds of the waybill has
// the name that its line has in the end, and would wait as that.
static void GoodsHaveComeUnderTheWrongName(TTypingUser& user, const char* inParts)
{
    struct TCorrection {
        TKorLinkAction kind;
        const char* goods;
    };
    // The waybill has 10 and the invoice bills 6, so 4 stay open. A correction on the invoice
    // renames only the 6 billed, and one on the waybill renames the 4 that are open. The last case
    // books the invoice before its waybill has been booked, and must end like the first.
    const struct {
        const char* what;
        bool invoiceFirst;
        std::vector<TCorrection> corrections;
        const char* expected;
    } cases[] = {
        {"put right on the invoice", false, {{ActAlisFat, "STK-003"}}, "open STK-001 4, billed STK-003 6"},
        {"then on the waybill", false, {{ActAlisFat, "STK-003"}, {ActAlisIrs, "STK-003"}},
            "open STK-003 4, billed STK-003 6"},
        {"on the waybill first", false, {{ActAlisIrs, "STK-003"}, {ActAlisFat, "STK-003"}},
            "open STK-003 4, billed STK-003 6"},
        {"and back", false, {{ActAlisFat, "STK-003"}, {ActAlisFat, "STK-001"}}, "open STK-001 4, billed STK-001 6"},
        {"the invoice was there first", true, {{ActAlisFat, "STK-003"}}, "open STK-001 4, billed STK-003 6"},
    };
    // main runs the test with both values of this parameter, and the same results are expected for
    // each.
    Run(QString("update tblafatuprm set irsaliyeparcalama='%1'").arg(inParts));
    RefreshParamQuery(PRM_AFATURA);
    RefreshFatParams();
    for (const auto& [what, invoiceFirst, corrections, expected] : cases) {
        Run("delete from tblcaristok where caristok_kodu='STK-001'");  // learned of the case before
        UblNode despatch = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", QDate::currentDate());
        despatch.add("DespatchLine")
            .set("Item/Name", "Mal STK-001")
            .set("Item/SellersItemIdentification/ID", "STK-001")
            .setQuantity("DeliveredQuantity", 10, "C62");
        const TSampleReceived sent = Receive(despatch);
        TSampleInvoice invoice;
        invoice.Line("STK-001", 6, 100);
        invoice.Totals(600, 720);
        // The waybill is named in the invoice itself and, further down, in tblefatdocref as well,
        // before either of the two is booked.
        invoice.root.add("DespatchDocumentReference").set("ID", sent.number).set("IssueDate", QDate::currentDate());
        const TSampleReceived received = Receive(invoice.root);
        edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2, "
                  "'IRSALIYE', current_date from tblefatmas where efatinckeyno=$1",
            {received.key, sent.number});
        TEfaturaManager manager;
        QString waybill, purchase;
        // Two rounds with opposite values book both documents, in the order that the case asks
        // for.
        for (const bool isInvoice : {invoiceFirst, !invoiceFirst})
            if (isInvoice)
                purchase = manager.EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
            else
                waybill = manager.EirsaliyeToIrsaliye(sent.envelope, -1, "320100", emfIrsMik)->Ust.FatIrs_No;
        for (const auto& [kind, goods] : corrections)
            PutRight(user, kind == ActAlisFat ? purchase : waybill, "Kod", goods, kind);
        // An open line has its pieces in sthar_gcmik and a billed one in f_yedek3, so the greater
        // of the two is the right number for both. Sorting by the kind puts 4 before B and F, and
        // so the open line first.
        Expect(what,
            Sql("select string_agg(concat_ws(' ', case sthar_ftirsip when '4' then 'open' else 'billed' end, "
                "stok_kodu, trim_scale(greatest(sthar_gcmik, "
                "f_yedek3))), ', ' order by sthar_ftirsip) from tblsthar where fisno=%1 and sthar_ftirsip in "
                "('4','B','F')",
                waybill),
            expected);
    }
}

// A customer calls what he returns by his own name: it costs what it did when the sale took it that his e-invoice
// names.
static void GoodsComeBack(TTypingUser& user)
{
    const QString sold = "ORF2026000000943";
    const QDateTime today = QDate::currentDate().startOfDay();
    // Bought at 50, sold, and bought again at 70, saved in the order of the days. When the sale
    // was made only the first purchase existed, so what comes back must cost 50 and not 70 or
    // something between.
    for (const auto& [kind, number, pieces, price, daysAgo] :
        {std::tuple(afAFat, "A941", 10, 50, 9), {afSFat, "ORF000000000943", 5, 90, 6}, {afAFat, "A942", 10, 70, 3}}) {
        TSampleDocument document(kind);
        document.Head(number, "320100");
        document.fat.Ust.Tarih = document.fat.Ust.OdemeTarihi = today.addDays(-daysAgo);
        if (kind == afSFat)
            document.fat.Ust.Gib_Fatirs_No = sold;
        document.Line("STK-003", pieces, price);
        CHECK(document.Save() || document.Tell());
    }
    TSampleInvoice invoice;
    invoice.root.set("InvoiceTypeCode", "IADE");
    // The return names the sale by its official number with the year, which has to lead to the
    // stored ORF000000000943.
    invoice.root.add("BillingReference").set("InvoiceDocumentReference/ID", sold);
    invoice.Line("GERI", 3, 75);
    invoice.Totals(225, 270);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    Open(number);
    user.Enter("Kod", "STK-003\n");
    user.Totals();
    user.Confirm();
    ProcessMessages();
    // The price stays the 75 that the customer bills, while the cost beside it is the 50 of the
    // sale.
    Expect("its sale",
        Sql("select concat_ws(' ', iadefaturano, trim_scale(sthar_bf), trim_scale(sthar_iaf)) from tblsthar l join "
            "tblkalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi=1 where fisno=%1",
            number),
        "ORF000000000943 75 50");
}

// Of the service alone VAT is withheld, also when somebody has named it, and then puts its quantity right.
static void VatIsWithheldOfOneLine(TTypingUser& user)
{
    Run("update tblafatuprm set fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT'");
    RefreshParamQuery(PRM_AFATURA);
    RefreshFatParams();
    TSampleInvoice invoice;
    const UblNode service = invoice.Line("X40", 10, 100);
    invoice.Line("STK-002", 1, 500);
    // The withheld tax stands both on the line of the service and on the whole invoice, with the
    // same amount and rate.
    for (UblNode owner : {service, invoice.root})
        owner.make("WithholdingTaxTotal").setAmount("TaxAmount", 140, "TRY").set("TaxSubtotal/Percent", 70);
    invoice.Totals(1500, 1660);
    const TSampleReceived received = Receive(invoice.root);
    const QString number = TEfaturaManager().EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No;
    // The service is 1,000 with 200 VAT, of which 70 % or 140 is withheld, and the other line is
    // 500 with 100 VAT: 1,500 + 300 - 140 = 1,660. With 5 instead of 10 the service is 500, and 70
    // of its 100 VAT is withheld: 1,000 + 200 - 70 = 1,130.
    for (const auto& [field, text, owed] : {std::tuple("Kod", "STK-003", "1660"), {"Miktar", "5", "1130"}}) {
        Open(number);
        user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
        user.Form()->KalemGetir(0, true);
        user.Enter(field, QString(text) + '\n');
        for (int i = 0; i < 3 && user.Form()->SayfaKontrol->ActivePage() == user.Form()->KalemTS; i++)
            user.Totals();
        user.Confirm();
        ProcessMessages();
        Expect(field, Sql("select trim_scale(sum(alacak))::text from tblcahar where belge_no=%1", number), owed);
    }
}

// Whoever leaves it is asked, since it is not in the books.
static void LeaveIt(TTypingUser& user)
{
    Open(Book("X4", "C62", false));
    user.told.clear();
    user.Form()->Close();
    ProcessMessages();
    // Exactly one message may come when the window closes, and it has to say that the purchase was
    // not entered.
    CHECK(user.told.size() == 1 && user.told[0].contains("işlenmedi"));
    // The count covers the whole table, so no other unfinished purchase may exist yet. That is why
    // main calls this test near the beginning.
    Expect("it stays", "select count(*)::text from tblfatuirs where update_kodu='Y'", "1");
}

// The transport that names a carrier's invoice has posted what it cost: it waits until somebody says that both count.
static void FreightIsOwedOnce(TTypingUser& user)
{
    TSampleInvoice invoice;
    invoice.Line("STK-001", 1, 100);
    invoice.Totals(100, 120);
    const TSampleReceived received = Receive(invoice.root);
    // The transport must be there before the invoice is booked, under the purchase number that is
    // derived from the number of the e-invoice.
    Run(Sql("insert into tblnakliye (sube_kodu, nakliyeno, nakcarkod, nakfatno, entegrefkey) values"
            " (0, 'SEFER-7', '320100', %1, '11GD7')",
        PurchaseNumberFromEInvoiceId(received.number)));
    TEfaturaManager manager;
    // Without any posting the sum is null, which coalesce turns into the 0 expected first. The
    // same text is run again after the confirmation.
    const QString number = manager.EfaturaToFatura(received.envelope, received.key)->Ust.FatIrs_No,
                  owed = Sql(
                      "select trim_scale(coalesce(sum(alacak), 0))::text from tblcahar where belge_no=%1", number);
    CHECK(manager.Missing.contains("SEFER-7"));
    Expect("owed by the transport alone", owed, "0");
    user.told.clear();
    Open(number);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Totals();
    user.Totals();
    // The totals are asked for twice, but the transport may be mentioned only once.
    CHECK(user.told.filter("SEFER-7").size() == 1);
    user.Confirm();
    ProcessMessages();
    Expect("owed for both", owed, "120");
}

// Its printed copy is typed with a mistake in the number: that is asked once, before the first save.
static void ItsCopyIsTyped(TTypingUser& user)
{
    TSampleInvoice invoice;
    invoice.Line("STK-001", 7, 90);
    invoice.Totals(630, 756);
    const TSampleReceived received = Receive(invoice.root);
    CHECK(TEfaturaManager().EfaturaToFatura(received.envelope, received.key));
    // With 7 pieces the typed purchase equals the received one, 630 and with VAT 756, so the
    // number of the e-invoice must be mentioned once. With 8 it is another purchase and nothing is
    // asked.
    for (const auto& [quantity, asked] : {std::pair("7", 1), {"8", 0}}) {
        TGnlFatFrm::FormOlustur(nullptr, afAFat, nullptr);
        ProcessMessages();
        // Qt takes %10 as the place marker and leaves the last two zeros, so 7 gives
        // DMF202600000700 with its 15 places.
        user.Header(qPrintable(QString("DMF202600000%1000").arg(quantity)), "320100");
        user.Line("STK-001", quantity, "90");
        user.Totals();
        user.told.clear();
        user.Confirm();
        ProcessMessages();
        CHECK(user.told.filter(received.number).size() == asked);
        // The form in front is closed until none is left, so that the next round doesn't type into
        // a form of this one.
        while (user.Form())
            user.Form()->CloseForm(), ProcessMessages();
    }
}

int main()
{
    const TTwoCompanies companies;
    const SessionScope partner(companies.partner.get());
    TTypingUser user{*companies.partner};
    TAnswers clerk = user.Answers();
    // Says no to the window about goods that others have brought, except while sameGoods is set,
    // and leaves the other windows to the usual answers. Without it, waybills left over from one
    // test could be tied to the invoice of another.
    clerk.Form = [others = clerk.Form](TForm& window) {
        if (window.Name() != "SameGoodsForm" || sameGoods)
            return others(window);
        return window.ModalResult = mrNo, true;
    };
    const TPreparedAnswers answers(clerk);
    // The box of 12 pieces on STK-001 is what several tests calculate with. The purchase price of
    // 55 is there to show up if a card should ever win over the invoice.
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=12, alis_fiat1=55 where stok_kodu='STK-001'");
    FreightIsOwedOnce(user);
    LeaveIt(user);
    GoodsComeBack(user);
    ChangeThePrice(user);
    NameItsOrder(user);
    NameTheGoods(user);
    NameTheNextGoods(user);
    NameWhatBecameDearer(user);
    // Needs X1 and X2 from NameTheGoods, and expects that nobody has yet named X8 or X9.
    HisCodesAreLearned(user);
    NamesAreLearned(user);
    for (const char* inParts : {"E", "H"})
        GoodsHaveComeUnderTheWrongName(user, inParts);
    PutTheGoodsRight(user);
    // Follows PutTheGoodsRight for the box of 6 on STK-002, and comes before CountHisBoxes, which
    // takes that box off the card.
    PutTheGoodsOfAWaybillRight(user);
    CountHisBoxes(user);
    CountWhatIsInThem(user);
    DivideAndJoin(user);
    OweDollars(user);
    CountBoxesOnTheWaybill(user);
    HisCodeIsOneOfOurs(user);
    GoodsHaveCome(user);
    NoWaybillIsNamed(user);
    VatIsWithheldOfOneLine(user);
    // From here on STK-002 can't be entered without a size, so the tests that name it alone have
    // to come earlier.
    NameTheSize(user);
    CountTheSizes(user);
    ItsCopyIsTyped(user);
    return failures;
}
