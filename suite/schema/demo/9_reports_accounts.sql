-- The accountants' reports, for the clerk too, and the small programs beside them.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[24, 26, 33, 74, 34, 37, 39, 41]) program on conflict do nothing;
