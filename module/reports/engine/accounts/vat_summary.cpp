#include "module/reports/engine/accounts/vat_summary.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/params/params.h"

void TKdvOranlari::Add(double rate, const TKdvTutarlari& amounts)
{
    const auto known = std::ranges::find(rates, rate, &std::pair<double, TKdvTutarlari>::first);
    (known == rates.end() ? rates.emplace_back(rate, TKdvTutarlari{}) : *known).second += amounts;
    total += amounts;
}

namespace {
class TVatCounter {
public:
    explicit TVatCounter(const TKdvIcmalSecenekleri& chosen) : options(chosen) {}
    void CountExpenses();
    void CountWithheldOfExpenses();
    void CountLines();
    void CountMarketFees();
    TKdvIcmali summary;
private:
    SqlPiece GroupColumns() const;
    SqlPiece Invoices() const;
    SqlPiece TaxUnderVat() const;
    long double Number(const char* field) { return q.FieldByName(field).AsFloat(); }
    size_t Block() { return size_t(Number("BLOK")); }
    const PARAM& Parameters() { return Block() % 2 ? sales : purchases; }
    void Add(double rate, const TKdvTutarlari& amounts) { AddTo(Block(), rate, amounts); }
    void AddTo(size_t block, double rate, const TKdvTutarlari& amounts);
    void CountLineRow();
    const TKdvIcmalSecenekleri& options;
    const PARAM sales = GetFatParam(afSFat), purchases = GetFatParam(afAFat);
    TXQuery q;
};

SqlPiece TVatCounter::GroupColumns() const
{
    return {Sql("%1 as proje, %2 as sube,"
                " case d.ftirsip when '1' then 1 else 0 end + case when d.tipi in (4, 5) then 2 else 0 end as blok",
        SqlPiece{options.byProject ? "d.proje_kodu" : "''::text"},
        SqlPiece{options.SubelerdeKumulatif ? "0" : "d.sube_kodu"})};
}

// What is still being typed (Y) is no invoice yet, nor is what nobody has approved. The VAT of goods that were bought
// for export is deferred: nobody owes it.
SqlPiece TVatCounter::Invoices() const
{
    return {Sql(
        "d.sube_kodu in (select sube_kodu from raporsubeler) and d.tarih between %1 and %2"
        " and d.ftirsip in ('1', '2') and d.tipi between 1 and 6"
        " and not (%5 and d.ftirsip = '2' and d.tipi = 6 and coalesce(d.exporttype, 0) in (5, 8))"
        " and d.update_kodu is distinct from 'Y' and (%4 or coalesce(d.onaytipi, 'A') not in ('I', 'U')) and (%3)",
        options.Bas_Trh, options.Bit_Trh,
        SqlPiece{options.projectCondition.trimmed().isEmpty() ? "1 = 1" : options.projectCondition},
        SqlPiece{NeededSession().State().DeskhubVarmi ? "false" : "true"},
        SqlPiece{purchases.TECTERKULLAN ? "true" : "false"})};
}

void TVatCounter::AddTo(size_t block, double rate, const TKdvTutarlari& amounts)
{
    summary.groups[{q.FieldByName("PROJE").AsString(), int(Number("SUBE"))}][block].Add(rate, amounts);
}

void TVatCounter::CountExpenses()
{
    const auto count = [this](const char* field, int rate) {
        if (const long double amount = Number(field); amount > 0 && rate > 0)
            Add(rate, {amount, amount / 100 * rate});
    };
    q.RecSQL(Sql("select %1, sum(greatest(d.fat_altm1, 0)) m1, sum(greatest(d.fat_altm2, 0)) m2,"
                 " sum(greatest(d.fat_altm3, 0)) m3 from tblfatuirs d where %2 and d.kdv <> 0 group by 1, 2, 3",
        GroupColumns(), Invoices()));
    for (; !q.Eof(); q.Next()) {
        count("M1", Parameters().NAKLIYE_KDV_ORANI);
        if (Parameters().FAT_ALTM2_HESAPLANSI != 'E')
            count("M2", Parameters().SIGORTA_FON_KDV_ORAN);
        count("M3", Parameters().FAT_ALTM3_KDVORAN);
    }
}

static SqlPiece OfSide(int ofSales, int ofPurchases)
{
    return {Sql("case d.ftirsip when '1' then %1 else %2 end", ofSales, ofPurchases)};
}

// Freight may be withheld by a code of its own. Else the document's share, where it has one, counts for all its VAT.
void TVatCounter::CountWithheldOfExpenses()
{
    const auto byDocument = [](const PARAM& prm, TAltFat kind) {
        return int(prm.FAT_ALTM2_TANIM == u"TEVKİFAT" && !IsSatirBaziTevkifat(kind));
    };
    q.RecSQL(Sql(R"(
        select %1, e.oran, round((w.tutar * 1000 / (e.tutar * e.oran))::numeric, 1) pay, sum(e.tutar) tutar,
               sum(w.tutar) tevkifat
        from tblfatuirs d
        cross join lateral (select %3 as freight, %4 as third, %5 as bydocument) r
        cross join lateral (select coalesce(d.naktevtutar, 0) as own) n
        cross join lateral (values (d.fat_altm1, r.freight, n.own), (d.fat_altm3, r.third, 0)) e (tutar, oran, own)
        cross join lateral (select case when e.own <> 0 then abs(e.own) when r.bydocument = 1
            then (n.own - d.fat_altm2) * e.tutar * e.oran / 100
                / nullif(d.kdv - case when n.own <> 0 then d.fat_altm1 * r.freight / 100 else 0 end, 0) end as tutar) w
        where %2 and d.kdv <> 0 and d.fat_altm2 < 0 and e.tutar > 0 and e.oran > 0 and w.tutar > 0.001
        group by 1, 2, 3, 4, 5 order by 4, 5)",
        GroupColumns(), Invoices(), OfSide(sales.NAKLIYE_KDV_ORANI, purchases.NAKLIYE_KDV_ORANI),
        OfSide(sales.FAT_ALTM3_KDVORAN, purchases.FAT_ALTM3_KDVORAN),
        OfSide(byDocument(sales, afSFat), byDocument(purchases, afAFat))));
    for (; !q.Eof(); q.Next()) {
        const double rate = double(Number("ORAN"));
        const long double amount = Number("TUTAR"), withheld = Number("TEVKIFAT");
        Add(rate, {.withheld = withheld});  // the rest is counted
        summary.withholding[Block()][{rate, QString("%1/10").arg(double(Number("PAY")))}] += {
            amount, amount / 100 * rate, withheld};
    }
}

