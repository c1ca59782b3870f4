// A waybill and an e-invoice that name nothing of each other bring the same goods. Whichever comes last asks the clerk.
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/incoming/tests/received_samples.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include "platform/ui/tests/form_check.h"

namespace {
// One paper of a scenario. The tables below fill it by position, so a new field belongs at the
// end. The kind decides in Enter() whether the paper is typed as a document or received as XML and
// then imported.
struct TPaper {
    enum { Typed, EWaybill, Invoice, TypedInvoice, OnPaper, Order } kind;  // TypedInvoice: for its e-invoice
    // Counts back from today and is independent of the order of entry: papers are entered in the
    // order of the list, so an older one may well come last.
    int daysAgo;
    // Stock code and pieces. A typed or billed piece costs 100, and an e-waybill names no price.
    std::vector<std::pair<const char*, double>> goods;
    bool isReturn = false;
    // Counts for typed papers alone. Enter() writes no warehouse into the XML of a received one.
    int warehouse = 1;
    bool elsewhere = false;  // in another branch
    int names = 0;           // of an invoice: the first, second ... typed waybill; below 0 the one that has this number
};
}

static THataForm errors;
// Papers that were not entered because their goods are in the other branch. The loop over the
// "elsewhere" cases sets it to 0 before each scenario and compares it afterwards.
static int refused = 0;
// Own numbers of the papers typed in the current scenario, orders and typed invoices included, in
// the order of entry. A positive TPaper::names counts from 1 in this list.
static QStringList typedNumbers;

// For the negative values of TPaper::names: -1 gives DMI2026000777776. A waybill and an invoice
// with the same value therefore agree on the number without knowing of each other.
static QString NumberOf(int waybill) { return "DMI2026000" + QString::number(777777 + waybill); }

// Types a paper by hand. "eInvoice" is the key of a received e-invoice to which the document is
// tied, 0 for none.
static void Type(const TPaper& paper, TAltFat kind, const QDate& day, int eInvoice = 0)
{
    // Goes on through all scenarios, so that a number isn't used twice even though Play() empties
    // the tables in between.
    static int count = 0;
    TSampleDocument typed(kind);
    typedNumbers += QString::number(++count).rightJustified(15, '0');
    typed.Head(qPrintable(typedNumbers.back()), "320100");
    // A negative value makes this the official number by which an invoice of the scenario names
    // the paper.
    if (paper.names < 0)
        typed.fat.Ust.Gib_Fatirs_No = NumberOf(paper.names);
    typed.fat.Ust.Tarih = typed.fat.Ust.OdemeTarihi = day.startOfDay();
    typed.fat.Ust.Tipi = paper.isReturn ? ftIade : ftAcik;
    typed.fat.Ust.Siparis_Test = typed.fat.Ust.FiiliTarih = typed.fat.Ust.Tarih;
    typed.fat.fFatnoLinkedEfatnoId = eInvoice;
    for (const auto& [stock, pieces] : paper.goods) {
        typed.Line(stock, pieces, 100);
        TGnlKalem& line = *typed.fat.FGnlKalemler.SonKalem();
        line.DEPO_KODU = int16_t(paper.warehouse);
        // The line has been added already, so the first line of an order gets 1, the second 2.
        // Lines of other kinds keep 0, which means that they belong to no order line.
        line.STra_SIPKONT = kind == afASip ? typed.fat.FGnlKalemler.KalemAdedi() : 0;
        line.STra_testar = typed.fat.Ust.Tarih;
        // Goods that go back carry a cost of 60, which differs from their price of 100.
        line.STra_IAF = line.KalemDetay.IadeMaliyeti = paper.isReturn ? 60 : 0;
    }
    // The clerk is asked before anything is saved. A text as the answer means that the document
    // must not be entered here, and then it stays unsaved and is counted.
    if (AskForSameGoodsByNow(typed.fat).isEmpty())
        CHECK(typed.Save() || typed.Tell());
    else
        refused++;
}

