-- Failure requests of the session's branch, with the names of what they refer to, the decision on them, and their order.
create view failureprequisitionekr as
select r.*,
       o.belgeno as clc_emirbelgeno, o.bkmbastar as clc_bkmbastarih, o.bittar as clc_bkmbittarih, o.bkmaciklama as clc_bkm_aciklama,
       coalesce(m.demir_kodu, k.kaynak_kodu) as clc_demir_kodu, coalesce(m.demir_ismi, k.kaynak_ismi) as clc_demir_ismi,
       d.drmkodu as clc_durum_kodu, d.aciklama as clc_durum_aciklama, a.aciklama as clc_ariza_aciklama,
       p.sicilno as clc_sicilno, p.isim as clc_isim, u.isim as clc_ownername,
       coalesce(c.onay_durum, 0) as onay_durum, c.kontrol_aciklama, c.kontrol_tarihi
from failureprequisition r
left join tblbkmtalep o on o.reftip = 7 and o.refinckeyno = r.inckeyno and o.refinckeyno > 0
left join bkmdurum d on d.inckeyno = o.drminckeyno
left join mrpmakine m on m.inckeyno = r.makinckeyno and coalesce(r.maktip, 0) <> 1
left join uretkaynak k on k.inckeyno = r.makinckeyno and r.maktip = 1
left join uakarizasabit a on a.arizakodu = r.arizakodu
left join mrpisci p on p.inckeyno = r.perinckeyno
left join (select kullanici_no::text as no, min(kullanici_isim) as isim from kullanp group by kullanici_no) u on u.no = r.owner
left join bkmtalepkontrol c on c.talep_id = r.inckeyno
where r.sube_kodu = k_sube();
