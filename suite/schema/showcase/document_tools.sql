-- Orders are revised with a backup, and a purchase invoice can be sold on.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'BELGEREVIZYON', 'ALTERNATIF', 'E') on conflict do nothing;
update tblafatuprm set alistansatisbelge = 'E';
-- The condition OFISGRP is worked out on invoices.
update tblsfatuprm set kosgrupuygulamayeri = '3';
update tblstsabit set kod_5 = 'OFIS' where stok_kodu in ('STK-001', 'STK-002');
-- Shoes are sold in sets (DORTLU), and the list of lines has a view by assortment.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'FATURA', 'ASORTISAHA', '2') on conflict do nothing;
