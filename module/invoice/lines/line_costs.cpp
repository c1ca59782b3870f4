#include "module/invoice/lines/line_costs.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

bool HasCosts(const TUstBilgiler& header)
{
    return std::ranges::any_of(header.Fat_AltM.items, [](double cost) { return cost != 0; });
}

QString CostName(const PARAM& prm, int cost)
{
    const QString names[] = {prm.FAT_ALTM1_TANIM, prm.FAT_ALTM2_TANIM, prm.FAT_ALTM3_TANIM};
    return names[cost - 1].isEmpty() ? Msg(26033, "Extra cost %1").arg(cost) : names[cost - 1];
}

void ShareCosts(TAltFat kind, int branch, const QString& number, const QString& customer)
{
    Database().runMany(
        std::vector{Bind("call k_share_costs_of_%1(array[%2::int], array[%3::bpchar], array[%4::varchar],"
                         " array[%5::varchar])",
            SqlPiece{QString(KalemTablosu(kind)).toLower()}, branch, QChar(AltFatKod[kind]), number, customer)});
}

void TakeCostsOfLines(const TGnlFat& document, TUstBilgiler& u)
{
    for (int i = 1; i <= 3; i++) {
        long double sum = 0;
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            sum += line->MasrafPayi[i];
        const double whole = u.Fat_AltM[i];
        u.Fat_AltM[i] = RoundToDecimals(sum, document.NDSVal[ndstTutar]);
        u.Fat_AltMDetay[i] = whole != 0 ? u.Fat_AltMDetay[i] * u.Fat_AltM[i] / whole : 0;
    }
}

void JoinLines(TGnlKalem& line, const TGnlKalem& part, bool withSecondQuantity)
{
    const double pieces = line.STra_GCMIK + line.STra_MALFISK + line.Stra_Exportmik,
                 others = part.STra_GCMIK + part.STra_MALFISK + part.Stra_Exportmik;
    const auto average = [&](double& off, double ofPart) {  // parts with more free goods have less of it
        if (line.Isk_Flag == itTutar && off != ofPart && pieces + others > 0)
            off = RoundToDecimals((off * pieces + ofPart * others) / (pieces + others), 8);
    };
    average(line.STra_SatIsk, part.STra_SatIsk);
    average(line.KalemDetay.Iskonto1DovTut, part.KalemDetay.Iskonto1DovTut);
    line.STra_GCMIK += part.STra_GCMIK;
    line.STra_MALFISK += part.STra_MALFISK;
    if (withSecondQuantity)
        line.STra_GCMIK2 += part.STra_GCMIK2;
    line.KKMalF += part.KKMalF;
    line.KalemDetay.GEKAPTutar += part.KalemDetay.GEKAPTutar;
    line.KalemDetay.GEKAPAmbTutar += part.KalemDetay.GEKAPAmbTutar;
    for (int i = 1; i <= 3; i++)
        line.MasrafPayi[i] += part.MasrafPayi[i];
}
