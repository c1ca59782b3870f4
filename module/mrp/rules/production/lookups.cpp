/*
 * Answers questions about recipes, work orders and order lines by building one SQL statement per
 * question. AlternatifMalzemeSQL only returns its statement for the caller to run; the others run
 * theirs and give back a yes or no, a work order number or a place. GetUstIsEmriBilgisi and
 * GetAltIsEmriNo are opposites: one turns a number into its place, the other a place into its
 * number. The two validity checks add a condition for each criterion that is filled in.
 */
#include "module/mrp/rules/production/lookups.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/rules/production/parameters.h"
#include "platform/ui/questions.h"

// The callers select no columns at all, which PostgreSQL allows, so only the count of rows carries
// the answer.
static bool AnyRow(const QString& sql) { return Database().run(sql.toStdString())->rows() > 0; }

QString AlternatifMalzemeSQL(const TAlternatifSorgusu& Sorgu)
{
    // Rows without an operation fit each operation, and rows without a product fit each product.
    // With equal priority the letter decides: a row for this product and operation (a) comes
    // before a general one (d).
    QString sql = Sql(
        "select case when m.mamulkodu is not null then case when coalesce(m.opno,'') <> '' then 'a' else 'b' end"
        " when coalesce(m.opno,'') <> '' then 'c' else 'd' end a, m.altkodu, m.planlama_orani, m.oncelik, m.miktar,"
        " m.miktar_kat_sabit, m.firemiktar, m.f_yedek7, m.altyapkod, m.maliyet_kat_sabit, m.opno, m.mamulkodu, "
        "m.mamyapkod,"
        " m.bilesenkodu, m.depo_kodu from stokurmalt m join esnstmas e on e.stokkodu = m.altkodu"
        " and coalesce(e.yapkod,'') = coalesce(m.altyapkod,'')"
        " where m.bilesenkodu = %1 and coalesce(m.bilyapkod,'') = %2 and coalesce(m.opno,'') in ('', %3)"
        " and (m.mamulkodu = %4 and coalesce(m.mamyapkod,'') = %5 or m.mamulkodu is null and m.mamyapkod is null)",
        Sorgu.BilesenKodu, Sorgu.BilYapKod, Sorgu.OpNo, Sorgu.MamulKodu, Sorgu.MamYapKod);
    if (Sorgu.Oncelik > 0)
        sql += Sql(" and m.oncelik = %1", Sorgu.Oncelik);
    return sql + (Sorgu.OncelikliOlanlar ? " and m.oncelik > 0" : " and m.planlama_orani > 0")
        + " order by m.oncelik, a";
}

bool HasAlternatifRecete(const QString& MamulKodu, const QString& MamYapKod)
{
    return !MamulKodu.isEmpty()
        && AnyRow(Sql("select from altrec r join esnstmas e on e.stokkodu = r.mamul_kodu and e.mamulmu = 'E'"
                      " and coalesce(e.yapkod,'') = coalesce(r.mamyapkod,'')"
                      " where r.mamul_kodu = %1 and coalesce(r.mamyapkod,'') = %2 limit 1",
            MamulKodu, MamYapKod));
}

TRecUstIE GetUstIsEmriBilgisi(const QString& IsEmriNo)
{
    // Both columns are coalesced, so text() can be dereferenced and stoi gets a number even where
    // the work order stands below no other. Such an order gives an empty number and place 0.
    const auto order = Database().run("select coalesce(ust_isemrino,''), coalesce(isemri_sira,0) from isemri"
                                      " where isemrino = $1",
        {TextCell(IsEmriNo)});
    if (!order->rows())
        return {};
    return {QString::fromStdString(std::string(*order->text(0, 0))), std::stoi(std::string(*order->text(0, 1)))};
}

static void TellMissing(bool tell, const QString& text)
{
    if (tell)
        ShowMessageDialog(text, mkError);
}

QString GetAltIsEmriNo(const TRecUstIE& Yer, bool HataGoster)
{
    const auto order = Database().run("select isemrino from isemri where ust_isemrino = $1 and isemri_sira = $2",
        {TextCell(Yer.UstIsEmri), WholeCell(Yer.Sira)});
    if (order->rows())
        return QString::fromStdString(std::string(*order->text(0, 0)));
    TellMissing(HataGoster, Msg(39054, "The work order was not found"));
    return {};
}

static bool IsPhantomOfWorkOrder(const QString& stock, const QString& workOrder)
{
    // Goes up one level of the recipe: the current, not cancelled line of the phantom names the
    // product that consumes it, and that product must be the one of the work order.
    return !stock.isEmpty()
        && AnyRow(
            Sql("select from stsabit s join stokurm r on r.mamul_kodu = s.stok_kodu and coalesce(r.gec_flag,0) = 0"
                " and coalesce(r.gec_son_durum,'E') <> 'K' join isemri i on i.stok_kodu = r.sarfedilen_mamul"
                " where s.stok_kodu = %1 and s.fiktif_mam = 'E' and i.isemrino = %2 limit 1",
                stock, workOrder));
}

bool IsEmriGecerliMi(const QString& IsEmriNo, const TKalemKontrolu& Kontrol)
{
    QString sql = Sql("select from isemri where isemrino = %1", IsEmriNo);
    if (!Kontrol.StokKodu.isEmpty())
        sql += Sql(" and stok_kodu = %1", Kontrol.StokKodu);
    if (!Kontrol.YapKod.isEmpty())
        sql += Sql(" and yapkod = %1", Kontrol.YapKod);
    // The parameters are read only if the caller asks about closed orders; where UretimdeIEKont is
    // on, closed ones still pass.
    if (Kontrol.KapaliKontrol && !InitUrmPar().UretimdeIEKont)
        sql += " and coalesce(kapali,'H') <> 'E'";
    if (IsEmriRehberSubeKisiti())
        sql += Sql(" and (subekodu = %1 or subekodu is null)", NeededSession().Branch());
    // The phantom is looked for only when the direct search finds nothing, and an empty stock code
    // ends that search without a statement.
    if (AnyRow(sql) || IsPhantomOfWorkOrder(Kontrol.StokKodu, IsEmriNo))
        return true;
    TellMissing(Kontrol.HataGoster, Msg(39054, "The work order was not found"));
    return false;
}

bool SiparisKalemGecerliMi(const QString& SipNo, int SipKont, const TKalemKontrolu& Kontrol)
{
    // The line counts only if its stock, in the variant that k_recipe_variant gives for it, is
    // marked as a product. A line whose sthar_htur is K is left out.
    QString sql = Sql("select from sipatratamam t join esnstmas e on e.stokkodu = t.stok_kodu and e.mamulmu = 'E'"
                      " and coalesce(e.yapkod,'') = k_recipe_variant(t.stok_kodu, t.yapkod) where t.fisno = %1 and "
                      "t.sthar_ftirsip = '6'"
                      " and t.sthar_gckod = 'C' and t.sthar_htur <> 'K'",
        SipNo);
    if (SipKont)
        sql += Sql(" and t.stra_sipkont = %1", SipKont);
    if (!Kontrol.StokKodu.isEmpty())
        sql += Sql(" and t.stok_kodu = %1", Kontrol.StokKodu);
    if (!Kontrol.YapKod.isEmpty())
        sql += Sql(" and t.yapkod = %1", Kontrol.YapKod);
    if (AnyRow(sql + " limit 1"))
        return true;
    TellMissing(Kontrol.HataGoster, Msg(39055, "The order was not found"));
    return false;
}
