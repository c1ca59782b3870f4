#include "module/mrp/rules/run/plan_rows.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/schedule/delivered.h"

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

// The schedule has handed the plan on one day. Since then customers may have got some of what they had ordered, which
// the earliest rows of an order line were for, or have given the order up.
static SqlPiece PlanAsWanted()
{
    return {Sql(
        "(select p.*, case when o.line is null and (p.mpsflag = 'X' and p.sipno <> %2) is not true then p.miktar"
        "   else least(p.miktar, greatest(o.acik - coalesce(sum(p.miktar) over later, 0), 0)) end aranan"
        " from mrpplan p left join (select t.fisno, t.stra_sipkont, t.stok_kodu, min(t.inckeyno) line,"
        "   sum(case t.sthar_htur when 'K' then 0 else greatest(t.sthar_gcmik - %1, 0) end) acik"
        "   from tblsipatra t where t.sthar_ftirsip = '6'"
        "   and t.fisno in (select sipno from mrpplan where mpsflag = 'X') group by 1, 2, 3) o"
        " on p.mpsflag = 'X' and o.fisno = p.sipno and o.stra_sipkont = p.sipkont and o.stok_kodu = p.mamul_kodu"
        " window later as (partition by o.line, p.fabrika_kodu order by p.tarih desc, p.inckeyno"
        "   rows between unbounded preceding and 1 preceding))",
        mps::DeliveredOf("t"), NoOrder)};
}

static QString PlanStatement(const TGirdiKaynagi& source)
{
    const TMRPProcessOptions& options = source.Secenekler;
    QStringList where{OfVariants(options), source.Fabrikalar.PlantCondition(options.PlantCode, "p.fabrika_kodu").text,
        "p.tarih is not null", "(p.aranan > 0 or coalesce(p.miktar, 0) <= 0)"};
    if (!options.MinStokBak)  // else a row of 0 asks for the least that is kept of the stock
        where += "p.miktar > 0";
    if (options.BasTar.isValid())
        where += Sql("p.tarih >= %1", options.BasTar.startOfDay());
    if (options.Bittar.isValid())
        where += Sql("p.tarih <= %1", options.Bittar.startOfDay());
    return "select p.mamul_kodu, p.yapkod, p.tarih, p.aranan, p.sipno, p.sipkont, p.yedek, p.altrecno, b.configmas_id,"
           " p.bakiye_kontrol from "
        + PlanAsWanted().text
        + " p join stsabit s on s.stok_kodu = p.mamul_kodu"
          " left join (select belge_no, belge_kont, max(configmas_id) configmas_id from configbelgelist"
          " where belge_tipi = '6' group by 1, 2) b on b.belge_no = p.sipno and b.belge_kont = p.sipkont where "
        + where.join(" and ")
        + " order by p.planlama_oncelik, p.tarih, p.sira, p.sipno, p.sipkont, p.mamul_kodu, p.inckeyno";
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
