#include "module/stock/cost_prices.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include <deque>
#include <span>

static CachedRows Read(const std::string& sql, const TFiyatSorgusu& wanted, std::vector<db::Cell> more = {})
{
    std::vector<db::Cell> values{wanted.StokKodu.toStdString()};
    values.insert(values.end(), more.begin(), more.end());
    return CachedRows(NeededSession().Connection().run(sql, values));
}
static db::Cell Day(const TFiyatSorgusu& wanted) { return FormatDateStr(wanted.Tarih).toStdString(); }

// Not transfers (B), waybills that were set aside (N) and corrections of prices (E). What a customer gives back (L, M)
// comes at its cost.
static const std::string kMoved =
    " from tblsthar where stok_kodu=$1 and sthar_tarih<=$2 and sthar_htur not in ('B','E','N')";
static const std::string kPrice = "case when sthar_htur in ('L','M') then sthar_iaf else sthar_nf end";

// Receipts are averaged with what was there, at the end of each period: a year, a month or each movement.
static double Average(const TFiyatSorgusu& wanted, const char* period)
{
    const CachedRows rows = Read("select sum(case sthar_gckod when 'G' then sthar_gcmik else 0 end) giren, sum(case "
                                 "sthar_gckod when 'G' then sthar_gcmik*"
            + kPrice
            + " else 0 end) deger,"
              " sum(case sthar_gckod when 'C' then sthar_gcmik else 0 end) cikan"
            + kMoved + " group by " + period + " order by " + period,
        wanted, {Day(wanted)});
    double there = 0, cost = 0;
    for (int i = 0; i < rows.RowCount(); i++) {
        const double in = rows.Float("GIREN", i), before = std::max(there, 0.0);
        if (in > 0)
            cost = (before * cost + rows.Float("DEGER", i)) / (before + in);
        there += in - rows.Float("CIKAN", i);
    }
    return cost;
}

// The receipts in the order in which they leave: behind what has left already stand those that leave now.
static double Layers(const TFiyatSorgusu& wanted, double quantity, bool newestFirst)
{
    const std::string order = newestFirst ? "sthar_tarih desc, inckeyno desc" : "sthar_tarih, inckeyno";
    const CachedRows rows = Read("with moved as (select *" + kMoved
            + "), gone as (select coalesce(sum(sthar_gcmik),0) as sum from moved where sthar_gckod='C'),"
              " layers as (select "
            + kPrice + " as price, sthar_gcmik as size, sum(sthar_gcmik) over (order by " + order
            + ") as top from moved where sthar_gckod='G' and sthar_gcmik>0),"
              " taken as (select price, least(top,gone.sum+$3::numeric)-greatest(top-size,gone.sum) as part from "
              "layers, gone)"
              " select sum(price*part)/sum(part) fiyat from taken where part>0",
        wanted, {Day(wanted), FloatToSQLStr(quantity > 0 ? quantity : 1).toStdString()});
    return rows.Float("FIYAT");
}

static double LastReceipt(const TFiyatSorgusu& wanted, const std::string& price, const char* condition = "")
{
    return Read("select " + price + " fiyat" + kMoved + " and sthar_gckod='G'" + condition
            + " order by sthar_tarih desc, inckeyno desc limit 1",
        wanted, {Day(wanted)})
        .Float("FIYAT");
}

// Of the main unit, though the card may hold it for another one. Detailed lists say themselves what they are for.
static double CardPrice(TFiyatSorgusu wanted, int currency, const QString& variant, bool withVat)
{
    const CachedRows card = Read("select * from stsabit where stok_kodu=$1", wanted);
    double price = 0;
    bool detailed = false;
    if (NeededSession().Company().FiatSistemi == 'E') {
        TFiyatManager prices;
        wanted.FiyatManager = &prices;
        const TStokFiyati listed = GetStockPrice(wanted);
        detailed = prices.FiyatAdedi() > 0;
        if (detailed)
            prices.SelectPrice(NeededSession().Branch(), variant, QString::number(currency), 1);
        price = detailed ? prices.GetSelectedPrice() : listed.DovTip == currency ? listed.Fiyat : 0;
    } else
        price = card.Float((wanted.A_S == 'A' ? "ALIS_FIAT" : "SATIS_FIAT") + QString::number(wanted.FiyatNo));
    const int unit = wanted.A_S == 'S' && !detailed ? card.Integer("FIAT_BIRIMI") : 1;
    if (unit > 3 || (withVat && card.Float("KDV_ORANI") <= 0))  // no VAT, no price with VAT
        return 0;
    if (unit == 2 || unit == 3) {
        const double parts = card.Float(unit == 2 ? "PAYDA_1" : "PAYDA2");
        if (parts == 0)
            RaiseWarning(
                Msg(26068, "The unit of the price has no denominator on the card of %1.").arg(wanted.StokKodu));
        price *= card.Float(unit == 2 ? "PAY_1" : "PAY2") / parts;
    }
    return withVat ? price * (1 + card.Float("KDV_ORANI") / 100) : price;
}

