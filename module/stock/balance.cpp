/*
 * Works out how much of a stock is there, now or at the least from some day on, and judges with it
 * whether a document would leave a negative balance. StokBakiyeGetir asks the database about one
 * stock. ManyBalances loads the totals and later movements of many stocks and answers from memory;
 * both start from today's total and undo movements backwards in time. TItemBalance nets a
 * document's lines per stock, variant and warehouse, and GetBalances stores a balance and the
 * warehouse's flags in each item. Shortfalls and CheckBalances only read what is stored there.
 */
#include "module/stock/balance.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/core/text/text.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/base/errors.h"

bool OrdersKeepGoods() { return GetCachedParamQuery(PRM_SFATURA)->IsOn("STOK_AYIR"); }

double StokBakiyeGetir(TXQuery& Query, const TBakiyeSorgusu& Sorgu)
{
    const TBasisClass* session = CurrentSession();
    QString where = " WHERE STOK_KODU = " + QuotedSQLStr(Sorgu.StokKod);
    if (Sorgu.SubeKod >= 0)
        where += " AND SUBE_KODU = " + QString::number(Sorgu.SubeKod);
    // An empty YapKod asks for the rows without a variant, not for all variants together. Without
    // a session, or in a company that does not use variants, the column is not looked at.
    if (session && session->Company().EsnekYap)
        where +=
            Sorgu.YapKod.isEmpty() ? QString(" AND YAPKOD IS NULL") : " AND YAPKOD = " + QuotedSQLStr(Sorgu.YapKod);
    // The asked warehouse matches by its own code, the others of its pool by an equal S_YEDEK2 in
    // the same branch. A consigned one fails the test on D, which leaves just its own code. Pools
    // are looked up within one branch, hence the session's branch when the question names none.
    const QString depot = Sql(" AND (DEPO_KODU = %1 OR DEPO_KODU IN (SELECT O.DEPO_KODU FROM TBLSTOKDP D, TBLSTOKDP O"
                              " WHERE D.DEPO_KODU = %1 AND D.SUBE_KODU = %2 AND COALESCE(D.EMANETDEPO,'H') <> 'E'"
                              " AND O.SUBE_KODU = D.SUBE_KODU AND O.S_YEDEK2 = D.S_YEDEK2))",
        Sorgu.DepoKod, Sorgu.SubeKod >= 0 || !session ? Sorgu.SubeKod : session->Branch());

    // The totals hold today's balance, and warehouse 0 all of them together. What came in since a day was not there
    // then, and what has left since is not there to leave again.
    const QString reserved = Sorgu.StokAyirma || Sorgu.SevkAyirma ? QString() : QString("-COALESCE(STOK_DAGITIM,0)");
    const QString totals = Sorgu.SubeKod >= 0 ? "TBLSTOKPH" : "STOKPH";
    // The longer call also names the table and the condition of the rows to lock. That condition
    // goes without its keyword: mid(7) cuts the seven characters of " WHERE ", so it depends on
    // how the text above begins.
    if (Sorgu.InTransaction)
        Query.RecSQL("SELECT SUM(TOP_GIRIS_MIK-TOP_CIKIS_MIK" + reserved + ") FROM " + totals + where + depot,
            "TBLSTOKPH", where.mid(7) + depot);
    else
        Query.RecSQL("SELECT SUM(TOP_GIRIS_MIK-TOP_CIKIS_MIK" + reserved + ") FROM " + totals + where + depot);
    double now = Query.Fields(0).AsFloat();
    // For warehouse 0 the depot condition is left out, so that the orders of all warehouses add up
    // instead of just the rows filed under 0. The movements below are treated the same way.
    if (!Sorgu.StokAyirma && !Sorgu.SiparisAyirma && OrdersKeepGoods()) {
        Query.RecSQL("SELECT SUM(MIKTAR) FROM " + QString(Sorgu.SubeKod >= 0 ? "TBLSIPARISAYRILAN" : "SIPARISAYRILAN")
            + where + (Sorgu.DepoKod ? depot : QString()));
        now -= Query.Fields(0).AsFloat();
    }
    if (!Sorgu.Tarih.isValid())
        return now;
    // The running sum goes from the newest day backwards, and its maximum marks the lowest point.
    // With 10 there now, +8 on day 3 and -5 on day 2, the sums are 8 and 3, so the least is 10 - 8
    // = 2, at the end of day 2. A negative maximum counts as 0, since today's balance is then the
    // least.
    Query.RecSQL("SELECT MAX(CAME) FROM (SELECT SUM(SUM(CASE WHEN STHAR_GCKOD = 'G' THEN STHAR_GCMIK ELSE -STHAR_GCMIK"
                 " END)) OVER (ORDER BY STHAR_TARIH DESC) CAME FROM "
        + QString(Sorgu.SubeKod >= 0 ? "TBLSTHAR" : "STHAR") + where + (Sorgu.DepoKod ? depot : QString())
        + " AND STHAR_TARIH > " + SQLDateLiteral(Sorgu.Tarih) + " GROUP BY STHAR_TARIH) LATER");
    return now - std::max(Query.Fields(0).AsFloat(), 0.0);
}

