-- Documents as pickers list them, with the name of the customer. Those that nobody has finished stand only among the numbers that are taken.
create view belgenorehber as
select d.*, c.cari_isim from fatuirs d left join casabit c on c.cari_kod = d.cari_kodu;
create view fatrehber as
select d.*, d.cari_isim as cari_isim2 from belgenorehber d where d.update_kodu is distinct from 'Y';
create view irsrehber as
select d.*, coalesce(d.kapatilmis, 'H') as durum from belgenorehber d where d.update_kodu is distinct from 'Y';
create view siparisnorehber as
select d.*, c.cari_isim from sipamas d left join casabit c on c.cari_kod = d.cari_kodu;
create view siprehber as
select * from siparisnorehber where update_kodu is distinct from 'Y';
create view teklifnorehber as
select d.*, c.cari_isim from teklifmas d left join casabittek c on c.cari_kod = d.cari_kodu;
create view teklifreh as
select * from teklifnorehber where update_kodu is distinct from 'Y';
-- An order once for each state that its lines have.
create view sipackaparehber as
select distinct l.sthar_ftirsip, l.fisno, l.sthar_aciklama, coalesce(l.sthar_htur, 'H') as sthar_htur, d.tarih as sthar_tarih, d.aciklama, d.cari_isim
from sipatra l join siprehber d on l.sube_kodu = any(k_branches_of_lines(d.ftirsip, d.sube_kodu, d.kapatilmis)) and d.ftirsip = l.sthar_ftirsip and d.fatirs_no = l.fisno and d.cari_kodu = l.sthar_aciklama;