static void Enter(const TPaper& paper)
{
    const QDate day = QDate::currentDate().addDays(-paper.daysAgo);
    // Stays true for typed papers, since Type() checks for itself whether they could be saved.
    bool entered = true;
    if (paper.kind == TPaper::Typed || paper.kind == TPaper::Order || paper.kind == TPaper::OnPaper) {
        Type(paper, paper.kind == TPaper::Order ? afASip : paper.kind == TPaper::OnPaper ? afAFat : afAIrs, day);
    } else if (paper.kind == TPaper::EWaybill) {
        // Names stock, pieces and day only: neither an order nor an invoice, which is why the
        // goods have to be recognised by what they are.
        UblNode waybill = UblNode::Document(UblKind::DespatchAdvice).set("IssueDate", day);
        for (const auto& [stock, pieces] : paper.goods)
            waybill.add("DespatchLine")
                .set("Item/SellersItemIdentification/ID", stock)
                .setQuantity("DeliveredQuantity", pieces, "C62");
        const TIncomingImport waybills{errors, afAIrs, GetFatParam(afAIrs)};
        entered = bool(waybills.EirsaliyeToIrsaliye(
            Receive(waybill, paper.names ? NumberOf(paper.names) : QString()).envelope, -1, "320100", emfIrsMik));
    } else {
        TSampleInvoice invoice;
        invoice.root.set("IssueDate", day);
        if (paper.isReturn)
            invoice.root.set("InvoiceTypeCode", "IADE");
        // Pieces times 100, and 20 % VAT on top: ten lamps make 1000 and 1200 to pay.
        double total = 0;
        for (const auto& [stock, pieces] : paper.goods) {
            invoice.Line(stock, pieces, 100);
            total += 100 * pieces;
        }
        invoice.Totals(total, 1.2 * total);
        // A positive value needs a paper that was typed earlier in the same scenario, or the index
        // leaves the list. For 0 the text is made but not used.
        const QString named = paper.names > 0 ? typedNumbers[paper.names - 1] : NumberOf(paper.names);
        if (paper.names)
            invoice.root.add("DespatchDocumentReference").set("ID", named).set("IssueDate", day);
        const TSampleReceived received = Receive(invoice.root);
        // The reference goes into the table of references as well as into the XML, so that it can
        // be found both while the invoice is read and later, when its waybill comes.
        if (paper.names)
            edoc::Run("insert into tblefatdocref (efatmasinc, docrefid, docreftype, docrefdate) select inckeyno, $2, "
                      "'IRSALIYE', $3 from tblefatmas where efatinckeyno=$1",
                {received.key, named, day});
        // This e-invoice is received but not imported. The clerk types the purchase himself, and
        // the key ties the two together.
        if (paper.kind == TPaper::TypedInvoice)
            return Type(paper, afAFat, day, received.key);
        const TIncomingImport invoices{errors, afAFat, GetFatParam(afAFat)};
        entered = bool(invoices.EfaturaToFatura(received.envelope, received.key, {}, false));
    }
    const QString fault = errors.HataMesajiGetir();
    // Only a refusal that names the other branch is an expected one. Any other failure fails the
    // test, and so does a message about a paper that was entered.
    if (!entered && fault.contains("Kıyı"))
        refused++;
    else if (!entered || !fault.isEmpty())
        std::printf("%s\n", qPrintable(fault)), failures++;
    // Moves all rows of branch 0 in these tables, not just those of this paper. A paper from
    // elsewhere therefore has to be the first of its scenario.
    for (const char* table : {"tblfatuirs", "tblsthar", "tblefatura"})
        if (paper.elsewhere)
            Database().run(std::string("update ") + table + " set sube_kodu=8 where sube_kodu=0");
}

