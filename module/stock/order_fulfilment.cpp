/*
 * Works out, for each stock, variant and branch, how much of the open customer orders can be met
 * now, later or not at all, and stores the answer in two report tables. BuildPlanningReport clears
 * old rows, then has a FulfilmentPlan read orders, balances and work orders together and write the
 * results. Read gathers the quantities in a map by key and keeps the order rows; Write shares the
 * goods out over those rows one by one, and once more over the totals. So Read must come before
 * Write, and the sequence of the order query decides who is served first.
 */
#include "module/stock/order_fulfilment.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include <map>

namespace {
struct TServed {  // of a stock, or of one order line
    long double ordered = 0, delivered = 0, dispatched = 0, loaded = 0;
    long double waiting = 0;  // of what is dispatched: not delivered yet
    long double now = 0, left = 0, later = 0, unserved = 0, stockAfter = 0, toProcure = 0;
    long double Open() const { return ordered - delivered; }
    long double Needed() const { return Open() - waiting; }
    // Splits the need into what stock covers, what coming goods cover and the rest. stockAfter
    // must be set before the call, as toProcure is decided by it. With 18 needed, 10 in stock, 5
    // coming and a stockAfter of -8: now is 10, left 8, later 5, unserved 3, and as 3 is above -8,
    // toProcure is 3.
    void Serve(long double stock, long double coming)
    {
        now = std::min(stock, Needed());
        left = Needed() - now;
        later = std::min(coming, left);
        unserved = left - later;
        toProcure = unserved > stockAfter ? unserved : 0;
    }
};

struct TPlannedStock {
    TServed sum;
    long double balance = 0, fromSuppliers = 0, fromProduction = 0;
    std::vector<int> orderRows;
    long double Coming() const { return fromSuppliers + fromProduction; }
    // Goods that are dispatched but not delivered still count in the balance, so they are taken
    // off before anything is shared out.
    long double AfterDispatch() const { return balance - sum.waiting; }
};

class FulfilmentPlan {
public:
    explicit FulfilmentPlan(const TPlanlamaSorgusu& given) : wanted(given) {}
    void Read();
    void Write();
private:
    using TKey = std::tuple<QString, QString, int>;  // stock, variant, branch
    using TRow = std::vector<db::Cell>;
    bool AllWarehouses() const { return wanted.IlkDepo <= 0 && (wanted.SonDepo <= 0 || wanted.SonDepo == 32000); }
    QString InWarehouses(const char* alias) const;
    QString Scope(const char* alias, const char* branchColumn) const;
    QString OrderLines() const;
    QString Balances() const;
    QString WorkOrders() const;
    TPlannedStock& StockOf(const CachedRows& rows, int row);
    TServed OrderLine(int row) const;
    TRow Row(const TKey& key, const TServed& served, long double open) const;
    void ServeLines(const TKey& key, const TPlannedStock& stock, std::vector<TRow>& rows) const;

    // Only a reference: the request must outlive the plan.
    const TPlanlamaSorgusu& wanted;
    const bool variants = NeededSession().Company().EsnekYap;
    std::optional<CachedRows> orders;
    std::map<TKey, TPlannedStock> stocks;
    QString connection;
};
}

QString FulfilmentPlan::InWarehouses(const char* alias) const
{
    if (AllWarehouses())
        return {};
    // A negative upper bound sets no limit of its own: 5 and -1 give warehouses 5 to 32000.
    return Sql(" and %1.depo_kodu between %2 and %3", SqlPiece{alias}, std::max(wanted.IlkDepo, 0),
        wanted.SonDepo < 0 ? 32000 : wanted.SonDepo);
}

QString FulfilmentPlan::Scope(const char* alias, const char* branchColumn) const
{
    const SqlPiece table{alias};
    QString condition = Sql("%1.%2 between %3 and %4", table, SqlPiece{branchColumn}, wanted.IlkSube, wanted.SonSube);
    if (!wanted.StokKodu.isEmpty())
        condition += Sql(" and %1.stok_kodu=%2", table, wanted.StokKodu);
    if (variants && !wanted.YapKod.isEmpty())
        condition += Sql(" and %1.yapkod=%2", table, wanted.YapKod);
    return condition;
}

