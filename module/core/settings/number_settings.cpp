#include "module/core/settings/number_settings.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"

static const TSpecialParam decimalsOfKind[] = {{"NDS", "MIKTAR", 22, 994},
    {"NDS", "ORAN", 44520, "Decimals of rates and percentages", TSpecialParam::Whole},
    {"NDS", "TUTAR", 44521, "Decimals of amounts", TSpecialParam::Whole},
    {"NDS", "DOVTUTAR", 44522, "Decimals of foreign amounts", TSpecialParam::Whole},
    {"NDS", "FIRMADOVTUT", 44523, "Decimals of amounts in the company's second currency", TSpecialParam::Whole},
    {"NDS", "FIYAT", 44524, "Decimals of prices", TSpecialParam::Whole},
    {"NDS", "KUR", 44525, "Decimals of exchange rates", TSpecialParam::Whole},
    {"NDS", "DOVFIYAT", 44526, "Decimals of foreign prices", TSpecialParam::Whole}};
static const TSpecialParam decimalsShown{"NDS", "ONDALIKTIPI", 44527, "With 1, zeros at the end", TSpecialParam::Whole},
    fieldThatFollows{"NDS", "DOVDEGISENSAHA", 44528, "What follows when a foreign amount", TSpecialParam::Whole};

// The settings hold for the company or branch. The program is asked for, so that a setting a program needs no change of
// its callers.
TNDSVal GetNDSVal(TProgramNo)
{
    TNDSVal decimals{{0, 2, 2, 2, 2, 8, 5, 5, 2}};
    for (size_t kind = ndstMiktar; kind <= ndstDovFiyat; kind++)
        if (const TSpecialParam& wanted = decimalsOfKind[kind - ndstMiktar]; wanted.IsOn())
            decimals.count[kind] = int16_t(std::clamp(wanted.Amount(), 0., 10.));
    return decimals;
}

TNDSOndalikTipi GetNDSOndalikTipi(TProgramNo)
{
    return decimalsShown.IsOn() && int(decimalsShown.Amount()) == notSifirGosterme ? notSifirGosterme : notTamGoster;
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
    return TDovDegisenSaha(fieldThatFollows.IsOn() ? std::clamp(fieldThatFollows.Amount(), 0., 2.) : 0);
}
