-- DEMO and ORTAK as users of e-documents, and as each other's customer (120100) and supplier (320100).
create temporary table traders on commit drop as
select *, company = current_schema as own from (values
    ('demo', 'Demo Ticaret A.Ş.', '1234567890', 'Mecidiyeköy', 'Büyükdere Caddesi No: 12 Kat: 4', 'Şişli', 'İstanbul', 'DM'),
    ('ortak', 'Ortak Pazarlama Ltd. Şti.', '9876543217', 'Kavaklıdere', 'Tunalı Hilmi Caddesi No: 48', 'Çankaya', 'Ankara', 'OR'))
    as trader (company, title, tax, office, street, district, city, letters);

insert into ulkesabit (ulkekodu, ulkeadi) values ('TR', 'Türkiye') on conflict do nothing;
insert into sehirsabit (sehirkodu, sehiradi, ulkekodu) select city, city, 'TR' from traders on conflict do nothing;
update tblsubeler set unvan = title, ulkekodu = 'TR' from traders where own and sube_kodu = 0;

-- Series: DMF e-invoices, DMA e-archive, DMI e-waybills, DMY their answers; ORF and so on.
update tblefatprm set efatenteg = 'E', irsaliye = 'E', ublversion = 1, birimkod = letters || 'F', ebelgedepokodu = 1,
    birimetiket = 'urn:mail:defaultgb@' || company || '.example', irsbirimetiket = 'urn:mail:irsaliyegb@' || company || '.example'
from traders where own and sube_kodu = 0;
update tblearsivprm set earsiventeg = 'E', birimkod = letters || 'A' from traders where own and sube_kodu = 0;
insert into tblefatseri (seri, c_yedek1) select letters || 'A', 'A' from traders where own on conflict do nothing;
insert into tbleirsseri (seri, c_yedek1)
select letters || letter, answers from traders, (values ('I', null), ('Y', 'E')) as series (letter, answers) where own on conflict do nothing;

-- The authority's lists of registered users, with the addresses of their mailboxes.
insert into tblefatcari (identifier, alias, title, efattype, tarih, profileid, aktif)
select tax, 'urn:mail:defaultpk@' || company || '.example', title, 'OZEL', date '2020-01-01', 1, 'E' from traders where own on conflict do nothing;
insert into tbleirscari (identifier, alias, title, efattype, tarih, profileid, aktif)
select tax, 'urn:mail:irsaliyepk@' || company || '.example', title, 'OZEL', date '2020-01-01', 0, 'E' from traders where own on conflict do nothing;

insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vergi_numarasi, vergi_dairesi, cari_adres, cari_ilce, cari_il, email,
    ulke_kodu, vade_gunu, liste_fiati, iskonto_orani, doviz_tipi, doviz_turu, sube_kodu, isletme_kodu, detay_kodu, cm_borct, cm_alact)
select *, 'TR', 30, 1, 0, 0, 0, 0, 1, 0, 0, 0 from (
    select code, title, kind, account, tax, office, street, district, city, 'muhasebe@' || company || '.example'
    from traders, (values ('120100', 'A', '120-01-001'), ('320100', 'S', '320-01-001')) as card (code, kind, account) where not own
    union all  -- a private person, who gets e-archive invoices
    select '120101', 'Ayşe Yılmaz', 'A', '120-01-001', null, null, 'Papatya Sokak No: 3', 'Konak', 'İzmir', 'ayse.yilmaz@posta.example') as cards
on conflict do nothing;
update tblcasabit set nakliye_katsayisi = 35 where cari_kod = '120100' and nakliye_katsayisi is null;  -- goods that travel to him
insert into tblcasabitek (cari_kod, tckimlikno, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari)
select *, 'H', 'H', 'E', 'H' from (values ('120100', null), ('320100', null), ('120101', '10000000146')) as cards on conflict do nothing;

insert into tblefatolcubirim (korvanunitcode, unitcode)
select * from (values ('AD', 'C62'), ('KG', 'KGM')) as unit (own, code)
where not exists (select 1 from tblefatolcubirim where korvanunitcode = unit.own);
insert into tblefatdov (korvancurrencycode, currencycode)
select sira::text, isim from kur where isim in ('USD', 'EUR', 'JPY')
    and not exists (select 1 from tblefatdov where korvancurrencycode = sira::text);
