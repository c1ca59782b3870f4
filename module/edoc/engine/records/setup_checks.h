// What the forms that keep series and codes of e-documents must check.
#pragma once
#include <QString>

// Whether the series may stand in the list of e-archive series, of export series, or, with neither, of e-invoices. It
// must not be in another list, nor be the unit code of the other family.
bool GetSeriesKind(const QString& series, bool eArchive, bool exported);

bool EFatOzelKodExists(int code);  // among the authority's codes of withholding
