/*
 * Turns the saved schedule into rows of tblmrpplan, and the goods kept for its orders into rows of
 * tblmpsrezervestok. The constructor learns from TSource which stocks, period type and forecast
 * plan apply, loads an engine with them and collects its plan lines by day. SaveTransfer then
 * holds the planning lock and, in one transaction, compares the saved state, deletes the old plan
 * and inserts the new rows. The deletion goes by all lines, the insertion by the selected ones
 * alone.
 */
#include "module/mrp/engine/schedule/mrp_transfer.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/engine/schedule/loading.h"
#include "module/mrp/engine/schedule/saving.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/schedule/delivered.h"
#include "module/mrp/rules/schedule/plan_lines.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"
#include <set>

namespace mps {

// Is complete before the engine is built, whose constructor needs the parameters and dates from
// here. Members are initialised in the order in which they are declared, so state has to stay the
// first one.
struct TMRPTransfer::TSource {
    explicit TSource(const TMRPTransferOptions& options);
    const std::string state = SavedScheduleState();  // before anything else of it is read
    TMPSParams params = MPSParamsOf(InitMrpPar(true), ktStokKodu, {});
    TMPSOptions schedule;
    std::vector<TMPSKod> stocks;
};

TMRPTransfer::TSource::TSource(const TMRPTransferOptions& options)
{
    // All that it looked at: what has enough lying there is planned without a period, and still goes to who has ordered
    // it.
    const int sumsUp = CachedRows(Database().run("select max(kumuletip) as kind from tblmpsmas")).Integer("KIND");
    // A schedule by stock names the stock in tblmpsmas itself. Otherwise stok_kodu holds the code
    // of a group there, and mpsstokrhb gives the stocks that carry this code in the field for that
    // kind.
    const SqlPiece members{sumsUp == ktStokKodu
            ? QString("select m.stok_kodu, m.yapkod")
            : QString("select stok_kodu, yapkod from mpsstokrhb where %1 = m.stok_kodu")
                  .arg(KumuleTipFieldNames[sumsUp])};
    // A schedule line counts when it overlaps the days asked for: one from 1 to 31 March is found
    // for 20 March to 10 April. The union adds the stocks that have rows in tblmpstra and drops
    // duplicates.
    const CachedRows rows(Database().run(
        Sql("select distinct s.stok_kodu, s.yapkod, m.mps_periyot_tipi, m.forecastmasid, f.template"
            " from tblmpsmas m cross join lateral (%1 union select t.stok_kodu, t.yapkod from tblmpstra t"
            "   where t.mpsmasid = m.inckeyno) s left join tblforecastmas_mps f on f.inckeyno = m.forecastmasid"
            " where m.baslama_tarihi <= $1 and m.bitis_tarihi >= $2 order by 1, 2",
            members)
            .toStdString(),
        {DayCell(options.EndDate), DayCell(options.StartDate)}));
    for (int i = 0; i < rows.RowCount(); i++)
        stocks.push_back({rows.Text("STOK_KODU", i), rows.Text("YAPKOD", i)});
    if (stocks.empty())
        RaiseWarning(Msg(39305, "Nothing is scheduled from %1 to %2")
                         .arg(DateText(options.StartDate.startOfDay()), DateText(options.EndDate.startOfDay())));

    // Period type and forecast plan come from the first row and hold for all stocks. The days are
    // widened to whole periods: with calendar months, 10 to 20 March would become 1 to 31 March.
    const TPeriodType kind = params.PeriodType = PeriodTypeOf(rows.Flag("MPS_PERIYOT_TIPI", 'A'));
    schedule.StartDate = PeriodStartOfNo(kind, GetPeriodNoOfDate(kind, options.StartDate));
    schedule.EndDate = PeriodEndOfNo(kind, GetPeriodNoOfDate(kind, options.EndDate));
    schedule.ForecastID = rows.Integer("FORECASTMASID");
    // Without a forecast plan the left join gives a null TEMPLATE, which must not be taken for the
    // 0 of a draft.
    schedule.Taslak = !rows.IsNull("TEMPLATE") && rows.Integer("TEMPLATE") == 0;
}

// The temporary source lives until the private constructor has returned, so a reference to it is
// enough there.
TMRPTransfer::TMRPTransfer(const TMRPTransferOptions& pOptions) : TMRPTransfer(pOptions, TSource(pOptions)) {}

TMRPTransfer::TMRPTransfer(const TMRPTransferOptions& pOptions, const TSource& source)
    : options(pOptions), savedSchedule(source.state),
      engine(source.params, source.schedule.StartDate, source.schedule.EndDate, {})
{
    LoadSchedule(engine, {.Schedule = source.schedule, .Transfer = &options}, source.stocks);
    const TPlanLineOptions wanted{options.FabrikaKodu, options.BazTarih, options.PlanKesin, options.DefaultSelect};
    for (auto& [key, stock] : engine.StockList())
        for (TMRPPlanItem& line : PlanLinesOf(stock, wanted))
            lines.push_back(std::move(line));
    // A stable sort keeps the lines of one day in the order of the stock keys, and those of one
    // stock as PlanLinesOf gave them.
    std::ranges::stable_sort(lines, {}, &TMRPPlanItem::Tarih);
}

void TMRPTransfer::SaveTransfer()
{
    std::vector<const TMRPPlanItem*> selected;
    for (const TMRPPlanItem& line : lines)
        if (line.Select)
            selected.push_back(&line);
    if (selected.empty())
        return;
    // The lock is taken before the saved state is compared. Being declared before the transaction,
    // it also goes out of scope after it, so the plan is committed or given up while the lock is
    // still held.
    const TMRPPlants plants = TMRPPlants::Load();
    const TPlanningLock nobodyElsePlans(plants, options.FabrikaKodu);
    db::JoinedTransaction transaction(Database());
    CheckSavedSchedule(savedSchedule);
    WritePlan(plants, selected);
    transaction.commit();
}

using TOrderLines = std::set<std::pair<QString, int>>;

// The order lines for which the last run of material planning has planned something.
static TOrderLines KnownOrderLines(const SqlPiece& ofFactory, const db::Cell& orders)
{
    // A row without a factory counts for whichever factory is transferred. The statement looks for
    // order numbers only; WritePlan matches the number together with the order line afterwards.
    const CachedRows rows(Database().run(
        Sql("select distinct tepesipno, tepesipkont from tblmrp_detail where tepesipno = any($1)"
            " and (%1 or fabrika_kodu is null)",
            ofFactory)
            .toStdString(),
        {orders}));
    TOrderLines known;
    for (int i = 0; i < rows.RowCount(); i++)
        known.emplace(rows.Text("TEPESIPNO", i), rows.Integer("TEPESIPKONT", i));
    return known;
}

// The plan of these days; and what earlier transfers have put on other days: of the same needs, since an order may have
// moved and all may have had one day, and of orders that want nothing more. The plan knows no branch: where two have an
// order of one number, the one that is due on another day keeps its rows.
void TMRPTransfer::DeleteOldPlan(const SqlPiece& ofFactory) const
{
    // Within the periods all rows of the factory go, whatever their mpsflag. The deletions below
    // reach other days and therefore keep to rows with the X that WritePlan sets.
    Database().run(Sql("delete from tblmrpplan where %1 and tarih between $1 and $2", ofFactory).toStdString(),
        {DayCell(engine.StartDate()), DayCell(engine.EndDate())});

    // Rows of orders are found again by order, line and stock; rows without an order only by stock
    // and variant, so the two need statements of their own.
    std::vector<const TMRPPlanItem*> ordered, others;
    for (const TMRPPlanItem& line : lines)
        (line.SipNo == NoOrder ? others : ordered).push_back(&line);
    TMPSOptions days;
    days.StartDate = engine.StartDate();
    days.EndDate = engine.EndDate();
    // A row stays if its order line is still open, with something left to deliver, and is not one
    // that is both due in these days and among the lines here. Say an order has a row on 5 March
    // and is now due on 12 May: a transfer of May removes the March row, which would otherwise
    // count the need twice. The three arrays run in parallel, since unnest joins their elements by
    // position.
    Database().run(
        Sql("delete from tblmrpplan p where %1 and p.mpsflag = 'X' and p.sipno <> %2 and not exists ("
            " select from tblsipatratamam t where t.sthar_ftirsip = '6' and t.fisno = p.sipno"
            " and t.stra_sipkont = p.sipkont and t.stok_kodu = p.mamul_kodu and coalesce(t.sthar_htur, 'H') <> 'K'"
            " and coalesce(t.sthar_gcmik, 0) > %3 and not (%4 and (p.sipno, p.sipkont, p.mamul_kodu) in"
            " (select * from unnest($1::text[], $2::int[], $3::text[]))))",
            ofFactory, NoOrder, DeliveredOf("t"), OrdersDue("t", {.Schedule = days, .Transfer = &options}))
            .toStdString(),
        {ArrayCell(ordered, [](const TMRPPlanItem* line) { return line->SipNo; }),
            ArrayCell(ordered, [](const TMRPPlanItem* line) { return QString::number(line->SipKont); }),
            ArrayCell(ordered, [&](const TMRPPlanItem* line) { return engine.Ids.Text(line->Mamul.stock); })});
    // With BazTarih all needs are put on that one day, which may lie outside the periods cleared
    // above. Without it there is no such day to clear.
    if (!options.BazTarih.isValid())
        return;
    // WritePlan gives no variant when EsnekYap is off, so a missing and an empty one have to
    // compare as equal; a plain comparison with null would never be true.
    Database().run(Sql("delete from tblmrpplan p using unnest($1::text[], $2::text[]) s(kod, yapkod)"
                       " where %1 and p.mpsflag = 'X' and p.tarih = $3 and p.sipno = %2 and p.mamul_kodu = s.kod"
                       " and coalesce(p.yapkod, '') = coalesce(s.yapkod, '')",
                       ofFactory, NoOrder)
                       .toStdString(),
        {ArrayCell(others, [&](const TMRPPlanItem* line) { return engine.Ids.Text(line->Mamul.stock); }),
            ArrayCell(others, [&](const TMRPPlanItem* line) { return engine.Ids.Text(line->Mamul.variant); }),
            DayCell(options.BazTarih)});
}

// Runs inside the transaction of SaveTransfer, so the deletions and the new rows take effect
// together or not at all.
void TMRPTransfer::WritePlan(const TMRPPlants& plants, const std::vector<const TMRPPlanItem*>& selected)
{
    const bool variants = NeededSession().Company().EsnekYap;
    const auto variant = [&](TStockKey stock) {
        return variants ? TextCell(engine.Ids.Text(stock.variant)) : db::Cell();
    };
    const SqlPiece ofFactory = plants.PlantCondition(options.FabrikaKodu);
    const TOrderLines known = KnownOrderLines(
        ofFactory, ArrayCell(selected, [](const TMRPPlanItem* line) { return line->SipNo; }));

    std::vector<std::vector<db::Cell>> plan, reservations;
    for (const TMRPPlanItem* line : selected) {
        const db::Cell quantity = NumberCell(line->Miktar), order = TextCell(line->SipNo),
                       orderLine = WholeCell(line->SipKont);
        // The cells have to stand in the order of planColumns. One quantity fills mussipbak,
        // miktar and mussipmik alike. The last cell, yeni_siparis, is H for an order line that
        // material planning has met before and E for a new one.
        plan.push_back({order, orderLine, TextCell(line->Kesin_Plan), DayCell(line->Tarih),
            TextCell(engine.Ids.Text(line->Mamul.stock)), variant(line->Mamul), quantity, quantity, quantity,
            WholeCell(NeededSession().Company().IsletmeKodu), WholeCell(line->AltRecNo),
            TextCell(plants.PlantFilter(line->Fabrika_Kodu)), WholeCell(line->Sira), TextCell(line->Yedek.left(15)),
            "X", known.contains({line->SipNo, line->SipKont}) ? "H" : "E"});
        for (const TMPSRezerveItem& kept : line->MPSRezerveItems)
            reservations.push_back({order, orderLine, TextCell(engine.Ids.Text(kept.Stock.stock)), variant(kept.Stock),
                NumberCell(kept.Miktar), DayCell(kept.Tarih.date()), WholeCell(kept.Gir_Depo),
                WholeCell(kept.Sipatra_Inckeyno)});
    }
    // Reservations are cleared for all factories and days, not just for those transferred, and
    // also when LocalDepo lets no new ones be written.
    Database().run("delete from tblmpsrezervestok");
    DeleteOldPlan(ofFactory);
    static const std::vector<std::string> planColumns{"sipno", "sipkont", "kesin_plan", "tarih", "mamul_kodu", "yapkod",
        "mussipbak", "miktar", "mussipmik", "isletme_kodu", "altrecno", "fabrika_kodu", "sira", "yedek", "mpsflag",
        "yeni_siparis"};
    static const std::vector<std::string> reservationColumns{
        "sipno", "sipkont", "stok_kodu", "yapkod", "miktar", "tarih", "gir_depo", "sipatra_inckeyno"};
    Database().insertMany("tblmrpplan", planColumns, plan);
    if (NeededSession().Company().LocalDepo == 'E')  // else there is no depot to keep it in
        Database().insertMany("tblmpsrezervestok", reservationColumns, reservations);
}

}  // namespace mps
