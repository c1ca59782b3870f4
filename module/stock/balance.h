// How much of a stock is there.
#pragma once
#include <QDateTime>
#include <QHash>
#include <QList>
#include <QString>
#include <map>
#include <vector>
class TXQuery;

struct TBakiyeSorgusu {
    QString StokKod, YapKod;
    int SubeKod = -1;            // -1: as the session sees the branches
    int DepoKod = 0;             // 0: all warehouses together
    bool InTransaction = false;  // the totals stay locked until the transaction ends
    bool StokAyirma = false;     // reserved quantities count as there
    bool SiparisAyirma = false;  // those of customers' orders do: it is for one of them
    bool SevkAyirma = false;     // those of dispatch do
    QDateTime Tarih;             // the least that is there from the end of this day on; none: what is there now
};
// Warehouses of a pool (S_YEDEK2) have one balance; one that holds consigned goods stands alone.
double StokBakiyeGetir(TXQuery& Query, const TBakiyeSorgusu& Sorgu);
class TWarehousePools {  // of a branch: whoever subtracts line by line takes from the pool, not from a warehouse
public:
    explicit TWarehousePools(int branch);
    int FirstOf(int warehouse) const { return first.value(warehouse, warehouse); }  // it stands for its pool
private:
    QHash<int, int> first;
};
bool OrdersKeepGoods();  // the company has customers' orders set goods aside
// Of many stocks at once, in the order of the questions. They share the day; branch -1 is all of them.
std::vector<double> StokBakiyeleriGetir(TXQuery& Query, const std::vector<TBakiyeSorgusu>& Sorgular);

struct TItem {  // a stock in a warehouse, and what a document does to it
    QString ItemCode, VariantCode;
    int WarehouseCode = 0;
    double DocAmount = 0;  // above 0: it adds
    double Balance = 0;
    bool ShowNegativeBalance = false, StopOnNegativeBalance = false;  // as the warehouse says
};

// Would a document, or its cancellation, leave less than nothing? Add its lines, then GetBalances, then CheckBalances.
class TItemBalance {
public:
    static constexpr int AllBranches = -9999;
    struct TOptions {
        int Branch = AllBranches;
        bool DeleteControl = false;  // the document is cancelled: whatever it moved is taken away
        bool StokAyirma = false;     // reserved quantities count as there
        bool OrdersKeep = false;     // but for those of customers' orders
        QDateTime Date{};            // the least balance from the end of this day on; none: as it is now
        QDateTime Until{};           // only the days before this one; none: up to now
        QList<int> Without{};        // rows of TBLSTHAR that do not count: the document's own, if its date moves
        bool Told = false;           // each line was told of what is missing: only warehouses that warn say it again
    };
    explicit TItemBalance(TOptions given) : options(std::move(given)) {}
    void AddItem(const QString& stock, const QString& variant, int warehouse, double amount, QChar direction);
    // What these rows of TBLSTHAR have moved in this direction, or its contrary. A receipt that waits for its approval
    // has moved nothing.
    void AddMovements(const QList<int>& rows, QChar direction, bool takenBack = false);
    // Its columns: stock, variant, warehouse, quantity. Without a row it raises a warning.
    void AddItemsWithQuery(const QString& sql, QChar direction);
    bool Empty() const { return items.empty(); }

    void GetBalances(bool addDocAmount);  // three reads at most; a stock that never moved has a balance of 0
    std::vector<TItem> Shortfalls() const;
    // Lists every shortfall: in a window, or a line each in the text. False: a warehouse stops the document.
    bool CheckBalances(bool show, QString& text, const QString& caption = {}) const;
    // Of a correction: a shortfall counts only where the document takes more than before.
    void DropItemsThatDoNotFall();
private:
    const TOptions options;
    std::map<std::tuple<QString, QString, int>, TItem> items;
};
