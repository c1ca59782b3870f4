// Five lamps are there, and eight users deliver an order for four at once: no road that keeps to the stock gives more.
#include "module/core/session/tests/at_once.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "module/orders/engine/supply/automatic_waybills.h"

using TDelivery = std::function<void(const QString& order)>;

// A call loads the order into a document of its own, so no two users work on the same one. What
// convert returns is dropped, since being refused is normal here: the stock sum decides.
static TDelivery OnPage(bool (*convert)(TGnlFat& order, TFaturaDocNumber& next))
{
    return [=](const QString& number) {
        TSampleDocument order(afSSip);
        TFaturaDocNumber next(&order.errors);
        CHECK(order.Load(qPrintable(number)));
        convert(order.fat, next);
    };
}

static void InOneRun(const QString& order)
{
    TSampleRun run(afSIrs, "W00000000000001");
    // Begin and end are the same number, which narrows the run to one order.
    run.filter.OrderNoBegin = run.filter.OrderNoEnd = order;
    run.All();
}

static void Automatically(const QString& order)
{
    THataForm errors;
    // The order is named twice in one request, which must not deliver it twice.
    MakeAutomaticWaybills({.orders = {order, order}, .cutToStock = true}, errors);
}

// Buys five, orders 8 x 4 = 32, delivers them at once and then in turn. The sum must be exactly 5,
// as 4 + 1, so a lamp left behind fails the test just as one too many does.
static void GivesNoMore(const char* road, const TDelivery& deliver)
{
    TSampleDocument bought(afAIrs);
    bought.Head("A00000000000001", "320001");
    bought.Line("STK-001", 5, 60);
    CHECK(bought.Save() || bought.Tell());
    QStringList orders;
    for (int i = 1; i <= 8; i++) {
        orders += QString::number(i).rightJustified(15, '0');
        SaveOrder(orders.last(), "120001", {{"STK-001", 4, 100}});
    }
    AtOnce(8, [&](int user) { deliver(orders[user]); });
    // Orders already delivered are asked for again too, and must not add to the sum.
    for (const QString& order : orders)  // who was refused comes again
        deliver(order);
    Expect(road, "select trim_scale(sum(sthar_gcmik))::text from tblsthar where sthar_gckod='C'", "5");
    // The next road uses the same document numbers again.
    ForgetDocuments();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    Database().run("insert into tblmasraf (mkod,muhkod,aciklama) values ('NUMUNE','760-01-001','Numune');"
                   "update tblsfatuprm set sipte_stok_kont='E', eksi_bakiye_gosterim='H'");
    RefreshFatParams();
    GivesNoMore("many orders", InOneRun);
    GivesNoMore("automatic waybills", Automatically);
    GivesNoMore("order page", OnPage([](TGnlFat& order, TFaturaDocNumber& next) {
        TXQuery q;
        return order.Sip_IrsFat(afSFat, "F1", &next, Today(), {}, q, true);
    }));
    GivesNoMore("another warehouse", OnPage([](TGnlFat& order, TFaturaDocNumber& next) {
        order.Ust.Cari.Kod = "000000000000000";
        // One line is enough, as the orders were saved with one.
        order.FGnlKalemler.IlkKalem()->Gir_Depo_Kodu = 2;
        return order.Sip_DepTrans(afLokalDepo, "L1", &next, Today(), {}, true);
    }));
    GivesNoMore("expense", OnPage([](TGnlFat& order, TFaturaDocNumber& next) {
        order.Ust.CikisYeri = 'M';
        // NUMUNE is the row main put into tblmasraf; header and line both name it.
        order.Ust.Cari.Kod = order.FGnlKalemler.IlkKalem()->Ekalan = "NUMUNE";
        order.Ust.AmbHarTur = 'C';
        return order.Sip_Ambar(afAmbarC, "M1", &next, Today(), {}, true);
    }));
    return failures;
}
