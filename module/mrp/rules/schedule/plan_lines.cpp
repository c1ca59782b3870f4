#include "module/mrp/rules/schedule/plan_lines.h"
#include <algorithm>
#include <tuple>

namespace mps {

namespace {
class TPlanLines {
public:
    TPlanLines(TStockItem& pStock, const TPlanLineOptions& pOptions) : stock(pStock), options(pOptions) {}
    std::vector<TMRPPlanItem> Build();

private:
    struct TPart {  // of an order, as far as a period has to serve it
        const TOrderItem* order;
        double open;
    };
    std::vector<TPart> PartsOf(const TPeriodItem& period) const;
    void PlanOrders(const TPeriodItem& period);
    double FromDepots(const TPeriodItem& period, double quantity);  // answers what they do not have
    void PlanOthers(const TPeriodItem& period);
    std::vector<double> Kept() const;

    QDate DayOf(const TPeriodItem& period, const TOrderItem& order) const;
    void ServeFromDepots(const TPeriodItem& period, TPart& part);
    void AddOrder(const TPeriodItem& period, const TOrderItem& order, double quantity, const TOnHandItem* depot = {});
    bool AddWithoutOrder(const TPeriodItem& period, double quantity);  // false: such lines are not asked for
    TMRPPlanItem* Line(QDate day, const QString& SipNo, int SipKont, const QString& Kesin_Plan, double quantity);

