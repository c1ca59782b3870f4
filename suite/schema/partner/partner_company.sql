-- Who the second company is. Of its stocks three have the demo company's codes, one has another code with the demo
-- company's as the supplier's, and the flour is unknown to it.
insert into sirketler30 values ('ORTAK', null, extract(year from current_date)) on conflict do nothing;
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select paketno, 'ORTAK', grupkod, anahtar, deger from prgozelprm
where sirket_kodu = 'DEMO' and (grupkod = 'NDS' or anahtar in ('KAYDETVEBASIMYAP', 'CARIBARKODKONTROLETME')) on conflict do nothing;
update tblisletmeler set adi = 'Ortak';
update tblsubeler set vno = '9876543217', vdaire = 'Kavaklıdere', adres = 'Tunalı Hilmi Caddesi No: 48', ilce = 'Çankaya',
    sehirkodu = 'Ankara', email = 'muhasebe@ortak.example', webadresi = 'www.ortak.example';
update tblkullanp set email = 'demo@ortak.example' where kullanici_no = 1;

-- One customer is that of both, so that his invoices travel here in a transfer file.
delete from tblcasabitek where cari_kod <> '120001';
delete from tblcasabit where cari_kod <> '120001';
delete from tblstokfiat where stokkodu = 'STK-005';
delete from tblstsabitek where stok_kodu = 'STK-005';
delete from tblstsabit where stok_kodu = 'STK-005';
update tblstokfiat set stokkodu = 'NAKLIYE' where stokkodu = 'STK-004';
update tblstsabitek set stok_kodu = 'NAKLIYE' where stok_kodu = 'STK-004';
update tblstsabit set stok_kodu = 'NAKLIYE' where stok_kodu = 'STK-004';
insert into tblcaristok (cari_kod, stok_kodu, caristok_kodu) values ('320100', 'NAKLIYE', 'STK-004');