// Services of the market's agent: he sells them on a purchase of his, and is paid for them on a sale to him.
void TVatCounter::CountMarketFees()
{
    QStringList fees;
    for (const char* fee :
        {"komisyon", "navlun", "hammaliye", "gelirver", "bagtev", "rusum", "ticborsasi", "millisavunmafon", "diger"})
        fees += QString("(round(m.hks%1kdvoran), m.hks%1tutar, m.hks%1kdvtutar)").arg(fee);
    q.RecSQL(Sql("select %1, f.oran, sum(f.tutar) tutar, sum(f.kdv) kdv from tblfatuirs d join tblhalmasrafek m"
                 " on m.sube_kodu = d.sube_kodu and m.fkod = d.ftirsip and m.fatirsno = d.fatirs_no"
                 " and m.ckod = d.cari_kodu cross join lateral (values %2) f (oran, tutar, kdv)"
                 " where %3 and d.halfat = %4 and f.kdv <> 0 group by 1, 2, 3, 4 order by 4",
        GroupColumns(), SqlPiece{fees.join(", ")}, Invoices(), int(THalFatTip::ftHalKomisyon)));
    for (; !q.Eof(); q.Next())
        AddTo(Block() ^ 1, double(Number("ORAN")), {Number("TUTAR"), Number("KDV")});
}

// Special consumption tax bears VAT, unless the company keeps its communication tax in that place. Purchases, and their
// returns, may have it in their net price already.
SqlPiece TVatCounter::TaxUnderVat() const
{
    if (ChargesCommunicationTax.IsOn())
        return {"0"};
    return {Sql("case when d.f_yedek3 <> 0 and not (%1 = 1 and (d.ftirsip = '2') = (d.tipi <> 4))"
                " then coalesce(l.redmik, 0) else 0 end",
        int(purchases.musteri_risk_borcalac == 'E'))};
}

