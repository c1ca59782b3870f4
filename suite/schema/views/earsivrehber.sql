-- E-archive invoices as pickers list them.
create view earsivrehber as
select e.inckeyno, e.sube_kodu, e.ftirsip, e.fatirs_no, e.gib_fatirs_no, e.cari_kodu, e.tip, e.durum, e.earsivid, e.responsecode, e.tarih,
    coalesce(c.cari_isim, m.cari_isim) as cari_isim, f.aciklama
from earsiv e
left join casabit c on c.cari_kod = e.cari_kodu
left join tblearsivmas m on m.earsinckeyno = e.inckeyno
left join fatuirs f on f.ftirsip = e.ftirsip and f.fatirs_no = e.fatirs_no and e.cari_kodu in (f.cari_kodu, f.cari_kod2);
