-- Freight is bought as a service, on accounts of its own. Its invoice waits to be spread over the purchases (see demo_documents.cpp).
insert into tblstmuhdetay (sube_kodu, muh_detaykod, satis_hesabi, satistan_iade, alis_hesabi, alistan_iade, satis_diger_1)
values (0, 76, '602-01-001', '610-01-001', '760-03-001', '760-03-001', '760-03-001') on conflict do nothing;
insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, satis_fiat1, sube_kodu, isletme_kodu, depo_kodu, muh_detaykodu, olcu_br1, fiat_birimi,
    pay_1, payda_1, pay2, payda2, dov_tur, sat_dov_tip, alis_dov_tip, kilit, saticisipkilit, musterisipkilit, satinalmakilit, satiskilit, alistaltekkilit,
    satistaltekkilit, cikis_seri, giris_seri, yapilandir)
values ('HIZ-001', 'Yurt içi nakliye', 20, 20, 0, 0, 1, 1, 76, 'AD', 1, 1, 1, 1, 1, 0, 0, 0, 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H', 'H')
on conflict do nothing;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
values ('HIZ-001', 'M', 0, 0, 0, 0, 0, 'H') on conflict do nothing;