TWarehousePools::TWarehousePools(int branch)
{
    TXQuery q;
    // Each warehouse of a pool is mapped to the lowest code in it: 3, 5 and 8 all give 3.
    // Consigned warehouses and those without a pool are not stored, so FirstOf returns their own
    // code.
    for (q.RecSQL(Sql("SELECT DEPO_KODU,MIN(DEPO_KODU) OVER (PARTITION BY S_YEDEK2) FROM TBLSTOKDP WHERE SUBE_KODU = %1"
                      " AND S_YEDEK2 > '' AND COALESCE(EMANETDEPO,'H') <> 'E'",
             branch));
         !q.Eof(); q.Next())
        first.insert(q.Fields(0).AsInteger(), q.Fields(1).AsInteger());
}

namespace {
struct TWarehouse {
    int branch = 0, code = 0;
    QString pool;
    bool consigned = false, showsNegative = false, stopsNegative = false;
};

class ManyBalances {  // all that is kept of some stocks, asked in memory
public:
    ManyBalances(TXQuery& query, const QStringList& stocks, const QDateTime& date, const QList<int>& without = {});
    double Of(const TBakiyeSorgusu& question, const QDateTime& until = {}) const;
    const TWarehouse* Warehouse(int branch, int code) const;  // branch -1: of any
private:
    struct TRow {
        QString variant;
        int branch = 0, depot = 0;
        double quantity = 0, reserved = 0, ordered = 0;  // the last two: set aside for dispatch, and for orders
        QDate day{};                                     // none: what is there now; else what came on that day
    };
    bool SamePlace(const TRow& row, int depot) const;
    QHash<QString, std::vector<TRow>> rows;
    std::vector<TWarehouse> warehouses;
};
}

