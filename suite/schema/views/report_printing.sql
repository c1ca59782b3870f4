-- The headers that bulk printing restricts: invoices and orders under the same names.
create view fatbasim as select * from fatana;

create view sipbasim as
select s.*, null::date as fiilitarih, d.yuvarlama, d.odekod, null::text as ambar_kblno, c.vergi_dairesi, c.vergi_numarasi,
       null::text as tckimlikno
from sipana s
join tblsipamas d using (sube_kodu, ftirsip, fatirs_no, cari_kodu)
left join tblcasabit c on c.cari_kod = s.cari_kodu;
