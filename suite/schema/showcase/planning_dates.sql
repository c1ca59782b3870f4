-- A customer two days away takes goods on Wednesdays; a supplier loads on Tuesdays and Thursdays, and has a calendar of his own.
insert into tblcaristok (cari_kod, bastar, nakliye_suresi, teslimat_periyod_tipi, teslimat_gunu, yukleme_periyod_tipi, extrainfo)
values ('120002', '2020-01-01', 2, 'H', 4, 'G', null),
    ('320001', '2020-01-01', 1, 'G', null, 'C', '<EKBILGILER><YUKLEMEGUNLERI><GUNLUK><GUN><DEGER>2</DEGER><SAAT>09:00</SAAT></GUN>'
        '<GUN><DEGER>4</DEGER><SAAT>09:00</SAAT></GUN></GUNLUK></YUKLEMEGUNLERI></EKBILGILER>')
on conflict do nothing;
update tblcasabitek set l_yedek1 = 1 where cari_kod = '320001';
