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
    void PlanFromStock(const TPeriodItem& period, bool planned);

    QDate DayOf(const TPeriodItem& period, const TOrderItem& order) const;
    void ServeFromDepots(const TPeriodItem& period, TPart& part);
    void AddOrder(const TPeriodItem& period, const TOrderItem& order, double quantity, const TOnHandItem* depot = {});
    void AddWithoutOrder(const TPeriodItem& period, double quantity);
    TMRPPlanItem* Line(QDate day, const QString& SipNo, int SipKont, const QString& Kesin_Plan, double quantity);

    TStockItem& stock;
    const TPlanLineOptions& options;
    double remaining = stock.OnHand;                                // free in all depots together
    double required = 0;                                            // of the period, and not yet covered
    double demanded = 0;                                            // of that by orders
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

void TPlanLines::AddWithoutOrder(const TPeriodItem& period, double quantity)
{
    Line(period.PeriodMaxDate, NoOrder, 0, "P", quantity);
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
        for (double* rest : {&part.open, &depot.SerbestMik, &remaining, &demanded, &required})
            *rest -= given;
        AddOrder(period, *part.order, given, &depot);
    }
}

void TPlanLines::PlanOrders(const TPeriodItem& period)
{
    std::vector<TPart> parts = PartsOf(period);
    demanded = period.AdjustedCustomerOrder;
    for (TPart& part : parts)
        ServeFromDepots(period, part);
    if (!IsPositive(demanded)) {
        if (IsPositive(required))
            PlanFromStock(period, true);
        return;
    }
    for (const TPart& part : parts)
        if (IsPositive(part.open))
            AddOrder(period, *part.order, part.open);
    if (IsPositive(period.MPS - demanded))
        AddWithoutOrder(period, period.MPS - demanded);
}

// What nobody has ordered: the depots give what they have, and the schedule makes what it planned.
void TPlanLines::PlanFromStock(const TPeriodItem& period, bool planned)
{
    if (IsPositive(remaining) && !planned && IsPositive(required))
        AddWithoutOrder(period, required);
    for (TOnHandItem& depot : stock.OnHands) {
        const double given = std::min({required, depot.SerbestMik, remaining});
        if (!IsPositive(given))
            continue;
        for (double* rest : {&depot.SerbestMik, &remaining, &required})
            *rest -= given;
        if (planned)
            AddWithoutOrder(period, given);
    }
    if (planned && IsPositive(required) && IsPositive(period.MPS))
        AddWithoutOrder(period, period.MPS);
}

std::vector<TMRPPlanItem> TPlanLines::Build()
{
    for (const TPeriodItem& period : stock.Periods) {
        required = period.AdjustedRequirement;
        const bool ordered = IsPositive(period.AdjustedCustomerOrder) && stock.Params.DemandPolicy != dpForecast;
        if (IsPositive(required) && ordered)
            PlanOrders(period);
        else if (IsPositive(period.MPS)) {
            required = IsPositive(required) ? required : period.MPS;
            PlanFromStock(period, true);
        } else if (IsPositive(required) && !IsPositive(-period.ProjectAvailable))
            PlanFromStock(period, false);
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
