#include "module/core/settings/number_settings.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"

static constexpr const char* Keys[] = {
    "", "MIKTAR", "ORAN", "TUTAR", "DOVTUTAR", "FIRMADOVTUT", "FIYAT", "KUR", "DOVFIYAT"};

// The settings hold for the company or branch. The program is asked for, so that a setting a program needs no change of
// its callers.
TNDSVal GetNDSVal(TProgramNo)
{
    TNDSVal decimals{{0, 2, 2, 2, 2, 8, 5, 5, 2}};
    if (const TBasisClass* session = CurrentSession())
        for (size_t kind = ndstMiktar; kind <= ndstDovFiyat; kind++)
            decimals.count[kind] = int16_t(
                std::clamp(session->Settings().Integer("NDS", Keys[kind], decimals.count[kind]), 0, 10));
    return decimals;
}

TNDSOndalikTipi GetNDSOndalikTipi(TProgramNo)
{
    const TBasisClass* session = CurrentSession();
    return session && session->Settings().Integer("NDS", "ONDALIKTIPI") == notSifirGosterme
        ? notSifirGosterme
        : notTamGoster;
}

QString GetNDSDisplayFormat(TNDSType kind)
{
    const int decimals = GetNDSVal()[kind];
    return decimals ? "#,##0." + QString(decimals, GetNDSOndalikTipi() == notTamGoster ? '0' : '#') : "#,##0";
}

QString NumberKindCaption(TNDSType kind)
{
    static constexpr int texts[] = {84, 623, 1699, 1690, 1691, 1692, 1713, 199, 1714};
    return GetModuleMessageText(texts[kind], 255);
}

TDovDegisenSaha GetDovDegisenSaha()
{
    const TBasisClass* session = CurrentSession();
    return TDovDegisenSaha(session ? std::clamp(session->Settings().Integer("NDS", "DOVDEGISENSAHA"), 0, 2) : 0);
}
