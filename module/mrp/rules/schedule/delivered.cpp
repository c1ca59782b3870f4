#include "module/mrp/rules/schedule/delivered.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/params/parameters.h"

namespace mps {

SqlPiece DeliveredOf(const QString& lines)
{
    const bool movedInside = GetCachedParamQuery(PRM_SFATURA)->IsOn("DAT_TESAYRI")
        && InitMrpPar().SiparisBazindaRezervasyonSistemi;
    return {QString("(coalesce(%1.firma_dovtut, 0)%2)")
                .arg(lines, movedInside ? QString(" - coalesce(%1.f_yedek3, 0)").arg(lines) : QString())};
}

}  // namespace mps