ManyBalances::ManyBalances(TXQuery& q, const QStringList& stocks, const QDateTime& date, const QList<int>& without)
{
    // One union brings three kinds of rows with the same columns: today's totals, quantities set
    // aside for orders, and movements after the date. LATER is filled just for the last kind, and
    // that is how they are told apart afterwards.
    QString sql = Sql("SELECT STOK_KODU,YAPKOD,SUBE_KODU,DEPO_KODU,TOP_GIRIS_MIK-TOP_CIKIS_MIK QUANTITY,"
                      "COALESCE(STOK_DAGITIM,0) RESERVED,0 ORDERED,CAST(NULL AS TIMESTAMP) LATER FROM TBLSTOKPH"
                      " WHERE STOK_KODU IN %1",
        stocks);
    const bool kept = OrdersKeepGoods();
    // Movements count in their warehouse, and in warehouse 0, which is all together.
    const SqlPiece own{KeyList(without + QList<int>{0})};
    // The first pass files every row under warehouse 0, the second under its own warehouse. The
    // second skips DEPO_KODU 0, which the first has already counted.
    for (const auto& [place, more] : {std::pair{"0", ""}, {"DEPO_KODU", " AND DEPO_KODU <> 0"}}) {
        if (!without.isEmpty())
            sql += Sql(" UNION ALL SELECT STOK_KODU,YAPKOD,SUBE_KODU,%1,CASE WHEN STHAR_GCKOD = 'G' THEN -STHAR_GCMIK"
                       " ELSE STHAR_GCMIK END,0,0,NULL FROM TBLSTHAR WHERE INCKEYNO IN %2%3",
                SqlPiece{place}, own, SqlPiece{more});
        if (kept)
            sql += Sql(" UNION ALL SELECT STOK_KODU,YAPKOD,SUBE_KODU,%1,0,0,MIKTAR,NULL FROM TBLSIPARISAYRILAN"
                       " WHERE STOK_KODU IN %2%3",
                SqlPiece{place}, stocks, SqlPiece{more});
        if (date.isValid())
            sql += Sql(
                " UNION ALL SELECT STOK_KODU,YAPKOD,SUBE_KODU,%1,SUM(CASE WHEN STHAR_GCKOD = 'G' THEN STHAR_GCMIK"
                " ELSE -STHAR_GCMIK END),0,0,STHAR_TARIH FROM TBLSTHAR WHERE STOK_KODU IN %2 AND STHAR_TARIH > %3%4"
                " AND INCKEYNO NOT IN %5 GROUP BY STOK_KODU,YAPKOD,SUBE_KODU,DEPO_KODU,STHAR_TARIH",
                SqlPiece{place}, stocks, date, SqlPiece{more}, own);
    }
    auto answers = q.DataBase().runMany(std::vector<std::string>{
        "SELECT SUBE_KODU,DEPO_KODU,S_YEDEK2,EMANETDEPO,C_YEDEK2,EKSIBAKIYE FROM TBLSTOKDP", sql.toStdString()});
    const CachedRows places(std::move(answers[0])), totals(std::move(answers[1]));
    // The values go into TWarehouse by position, so the order here must follow its fields.
    for (int i = 0; i < places.RowCount(); i++)
        warehouses.push_back(
            {places.Integer("SUBE_KODU", i), places.Integer("DEPO_KODU", i), places.Text("S_YEDEK2", i),
                places.IsOn("EMANETDEPO", i), places.IsOn("C_YEDEK2", i), places.IsOn("EKSIBAKIYE", i)});
    for (int i = 0; i < totals.RowCount(); i++)
        rows[totals.Text("STOK_KODU", i)].push_back({totals.Text("YAPKOD", i), totals.Integer("SUBE_KODU", i),
            totals.Integer("DEPO_KODU", i), totals.Float("QUANTITY", i), totals.Float("RESERVED", i),
            totals.Float("ORDERED", i), totals.Text("LATER", i).isEmpty() ? QDate() : totals.Date("LATER", i).date()});
}

const TWarehouse* ManyBalances::Warehouse(int branch, int code) const
{
    const auto found = std::ranges::find_if(
        warehouses, [&](const TWarehouse& each) { return each.code == code && (branch < 0 || each.branch == branch); });
    return found == warehouses.end() ? nullptr : &*found;
}

// The codes are compared first, so a warehouse matches itself even when it is not in the list.
// Pools are compared within the row's branch, and an empty pool joins nothing.
bool ManyBalances::SamePlace(const TRow& row, int depot) const
{
    if (row.depot == depot)
        return true;
    const TWarehouse *asked = Warehouse(row.branch, depot), *other = Warehouse(row.branch, row.depot);
    return asked && other && !asked->consigned && !asked->pool.isEmpty() && asked->pool == other->pool;
}

// Today's rows add up in now, later movements per day in came. Only today's rows carry reserved
// and ordered quantities, so the flags do not change the movements.
double ManyBalances::Of(const TBakiyeSorgusu& question, const QDateTime& until) const
{
    const bool variants = CurrentSession() && CurrentSession()->Company().EsnekYap;
    long double now = 0;
    std::map<QDate, long double, std::greater<>> came;  // the last day first
    for (const TRow& row : rows.value(question.StokKod))
        if ((question.SubeKod < 0 || row.branch == question.SubeKod) && (!variants || row.variant == question.YapKod)
            && SamePlace(row, question.DepoKod))
            (row.day.isValid() ? came[row.day] : now) += row.quantity
                - (question.StokAyirma || question.SevkAyirma ? 0 : row.reserved)
                - (question.StokAyirma || question.SiparisAyirma ? 0 : row.ordered);
    // At the start of each step now is the balance at the end of that day; the subtraction then
    // takes it back to the day before. With until set, today's balance and the days from until on
    // do not compete, so least starts at the highest number. If 10 are there after +8 on day 3 and
    // -5 on day 2, the result is 2, but with until on day 2 it is 7, the balance before both.
    long double least = until.isValid() ? std::numeric_limits<double>::max() : now;
    for (const auto& [day, quantity] : came) {
        if (!until.isValid() || day < until.date())
            least = std::min(least, now);
        now -= quantity;
    }
    return double(std::min(least, now));
}