QString FulfilmentPlan::OrderLines() const
{
    // A line without a delivery date is due on its order date, in this limit as in the sorting.
    const QString due = wanted.SinirTarihi.isValid()
        ? Sql(" and coalesce(o.sthar_testar,o.sthar_tarih)<=%1", wanted.SinirTarihi)
        : QString();
    // Parcels are left out: their contents count.
    return Sql(
        "select o.stok_kodu, o.yapkod, o.sube_kodu, o.sthar_gckod, o.fisno, o.sthar_aciklama, o.sthar_tarih,"
        " coalesce(o.sthar_testar,o.sthar_tarih) testar, o.inckeyno, o.sthar_gcmik miktar,"
        " k_got_of_order(o.firma_dovtut, o.firma_dovmal, o.sthar_malfisk) teslim,"
        " d.sevk, d.yukle, (select sum(w.waiting) from sevkbekleyen w where w.sipno=o.fisno and "
        "w.sipkont=o.stra_sipkont)"
        " bekleyen from tblsipatratamam o left join lateral (select sum(s.miktar) sevk,"
        "  sum((select sum(y.miktar) from tblsevktra y where y.tip=3 and y.sipno=s.belgeno and y.sipkont=s.sira))"
        "  yukle from tblsevktra s where s.tip=1 and s.sipno=o.fisno and s.sipkont=o.stra_sipkont) d on true"
        " where coalesce(o.sthar_htur,'H')<>'K' and o.l_yedek9 is distinct from -1 and %1%2%3"
        " order by testar, o.fisno, o.stra_sipkont, o.inckeyno",
        SqlPiece{Scope("o", "sube_kodu")}, SqlPiece{InWarehouses("o")}, SqlPiece{due});
}

QString FulfilmentPlan::Balances() const
{
    // All warehouses together are read from the rows of warehouse 0, a range only from the others,
    // so no balance mixes the two kinds.
    return Sql("select stok_kodu, yapkod, sube_kodu, top_giris_mik-top_cikis_mik miktar from tblstokph p where %1%2",
        SqlPiece{Scope("p", "sube_kodu")},
        SqlPiece{AllWarehouses() ? " and depo_kodu=0" : " and depo_kodu<>0" + InWarehouses("p")});
}

QString FulfilmentPlan::WorkOrders() const
{
    QString numbers;
    for (const auto& [compared, bound] : {std::pair{">=", wanted.IsEmriIlk}, {"<=", wanted.IsEmriSon},
             {"<", wanted.IsEmriKucuk}, {">", wanted.IsEmriBuyuk}})
        if (!bound.isEmpty())
            numbers += Sql(" and w.isemrino%1%2", SqlPiece{compared}, bound);
    // What is still to come of an open work order: its quantity less what its movements in the
    // same branch have produced, so 100 ordered and 60 produced add 40. Without movements the
    // coalesce makes it count in full.
    return Sql("select stok_kodu, yapkod, subekodu sube_kodu, miktar - coalesce((select sum(m.sthar_gcmik)"
               " from tblsthar m where m.sthar_sipnum=w.isemrino and m.sube_kodu=w.subekodu"
               " and k_produced(m.sthar_gckod,m.sthar_htur,m.sthar_ftirsip)%1),0) miktar"
               " from tblisemri w where coalesce(kapali,'H')<>'E' and %2%3",
        SqlPiece{InWarehouses("m")}, SqlPiece{Scope("w", "subekodu")}, SqlPiece{numbers});
}

TPlannedStock& FulfilmentPlan::StockOf(const CachedRows& rows, int row)
{
    // Creates an empty entry at first sight of a key. Without variants the key has an empty
    // variant, so the rows of all variants of a stock add up in one entry.
    return stocks[{
        rows.Text("STOK_KODU", row), variants ? rows.Text("YAPKOD", row) : QString(), rows.Integer("SUBE_KODU", row)}];
}

TServed FulfilmentPlan::OrderLine(int row) const
{
    return {.ordered = orders->Float("MIKTAR", row),
        .delivered = orders->Float("TESLIM", row),
        .dispatched = orders->Float("SEVK", row),
        .loaded = orders->Float("YUKLE", row),
        .waiting = orders->Float("BEKLEYEN", row)};
}

void FulfilmentPlan::Read()
{
    const std::string statements[] = {OrderLines().toStdString(), Balances().toStdString(), WorkOrders().toStdString(),
        "select pg_backend_pid() oturum"};
    auto results = Database().runMany(statements);
    orders.emplace(std::move(results[0]));
    const CachedRows balances(std::move(results[1])), workOrders(std::move(results[2]));
    connection = CachedRows(std::move(results[3])).Text("OTURUM");
    for (int row = 0; row < balances.RowCount(); row++)
        StockOf(balances, row).balance += balances.Float("MIKTAR", row);
    for (int row = 0; row < workOrders.RowCount(); row++)
        StockOf(workOrders, row).fromProduction += workOrders.Float("MIKTAR", row);
    for (int row = 0; row < orders->RowCount(); row++) {
        TPlannedStock& stock = StockOf(*orders, row);
        const TServed line = OrderLine(row);
        // A supplier order adds to the coming goods and is not served itself.
        if (orders->Flag("STHAR_GCKOD", 'C', row) == 'G') {
            stock.fromSuppliers += line.Open();
            continue;
        }
        stock.orderRows.push_back(row);
        for (const auto field :
            {&TServed::ordered, &TServed::delivered, &TServed::dispatched, &TServed::loaded, &TServed::waiting})
            stock.sum.*field += line.*field;
    }
}

static db::Cell PlannedQuantity(long double value) { return NumberCell(RoundToDecimals(value, 8)); }

