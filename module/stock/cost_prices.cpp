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

// One row answers this: the other movements are not read.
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
    if (unit > 3)
        return 0;
    if (unit == 2 || unit == 3) {
        const double parts = card.Float(unit == 2 ? "PAYDA_1" : "PAYDA2");
        if (parts == 0)
            RaiseWarning(
                Msg(26068, "The unit of the price has no denominator on the card of %1.").arg(wanted.StokKodu));
        price *= card.Float(unit == 2 ? "PAY_1" : "PAY2") / parts;
    }
    return withVat ? price * (1 + std::max(card.Float("KDV_ORANI"), 0.0) / 100) : price;
}

double GetStokBakiyeFiyat(QChar Yontem, TFiyatSorgusu Sorgu, double Miktar, int DovTip, const QString& YapKod)
{
    const char way = Yontem.toLatin1();
    if (way >= 'G' && way <= 'O') {
        Sorgu.A_S = way == 'G' ? 'A' : 'S';
        Sorgu.FiyatNo = way == 'G' ? 1 : (way - 'H') % 4 + 1;
        return CardPrice(Sorgu, DovTip, YapKod, way >= 'L');
    }
    const auto cost = [&](TCostMethod method) {
        return TStockCosts(Sorgu.StokKodu, TCostScope::Company)
            .Cost(method, Sorgu.Tarih.date(), Miktar > 0 ? Miktar : 1)
            .price;
    };
    switch (way) {
    case 'A': return cost(TCostMethod::Weighted);
    case 'B': return cost(TCostMethod::Moving);
    case 'C': return cost(TCostMethod::Lifo);
    case 'D': return cost(TCostMethod::Fifo);
    case 'E': return LastReceipt(Sorgu, kPrice);
    case 'F': return LastReceipt(Sorgu, "case when sthar_htur in ('L','M') then sthar_iaf else sthar_bf end");
    case 'P': return GetStockCardPrice('A', Sorgu.StokKodu, 1, true);
    case 'Q': return GetStockCardPrice('S', Sorgu.StokKodu, 1, true);
    case 'S': return cost(TCostMethod::Monthly);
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

// What is left of the receipts when issues have taken the newest, or the oldest; those that leave next come first.
std::deque<TCostMovement> RemainingLayers(TCostMovements movements, bool newestLeave)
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
    if (newestLeave)
        std::ranges::reverse(layers);
    return layers;
}

double LayerCost(TCostMovements movements, bool newestLeave, double leaving)
{
    TCostSums sums;
    for (TCostMovement& layer : RemainingLayers(movements, newestLeave)) {
        layer.quantity = std::min(layer.quantity, leaving);
        leaving -= layer.quantity;
        sums.Add(layer);
    }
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

TStockCosts::TStockCosts(const QString& stock, TCostScope scope)
{
    const int branch = NeededSession().Branch();
    const bool company = scope == TCostScope::Company;
    const QString branches = company ? "true"
        : scope == TCostScope::Branch
        ? Sql("sube_kodu = %1", branch)
        : "sube_kodu in (select sube_kodu from raporsubeler)";
    const char* staysInside = company ? "true" : "coalesce(c_yedek6, '') = 'D'";  // of a transfer
    const QString statement = Sql(R"(
        select 'M' source, sthar_tarih, inckeyno, sthar_gckod, sthar_htur, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf,
               sthar_odegun, yapkod
        from tblsthar where stok_kodu = %1 and %2 and sthar_htur <> 'N'
             and not (sthar_htur = 'B' and %4)
        union all
        select 'T', null, case when sube_kodu = %3 then 1 else 0 end, null, null, null, son_gir_net_fiat,
               son_gir_br_fiat, null, null, yapkod
        from tblstokph where stok_kodu = %1 and %2 and depo_kodu = 0
        union all
        select 'C', null, null, null, null, null, alis_fiat1, null, null, null, null from stsabit where stok_kodu = %1
        order by 2, 3)",
        stock, SqlPiece{branches}, branch, SqlPiece{staysInside});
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

TUnitCost TStockCosts::Cost(TCostMethod method, const QDate& day, double leaving) const
{
    const auto end = std::ranges::upper_bound(movements, day, {}, &TMovement::day);
    const auto newYear = std::ranges::lower_bound(movements, QDate(day.year(), 1, 1), {}, &TMovement::day);
    const TCostMovements all(movements.begin(), end), thisYear(newYear, end);
    switch (method) {
    case TCostMethod::LastNet: return LastReceiptCost(all, false);
    case TCostMethod::LastGross: return LastReceiptCost(all, true);
    case TCostMethod::Weighted: return {WeightedCost(thisYear)};
    case TCostMethod::Moving: return {MovingCost(thisYear)};
    case TCostMethod::Purchase: return {purchasePrice};
    case TCostMethod::Lifo: return {LayerCost(all, true, leaving)};
    case TCostMethod::Fifo: return {LayerCost(all, false, leaving)};
    case TCostMethod::Monthly: return {MonthlyCost(all, day)};
    }
    return {};
}

TUnitCost TStockCosts::MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant) const
{
    const TLastPrices last = remembered.value(variant);
    TUnitCost cost = Cost(method, day);
    if (cost.price == 0 && method <= TCostMethod::LastGross)
        cost.price = method == TCostMethod::LastGross ? last.gross : last.net;
    if (cost.price == 0 && !InvoiceSetting("KARLILIK_ALIS_FIYAT1_KULLANILMASIN"))
        cost.price = purchasePrice;
    if (cost.price == 0)
        cost.price = last.net;
    return cost;
}
