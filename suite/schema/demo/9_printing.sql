-- Bulk printing is for the clerk too; the mail server is the administrator's.
insert into program (modul_no, program_no, program_ad) values (1, 961, 26040), (1, 962, 26064) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 1, 962, 'E');
