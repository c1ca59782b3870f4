#include "module/entry/demo_documents.h"
#include "module/banking/engine/cheques/demo_slips.h"
#include "module/banking/engine/transfers/demo_transfers.h"
#include "module/conditions/variants/configuration.h"
#include "module/core/format/calendar.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/risk.h"
#include "module/entry/demo_document.h"
#include "module/entry/demo_vouchers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/mrp/engine/run/mrp_process.h"
#include "module/mrp/engine/schedule/mrp_transfer.h"

namespace {
constexpr int secondBranch = 5;

class TDemoTrade {
public:
    void GoBack(int days)  // not into last year: its books may be closed, and reports begin with this one
    {
        day = std::max(Today().addDays(-days), LocalizationConvert::GetFirstDayDateofYear(Today()));
    }
    TDemoKey Enter(
        TAltFat kind, const char* customer, TDemoLines lines, TDemoTerms terms = TDemoTerms::Plain, int due = 10);
    // The rest, or a first share; each unit may cost more than was agreed.
    TDemoKey Deliver(const TDemoKey& order, TAltFat kind, double share = 1, double dearer = 0);
    void Invoice(const TDemoKey& waybill);
    TDemoKey Agree(const TDemoKey& source, TAltFat kind);  // a request becomes an offer, an offer an order
    TDemoKey NextKey(TAltFat kind, const TCariKodu& customer);
private:
    QDateTime day;
    std::map<TAltFat, int> counts;
};

TDemoKey TDemoTrade::NextKey(TAltFat kind, const TCariKodu& customer)
{
    static const std::map<TAltFat, QChar> series{{afSFat, 'F'}, {afAFat, 'G'}, {afSIrs, 'R'}, {afAIrs, 'T'},
        {afSSip, 'M'}, {afASip, 'S'}, {afAlTalep, 'A'}, {afSatTalep, 'B'}, {afSatTeklif, 'K'}};
    return {kind, series.at(kind) + QString::number(++counts[kind]).rightJustified(14, '0'), customer};
}

TDemoKey TDemoTrade::Enter(TAltFat kind, const char* customer, TDemoLines lines, TDemoTerms terms, int due)
{
    const TDemoKey key = NextKey(kind, customer);
    TDemoDocument document(kind);
    document.Begin(key, day, terms, due);
    if (kind == afSSip)
        document.fat.Ust.KulTanimSahaJson =
            QString(R"({"MUSTERIREF_6": "SA-%1", "KANAL_6": "Mağaza"})").arg(100 + counts[kind]);
    for (const TDemoLine& line : lines)
        document.AddLine(line);
    document.Save(terms);
    return key;
}

TDemoKey TDemoTrade::Deliver(const TDemoKey& order, TAltFat kind, double share, double dearer)
{
    const TDemoKey key = NextKey(kind, order.customer);
    {
        TDemoDocument source(order.kind);
        source.Load(order);
        for (const TGnlKalemPtr& line : source.fat.FGnlKalemler.KlmList())
            line->STra_GCMIK *= share;
        source.Need(source.fat.Sip_IrsFat(kind, key.number, &source.number, day, {}, source.q, false));
    }
    TDemoDocument made(kind);  // unfinished until its totals are confirmed
    made.Load(key);
    for (const TGnlKalemPtr& line : made.fat.FGnlKalemler.KlmList())
        line->STra_BF = line->Yed_Bf += dearer;
    made.Save();
    return key;
}

void TDemoTrade::Invoice(const TDemoKey& waybill)
{
    TDemoKey key = NextKey(waybill.kind == afSIrs ? afSFat : afAFat, waybill.customer);
    TDemoDocument source(waybill.kind);
    source.Load(waybill);
    const ProgramScope program(KindProgram(key.kind));
    source.Need(source.fat.Irs_Fat(key.number, key.kind, &source.number, day, day, true, 0));
}

TDemoKey TDemoTrade::Agree(const TDemoKey& source, TAltFat kind)
{
    const TDemoKey key = NextKey(kind, source.customer);
    TDemoDocument document(source.kind);
    document.Load(source);
    document.Need(document.fat.TalepTeklifDonustur(kind, key.number, &document.number, day, {}, false));
    return key;
}

constexpr const char *firstCustomer = "120001", *secondCustomer = "120002", *supplier = "320001";
constexpr const char *lamp = "STK-001", *chair = "STK-002", *oil = "STK-003", *freight = "STK-004", *flour = "STK-005";

// Goods are bought and sold from the shelf, and some come back. Purchase prices rise from round to round.
void TradeFromStock(TDemoTrade& trade, int daysAgo, int round)
{
    trade.GoBack(daysAgo);
    trade.Enter(afAFat, supplier,
        {{lamp, 120, 60.0 + 2 * round}, {chair, 60, 160.0 + 5 * round}, {oil, 150, 52.0 + round}, {flour, 500, 6.5}},
        round == 2 ? TDemoTerms::ByCard : TDemoTerms::Plain);
    trade.GoBack(daysAgo - 2);
    trade.Enter(afSFat, firstCustomer, {{lamp, 20.0 + 5 * round, 100, 10}, {chair, 8, 250}, {oil, 30, 80}});
    trade.GoBack(daysAgo - 4);
    trade.Enter(afSFat, secondCustomer, {{oil, 48.0 + 12 * round, 80, 5}, {flour, 300, 10}, {freight, 1, 250}});
    trade.GoBack(daysAgo - 6);
    trade.Enter(afSFat, firstCustomer, {{chair, 20.0 + round, 250}}, TDemoTerms::Withheld);
    trade.GoBack(daysAgo - 7);
    trade.Enter(afAFat, firstCustomer, {{lamp, 2.0 + round, 90, 0, 60.0 + 2 * round}}, TDemoTerms::Return);
    trade.Enter(afSFat, supplier, {{chair, 2, 160.0 + 5 * round}}, TDemoTerms::Return);
}

// Orders are delivered in parts. The last round leaves some of them open, and waybills that wait for their invoices.
void TradeByOrder(TDemoTrade& trade, int daysAgo, bool last)
{
    trade.GoBack(daysAgo);
    const TDemoKey bought = trade.Enter(afASip, supplier, {{lamp, 40, 62}, {chair, 20, 165}});
    const TDemoKey large = trade.Enter(afSSip, firstCustomer, {{lamp, 40, 100, 10}, {chair, 12, 250}});
    const TDemoKey small = trade.Enter(afSSip, secondCustomer, {{lamp, 10, 100}, {oil, 24, 80}});
    trade.GoBack(daysAgo - 3);
    trade.Invoice(trade.Deliver(bought, afAIrs, 0.5, last ? 3 : 0));
    trade.Invoice(trade.Deliver(large, afSIrs, last ? 0.25 : 0.5));
    trade.GoBack(daysAgo - 6);
    const TDemoKey received = trade.Deliver(bought, afAIrs, last ? 0.75 : 1);
    const TDemoKey sent = trade.Deliver(large, afSIrs, last ? 0.75 : 1);
    if (last)
        return;
    trade.GoBack(daysAgo - 8);
    trade.Invoice(received);
    trade.Invoice(sent);
    trade.Deliver(small, afSFat);
}

// One order is on a dispatch order, ready to be loaded; one waits for its dispatch, and one for its approval.
void PrepareShipping(TDemoTrade& trade)
{
    trade.GoBack(4);
    const TDemoKey ready = trade.Enter(afSSip, firstCustomer, {{chair, 6, 250}, {flour, 200, 10}});
    trade.Enter(afSSip, secondCustomer, {{.stock = oil, .quantity = 36, .price = 80, .free = 3}, {flour, 100, 10}});
    trade.Enter(afSSip, secondCustomer, {{chair, 30, 240}}, TDemoTerms::Unapproved);
    DispatchOrder(ready.number);
}

// Today's orders wait for the bulk runs: two that merge, lines to be ordered from the supplier, and an order of the
// second branch whose goods leave from here.
void OrdersForTheRuns(TDemoTrade& trade)
{
    trade.GoBack(0);
    trade.Enter(afSSip, secondCustomer, {{lamp, 6, 100}, {flour, 50, 10}});
    // Not the last one: all branches share the numbers, and the head office must be offered a free one.
    if (Database().run("select 1 from tblsubeler where sube_kodu=$1", {std::to_string(secondBranch)})->rows()) {
        const BranchScope there(secondBranch);
        trade.Enter(afSSip, "120500", {{.stock = lamp, .quantity = 8, .price = 100, .shippedFrom = 1}});
    }
    trade.Enter(afSSip, secondCustomer,
        {{.stock = chair, .quantity = 30, .price = 250, .supplier = supplier},
            {.stock = oil, .quantity = 12, .price = 80, .supplier = supplier}});
    trade.Enter(afASip, supplier, {{oil, 60, 54}, {flour, 200, 6.5}});
}

// One sale goes the whole way from request to invoice, and one invoice lies in the archive of deleted documents.
// Waybills of two customers wait for their invoices.
void WaybillsForTheRun(TDemoTrade& trade)
{
    trade.GoBack(0);
    trade.NextKey(afSIrs, firstCustomer);  // that of the first truck
    const TDemoKey request = trade.Enter(afSatTalep, firstCustomer, {{lamp, 5, 100}, {oil, 10, 80}});
    const TDemoKey order = trade.Agree(trade.Agree(request, afSatTeklif), afSSip);
    const TDemoKey shipped = trade.NextKey(afSIrs, firstCustomer);
    ShipWholeOrder(order.number, shipped.number);
    trade.Invoice(shipped);

    TDemoDocument mistaken(afSFat);
    mistaken.Load(trade.Enter(afSFat, secondCustomer, {{flour, 25, 10}}));
    mistaken.Need(mistaken.fat.Iptal(&mistaken.number, true, false, false, fiFromDorbex));

    trade.Enter(afSIrs, firstCustomer, {{lamp, 4, 100}, {flour, 40, 10}});
    trade.Enter(afSIrs, firstCustomer, {{lamp, 6, 100}, {oil, 5, 80}}, TDemoTerms::OfDealer);
    trade.Enter(afSIrs, secondCustomer, {{.stock = freight, .quantity = 2, .price = 253.8, .dollars = 6}});
    trade.Enter(afAIrs, "320011", {{.stock = freight, .quantity = 10, .price = 169.2, .dollars = 4}});
}

// A customer has configured what stands in this line.
void Configure(const TDemoKey& order, const char* stock, const char* draft)
{
    const auto line = Database().run("select inckeyno, (select configmas_id from configmas where taslak_kodu = $3)"
                                     " from sipatra where fisno = $1 and stok_kodu = $2 and sthar_ftirsip = '6'",
        {order.number.toStdString(), stock, draft});
    const auto whole = [&](size_t column) {
        return QString::fromStdString(std::string(*line->text(0, column))).toInt();
    };
    SaveConfigDocumentLink(order.kind, whole(0), whole(1));
}

// The work orders that are under way make the desks of this order.
void ProduceFor(const TDemoKey& order)
{
    for (const std::string table : {"isemri", "uakisemrirhb"})
        Database().run("update tbl" + table
                + " set siparis_no = $1, sipkont = 1 where isemrino in ('000000000000001', '000000000000002')",
            {order.number.toStdString()});
}

// Material for the first weeks of the schedule is there or on its way; customers want desks in the weeks to come.
void OrdersForThePlan(TDemoTrade& trade)
{
    trade.GoBack(0);
    trade.Enter(afAFat, supplier,
        {{"LVH-001", 90, 240}, {"LVH-002", 40, 310}, {"PRF-001", 420, 95}, {"BOY-001", 15, 180}, {"VDA-001", 160, 12},
            {"VDA-002", 100, 15}, {"MAS-001", 12, 2600}});
    const auto order = [&](TAltFat kind, const char* customer, int due, TDemoLines lines) {
        return trade.Enter(kind, customer, lines, TDemoTerms::Plain, due);
    };
    order(afASip, supplier, 9, {{"LVH-001", 75, 240}});
    order(afASip, "320011", 16, {{"PRF-001", 300, 95}});
    ProduceFor(order(afSSip, firstCustomer, 8, {{"MAS-001", 24, 4200}}));
    order(afSSip, firstCustomer, 24, {{"MAS-001", 36, 4200}, {"MAS-002", 5, 9800}});
    order(afSSip, secondCustomer, 33, {{"MAS-001", 12, 4200}, {"MAS-002", 3, 9800}});
    const TDemoKey configured = order(afSSip, secondCustomer, 19, {{"MAS-001", 2, 4400}, {"KONFIG", 1, 11500}});
    Configure(configured, "MAS-001", "LAMBALI");
    Configure(configured, "KONFIG", "TOPLANTI");
}

// What the planner made of orders and forecasts: half a year of the schedule, and eight weeks of it for the materials.
void PlanDesks()
{
    const QDate monday = Today().date().addDays(1 - Today().date().dayOfWeek());
    mps::TMPSEngine schedule(
        {.StartDate = monday, .EndDate = monday.addDays(26 * 7 - 1), .ForecastID = 1, .Taslak = true},
        {{"MAS-001"}, {"MAS-002"}});
    schedule.ProcessAllMPS();
    std::vector<TStockKey> desks;
    for (const auto& [desk, line] : schedule.StockList())
        desks.push_back(desk);
    schedule.SaveMPS(desks);
    mps::TMRPTransfer({.StartDate = monday, .EndDate = monday.addDays(8 * 7 - 1)}).SaveTransfer();
}

// What has to be ordered and produced for the desks. The run has transactions of its own.
void PlanMaterials()
{
    TMRPProcessOptions materials = TMRPProcessOptions::Load();
    materials.BasTar = Today().date().addDays(1 - Today().date().dayOfWeek());
    materials.DetayliRapor = materials.BakKont = materials.MamKont = true;
    materials.SipKont = materials.TalepKontrol = materials.IsEmKontrolCB = true;
    TMRP1Process(materials).Calistir();
}

// Requests that wait for their offers, and an offer that waits for its order.
void AskAndOffer(TDemoTrade& trade)
{
    trade.GoBack(4);
    trade.Enter(afAlTalep, supplier, {{lamp, 60, 62}, {chair, 24, 165}});
    trade.Enter(afAlTalep, supplier, {{oil, 120, 54}});
    trade.Enter(afSatTalep, secondCustomer, {{chair, 16, 250}, {oil, 36, 80}});
    trade.Enter(afSatTeklif, firstCustomer, {{lamp, 25, 100, 10}, {chair, 6, 250}});
}
}

