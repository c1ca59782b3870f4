-- A customer whose account is kept in dollars, at a rate of his own.
insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, dovizlimi, sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact) values
    ('120003', 'Pera Dış Ticaret A.Ş.', 'A', '120-01-001', 30, 1, 0, 1, 0, 'E', 0, 1, 0, 0, 0);
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari) values ('120003', 'H', 'H', 'E', 'H');
insert into tblcarikur (cari_kod, doviz_tipi, bastarih, bittarih, dov_alis, dov_satis, eff_alis, eff_satis) values
    ('120003', 1, date '2020-01-01', date '2099-12-31', 42, 42.1, 42, 42.1);
