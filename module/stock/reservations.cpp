#include "module/stock/reservations.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"

static CachedRows Read(const std::string& sql, std::initializer_list<db::Cell> values)
{
    return CachedRows(NeededSession().Connection().run(sql, values));
}

double GetUretimSerbestMiktar(const QString& StokKodu, const QString& YapKod, int DepoKodu)
{
    return Read("select coalesce(p.top_giris_mik,0)-coalesce(p.top_cikis_mik,0)-coalesce((select "
                "sum(greatest(r.rezerve_miktar-coalesce(r.uretim_miktari,0)-coalesce(r.cikis_miktari,0),0)) from "
                "isemristokbakiye r"
                " where r.depo_kodu=$3 and r.stok_kodu=$1 and coalesce(r.yapkod,'')=$2),0) miktar from stokph p where "
                "p.stok_kodu=$1 and coalesce(p.yapkod,'')=$2 and p.depo_kodu=$3",
        {StokKodu.toStdString(), YapKod.toStdString(), std::to_string(DepoKodu)})
        .Float("MIKTAR");
}

double MusSipRezerveMamulBakiye(
    const QString& StokKodu, const QString& YapKod, const QString& SipNo, int DepoKodu, int SipKont)
{
    const QChar mode = GetCachedParamQuery(PRM_URETIM)->Flag("USK_ISEMRIBAKTAKIP");
    if (mode != 'E' && mode != 'M')
        return 0;
    const CachedRows stock = Read("select * from ksf_mussiprezervemamulbakiye($1,$2,$3,$4,$5)",
        {StokKodu.toStdString(), YapKod.toStdString(), SipNo.toStdString(), std::to_string(DepoKodu),
            std::to_string(SipKont)});
    return stock.Float("REZERVE_MIKTAR") + (mode == 'M' ? stock.Float("SERBEST_MIKTAR") : 0);
}

QString GetMgpMasId()
{
    const CachedRows run = Read(
        "select to_char(calismazamani,'YYYYMMDDHH24MISSMS') zaman, isletme_kodu from mgpmas", {});
    return run.Found() ? run.Text("ZAMAN") + run.Text("ISLETME_KODU") : QString();
}

std::string IsEmriRezervSil(const QString& BelgeNo, int Sira)
{
    return "delete from tblisemrirezervestok where belgeno=" + QuotedSQLStr(BelgeNo).toStdString()
        + (Sira > 0 ? " and sira=" + std::to_string(Sira) : "") + " and (belgetipi='U' or rezvtipi=0)";
}

void IsEmriRezervasyonGuncelle(const QString& IsEmriNo)
{
    if (IsEmriNo.isEmpty())
        return;
    NeededSession().Connection().run("update tblisemri i set rezervasyon_status=s.durum from (select "
                                     "isemristatusgetir($1,'','','','R') durum) s where i.isemrino=$1 and s.durum<>'I'"
                                     " and i.rezervasyon_status is distinct from s.durum",
        {IsEmriNo.toStdString()});
}