void AddDemoDocuments(TDemoExtent extent)
{
    if (NeededSession().Login().company != "demo" || NeededSession().Branch() != 0)
        return;
    db::Transaction whole(Database());
    // Whoever comes second waits here, and then finds the row.
    const bool first = Database()
                           .run("insert into korvan.schema_files values ('demo', 'documents') on conflict do nothing")
                           ->affected();
    if (first && !Database().run("select 1 from tblfatuirs union all select 1 from tblsipamas limit 1")->rows()) {
        const AdministratorScope anyUser;
        const MailScope noMail(false);
        const NoDialogScope noQuestions;
        TDemoTrade trade;
        TradeFromStock(trade, 60, 0);
        TradeByOrder(trade, 50, false);
        TradeFromStock(trade, 38, 1);
        TradeByOrder(trade, 18, true);
        TradeFromStock(trade, 7, 2);
        AskAndOffer(trade);
        if (extent >= TDemoExtent::WithWaitingOrders) {
            PrepareShipping(trade);
            AddDemoLoadings();
            OrdersForTheRuns(trade);
            AddDemoTransfers();
            AddDemoSlips();
            AddDemoVouchers();
            AddDemoWarehouse();
        }
        if (extent >= TDemoExtent::WithWaitingWaybills) {
            WaybillsForTheRun(trade);
            AddDemoDepots();
            trade.GoBack(6);  // the freight of the last purchases, which can be spread over them
            trade.Enter(afAFat, "320300", {{"HIZ-001", 1, 1800}});
            trade.Enter(afAFat, "320001", {{"YDK-RULMAN", 12, 45}, {"YDK-KAYIS", 3, 210}});
            trade.Enter(afAFat, "320001", {{"HIZ-BAKIM", 1, 2500}});  // an expense of the maintenance order
        }
        if (extent == TDemoExtent::WithPlannedOrders) {
            OrdersForThePlan(trade);
            PlanDesks();
            Database().run("insert into korvan.schema_files values ('demo', 'plan waits')");
        }
    }
    whole.commit();
    const auto noted = [](const char* step) {
        return Database()
                   .run("select 1 from korvan.schema_files where (company, file) = ('demo', $1)", {std::string(step)})
                   ->rows()
            > 0;
    };
    if (!noted("plan waits") || noted("plan made"))
        return;
    PlanMaterials();  // also after a program that was ended in it
    Database().run("insert into korvan.schema_files values ('demo', 'plan made') on conflict do nothing");
}
