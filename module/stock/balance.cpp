#include "module/stock/balance.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

double StokBakiyeGetir(TXQuery& Query, const TBakiyeSorgusu& Sorgu)
{
    const TBasisClass* session = CurrentSession();
    QString where = " WHERE STOK_KODU = " + QuotedSQLStr(Sorgu.StokKod);
    if (Sorgu.SubeKod >= 0)
        where += " AND SUBE_KODU = " + QString::number(Sorgu.SubeKod);
    if (session && session->Company().EsnekYap)
        where +=
            Sorgu.YapKod.isEmpty() ? QString(" AND YAPKOD IS NULL") : " AND YAPKOD = " + QuotedSQLStr(Sorgu.YapKod);
    const QString depot = " AND DEPO_KODU = " + QString::number(Sorgu.DepoKod);

    // The totals hold today's balance, and warehouse 0 all of them together; an earlier one is summed up from the
    // movements.
    const QString reserved = Sorgu.StokAyirma ? QString() : QString("-COALESCE(STOK_DAGITIM,0)");
    const QString totals = Sorgu.SubeKod >= 0 ? "TBLSTOKPH" : "STOKPH";
    if (Sorgu.InTransaction)
        Query.RecSQL("SELECT SUM(TOP_GIRIS_MIK-TOP_CIKIS_MIK" + reserved + ") FROM " + totals + where + depot,
            "TBLSTOKPH", where.mid(7) + depot);
    else
        Query.RecSQL("SELECT SUM(TOP_GIRIS_MIK-TOP_CIKIS_MIK" + reserved + ") FROM " + totals + where + depot);
    const double now = Query.Fields(0).AsFloat();
    if (!Sorgu.Tarih.isValid())
        return now;
    Query.RecSQL("SELECT SUM(CASE WHEN STHAR_GCKOD = 'G' THEN STHAR_GCMIK ELSE -STHAR_GCMIK END) FROM "
        + QString(Sorgu.SubeKod >= 0 ? "TBLSTHAR" : "STHAR") + where + (Sorgu.DepoKod ? depot : QString())
        + " AND STHAR_TARIH > " + SQLDateLiteral(Sorgu.Tarih));
    return now - Query.Fields(0).AsFloat();
}

std::vector<double> StokBakiyeleriGetir(TXQuery& Query, const std::vector<TBakiyeSorgusu>& Sorgular)
{
    std::vector<double> balances(Sorgular.size());
    QStringList stocks;
    for (const TBakiyeSorgusu& each : Sorgular)
        stocks += each.StokKod;
    if (stocks.isEmpty())
        return balances;
    stocks.removeDuplicates();
    const TBasisClass* session = CurrentSession();
    const bool variants = session && session->Company().EsnekYap;
    // Each row goes to the questions that it belongs to.
    const auto add = [&](const QString& sql, bool movements) {
        for (Query.RecSQL(sql); !Query.Eof(); Query.Next()) {
            const QString stock = Query.Fields(0).AsString(), variant = Query.Fields(1).AsString();
            const int branch = Query.Fields(2).AsInteger(), depot = Query.Fields(3).AsInteger();
            const double quantity = Query.Fields(4).AsFloat(), reserved = Query.Fields(5).AsFloat();
            for (size_t i = 0; i < Sorgular.size(); i++) {
                const TBakiyeSorgusu& each = Sorgular[i];
                // the totals of all warehouses have a row of their own
                const bool place = each.DepoKod == depot || (movements && !each.DepoKod);
                if (each.StokKod == stock && each.SubeKod == branch && place && (!variants || each.YapKod == variant))
                    balances[i] += movements ? -quantity : quantity - (each.StokAyirma ? 0 : reserved);
            }
        }
    };
    const QString of = " WHERE STOK_KODU IN " + MultiValueToSqlList(stocks);
    add("SELECT STOK_KODU,YAPKOD,SUBE_KODU,DEPO_KODU,TOP_GIRIS_MIK-TOP_CIKIS_MIK,COALESCE(STOK_DAGITIM,0) FROM "
        "TBLSTOKPH"
            + of,
        false);
    if (Sorgular[0].Tarih.isValid())
        add("SELECT STOK_KODU,YAPKOD,SUBE_KODU,DEPO_KODU,SUM(CASE WHEN STHAR_GCKOD = 'G' THEN STHAR_GCMIK ELSE "
            "-STHAR_GCMIK END),0 FROM TBLSTHAR"
                + of + " AND STHAR_TARIH > " + SQLDateLiteral(Sorgular[0].Tarih)
                + " GROUP BY STOK_KODU,YAPKOD,SUBE_KODU,DEPO_KODU",
            true);
    return balances;
}
