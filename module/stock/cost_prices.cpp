/*
 * Finds the price of one piece for a method letter. G to O go to CardPrice, which reads the stock
 * card or, for a document, the price lists; P and Q ask GetStockCardPrice; the rest come from the
 * movements through TStockCosts. TStocksRead keeps those costs between calls, and its ChangeCost
 * must be told of a changed movement so that they stay current. The typed rows of a line are added
 * in a separate object, so the kept costs never contain them.
 */
#include "module/stock/cost_prices.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "platform/base/errors.h"

// Of the main unit, though the card may hold it for another one. Detailed lists say themselves what they are for.
static double CardPrice(TFiyatSorgusu wanted, int currency, const QString& variant, bool withVat, bool listed)
{
    const CachedRows card(
        NeededSession().Connection().run("select * from stsabit where stok_kodu=$1", {wanted.StokKodu.toStdString()}));
    double price = 0;
    bool detailed = false;
    if (listed && NeededSession().Company().FiatSistemi == 'E') {
        const TStokFiyati found = GetStockPrice(wanted), own = found.Of(variant, 1, currency);
        detailed = found.Satirlar.FiyatAdedi() > 0;
        // A list price in another currency than the wanted one counts as none.
        price = own.DovTip == currency ? own.Fiyat : 0;
    } else
        price = card.Float((wanted.A_S == 'A' ? "ALIS_FIAT" : "SATIS_FIAT") + QString::number(wanted.FiyatNo));
    // Only a sales price from the card itself is converted; purchase prices and detailed lists are
    // taken as they are.
    const int unit = wanted.A_S == 'S' && !detailed ? card.Integer("FIAT_BIRIMI") : 1;
    // The card is asked for factors of units 2 and 3 only, so a higher unit ends as "nothing is
    // known".
    if (unit > 3)
        return 0;
    // A price of 120 for a unit with numerator 1 and denominator 12 becomes 10 for the main unit.
    // A zero denominator is reported before the division.
    if (unit == 2 || unit == 3) {
        const double parts = card.Float(unit == 2 ? "PAYDA_1" : "PAYDA2");
        if (parts == 0)
            RaiseWarning(
                Msg(26068, "The unit of the price has no denominator on the card of %1.").arg(wanted.StokKodu));
        price *= card.Float(unit == 2 ? "PAY_1" : "PAY2") / parts;
    }
    return withVat ? price * (1 + std::max(card.Float("KDV_ORANI"), 0.0) / 100) : price;
}

// Costs are built at the first request for a branch, stock and scope, and found again later. The
// typed rows are not part of the key: hand in a source without them, or they would stick for the
// next caller. References stay valid while the map grows.
const TStockCosts& TStocksRead::Of(const TCostSource& stock)
{
    return stocks.try_emplace({NeededSession().Branch(), stock.stock, stock.scope}, stock).first->second;
}

bool IsCardPrice(QChar way) { return way >= 'G' && way <= 'Q'; }

// The key is compared by stock alone, so each branch and scope read for it learns of the change.
void TStocksRead::ChangeCost(const QString& stock, int movement, double by)
{
    for (auto& [key, costs] : stocks)
        if (std::get<QString>(key) == stock)
            costs.ChangeCost(movement, by);
}

double GetStokBakiyeFiyat(QChar Yontem, TFiyatSorgusu Sorgu, double Miktar, int DovTip, const QString& YapKod,
    const TTypedGoods& typed, bool ofDocument, TStocksRead* read)
{
    const char way = Yontem.toLatin1();
    if (way >= 'G' && way <= 'O') {
        Sorgu.A_S = way == 'G' ? 'A' : 'S';
        // H to K are sales prices 1 to 4, and L to O the same four with VAT: for M, 5 % 4 + 1
        // gives price 2. Sorgu is the function's own copy, so the caller's query stays as it was.
        Sorgu.FiyatNo = way == 'G' ? 1 : (way - 'H') % 4 + 1;
        return CardPrice(Sorgu, DovTip, YapKod, way >= 'L', ofDocument);
    }
    const TCostSource stock{.stock = Sorgu.StokKodu, .typed = typed};
    const QDate day = Sorgu.Tarih.date();
    TStocksRead alone;
    // Without a store from the caller, "alone" serves for this one call.
    const auto costsOf = [&](TCostScope scope) {
        return TStockCosts((read ? *read : alone).Of({.stock = Sorgu.StokKodu, .scope = scope}), typed);
    };
    const auto cost = [&](TCostMethod method) {
        const TStockCosts costs = costsOf(ScopeOfCosts(method, TCostScope::Branch));
        // A quantity of 0 or less asks for the cost of one piece.
        const auto ofDay = [&] { return costs.Cost(method, day, Miktar > 0 ? Miktar : 1); };
        const double price = (typed.issue ? costs.CostWhenItLeft(method, typed.issue, ofDay) : ofDay()).price;
        // A cost of 0 means that none was found, so the first price stands in; "last" does the
        // same for E, F and T.
        return price != 0 ? price : costs.FirstPrice(method == TCostMethod::LastGross);
    };
    const auto last = [&](double price) { return price != 0 ? price : TStockCosts(stock).FirstPrice(way == 'F'); };
    const bool wholeDay = typed.rows.isEmpty() && !typed.issue;  // else it matters what had come by then
    switch (way) {
    case 'A': return cost(TCostMethod::Weighted);
    case 'B': return cost(TCostMethod::Moving);
    case 'C': return cost(TCostMethod::Lifo);
    case 'D': return cost(TCostMethod::Fifo);
    case 'E': return wholeDay ? last(SonGirisFiyati(stock, day, false)) : cost(TCostMethod::LastNet);
    case 'F': return wholeDay ? last(SonGirisFiyati(stock, day, true)) : cost(TCostMethod::LastGross);
    case 'P': return GetStockCardPrice('A', Sorgu.StokKodu, 1, true);
    case 'Q': return GetStockCardPrice('S', Sorgu.StokKodu, 1, true);
    case 'S': return cost(TCostMethod::Monthly);
    case 'T':
        return last(
            wholeDay ? SonAlisFiyati(Sorgu.StokKodu, day) : costsOf(TCostScope::Branch).LastPurchase(day, typed.issue));
    // A letter without a case, such as R, ends here.
    default: return 0;
    }
}
