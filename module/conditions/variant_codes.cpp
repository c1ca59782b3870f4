/*
 * Builds the query that finds a variant code's description, for any stock or for one stock and the
 * shared codes, and runs the narrower one, giving an empty text if nothing is found.
 */
#include "module/conditions/variant_codes.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

void CheckVariantCode(bool Kisitli, const QString& YapKod, const QString& StokKodu, QString& Sql)
{
    Sql = "SELECT YAPACIK FROM ESNYAPMAS WHERE YAPKOD = " + QuotedSQLStr(YapKod);
    if (Kisitli)
        Sql += "\nAND (YPLNDRSTOKKOD = " + QuotedSQLStr(StokKodu) + " OR YPLNDRSTOKKOD IS NULL)";
}

QString GetVariantCodeDescription(TXQuery& q, const QString& StokKodu, const QString& YapKod)
{
    QString sql;
    CheckVariantCode(true, YapKod, StokKodu, sql);
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString();
}
