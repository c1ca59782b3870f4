-- Collections and payments without an invoice; the company's cards by number, one of them with points.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 6, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[15, 17]) program on conflict do nothing;
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values ('649-01-050', 'Kart puanı gelirleri', 'M', 'H', 'H') on conflict do nothing;
update tblkrtmasfirma set krtnumara = '540061******0018' where krtkodu = 'FKART' and krtnumara is null;
insert into tblkrtmasfirma (sube_kodu, krtkodu, aciklama, krtnumara, heskesimgunu, odemegunu, kredikartbankahes, limitkontrol, kartlimiti, c_yedek1, v_yedek1)
values (0, 'PKART', 'Demo Bank puanlı kart', '454360******0026', 25, 10, 'KART-TL', 'E', 5000, 'E', '649-01-050');
insert into tblkrtmas (sube_kodu, krtkodu, aciklama, korbankakodu, c_yedek1) select sube_kodu, krtkodu, aciklama, '0062', 'E' from tblkrtmasfirma
on conflict do nothing;
