#include "module/invoice/posting/save/stock_locks.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/column_name.h"

TMovement MovementOf(TXQuery& line)
{
    const auto text = [&](const ColumnName& column) { return line.FieldByName(column).AsString(); };
    const auto number = [&](const ColumnName& column) { return line.FieldByName(column).AsFloat(); };
    return {text("STOK_KODU"), text("YAPKOD"), text("STHAR_SIPNUM"), int(number("SUBE_KODU")), int(number("DEPO_KODU")),
        text("STHAR_GCKOD"),
        {number("STHAR_GCMIK"), number("STHAR_GCMIK2"), number("EXPORTMIK"), number("STHAR_MALFISK"), number("KKMALF"),
            number("L_YEDEK9"), number("I_YEDEK8"), number("STRA_SIPKONT")}};
}

void StockLocks::Add(const TMovement& m)
{
    const SqlPiece variant{m.variant.isEmpty() ? "null" : SqlValue(m.variant)};
    totals.insert(Sql("(%1,%2,%3,%4)", m.stock, m.branch, m.warehouse, variant));
    if (!m.order.isEmpty())
        orders.insert('(' + QuotedSQLStr(m.order) + ')');
}

QStringList StockLocks::Statements() const
{
    if (totals.isEmpty() && stored.isEmpty())
        return {};
    QStringList numbers, movements, statements;
    for (const QString& rows : stored) {
        numbers += "select sthar_sipnum" + rows;
        movements += "select stok_kodu,sube_kodu,depo_kodu,yapkod" + rows;
    }
    if (!orders.isEmpty())
        numbers += "values " + QStringList(orders.values()).join(',');
    if (!totals.isEmpty())
        movements += "select * from (values " + QStringList(totals.values()).join(',')
            + ") v (stok_kodu,sube_kodu,depo_kodu,yapkod)";
    if (!numbers.isEmpty())  // deliveries change before the stocks
        statements += "select count(*) from (select 1 from tblsipatra where fisno in (" + numbers.join(" union all ")
            + ") order by inckeyno for no key update) q";
    // A stock that never moved has no row yet: whoever comes first makes it.
    statements +=
        "insert into tblstokph (stok_kodu,sube_kodu,depo_kodu,yapkod,top_giris_mik,top_cikis_mik,stok_dagitim) select "
        "distinct stok_kodu,sube_kodu,place.depot,yapkod,0,0,0 from ("
        + movements.join(" union all ")
        + ") m, lateral (select 0 as depot union select coalesce(m.depo_kodu,0)) place where stok_kodu is not null "
          "order by 1,2,3,4"
          " on conflict (stok_kodu,sube_kodu,depo_kodu,yapkod) do update set stok_dagitim=tblstokph.stok_dagitim";
    return statements;
}

void StockLocks::Hold() const
{
    for (const QString& statement : Statements())
        Database().run(statement.toStdString());
}
