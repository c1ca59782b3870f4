// An invoice whose lines were typed bills waybills: its goods are those that came with them.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/serials/serial_records.h"
#include "platform/database/test_database.h"

using TGoods = std::initializer_list<std::pair<const char*, double>>;
// Bill saves under kInvoice and Correct loads that same number, so Correct works only after a Bill
// in the same test case.
static const char *const kWaybill = "0000000000000W1", *const kInvoice = "0000000000000I1";

// Saves a waybill at 100 a piece, with both of its dates set to the given day. The last argument
// names invoices that billed the goods before they came; left empty, the waybill comes first. Tell
// runs only when Save has returned false.
static void Deliver(const char* number, const QDateTime& day, TGoods goods, const QStringList& invoices = {})
{
    TSampleDocument waybill(afAIrs);
    waybill.Head(number, "320001");
    waybill.fat.Ust.Tarih = waybill.fat.Ust.FiiliTarih = day;
    for (const auto& [stock, pieces] : goods)
        waybill.Line(stock, pieces, 100);
    waybill.fat.Waybills.AnsweredPapers = invoices;
    CHECK(waybill.Save() || waybill.Tell());
}

// The goods are typed as lines of their own and the waybills are merely named, so it is Save that
// has to bring the two together. An empty list makes an invoice that is saved before its goods
// came.
static void Bill(const QStringList& waybills, TGoods goods, double price = 100, double discount = 0)
{
    TSampleDocument invoice(afAFat);
    invoice.Head(kInvoice, "320001");
    for (const auto& [stock, pieces] : goods)
        invoice.Line(stock, pieces, price, discount);
    invoice.fat.Waybills.AnsweredPapers = waybills;
    CHECK(invoice.Save() || invoice.Tell());
}

// Loads the saved invoice, header before lines, lets the caller change it and saves it again. Line
// indexes in the change are those of the saved lines, which can differ from the typed ones:
// OrdersOfWaybills types one line and gets two back.
static void Correct(const std::function<void(TGnlFat&)>& change)
{
    TSampleDocument invoice(afAFat);
    CHECK(invoice.fat.BulVeGetir(afAFat, kInvoice, "320001", true, false, false) && invoice.fat.KalemleriGetir(false));
    change(invoice.fat);
    CHECK(invoice.Save() || invoice.Tell());
}

// The company may keep them in stock under the day of their waybill.
static void DayOfWaybill(const db::TestDatabase& database)
{
    // Reads the invoice's lines in the order of sira, each as its day and quantity: "20.11. 4" is
    // four pieces dated 20 November.
    const auto days = [](const char* step, const QString& expected) {
        Expect(step,
            "select string_agg(to_char(sthar_tarih,'DD.MM. ')||trim_scale(sthar_gcmik), ', ' order by sira) from "
            "tblsthar where sthar_ftirsip='2'",
            expected);
    };
    const QString today = Today().toString("dd.MM.");
    // With E the billed goods keep the day of the waybill, with H they take today's.
    for (const QString& day : {QString("20.11."), today}) {
        // Both passes save the same two numbers, so each needs a test case of its own.
        const db::TestCase alone(database);
        Database().run("update tblafatuprm set irs_tarihi_kalsin=$1", {day == today ? "H" : "E"});
        RefreshFatParams();
        Deliver(kWaybill, DateOf(2026, 11, 20), {{"STK-001", 4}});
        // STK-002 is not on the waybill, so its one piece bears today's date under either setting.
        Bill({kWaybill}, {{"STK-001", 4}, {"STK-002", 1}});
        days("typed", day + " 4, " + today + " 1");
        // Billing three of the four must not change the day that the line was given at first.
        Correct([](TGnlFat& fat) { fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 3; });
        days("corrected", day + " 3, " + today + " 1");
    }
}

// A waybill that came after the invoice has left the lots to that. With the goods that it no longer bills it gets
// them.
static void LotsOfWaybill(const db::TestDatabase& database)
{
    const db::TestCase alone(database);
    const auto lots = [](double pieces, const char* number = "L7") {
        return std::make_shared<TSeriListesi>(
            TSeriListesi{TSeri_Rec{.SeriNo = number, .Miktar = pieces, .GcKodu = 'G'}});
    };
    // Sums the pieces by kind of document and lot, and drops sums of zero. In the expected text 2
    // stands before the invoice's lots and 4 before the waybill's: "2 L7 3, 4 L7 2" is three on
    // the invoice and two on the waybill.
    const auto expect = [](const char* step, const char* expected) {
        Expect(step,
            "select string_agg(sthar_ftirsip||' '||seri_no||' '||trim_scale(pieces), ', ' order by sthar_ftirsip, "
            "seri_no) from "
            "(select sthar_ftirsip, seri_no, sum(miktar) pieces from tblseritra join tblsthar l on "
            "l.inckeyno=stra_inc group by 1, 2) lots where pieces<>0",
            expected);
    };
    const auto asked = [](char mark) {
        Database().run("update tblstsabit set giris_seri=$1 where stok_kodu='STK-003'", {std::string(1, mark)});
    };
    Bill({}, {{"STK-001", 2}, {"STK-003", 5}});
    // The invoice was saved without lots, so the mark is set only now, before the correction that
    // enters them.
    asked('E');
    Correct([&](TGnlFat& fat) { fat.FGnlKalemler.GetKalem(1)->Seriler = lots(5); });
    // Deliver gives its lines no lots, so the mark is taken off while the waybill is saved and put
    // back after it.
    asked('H');
    Deliver(kWaybill, Today(), {{"STK-003", 5}}, {kInvoice});
    asked('E');
    expect("billed", "2 L7 5");
    // Five came and three stay billed, so the other two of L7 pass to the waybill.
    Correct([&](TGnlFat& fat) {
        fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 3;
        fat.FGnlKalemler.GetKalem(1)->Seriler = lots(3);
    });
    expect("three of them are", "2 L7 3, 4 L7 2");
    // Only the invoice's three pieces change their lot; the two that the waybill got before stay
    // L7.
    Correct([&](TGnlFat& fat) { fat.FGnlKalemler.GetKalem(1)->Seriler = lots(3, "L8"); });
    expect("of another lot", "2 L8 3, 4 L7 2");
    // With the line gone its three pieces of L8 pass to the waybill as well, which then holds all
    // five.
    Correct([](TGnlFat& fat) { fat.FGnlKalemler.KalemSil(1); });
    expect("none is", "4 L7 2, 4 L8 3");
}

