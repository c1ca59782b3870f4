-- Bulk printing is for the clerk too; the mail server is the administrator's.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 1, 962, 'E');