// The columns that both tables have.
static std::vector<std::string> PlanColumns(std::initializer_list<const char*> own)
{
    // Must keep the sequence of the cells in Row: five that identify the row, then eleven
    // quantities. The columns in own follow, in the sequence in which ServeLines and Write append
    // their extra cells.
    std::vector<std::string> columns{"oturum", "stok_kodu", "yapkod", "sube_kodu", "isletme_kodu", "mus_sip_mik",
        "mus_tes_mik", "sevk_mik", "yukle_mik", "musteri_sip_bak", "teslim_et", "sonra_bak", "sonra_teslim_et",
        "kalan_mussip_bak", "kalan_stok_bak", "uret_satin_al"};
    columns.insert(columns.end(), own.begin(), own.end());
    return columns;
}

FulfilmentPlan::TRow FulfilmentPlan::Row(const TKey& key, const TServed& s, long double open) const
{
    const auto& [stock, variant, branch] = key;
    TRow row{TextCell(connection), TextCell(stock), TextCell(variant), WholeCell(branch),
        WholeCell(NeededSession().Company().IsletmeKodu)};
    for (const long double quantity : {s.ordered, s.delivered, s.dispatched, s.loaded, open, s.now, s.left, s.later,
             s.unserved, s.stockAfter, s.toProcure})
        row.push_back(PlannedQuantity(quantity));
    return row;
}

void FulfilmentPlan::ServeLines(const TKey& key, const TPlannedStock& stock, std::vector<TRow>& rows) const
{
    // remaining starts from the full balance because it is reduced by Open, which still includes
    // the waiting goods; there starts without them. With balance 10, 5 coming and lines of 6 and
    // 8, the first takes 6 now; the second takes the other 4 now and 4 later, its stockAfter is
    // -4, and 1 of the coming goods is left.
    long double there = stock.AfterDispatch(), coming = stock.Coming(), remaining = stock.balance;
    for (const int order : stock.orderRows) {
        TServed line = OrderLine(order);
        line.stockAfter = remaining -= line.Open();
        // A line that needs nothing gets no share but is still written, and has already lowered
        // remaining.
        if (line.Needed() > 0 && stock.sum.Open() > 0)
            line.Serve(there, coming);
        there -= line.now;
        coming -= line.later;
        TRow& row = rows.emplace_back(Row(key, line, line.Needed()));
        for (const char* column : {"FISNO", "STHAR_ACIKLAMA", "STHAR_TARIH", "TESTAR", "INCKEYNO"})
            row.push_back(TextCell(orders->Text(column, order)));
    }
}

void FulfilmentPlan::Write()
{
    std::vector<TRow> summary, detail;
    for (auto& [key, stock] : stocks) {
        ServeLines(key, stock, detail);
        TServed& sum = stock.sum;
        // A key with nothing open, in stock or coming gets no summary row, though its order lines
        // are already in the detail.
        if (sum.Open() == 0 && stock.balance == 0 && stock.fromSuppliers == 0 && stock.fromProduction == 0)
            continue;
        sum.stockAfter = stock.balance - sum.Open();
        sum.Serve(stock.AfterDispatch(), stock.Coming());
        // Stock beyond the open orders counts as free only if it exceeds what stays unserved:
        // balance 20 against 8 open leaves 12.
        const long double free = sum.stockAfter > sum.unserved ? sum.stockAfter : 0;
        TRow& row = summary.emplace_back(Row(key, sum, sum.Open()));
        for (const long double quantity : {stock.balance, stock.fromSuppliers, stock.fromProduction, stock.Coming(),
                 sum.Needed(), stock.AfterDispatch(), free})
            row.push_back(PlannedQuantity(quantity));
    }
    Database().insertMany("tblplanlama_raporu_icmal",
        PlanColumns({"stok_bak", "satici_sip_bak", "isemri_bak", "sonra_giris", "sevkson_musteri_sip_bak",
            "sevkson_stok_bak", "siparis_al"}),
        summary);
    Database().insertMany(
        "tblplanlama_raporu_detay", PlanColumns({"sipno", "cari_kodu", "siptar", "testar", "inckeyno"}), detail);
}

void BuildPlanningReport(const TPlanlamaSorgusu& wanted)
{
    const auto status = [&](const QString& text) {
        if (wanted.OnStatus)
            wanted.OnStatus(text);
    };
    status(Msg(4992, "Removing earlier results"));
    // A connection that has ended cannot replace its own rows, so they are cleared here along with
    // those of the present one.
    const std::string ownAndOrphaned =
        " where oturum=pg_backend_pid() or oturum not in (select pid from pg_stat_activity)";
    const std::string removals[] = {"delete from tblplanlama_raporu_icmal" + ownAndOrphaned,
        "delete from tblplanlama_raporu_detay" + ownAndOrphaned};
    Database().runMany(removals);
    FulfilmentPlan plan(wanted);
    status(Msg(4994, "Reading orders and balances"));
    plan.Read();
    status(Msg(5002, "Serving the order lines"));
    plan.Write();
    // The empty text comes only after success; an exception passes this by.
    status({});
}
