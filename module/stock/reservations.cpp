/*
 * Works out what work orders have set aside of a stock and how much of it is still free, with the
 * arithmetic done in SQL on the session's connection. The open part of a reservation is defined in
 * one place and goes into both the free amounts and the remainders of a work order, so a change
 * there moves both. The lookups for one material run the query for many and pick their entry from
 * its map. Set counts turn reserved materials back into finished products, and the other
 * statements drop reservations or refresh a work order's status.
 */
#include "module/stock/reservations.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"

static CachedRows Read(const std::string& sql, std::initializer_list<db::Cell> values)
{
    return CachedRows(NeededSession().Connection().run(sql, values));
}

static TMaterialAmounts Amounts(const QString& sql)
{
    TMaterialAmounts amounts;
    const CachedRows rows = Read(sql.toStdString(), {});
    // The first row of a stock and variant wins, as try_emplace leaves an existing entry alone. A
    // query read here has to group its rows if they are to be added up.
    for (int row = 0; row < rows.RowCount(); row++)
        amounts.try_emplace({rows.Text("STOK_KODU", row), rows.Text("YAPKOD", row)}, rows.Float("MIKTAR", row));
    return amounts;
}

static double AmountOf(const TMaterialAmounts& amounts, const QString& stock, const QString& variant)
{
    const auto found = amounts.find({stock, variant});
    return found == amounts.end() ? 0 : found->second;
}

// Floored at 0 row by row, so that an overdrawn reservation does not shrink the others in a sum.
// With 10 reserved, 7 used and 5 issued the row counts 0, not -2. The text needs its table under
// the alias r.
static SqlPiece OpenReservation(const QString& onTheWay)
{
    return {"greatest(coalesce(r.rezerve_miktar,0)+" + onTheWay
        + "-coalesce(r.uretim_miktari,0)-coalesce(r.cikis_miktari,0),0)"};
}

// Where a company keeps no warehouses, all reservations stand in 0, whichever branch they are of.
static SqlPiece OfOwnWorkOrders(int depot)
{
    return {depot ? ""
                  : " and exists (select from isemri i where i.isemrino=r.isemri_no"
                    " and coalesce(i.subekodu,k_sube())=k_sube())"};
}

// Receipts less issues less open reservations: 100 in, 30 out and 20 open leave 50. Nothing floors
// the result, so it is negative when more is reserved than there is.
TMaterialAmounts GetUretimSerbestMiktarlari(const QStringList& StokKodlari, int DepoKodu)
{
    return Amounts(Sql("select p.stok_kodu,p.yapkod,coalesce(p.top_giris_mik,0)-coalesce(p.top_cikis_mik,0)"
                       "-coalesce((select sum(%3) from isemristokbakiye r where r.depo_kodu=%2 and"
                       " r.stok_kodu=p.stok_kodu and coalesce(r.yapkod,'')=coalesce(p.yapkod,'')%4),0) miktar"
                       " from stokph p where p.stok_kodu in %1 and p.depo_kodu=%2 and p.sube_kodu=k_sube()",
        StokKodlari, DepoKodu, OpenReservation("0"), OfOwnWorkOrders(DepoKodu)));
}

double GetUretimSerbestMiktar(const QString& StokKodu, const QString& YapKod, int DepoKodu)
{
    return AmountOf(GetUretimSerbestMiktarlari({StokKodu}, DepoKodu), StokKodu, YapKod);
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
    // E counts the goods set aside for the order, M the free ones as well: 4 reserved and 6 free
    // give 4 or 10.
    return stock.Float("REZERVE_MIKTAR") + (mode == 'M' ? stock.Float("SERBEST_MIKTAR") : 0);
}

QString GetMgpMasId()
{
    // A descending sort in PostgreSQL puts nulls first, so without "nulls last" a run that has no
    // time would pass for the newest.
    const CachedRows run = Read("select to_char(calismazamani,'YYYYMMDDHH24MISS') zaman,"
                                " to_char(calismazamani,'MS')::int salise, isletme_kodu from mgpmas"
                                " order by calismazamani desc nulls last limit 1",
        {});
    return run.Found() ? run.Text("ZAMAN") + PadLeftChar(run.Text("SALISE"), 2, '0') + run.Text("ISLETME_KODU")
                       : QString();
}

std::string IsEmriRezervSil(const QString& BelgeNo, int Sira)
{
    // The parentheses hold the "or" inside the document: "and" binds tighter, so without them rows
    // with rezvtipi 0 of other documents would go too. A Sira of 0 takes all lines.
    return "delete from tblisemrirezervestok where belgeno=" + QuotedSQLStr(BelgeNo).toStdString()
        + (Sira > 0 ? " and sira=" + std::to_string(Sira) : "") + " and (belgetipi='U' or rezvtipi=0)";
}

