#include "module/mrp/rules/run/plan_rows.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"

namespace mrp {

// Whoever plans all variants at once has his rows under the family's code. Without a check of variants only those
// count; others leave them out, unless the family is planned beside its variants.
static QString OfVariants(const TMRPProcessOptions& options)
{
    if (options.HasFamilySupport && options.YapKodKontrolEdilmesin)
        return Sql("p.yapkod = %1", FamilyVariant);
    if (!options.HasFamilySupport && !options.YapKodKontrolEdilmesin)
        return Sql("(p.yapkod is null or p.yapkod <> %1)", FamilyVariant);
    return "true";
}

static QString PlanStatement(const TGirdiKaynagi& source)
{
    const TMRPProcessOptions& options = source.Secenekler;
    QStringList where{OfVariants(options), source.Fabrikalar.PlantCondition(options.PlantCode, "p.fabrika_kodu").text,
        "p.tarih is not null"};
    if (!options.MinStokBak)  // else a row of 0 asks for the least that is kept of the stock
        where += "p.miktar > 0";
    if (options.BasTar.isValid())
        where += Sql("p.tarih >= %1", options.BasTar.startOfDay());
    if (options.Bittar.isValid())
        where += Sql("p.tarih <= %1", options.Bittar.startOfDay());
    return "select p.mamul_kodu, p.yapkod, p.tarih, p.miktar, p.sipno, p.sipkont, p.yedek, p.altrecno, b.configmas_id,"
           " p.bakiye_kontrol from mrpplan p join stsabit s on s.stok_kodu = p.mamul_kodu"
           " left join (select belge_no, belge_kont, max(configmas_id) configmas_id from configbelgelist"
           " where belge_tipi = '6' group by 1, 2) b on b.belge_no = p.sipno and b.belge_kont = p.sipkont where "
        + where.join(" and ") + " order by p.planlama_oncelik, p.tarih, p.sira, p.sipno, p.sipkont, p.mamul_kodu";
}

std::vector<TPlanKaydi> PlanOku(const TGirdiKaynagi& Kaynak)
{
    std::vector<TPlanKaydi> plan;
    const auto result = Database().run(PlanStatement(Kaynak).toStdString());
    for (TRowReader row(*result); row.Next();) {
        const TTextId product = row.Code(Kaynak.Ids);
        plan.push_back({.Mamul = {product, row.Code(Kaynak.Ids)},
            .Tarih = row.Day(),
            .Miktar = row.Number(),
            .SipNo = row.Code(Kaynak.Ids),
            .SipKont = row.Whole(),
            .RevNo = row.Code(Kaynak.Ids),
            .AltRecNo = row.Whole(),
            .ConfigMas_ID = row.Whole(),
            .BAKIYE_KONTROL = row.IsOn()});
    }
    return plan;
}

}  // namespace mrp
