/*
 * Fills the lines of a schedule engine from the database: limits and lot sizes, free stock, goods
 * that have left or were made, customers' orders, forecasts and the saved schedule. LoadSchedule
 * is the way in; it notes the last stock movement and runs one TLoading, whose Load calls the
 * readers in a fixed order. A reader asks for its stocks in one query, turns quantities into the
 * unit of the schedule and adds them to the lines that LinesOf names for a stock. The readers
 * share state: deliveries gather in Gone until the forecasts are there, and production gathers in
 * made until the saved plan is there.
 */
#include "module/mrp/engine/schedule/loading.h"
#include "module/mrp/engine/schedule/planned_stocks.h"
#include "module/core/sql/approved.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/document_lines.h"
#include "module/mrp/rules/params/plants.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/production/parameters.h"
#include "module/mrp/rules/schedule/delivered.h"
#include "module/mrp/rules/schedule/forecasts.h"
#include "module/mrp/rules/schedule/order_terms.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/database/snapshot.h"

namespace mps {

// Letters of the rows that are read here:  sthar_ftirsip  '1' sales invoice, '3' sales waybill, '6' customer's order
//                                          sthar_gckod    'C' goods that go out
//                                          sthar_htur     of an order 'K': closed
//                                          c_yedek6       of an order 'K': firm
namespace {
// Serves one load. It keeps references to the engine and to the caller's options, so both must
// outlive it. The readers add to what the lines hold, so a second Load on the same lines would
// count everything twice.
class TLoading {
public:
    TLoading(TMPSEngine& pEngine, const TLoadOptions& pOptions, const std::vector<TMPSKod>& StockList)
        : engine(pEngine), wanted(pOptions), options(pOptions.Schedule), stocks(engine, options, par, StockList)
    {}
    void Load();

private:
    void SetParams();
    void ReadBalances(const SqlPiece& places);
    void ReadMovements(const SqlPiece& places);
    db::Bound TakenByCustomers(const SqlPiece& places) const;
    db::Bound MadeSinceSaved(const SqlPiece& places) const;
    void ReadOrders();
    void ReadForecasts();
    void ReadSavedSchedule();
    void TakeOffWhatWasMade();

    TStockKey Stock(TRowReader& row) const;                               // in its next two columns
    double InUnit(TStockKey stock, double quantity, int unit = 1) const;  // of the schedule
    SqlPiece OrderField(int field) const;
    SqlPiece OrderCondition() const;
    SqlPiece ReservedForOrder() const;
    TOrderItem OrderOf(TStockKey stock, TRowReader& row);
    void AddOrder(TStockItem& line, const TOrderItem& order, double delivered) const;