std::vector<double> StokBakiyeleriGetir(TXQuery& Query, const std::vector<TBakiyeSorgusu>& Sorgular)
{
    if (Sorgular.empty())
        return {};
    QStringList stocks;
    for (const TBakiyeSorgusu& each : Sorgular)
        stocks += each.StokKod;
    stocks.removeDuplicates();
    // The day of the first question is used for all of them.
    const ManyBalances known(Query, stocks, Sorgular[0].Tarih);
    std::vector<double> balances;
    for (const TBakiyeSorgusu& each : Sorgular)
        balances.push_back(known.Of(each));
    return balances;
}

// ---- The check of a document

void TItemBalance::AddItem(const QString& stock, const QString& variant, int warehouse, double amount, QChar direction)
{
    if (amount == 0)
        return;
    // The key is in upper case, so lines that differ only in case share one item, which keeps the
    // spelling of the first.
    const auto [place, fresh] = items.try_emplace(
        {UpperCaseForDB(stock), UpperCaseForDB(variant), warehouse}, TItem{stock, variant, warehouse});
    // A receipt of 5 counts as +5 and an issue of 5 as -5; when a receipt is cancelled with
    // DeleteControl, its 5 count as -5.
    place->second.DocAmount += direction == 'G' && !options.DeleteControl ? amount : -amount;
}

void TItemBalance::AddMovements(const QList<int>& rows, QChar direction, bool takenBack)
{
    TXQuery q;
    q.PacketSize = 0;
    for (q.RecSQL(
             Sql("SELECT STOK_KODU,YAPKOD,DEPO_KODU,STHAR_GCMIK FROM TBLSTHAR WHERE STHAR_GCKOD = %1 AND INCKEYNO IN ",
                 direction)
             + KeyList(rows));
         !q.Eof(); q.Next())
        AddItem(q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsInteger(),
            takenBack ? -q.Fields(3).AsFloat() : q.Fields(3).AsFloat(), direction);
}

void TItemBalance::AddItemsWithQuery(const QString& sql, QChar direction)
{
    TXQuery q;
    q.PacketSize = 0;
    if (!q.RecSQL(sql))
        RaiseWarning(Msg(5647, "There is no item whose balance"));
    for (; !q.Eof(); q.Next())
        AddItem(
            q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsInteger(), q.Fields(3).AsFloat(), direction);
}

void TItemBalance::DropItemsThatDoNotFall()
{
    const int decimals = GetNDSVal()[ndstMiktar];
    // Rounding comes first, so that a tiny remainder of floating-point sums does not pass for a
    // fall. This may remove all the items, and GetBalances and CheckBalances raise a warning on
    // none, so ask Empty() in between.
    std::erase_if(items, [&](const auto& item) { return RoundToDecimals(item.second.DocAmount, decimals) >= 0; });
}

