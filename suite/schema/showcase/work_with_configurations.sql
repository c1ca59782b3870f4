-- A customer orders a product that is still to be configured (KONFIG). The configurator has finished it: "Konfigürasyon Kodu Değiştirme" puts it
-- into the line. demo_documents.cpp makes the order. The electricity of the workshop is charged to a cost group, and to the work order that it is for.
create temp table added on commit drop as select s.* from tblstsabit s where stok_kodu = 'MAS-001';
update added set stok_kodu = 'KONFIG', stok_adi = 'Yapılandırılacak ürün', satis_fiat1 = 0, alis_fiat1 = 0;
insert into tblstsabit select * from added;
update added set stok_kodu = 'GDR-001', stok_adi = 'Atölye elektriği', grup_kodu = null, olcu_br1 = 'KW', alis_fiat1 = 3.2, birim_agirlik = 0;
insert into tblstsabit select * from added;
insert into tblstsabitek (stok_kodu, tur, b_yedek1, f_yedek1, i_yedek1, l_yedek1, stokmevzuat, otvtevkifat)
values ('KONFIG', 'M', 0, 0, 0, 0, 0, 'H'), ('GDR-001', 'F', 0, 0, 0, 0, 0, 'H');

insert into tblconfigparams (siparis_konfig) values ('E');
insert into tblconfigmas (baz_mamul_kodu, taslak_kodu, durumu, yeni_stok_kodu, yeni_stok_adi)
values ('MAS-002', 'TOPLANTI', 'D', 'MAS-002', 'Toplantı masası 240 cm, ceviz kaplama');

insert into tblmaliyetparam (siparis_bazinda_maliyet) values ('E');
insert into tblmaligrup (grupkod, isim) values ('ENERJI', 'Enerji giderleri'), ('BAKIM', 'Makine bakım giderleri');
insert into tblisemrimaligrup (isemrino, grupkod, miktar) values ('000000000000001', 'ENERJI', 120), ('000000000000002', 'ENERJI', 80);
