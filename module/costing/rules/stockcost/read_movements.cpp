#include "module/costing/rules/stockcost/read_movements.h"
#include "module/core/session/session.h"
#include <charconv>
#include <unordered_map>
#include <variant>

// The codes of a movement "m": sthar_gckod G came in, C went out; sthar_ftirsip 1 sale, 2 purchase, 3 and 4 their
// waybills; sthar_htur L and M returns, E an amount, D what a count has found.

// ---- What it is

static SqlPiece IsReturn() { return IsOneOf({TMovementKind::Return}); }
static SqlPiece IsBilledAmount() { return IsOneOf({TMovementKind::BilledAmount}); }
static SqlPiece IsAmount() { return IsOneOf({TMovementKind::Amount, TMovementKind::BilledAmount}); }

// ---- What the server works out for its fields

// The price of a piece in the second currency. Revaluations are value-only movements without an amount in lira; they
// count where the books convert every amount (I).
static QString CurrencyPrice()
{
    return Sql(R"(
        case when sthar_gckod = 'G' and %1 then firma_dovmal
             when not %2 or sthar_nf <> 0 then firma_dovtut
             when %3 = 0 then 0
             when sthar_aciklama = 'DEGERLEME' then case sthar_gckod when 'G' then firma_dovtut else -firma_dovmal end
             when sthar_aciklama = 'IADE DEGERLEME' then case sthar_gckod when 'G' then firma_dovmal else -firma_dovtut end
        end)",
        IsReturn(), IsAmount(), int(NeededSession().State().DovizliMuhasebeVar == 'I'));
}

// 0.8 where 2 of 10 were free.
static const char* const kPaidPart = "case when sthar_malfisk <> 0 and sthar_malfisk < sthar_gcmik"
                                     " then 1 - sthar_malfisk / sthar_gcmik end";

static QString Origin()
{
    return Sql("case when sthar_ftirsip in ('2', '4') then %1 when sthar_htur = 'D' then %2 else %3 end",
        int(TOrigin::Bought), int(TOrigin::Found), int(TOrigin::Made));
}

// Nobody has said that the goods of a waybill go back for nothing (E).
static QString AwaitsPrice()
{
    return Sql("%1 or %2 and sthar_ftirsip = '3' and sthar_gckod = 'C' and sthar_bf = 0 and sthar_gcmik <> 0"
               " and coalesce(left(soyleyen, 1), '-') <> 'E'",
        IsOneOf({TMovementKind::Uninvoiced}), IsReturn());
}

// That goods went back of: the line of the invoice that their document names, or else its last one with this stock.
static const char* const kPurchaseOfReturn = R"((
    select p.inckeyno from tblkalemdetay d join tblsthar p on p.sube_kodu = m.sube_kodu
        and p.sthar_ftirsip in ('2', '4') and p.fisno = d.iadefaturano and p.sthar_aciklama = m.sthar_aciklama
        and p.stok_kodu = m.stok_kodu and p.sthar_gckod = 'G' and p.sthar_gcmik > 0
    where d.refinckeyno = m.inckeyno and d.tablotipi = 1
    order by (p.sira = d.iadesirano) is true desc, p.inckeyno desc limit 1))";

// Whose price is put right: the second line of a price difference is that of the second purchase, and so on.
static const char* const kPurchaseOfDifference = R"((
    select p.inckeyno from tblfiyfarkmas d join tblsthar p on p.stok_kodu = m.stok_kodu
        and p.sube_kodu = d.sube_kodu and p.sthar_ftirsip in ('2', '4') and p.fisno = d.fatirs_no
        and p.sthar_gckod = 'G' and p.sthar_gcmik > 0
    left join tblfiyfarktra t on t.masinckeyno = d.inckeyno and t.stharinckeyno = p.inckeyno
    where d.farkfatno in (m.fisno, m.irsaliye_no) and d.sube_kodu = m.sube_kodu
        and coalesce(d.farkcari_kodu, d.cari_kodu) = m.sthar_aciklama
    order by (d.fatirs_no = m.ekalan1) is true desc, t.inckeyno, p.inckeyno
    offset (select count(*) from tblsthar b where b.sube_kodu = m.sube_kodu and b.fisno = m.fisno
        and b.sthar_ftirsip = m.sthar_ftirsip and b.sthar_aciklama = m.sthar_aciklama and b.stok_kodu = m.stok_kodu
        and b.ekalan1 is not distinct from m.ekalan1 and b.inckeyno < m.inckeyno)
    limit 1))";