double GetStokBakiyeFiyat(QChar Yontem, TFiyatSorgusu Sorgu, double Miktar, int DovTip, const QString& YapKod)
{
    const char way = Yontem.toLatin1();
    if (way >= 'G' && way <= 'O') {
        Sorgu.A_S = way == 'G' ? 'A' : 'S';
        Sorgu.FiyatNo = way == 'G' ? 1 : (way - 'H') % 4 + 1;
        return CardPrice(Sorgu, DovTip, YapKod, way >= 'L');
    }
    switch (way) {
    case 'A': return Average(Sorgu, "date_trunc('year',sthar_tarih)");
    case 'B': return Average(Sorgu, "sthar_tarih, sthar_gckod<>'G', inckeyno");
    case 'C': return Layers(Sorgu, Miktar, true);
    case 'D': return Layers(Sorgu, Miktar, false);
    case 'E': return LastReceipt(Sorgu, kPrice);
    case 'F': return LastReceipt(Sorgu, "case when sthar_htur in ('L','M') then sthar_iaf else sthar_bf end");
    case 'P': return GetStockCardPrice('A', Sorgu.StokKodu, 1, true);
    case 'Q': return GetStockCardPrice('S', Sorgu.StokKodu, 1, true);
    case 'S': return Average(Sorgu, "date_trunc('month',sthar_tarih)");
    case 'T': return LastReceipt(Sorgu, "sthar_nf", " and sthar_ftirsip in ('2','4') and sthar_htur not in ('L','M')");
    default: return 0;
    }
}

// --- one stock on many days

namespace {
using TCostMovement = TStockCosts::TMovement;
using TCostMovements = std::span<const TCostMovement>;

struct TCostSums {
    long double costed = 0, onHand = 0, value = 0;  // costed: the receipts that bear a cost
    double Unit() const { return costed > 0 ? double(value / costed) : 0; }
    void Add(const TCostMovement& m)
    {
        if (m.kind == 'E') {
            value += m.net;
            return;
        }
        onHand += m.receipt ? m.quantity : -m.quantity;
        if (m.receipt && (!m.IsReturn() || m.cost > 0)) {
            costed += m.quantity;
            value += (long double)m.quantity * m.Price();
        } else if (!m.receipt && m.IsReturn()) {
            costed -= m.quantity;
            value -= (long double)m.quantity * m.net;
        }
    }
    void CarryOver()  // what is on hand goes on at the average so far
    {
        const double unit = Unit();
        costed = std::max(onHand, 0.0L);
        value = costed * unit;
    }
};

double WeightedCost(TCostMovements movements)
{
    TCostSums sums;
    for (const TCostMovement& m : movements)
        sums.Add(m);
    return sums.Unit();
}

double MonthlyCost(TCostMovements movements, const QDate& day)
{
    const auto monthOf = [](const QDate& date) { return date.year() * 12 + date.month(); };
    TCostSums sums;
    int month = 0;
    for (const TCostMovement& m : movements) {
        if (std::exchange(month, monthOf(m.day)) != monthOf(m.day))
            sums.CarryOver();
        sums.Add(m);
    }
    if (month != monthOf(day))
        sums.CarryOver();
    return sums.Unit();
}

double MovingCost(TCostMovements movements)
{
    TCostSums sums;
    for (const TCostMovement& m : movements) {
        if (m.receipt || m.kind == 'E') {
            sums.Add(m);
            continue;
        }
        const double unit = sums.Unit();
        sums.onHand -= m.quantity;
        sums.costed = sums.onHand > 0 ? sums.costed - m.quantity : 0;
        sums.value = sums.costed * unit;
    }
    return sums.Unit();
}

// The average of the receipts that are left when issues have taken the newest, or the oldest.
double RemainingCost(TCostMovements movements, bool newestLeave)
{
    std::deque<TCostMovement> layers;
    double owed = 0;  // issued, and not yet taken from a receipt
    for (const TCostMovement& m : movements) {
        if (m.kind == 'E' || m.kind == 'B')
            continue;
        if (m.receipt)
            layers.push_back(m);
        else
            owed += m.quantity;
        while (owed > 0 && !layers.empty()) {
            double& left = (newestLeave ? layers.back() : layers.front()).quantity;
            const double taken = std::min(left, owed);
            owed -= taken;
            left -= taken;
            if (left < 1e-9)
                newestLeave ? layers.pop_back() : layers.pop_front();
        }
    }
    TCostSums sums;
    for (const TCostMovement& layer : layers)
        sums.Add(layer);
    return sums.Unit();
}

TUnitCost LastReceiptCost(TCostMovements movements, bool gross)
{
    for (auto m = movements.rbegin(); m != movements.rend(); ++m)
        if (m->receipt && m->kind != 'E')
            return {gross && !m->IsReturn() ? m->gross : m->Price(), m->paymentDays};
    return {};
}
}

