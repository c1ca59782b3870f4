-- 120200 and 120201 keep their accounts by open items, the second in lira and dollars. 120202 buys under two contracts, of which one is used up.
insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu,
    detay_kodu, cm_borct, cm_alact, hesaptutmasekli, dovizlimi, vergi_dairesi, vergi_numarasi, cari_adres, cari_il, ulke_kodu, postakodu)
select code, name, 'A', '120-01-001', 30, 1, 0, 0, 0, 0, 1, 0, 0, 0, kept, foreign_amounts, 'Çankaya', tax, address, 'Ankara', 'TR', '06690'
from (values ('120200', 'Açık Kalem Gıda A.Ş.', 'K', 'H', '2000000001', 'Tunalı Hilmi Caddesi No: 8'),
             ('120201', 'İki Döviz Makine Ltd. Şti.', 'K', 'E', '2010000002', 'Cinnah Caddesi No: 21'),
             ('120202', 'Bağlantılı Yapı A.Ş.', null, 'H', '2020000003', 'Hoşdere Caddesi No: 45')) as card (code, name, kept, foreign_amounts, tax, address);
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari)
select cari_kod, 'H', 'H', 'E', 'H' from tblcasabit where cari_kod in ('120200', '120201', '120202');
insert into tblcariemail (cari_kod, yetkilikisi, ceptel, tahsilatemail) values
    ('120200', 'Aslı Demir', '05550000200', 'odeme@acikkalem.example'), ('120201', 'Kerem Uçar', '05550000201', 'odeme@ikidoviz.example'),
    ('120202', 'Selin Kaya', '05550000202', 'odeme@baglantili.example');

-- What they brought along from the books before: carried over row by row, so these have no documents.
insert into tblcahar (sube_kodu, cari_kod, tarih, vade_tarihi, belge_no, aciklama, hareket_turu, borc, alacak, doviz_turu, doviz_tutar, onaytipi)
select 0, code, current_date - age, current_date - age + term, number, what, 'A', debit, credit, sign(dollars), dollars, 'A'
from (values ('120200', 75, 30, 'DVR-101', 'Devir: fatura', 12000, 0, 0), ('120200', 60, 30, 'DVR-102', 'Devir: fatura', 4800, 0, 0),
             ('120200', 40, 30, 'DVR-103', 'Devir: fatura', 7250.50, 0, 0), ('120200', 44, 0, 'DVR-104', 'Devir: havale', 0, 8000, 0),
             ('120200', 28, 0, 'DVR-105', 'Devir: havale', 0, 6000, 0), ('120200', 9, 0, 'DVR-106', 'Devir: nakit', 0, 5000, 0),
             ('120201', 50, 30, 'DVR-201', 'Devir: dolar faturası', 41000, 0, 1000), ('120201', 35, 30, 'DVR-202', 'Devir: fatura', 9600, 0, 0),
             ('120201', 18, 0, 'DVR-203', 'Devir: dolar havalesi', 0, 16800, 400), ('120201', 5, 0, 'DVR-204', 'Devir: havale', 0, 20500, 0))
    as movement (code, age, term, number, what, debit, credit, dollars);
insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis)
values (current_date - 50, 1, 41, 41.08, 40.97, 41.14), (current_date - 18, 1, 42, 42.08, 41.97, 42.14) on conflict do nothing;

insert into tblbaglanti (baglantino, sube_kodu, cari_kod, status, tipi, aciklama, tutar, devirkap, listefiati, iskorani) values
    (2001, -1, '120202', 'A', 'A', 'Şantiye aydınlatması', 250000, 0, 1, 8), (2002, -1, '120202', 'A', 'A', 'Geçen yılın bağlantısı', 80000, 80000, 1, 5);
