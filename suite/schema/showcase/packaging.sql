-- The recycling contribution: batteries priced by the kilogram in lira, packaging in kuruş, a bottle under a deposit
-- scheme. The amounts are made up.
update tblafatuprm set gekap = 'E';
update tblcasabitek set gekaphesaplanmasin = 'H' where cari_kod = '320001';
insert into tblgekapurunler (kod, ad, grup, depozito, carpan, fiyatbirim, tutar, olcubirim, dayanak2, dayanak6, dayanak7, dayanak9) values
    ('PIL', 'Alkali silindirik piller', 'Pil', 0, 1, 'TL', 12, 'KG', 1, 0, 0, 0),
    ('KARTON', 'Kağıt ve karton ambalaj', 'Ambalaj', 0, 1, 'KR', 250, 'KG', 0, 0, 0, 1),
    ('PLASTIK', 'Plastik ambalaj', 'Ambalaj', 0, 1, 'KR', 40, 'AD', 0, 1, 0, 0),
    ('CAM', 'Cam içecek ambalajı', 'Ambalaj', 0.25, 1, 'KR', 15, 'AD', 0, 0, 1, 0);

create temp table packaging_stocks as select * from (values
    ('GKP-001', 'Kalem pil, dörtlü', 5, 50, 'KG', 10, 'PIL', 2, null),
    ('AMB-001', 'Karton koli', 6, 8, 'KG', 4, 'KARTON', 2, null),
    ('AMB-002', 'Plastik poşet', 6, 1, null, 1, 'PLASTIK', 1, null),
    ('AMB-003', 'Cam şişe, depozitolu', 6, 3, null, 1, 'CAM', 1, 'DEP-1')
) as stock (code, name, kind, price, second_unit, pieces_in_it, product, priced_unit, deposit);
insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1, olcu_br2,
    fiat_birimi, pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit,
    alistaltekkilit, satistaltekkilit, cikis_seri, giris_seri, yapilandir)
select code, name, 20, 20, price, 0, 1, 1, 1, 'AD', second_unit, 1, 1, pieces_in_it, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H'
from packaging_stocks;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
select code, 'M', 0, 0, 0, 0, kind, 'H' from packaging_stocks;
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select code, 'S', date '2020-01-01', -1, price, 0, 1 from packaging_stocks;
insert into tblgekapstok (stok_kodu, kod, olcubr, depozito) select code, product, priced_unit, deposit from packaging_stocks;
drop table packaging_stocks;
