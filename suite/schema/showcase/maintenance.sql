-- Spare parts of the machines, where what is used for them goes, and an order that waits. They were bought, and the saw was repaired: demo_documents.cpp.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values ('730-01-010', 'Makine bakım giderleri', 'M', 'H', 'H') on conflict do nothing;
insert into tblmasraf (mkod, aciklama, muhkod) values ('TESTERE', 'Panel testeresi', '730-01-010'), ('FIRIN', 'Toz boya fırını', '730-01-010') on conflict do nothing;
update tblmrpmakine set masrafkodu = demir_kodu where demir_kodu in ('TESTERE', 'FIRIN');

insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1, fiat_birimi,
    pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit,
    satistaltekkilit, cikis_seri, giris_seri, yapilandir)
select code, name, 20, 20, 0, 0, 1, 1, detail, 'AD', 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H'
from (values ('YDK-RULMAN', 'Rulman 6204', 1), ('YDK-KAYIS', 'Triger kayışı', 1), ('HIZ-BAKIM', 'Makine bakım hizmeti', 76)) as part (code, name, detail)
on conflict do nothing;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
select stok_kodu, 'M', 0, 0, 0, 0, 0, 'H' from tblstsabit where stok_kodu in ('YDK-RULMAN', 'YDK-KAYIS', 'HIZ-BAKIM') on conflict do nothing;
insert into tblcaristok (stok_kodu, asgari_stok) values ('YDK-RULMAN', 10), ('YDK-KAYIS', 2);

insert into tblbkmtalep (inckeyno, sube_kodu, belgeno, maktip, makinckeyno, perinckeyno, durumu, drminckeyno, kategori, duruslu, arizakodu, tlpbastar, bkmbastar, tlpaciklama, reftip, refinckeyno)
values (1, 0, '000000000000001', 0, 1, 1, 2, 2, 0, 'E', 'MEK', current_date - 2 + time '09:15', current_date + time '08:30', 'Testere titriyor; yataklar değişecek.', 0, 0);
select setval('tblbkmtalep_seq', 1);
insert into tblbkmtra (inckeyno, sube_kodu, belgeno, tlpinckeyno, bkmsbinckeyno, bastar, bittar) values (1, 0, '000000000000001', 1, 1, current_date, current_date);
select setval('tblbkmtra_seq', 1);
insert into tblbkmsbis (inckeyno, reftip, refinckeyno, sirano, bkmtipinckeyno, aciklama) values
    (101, 3, 1, '000000000000001', 1, 'Genel kontrol'), (102, 3, 1, '000000000000002', 2, 'Yataklar yağlanır');
select setval('tblbkmsbis_seq', 102);
insert into tblbkmsbisdetay (ref_islem_id, durumu, bastarihsaat, bittarihsaat) values (101, 1, current_date + time '08:30', current_date + time '09:00'), (102, 0, null, null);
insert into tblbkmsbisstoktra (ref_islem_id, sirano, stokkodu, miktar, birimfiyat, harekettipi, durumu) values (102, '000000000000001', 'YDK-RULMAN', 4, -1, 3, 0);
insert into tblbkmsbispertra (ref_islem_id, sirano, perinckeyno, alternatif, birimucret) values (101, '000000000000001', 1, 0, 350);
-- The template takes the bearings, too, at what they cost.
insert into tblbkmsbisstoktra (ref_islem_id, sirano, stokkodu, miktar, birimfiyat, harekettipi, durumu) values (2, '000000000000001', 'YDK-RULMAN', 4, -1, 3, 0);
