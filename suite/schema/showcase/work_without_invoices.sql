-- A closed sales invoice asks how it is collected, and stands on the account, so that a transfer may pay it.
update tblsfatuprm set hizlitahsilat = 'E', kapalifaturacari = 'E' where sube_kodu = 0;
-- Every branch may take money; the first customer's accountant gets its receipts by mail.
insert into tblbnkparamsube (sube_kodu, yedek1, yedek6, krtmsrfent, krtmsrftopluent)
select sube_kodu, 'H', 0, 'E', 'E' from tblsubeler on conflict do nothing;
update tblcariemail set islemtipi = islemtipi || 'I' where cari_kod = '120001' and email = 'muhasebe@musteri.example';