    // Members are initialised in the order in which they stand here. The constructor hands engine,
    // options and par to stocks, so stocks must stay below them, and options below nothing that is
    // built from it.
    TMPSEngine& engine;
    const TLoadOptions& wanted;
    const TMPSOptions& options;
    const TMrpPar par = InitMrpPar();
    // The forecast loses what was delivered of orders (AddOrder), in the place of what has left the depots.
    const bool deductsDeliveries = par.MusteriSipTesMiktariTahminlemeMiktarlarindanDusulsun;
    // False when the lines are groups: a line then gathers several stocks, takes no limits from
    // SetParams and keeps the saved plan per stock in DistributedStokDict.
    const bool byStock = options.KumuleTip == ktStokKodu;
    TPlannedStocks stocks;
    std::unordered_map<TStockItem*, double> made;  // by production, of what the saved schedule plans
};
}

// The depots of production that are not locked; all of the branch when production has none of its own. A company that
// keeps no depots has its stock in depot 0.
static SqlPiece ProductionDepots()
{
    const TMRPSubeDepoParams places = TMRPPlants::Load().OfAll();
    // One row with depot 0 stands for a whole branch. The movement queries join on "depo_kodu in
    // (0, h.depo_kodu)", so such a row matches a movement whatever its depot is. Without branches
    // of production the session's own branch is taken.
    if (NeededSession().Company().LocalDepo != 'E')
        return {"select sube_kodu, 0 as depo_kodu, '' as depo_ismi from tblsubeler where "
            + (places.branches.empty() ? QString("sube_kodu = k_sube()") : places.SubeListSQL("sube_kodu").text)};
    return {"select sube_kodu, depo_kodu, depo_ismi from tblstokdp where coalesce(depo_kilitle, 'H') <> 'E' and "
        + places.Condition("sube_kodu", "depo_kodu").text};
}

SqlPiece OrdersToServe(const QString& lines)
{
    // The branch test is an "or" and needs its own brackets; without them the approval would bind
    // to the plants' condition alone, and orders of the own branch would pass unapproved.
    const QString branch = lines + ".sube_kodu";
    return {'(' + branch + " in (-1, k_sube()) or "
        + TMRPPlants::Load().OfAll().Condition(branch, lines + ".depo_kodu").text + ") and "
        + Approved(lines.toUtf8()).text};
}

SqlPiece OrdersDue(const QString& lines, const TLoadOptions& options)
{
    // An order is due on irsaliye_tarih, or on sthar_testar where that is null. ReadOrders uses
    // the same rule for load_day.
    const SqlPiece line{lines}, due{QString("coalesce(%1.irsaliye_tarih, %1.sthar_testar)").arg(lines)};
    const QDate first = options.Schedule.StartDate;
    // An order from before the first day still counts while it is open: not closed, and more
    // ordered than delivered. With a start on 1 June, an order of 100 due on 20 May with 60
    // delivered is taken, unless 20 May lies before the day that AcikBelgeBaslangici gives. A
    // transfer that starts in the future takes no late ones.
    const SqlPiece late{options.Transfer && first > Today().date()
            ? QString("false")
            : Sql("%1 >= %2 and coalesce(%3.sthar_htur, 'H') <> 'K' and coalesce(%3.sthar_gcmik, 0) > %4", due,
                AcikBelgeBaslangici(first, Today().date()).startOfDay(), line, DeliveredOf(lines))};
    // Between the first and last day closed and fully delivered orders come too, since AddOrder
    // may need their deliveries for the forecast. OrderOf sees to it that they add no demand.
    return {Sql("%1 <= %2 and (%1 >= %3 or %4)", due, options.Schedule.EndDate.startOfDay(), first.startOfDay(), late)};
}

void TLoading::Load()
{
    // The order matters. ReadMovements and ReadOrders fill Gone and ReadForecasts brings the
    // forecast, all before DeductDeliveredFromForecast. TakeOffWhatWasMade needs both made and the
    // saved plan. UpdateATP comes last, when stock, orders, forecast and the remaining plan of the
    // line are final.
    SetParams();
    const SqlPiece places = ProductionDepots();
    ReadBalances(places);
    ReadMovements(places);
    ReadOrders();
    ReadForecasts();
    ReadSavedSchedule();
    TakeOffWhatWasMade();
    for (auto& [key, line] : engine.StockList()) {
        if (wanted.Transfer)  // also what makes nothing: who has ordered it gets what lies there
            line.MPSExist = true;
        DeductDeliveredFromForecast(line);
        UpdateATP(line);
    }
}

// It lies in the depots already. 60 were planned for May and 40 for June, and 70 were made since: 30 are left, in June.
void TLoading::TakeOffWhatWasMade()
{
    // quantity is a reference into made and runs down from period to period, so Periods must be in
    // order of time. What is left after the last period is dropped. A group has one sum, so what
    // was made of one of its stocks lowers the plan of the group as a whole.
    for (auto& [line, quantity] : made)
        for (TPeriodItem& period : line->Periods) {
            const double ready = std::min(quantity, period.MPS);
            period.MPS -= ready;
            quantity -= ready;
        }
}

TStockKey TLoading::Stock(TRowReader& row) const
{
    // Reading moves the row on by a column, so the variant must be read after the stock code. The
    // queries that use this select stok_kodu and yapkod first, and it must run before other reads
    // by position.
    const TTextId stock = row.Code(engine.Ids);
    return {stock, row.Code(engine.Ids)};
}

double TLoading::InUnit(TStockKey stock, double quantity, int unit) const
{
    // Units are kept by stock code alone, so the variants of a stock share them. Quantities are
    // taken to be in unit 1 unless the caller says otherwise, as ReadSavedSchedule does.
    return OlcuBirimiCevir(engine.OlcuBirimleri.at(stock.stock), unit, options.OlcuBr, quantity);
}

// A group has neither lots nor limits.
void TLoading::SetParams()
{
    if (!byStock)
        return;
    for (auto& [key, line] : engine.StockList()) {
        const auto limit = [&](double TCariStokRecord::*which) {
            return InUnit(key, stocks.records.Limit(key, which, options.StartDate));
        };
        TMPSParams& params = line.Params;
        params.MinStock = line.AsgariLimit = limit(&TCariStokRecord::ASGARI_STOK);
        // Without the setting the maximum is 0, whatever the stock's record says.
        params.MaxStock = par.AUPMiktariHesaplanirkenAzamiStokDikkateAlinsin ? limit(&TCariStokRecord::AZAMI_STOK) : 0;
        // A stock without a record in force keeps the lot size, minimum order and priority that
        // its line came with; the limits above are set regardless.
        const TCariStokRecord* own = stocks.terms.InForce(key);
        if (!own)
            continue;
        params.UseLotSize = own->SIPARIS_POLITIKA != 'K';
        params.LotSize = InUnit(key, own->LOT_SIZE);
        // A lot size that is in use may not stay 0. The test follows the conversion, so the 1 is
        // one unit of the schedule and not of the stock.
        if (params.UseLotSize && params.LotSize == 0)
            params.LotSize = 1;
        params.MinOrderQuantity = InUnit(key, own->MINSIPARISMIKTARI);
        line.StokPlanlamaOncelik = own->ONCELIK;
    }
}

// ---- What is there

// What is free in each depot, as:   there  reserved
//    in stock                          100
//    made after the last day           -30              the schedule ends before it
//    reserved by work orders                       20   25, of which 5 are used; not for an order that is planned here
//                                       70         20   50 are free
void TLoading::ReadBalances(const SqlPiece& places)
{
    // Reservation and order must meet once. With 100 in stock, 20 of them reserved for an order of
    // 50, a transfer sees 80 free and, through ReservedForOrder, 30 to serve. Other loads leave
    // the 20 in the free stock and count the order as 50. Both end at 50. So this condition and
    // ReservedForOrder have to change together.
    const SqlPiece reservedForOrders{wanted.Transfer
            ? QString("false")
            : Sql(
                "i.stok_kodu = r.stok_kodu and exists (select from tblsipatratamam t where %2 and t.sthar_ftirsip = '6'"
                " and t.fisno = i.siparis_no and t.stra_sipkont = i.sipkont and %1)",
                OrdersDue("t", wanted), OrdersToServe("t"))};
    // The three parts are balances, production after the last day with a minus, and what is still
    // reserved; greatest keeps an overused reservation from adding stock. The left join keeps
    // reservations whose work order isn't found. Depots are summed by code over the branches,
    // hence min for the name. The loop below reads by position, so the order of the columns is
    // fixed.
    const auto result = Database().run(
        Sql("with places as (%1), amounts as ("
            " select p.stok_kodu, p.yapkod, p.depo_kodu, p.top_giris_mik - p.top_cikis_mik as there, 0 as reserved"
            " from tblstokph p join places d using (sube_kodu, depo_kodu) where p.stok_kodu = any($1)"
            " union all"
            " select h.stok_kodu, h.yapkod, d.depo_kodu, -h.sthar_gcmik, 0"
            " from tblsthar h join places d on d.sube_kodu = h.sube_kodu and d.depo_kodu in (0, h.depo_kodu)"
            " where h.stok_kodu = any($1) and h.sthar_tarih >= $2 and k_produced(h.sthar_gckod, h.sthar_htur, "
            "h.sthar_ftirsip)"
            " union all"
            " select r.stok_kodu, r.yapkod, r.depo_kodu, 0, greatest(coalesce(r.rezerve_miktar, 0)"
            "   - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0)"
            " from tblisemristokbakiye r left join tblisemri i on i.isemrino = r.isemri_no"
            " where r.stok_kodu = any($1) and r.depo_kodu in (select depo_kodu from places) and not (%2))"
            " select stok_kodu, yapkod, depo_kodu,"
            "   (select min(depo_ismi) from places d where d.depo_kodu = amounts.depo_kodu), sum(there), sum(reserved)"
            " from amounts group by 1, 2, 3 order by 1, 2, 3",
            places, reservedForOrders)
            .toStdString(),
        {stocks.array, DayCell(options.EndDate.addDays(1))});
    for (TRowReader row(*result); row.Next();) {
        TOnHandItem depot{.Stock = Stock(row)};
        depot.DepoKodu = row.Whole();
        depot.DepoAdi = row.Text();
        depot.TopMik = InUnit(depot.Stock, row.Number());
        depot.RezerveMik = InUnit(depot.Stock, row.Number());
        depot.SerbestMik = depot.TopMik - depot.RezerveMik;
        for (TStockItem* line : stocks.LinesOf(depot.Stock)) {
            line->OnHand += depot.SerbestMik;
            // A depot that has more reserved than it holds still lowers OnHand, but is not listed.
            // With 10 there and 30 reserved, OnHand loses 20 and OnHands gets nothing, so the
            // listed depots can add up to more than OnHand.
            if (IsPositive(depot.SerbestMik))
                line->OnHands.push_back(depot);
        }
    }
}

void TLoading::ReadMovements(const SqlPiece& places)
{
    // The results come in the order of the vector: first what customers took, then what was made.
    const auto moved = Database().runMany(std::vector{TakenByCustomers(places), MadeSinceSaved(places)});
    for (TRowReader row(*moved[0]); row.Next();) {
        const TStockKey stock = Stock(row);
        const QDate day = row.Day();
        const double quantity = InUnit(stock, row.Number());
        // The day may be the due day of an order and so lie before the first period. Such goods
        // have no period here and are passed over, unlike orders, which AddOrder moves into the
        // first one.
        for (TStockItem* line : stocks.LinesOf(stock))
            if (const int index = GetPeriodIndexByDate(line->Periods, day); index >= 0) {
                TPeriodItem& period = line->Periods[size_t(index)];
                period.Taken += quantity;        // from the depots
                period.Gone[stock] += quantity;  // with what AddOrder takes: the forecast of this stock loses it
            }
    }
    for (TRowReader row(*moved[1]); row.Next();) {
        const TStockKey stock = Stock(row);
        const double quantity = InUnit(stock, row.Number());
        // A line that isn't in the map yet starts at 0. The stocks of a group add up in one entry.
        for (TStockItem* line : stocks.LinesOf(stock))
            made[line] += quantity;
    }
}

// By stock and day: a forecast need not expect it again. Goods of an order stood in the forecast of the day on which
// they were due: ten that were due in May and left in June are taken off May.
db::Bound TLoading::TakenByCustomers(const SqlPiece& places) const
{
    // Those of orders don't count where AddOrder takes them off the forecast already (May would lose twenty), nor where
    // the forecast holds no orders.
    const bool onlyWithoutOrder = deductsDeliveries
        || engine.StockList().begin()->second.Params.DemandPolicy == dpSumCustomerOrderOrForecast;
    // The window tests the day on which the goods left, while the day returned is the earliest due
    // day of their order, or the day of the movement when no order is found. The demand policy is
    // read from the first line and stands for all, so the stock list must not be empty.
    return {Sql("with places as (%1) select h.stok_kodu, h.yapkod,"
                " coalesce((select min(coalesce(o.irsaliye_tarih, o.sthar_testar)) from tblsipatra o"
                "   where o.sthar_ftirsip = '6' and o.fisno = h.sthar_sipnum and o.stra_sipkont = h.stra_sipkont"
                "   and %3), h.sthar_tarih), sum(h.sthar_gcmik)"
                " from tblsthar h join places d on d.sube_kodu = h.sube_kodu and d.depo_kodu in (0, h.depo_kodu)"
                " where h.stok_kodu = any($1) and h.sthar_tarih between $2 and $3"
                " and h.sthar_gckod = 'C' and h.sthar_ftirsip in ('1', '3') and %2 group by 1, 2, 3",
                places, SqlPiece{onlyWithoutOrder ? "h.sthar_sipnum is null" : "true"},
                DeliveredFor("h.sube_kodu", "o.sube_kodu", "o.sthar_ftirsip", "o.fisno"))
                .toStdString(),
        {stocks.array, DayCell(options.StartDate), DayCell(options.EndDate)}};
}

// By stock: production need not make it again.
db::Bound TLoading::MadeSinceSaved(const SqlPiece& places) const
{
    // A movement counts when its key is above the highest sonhareket of the saved schedules. Goods
    // from before that must not come off the plan again. With no schedule saved the bound is 0.
    return {Sql("with places as (%1) select h.stok_kodu, h.yapkod, sum(h.sthar_gcmik)"
                " from tblsthar h join places d on d.sube_kodu = h.sube_kodu and d.depo_kodu in (0, h.depo_kodu)"
                " where h.stok_kodu = any($1) and h.sthar_tarih between $2 and $3"
                " and k_produced(h.sthar_gckod, h.sthar_htur, h.sthar_ftirsip)"
                " and h.inckeyno > (select coalesce(max(sonhareket), 0) from tblmpsmas) group by 1, 2",
                places)
                .toStdString(),
        {stocks.array, DayCell(options.StartDate), DayCell(options.EndDate)}};
}

// ---- What is ordered

// The texts of an order line in which a company keeps what it has no columns for.
SqlPiece TLoading::OrderField(int field) const
{
    // "null" keeps the column in the query, so that ReadOrders can read it by name. The range test
    // guards the index into RevTutSahaFieldNames. Fields after rtsEkAlan2 come from the table with
    // alias a, which ReadOrders joins for a transfer alone, so without one they can't be asked
    // for.
    if (!wanted.Transfer || field <= rtsHicbiri || field > rtsSatirAciklama10)
        return {"null"};
    return {(field <= rtsEkAlan2 ? "t." : "a.") + QString(RevTutSahaFieldNames[field])};
}

static int WholeNumberIn(const QString& text)
{
    // Text that isn't wholly a number gives 0: " 12 " is 12, but "12a" and an empty text are 0.
    bool isWhole = false;
    const int number = text.trimmed().toInt(&isWhole);
    return isWhole ? number : 0;
}

SqlPiece TLoading::OrderCondition() const
{
    // $1 is the array of stock codes that ReadOrders binds.
    QString condition = Sql(
        "t.sthar_ftirsip = '6' and t.stok_kodu = any($1) and %1 and %2", OrdersToServe("t"), OrdersDue("t", wanted));
    const TMRPTransferOptions* const transfer = wanted.Transfer;
    // The range of order numbers, both ends included, works when both are given; a single one is
    // ignored.
    if (transfer && !transfer->SipNo1.isEmpty() && !transfer->SipNo2.isEmpty())
        condition += Sql(" and t.fisno between %1 and %2", transfer->SipNo1, transfer->SipNo2);
    // An order with no letter in c_yedek6 counts as 'K', firm, here as in the query of ReadOrders.
    if (transfer && !transfer->PlanKesin.isEmpty())
        condition += Sql(" and coalesce(t.c_yedek6, 'K') = %1", transfer->PlanKesin);
    return {condition};
}

// Products that work orders reserve for their order need not be made again.
SqlPiece TLoading::ReservedForOrder() const
{
    // Outside a transfer ReadBalances has left these reservations in the free stock, so taking
    // them off the order as well would count them twice.
    if (!wanted.Transfer)
        return {"0"};
    const TMRPPlants plants = TMRPPlants::Load();
    const QString& plant = wanted.Transfer->FabrikaKodu;
    // With a plant filter the reservations in that plant's depots count, otherwise those in any
    // depot. The piece refers to the order line as t and fits only into a query that has this
    // alias.
    const SqlPiece itsDepots =
        plants.IsPlantFilterActive(plant) ? plants.FindIt(plant).DepoListSQL("r.depo_kodu") : SqlPiece{"true"};
    return {Sql("(select sum(greatest(coalesce(r.rezerve_miktar, 0)"
                " - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0))"
                " from tblisemri i join tblisemristokbakiye r on r.isemri_no = i.isemrino"
                " where i.siparis_no = t.fisno and i.sipkont = t.stra_sipkont"
                " and r.stok_kodu = t.stok_kodu and %1)",
        itsDepots)};
}

void TLoading::ReadOrders()
{
    const TMRPTransferOptions* const transfer = wanted.Transfer;
    // The table of texts is joined for a transfer alone, the one case in which OrderField names
    // it.
    const SqlPiece notes{transfer ? "left join tblssatirac a on a.sube_kodu = t.sube_kodu and a.bgtip = t.sthar_ftirsip"
                                    " and a.fatno = t.fisno and a.ckod = t.sthar_aciklama and a.sirano = t.sira"
                                  : ""};
    // An order line whose customer has no row in tblcasabit drops out, while the receiver may be
    // missing. The sorting is by load day, so orders reach the lines, and their CustomerOrders, in
    // that order.
    const auto result = Database().run(
        Sql("select t.stok_kodu, t.yapkod, t.inckeyno, t.fisno, t.stra_sipkont, t.sthar_tarih, t.sthar_testar,"
            " coalesce(t.irsaliye_tarih, t.sthar_testar) as load_day, t.proje_kodu, t.sthar_aciklama as customer,"
            " c.cari_isim as customer_name, d.cari_kod as receiver, d.cari_isim as receiver_name,"
            " coalesce(t.c_yedek6, 'K') as firm, t.sthar_htur as state, coalesce(t.sthar_gcmik, 0) as ordered,"
            " %1 as delivered, %2 as reserved, %3 as priority, %4 as revision, %5 as recipe"
            " from tblsipatratamam t join tblcasabit c on c.cari_kod = t.sthar_aciklama"
            " left join tblcasabit d on d.cari_kod = t.sthar_carikod %6 where %7"
            " order by load_day, stok_kodu, yapkod, t.fisno, t.stra_sipkont",
            DeliveredOf("t"), ReservedForOrder(), OrderField(par.MusteriSiparisiSiralamaKriterininTutulacagiSaha),
            OrderField(transfer ? transfer->RevSaha : rtsHicbiri),
            OrderField(transfer ? WholeNumberIn(InitUrmPar().AlternatifReceteninMusteriSiparisindeTutulacagiAlan) : 0),
            notes, OrderCondition())
            .toStdString(),
        {stocks.array});
    for (TRowReader row(*result); row.Next();) {
        const TStockKey stock = Stock(row);
        const TLines& planned = stocks.LinesOf(stock);
        if (planned.empty())  // another variant
            continue;
        // One item is built per order line and copied into the lines that plan its stock. The
        // delivered quantity travels apart from it, because AddOrder needs it even when nothing is
        // open.
        const TOrderItem order = OrderOf(stock, row);
        const double delivered = InUnit(stock, row["delivered"].Number());
        for (TStockItem* line : planned)
            AddOrder(*line, order, delivered);
    }
}

TOrderItem TLoading::OrderOf(TStockKey stock, TRowReader& row)
{
    TOrderItem order;
    order.Stock = stock;
    order.StockName = stocks.NameOf(stock);
    order.IncKeyNo = row["inckeyno"].Whole();
    order.SipNo = row["fisno"].Text();
    order.SipKont = row["stra_sipkont"].Whole();
    order.DocumentDate = row["sthar_tarih"].Day();
    order.DeliveryDate = row["sthar_testar"].Day();
    order.LoadDate = row["load_day"].Day();
    order.ProjectCode = row["proje_kodu"].Text();
    order.CurrAccCode = row["customer"].Text();
    order.CurrAccName = row["customer_name"].Text();
    order.TeslimCariKodu = row["receiver"].Text();
    order.TeslimCariAdi = row["receiver_name"].Text();
    order.Kesin_Plan = row["firm"].Text();
    order.RevTutSaha = row["revision"].Text();
    order.AltRecNo = WholeNumberIn(row["recipe"].Text());

    const TTextId customer = engine.Ids.Of(order.CurrAccCode);
    // A priority written in the order line wins, and text that is no number makes it 0. The
    // planning records are asked when it is empty, and then for a transfer with the setting on.
    if (const QString priority = row["priority"].Text(); !priority.isEmpty())
        order.OrderPriority = WholeNumberIn(priority);
    else if (wanted.Transfer && par.MusteriSiparisOnceligiIcinPlanlamaKayitlarinaBakilsin)
        order.OrderPriority = stocks.terms.GetOrderPriority(stock, customer);

    const bool closed = row["state"].Letter(' ') == 'K';
    const double open = row["ordered"].Number() - row["delivered"].Number();
    // With 100 ordered, 30 delivered and 20 reserved, 70 are open and Amount is 50. An order that
    // is reserved in full keeps a date and an amount of 0, so it is still listed. A closed or
    // delivered one gets no AdjLoadDate, and by that AddOrder knows not to list it.
    if (!closed && IsPositive(open)) {
        order.Amount = InUnit(stock, std::max(open - row["reserved"].Number(), 0.0));
        order.AdjLoadDate = stocks.terms.GetAdjustedLoadDate(stock, order.LoadDate, customer);
    }
    return order;
}

// Loaded before the first period: it counts in the first one.
void TLoading::AddOrder(TStockItem& line, const TOrderItem& order, double delivered) const
{
    // front() below needs at least one period.
    if (line.Periods.empty())
        return;
    const auto periodOf = [&](QDate day) {
        return GetPeriodIndexByDate(line.Periods, std::max(day, line.Periods.front().PeriodMinDate));
    };
    // With a first period from 1 June, an order to load on 20 May goes into June. One whose
    // adjusted day lies after the last period finds no index and is left out. PeriodRef is an
    // index into Periods, so the periods may not be reordered afterwards.
    if (const int due = order.AdjLoadDate.isValid() ? periodOf(order.AdjLoadDate) : -1; due >= 0)
        line.CustomerOrders.emplace_back(order).PeriodRef = due;
    if (!deductsDeliveries || !IsPositive(delivered))
        return;
    // The delivery day counts here, neither adjusted nor moved into the first period: what was due
    // before the schedule has no forecast in it to lose. This is reached for closed orders too,
    // since their goods were expected as well.
    if (const int expected = GetPeriodIndexByDate(line.Periods, order.DeliveryDate); expected >= 0) {
        TPeriodItem& period = line.Periods[size_t(expected)];
        period.MusSipTeslimMikItems.push_back(delivered);  // by order line
        period.Gone[order.Stock] += delivered;
    }
}

// ---- What is expected, and what was planned

void TLoading::ReadForecasts()
{
    // A draft reads the plain forecast tables, other schedules the pair that ends in _mps.
    const char* const suffix = options.Taslak ? "" : "_mps";
    // A forecast is taken when its days overlap those of the schedule: one from 25 May to 5 June
    // counts for a schedule that starts on 1 June. The test uses the stored dates, before they are
    // shifted below.
    const auto result = Database().run(
        Sql("select f.stok_kodu, f.yapkod, f.yilkodu, f.periyot_no, f.miktar, f.baslama_tarihi, f.bitis_tarihi,"
            " f.kumuletip, m.planno, m.periyottip"
            " from tblforecastmas%1 m join tblforecast%1 f on f.planid = m.inckeyno"
            " where m.inckeyno = $1 and f.stok_kodu = any($2) and f.baslama_tarihi <= $3 and f.bitis_tarihi >= $4"
            " order by f.stok_kodu, f.yilkodu, f.periyot_no",
            SqlPiece{suffix})
            .toStdString(),
        {WholeCell(options.ForecastID), stocks.array, DayCell(options.EndDate), DayCell(options.StartDate)});
    QString plan;
    for (TRowReader row(*result); row.Next();) {
        TDetailItem detail;
        detail.Stock = Stock(row);
        const TLines& planned = stocks.LinesOf(detail.Stock);
        if (planned.empty())
            continue;
        detail.period.year = row["yilkodu"].Whole();
        detail.period.number = row["periyot_no"].Whole();
        detail.Amount = InUnit(detail.Stock, row["miktar"].Number());
        const QDate first = row["baslama_tarihi"].Day(), last = row["bitis_tarihi"].Day();
        detail.startDate = stocks.terms.GetAdjustedLoadDate(detail.Stock, first);
        // The end moves by as many days as the start, so the span keeps its length: if 1 May
        // becomes 29 April, 31 May becomes 29 May.
        detail.endDate = last.addDays(first.daysTo(detail.startDate));
        detail.kumuleTip = TKumuleTipType(row["kumuletip"].Whole());
        // Copies of a QString share their data. Keeping the old text while the number is the same
        // lets the details share one buffer, where each row would otherwise bring its own.
        if (const QString number = row["planno"].Text(); number != plan)
            plan = number;
        detail.belgeNo = plan;  // one text for all
        detail.periodType = PeriodTypeOf(QChar(row["periyottip"].Letter('A')));
        detail.StockName = stocks.NameOf(detail.Stock);
        for (TStockItem* line : planned)
            AddForecast(*line, detail);
    }
    // Runs after the loop, when a line has all of its forecasts; lines without any are passed as
    // well.
    for (auto& [key, line] : engine.StockList())
        SetForecastPercents(line);
}

// The quantities of a group are those of its stocks, whether they were planned as a group or one by one.
void TLoading::ReadSavedSchedule()
{
    const TPeriods periods = engine.Periods();
    // The first and last period give the years for the query.
    if (periods.empty())
        return;
    // Schedules of another period type are left out, since their period numbers mean other days.
    // The years narrow the rows roughly; the exact period is looked up in the loop. Sorting by key
    // decides which key MPSIncKeyNo ends up with.
    const auto result = Database().run(
        "select t.stok_kodu, t.yapkod, t.inckeyno, t.yilkodu, t.periyot, t.kulmiktar, t.olcubr_miktar2, t.useredit"
        // the schedules are looked up first: joined, they cost seconds until the server has counted what was just
        // written
        " from tblmpstra t where t.stok_kodu = any($1)"
        " and t.mpsmasid = any(array(select inckeyno from tblmpsmas where mps_periyot_tipi = $2))"
        " and t.yilkodu between $3 and $4 order by t.inckeyno",
        {stocks.array, std::string(1, PeriodTypeCodes[engine.StockList().begin()->second.Params.PeriodType]),
            WholeCell(periods.front().No.year), WholeCell(periods.back().No.year)});
    for (TRowReader row(*result); row.Next();) {
        const TStockKey stock = Stock(row);
        const int key = row["inckeyno"].Whole();
        const TPeriodNo no{row["yilkodu"].Whole(), row["periyot"].Whole()};
        // The row names the unit in which it was saved, which need not be the one shown now.
        const double planned = InUnit(stock, row["kulmiktar"].Number(), row["olcubr_miktar2"].Whole());
        const bool typed = row["useredit"].IsOn();
        for (TStockItem* line : stocks.LinesOf(stock)) {
            // Set before the period is looked up: a row of the same years that lies outside the
            // periods still marks the line as having a schedule.
            line->MPSExist = true;
            const int index = GetPeriodIndexByYearPeriod(line->Periods, no);
            if (index < 0)
                continue;
            TPeriodItem& period = line->Periods[size_t(index)];
            // Rows add up. A group with 30 of one stock and 20 of another gets an MPS of 50, and
            // DistributedStokDict keeps the 30 and the 20.
            period.MPS += planned;
            // One typed row is enough to mark the period, and later rows don't clear it.
            if (typed)
                period.UserEdit = period.SavedAsTyped = true;
            // Where several rows fall on one period, the highest key stays. A group has no single
            // row to point to, so it keeps shares instead.
            if (byStock)
                period.MPSIncKeyNo = key;
            else
                period.DistributedStokDict[stock] += planned;
        }
    }
}

void LoadSchedule(TMPSEngine& engine, const TLoadOptions& options, const std::vector<TMPSKod>& StockList)
{
    const auto load = [&] {
        // Read in the same snapshot as the rest, so that it names the last movement that this load
        // could see. Read apart, a movement booked in between could be in the figures but not
        // under this number, or the reverse.
        engine.LastMovement = CachedRows(Database().run("select max(inckeyno) as last from tblsthar")).Integer("LAST");
        TLoading(engine, options, StockList).Load();
    };
    // Inside a transaction of the caller the load joins it and so sees what the caller has written
    // but not yet committed. Otherwise the snapshot makes the queries agree with each other while
    // others go on booking.
    if (Database().inTransaction())
        load();
    else
        db::InSnapshot(Database(), load);
}

}  // namespace mps
