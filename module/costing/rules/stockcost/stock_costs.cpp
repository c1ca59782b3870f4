#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/document_lines.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <atomic>
#include <charconv>
#include <ranges>
#include <unordered_map>

// A report asks about each stock that was sold: its code, or the key of a movement, stands beside the text as $1, so
// that the server keeps the text.
static const SqlPiece kAsked{"$1"};
static std::unique_ptr<db::Result> ReadAbout(const QString& asked, const QString& statement)
{
    return NeededSession().Connection().run(statement.toStdString(), {asked.toStdString()});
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
    return CachedRows(
        ReadAbout(stock,
            Sql("select %3 price from tblmaliyethareket m where stok_kodu = %1 and maliyettarihi <= %2 "
                "and sthar_gckod = "
                "'G' and sthar_ftirsip in ('2', '4') and maliyetturu = 'J' and sthar_nf * sthar_gcmik > 0"
                " order by maliyettarihi desc, maliyetsirasi desc, inckeyno desc limit 1",
                kAsked, day.startOfDay(), NetPriceOf("m"))))
        .Float("PRICE");
}

static QString OfBranches(TCostScope scope)
{
    switch (scope) {
    case TCostScope::Branch: return Sql("sube_kodu = %1", NeededSession().Branch());
    case TCostScope::ReportBranches: return "sube_kodu in (select sube_kodu from raporsubeler)";
    default: return "true";
    }
}

// The movements that may count, by where they are.
static QString MovementsOf(const TCostSource& source)
{
    QString which = Sql("stok_kodu = %1 and %2", kAsked, SqlPiece{OfBranches(source.scope)});
    if (!source.variant.isEmpty())
        which += Sql(" and yapkod = %1", source.variant);
    if (source.warehouse > 0)
        which += CostingSwitch("DEPO_BAZINDA_MALIYET") ? Sql(" and depo_kodu = %1", source.warehouse) : " and false";
    return which;
}

// And by what they are. Transfers inside what counts change nothing: all of them for the company, else those that stay
// in their branch. A single warehouse gains and loses by them.
static QString KindsOf(const TCostSource& source)
{
    return source.warehouse > 0 ? "maliyetturu is not null"
        : source.scope == TCostScope::Company
        ? "maliyetturu not in ('B', 'D')"
        : "maliyetturu <> 'D'";
}

SqlPiece CostOfReturn(TEkMaliyetVar mode)
{
    return {mode == emvNo ? "sthar_iaf" : "(sthar_iaf + case when sthar_iaf > 0 then ekmaliyet else 0 end)"};
}

// What vouchers have spread over a movement, which its price holds.
static const char* ExtraCost(const TCostSource& source) { return source.EkMaliyetVar == emvNo ? "0" : "m.ekmaliyet"; }
static SqlPiece CostOfPurchase(const TCostSource& source) { return NetPriceOf("m", 1, ExtraCost(source)); }

// What customers gave back had cost what older goods do: it counts where nothing else has come. What waits for its
// invoice asks the other movements.
double SonGirisFiyati(const TCostSource& source, const QDate& day, bool gross)
{
    const auto last = [&](const SqlPiece& price, const QString& priced) {
        return SqlPiece{
            Sql("(select %1 price, maliyetturu kind from %2 m where %3 and maliyettarihi <= %4 and sthar_gckod = 'G' "
                "and %5 and %6 order by maliyettarihi desc, maliyetsirasi desc, inckeyno desc limit 1)",
                price, SqlPiece{HareketTablosu(source.EkMaliyetVar)}, SqlPiece{MovementsOf(source)}, day.startOfDay(),
                SqlPiece{KindsOf(source)}, SqlPiece{priced})};
    };
    const CachedRows found(ReadAbout(source.stock,
        Sql("select price, kind from (%1 union all %2) receipts limit 1",
            last(gross ? GrossPriceOf("m") : CostOfPurchase(source),
                Sql("(maliyetturu = 'W' or maliyetturu not in ('E', 'F', 'L') and (sthar_nf - %1) * sthar_gcmik > 0)",
                    SqlPiece{ExtraCost(source)})),
            last(CostOfReturn(source.EkMaliyetVar), "maliyetturu = 'L' and sthar_iaf > 0"))));
    if (found.Found() && found.Flag("KIND") == 'W')
        return TStockCosts(source).Cost(gross ? TCostMethod::LastGross : TCostMethod::LastNet, day).price;
    return found.Float("PRICE");
}

