-- A supplier, a second warehouse to move goods to, and where the customers are.
insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye) values (0, 2, 'Mağaza', 'H', 'E');
insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact) values
    ('320001', 'Örnek Tedarik A.Ş.', 'S', '320-01-001', 45, 1, 0, 0, 0, 0, 1, 0, 0, 0);
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari) values ('320001', 'H', 'H', 'E', 'H');
update tblcasabit set cari_adres = place.address, cari_ilce = place.district, cari_il = place.city, vergi_dairesi = place.district, vergi_numarasi = place.tax
from (values
    ('120001', 'Çınar Caddesi No: 12', 'Kadıköy', 'İstanbul', '1111111111'),
    ('120002', 'Gül Sokak No: 5', 'Çankaya', 'Ankara', '2222222222'),
    ('320001', 'Sanayi Sitesi 4. Blok No: 7', 'Bornova', 'İzmir', '3333333333')) as place (code, address, district, city, tax)
where cari_kod = place.code;
