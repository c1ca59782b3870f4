-- A second branch, with the settings of the first. It takes orders for lamps, which the head office ships.
insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (5, 1, 'Ankara', 'H', 'E');
update tblsfatuprm set farklisubesipsevk = 'E', ek_alan = 'E';
do $$
declare name text;
begin
    foreach name in array array['tblparam', 'tblsfatuprm', 'tblafatuprm', 'tblkasamas', 'tblstmuhdetay', 'tblkullanp'] loop
        execute format('create temp table copied as select * from %I where sube_kodu = 0', name);
        update copied set sube_kodu = 5;
        execute format('insert into %I select * from copied', name);
        drop table copied;
    end loop;
end $$;
insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye) values (5, 50, 'Ankara depo', 'H', 'E');
update tblstsabit set sube_kodu = -1 where stok_kodu = 'STK-001';
insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact) values
    ('120500', 'Başkent Aydınlatma Ltd.', 'A', '120-01-001', 30, 1, 0, 0, 0, -1, 1, 0, 0, 0),
    ('120900', 'Ankara Şubesi', 'A', '120-01-001', 0, 1, 0, 0, 0, -1, 1, 0, 0, 0);
insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari) values ('120500', 'H', 'H', 'E', 'H'), ('120900', 'H', 'H', 'E', 'H');
insert into tblsipsevkyetki (yetsube_kodu, depo_kodu, bilmes, bileposta) values (5, 1, 'H', 'H');
insert into tblsipsevkcariesle (hedefsube_kodu, cari_kod) values (5, '120900');
update tblkullanp set ssouserid = kullanici_no where kullanici_no > 0 and ssouserid is null;  -- notices name users by it
