-- The clerk sees his notifications.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 1, 971, 'E');
