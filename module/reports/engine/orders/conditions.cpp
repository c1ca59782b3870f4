/*
 * Supplies pieces of SQL for order reports, fitted to the session's database, branch and company
 * settings, and a range test for computed numbers.
 */
#include "module/reports/engine/orders/conditions.h"
#include "module/conditions/variants/variant_codes.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"

bool TNumberRange::Holds(long double value) const
{
    const double exact = RoundToDecimals(value, 8);  // a difference that equals a bound must not miss it by a bit
    // A bound of 0 means open: with 0 and 100, -5 holds and 101 does not.
    return (first == 0 || exact >= first) && (last == 0 || exact <= last);
}

QString VisibleBranches(const QString& column)
{
    // The OR is returned without brackets, so a caller that joins it with AND must add them.
    if (NeededSession().Company().MerkezMi)
        return Sql("%1 = -1 OR %1 IN (SELECT SUBE_KODU FROM RAPORSUBELER)", SqlPiece{column});
    return Sql("%1 = %2", SqlPiece{column}, NeededSession().Branch());
}

static const SqlText kForEachRow(
    {.mssql = "OUTER APPLY (%1) %2", .oracle = "OUTER APPLY (%1) %2", .pg = "LEFT JOIN LATERAL (%1) %2 ON TRUE"});

SqlPiece JoinForEachRow(const QString& select, const char* alias)
{
    return {Sql(kForEachRow.For(SessionDatabase()), SqlPiece{select}, SqlPiece{alias})};
}

SqlPiece VariantColumnsOf(const QString& lines)
{
    // Both columns exist either way, so queries can name them whether or not the company uses
    // variants.
    if (!NeededSession().Company().EsnekYap)
        return {"CAST(NULL AS VARCHAR(15)) AS YAPKOD, CAST(NULL AS VARCHAR(15)) AS CLC_YAPACIK"};
    return {Sql("NULLIF(%1.YAPKOD, '') AS YAPKOD, "
                "(SELECT %2 FROM ESNYAPMAS WHERE ESNYAPMAS.YAPKOD = %1.YAPKOD) AS CLC_YAPACIK",
        SqlPiece{lines}, SqlPiece{VariantDescriptionColumn("ESNYAPMAS.YAPACIK", "ACIKLAMASI")})};
}