static QString Corrects()
{
    return Sql("case when %1 and sthar_gckod = 'C' then %2 when %3 then %4 end", IsReturn(),
        SqlPiece{kPurchaseOfReturn}, IsBilledAmount(), SqlPiece{kPurchaseOfDifference});
}

// In his branch, of what he delivers and takes back.
static QString Supplier()
{
    return Sql("case when sthar_gckod = 'G' and sthar_ftirsip in ('2', '4') and sthar_gcmik > 0"
               " or %1 and sthar_gckod = 'C' then sube_kodu || ' ' || sthar_aciklama end",
        IsReturn());
}

// ---- Which amounts count

// Whether the document that a price difference corrects was a purchase; null where nobody knows it.
static const char* const kCorrectsPurchase = R"((
    select k_open_kind(d.ftirsip) in ('2', '4', '7') from tblfiyfarkmas d
    where d.farkfatno in (m.fisno, m.irsaliye_no) and d.sube_kodu = m.sube_kodu
        and coalesce(d.farkcari_kodu, d.cari_kodu) = m.sthar_aciklama
        and coalesce(d.farkftirsip, '1') in ('1', '3') = m.sthar_ftirsip in ('1', '3') limit 1))";

// The server looks for sellers and buyers once, and only if there is such an amount. With "case" it looks among the
// stock's own lines: for a bare condition on the kind it walks through those of all stocks.
static const char* const kHasSoldIt = R"((sthar_aciklama in (
    select distinct b.sthar_aciklama from tblsthar b
    where b.stok_kodu = $1 and b.sthar_gcmik <> 0 and b.sthar_htur not in ('L', 'M')
        and case b.sthar_ftirsip when '2' then true when '4' then not exists (select from tblfatuirs h
            where h.sube_kodu = b.sube_kodu and h.ftirsip = '4' and h.fatirs_no = b.fisno
                and h.cari_kodu = b.sthar_aciklama and h.tipi in (4, 5)) end)) is true)";
static const char* const kHasBoughtIt = R"((sthar_aciklama in (
    select distinct s.sthar_aciklama from tblsthar s
    where s.stok_kodu = $1 and s.sthar_ftirsip in ('1', '3') and s.sthar_gcmik <> 0)) is true)";
static const char* const kIsCustomerByCard =
    "exists (select from tblcasabit c where c.cari_kod = sthar_aciklama and c.cari_tip in ('A', 'K', 'T'))";

// Amounts that others bill or are billed belong to goods which are left, or to those that have gone: price differences
// of customers, freight of what was delivered.
static SqlPiece BelongsToStock()
{
    return {Sql("case when not %1 then true"
                " else coalesce(%2,"       // a price difference goes by the document that it corrects
                " case when %3 then true"  // who sold the stock to the company is its supplier, whatever his card says
                " when %4 then false"      // who only bought it is its customer
                " when sthar_ftirsip in ('1', '3') then not %5"  // what others are billed goes by their card
                " else true end) end",                           // what they bill belongs to the stock
        IsBilledAmount(), SqlPiece{kCorrectsPurchase}, SqlPiece{kHasSoldIt}, SqlPiece{kHasBoughtIt},
        SqlPiece{kIsCustomerByCard})};
}

// ---- How it is read

namespace {
struct TReadMovement : TCostMovement {
    int place = 0;  // in the order of its day
    std::string_view variantCode, supplier;
    // What is left of a waybill comes after what was invoiced of it.
    auto When() const { return std::tuple(day, place, awaitsPrice, key); }
};

template <class... T> using TFieldOf = std::variant<T TReadMovement::*...>;
struct TColumn {  // what the server works out, and the field that takes it
    QString expression;
    TFieldOf<int, double, bool, QDate, TMovementKind, TOrigin, std::string_view> field;
};
}

