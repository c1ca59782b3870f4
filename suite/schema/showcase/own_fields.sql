-- Fields of the company's own on customer orders: every kind of control, a group, a list out of another table.
alter table tblsipamassahaek add column musteriref_6 varchar(20), add column kanal_6 varchar(20), add column sorumlu_6 varchar(35),
    add column oncelik_6 varchar(10), add column sigortali_6 varchar(1), add column belgeler_6 integer, add column notu_6 varchar(500);
alter table tblsipatrasahaek add column etiket_6 varchar(30), add column kolisayisi_6 integer, add column montaj_6 timestamp, add column ambalaj_6 varchar(20);
insert into tblurtyenialan (tip, alanadi, alantipi, baslik, componenttip, ondeger, uzunluk, sutunsay, ondegerdinamik) values
    (4, 'MUSTERIREF', 1, 'Müşteri referansı', 1, null, 20, null, 'H'),
    (4, 'KANAL', 1, 'Satış kanalı', 0, 'Mağaza', 20, null, 'H'),
    (4, 'SORUMLU', 1, 'Teslim alacak firma', 0, null, 35, null, 'E'),
    (4, 'SIGORTALI', 0, 'Sigortalı gönderilecek', 2, null, 1, null, 'H'),
    (4, 'ONCELIK', 1, 'Öncelik', 3, 'Normal', 10, 3, 'H'),
    (4, 'BELGELER', 2, 'İstenen belgeler', 5, null, null, null, 'H'),
    (4, 'NOTU', 1, 'Sevk notu', 4, null, 500, null, 'H'),
    (4, 'ETIKET', 1, 'Etiket yazısı', 1, null, 30, null, 'H'),
    (4, 'KOLISAYISI', 2, 'Koli sayısı', 1, '1', null, null, 'H'),
    (4, 'MONTAJ', 5, 'Montaj tarihi', 1, null, null, null, 'H'),
    (4, 'AMBALAJ', 1, 'Ambalaj', 0, 'Karton', 20, null, 'H');
insert into tblurtyenialantablo (tabloadi, tip, alanadi, aktif, gostersirasi, zorunlu, grupbaslik)
select tablo, 4, alan, 'E', row_number() over (), zorunlu, grup from (values
    ('TBLSIPAMASSAHAEK_6', 'MUSTERIREF', 'E', null), ('TBLSIPAMASSAHAEK_6', 'KANAL', 'H', null),
    ('TBLSIPAMASSAHAEK_6', 'SORUMLU', 'H', null), ('TBLSIPAMASSAHAEK_6', 'SIGORTALI', 'H', null),
    ('TBLSIPAMASSAHAEK_6', 'ONCELIK', 'H', null), ('TBLSIPAMASSAHAEK_6', 'BELGELER', 'H', 'Sevkiyat'),
    ('TBLSIPAMASSAHAEK_6', 'NOTU', 'H', 'Sevkiyat'),
    ('TBLSIPATRASAHAEK_6', 'ETIKET', 'H', null), ('TBLSIPATRASAHAEK_6', 'KOLISAYISI', 'E', null),
    ('TBLSIPATRASAHAEK_6', 'MONTAJ', 'H', null), ('TBLSIPATRASAHAEK_6', 'AMBALAJ', 'H', null)) as f (tablo, alan, zorunlu, grup);
insert into tblurtyenialandeger (tip, alanadi, gostersirasi, deger) values
    (4, 'KANAL', 1, 'Mağaza'), (4, 'KANAL', 2, 'Telefon'), (4, 'KANAL', 3, 'İnternet'),
    (4, 'ONCELIK', 1, 'Düşük'), (4, 'ONCELIK', 2, 'Normal'), (4, 'ONCELIK', 3, 'Acil'),
    (4, 'BELGELER', 1, 'Menşe belgesi'), (4, 'BELGELER', 2, 'Garanti belgesi'),
    (4, 'AMBALAJ', 1, 'Karton'), (4, 'AMBALAJ', 2, 'Palet');
insert into tblurtyenialandeger (tip, alanadi, gostersirasi, tableviewname, columnname, kisitsql, siralamasql)
values (4, 'SORUMLU', 0, 'CASABIT', 'CARI_KOD', 'CARI_KOD LIKE ''120%''', 'CARI_KOD DESC');