    TStockItem& stock;
    const TPlanLineOptions& options;
    double remaining = stock.OnHand;            // free in all depots together
    double required = 0;                        // of the period, and not yet covered
    double made = std::min(stock.OnHand, 0.0);  // by the schedule, and not asked for yet; what lacks comes first
    double ahead = 0;                           // made before it is needed: it was asked for then
    double wanted = 0;                          // without an order, and not made yet
    std::map<std::tuple<QDate, QString, int>, TMRPPlanItem> lines;  // by day and order line
};
}

TMRPPlanItem* TPlanLines::Line(QDate day, const QString& SipNo, int SipKont, const QString& Kesin_Plan, double quantity)
{
    if (!options.PlanKesin.isEmpty() && options.PlanKesin != Kesin_Plan)
        return nullptr;
    if (options.BazTarih.isValid())
        day = options.BazTarih;
    const auto [place, isNew] = lines.try_emplace({day, SipNo, SipKont});
    TMRPPlanItem& line = place->second;
    if (isNew) {
        line.Select = options.Select;
        line.Fabrika_Kodu = options.FabrikaKodu;
        line.Tarih = day;
        line.Mamul = stock.Key;
        line.SipNo = SipNo;
        line.SipKont = SipKont;
        line.Kesin_Plan = Kesin_Plan;
    }
    for (double TMRPPlanItem::*sum : {&TMRPPlanItem::MusSipBak, &TMRPPlanItem::Miktar, &TMRPPlanItem::MusSipMik})
        line.*sum += quantity;
    return &line;
}

// An order that an earlier period serves is due when that one ends. One that should have been loaded before the plan
// begins is due at once: material planning looks at no earlier day.
QDate TPlanLines::DayOf(const TPeriodItem& period, const TOrderItem& order) const
{
    return stock.Periods[size_t(order.PeriodRef)].No > period.No
        ? period.PeriodMaxDate
        : std::max(order.AdjLoadDate, stock.Periods.front().PeriodMinDate);
}

void TPlanLines::AddOrder(const TPeriodItem& period, const TOrderItem& order, double quantity, const TOnHandItem* depot)
{
    const QString state = order.Kesin_Plan.isEmpty() ? "P" : order.Kesin_Plan;
    TMRPPlanItem* line = Line(DayOf(period, order), order.SipNo, order.SipKont, state, quantity);
    if (!line)
        return;
    line->Yedek = order.RevTutSaha;
    line->Sira = order.OrderPriority;
    line->AltRecNo = order.AltRecNo;
    line->CariKodu = order.CurrAccCode;
    line->CariAdi = order.CurrAccName;
    line->ProjeKodu = order.ProjectCode;
    line->TeslimCariKodu = order.TeslimCariKodu;
    line->TeslimCariAdi = order.TeslimCariAdi;
    if (depot)
        line->MPSRezerveItems.push_back({.Stock = order.Stock,
            .SipNo = order.SipNo,
            .SipKont = order.SipKont,
            .Sipatra_Inckeyno = order.IncKeyNo,
            .Miktar = quantity,
            .Tarih = QDateTime::currentDateTime(),
            .Gir_Depo = depot->DepoKodu});
}

bool TPlanLines::AddWithoutOrder(const TPeriodItem& period, double quantity)
{
    return Line(period.PeriodMaxDate, NoOrder, 0, "P", quantity);
}

std::vector<TPlanLines::TPart> TPlanLines::PartsOf(const TPeriodItem& period) const
{
    std::vector<TPart> parts;
    for (const TSmoothItem& part : period.AdjustedCustomerOrders)
        parts.push_back({&stock.CustomerOrders[size_t(part.OrderRef)], part.Amount});
    std::ranges::stable_sort(parts, [](const TPart& one, const TPart& other) {
        return std::pair(one.order->AdjLoadDate, -one.order->OrderPriority)
            < std::pair(other.order->AdjLoadDate, -other.order->OrderPriority);
    });
    return parts;
}

void TPlanLines::ServeFromDepots(const TPeriodItem& period, TPart& part)
{
    for (TOnHandItem& depot : stock.OnHands) {
        if (!IsPositive(remaining) || !IsPositive(part.open))
            return;
        const double given = std::min({part.open, depot.SerbestMik, remaining});
        if (!IsPositive(given))
            continue;
        for (double* rest : {&part.open, &depot.SerbestMik, &remaining, &required})
            *rest -= given;
        AddOrder(period, *part.order, given, &depot);
    }
}

void TPlanLines::PlanOrders(const TPeriodItem& period)
{
    std::vector<TPart> parts = PartsOf(period);
    for (TPart& part : parts)
        ServeFromDepots(period, part);
    for (TPart& part : parts) {
        const double ready = std::min(part.open, ahead);
        for (double* rest : {&part.open, &ahead, &required})
            *rest -= ready;
        if (!IsPositive(part.open))
            continue;
        AddOrder(period, *part.order, part.open);
        required -= part.open;
        made -= part.open;
    }
}

double TPlanLines::FromDepots(const TPeriodItem& period, double quantity)
{
    for (TOnHandItem& depot : stock.OnHands) {
        const double given = std::min({quantity, depot.SerbestMik, remaining});
        if (!IsPositive(given))
            continue;
        for (double* rest : {&depot.SerbestMik, &remaining, &quantity})
            *rest -= given;
        AddWithoutOrder(period, given);
    }
    return quantity;
}

// What nobody has ordered comes from the depots, or was made ahead. The materials of all else that the schedule makes
// are needed when it makes it, whoever will have it later.
void TPlanLines::PlanOthers(const TPeriodItem& period)
{
    const double missing = FromDepots(period, required), ready = std::clamp(missing, 0.0, ahead);
    ahead -= ready;
    wanted += missing - ready;
    if (!IsPositive(made))
        return;
    wanted = FromDepots(period, wanted);  // what is to be left there
    const double late = std::min(wanted, made);
    wanted -= late;
    if (AddWithoutOrder(period, made))
        ahead += made - late;
    made = 0;
}

// What each period leaves for good: no later one needs it.
std::vector<double> TPlanLines::Kept() const
{
    std::vector<double> kept(stock.Periods.size());
    double least = std::numeric_limits<double>::max();
    for (size_t i = kept.size(); i-- > 0;)
        kept[i] = least = std::clamp(stock.Periods[i].ProjectAvailable, 0.0, least);
    return kept;
}

std::vector<TMRPPlanItem> TPlanLines::Build()
{
    const std::vector<double> kept = Kept();
    for (size_t i = 0; i < stock.Periods.size(); i++) {
        const TPeriodItem& period = stock.Periods[i];
        required = period.AdjustedRequirement;
        made += period.MPS;
        wanted += kept[i] - (i ? kept[i - 1] : 0);
        if (stock.Params.DemandPolicy != dpForecast)
            PlanOrders(period);
        PlanOthers(period);
    }
    std::vector<TMRPPlanItem> plan;
    for (auto& [key, line] : lines)
        plan.push_back(std::move(line));
    return plan;
}

std::vector<TMRPPlanItem> PlanLinesOf(TStockItem& stock, const TPlanLineOptions& options)
{
    return TPlanLines(stock, options).Build();
}

}  // namespace mps
