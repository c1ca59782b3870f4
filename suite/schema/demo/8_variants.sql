-- A T-shirt in colours and sizes.
create temp table copied on commit drop as select * from tblstsabit where stok_kodu = 'STK-001';
update copied set stok_kodu = 'TSR-001', stok_adi = 'Tişört', satis_fiat1 = 150, yapilandir = 'E';
insert into tblstsabit select * from copied;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat) values ('TSR-001', 'M', 0, 0, 0, 0, 0, 'H');
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr) values ('TSR-001', 'S', date '2020-01-01', -1, 150, 0, 1);
insert into tblesnozmas (ozkod, ozacik, c_yedek1) values ('RENK', 'Renk', 'H'), ('BEDEN', 'Beden', 'H');
insert into tblesnoztra (ozkod, degerkod, degeracik, ondegermi) values
    ('RENK', 'BYZ', 'Beyaz', 'E'), ('RENK', 'LCV', 'Lacivert', 'H'), ('RENK', 'KRM', 'Kırmızı', 'H'),
    ('BEDEN', 'L', 'Büyük', 'H'), ('BEDEN', 'M', 'Orta', 'E'), ('BEDEN', 'S', 'Küçük', 'H');
insert into tblesnyapprof (stok_kodu, ozkod, sirano) values ('TSR-001', 'RENK', 1), ('TSR-001', 'BEDEN', 2);