// In an empty company. "ticks" is what the clerk says in each window: "x " takes the first of its list, "=" what is
// proposed, nothing none of them; "-": no window opens.
static void Play(const char* what, const std::vector<TPaper>& papers, const QString& ticks)
{
    // The sums that are compared after a scenario run over whole tables, so nothing of the
    // scenario before may be left in them.
    for (const char* table :
        {"tblkalemdetay", "tblsthar", "tblfatuirs", "tblcahar", "tblbelgebaglanti", "tblsipatra", "tblsipamas"})
        Database().run(std::string("delete from ") + table);
    typedNumbers.clear();
    int asked = 0;
    // Plays the clerk for each window that opens, checks its layout on the way and counts it. The
    // count matters as much as the ticks: a window too many is a failure, too.
    const TPreparedAnswers clerk({.Form = [&](TForm& window) {
        auto* list = dynamic_cast<TCheckListBox*>(window.FindComponent("Belgeler"));
        for (const QString& fault : FormFaults(window))
            std::printf("%s\n", qPrintable(fault)), failures++;
        asked++;
        // With "=" the proposal stays as it is. Otherwise each entry is set from the character at
        // its place, and one past the end is unticked: "x" on a list of two ticks the first and
        // clears the second.
        for (int i = 0; !ticks.startsWith('=') && i < list->Items.Count(); i++)
            list->SetChecked(i, ticks.mid(i, 1) == "x");
        // OK is pressed in each scenario, also where nothing is ticked.
        window.Click(*dynamic_cast<TButton*>(window.FindComponent("TamamBtn")));
        if (ticks.isEmpty()) {
            // OK without a tick has to leave the window open. Only the button for "none of them"
            // says so explicitly.
            CHECK(!window.ModalResult);  // he may have forgotten to tick them
            window.Click(*dynamic_cast<TButton*>(window.FindComponent("HicbiriBtn")));
        }
        return true;
    }});
    for (const TPaper& paper : papers)
        Enter(paper);
    // "==" expects two windows, "-" none. Anything else, nothing and "xx" included, expects
    // exactly one.
    if (const int expected = ticks.startsWith('=') ? int(ticks.size()) : ticks != "-"; asked != expected)
        std::printf("%s: asked %d times instead of %d\n", what, asked, expected), failures++;
}

