-- A warehouse with cells, which are asked with each of its lines.
insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye, c_yedek1, c_yedek2)
values (0, 5, 'Raflı depo', 'H', 'E', 'E', 'E');
insert into tbldephucre (hucrekodu, sube_kodu, depo_kodu, aciklama)
select aisle || '-0' || shelf, 0, 5, aisle || ' koridoru, ' || shelf || '. raf'
from unnest(array['A', 'B']) aisle, generate_series(1, 3) shelf;
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'DINDEPO', 'OTOMATIKISLEM', '5');

-- Glass is sold by the square metre, in sheets of 120 by 80; water also by the carton of 12.
insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, alis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu,
    olcu_br1, olcu_br2, fiat_birimi, pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip,
    kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit, satistaltekkilit, yapilandir)
select code, name, 20, 20, price, price * 0.6, 0, 1, 1, 1, unit, second, 1, 1, holds, width, length, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H'
from (values ('CAM-001', 'Düz cam 4 mm', 450, 'M2', null, 1, 120, 80), ('SU-001', 'Maden suyu 200 ml', 12, 'AD', 'KL', 12, 1, 1))
    as card (code, name, price, unit, second, holds, width, length);
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
select stok_kodu, 'M', 0, 0, 0, 0, 0, 'H' from tblstsabit where stok_kodu in ('CAM-001', 'SU-001');
insert into tblstbirim (kod, tip, olcubirimi, pay, payda, en, boy) values ('CAM-001', 'S', 'M2', 1, 1, 120, 80);
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select stok_kodu, 'S', date '2020-01-01', -1, satis_fiat1, 0, 1 from tblstsabit where stok_kodu in ('CAM-001', 'SU-001');

-- Two shops that the goods of a customer are delivered to.
insert into tblcasabit (cari_kod, cari_isim, cari_adres, cari_ilce, cari_il, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu,
    sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact)
select code, name, street, district, city, 'A', '120-01-001', 30, 1, 0, 0, 0, 0, 1, 0, 0, 0
from (values ('120001-1', 'Demo Müşteri Kadıköy Mağazası', 'Bahariye Cad. 12', 'Kadıköy', 'İstanbul'),
    ('120001-2', 'Demo Müşteri Çankaya Mağazası', 'Tunalı Hilmi Cad. 40', 'Çankaya', 'Ankara')) as shop (code, name, street, district, city);
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari, baglicarikod)
select cari_kod, 'H', 'H', 'E', 'H', '120001' from tblcasabit where cari_kod like '120001-_';
-- Bulk invoicing merges equal goods of the other warehouses all the same.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'FATURA', 'MALLARBIRLESTIR', 'E') on conflict do nothing;
