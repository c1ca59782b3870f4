#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <atomic>
#include <charconv>

static CachedRows ReadCostRows(const QString& statement)
{
    return CachedRows(NeededSession().Connection().run(statement.toStdString()));
}

// Asked until the answer is yes: a database without the view may get it while the program runs.
static void CheckStharEkMaliyet()
{
    static std::atomic<bool> found = false;
    if (!found && !db::TableExists(NeededSession().Connection(), "stharekmaliyet"))
        RaiseWarning(Msg(4, 2561, "The movements with extra costs (STHAREKMALIYET) are missing in the database."));
    found = true;
}

const char* HareketTablosu(TEkMaliyetVar mode)
{
    CheckStharEkMaliyet();
    switch (mode) {
    case emvNo: return "tblmaliyethareket";
    case emvSerbestDagHaric: return "tblstharfaturaliekmaliyet";
    default: return "tblstharekmaliyet";
    }
}

static bool CostingSwitch(const char* name) { return GetCachedParamQueryBySQL("MALIYETPARAM")->IsOn(name); }

TCostScope ScopeOfCosts(TCostMethod method, TCostScope wanted)
{
    const bool together = method == TCostMethod::Monthly && CostingSwitch("SUBE_DAHIL_MALIYET")
        && (NeededSession().Company().MerkezMi || NeededSession().Company().IsletmeKodu == 0);
    return together ? TCostScope::Company : wanted;
}

static const TSpecialParam costsByBranch{
    "MALIYET", "SUBE_BAZINDA_MALIYET", 43714, "Costs of stocks are worked out for each branch by itself."};

bool SubeBazindaMaliyetMi()
{
    return NeededSession().State().KorvanUrunNumarasi == 0 && HasBranches() && !CostingSwitch("SUBE_DAHIL_MALIYET")
        && GetCachedParamQueryBySQL("MALIYETPARAM")->Text("YEDEK1").isEmpty() && costsByBranch.IsOn();
}

double SonAlisFiyati(const QString& stock, const QDate& day)
{
    return ReadCostRows(
        Sql("select sthar_nf from tblmaliyethareket where stok_kodu = %1 and sthar_tarih <= %2 and sthar_gckod = "
            "'G' and sthar_ftirsip in ('2', '4') and maliyetturu = 'J'"
            " order by sthar_tarih desc, inckeyno desc limit 1",
            stock, day.startOfDay()))
        .Float("STHAR_NF");
}

static QString OfBranches(TCostScope scope)
{
    switch (scope) {
    case TCostScope::Branch: return Sql("sube_kodu = %1", NeededSession().Branch());
    case TCostScope::ReportBranches: return "sube_kodu in (select sube_kodu from raporsubeler)";
    default: return "true";
    }
}

// Transfers inside what counts change nothing: all of them for the company, else those that stay in their branch. A
// single warehouse gains and loses by them.
static QString MovementsThatCount(const TCostSource& source)
{
    QString which = "maliyetturu is not null and " + OfBranches(source.scope);
    if (!source.variant.isEmpty())
        which += Sql(" and yapkod = %1", source.variant);
    if (source.warehouse > 0)
        which += CostingSwitch("DEPO_BAZINDA_MALIYET") ? Sql(" and depo_kodu = %1", source.warehouse) : " and false";
    else
        which += source.scope == TCostScope::Company ? " and maliyetturu not in ('B', 'D')" : " and maliyetturu <> 'D'";
    return which;
}

// What a customer gives back is valued at its cost, so its share belongs there.
static QString CostOfReturn(const TCostSource& source)
{
    return source.EkMaliyetVar == emvNo ? "sthar_iaf" : "sthar_iaf + case when sthar_iaf > 0 then ekmaliyet else 0 end";
}

double SonGirisFiyati(const TCostSource& source, const QDate& day, bool gross)
{
    return ReadCostRows(
        Sql("select case maliyetturu when 'L' then %1 else %2 end price from %3 where stok_kodu = "
            "%4 and sthar_tarih <= %5 and sthar_gckod = 'G' and maliyetturu <> 'E'"
            " and (maliyetturu not in ('B', 'D') or sthar_nf * sthar_gcmik <> 0) and %6"
            " order by sthar_tarih desc, inckeyno desc limit 1",
            SqlPiece{CostOfReturn(source)}, SqlPiece{gross ? "sthar_bf" : "sthar_nf"},
            SqlPiece{HareketTablosu(source.EkMaliyetVar)}, source.stock, day.startOfDay(),
            SqlPiece{MovementsThatCount(source)}))
        .Float("PRICE");
}

// The price of a piece in the second currency. Revaluations are value-only movements without an amount in lira; they
// count where the books convert every amount (I).
static QString CurrencyPrice()
{
    return Sql(R"(
        case when sthar_gckod = 'G' and maliyetturu = 'L' then firma_dovmal
             when maliyetturu <> 'E' or sthar_nf <> 0 then firma_dovtut
             when %1 = 0 then 0
             when sthar_aciklama = 'DEGERLEME' then case sthar_gckod when 'G' then firma_dovtut else -firma_dovmal end
             when sthar_aciklama = 'IADE DEGERLEME' then case sthar_gckod when 'G' then firma_dovmal else -firma_dovtut end
        end)",
        int(NeededSession().State().DovizliMuhasebeVar == 'I'));
}

