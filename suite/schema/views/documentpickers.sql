-- Documents as pickers list them, with the name of the customer.
create view fatrehber as
select d.*, c.cari_isim, c.cari_isim as cari_isim2 from fatuirs d left join casabit c on c.cari_kod = d.cari_kodu;
create view irsrehber as
select d.*, c.cari_isim, coalesce(d.kapatilmis, 'H') as durum from fatuirs d left join casabit c on c.cari_kod = d.cari_kodu;
create view siprehber as
select d.*, c.cari_isim from sipamas d left join casabit c on c.cari_kod = d.cari_kodu;
create view teklifreh as
select d.*, c.cari_isim from teklifmas d left join casabittek c on c.cari_kod = d.cari_kodu;
