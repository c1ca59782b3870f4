/*
 * Looks up variant codes and builds pieces of SQL for reports. VariantCodeExists and
 * GetVariantCodeDescription both run the statement of VariantCodeLookupSQL, so it alone decides
 * which codes belong to a stock. The column and filter functions only return text, with spaces
 * around it so that it can be set into a larger statement.
 */
#include "module/conditions/variants/variant_codes.h"
#include "module/conditions/stored_filter.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

QString VariantCodeLookupSQL(bool Kisitli, const QString& YapKod, const QString& StokKodu)
{
    const QString sql = Sql("SELECT COALESCE(GEN_ACIK, YAPACIK) YAPACIK FROM ESNYAPMAS WHERE YAPKOD = %1", YapKod);
    if (!Kisitli)
        return sql;
    const bool shared = SharedVariants.IsOn();
    // The brackets keep the OR from undoing the condition on YAPKOD. This Sql call numbers its own
    // arguments, so %1 is the stock here.
    return sql
        + Sql(shared ? " AND (YPLNDRSTOKKOD = %1 OR YPLNDRSTOKKOD IS NULL)" : " AND YPLNDRSTOKKOD = %1", StokKodu);
}

bool VariantCodeExists(bool Kisitli, const QString& YapKod, const QString& StokKodu)
{
    return TXQuery().RecSQL(VariantCodeLookupSQL(Kisitli, YapKod, StokKodu));
}

QString GetVariantCodeDescription(TXQuery& q, const QString& StokKodu, const QString& YapKod)
{
    // An empty answer can mean that the code was not found or that it has no description.
    return q.RecSQL(VariantCodeLookupSQL(true, YapKod, StokKodu)) ? q.Fields(0).AsString() : QString();
}

bool IsStockConfigurable(const QString& StokKodu)
{
    return TXQuery().RecSQL(Sql("SELECT YAPILANDIR FROM ESNYAPSTSABIT WHERE STOK_KODU = %1", StokKodu));
}

QString VariantDescriptionColumn(const QString& descriptionColumn, const QString& alias)
{
    if (descriptionColumn.isEmpty())
        return {};
    // "M.YAPACIK" keeps its table M; a name without a dot is taken from ESNYAPMAS.
    const QString table = descriptionColumn.contains('.') ? descriptionColumn.section('.', 0, 0) : "ESNYAPMAS";
    return ' ' + table + ".GEN_ACIK " + alias + ' ';
}

bool HasVariantCodeFilter(const QString& restriction)
{
    return NeededSession().Company().EsnekYap && !restriction.isEmpty();
}

QString BuildVariantCodeFilter(const QString& restriction, const QString& column, bool notNullOnly)
{
    if (notNullOnly)
        return " (RYAPKOD IS NOT NULL) ";
    // The restriction goes into the statement as it is, so it must first pass as a stored filter
    // on this table. An empty one skips the check and lets through all codes of ESNYAPMASOTR.
    if (!restriction.isEmpty() && !IsStoredFilter(restriction, "ESNYAPMASOTR"))
        RaiseWarning(Msg(-2270, "The restriction is not valid") + '\n' + restriction);
    return ' ' + column + " IN (SELECT RYAPKOD FROM ESNYAPMASOTR"
        + (restriction.isEmpty() ? "" : " WHERE " + restriction) + ") ";
}
