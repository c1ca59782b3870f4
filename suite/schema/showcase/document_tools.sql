-- Orders are revised with a backup, and a purchase invoice can be sold on.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'BELGEREVIZYON', 'ALTERNATIF', 'E') on conflict do nothing;
update tblafatuprm set alistansatisbelge = 'E';
-- The condition OFISGRP is worked out on invoices.
update tblsfatuprm set kosgrupuygulamayeri = '3';
update tblstsabit set kod_5 = 'OFIS' where stok_kodu in ('STK-001', 'STK-002');
update tblkosdetay set hangiisk = 1 where kosul_kod = 'OFISGRP';  -- the one discount that lines show
-- The user may put the lines of a sale in his own order.
update tblsfatuprm set siralama_turu = 'M';
