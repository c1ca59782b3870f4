-- Documents as pickers list them, with the name of the customer.
create view fatrehber as
select d.*, c.cari_isim, c.cari_isim as cari_isim2 from fatuirs d left join casabit c on c.cari_kod = d.cari_kodu;
create view irsrehber as
select d.*, c.cari_isim, coalesce(d.kapatilmis, 'H') as durum from fatuirs d left join casabit c on c.cari_kod = d.cari_kodu;
create view siprehber as
select d.*, c.cari_isim from sipamas d left join casabit c on c.cari_kod = d.cari_kodu;
create view teklifreh as
select d.*, c.cari_isim from teklifmas d left join casabittek c on c.cari_kod = d.cari_kodu;
-- An order once for each state that its lines have.
create view sipackaparehber as
select distinct l.sthar_ftirsip, l.fisno, l.sthar_aciklama, coalesce(l.sthar_htur, 'H') as sthar_htur, d.tarih as sthar_tarih, d.aciklama, d.cari_isim
from sipatra l join siprehber d on d.sube_kodu = l.sube_kodu and d.ftirsip = l.sthar_ftirsip and d.fatirs_no = l.fisno and d.cari_kodu = l.sthar_aciklama;
