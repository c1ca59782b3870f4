-- What customers' orders keep of the stock: the open part of lines whose goods are set aside (STHAR_SIP_TURU is S), as far as no dispatch
-- line holds it in STOK_DAGITIM already. It counts where the company uses that (STOK_AYIR).
create view tblsiparisayrilan as
select o.sube_kodu, o.depo_kodu, o.stok_kodu, o.yapkod,
    greatest(coalesce(o.sthar_gcmik, 0) - k_got_of_order(o.firma_dovtut, o.firma_dovmal, o.sthar_malfisk) - coalesce(d.held, 0), 0) as miktar, o.fisno, o.stra_sipkont,
    o.inckeyno, o.ekalan
from tblsipatra o
left join lateral (
    select sum(case d.c_yedek1 when 'K' then l.loaded else d.miktar end - l.delivered) as held
    from tblsevktra d, lateral (
        select coalesce(sum(miktar), 0) as loaded, coalesce(sum(miktar) filter (where irsflag > 0), 0) as delivered
        from tblsevktra l where l.tip = 3 and l.sipno = d.belgeno and l.sipkont = d.sira) l
    where d.tip = 1 and d.c_yedek2 = 'S' and d.sipno = o.fisno and d.sipkont = o.stra_sipkont) d on true
where o.sthar_ftirsip = '6' and o.sthar_sip_turu = 'S' and o.sthar_htur is distinct from 'K' and o.l_yedek9 is distinct from -1;
create view siparisayrilan as select * from tblsiparisayrilan where sube_kodu in (k_sube(), -1);