void TVatCounter::CountLines()
{
    q.RecSQL(Sql(R"(
        select %1, coalesce(l.sthar_kdv, 0) oran, coalesce(k.f_yedek1, 0) pay, coalesce(k.f_yedek2, 0) payda,
               sum(a.net) net,
               sum(case when d.tipi in (4, 5) and k.kdvtutar > 0 then k.kdvtutar else a.net * l.sthar_kdv / 100 end) kdv,
               sum(abs(k.sthar_tevkifat)) tevkifat,
               sum(case when d.kdv_dahilmi = 'E' then 0 else l.sthar_bf * l.sthar_malfisk end) mf_brut,
               sum(l.sthar_bf * l.sthar_malfisk * l.sthar_kdv
                   / case when d.kdv_dahilmi = 'E' then 100 + l.sthar_kdv else 100 end) mf_brut_kdv,
               sum(u.price * l.sthar_malfisk) mf_net, sum(n.price * l.sthar_malfisk * l.sthar_kdv / 100) mf_net_kdv,
               sum(case when d.fat_altm2 > 0 then l.sthar_bf * l.sthar_gcmik end) fon_brut,
               sum(case when d.fat_altm2 > 0 then u.price * l.sthar_gcmik end) fon_net
        from tblfatuirs d
        join tblsthar l on l.sthar_ftirsip = d.ftirsip and l.fisno = d.fatirs_no and l.sthar_aciklama = d.cari_kodu
             and (l.sube_kodu = d.sube_kodu or d.kapatilmis = 'X' and d.tipi not in (4, 5))
        left join tblkalemdetay k on k.refinckeyno = l.inckeyno and k.tablotipi = '1'
        cross join lateral (select %5 as price) n
        cross join lateral (select abs(n.price) as price) u
        cross join lateral (select case when l.sthar_gcmik = 0 and l.sthar_htur = 'E' then 1 else l.sthar_gcmik end
            * (case when l.sthar_htur = 'E' then u.price else n.price end + %4)
            + coalesce(k.gekaptutar, 0) + coalesce(k.gekapambalajtutar, 0) as net) a
        where %2 and l.sthar_bgtip = 'F' and l.sthar_htur <> 'N' and (%3 = 1 or d.kdv <> 0 and l.sthar_kdv > 0)
              and (l.sthar_gckod = case d.ftirsip when '1' then 'C' else 'G' end or d.ftirsip = '1' and l.sthar_htur = 'E')
        group by 1, 2, 3, 4, 5, 6 order by 4)",
        GroupColumns(), Invoices(), int(options.SifirKdvDokulsun), TaxUnderVat(), NetPriceOf("l")));
    for (; !q.Eof(); q.Next())
        CountLineRow();
}

void TVatCounter::CountLineRow()
{
    const PARAM& prm = Parameters();
    const double rate = double(Number("ORAN")), share = double(Number("PAY")), parts = double(Number("PAYDA"));
    const TKdvTutarlari goods{Number("NET"), Number("KDV"), Number("TEVKIFAT")};
    Add(rate, goods);
    if (share > 0 || parts > 0)
        summary.withholding[Block()][{rate, QString("%1/%2").arg(share).arg(parts)}] += goods;

    if (prm.MAL_FAZLASI_ISKONTOSU == 'E' && prm.MAL_FAZLASI_KDVSI == 'E') {  // free goods bear VAT
        if (prm.MALFAZKDVSIBRUTNET == 'B')
            Add(rate, {Number("MF_BRUT"), Number("MF_BRUT_KDV")});
        else if (prm.MALFAZKDVSIBRUTNET == 'N')
            Add(rate, {Number("MF_NET"), Number("MF_NET_KDV")});
    }
    if (prm.FAT_ALTM2_HESAPLANSI == 'E' && (prm.FON_BRUT_NET == 'B' || prm.FON_BRUT_NET == 'N')) {
        const long double fund = Number(prm.FON_BRUT_NET == 'B' ? "FON_BRUT" : "FON_NET") / 1000
            * prm.SIGORTA_FON_ORANI;
        Add(rate, {fund, fund / 100 * rate});
    }
}
}

TKdvIcmali ReadKdvIcmali(const TKdvIcmalSecenekleri& options)
{
    TVatCounter counter(options);
    counter.CountExpenses();
    counter.CountWithheldOfExpenses();
    counter.CountLines();
    counter.CountMarketFees();
    if (counter.summary.groups.empty())
        counter.summary.groups[{QString(), NeededSession().Branch()}] = {};
    return std::move(counter.summary);
}