int main()
{
    const TTwoCompanies companies;
    // All papers are entered in the books of the partner, the buyer.
    const SessionScope partner(companies.partner.get());
    using enum decltype(TPaper::kind);
    const char *const lamp = "STK-001", *const desk = "STK-002";
    const struct {
        const char* what;
        std::vector<TPaper> papers;
        // A waybill that is waited on still has its goods in its own open lines. "a part is
        // billed" has a waybill of 10 and an invoice of 8: 10 lamps in stock, of which 2 wait. In
        // "none of them" both papers count, which makes 20, and all 10 of the waybill wait.
        const char* ticks;  // in the window: "x " the first, "=" as proposed, once for each window; nothing: none; "-":
                            // nobody asks
        const char* stock;  // lamps, those that wait on waybills, and desks
    } cases[] = {
        {"the waybill weeks before", {{Typed, 30, {{lamp, 10}}}, {Invoice, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"and after its day", {{Typed, 0, {{lamp, 10}}}, {Invoice, 30, {{lamp, 10}}}}, "=", "10 0 0"},
        {"another one since", {{Typed, 3, {{lamp, 10}}}, {Typed, 1, {{lamp, 5}}}, {Invoice, 0, {{lamp, 10}}}}, "=",
            "15 5 0"},
        {"of two deliveries", {{EWaybill, 3, {{lamp, 4}}}, {Typed, 1, {{lamp, 6}}}, {Invoice, 0, {{lamp, 10}}}}, "=",
            "10 0 0"},
        {"none of them", {{Typed, 1, {{lamp, 10}}}, {Invoice, 0, {{lamp, 10}}}}, "", "20 10 0"},
        {"the other one", {{Typed, 3, {{lamp, 10}}}, {Typed, 1, {{lamp, 10}}}, {Invoice, 0, {{lamp, 10}}}}, "x ",
            "20 10 0"},
        {"one came short", {{Typed, 1, {{lamp, 9}}}, {Invoice, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"a part is billed", {{Typed, 1, {{lamp, 10}}}, {Invoice, 0, {{lamp, 8}}}}, "=", "10 2 0"},
        {"and then the rest", {{Typed, 1, {{lamp, 10}}}, {Invoice, 0, {{lamp, 8}}}, {Invoice, 0, {{lamp, 2}}}},
            "==", "10 0 0"},
        {"desks without one", {{Typed, 1, {{lamp, 10}}}, {Invoice, 0, {{desk, 5}, {lamp, 10}}}}, "=", "10 0 5"},
        {"the invoice first", {{Invoice, 3, {{lamp, 10}}}, {EWaybill, 4, {{lamp, 10}}}}, "=", "10 0 0"},
        {"a typed waybill behind it", {{Invoice, 3, {{lamp, 10}}}, {Typed, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"more came than it bills", {{Invoice, 3, {{lamp, 8}}}, {Typed, 0, {{lamp, 10}}}}, "=", "10 2 0"},
        {"two invoices first", {{Invoice, 3, {{lamp, 4}}}, {Invoice, 2, {{lamp, 6}}}, {Typed, 0, {{lamp, 10}}}}, "=",
            "10 0 0"},
        {"they are others", {{Invoice, 3, {{lamp, 10}}}, {EWaybill, 0, {{lamp, 10}}}}, "", "20 10 0"},
        {"settled: nobody asks again",
            {{Typed, 2, {{lamp, 10}}}, {Invoice, 1, {{lamp, 10}}}, {Typed, 0, {{lamp, 10}}},
                {Invoice, 0, {{lamp, 10}}}},
            "==", "20 0 0"},
        {"typed for its e-invoice", {{Typed, 1, {{lamp, 10}}}, {TypedInvoice, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"without an e-invoice", {{Typed, 1, {{lamp, 10}}}, {OnPaper, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"on paper, and then the waybill", {{OnPaper, 0, {{lamp, 10}}}, {Typed, 3, {{lamp, 10}}}}, "=", "10 0 0"},
        {"one came short", {{OnPaper, 0, {{lamp, 10}}}, {Typed, 3, {{lamp, 9}}}}, "x", "10 0 0"},
        {"which has the day of the entry", {{OnPaper, 2, {{lamp, 10}}}, {Typed, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"bought each week without one",
            {{OnPaper, 14, {{lamp, 10}}}, {OnPaper, 7, {{lamp, 10}}}, {Typed, 0, {{lamp, 10}}}}, "-", "30 10 0"},
        {"typed, and then the waybill", {{TypedInvoice, 1, {{lamp, 10}}}, {Typed, 0, {{lamp, 10}}}}, "=", "10 0 0"},
        {"a return", {{Typed, 1, {{lamp, 2}}, true}, {Invoice, 0, {{lamp, 2}}, true}}, "=", "2 0 0"},
        {"a return is no delivery", {{Typed, 1, {{lamp, 2}}, true}, {Invoice, 0, {{lamp, 2}}}}, "-", "4 2 0"},
        {"in two warehouses", {{Typed, 1, {{lamp, 6}}, false, 2}, {Typed, 1, {{lamp, 4}}}, {Invoice, 0, {{lamp, 10}}}},
            "=", "10 0 0"},
        {"the first invoice keeps the second waybill, when another one names the first",
            {{Invoice, 3, {{lamp, 4}, {desk, 2}}}, {Typed, 1, {{lamp, 4}}}, {Typed, 1, {{lamp, 4}, {desk, 2}}},
                {Invoice, 1, {{lamp, 4}}, false, 1, false, 1}},
            "==", "8 0 2"},
        {"its number was mistyped", {{Typed, 1, {{lamp, 10}}}, {Invoice, 0, {{lamp, 10}}, false, 1, false, -1}}, "=",
            "10 0 0"},
        {"and it comes last", {{Invoice, 1, {{lamp, 10}}, false, 1, false, -1}, {Typed, 0, {{lamp, 10}}}}, "=",
            "10 0 0"},
        {"that of an e-waybill is right",
            {{EWaybill, 1, {{lamp, 10}}}, {Invoice, 0, {{lamp, 10}}, false, 1, false, -1}, {EWaybill, 0, {{lamp, 10}}}},
            "-", "30 20 0"},
        {"one of two invoices names it",
            {{Invoice, 3, {{lamp, 4}}, false, 1, false, -2}, {Invoice, 2, {{desk, 2}}},
                {EWaybill, 1, {{lamp, 4}, {desk, 2}}, false, 1, false, -2}},
            "=", "4 0 2"},
        {"and it is typed",
            {{Invoice, 3, {{lamp, 4}}, false, 1, false, -3}, {Invoice, 2, {{desk, 2}}},
                {Typed, 1, {{lamp, 4}, {desk, 2}}, false, 1, false, -3}},
            "=", "4 0 2"},
        {"another delivery", {{Typed, 1, {{lamp, 3}}}, {Invoice, 0, {{lamp, 10}}, false, 1, false, -1}}, "-", "13 3 0"},
    };
    for (const auto& [what, papers, ticks, stock] : cases) {
        Play(what, papers, ticks);
        // Adds up incoming rows only. Kind '4' is an open waybill, and coalesce turns a sum over
        // no rows into 0, so that the text has three numbers in any case.
        Expect(what,
            "select concat_ws(' ', trim_scale(coalesce(sum(sthar_gcmik) filter (where stok_kodu='STK-001'),0)), "
            "trim_scale(coalesce(sum(sthar_gcmik) filter (where stok_kodu='STK-001' and sthar_ftirsip='4'),0)), "
            "trim_scale(coalesce(sum(sthar_gcmik) filter (where stok_kodu='STK-002'),0))) from tblsthar where "
            "sthar_gckod='G'",
            stock);
    }

    // The invoice has put 10 lamps into warehouse 1. The waybill says that 4 of them lie in
    // warehouse 2, so 6 stay where they were and 4 move.
    Play("the waybill tells where", {{Invoice, 3, {{lamp, 10}}}, {Typed, 1, {{lamp, 4}}, false, 2}}, "=");
    Expect("the waybill tells where",
        "select string_agg(depo_kodu || ' ' || trim_scale(sthar_gcmik), ', ' order by depo_kodu) from tblsthar where "
        "sthar_gcmik > 0",
        "1 6, 2 4");

    Play("two invoices wait for more than has come",
        {{Invoice, 3, {{lamp, 10}}}, {Invoice, 2, {{lamp, 4}}}, {EWaybill, 1, {{lamp, 4}}}}, "xx");
    // Both invoices are ticked for a waybill of 4. The query adds up the invoice that the billed
    // waybill line points to: 4 means the one that bills just that, not the older one of 10.
    Expect("it goes to the one that bills just that",
        "select trim_scale(sum(sthar_gcmik))::text from tblsthar where sthar_ftirsip='2' and fisno in (select "
        "irsaliye_no from tblsthar where sthar_ftirsip='B')",
        "4");

    // Another branch has them: nobody enters them here, unless they are others
    Database().run("insert into tblsubeler (sube_kodu, isletme_kodu, unvan) values (8, 1, 'Kıyı')");
    // Papers that Enter() moves to branch 8 once they are entered, so that the next paper of the
    // scenario meets its goods there.
    const TPaper there{Typed, 3, {{lamp, 10}}, false, 1, true}, billedThere{Invoice, 3, {{lamp, 10}}, false, 1, true};
    const struct {
        const char* what;
        std::vector<TPaper> papers;
        const char* ticks;
        // 1 where the clerk ticks the paper of the other branch: the goods are the same, so they
        // must not be entered here again. 0 where he says that they are others, or where this
        // branch has a paper that fits.
        int refused;
    } elsewhere[] = {
        {"its waybill", {there, {Invoice, 0, {{lamp, 10}}}}, "x", 1},
        {"its waybill, and a typed invoice", {there, {TypedInvoice, 0, {{lamp, 10}}}}, "x", 1},
        {"its invoice", {billedThere, {EWaybill, 0, {{lamp, 10}}}}, "x", 1},
        {"its invoice, and a typed waybill", {billedThere, {Typed, 0, {{lamp, 10}}}}, "x", 1},
        {"others", {there, {Invoice, 0, {{lamp, 10}}}}, "", 0},
        {"those of this branch go first", {there, {Typed, 9, {{lamp, 10}}}, {Invoice, 0, {{lamp, 10}}}}, "=", 0},
    };
    for (const auto& [what, papers, ticks, expected] : elsewhere) {
        refused = 0;
        Play(what, papers, ticks);
        if (refused != expected)
            std::printf("%s elsewhere: refused %d times\n", what, refused), failures++;
    }
    // The scenarios below know a single branch again.
    Database().run("delete from tblsubeler where sube_kodu = 8");

    // Nor do they name the order. What it still waits for, and which lines have come for it
    const struct {
        const char* what;
        std::vector<TPaper> papers;
        // "open" is what the orders still wait for. "lines" has the pieces of each line and 1 if
        // it names an order. Of an invoice of 12 against an order of 10, 10 belong to the order
        // and 2 to none: "10 1, 2 0".
        const char *ticks, *open, *lines;
    } ordered[] = {
        {"by e-waybill", {{Order, 9, {{lamp, 10}}}, {EWaybill, 1, {{lamp, 10}}}}, "=", "0", "10 1"},
        {"by e-invoice", {{Order, 9, {{lamp, 10}}}, {Invoice, 1, {{lamp, 10}}}}, "=", "0", "10 1"},
        {"it was not for that", {{Order, 9, {{lamp, 10}}}, {Invoice, 1, {{lamp, 10}}}}, "", "10", "10 0"},
        {"a part of it", {{Order, 9, {{lamp, 10}}}, {EWaybill, 1, {{lamp, 4}}}}, "=", "6", "4 1"},
        {"more than was ordered", {{Order, 9, {{lamp, 10}}}, {Invoice, 1, {{lamp, 12}}}}, "=", "0", "10 1, 2 0"},
        {"of two orders", {{Order, 9, {{lamp, 4}}}, {Order, 8, {{lamp, 6}}}, {EWaybill, 1, {{lamp, 10}}}}, "=", "0",
            "4 1, 6 1"},
        {"the waybill has told it", {{Order, 9, {{lamp, 10}}}, {EWaybill, 2, {{lamp, 10}}}, {Invoice, 1, {{lamp, 10}}}},
            "==", "0", "10 1"},
        {"the rest came with the invoice",
            {{Order, 9, {{lamp, 10}}}, {EWaybill, 2, {{lamp, 4}}}, {Invoice, 1, {{lamp, 10}}}}, "===", "0", "4 1, 6 1"},
        {"more came than was billed before",
            {{Order, 9, {{lamp, 8}}}, {Invoice, 3, {{lamp, 1}}}, {EWaybill, 1, {{lamp, 2}}}}, "===", "6", "1 1, 1 1"},
        {"a part was billed before its waybill came",
            {{Order, 9, {{lamp, 20}, {desk, 5}}}, {Invoice, 2, {{lamp, 10}}}, {EWaybill, 1, {{lamp, 10}, {desk, 5}}}},
            "===", "10", "10 1, 5 1"},
    };
    for (const auto& [what, papers, ticks, open, lines] : ordered) {
        Play(what, papers, ticks);
        // firma_dovtut holds what has come of an order line, null if nothing has. An order of 20
        // lamps and 5 desks, of which 10 and 5 have come, leaves 25 - 15 = 10.
        Expect(what, "select trim_scale(sum(sthar_gcmik - coalesce(firma_dovtut, 0)))::text from tblsipatra", open);
        Expect(what,
            "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), (sthar_sipnum is not null)::int), ', ' order by "
            "sira) "
            "from tblsthar where sthar_gcmik > 0",
            lines);
    }

    // Its waybill names no price, and the order does
    Play("ordered for 100", {{Order, 9, {{lamp, 4}}}, {Order, 8, {{lamp, 6}}}, {EWaybill, 1, {{lamp, 10}}}}, "=");
    // The waybill's ten lamps are split over the two orders, and each part takes the price of its
    // own.
    Expect("ordered for 100",
        "select string_agg(concat_ws(' at ', trim_scale(sthar_gcmik), trim_scale(sthar_bf)), ', ' order by sira) from "
        "tblsthar where sthar_gcmik > 0",
        "4 at 100, 6 at 100");

    // The invoice has told it, and goes: its waybills have brought the goods all the same, each for its order
    const struct {
        const char* what;
        std::vector<TPaper> papers;
        // "4 of 10" is a waybill line of 4 whose order line asked for 10.
        const char *ticks, *lines;
    } gone[] = {
        {"two waybills for an order",
            {{Order, 9, {{lamp, 10}}}, {Invoice, 3, {{lamp, 10}}}, {EWaybill, 2, {{lamp, 4}}}, {Typed, 1, {{lamp, 6}}}},
            "===", "4 of 10, 6 of 10"},
        {"a waybill for two orders",
            {{Order, 9, {{lamp, 4}}}, {Order, 8, {{lamp, 6}}}, {Invoice, 3, {{lamp, 10}}}, {Typed, 1, {{lamp, 10}}}},
            "==", "4 of 4, 6 of 6"},
    };
    for (const auto& [what, papers, ticks, lines] : gone) {
        Play(what, papers, ticks);
        TSampleDocument invoice(afAFat);
        // Just one invoice was entered in each of these scenarios, so kind '2' finds it.
        CHECK(invoice.Load(qPrintable(Value("select fatirs_no from tblfatuirs where ftirsip='2'"))));
        // Unties the purchase from its e-invoice first. Cancelling one that is still tied can be
        // refused, as incoming_test shows.
        ReleaseEfaturaRecord(invoice.fat);
        CHECK(invoice.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || invoice.Tell());
        // The left join keeps lines without an order. Such a line would show its pieces alone, "4"
        // instead of "4 of 10", and so be noticed.
        Expect(what,
            "select string_agg(concat_ws(' of ', trim_scale(l.sthar_gcmik), trim_scale(o.sthar_gcmik)), ', ' order by "
            "l.sthar_gcmik) from tblsthar l left join tblsipatra o on o.fisno=l.sthar_sipnum and "
            "o.stra_sipkont=l.stra_sipkont",
            lines);
        // With the invoice gone the orders are still delivered in full.
        Expect(what, "select trim_scale(sum(sthar_gcmik - firma_dovtut))::text from tblsipatra", "0");
    }

    // Invoices that came first bill more than was ordered. The waybills after them bring it once, and keep what they
    // brought for the order when the invoices go
    const struct {
        const char* what;
        std::vector<TPaper> papers;
        // What has come for the order. Waybills of 1, 10 and 11 bring 22 lamps, but the order
        // asked for 6 and doesn't count more than that.
        const char *ticks, *delivered;
    } more[] = {
        {"an invoice for three waybills",
            {{Order, 9, {{lamp, 6}}}, {Invoice, 8, {{lamp, 22}}}, {EWaybill, 7, {{lamp, 1}}},
                {EWaybill, 6, {{lamp, 10}}}, {EWaybill, 5, {{lamp, 11}}}},
            "====", "6"},
        {"a waybill for two invoices",
            {{Order, 9, {{lamp, 12}}}, {Invoice, 8, {{lamp, 6}}}, {Invoice, 7, {{lamp, 19}}},
                {EWaybill, 6, {{lamp, 25}}}},
            "===", "12"},
    };
    for (const auto& [what, papers, ticks, delivered] : more) {
        Play(what, papers, ticks);
        const QString came = "select trim_scale(sum(firma_dovtut))::text from tblsipatra";
        Expect(what, came, delivered);
        // Cancels one invoice after the other until none is left, and the delivered quantity has
        // to stay the same after each of them, not just at the end.
        for (QString number; (number = Value("select fatirs_no from tblfatuirs where ftirsip='2'")) != "none";) {
            TSampleDocument invoice(afAFat);
            CHECK(invoice.Load(qPrintable(number)));
            ReleaseEfaturaRecord(invoice.fat);
            CHECK(invoice.fat.Iptal(nullptr, true, false, true, fiFromDorbex) || invoice.Tell());
            Expect(what, came, delivered);
        }
    }

    // Two mixed parcels, which hold two lamps and three desks each
    Database().run("update tblparam set karma_koli='E'");
    // Copies the card of the lamp under the code of the parcel. jsonb_populate_record changes just
    // the columns that the JSON names.
    for (const std::string table : {"tblstsabit", "tblstsabitek"})
        Database().run("insert into " + table + " select copy.* from " + table + " s, jsonb_populate_record(s, '"
            + (table == "tblstsabit" ? R"({"stok_kodu": "KOLI", "b_yedek7": 1})" : R"({"stok_kodu": "KOLI"})")
            + "') copy where s.stok_kodu='STK-001'");
    Database().run("insert into tblstokkoli (kolistok_kodu, bilesenstok_kodu, miktar, oran, bilesenozelfiyat) values "
                   "('KOLI', 'STK-001', 2, 25, 'E'), ('KOLI', 'STK-002', 3, 75, 'E')");
    // The tables were changed directly, so what the session keeps of the parameters is read again.
    RefreshParamQuery(PRM_STOK);
    NeededSession().ParamDoldur();
    const TPaper parcels{EWaybill, 1, {{"KOLI", 2}}}, bill{Invoice, 0, {{"KOLI", 2}}};
    // Two parcels hold 4 lamps and 6 desks. They count once whether the waybill or the invoice
    // comes first.
    for (const auto& papers : {std::vector{parcels, bill}, {bill, parcels}}) {
        Play("parcels", papers, "=");
        Expect("parcels",
            "select string_agg(stok_kodu || ' ' || goods, ', ' order by stok_kodu) from (select stok_kodu, "
            "trim_scale(sum(sthar_gcmik)) goods from tblsthar where sthar_gcmik > 0 group by 1) held",
            "STK-001 4, STK-002 6");
    }
    // The number of failures is the exit code, 0 when all agrees.
    return failures;
}