// The price of a piece in the second currency. Revaluations are value-only movements without an amount in lira; they
// count where the books convert every amount (I).
static QString CurrencyPrice()
{
    return Sql(R"(
        case when sthar_gckod = 'G' and maliyetturu = 'L' then firma_dovmal
             when maliyetturu not in ('E', 'F') or sthar_nf <> 0 then firma_dovtut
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
    ccCost,
    ccCurrency,
    ccPaymentDays,
    ccPlace,  // in the order of the day, where its key does not tell
    ccExtra,
    ccPaid,
    ccOrigin,
    ccWaits,
    ccVariant,
    ccCorrects,
    ccSupplier
};
static const QDate kFirstCostDay(1900, 1, 1);  // days are counted from there

// Amounts that others bill or are billed belong to goods which are left, or to those that have gone: price differences
// of customers, freight of what was delivered. A price difference goes by the document that it corrects, also where it
// was a waybill before. Of one that was typed nobody knows that: who sold the stock to the company is its supplier,
// whatever his card says; who only bought it is its customer. Of others, what they bill belongs to the stock, and what
// they are billed goes by the card. The server looks for sellers and buyers once, and only if there is such an amount.
// With "case" it looks among the stock's own lines: for a bare condition on the kind it walks through those of all
// stocks.
static QString AmountsOfStock()
{
    return Sql(R"((maliyetturu <> 'F' or coalesce(
        (select k_open_kind(d.ftirsip) in ('2', '4', '7') from tblfiyfarkmas d
            where d.farkfatno in (m.fisno, m.irsaliye_no) and d.sube_kodu = m.sube_kodu
            and coalesce(d.farkcari_kodu, d.cari_kodu) = m.sthar_aciklama
            and coalesce(d.farkftirsip, '1') in ('1', '3') = m.sthar_ftirsip in ('1', '3') limit 1),
        (sthar_aciklama in (select distinct b.sthar_aciklama from tblsthar b where b.stok_kodu = %1
            and b.sthar_gcmik <> 0 and b.sthar_htur not in ('L', 'M')
            and case b.sthar_ftirsip when '2' then true when '4' then not exists (select from tblfatuirs h
                where h.sube_kodu = b.sube_kodu and h.ftirsip = '4' and h.fatirs_no = b.fisno
                and h.cari_kodu = b.sthar_aciklama and h.tipi in (4, 5)) end)) is true
        or not ((sthar_aciklama in (select distinct s.sthar_aciklama from tblsthar s where s.stok_kodu = %1
                and s.sthar_ftirsip in ('1', '3') and s.sthar_gcmik <> 0)) is true
            or sthar_ftirsip in ('1', '3') and exists (
                select from tblcasabit c where c.cari_kod = sthar_aciklama and c.cari_tip in ('A', 'K', 'T'))))))",
        kAsked);
}

