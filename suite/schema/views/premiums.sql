-- What was calculated for premiums, with the invoice that pays it (GERCEKFATURA): the document itself, or what an order (6 of a
-- customer, 7 to a supplier) was made into, if it was already.
create view hizmetprimmaliyet as
select m.inckeyno, m.sube_kodu, m.primkodu, m.carikodu, m.bastarih, m.bittarih, m.kaynakfatura, m.kaynakfaturatipi, m.tutar,
       case when m.kaynakfaturatipi in ('6', '7') then f.fisno else m.kaynakfatura end as gercekfatura,
       case m.kaynakfaturatipi when '6' then '1' when '7' then '2' else m.kaynakfaturatipi end as gercekfaturatipi,
       h.aciklama as primaciklama, h.tipi, c.cari_isim
from tblhizmetmaliyetmas m
left join tblhizmetprimtanim h on h.primkodu = m.primkodu
left join tblcasabit c on c.cari_kod = m.carikodu
left join lateral (
    select t.fisno
    from tblsthar t
    where m.kaynakfaturatipi in ('6', '7') and t.sthar_sipnum = m.kaynakfatura and t.sube_kodu = m.sube_kodu
      and t.sthar_aciklama = m.carikodu and t.sthar_ftirsip = case m.kaynakfaturatipi when '6' then '1' else '2' end
    order by t.inckeyno limit 1) f on true
where m.sube_kodu = k_sube();
