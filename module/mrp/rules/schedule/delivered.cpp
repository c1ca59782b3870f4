/*
 * Builds the SQL expression for the delivered quantity, with the given alias put in at each %1.
 */
#include "module/mrp/rules/schedule/delivered.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/params/parameters.h"

namespace mps {

SqlPiece DeliveredOf(const QString& lines)
{
    // Both settings must be on before f_yedek3 and f_yedek4 are deducted; a null there counts as
    // 0.
    const bool movedInside = GetCachedParamQuery(PRM_SFATURA)->IsOn("DAT_TESAYRI")
        && InitMrpPar().SiparisBazindaRezervasyonSistemi;
    return {QString(movedInside ? "k_got_of_order(%1.firma_dovtut - coalesce(%1.f_yedek3, 0),"
                                  " %1.firma_dovmal - coalesce(%1.f_yedek4, 0), %1.sthar_malfisk)"
                                : "k_got_of_order(%1.firma_dovtut, %1.firma_dovmal, %1.sthar_malfisk)")
                .arg(lines)};
}

}  // namespace mps
