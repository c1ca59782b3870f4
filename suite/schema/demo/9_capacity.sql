-- A workshop: two saws of the same kind, two benches on which desks are put together, an oven that dries paint, and a
-- subcontractor who coats frames. The benches work in one shift, and in busy weeks they have more to do than they can.
insert into tblistasyon (istkodu, istisim, vardiya1sure, std_vardiya1_eszaman_op, vardiya2sure, std_vardiya2_eszaman_op)
values ('KESIM', 'Kesim', 7.5, 1, 7.5, 1), ('MONTAJ', 'Montaj', 8, 1, 0, 0), ('FIRIN', 'Boya fırını', 7.5, 1, 7.5, 1),
    ('FASON', 'Fason kaplama', 7.5, 1, 7.5, 1)
on conflict do nothing;
insert into tblmrpmakine (inckeyno, demir_kodu, demir_ismi, istkodu, durum, makinetipi, makinesayisi, islemcisayisi, uretmiktari, cari_kod)
values (1, 'TESTERE', 'Panel testeresi', 'KESIM', 'A', '1', 2, 1, 0, null), (2, 'TEZGAH-1', 'Montaj tezgahı 1', 'MONTAJ', 'A', '1', 1, 1, 0, null),
    (3, 'TEZGAH-2', 'Montaj tezgahı 2', 'MONTAJ', 'A', '1', 1, 1, 0, null), (4, 'FIRIN', 'Toz boya fırını', 'FIRIN', 'A', '4', 1, 1, 0, null),
    (5, 'KAPLAMA', 'Kaplama atölyesi', 'FASON', 'A', '3', 1, 1, 0, '320001')
on conflict do nothing;
select setval('tblmrpmakine_seq', (select max(inckeyno) from tblmrpmakine));
-- Frames leave on Tuesdays and Fridays, and are back after three days.
insert into tbluretfasonlojistik (machine_id, gidis_gun1, gidis_gun2, gidis_gun3, gidis_gun4, gidis_gun5, gidis_gun6, gidis_gun7, gidis_zamani, donus_gunu, donus_zamani)
values (5, 'H', 'E', 'H', 'H', 'E', 'H', 'H', '2020-01-01 09:00', 11, '2020-01-01 15:00');

-- Two shifts from Monday to Friday, one on Saturdays. The benches have one shift of their own, and the oven stays hot overnight.
insert into tbluretvardiya (vardiya_kod, vardiya_isim)
values ('GUNDUZ', 'Gündüz vardiyası'), ('AKSAM', 'Akşam vardiyası'), ('GECE', 'Gece vardiyası'), ('MONTAJ', 'Montaj vardiyası') on conflict do nothing;
insert into tbluretvardiyaetkinlik (vardiya_kod, aciklama, etkinlik_tipi, bassaati, bitsaati, tamgun, sonrakigun)
select code, name, kind, date '2020-01-01' + start, date '2020-01-01' + finish, '0', next
from (values ('GUNDUZ', 'Çalışma', 'A', time '08:00', time '12:00', '0'), ('GUNDUZ', 'Öğle yemeği', 'C', '12:00', '12:30', '0'),
        ('GUNDUZ', 'Çalışma', 'A', '12:30', '16:00', '0'), ('AKSAM', 'Çalışma', 'A', '16:00', '19:30', '0'), ('AKSAM', 'Mola', 'B', '19:30', '20:00', '0'),
        ('AKSAM', 'Çalışma', 'A', '20:00', '00:00', '1'), ('GECE', 'Çalışma', 'A', '00:00', '08:00', '1'),
        ('MONTAJ', 'Çalışma', 'A', '08:00', '12:00', '0'), ('MONTAJ', 'Öğle yemeği', 'C', '12:00', '12:30', '0'), ('MONTAJ', 'Çalışma', 'A', '12:30', '16:30', '0')) as activity (code, name, kind, start, finish, next);
insert into tbluretvardiyaplanitaslak (inckeyno, aciklama, varsayilan) values (1, 'Standart vardiya planı', 'E');
select setval('tbluretvardiyaplanitaslak_seq', 1);
insert into tbluretvardiyaplani (inckeyno, vardiyaplanitaslak_id, yer, vardiyalar, bastarihi, haftaningunu)
select row_number() over (order by place, weekday), 1, place, case weekday when 6 then saturday else shifts end, date '2020-01-01', weekday
from (values ('F-1', 'GUNDUZ;AKSAM', 'GUNDUZ', 6), ('I-MONTAJ', 'MONTAJ', 'MONTAJ', 6), ('M-FIRIN', 'GUNDUZ;AKSAM;GECE', null, 5))
    as plan (place, shifts, saturday, days), generate_series(1, days) weekday;
select setval('tbluretvardiyaplani_seq', (select max(inckeyno) from tbluretvardiyaplani));
-- The same days for who plans with the calendars of stations.
insert into tblistasyon_genel_takvim (istkodu, tarih, vardiyasay, tip)
select istkodu, day, case when extract(isodow from day) = 7 then 0 when extract(isodow from day) = 6 or istkodu = 'MONTAJ' then 1 else 2 end, 0
from tblistasyon, generate_series(date_trunc('year', localtimestamp) - interval '1 year', date_trunc('year', localtimestamp) + interval '3 years - 1 day', interval '1 day') day
on conflict do nothing;
