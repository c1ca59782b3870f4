#include "module/stock/balance.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/xquery.h"

double StokBakiyeGetir(TXQuery& Query, const TBakiyeSorgusu& Sorgu)
{
    const TBasisClass* session = CurrentSession();
    QString where = " WHERE STOK_KODU = " + QuotedSQLStr(Sorgu.StokKod);
    if (Sorgu.SubeKod >= 0)
        where += " AND SUBE_KODU = " + QString::number(Sorgu.SubeKod);
    if (session && session->Company().EsnekYap)
        where += Sorgu.YapKod.isEmpty() ? QString(" AND YAPKOD IS NULL") : " AND YAPKOD = " + QuotedSQLStr(Sorgu.YapKod);
    const QString depot = " AND DEPO_KODU = " + QString::number(Sorgu.DepoKod);

    // The totals hold today's balance, and warehouse 0 all of them together; an earlier one is summed up from the movements.
    const QString reserved = Sorgu.StokAyirma ? QString() : QString("-COALESCE(STOK_DAGITIM,0)");
    const QString totals = Sorgu.SubeKod >= 0 ? "TBLSTOKPH" : "STOKPH";
    if (Sorgu.InTransaction)
        Query.RecSQL("SELECT SUM(TOP_GIRIS_MIK-TOP_CIKIS_MIK" + reserved + ") FROM " + totals + where + depot, "TBLSTOKPH", where.mid(7) + depot);
    else
        Query.RecSQL("SELECT SUM(TOP_GIRIS_MIK-TOP_CIKIS_MIK" + reserved + ") FROM " + totals + where + depot);
    const double now = Query.Fields(0).AsFloat();
    if (!Sorgu.Tarih.isValid())
        return now;
    Query.RecSQL("SELECT SUM(CASE WHEN STHAR_GCKOD = 'G' THEN STHAR_GCMIK ELSE -STHAR_GCMIK END) FROM " + QString(Sorgu.SubeKod >= 0 ? "TBLSTHAR" : "STHAR") + where
                 + (Sorgu.DepoKod ? depot : QString()) + " AND STHAR_TARIH > " + SQLDateLiteral(Sorgu.Tarih));
    return now - Query.Fields(0).AsFloat();
}