// Many rows: their values are taken by place.
enum TCostColumn : size_t {
    ccSource,
    ccDay,
    ccKey,
    ccDirection,
    ccKind,
    ccQuantity,
    ccNet,
    ccGross,
    ccCost,
    ccCurrency,
    ccPaymentDays,
    ccVariant
};
static const QDate kFirstCostDay(1900, 1, 1);  // days are counted from there

static std::unique_ptr<db::Result> ReadMovements(const TCostSource& source)
{
    const char* table = HareketTablosu(source.EkMaliyetVar);
    const QString statement = Sql(R"(
        select 'M', sthar_tarih - date '1900-01-01', inckeyno, sthar_gckod, maliyetturu, sthar_gcmik, sthar_nf, sthar_bf,
               %5, %6, sthar_odegun, yapkod
        from %2 where stok_kodu = %1 and %3
        union all
        select 'T', null, case when sube_kodu = %7 then 1 else 0 end, null, null, null, son_gir_net_fiat,
               son_gir_br_fiat, null, null, null, yapkod
        from tblsongiris where stok_kodu = %1 and %4
        union all
        select 'C', null, null, null, null, null, alis_fiat1, null, null, null, null, null
        from tblstsabit where stok_kodu = %1
        order by 2, 3)",
        source.stock, SqlPiece{table}, SqlPiece{MovementsThatCount(source)}, SqlPiece{OfBranches(source.scope)},
        SqlPiece{CostOfReturn(source)}, SqlPiece{CurrencyPrice()}, NeededSession().Branch());
    return NeededSession().Connection().run(statement.toStdString());
}

TStockCosts::TStockCosts(const TCostSource& source)
{
    const std::unique_ptr<db::Result> rows = ReadMovements(source);
    for (size_t row = 0; row < rows->rows(); row++) {
        const auto text = [&](TCostColumn column) { return rows->text(row, column).value_or(std::string_view()); };
        const auto letter = [&](TCostColumn column) { return text(column).empty() ? ' ' : text(column).front(); };
        const auto number = [&](TCostColumn column) {
            double value = 0;
            std::from_chars(text(column).data(), text(column).data() + text(column).size(), value);
            return value;
        };
        if (letter(ccSource) == 'C')
            purchasePrice = number(ccNet);
        else if (letter(ccSource) == 'T')
            remembered[QString::fromUtf8(text(ccVariant)).trimmed()] = {number(ccNet), number(ccGross)};
        else
            movements.push_back({.day = kFirstCostDay.addDays(qint64(number(ccDay))),
                .receipt = letter(ccDirection) == 'G',
                .kind = letter(ccKind),
                .quantity = number(ccQuantity),
                .net = number(ccNet),
                .gross = number(ccGross),
                .cost = number(ccCost),
                .currency = number(ccCurrency),
                .paymentDays = int(number(ccPaymentDays))});
    }
}

TCostMovements TStockCosts::Until(const QDate& day) const
{
    return {movements.begin(), std::ranges::upper_bound(movements, day, {}, &TCostMovement::day)};
}

std::vector<TLifoFifoKalem> TStockCosts::Kalanlar(TCostMethod method, const QDate& day) const
{
    return KalanGirisler(Until(day), method == TCostMethod::Lifo);
}

TUnitCost TStockCosts::Cost(TCostMethod method, const QDate& day, double leaving, const QDate& since) const
{
    const TCostMovements all = Until(day);
    const auto first = std::ranges::lower_bound(
        all, since.isValid() ? since : QDate(day.year(), 1, 1), {}, &TCostMovement::day);
    const TCostMovements period(first, all.end());
    switch (method) {
    case TCostMethod::LastNet: return LastReceiptCost(all, false);
    case TCostMethod::LastGross: return LastReceiptCost(all, true);
    case TCostMethod::Weighted: return WeightedCost(period);
    case TCostMethod::Moving: return MovingCost(period);
    case TCostMethod::Purchase: return {.price = purchasePrice};
    case TCostMethod::Lifo:
    case TCostMethod::Fifo: return LayerCost(Kalanlar(method, day), leaving);
    case TCostMethod::Monthly: return MonthlyCost(all, day);
    }
    return {};
}

static const TSpecialParam cardPriceIsNoCost{
    "FATURA", "KARLILIK_ALIS_FIYAT1_KULLANILMASIN", 43715, "A stock without a cost counts at its last purchase"};

TUnitCost TStockCosts::MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant) const
{
    const TLastPrices last = remembered.value(variant);
    TUnitCost cost = Cost(method, day);
    if (cost.price == 0 && method <= TCostMethod::LastGross)
        cost.price = method == TCostMethod::LastGross ? last.gross : last.net;
    if (cost.price == 0 && !cardPriceIsNoCost.IsOn())
        cost.price = purchasePrice;
    if (cost.price == 0)
        cost.price = last.net;
    return cost;
}
