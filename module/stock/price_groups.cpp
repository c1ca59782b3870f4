/*
 * Builds and runs the query for the list prices a user may choose from, and turns its rows into
 * records with the unit by name. GroupPricesStatement applies the parameters that decide whether
 * ended prices and other groups appear; ReadGroupPrices reads its columns by position, so the two
 * must be changed together. The rows of the wanted group come first.
 */
#include "module/stock/price_groups.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

static const TSpecialParam groupsOfOlderForm{
    "FATURA", "FIYATGRUPLISTELE", 43655, "The choice of price groups lists all prices in force, not only"},
    groupsEnd{"FATURA", "FIYATBITTAR", 43656, "The choice of price groups leaves out prices that have ended."},
    allPriceGroups{"FATURA", "TUMFIYATGRUP", 43657, "All price groups are offered, not only that of the customer."};

static QString GroupPricesStatement(const TGrupFiyatSorgusu& wanted)
{
    const TBasisClass& session = NeededSession();
    const bool olderForm = groupsOfOlderForm.IsOn();
    // F and N must meet the same conditions: were the newest start sought among more rows than are
    // shown, a row of another branch or one that has ended could hold it, and its group would drop
    // out.
    const auto rows = [&](const char* alias) {
        const SqlPiece table{alias};
        QString condition = Sql(
            "%1.STOKKODU = %2 AND %1.A_S = %3 AND %1.BASTAR <= %4", table, wanted.StokKodu, wanted.A_S, wanted.Tarih);
        if (olderForm || groupsEnd.IsOn())
            condition += Sql(" AND (%1.BITTAR IS NULL OR %1.BITTAR >= %2)", table, wanted.Tarih);
        if (olderForm)
            return condition;
        return condition
            + (session.Company().DetayliFiatListesi == 'E'
                    ? Sql(" AND %1.SUBE_KODU IN (%2,-1)", table, session.Branch())
                    : Sql(" AND %1.KAYIT_SUBE_KODU IS NULL", table));
    };
    QString sql = Sql("SELECT F.FIYATGRUBU,COALESCE(F.GACIKLAMA,G.GACIKLAMA) "
                      "GACIKLAMA,F.OLCUBR,F.FIYATDOVIZTIPI,F.FIYAT1,F.FIYAT2,F.FIYAT3,F.FIYAT4,COALESCE(F.YAPKOD,'')"
                      " FROM STOKFIAT F LEFT JOIN FIATGRUP G ON G.FGRUP = F.FIYATGRUBU WHERE %1 AND F.BASTAR = (SELECT "
                      "MAX(N.BASTAR) FROM STOKFIAT N WHERE %2"
                      " AND COALESCE(N.FIYATGRUBU,' ') = COALESCE(F.FIYATGRUBU,' '))",
        SqlPiece{rows("F")}, SqlPiece{rows("N")});
    if (!wanted.FiyatGrubu.isEmpty() && !allPriceGroups.IsOn())
        sql += Sql(" AND F.FIYATGRUBU = %1", wanted.FiyatGrubu);
    // Nine columns in the same sequence as above; the '*' stands in the variant's place and is not
    // empty, which sets Varyantin.
    if (!olderForm && session.Company().EsnekYap)
        sql += Sql(" UNION ALL SELECT E.FIYATGRUBU,G.FGRUP,1,E.FIYATDOVIZTIPI,E.FIYAT1,E.FIYAT2,E.FIYAT3,E.FIYAT4,'*'"
                   " FROM ESNOZFIY E INNER JOIN FIATGRUP G ON G.FGRUP = E.FIYATGRUBU"
                   " WHERE E.A_S = %1 AND E.STOK_KODU = %2 AND E.FIYATGRUBU = %3"
                   " AND (E.BASTAR IS NULL OR E.BASTAR <= %4) AND (E.BITTAR IS NULL OR E.BITTAR >= %4)",
            wanted.A_S, wanted.StokKodu, wanted.FiyatGrubu, wanted.Tarih);
    return sql + " ORDER BY 1,3,4";
}

std::vector<TGrupFiyati> ReadGroupPrices(const TGrupFiyatSorgusu& wanted)
{
    TXQuery q;
    // Index 0 is the fallback and 1 to 5 are the names read for the stock: unit 2 gives OLCU_BR2.
    // If no row is found, every number gives AD.
    QStringList units{"AD"};  // by their number
    if (q.RecSQL(Sql("SELECT OLCU_BR1,OLCU_BR2,OLCU_BR3,IBR_OLCUBIRIMI,LBR_OLCUBIRIMI FROM FATURASTSABIT"
                     " WHERE STOK_KODU = %1",
            wanted.StokKodu)))
        for (int i = 0; i < 5; i++)
            units += q.Fields(i).AsString();
    std::vector<TGrupFiyati> prices;
    for (q.RecSQL(GroupPricesStatement(wanted)); !q.Eof(); q.Next())
        prices.push_back({q.Fields(0).AsString(), q.Fields(1).AsString(), units.value(q.Fields(2).AsInteger(), "AD"),
            {q.Fields(4).AsFloat(), q.Fields(5).AsFloat(), q.Fields(6).AsFloat(), q.Fields(7).AsFloat()},
            q.Fields(3).AsInteger(), !q.Fields(8).AsString().isEmpty()});
    // Stable, so that the query's sequence by group, unit and currency holds within both parts.
    std::ranges::stable_partition(prices, [&](const TGrupFiyati& row) { return row.FiyatGrubu == wanted.FiyatGrubu; });
    return prices;
}
