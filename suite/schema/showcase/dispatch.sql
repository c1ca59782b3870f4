-- Two trucks with their drivers, and what the goods weigh and measure (kilograms and metres).
insert into tblaractip (aractipkod, aciklama, birimmaliyet, istihabhaddi) values ('KAMYONET', 'Kamyonet', 18, 3500), ('KAMYON', 'Kamyon', 32, 12000)
on conflict do nothing;
insert into tblarac (arackodu, plaka, model, darasi, aractipkod, aciklama, istihabadedi, birimmaliyet, isletme_kodu, sube_kodu)
values ('A-01', '34 KRV 101', '2022', 2100, 'KAMYONET', 'Kamyonet', 3500, 18, 1, 0), ('A-02', '34 KRV 202', '2020', 5200, 'KAMYON', 'Kamyon', 12000, 32, 1, 0)
on conflict do nothing;
insert into tblkamyonsofor (plaka, soforisim, ehl_no, ehl_tar, ehl_il)
values ('34 KRV 101', 'Hasan Demir', '204511', date '2012-05-14', 'İstanbul'), ('34 KRV 202', 'Ayşe Yıldız', '318702', date '2015-09-02', 'Kocaeli'),
       ('34 KRV 202', 'Murat Kaya', '127340', date '2009-03-23', 'İstanbul')
on conflict do nothing;
update tblstsabit s set birim_agirlik = weight, en = width, boy = length, genislik = height
from (values ('STK-001', 1.4, 0.2, 0.2, 0.45), ('STK-002', 14, 0.65, 0.65, 0.6), ('STK-003', 1.05, 0.08, 0.08, 0.28), ('STK-005', 1, 0.1, 0.08, 0.17))
    as measured (code, weight, width, length, height)
where s.stok_kodu = code and coalesce(s.birim_agirlik, 0) = 0;

-- Orders that were delivered without a dispatch order are not offered for one.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'SEVKYUKLEME', 'FATSIPGETIRME', '1') on conflict do nothing;
