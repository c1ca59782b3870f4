#include "module/invoice/lines/warehouse_reads.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

bool ReadDepot(TXQuery& q, const char* columns, int Depo, int Sube)
{
    const QString which = Sube >= 0
        ? Sql("AND SUBE_KODU = %1", Sube)
        : Sql("ORDER BY CASE SUBE_KODU WHEN %1 THEN 0 ELSE 1 END", NeededSession().Branch());
    return q.RecSQL(TXQuery::SQLWithNoLock(
        Sql("SELECT %1 FROM TBLSTOKDP WHERE DEPO_KODU = %2 %3", SqlPiece{columns}, Depo, SqlPiece{which})));
}

QList<int> WarehousesOfBranch(TXQuery& q, int branch)
{
    QList<int> all;
    for (q.RecSQL(Sql("Select DEPO_KODU From TBLSTOKDP Where SUBE_KODU = %1 And Coalesce(DEPO_KILITLE, 'H') <> 'E'"
                      " Order By DEPO_KODU",
             branch));
         !q.Eof(); q.Next())
        all += q.Fields(0).AsInteger();
    return all;
}

int OwnWarehouse(TXQuery& q, int onCard)
{
    return onCard && WarehousesOfBranch(q, NeededSession().Branch()).contains(onCard) ? onCard : 0;
}

int WarehouseAmong(const QList<int>& all, std::initializer_list<int> wanted)
{
    const auto known = std::ranges::find_if(wanted, [&](int number) { return all.contains(number); });
    return known == wanted.end() ? all.value(0) : *known;
}
