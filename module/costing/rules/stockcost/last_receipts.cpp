// What the last receipt of a stock cost, without reading the others.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "module/costing/rules/stockcost/stock_costs.h"

// Movements of one day are told apart by maliyetsirasi and then by key, so that the choice is
// definite.
static const char* const kLatestFirst = "order by maliyettarihi desc, maliyetsirasi desc, inckeyno desc limit 1";

// No branch is asked for, so purchases of all branches count. A receipt with no price or no
// quantity makes the product 0 and is passed over for an older one.
double SonAlisFiyati(const QString& stock, const QDate& day)
{
    return CachedRows(
        ReadAbout(stock,
            Sql("select %1 price from tblmaliyethareket m where stok_kodu = %2 and maliyettarihi <= %3 and "
                "sthar_gckod = 'G' and sthar_ftirsip in ('2', '4') and %4 and sthar_nf * sthar_gcmik > 0 %5",
                NetPriceOf("m"), kAsked, day.startOfDay(), IsOneOf({TMovementKind::Goods}), SqlPiece{kLatestFirst})))
        .Float("PRICE");
}

// What customers gave back had cost what older goods do: it counts where nothing else has come. What awaits its price
// asks the other movements.
double SonGirisFiyati(const TCostSource& source, const QDate& day, bool gross)
{
    using enum TMovementKind;
    const auto last = [&](const SqlPiece& price, const QString& priced) {
        // The brackets let each half of the union below have its own order and limit.
        return SqlPiece{Sql("(select %1 price, %2 awaits from %3 m where %4 and maliyettarihi <= %5 and "
                            "sthar_gckod = 'G' and %6 and %7 %8)",
            price, IsOneOf({Uninvoiced}), SqlPiece{MovementsWith(source.EkMaliyetVar)}, IsOfSource(source),
            day.startOfDay(), ChangesCosts(source), SqlPiece{priced}, SqlPiece{kLatestFirst})};
    };
    // An uninvoiced receipt qualifies whatever its price, so that it isn't skipped for an older
    // one and can show up as awaiting. Others need a price beyond their extra costs: 10 pieces at
    // 2, all of it extra, give (2 - 2) * 10 = 0 and don't count.
    const QString isPriced = Sql("(%1 or not %2 and (sthar_nf - %3) * sthar_gcmik > 0)", IsOneOf({Uninvoiced}),
        IsOneOf({Amount, BilledAmount, Return}), SqlPiece{ExtraCostOf(source.EkMaliyetVar)});
    const QString isPricedReturn = Sql("%1 and sthar_iaf > 0", IsOneOf({Return}));
    const CachedRows found(ReadAbout(source.stock,
        Sql("select price, awaits from (%1 union all %2) receipts limit 1",
            last(gross ? GrossPriceOf("m") : CostOfPurchase(source.EkMaliyetVar), isPriced),
            last(CostOfReturn(source.EkMaliyetVar), isPricedReturn))));
    // PostgreSQL writes true as "t". The price read with such a row is ignored, and TStockCosts
    // works it out for the same source and day.
    if (found.Text("AWAITS") == "t")
        return TStockCosts(source).Cost(gross ? TCostMethod::LastGross : TCostMethod::LastNet, day).price;
    return found.Float("PRICE");
}
