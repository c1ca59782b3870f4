-- The clerk may schedule.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme)
values (2, 0, 9, 27, 'E', 'E', 'E', 'E')
on conflict do nothing;