// Saves an order and a waybill under one and the same number. The waybill's line points to the
// order's by that number and by STra_SIPKONT, which is 1 on both, so the order has to be saved
// first.
static void OrderAndDeliver(const char* number, double ordered, double came, double price)
{
    TSampleDocument order(afASip), waybill(afAIrs);
    order.Head(number, "320001");
    order.Line("STK-001", ordered, price);
    order.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = 1;
    CHECK(order.Save() || order.Tell());
    waybill.Head(number, "320001");
    waybill.Line("STK-001", came, price);
    TGnlKalem& line = *waybill.fat.FGnlKalemler.SonKalem();
    line.STra_SIPNUM = number;
    line.STra_SIPKONT = 1;
    CHECK(waybill.Save() || waybill.Tell());
}

// Two orders of 20: one came whole, 15 of the other. A single line bills them, and is corrected beyond what came.
static void OrdersOfWaybills(const db::TestDatabase& database)
{
    const db::TestCase alone(database);
    // Checks two things after each step: the delivered quantity on each order, by order number,
    // and the quantities of the invoice's lines, by sira.
    const auto expect = [](const char* step, const char* delivered, const char* lines) {
        Expect(
            step, "select string_agg(trim_scale(firma_dovtut)::text, ' ' order by fisno) from tblsipatra", delivered);
        Expect(step,
            "select string_agg(trim_scale(sthar_gcmik)::text, ' ' order by sira) from tblsthar where sthar_ftirsip='2'",
            lines);
    };
    OrderAndDeliver("S00000000000001", 20, 20, 100);
    OrderAndDeliver("S00000000000002", 20, 15, 100);
    // The single line of 35 is divided by order into 15 and 20, the second order's part first.
    Bill({"S00000000000001", "S00000000000002"}, {{"STK-001", 35}}, 100, 10);
    expect("billed", "20 15", "15 20");
    // Ten per cent is taken from each part by itself: 150 of 1,500 and 200 of 2,000.
    Expect("the discount of each",
        "select string_agg(trim_scale(satisk1)::text, ' ' order by l.sira) from tblkalemdetay d join tblsthar l on "
        "l.inckeyno=d.refinckeyno and d.tablotipi=1 where l.sthar_ftirsip='2'",
        "150 200");
    // Index 1 is the line of 20 for the first order. Two pieces more than its waybill brought
    // raise that order's delivered quantity to 22.
    Correct([](TGnlFat& fat) { fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 22; });
    expect("two more came with the invoice", "22 15", "15 22");
    // Without the line the two extra pieces go, but the 20 of the waybill remain delivered on the
    // first order.
    Correct([](TGnlFat& fat) { fat.FGnlKalemler.KalemSil(1); });
    expect("one was billed", "20 15", "15");
}

// Ten pieces at 1.333 cost 13.33, though two orders of five have divided their line: 6.67 and 6.66.
static void CostsWhatItDid(const db::TestDatabase& database)
{
    const db::TestCase alone(database);
    for (const char* order : {"S00000000000001", "S00000000000002"})
        OrderAndDeliver(order, 5, 5, 1.333);
    Bill({"S00000000000001", "S00000000000002"}, {{"STK-001", 10}}, 1.333, 10);
    // The check stands before the save, so the second pass reads what the first one saved. A tenth
    // of 13.33 is 1.33, which leaves 12; VAT of 2.4 makes it 14.4.
    for (const char* step : {"billed", "saved again"}) {
        Expect(step,
            "select concat_ws(' ', trim_scale(bruttutar), trim_scale(sat_iskt), trim_scale(geneltoplam)) from "
            "tblfatuirs where ftirsip='2'",
            "13.33 1.33 14.4");
        Correct([](TGnlFat&) {});
    }
}

// His user was still asked when another one billed it.
static void BilledMeanwhile(const db::TestDatabase& database)
{
    const db::TestCase alone(database);
    Deliver(kWaybill, Today(), {{"STK-001", 4}});
    Bill({kWaybill}, {{"STK-001", 4}});
    TSampleDocument late(afAFat);
    late.Head("0000000000000I2", "320001");
    late.Line("STK-001", 4, 100);
    late.fat.Waybills.AnsweredPapers = {kWaybill};
    // The save has to fail and the message has to name the waybill, so that the user knows which
    // one is gone.
    CHECK(!late.Save() && late.errors.HataMesajiGetir().contains(kWaybill));
    // Counts the lines of all documents: four pieces show that neither the invoice nor the refused
    // one added the goods again.
    Expect("came once", "select trim_scale(sum(sthar_gcmik))::text from tblsthar", "4");
}

// The login needs the database and the scopes need the session, hence this order; they end in the
// reverse one. The number of failed checks is the exit code.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope purchases(1, 4);
    DayOfWaybill(database);
    LotsOfWaybill(database);
    OrdersOfWaybills(database);
    CostsWhatItDid(database);
    BilledMeanwhile(database);
    return failures;
}