TStockCosts::TStockCosts(const QString& stock, bool allBranches)
{
    const int branch = NeededSession().Branch();
    const QString branches =
        allBranches ? "sube_kodu in (select sube_kodu from raporsubeler)" : Sql("sube_kodu = %1", branch);
    const QString statement = Sql(R"(
        select 'M' source, sthar_tarih, inckeyno, sthar_gckod, sthar_htur, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf,
               sthar_odegun, yapkod
        from tblsthar where stok_kodu = %1 and %2 and sthar_htur <> 'N'
             and not (sthar_htur = 'B' and coalesce(c_yedek6, '') = 'D')
        union all
        select 'T', null, case when sube_kodu = %3 then 1 else 0 end, null, null, null, son_gir_net_fiat,
               son_gir_br_fiat, null, null, yapkod
        from tblstokph where stok_kodu = %1 and %2 and depo_kodu = 0
        union all
        select 'C', null, null, null, null, null, alis_fiat1, null, null, null, null from stsabit where stok_kodu = %1
        order by 2, 3)",
        stock, SqlPiece{branches}, branch);
    const CachedRows rows(NeededSession().Connection().run(statement.toStdString()));
    for (int i = 0; i < rows.RowCount(); i++) {
        const QChar source = rows.Flag("SOURCE", ' ', i);
        const double net = rows.Float("STHAR_NF", i), gross = rows.Float("STHAR_BF", i);
        if (source == 'C')
            purchasePrice = net;
        else if (source == 'T')
            remembered[rows.Text("YAPKOD", i).trimmed()] = {net, gross};
        else
            movements.push_back({rows.Date("STHAR_TARIH", i).date(), rows.Flag("STHAR_GCKOD", ' ', i) == 'G',
                rows.Flag("STHAR_HTUR", ' ', i), rows.Float("STHAR_GCMIK", i), net, gross, rows.Float("STHAR_IAF", i),
                rows.Integer("STHAR_ODEGUN", i)});
    }
}

TUnitCost TStockCosts::MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant) const
{
    const auto end = std::ranges::upper_bound(movements, day, {}, &TMovement::day);
    const auto newYear = std::ranges::lower_bound(movements, QDate(day.year(), 1, 1), {}, &TMovement::day);
    const TCostMovements all(movements.begin(), end), thisYear(newYear, end);
    const TLastPrices last = remembered.value(variant);
    TUnitCost cost;
    switch (method) {
    case TCostMethod::LastNet:
    case TCostMethod::LastGross:
        cost = LastReceiptCost(all, method == TCostMethod::LastGross);
        if (cost.price == 0)
            cost.price = method == TCostMethod::LastGross ? last.gross : last.net;
        break;
    case TCostMethod::Weighted: cost.price = WeightedCost(thisYear); break;
    case TCostMethod::Moving: cost.price = MovingCost(thisYear); break;
    case TCostMethod::Purchase: cost.price = purchasePrice; break;
    case TCostMethod::Lifo: cost.price = RemainingCost(all, true); break;
    case TCostMethod::Fifo: cost.price = RemainingCost(all, false); break;
    case TCostMethod::Monthly: cost.price = MonthlyCost(all, day); break;
    }
    if (cost.price == 0 && !InvoiceSetting("KARLILIK_ALIS_FIYAT1_KULLANILMASIN"))
        cost.price = purchasePrice;
    if (cost.price == 0)
        cost.price = last.net;
    return cost;
}
