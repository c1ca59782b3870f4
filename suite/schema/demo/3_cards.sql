-- Customers, stocks, prices and rates.
update tblmuplan set hs_adi = 'Demo müşteri' where hesap_kodu = '120-01-001';
update tblmuplan set hs_adi = 'Demo satıcı' where hesap_kodu = '320-01-001';

insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact) values
    ('120001', 'Demo Müşteri A.Ş.', 'A', '120-01-001', 30, 1, 0, 0, 0, 0, 1, 0, 0, 0),
    ('120002', 'Deneme Ticaret Ltd. Şti.', 'A', '120-01-001', 30, 1, 5, 0, 0, 0, 1, 0, 0, 0);       -- a general discount is proposed
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari)
select cari_kod, 'H', 'H', 'E', 'H' from tblcasabit;

insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1, fiat_birimi,
    pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit, satistaltekkilit,
    cikis_seri, giris_seri, yapilandir)
select code, name, vat, vat, price, 0, 1, 1, 1, 'AD', 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H'
from (values
    ('STK-001', 'Masa lambası', 20, 100),
    ('STK-002', 'Ofis koltuğu', 20, 250),
    ('STK-003', 'Zeytinyağı 1 lt', 10, 80),
    ('STK-004', 'Nakliye hizmeti', 0, 250),
    ('STK-005', 'Buğday unu 1 kg', 1, 10)) as stock (code, name, vat, price);
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
select stok_kodu, 'M', 0, 0, 0, 0, 0, 'H' from tblstsabit;
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select stok_kodu, 'S', date '2020-01-01', -1, satis_fiat1, 0, 1 from tblstsabit;

insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values
    (current_date, 1, 42.30, 42.38, 42.27, 42.44),
    (current_date, 2, 49.20, 49.29, 49.17, 49.36)
on conflict do nothing;
