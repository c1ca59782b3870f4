-- What exports and delivery customers name: packages, containers, payment types, places.
insert into tblpaketmas (paket_kodu, aciklama, bos_agirlik, s_yedek1, s_yedek2, max_kg) values
    ('KOLI', 'Karton koli', 0.5, 'DEMO', 'CT', 30), ('PALET', 'Ahşap palet', 25, 'DEMO', 'PX', 1000) on conflict do nothing;
insert into tblihrkonteynirtip (tip_kodu, aciklama) values ('20DC', '20 ft kuru yük'), ('40HC', '40 ft yüksek') on conflict do nothing;
insert into tblihrodemetip (odemetip, aciklama, c_yedek1, s_yedek1) values
    ('1', 'Peşin', null, '42'), ('2', 'Mal mukabili', null, '42'), ('3', 'Akreditif', 'E', 'ZZZ') on conflict do nothing;
insert into korvan.ilcesabit (ilcekodu, ilceadi, sehirkodu) values ('0601', 'Çankaya', '06'), ('1601', 'Nilüfer', '16'), ('3401', 'Kadıköy', '34'),
    ('3402', 'Tuzla', '34'), ('3501', 'Bornova', '35'), ('4101', 'Gebze', '41') on conflict do nothing;