void TItemBalance::GetBalances(bool addDocAmount)
{
    if (items.empty())
        RaiseWarning(Msg(5647, "There is no item whose balance"));
    QStringList stocks;
    for (const auto& [key, item] : items)
        stocks += item.ItemCode;
    stocks.removeDuplicates();
    TXQuery q;
    const ManyBalances known(q, stocks, options.Date, options.Without);
    const int branch = options.Branch == AllBranches ? -1 : options.Branch;
    // Without warehouse balances each item is measured against warehouse 0 and gets neither flag,
    // so no shortfall is reported for it.
    const bool byWarehouse = NeededSession().Company().LocalDepo == 'E';
    const int decimals = GetNDSVal()[ndstMiktar];
    for (auto& [key, item] : items) {
        // Together the three flags mean that reserved goods are subtracted unless StokAyirma is
        // set, and goods of orders only if OrdersKeep is. With 10 there, 3 reserved and 2 ordered,
        // both options set give 8.
        const long double there = known.Of(
            {.StokKod = item.ItemCode,
                .YapKod = item.VariantCode,
                .SubeKod = branch,
                .DepoKod = byWarehouse ? item.WarehouseCode : 0,
                .StokAyirma = options.StokAyirma && !options.OrdersKeep,
                .SiparisAyirma = !options.OrdersKeep,
                .SevkAyirma = options.StokAyirma},
            options.Until);
        // addDocAmount is for a document that the totals do not hold yet; otherwise its lines
        // would count twice.
        item.Balance = RoundToDecimals(there + (addDocAmount ? item.DocAmount : 0), decimals);
        const TWarehouse* warehouse = byWarehouse ? known.Warehouse(branch, item.WarehouseCode) : nullptr;
        item.StopOnNegativeBalance = warehouse && warehouse->stopsNegative;
        // A warehouse that stops but does not warn drops out here once Told is set. Its items are
        // then missing from Shortfalls too, so CheckBalances does not return false for them.
        item.ShowNegativeBalance = warehouse
            && (warehouse->showsNegative || (warehouse->stopsNegative && !options.Told));
    }
}

std::vector<TItem> TItemBalance::Shortfalls() const
{
    std::vector<TItem> found;
    // A balance of exactly 0 is no shortfall.
    for (const auto& [key, item] : items)
        if (item.ShowNegativeBalance && item.Balance < 0)
            found.push_back(item);
    return found;
}

static void ShowShortfalls(const std::vector<TItem>& items, const QString& caption)
{
    const QString title = Msg(-6982, "Negative balances");
    TKorGridBoxParams box{.Caption = caption.isEmpty() ? title : title + " - " + caption,
        .Columns = {{.Caption = "#500", .FieldName = "STOK_KODU", .Width = 150},
            {.Caption = "#2554", .FieldName = "YAPKOD", .Width = 150, .Visible = NeededSession().Company().EsnekYap},
            {.Caption = "#508", .FieldName = "DEPO_KODU", .Width = 150},
            {.Caption = Msg(4, 559, "Balance"), .FieldName = "BAKIYE", .Width = 200, .Alignment = taRightJustify}},
        .Width = 550,
        .Height = 300,
        .ShowButtons = false,
        .DblClkOk = false,
        .ColumnMoving = true};
    // One value for each column, in the order of Columns; the variant is passed even when its
    // column is hidden.
    for (const TItem& item : items)
        box.ListSource.push_back({item.ItemCode, item.VariantCode, QString::number(item.WarehouseCode),
            FormatNDSValue(item.Balance, GetNDSVal()[ndstMiktar])});
    ShowKorGridBox(box);
}

bool TItemBalance::CheckBalances(bool show, QString& text, const QString& caption) const
{
    if (items.empty())
        RaiseWarning(Msg(5647, "There is no item whose balance"));
    const std::vector<TItem> shortfalls = Shortfalls();
    QStringList lines;
    for (const TItem& item : shortfalls) {
        const QString warehouse = QString::number(item.WarehouseCode), balance = FormatAmount(item.Balance);
        lines += item.VariantCode.isEmpty()
            ? Msg(5646, "Stock %1, warehouse %2").arg(item.ItemCode, warehouse, balance)
            : Msg(5645, "Stock %1, variant %2").arg(item.ItemCode, item.VariantCode, warehouse, balance);
    }
    // The text is written only when nothing is shown, and becomes empty if there is no shortfall;
    // with show it keeps what the caller had in it.
    if (!show)
        text = lines.join("\r\n");
    else if (!shortfalls.empty())
        ShowShortfalls(shortfalls, caption);
    // Shortfalls in warehouses that merely warn are listed but still give true, as does an empty
    // list.
    return std::ranges::none_of(shortfalls, &TItem::StopOnNegativeBalance);
}
