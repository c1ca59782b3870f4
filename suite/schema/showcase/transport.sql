-- A carrier with his truck, how far the customers are, what all goods weigh, the account of freight, and the VAT that is withheld from it.
insert into tblcasabit (cari_kod, cari_isim, cari_ilce, cari_il, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu,
    detay_kodu, cm_borct, cm_alact)
values ('320300', 'Hızlı Nakliyat Ltd. Şti.', 'Gebze', 'Kocaeli', 'S', '320-01-001', 30, 1, 0, 0, 0, 0, 1, 0, 0, 0) on conflict do nothing;
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari) values ('320300', 'H', 'H', 'E', 'H') on conflict do nothing;
update tblcasabit set nakliye_katsayisi = distance from (values ('120001', 120), ('120002', 80), ('320001', 45), ('320011', 60), ('320012', 480)) as road (code, distance)
where cari_kod = code and coalesce(nakliye_katsayisi, 0) = 0;
update tblstsabit set birim_agirlik = 0.5 where coalesce(birim_agirlik, 0) = 0 and stok_kodu <> 'STK-004';
insert into tblarac (arackodu, plaka, model, darasi, firma_kodu, firma_ismi, aractipkod, aciklama, istihabadedi, birimmaliyet, isletme_kodu, sube_kodu, isim)
values ('N-01', '41 HZL 41', '2023', 5400, '320300', 'Hızlı Nakliyat Ltd. Şti.', 'KAMYON', 'Kamyon', 12000, 32, 1, 0, 'Kemal Aydın') on conflict do nothing;
insert into tblkamyonsofor (plaka, soforisim, ehl_no, ehl_tar, ehl_il) values ('41 HZL 41', 'Kemal Aydın', '410907', date '2011-06-20', 'Kocaeli') on conflict do nothing;

insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select code, name, 'M', 'H', 'H' from (values
    ('760-03-001', 'Nakliye giderleri'), ('360-03-001', 'Sorumlu sıfatıyla ödenecek KDV')) as account (code, name)
    where not exists (select 1 from tblmuplan where hesap_kodu = code);
update tblstmuhdetay set satis_diger_1 = '760-03-001' where satis_diger_1 is null;
update tblafatuprm set fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT' where coalesce(fat_altm2_varmi, 'H') <> 'E';
insert into tblozelkod2 (ozelkod, aciklama) values ('N', 'Nakliye tevkifatı') on conflict do nothing;
insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, alis_hesap_kodu, pay, payda, i_yedek3, aciklama)
values ('N', 0, 1, '360-03-001', 2, 10, 624, 'Yük taşımacılığı hizmeti') on conflict do nothing;
-- A new company has no vouchers with older keys, and nobody is asked to change them.
insert into dekontupdateresult select 2 where not exists (select from dekontupdateresult);
-- Rates are proposed as the bank buys.
update tblparam set doviz_cevrim = 1 where coalesce(doviz_cevrim, 0) = 0;
