-- Shoes, sold by the set: one of 40, two of 41 and one of 42 in a colour, which has the price. A curtain, cut to the width that is typed.
create temp table copied_variants on commit drop as select * from tblstsabit where stok_kodu = 'TSR-001';
update copied_variants set stok_kodu = 'AYK-001', stok_adi = 'Ayakkabı', satis_fiat1 = 0;
insert into tblstsabit select * from copied_variants;
update copied_variants set stok_kodu = 'PRD-001', stok_adi = 'Perde', satis_fiat1 = 400;
insert into tblstsabit select * from copied_variants;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
values ('AYK-001', 'M', 0, 0, 0, 0, 0, 'H'), ('PRD-001', 'M', 0, 0, 0, 0, 0, 'H');
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
values ('PRD-001', 'S', date '2020-01-01', -1, 400, 0, 1);

insert into tblesnozmas (ozkod, ozacik, olcubr, degertip, c_yedek1) values ('NUMARA', 'Numara', null, 2, 'H'), ('EN', 'En', 'cm', 2, 'E');
insert into tblesnoztra (ozkod, degerkod, degeracik, ondegermi) values ('NUMARA', '40', '40', 'H'), ('NUMARA', '41', '41', 'H'), ('NUMARA', '42', '42', 'H');
insert into tblesnyapprof (stok_kodu, ozkod, sirano, c_yedek1) values
    ('AYK-001', 'RENK', 1, 'H'), ('AYK-001', 'NUMARA', 2, 'E'), ('PRD-001', 'RENK', 1, 'H'), ('PRD-001', 'EN', 2, 'H');

create temp table shoes on commit drop as
select 'AYK-' || colour || '-' || size as code, colour, name, size, pairs
from (values ('BYZ', 'Beyaz'), ('LCV', 'Lacivert')) c (colour, name), (values ('40', 1), ('41', 2), ('42', 1)) s (size, pairs);
insert into tblesnyapmas (yapkod, yapacik, gen_acik, yplndrstokkod) select code, colour || ', ' || size, name || ', ' || size, 'AYK-001' from shoes;
insert into tblesnyaptra (yapkod, ozkod, degerkod) select code, 'RENK', colour from shoes union all select code, 'NUMARA', size from shoes;
insert into tblasortimas (asortikod, asortiacik, aozkod, bozkod) values ('DORTLU', 'Dört çiftlik koli', 'NUMARA', 'RENK');
insert into tblasortitra (akod, anaozkod, anadegerkod, asortiozkod, asortidegerkod, miktar) select 'DORTLU', 'RENK', colour, 'NUMARA', size, pairs from shoes;
insert into tblstokasortitra (stok_kodu, asortikod, varsayilan) values ('AYK-001', 'DORTLU', '1');
insert into tblstokasortiyapkod (stok_kodu, asortikod, aozkod, aozdegerkod, bozkod, bozdegerkod, asorti_miktar, yapkod)
select 'AYK-001', 'DORTLU', 'RENK', colour, 'NUMARA', size, pairs, code from shoes;
insert into tblesnyapfiyat (stokkodu, a_s, ozkod, degerkod, fiyat1) values ('AYK-001', 'S', 'RENK', 'BYZ', 900), ('AYK-001', 'S', 'RENK', 'LCV', 950);
update tblstokdp set i_yedek1 = 1 where sube_kodu = 0 and depo_kodu = 1;  -- keeps assortments