// A status of I says that there is nothing to say. The work order is locked first, so that of two documents the second
// one counts what the first has done.
void UpdateIsEmriStatus(const QString& IsEmriNo, TIsEmriDurumu Durum, const QString& UretSonFisNo)
{
    if (IsEmriNo.isEmpty())
        return;
    const bool reservations = Durum == iedRezervasyon;
    // "is distinct from" also fills a status that is still null, which "<>" would skip, and it
    // leaves a row alone that has the status already.
    QString sql = Sql("update tblisemri i set %1=s.durum from (select isemristatusgetir(%2,'','','',%3) durum) s where"
                      " i.isemrino=%2 and s.durum<>'I' and i.%1 is distinct from s.durum",
        SqlPiece{reservations ? "rezervasyon_status" : "usk_status"}, IsEmriNo, reservations ? "R" : "U");
    if (Durum == iedUretim)
        sql += Sql(
            " and exists (select from tblstokurs where uretson_fisno=%1 and coalesce(i_yedek2,0)=0)", UretSonFisNo);
    // A statement of its own: at PostgreSQL's default isolation each statement sees what was
    // committed before it began, so the update reads the other document's work once the lock is
    // granted. The lock lasts until the transaction ends, so both have to run in the same one.
    const std::string held = Sql("select from tblisemri where isemrino=%1 for update", IsEmriNo).toStdString();
    NeededSession().Connection().runMany(std::vector{held, sql.toStdString()});
}

double GetIsEmriKalanMiktar(const QString& StokKodu, const QString& YapKod, const QString& IsEmriNo)
{
    return Read("select miktar-ksf_isemriuretimmiktar($1,$2,$3) kalan from isemri where isemrino=$1 and stok_kodu=$2",
        {IsEmriNo.toStdString(), StokKodu.toStdString(), YapKod.toStdString()})
        .Float("KALAN");
}

TMaterialAmounts GetIsEmriRezervKalanlari(const QString& IsEmriNo)
{
    // Materials on their way count as still reserved here, unlike in the free amounts, and the
    // rows of all depots are added up.
    return Amounts(Sql("select r.stok_kodu,coalesce(r.yapkod,'') yapkod,sum(%2) miktar from isemristokbakiye r"
                       " where r.isemri_no=%1 group by 1,2",
        IsEmriNo, OpenReservation("coalesce(r.yoldaki_miktar,0)")));
}

double GetIsEmriRezervKalan(const QString& StokKodu, const QString& YapKod, const QString& IsEmriNo)
{
    return AmountOf(GetIsEmriRezervKalanlari(IsEmriNo), StokKodu, YapKod);
}

static const TSpecialParam reservedSetsRounded{
    "URETIM", "REZERVEKUSURATYUVARLA", 44117, "The sets that reserved materials make are rounded"};

// Each material gives its reserved quantity less a fixed amount, divided by the need, in whole
// sets; then the smallest or the largest is taken. With 25 reserved, 1 fixed and a need of 4 that
// is 6. With 24 reserved, 5.75 becomes 5, or 6 where sets are rounded.
double CalcIsEmriSetMiktar(const TSetMiktarSorgusu& Sorgu)
{
    static const char* const inProduction =
        "r.depo_kodu in (select d.depo_kodu from tblstokdp d join urmsubedepo u on coalesce(u.subedepo,0)=0 and"
        " u.sdkod=d.sube_kodu or u.subedepo=1 and u.sdkod=d.depo_kodu)";
    const QString there = QString("coalesce(r.rezerve_miktar,0)")
        + (Sorgu.YoldakiDahil ? "+coalesce(r.yoldaki_miktar,0)" : ""),
                  gone = "coalesce(r.uretim_miktari,0)+coalesce(r.cikis_miktari,0)",
                  sets = "(coalesce(k.miktar,0)-coalesce(g.sabitfiremiktari,0))/g.miktar";
    // The left join keeps materials that have no reservation: they count 0 sets, so a single one
    // brings the smallest down to 0. "greatest" lifts a result that the fixed amount has pushed
    // below 0, and g.miktar>0 keeps the division from failing.
    const QString sql = Sql(
        "select %1(greatest(%2,0)) setmik from ksf_mamulgerekmikgetir(%3,%4,%5,'','H',1) g left join"
        " (select r.stok_kodu, coalesce(r.yapkod,'') yapkod, sum(case when %6>%7 then %8 else 0 end) miktar"
        " from isemristokbakiye r where r.isemri_no=%5 and %9 group by 1,2) k"
        " on k.stok_kodu=g.ham_kodu and k.yapkod=coalesce(g.hamyapkod,'') where g.miktar>0",
        SqlPiece{Sorgu.EnAz ? "min" : "max"}, SqlPiece{(reservedSetsRounded.IsOn() ? "round(" : "floor(") + sets + ')'},
        Sorgu.StokKodu, Sorgu.YapKod, Sorgu.IsEmriNo, SqlPiece{there}, SqlPiece{gone},
        SqlPiece{Sorgu.TuketilenDus ? there + "-(" + gone + ')' : there},
        SqlPiece{Sorgu.DepoKodu < 0 ? QString(inProduction) : Sql("r.depo_kodu=%1", Sorgu.DepoKodu)});
    return Read(sql.toStdString(), {}).Float("SETMIK");
}

bool DocumentsCountSets()
{
    // Its text names the company for which sets are counted; where a company is a database user, that user.
    const auto& session = NeededSession().State();
    const QString company = CountsSets.Value();
    return !company.isEmpty() && (company == session.DatabaseName || company == session.DBUser);
}