// "offset 0" has the server work out what a movement is once, and not for each place that asks. They are sorted here,
// where it takes a fraction of the time.
static std::unique_ptr<db::Result> ReadMovements(const TCostSource& source)
{
    const QString statement = Sql(R"(
        select 'M', maliyettarihi::date - date '1900-01-01', inckeyno, sthar_gckod,
               maliyetturu, sthar_gcmik, %8, %1, %2, sthar_odegun,
               nullif(maliyetsirasi, inckeyno), nullif(%9, 0),
               case when sthar_malfisk < sthar_gcmik then 1 - sthar_malfisk / sthar_gcmik else 1 end,
               case when sthar_ftirsip in ('2', '4') then 0 when sthar_htur = 'D' then 2 else 1 end,
               case when maliyetturu = 'W' or maliyetturu = 'L' and sthar_ftirsip = '3' and sthar_gckod = 'C'
                   and sthar_bf = 0 and sthar_gcmik <> 0 and coalesce(left(soyleyen, 1), '-') <> 'E' then 1 end, yapkod,
               case when maliyetturu = 'L' and sthar_gckod = 'C' then (select p.inckeyno from tblkalemdetay d
                   join tblsthar p on p.sube_kodu = m.sube_kodu and p.sthar_ftirsip in ('2', '4')
                   and p.fisno = d.iadefaturano and p.sthar_aciklama = m.sthar_aciklama and p.stok_kodu = m.stok_kodu
                   and p.sthar_gckod = 'G' and p.sthar_gcmik > 0 where d.refinckeyno = m.inckeyno and d.tablotipi = 1
                   order by (p.sira = d.iadesirano) is true desc, p.inckeyno desc limit 1)
                   when maliyetturu = 'F' then (select p.inckeyno from tblfiyfarkmas d join tblsthar p on p.stok_kodu = m.stok_kodu
                   and p.sube_kodu = d.sube_kodu and p.sthar_ftirsip in ('2', '4') and p.fisno = d.fatirs_no
                   and p.sthar_gckod = 'G' and p.sthar_gcmik > 0
                   left join tblfiyfarktra t on t.masinckeyno = d.inckeyno and t.stharinckeyno = p.inckeyno
                   where d.farkfatno in (m.fisno, m.irsaliye_no) and d.sube_kodu = m.sube_kodu
                   and coalesce(d.farkcari_kodu, d.cari_kodu) = m.sthar_aciklama
                   order by (d.fatirs_no = m.ekalan1) is true desc, t.inckeyno, p.inckeyno
                   offset (select count(*) from tblsthar b where b.sube_kodu = m.sube_kodu and b.fisno = m.fisno
                       and b.sthar_ftirsip = m.sthar_ftirsip and b.sthar_aciklama = m.sthar_aciklama
                       and b.stok_kodu = m.stok_kodu and b.ekalan1 is not distinct from m.ekalan1 and b.inckeyno < m.inckeyno)
                   limit 1) end,
               case when sthar_gckod = 'G' and sthar_ftirsip in ('2', '4') and sthar_gcmik > 0
                   or maliyetturu = 'L' and sthar_gckod = 'C' then sube_kodu || ' ' || sthar_aciklama end
        from (select * from %3 where %4 offset 0) m
        where %5 and %6
        union all
        select 'C', null, null, null, null, null, alis_fiat1, null, null, null, null, null, null, null, null, null, null,
               null
        from tblstsabit where stok_kodu = %7)",
        CostOfReturn(source.EkMaliyetVar), SqlPiece{CurrencyPrice()}, SqlPiece{HareketTablosu(source.EkMaliyetVar)},
        SqlPiece{MovementsOf(source)}, SqlPiece{KindsOf(source)}, SqlPiece{AmountsOfStock()}, kAsked,
        CostOfPurchase(source), SqlPiece{ExtraCost(source)});
    return ReadAbout(source.stock, statement);
}

TStockCosts::TStockCosts(const TCostSource& source) : source(source)
{
    const std::unique_ptr<db::Result> rows = ReadMovements(source);
    const auto text = [&](size_t row, TCostColumn column) { return rows->text(row, column).value_or(""); };
    const auto letter = [&](size_t row, TCostColumn column) {
        return text(row, column).empty() ? ' ' : text(row, column).front();
    };
    const auto number = [&](size_t row, TCostColumn column) {
        double value = 0;
        const std::string_view written = text(row, column);
        std::from_chars(written.data(), written.data() + written.size(), value);
        return value;
    };
    struct TPlace {
        double day, place;
        bool waits;  // what is left of a waybill: behind what was invoiced of it
        double key;
        size_t row;
        auto operator<=>(const TPlace&) const = default;
    };
    std::vector<TPlace> order;
    for (size_t row = 0; row < rows->rows(); row++)
        if (letter(row, ccSource) == 'C')
            purchasePrice = number(row, ccNet);
        else
            order.push_back({number(row, ccDay), number(row, text(row, ccPlace).empty() ? ccKey : ccPlace),
                !text(row, ccWaits).empty(), number(row, ccKey), row});
    std::ranges::sort(order, std::less());
    movements.reserve(order.size());
    std::map<std::string_view, int> variants{{"", 0}};
    std::unordered_map<std::string_view, int> bought;  // the last purchase from each supplier
    // Goods that go back without naming their purchase are of the last one.
    const auto corrects = [&](size_t row, double key) {
        const std::string_view supplier = text(row, ccSupplier);
        const int named = int(number(row, ccCorrects));
        if (named || supplier.empty())
            return named;
        int& last = bought[supplier];
        return letter(row, ccDirection) == 'G' ? (last = int(key), 0) : last;
    };
    for (const auto& [day, place, waits, key, row] : order)
        movements.push_back({.day = kFirstCostDay.addDays(qint64(day)),
            .receipt = letter(row, ccDirection) == 'G',
            .kind = letter(row, ccKind),
            .quantity = number(row, ccQuantity),
            .net = number(row, ccNet),
            .cost = number(row, ccCost),
            .currency = number(row, ccCurrency),
            .paymentDays = int(number(row, ccPaymentDays)),
            .key = int(key),
            .corrects = corrects(row, key),
            .extra = number(row, ccExtra),
            .paid = number(row, ccPaid),
            .origin = TOrigin(int(number(row, ccOrigin))),
            .waits = !text(row, ccWaits).empty(),
            .variant = variants.try_emplace(text(row, ccVariant), int(variants.size())).first->second,
            .noted = {number(row, ccNet), number(row, ccCurrency), int(key)}});
    PriceWaitingGoods();
    LeaveOutTyped();
}

