// Variant codes of configurable stocks: their existence, what they are called, and pieces of statements for reports.
#pragma once
#include <QString>
class TXQuery;

// The statement that finds a code, its description in the first column. Restricted: only codes of this stock, and the
// shared ones where the company shares codes.
QString VariantCodeLookupSQL(bool Kisitli, const QString& YapKod, const QString& StokKodu);
bool VariantCodeExists(bool Kisitli, const QString& YapKod, const QString& StokKodu);
// empty when there is none
QString GetVariantCodeDescription(TXQuery& q, const QString& StokKodu, const QString& YapKod);
bool IsStockConfigurable(const QString& StokKodu);

// "ESNYAPMAS.YAPACIK" and "CLC_YAPACIK" give " ESNYAPMAS.GEN_ACIK CLC_YAPACIK "; no column gives nothing
QString VariantDescriptionColumn(const QString& descriptionColumn, const QString& alias);
bool HasVariantCodeFilter(const QString& restriction);
// The condition on a report's column for a restriction over ESNYAPMASOTR. Raises for a text that is no plain condition.
QString BuildVariantCodeFilter(const QString& restriction, const QString& column, bool notNullOnly = false);
