#include "module/edoc/engine/records/setup_checks.h"
#include "module/edoc/engine/records/rows.h"

bool EFatOzelKodExists(int code)
{
    return edoc::Read("select 1 from tblefatozelkod where tip = 4 and kod = $1", {code}).Found();
}