// Where such goods hadn't come before, they cost what the others paid. The others are asked once for all that is typed.
void TStockCosts::PriceWaitingGoods()
{
    if (PriceWaiting(movements) || source.scope == TCostScope::Company || !HasBranches())
        return;
    if (!*elsewhere) {
        elsewhere->emplace();
        const TStockCosts all(
            {.stock = source.stock, .scope = TCostScope::Company, .EkMaliyetVar = source.EkMaliyetVar});
        for (const TCostMovement& m : all.movements)
            if (m.waits && m.net > m.extra)
                (**elsewhere)[m.key] = {m.net, m.currency, m.pricedBy};
    }
    for (TCostMovement& m : movements)
        if (const auto same = m.waits ? (*elsewhere)->find(m.key) : (*elsewhere)->end(); same != (*elsewhere)->end())
            m.elsewhere = same->second;
    PriceWaiting(movements);
}

TStockCosts::TStockCosts(const TStockCosts& read, const TTypedGoods& typed)
    : source{read.source.stock, read.source.scope, read.source.EkMaliyetVar, read.source.warehouse, read.source.variant,
        typed},
      movements(read.movements), purchasePrice(read.purchasePrice), elsewhere(read.elsewhere)
{
    LeaveOutTyped();
}

void TStockCosts::LeaveOutTyped()
{
    const auto typed = [&](const TCostMovement& m) { return source.typed.rows.contains(m.key); };
    const auto first = std::ranges::find_if(movements, typed);
    if (first == movements.end())
        return;
    typedOn = first->day;
    beforeTyped = size_t(first - movements.begin());
    typedBringPrice = std::any_of(first, movements.end(),
        [&](const TCostMovement& m) { return typed(m) && m.IsPricedReceipt() && !m.IsReturn(); });
    movements.erase(std::remove_if(first, movements.end(), typed), movements.end());
    PriceWaitingGoods();  // these may have told it
}

TCostMovements TStockCosts::Until(const QDate& day) const
{
    if (day == typedOn)
        return TCostMovements(movements).first(beforeTyped);
    return {movements.begin(), std::ranges::upper_bound(movements, day, {}, &TCostMovement::day)};
}

void TStockCosts::ChangeCost(int movement, double by)
{
    if (const auto found = std::ranges::find(movements, movement, &TCostMovement::key); found != movements.end())
        found->cost += by;
}

QDate TStockCosts::DayOfGoods(int key, const QDate& otherwise) const
{
    const auto movement = std::ranges::find(movements, key, &TCostMovement::key);
    return movement == movements.end() ? otherwise : movement->day;
}

std::vector<TLifoFifoKalem> TStockCosts::Kalanlar(TCostMethod method, const QDate& day) const
{
    return KalanGirisler(Until(day), method == TCostMethod::Lifo);
}

// Of the last receipts alone: whether a price holds VAT takes a look at its document.
double TStockCosts::PriceOf(const TCostMovement& receipt, bool gross) const
{
    if (!gross || receipt.IsReturn())
        return receipt.Price();
    const int said = receipt.waits ? receipt.pricedBy : receipt.key;
    const auto [known, isNew] = grossPrices.try_emplace(said);
    if (isNew)
        known->second =
            CachedRows(ReadAbout(QString::number(said),
                           Sql("select %1 price from tblsthar m where inckeyno = %2", GrossPriceOf("m"), kAsked)))
                .Float("PRICE");
    return known->second;
}

TUnitCost TStockCosts::Cost(TCostMethod method, const QDate& day, double leaving, const QDate& since) const
{
    const TCostMovements all = Until(day);
    TUnitCost cost;
    switch (method) {
    case TCostMethod::LastNet:
    case TCostMethod::LastGross:
        if (const TCostMovement* last = LastReceipt(all))
            cost = {.price = PriceOf(*last, method == TCostMethod::LastGross), .paymentDays = last->paymentDays};
        return cost;
    case TCostMethod::Purchase: cost.price = purchasePrice; break;
    case TCostMethod::Weighted: cost = WeightedCost(all, since.isValid() ? since : QDate(day.year(), 1, 1)); break;
    case TCostMethod::Moving: cost = MovingCost(all); break;
    case TCostMethod::Lifo:
    case TCostMethod::Fifo: cost = LayerCost(Kalanlar(method, day), leaving, source.typed.before); break;
    case TCostMethod::Monthly: cost = MonthlyCost(all, day); break;
    }
    if (cost.price == 0)  // nothing is there any more, or the card has no price
        cost.price = Cost(TCostMethod::LastNet, day).price;
    return cost;
}

