-- What exports and delivery customers name: packages, containers, payment types, places.
insert into modul (modul_no, modul_ad) values (22, 23694), (48, 23695) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (1, 121, 23649), (1, 122, 23651), (5, 125, 23696), (5, 106, 23670),
    (48, 17, 23663), (22, 7, 23660), (22, 8, 23661), (22, 26, 23662) on conflict do nothing;
insert into tblpaketmas (paket_kodu, aciklama, bos_agirlik, s_yedek1, s_yedek2, max_kg) values
    ('KOLI', 'Karton koli', 0.5, 'DEMO', 'CT', 30), ('PALET', 'Ahşap palet', 25, 'DEMO', 'PX', 1000) on conflict do nothing;
insert into tblihrkonteynirtip (tip_kodu, aciklama) values ('20DC', '20 ft kuru yük'), ('40HC', '40 ft yüksek') on conflict do nothing;
insert into tblihrodemetip (odemetip, aciklama, c_yedek1, s_yedek1) values
    ('1', 'Peşin', null, '42'), ('2', 'Mal mukabili', null, '42'), ('3', 'Akreditif', 'E', 'ZZZ') on conflict do nothing;
insert into korvan.ulkesabit (ulkekodu, ulkeadi) values ('TR', 'Türkiye'), ('AZ', 'Azerbaycan'), ('BG', 'Bulgaristan'), ('DE', 'Almanya'),
    ('FR', 'Fransa'), ('GB', 'Birleşik Krallık'), ('IT', 'İtalya'), ('NL', 'Hollanda'), ('US', 'ABD') on conflict do nothing;
insert into korvan.sehirsabit (sehirkodu, sehiradi, sehirtelkodu, ulkekodu) values ('06', 'Ankara', '312', 'TR'), ('16', 'Bursa', '224', 'TR'),
    ('34', 'İstanbul', '212', 'TR'), ('35', 'İzmir', '232', 'TR'), ('41', 'Kocaeli', '262', 'TR') on conflict do nothing;
insert into korvan.ilcesabit (ilcekodu, ilceadi, sehirkodu) values ('0601', 'Çankaya', '06'), ('1601', 'Nilüfer', '16'), ('3401', 'Kadıköy', '34'),
    ('3402', 'Tuzla', '34'), ('3501', 'Bornova', '35'), ('4101', 'Gebze', '41') on conflict do nothing;
