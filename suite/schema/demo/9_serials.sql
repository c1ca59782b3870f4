-- Stocks with serial numbers, and what the pickers of the entry form show: price groups, auxiliary cards, a contract, a risky material.
update tblparam set seri_takibi = 'E';
update tblstokdp set c_yedek2 = 'E';
delete from tblseriparam;
insert into tblseriparam (opsiyonel_sahalar, seriyil, seriuz, skt_riske_gore_hesaplansin, otokapama, yapkodseri)
values (66, 'E', 12, 'E', 'E', 'E');   -- expiry dates and barcodes; the window stays open for those of the last lot

insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, alis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1, fiat_birimi,
    pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit, satistaltekkilit, yapilandir,
    giris_seri, cikis_seri, seri_bak, seri_mik, seri_gir_ot, seri_baslangic, kodturu, uretici_kodu, sonraki_kod)
select code, name, 20, 20, price, price * 0.6, 0, 1, 1, 1, 'AD', 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H',
    tracked, tracked, tracked, single, automatic, prefix, kind, main, expires
from (values
    ('TKP-001', 'Dizüstü bilgisayar (seri no)', 30000, 'E', 'E', 'H', null, null, null, null),
    ('TKP-002', 'El dezenfektanı (parti)', 60, 'E', 'H', 'H', null, null, null, null),
    ('TKP-003', 'Barkod okuyucu (otomatik seri)', 2500, 'E', 'E', 'E', 'BO', null, null, null),
    ('TNR-001', 'Selülozik tiner', 180, 'H', 'H', 'H', null, null, null, null),
    ('VIT-001', 'C vitamini', 90, 'H', 'H', 'H', null, 'A', null, null),
    ('VIT-0011', 'C vitamini (2028)', 90, 'H', 'H', 'H', null, 'M', 'VIT-001', '01.06.2028'),
    ('VIT-0012', 'C vitamini (2029)', 110, 'H', 'H', 'H', null, 'M', 'VIT-001', '01.03.2029'))
    as card (code, name, price, tracked, single, automatic, prefix, kind, main, expires);
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat, risklimalkodu)
select stok_kodu, 'M', 0, 0, 0, 0, 0, 'H', case stok_kodu when 'TNR-001' then 'YANICI' end from tblstsabit where stok_kodu ~ '^(TKP|TNR|VIT)-';
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select stok_kodu, 'S', date '2020-01-01', -1, satis_fiat1, 0, 1 from tblstsabit where stok_kodu ~ '^(TKP|TNR|VIT)-';

insert into tblrisklimalzemegrubu (grup_kodu, uyari_mesaji, alis_irs, satis_irs, dat, ambar_gf, ambar_cf)
values ('YANICI', 'Kolay alevlenir. Ateşten uzak tutun, kapalı araçla taşımayın.', 'E', 'E', 'E', 'E', 'E');

insert into tblfiatgrup (fgrup, gaciklama) values ('BAYI', 'Bayiler'), ('KURUM', 'Kurumsal müşteriler') on conflict do nothing;
insert into tblstokfiat (stokkodu, a_s, fiyatgrubu, gaciklama, bastar, sube_kodu, fiyat1, fiyat2, fiyatdoviztipi, olcubr) values
    ('TKP-001', 'S', 'BAYI', 'Bayiler', '2020-01-01', -1, 27000, 27900, 0, 1),
    ('TKP-001', 'S', 'KURUM', 'Kurumsal müşteriler', '2020-01-01', -1, 28500, 29400, 0, 1);
insert into tblbaglanti (baglantino, status, tipi, tutar, devirkap) values (1001, 'A', 'A', 50000, 0);
