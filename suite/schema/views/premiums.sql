-- What was calculated for premiums, with the invoice that pays it (GERCEKFATURA): the document itself, or what an order (6 of a
-- customer, 7 to a supplier) was made into, if it was already. A record outlives its document: where neither the source stands
-- (KAYNAKBELGEVAR) nor such an invoice (BELGEVAR tells of both), it paid nothing.
create view tblhizmetprimmaliyet as
select m.inckeyno, m.sube_kodu, m.primkodu, m.carikodu, m.bastarih, m.bittarih, m.kaynakfatura, m.kaynakfaturatipi, m.tutar,
       case when m.kaynakfaturatipi in ('6', '7') then f.fisno else m.kaynakfatura end as gercekfatura,
       case m.kaynakfaturatipi when '6' then '1' when '7' then '2' else m.kaynakfaturatipi end as gercekfaturatipi,
       h.aciklama as primaciklama, h.tipi, c.cari_isim,
       b.kaynakbelgevar, b.kaynakbelgevar or f.fisno is not null as belgevar
from tblhizmetmaliyetmas m
left join tblhizmetprimtanim h on h.primkodu = m.primkodu
left join tblcasabit c on c.cari_kod = m.carikodu
left join lateral (
    select t.fisno
    from tblsthar t
    where m.kaynakfaturatipi in ('6', '7') and t.sthar_sipnum = m.kaynakfatura and t.sube_kodu = m.sube_kodu
      and t.sthar_aciklama = m.carikodu and t.sthar_ftirsip = (case m.kaynakfaturatipi when '6' then '1' else '2' end)::bpchar
    order by t.inckeyno limit 1) f on true
cross join lateral (
    select case when m.kaynakfaturatipi in ('6', '7')
        then exists (select from tblsipamas s where s.sube_kodu = m.sube_kodu and s.ftirsip = m.kaynakfaturatipi
                     and s.fatirs_no = m.kaynakfatura and s.cari_kodu = m.carikodu)
        else exists (select from tblfatuirs s where s.sube_kodu = m.sube_kodu and s.ftirsip = m.kaynakfaturatipi
                     and s.fatirs_no = m.kaynakfatura and s.cari_kodu = m.carikodu) end as kaynakbelgevar) b;

create view hizmetprimmaliyet as select * from tblhizmetprimmaliyet where sube_kodu = k_sube();
