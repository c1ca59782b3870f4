// Stock that production and customer orders have set aside.
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/reservations.h"

// The active line and its former state are both measured by this one sum, so their difference is
// meaningful only while both go through it.
static double Quantity(const TGnlKalem& line) { return line.STra_GCMIK + line.Stra_Exportmik + line.STra_MALFISK; }

// A line that grows takes the difference alone.
bool TGoodsChecks::StokBazRezervasyonKontrol(const TGnlKalem* aAktifKalem, const TGnlKalem* aEskiKalem, TXQuery& aQuery)
{
    // The check is for kinds whose AltFatGC entry is 'C', and not for orders, requests or offers.
    // Both parameters must be on as well.
    if (!Prm.MRP_REZERVASYON_SISTEMI || !Prm.REZERVASYON_BAKIYE_TAKIP || document.IsSiparis()
        || document.IsTalepTeklif() || AltFatGC[FAltFat] != 'C')
        return true;
    // It is declared outside the branch because the reference below may be bound to it until the
    // function returns.
    TGnlKalem stored;
    if (!aAktifKalem)
        FGnlKalemler.KalemDoldur(aQuery, stored, true);
    const TGnlKalem& line = aAktifKalem ? *aAktifKalem : stored;
    // A line raised from 10 to 14 wants 4 more; one lowered from 10 to 8 gives -2 and passes
    // below.
    const double wanted = Quantity(line) - (aEskiKalem ? Quantity(*aEskiKalem) : 0);
    // The tests run from cheap to dear, so the database is asked only for a line that grows. No
    // row in caristok means that the balance of this stock is not followed, and the line passes.
    // Only then is the free balance worked out, and a balance equal to the wanted quantity is
    // enough.
    if (line.KoliStok || wanted <= 0
        || !NeededSession()
                .Connection()
                .run("select 1 from caristok where stok_kodu=$1 and coalesce(yapkod,'')=$2 and "
                     "coalesce(cari_kod,'')='' and rezerv_bak_takip='E'",
                    {line.STra_KOD.toStdString(), line.Yapkod.toStdString()})
                ->rows()
        || MusSipRezerveMamulBakiye(line.STra_KOD, line.Yapkod, line.STra_SIPNUM, line.DEPO_KODU, line.STra_SIPKONT)
            >= wanted)
        return true;
    // Without an error list the refusal shows in the return value alone.
    if (FHata)
        FHata->Ekle(
            true, 0, 0, THataTip::htAcik, Msg(5826, "Reservations leave too little of the") + ' ' + line.STra_KOD);
    return false;
}

// Material planning counts on the order: whoever lowers or deletes it knows that.
bool TGoodsChecks::MRPRezerveSaticiSipKontrol(
    TMRPRezerveSiparisKontrolTip KontrolTip, double UpdateMiktar, int KalemIndex)
{
    const TProfiled timing("TGnlFat.MRPRezerveKontrol");
    if (FAltFat != afASip || !GetCachedParamQuery(PRM_MRP)->IsOn("SAT_SIP_DENGELE"))
        return true;
    const QString run = GetMgpMasId();
    if (run.isEmpty())
        return true;
    // A negative index stands for the whole document. Without a line the statement below is not
    // narrowed by sipkont and sums up every line of the order.
    const TGnlKalem* line = KalemIndex >= 0 ? FGnlKalemler.GetKalem(KalemIndex) : nullptr;
    // An aggregate without grouping yields one row even when nothing matches, so both values can
    // be read without asking for rows.
    const CachedRows set(NeededSession().Connection().run(
        std::string("select count(*) adet, coalesce(sum(ayrilan_miktar),0) miktar from mrpsipbelgelog where "
                    "mgpmas_id=$1 and sat_sip_sube_kodu=$2 and belgeno=$3 and oneri in ('I','U','N')")
            + (line ? " and sipkont=" + std::to_string(line->STra_SIPKONT) : ""),
        {run.toStdString(), std::to_string(Ust.Sube), Ust.FatIrs_No.toStdString()}));
    const double counted = set.Float("MIKTAR");
    // A changed line passes while it still covers what was counted: with 30 counted, 30 passes and
    // 25 asks. For the other kinds of control a single logged row is enough to ask, even if its
    // quantity is 0.
    if (KontrolTip == mrpsktKalemUpdate ? UpdateMiktar >= counted : set.Integer("ADET") == 0)
        return true;
    const QString quantity = KontrolTip == mrpsktKalemUpdate
        ? Msg(3370, "Quantity set aside by planning: %s")
                .replace("%s", FormatNDSValue(counted, document.NDSVal[ndstMiktar], document.NDSOndalikTipi))
            + ".\r\n"
        : QString();
    // Only the answer 6 returns true. Any other result of the dialog keeps the order as it is.
    return ShowMessageDialog(Msg(3369, "Material planning counts on this") + "\r\n" + quantity
                   + Msg(3044, "Do you want to continue?"),
               1)
        == 6;
}

bool TGoodsChecks::UretimSerbestMiktarKontrol(
    const QString& StokKodu, const QString& YapKod, int DepoKodu, double Miktar, double)
{
    // Wanting exactly what is free is allowed: 5 of 5 passes, 6 of 5 is reported.
    if (Miktar <= GetUretimSerbestMiktar(StokKodu, YapKod, DepoKodu))
        return true;
    if (FHata)
        FHata->Ekle(
            true, 0, 0, THataTip::htAcik, Msg(9116, "Too little of stock %s is free: work").replace("%s", StokKodu));
    return false;
}