// Few stocks need it, and then for each variant. What the session's own branch remembers comes last, and counts.
TStockCosts::TLastPrices TStockCosts::Remembered(const QString& variant) const
{
    if (!remembered) {
        remembered.emplace();
        const CachedRows rows(ReadAbout(source.stock,
            Sql("select yapkod, son_gir_net_fiat, son_gir_br_fiat from tblsongiris"
                " where stok_kodu = %1 and %2 order by sube_kodu = %3",
                kAsked, SqlPiece{OfBranches(source.scope)}, NeededSession().Branch())));
        for (int row = 0; row < rows.RowCount(); row++)
            (*remembered)[rows.Text("YAPKOD", row)] = {
                rows.Float("SON_GIR_NET_FIAT", row), rows.Float("SON_GIR_BR_FIAT", row)};
    }
    return remembered->value(variant);
}

static const TSpecialParam cardPriceIsNoCost{
    "FATURA", "KARLILIK_ALIS_FIYAT1_KULLANILMASIN", 43715, "A stock without a cost counts at its last purchase"};

// What customers gave back had cost what older goods do: it counts where nothing else has come. If the document that is
// typed anew brought those, it would be valued by itself.
double TStockCosts::FirstPrice(bool gross) const
{
    const TCostMovement* back = nullptr;
    for (const TCostMovement& m : movements)
        if (m.IsPricedReceipt()) {
            if (!m.IsReturn())
                return PriceOf(m, gross);
            back = back ? back : &m;
        }
    return back && !typedBringPrice ? back->Price() : 0;
}

TUnitCost TStockCosts::MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant) const
{
    const auto first = [&](bool gross) {
        const double came = FirstPrice(gross);
        return came != 0 ? came : gross ? Remembered(variant).gross : Remembered(variant).net;
    };
    TUnitCost cost = Cost(method, day);
    if (cost.price == 0 && method <= TCostMethod::LastGross)
        cost.price = first(method == TCostMethod::LastGross);
    if (cost.price == 0 && !cardPriceIsNoCost.IsOn())
        cost.price = purchasePrice;
    if (cost.price == 0)
        cost.price = first(false);
    return cost;
}

TUnitCost TStockCosts::CostOfIssue(TCostMethod method, int key, const QDate& day, const QString& variant) const
{
    return CostWhenItLeft(method, key, [&] { return MaliyetFiyatiBul(method, day, variant); });
}

TWhenLeft TStockCosts::WhenItLeft(int key) const
{
    if (!left)
        left = WhenTheyLeft(movements);
    const auto found = left->find(key);
    return found == left->end() ? TWhenLeft() : found->second;
}

TUnitCost TStockCosts::CostWhenItLeft(TCostMethod method, int key, const std::function<TUnitCost()>& ofDay) const
{
    TUnitCost cost;
    double there = 1;
    if (method == TCostMethod::Lifo || method == TCostMethod::Fifo) {
        const auto [known, isNew] = issued.try_emplace(method);
        if (isNew)
            known->second = IssueCosts(movements, method == TCostMethod::Lifo);
        if (const auto found = known->second.find(key); found != known->second.end())
            cost = found->second;
    } else if (method == TCostMethod::Moving || method <= TCostMethod::LastGross) {
        const TWhenLeft when = WhenItLeft(key);
        there = when.there;
        if (method == TCostMethod::Moving)
            cost = when.moving;
        else if (when.receipt >= 0) {
            const TCostMovement& receipt = movements[size_t(when.receipt)];
            cost = {.price = PriceOf(receipt, method == TCostMethod::LastGross), .paymentDays = receipt.paymentDays};
        }
    }
    if (cost.price == 0)
        return ofDay();
    if (there < 1)
        cost.price = there * cost.price + (1 - there) * ofDay().price;
    return cost;
}

double TStockCosts::LastPurchase(const QDate& day, int issue) const
{
    const int before = issue ? WhenItLeft(issue).receipt : -1;
    const TCostMovements all = before < 0 ? Until(day) : TCostMovements(movements).first(size_t(before) + 1);
    const auto latest = std::views::reverse(all);
    const auto last = std::ranges::find_if(latest, &TCostMovement::IsPurchase);
    return last == latest.end() ? 0 : last->net - last->extra;
}
