#include "module/edoc/engine/records/setup_checks.h"
#include "module/edoc/engine/records/rows.h"

bool GetSeriesKind(const QString& series, bool eArchive, bool exported)
{
    const CachedRows known = edoc::Read("select c_yedek1, c_yedek2 from efatseri where seri = $1", {series});
    const bool ofArchive = known.Text("c_yedek1") == "A", ofExports = known.Text("c_yedek2") == "I";
    if (known.Found() && (ofArchive != eArchive || (!eArchive && ofExports != exported)))
        return false;
    const QString otherFamily = eArchive ? "efatprm" : "earsivprm";
    return !edoc::Read("select 1 from " + otherFamily + " where birimkod = $1", {series}).Found();
}

bool EFatOzelKodExists(int code)
{
    return edoc::Read("select 1 from tblefatozelkod where tip = 4 and kod = $1", {code}).Found();
}
