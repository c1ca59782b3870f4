-- The clerk may see the log of records.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 27, 99, 'E');
