#include "module/invoice/document/numbers/number_queries.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/series_number.h"
#include "module/invoice/document/header_record.h"

QString DocNumberTable(const TUstBilgiler& Ust) { return AltFatUstTablo[Ust.FtIrSip]; }

// Waybills share their numbers with those that stay behind an invoice, whole or in parts.
std::vector<TAltFat> KindsSharingNumbers(TAltFat AltFat)
{
    if (AltFat == afSIrs)
        return {afSIrs, afSSIrs, afSPSIrs, afSBirIrs};
    if (AltFat == afAIrs)
        return {afAIrs, afSAIrs, afSPAIrs};
    return {AltFat};
}

QString FtIrSipCondition(TAltFat AltFat)
{
    QStringList codes;
    for (const TAltFat kind : KindsSharingNumbers(AltFat))
        codes += QChar(AltFatKod[kind]);
    return Sql(" FtIrSip In %1 ", codes);
}

// Purchase documents carry the numbers of the supplier.
bool IsCariKeyedKind(TAltFat AltFat)
{
    return AltFat == afAFat || AltFat == afAIrs || AltFat == afSAIrs || AltFat == afSPAIrs || AltFat == afAProforma
        || AltFat == afAKProforma;
}

QString InSeries(TAltFat kind, const QString& typed)
{
    const QString whole = WholeSeriesNumber(typed),
                  plain = typed.toUpper().rightJustified(15, '0');  // somebody may have called one so
    if (whole.isEmpty())
        return typed;
    const auto stored = NeededSession().Connection().run(std::string("select min(fatirs_no) from ")
            + AltFatUstKaynak[kind] + " where" + FtIrSipCondition(kind).toStdString() + "and fatirs_no in ($1,$2)",
        {plain.toStdString(), whole.toStdString()});
    return stored->text(0, 0) == whole.toStdString() ? whole : typed;
}
