-- Two more suppliers, so that a request can go out to three.
insert into tblcasabit (cari_kod, cari_isim, cari_adres, cari_ilce, cari_il, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu,
    sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact)
values ('320011', 'Marmara Toptan Ltd. Şti.', 'Sanayi Cad. 8', 'Gebze', 'Kocaeli', 'S', '320-01-001', 30, 1, 0, 0, 0, 0, 1, 0, 0, 0),
    ('320012', 'Ege Ofis Malzemeleri A.Ş.', 'Liman Cad. 21', 'Konak', 'İzmir', 'S', '320-01-001', 60, 1, 2, 0, 0, 0, 1, 0, 0, 0);
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari) values ('320011', 'H', 'H', 'E', 'H'), ('320012', 'H', 'H', 'E', 'H');
