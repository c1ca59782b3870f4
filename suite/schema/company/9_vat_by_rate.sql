-- Invoices of earlier versions begin to tell their VAT by rate: what lines and extra costs yield by the settings of today, in the proportion that makes it the
-- VAT of the document.
alter table tblfatuirs disable trigger user;
with document as (
    select h.sube_kodu, h.ftirsip, h.fatirs_no, h.cari_kodu, h.kapatilmis, coalesce(h.kdv, 0) as kdv, h.tipi, h.f_yedek3 as otv, h.fat_altm1, h.fat_altm2, h.fat_altm3, p.*,
        h.tipi = 6 and h.exporttype in (5, 8) and (h.ftirsip = '1' or p.deferred = 'E') as deferred_vat, h.tevkifatiade = 1 as typed_vat, h.kdv_dahilmi = 'E' as included,
        (select c_yedek13 from tblafatuprm b where b.sube_kodu = h.sube_kodu) = 'E' and (h.ftirsip = '2') = (h.tipi <> 4) as tax_in_net
    from (select '1'::bpchar as kind, sube_kodu as branch, nakliye_kdv_orani as rate1, case when fat_altm2_hesaplansi <> 'E' then sigorta_fon_kdv_oran end as rate2, fat_altm3_kdvoran as rate3,
                 case when fat_altm2_hesaplansi = 'E' then fon_brut_net end as fund, sigorta_fon_orani as fund_rate,
                 case when mal_fazlasi_iskonto = 'E' and mal_fazlasi_kdvsi = 'E' then malfazkdvsibrutnet end as free, 'E' as deferred, 'H' as limits, 0 as share, 0 as rent, kdvharicbrutnet as from_gross
          from tblsfatuprm
          union all select '2', sube_kodu, nakliye_kdv_orani, case when fat_altm2_hesaplansi <> 'E' then sigorta_fon_kdv_oran end, fat_altm3_kdvoran,
                 case when fat_altm2_hesaplansi = 'E' then fon_brut_net end, sigorta_fon_orani,
                 case when mal_fazlasi_iskonto = 'E' and mal_fazlasi_kdvsi = 'E' then malfazkdvsibrutnet end, tecterkullan, c_yedek1,
                 coalesce(nullif(kkegmasraforan, 0), 30), coalesce(nullif(kkegkirasinir, 0), 5500), kdvharicbrutnet
          from tblafatuprm) p
        join tblfatuirs h on h.ftirsip = p.kind and h.sube_kodu = p.branch
    where h.kdvoranlari is null),
part as (  -- of a line, or of an extra cost
    select d.sube_kodu, d.ftirsip, d.fatirs_no, d.cari_kodu, coalesce(l.sthar_kdv, 0) as rate, v.base, case when d.typed_vat then k.kdvtutar else v.base * l.sthar_kdv / 100 end as vat,
        case when d.limits = 'E' and l.stok_kodu like 'HIZ%' then case e.stokmevzuat when 1 then 1 when 2 then 1 when 4 then d.share / 100
            when 3 then greatest(1 - pieces * d.rent / nullif(v.base, 0), 0) end end as not_deducted
    from document d join tblsthar l on l.sthar_ftirsip = d.ftirsip and l.fisno = d.fatirs_no and l.sthar_aciklama = d.cari_kodu
            and l.sube_kodu = any(k_branches_of_lines(d.ftirsip, d.sube_kodu, d.kapatilmis))
        left join tblkalemdetay k on k.refinckeyno = l.inckeyno and k.tablotipi = 1
        left join tblstsabitek e on e.stok_kodu = l.stok_kodu
        cross join lateral (select k_net_price(l.sthar_nf, l.sthar_bf, l.sthar_dovtip, l.sthar_dovfiat, k.sthar_dovnf, l.sthar_gcmik, l.sthar_malfisk, l.sthar_satisk, l.sthar_satisk2,
            l.stra_satisk3, l.stra_satisk4, l.stra_satisk5, l.stra_satisk6) as net, l.sthar_bf / case when d.included then 1 + l.sthar_kdv / 100 else 1 end as gross,
            case when l.sthar_gcmik = 0 and l.sthar_htur = 'E' then 1 else coalesce(l.sthar_gcmik, 0) end as pieces) n
        cross join lateral (select pieces * (case when l.sthar_htur = 'E' then abs(net) when d.from_gross = 'E' and not d.included then gross else net end
                + case when d.otv <> 0 and not d.tax_in_net then coalesce(l.redmik, 0) else 0 end) + coalesce(k.gekaptutar, 0) + coalesce(k.gekapambalajtutar, 0)
            + coalesce(l.sthar_malfisk * case d.free when 'B' then gross when 'N' then net end, 0)
            + case when d.fat_altm2 > 0 then coalesce(pieces * d.fund_rate / 1000 * case d.fund when 'B' then gross when 'N' then net end, 0) else 0 end as base) v
    union all select d.sube_kodu, d.ftirsip, d.fatirs_no, d.cari_kodu, c.rate, c.cost, c.cost * c.rate / 100, 0
    from document d cross join lateral (values (d.fat_altm1, d.rate1), (greatest(d.fat_altm2, 0), d.rate2), (d.fat_altm3, d.rate3)) c (cost, rate)
    where c.cost <> 0 and c.rate > 0 and d.kdv <> 0),
of_rate as (
    select sube_kodu, ftirsip, fatirs_no, cari_kodu, case when d.kdv = 0 then 0 else rate end as rate, d.kdv, d.deferred_vat, sum(base) as base,
        case when d.kdv = 0 then 0 else sum(coalesce(vat, 0)) end as vat, sum(vat * not_deducted) as not_deducted
    from part join document d using (sube_kodu, ftirsip, fatirs_no, cari_kodu)
    group by 1, 2, 3, 4, 5, 6, 7),
scaled as (
    select *, case when abs(kdv - sum(vat) over d) < 0.05 or sum(vat) over d = 0 then 1 else kdv / sum(vat) over d end as factor,
        row_number() over (partition by sube_kodu, ftirsip, fatirs_no, cari_kodu order by vat desc, rate desc) = 1 as is_first
    from of_rate window d as (partition by sube_kodu, ftirsip, fatirs_no, cari_kodu)),
exact as (  -- the rate with the most VAT takes what rounding leaves
    select *, round(vat * factor, 2) + case when is_first then kdv - sum(round(vat * factor, 2)) over (partition by sube_kodu, ftirsip, fatirs_no, cari_kodu) else 0 end as owed
    from scaled),
told as (
    select sube_kodu, ftirsip, fatirs_no, cari_kodu,
        json_agg(json_strip_nulls(json_build_object('haric', nullif(trim_scale(case when deferred_vat then owed else round(not_deducted * factor, 2) end), 0), 'kdv', nullif(trim_scale(owed), 0),
            'matrah', nullif(trim_scale(round(base * case rate when 0 then 1 else factor end, 2)), 0), 'oran', trim_scale(rate))) order by rate) as rates
    from exact where base <> 0 or owed <> 0 group by 1, 2, 3, 4)
update tblfatuirs h set kdvoranlari = rates
from told t where (h.sube_kodu, h.ftirsip, h.fatirs_no) = (t.sube_kodu, t.ftirsip, t.fatirs_no) and h.cari_kodu = t.cari_kodu;
alter table tblfatuirs enable trigger user;