static std::vector<TColumn> Columns(TEkMaliyetVar extraCosts)
{
    using M = TReadMovement;
    return {
        {"maliyettarihi::date - date '1900-01-01'", &M::day},
        {"maliyetsirasi", &M::place},
        {"inckeyno", &M::key},
        {"sthar_gckod = 'G'", &M::receipt},
        {"maliyetturu", &M::kind},
        {"sthar_gcmik", &M::quantity},
        {CostOfPurchase(extraCosts).text, &M::net},
        {CostOfReturn(extraCosts).text, &M::cost},
        {CurrencyPrice(), &M::currency},
        {"sthar_odegun", &M::paymentDays},
        {Sql("nullif(%1, 0)", SqlPiece{ExtraCostOf(extraCosts)}), &M::extra},
        {kPaidPart, &M::paid},
        {Origin(), &M::origin},
        {AwaitsPrice(), &M::awaitsPrice},
        {"yapkod", &M::variantCode},
        {Corrects(), &M::corrects},
        {Supplier(), &M::supplier},
    };
}

static void Take(std::string_view text, auto& number)
{
    std::from_chars(text.data(), text.data() + text.size(), number);
}
static void Take(std::string_view text, bool& is) { is = text == "t"; }
static void Take(std::string_view text, std::string_view& field) { field = text; }
static void Take(std::string_view text, TMovementKind& kind) { kind = TMovementKind(text.front()); }
static void Take(std::string_view text, TOrigin& origin) { origin = TOrigin(text.front() - '0'); }
static void Take(std::string_view text, QDate& day)
{
    int days = 0;
    Take(text, days);
    day = QDate(1900, 1, 1).addDays(days);
}

// "offset 0" has the server work out what a movement is once, and not for each place that asks.
static QString StatementFor(const TCostSource& source, const std::vector<TColumn>& columns)
{
    QStringList expressions;
    for (const TColumn& column : columns)
        expressions += column.expression;
    return Sql("select %1 from (select * from %2 where %3 offset 0) m where %4 and %5",
        SqlPiece{expressions.join(", ")}, SqlPiece{MovementsWith(source.EkMaliyetVar)}, IsOfSource(source),
        ChangesCosts(source), BelongsToStock());
}

static std::vector<TReadMovement> TakeRows(const db::Result& rows, const std::vector<TColumn>& columns)
{
    std::vector<TReadMovement> movements(rows.rows());
    for (size_t row = 0; row < movements.size(); row++) {
        TReadMovement& m = movements[row];
        for (size_t column = 0; column < columns.size(); column++)
            if (const auto text = rows.text(row, column))
                std::visit([&](auto field) { Take(*text, m.*field); }, columns[column].field);
        m.stored = {m.net, m.currency, m.key};
    }
    return movements;
}

// Goods that go back without naming their purchase are of the last one from that supplier.
static void NamePurchases(std::vector<TReadMovement>& movements)
{
    std::unordered_map<std::string_view, int> bought;
    for (TReadMovement& m : movements) {
        if (m.corrects || m.supplier.empty())
            continue;
        if (m.receipt)
            bought[m.supplier] = m.key;
        else
            m.corrects = bought[m.supplier];
    }
}

static void NumberVariants(std::vector<TReadMovement>& movements)
{
    std::unordered_map<std::string_view, int> numbers{{"", 0}};
    for (TReadMovement& m : movements)
        m.variant = numbers.try_emplace(m.variantCode, int(numbers.size())).first->second;
}

TStockRead ReadStock(const TCostSource& source)
{
    const std::vector<TColumn> columns = Columns(source.EkMaliyetVar);
    const std::vector<db::Cell> stock{source.stock.toStdString()};
    const auto results = Database().runMany(std::vector<db::Bound>{{StatementFor(source, columns).toStdString(), stock},
        {"select alis_fiat1 from tblstsabit where stok_kodu = $1", stock}});
    std::vector<TReadMovement> read = TakeRows(*results[0], columns);
    std::ranges::sort(read, {}, &TReadMovement::When);  // the server takes several times as long
    NamePurchases(read);
    NumberVariants(read);
    TStockRead found;
    found.movements.assign(read.begin(), read.end());
    if (results[1]->rows() > 0)
        Take(results[1]->text(0, 0).value_or("0"), found.cardPrice);
    return found;
}
