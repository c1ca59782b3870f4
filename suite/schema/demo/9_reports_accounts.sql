-- The accountants' reports, for the clerk too, and the small programs beside them.
insert into program (modul_no, program_no, program_ad)
values (1, 24, 28003), (1, 26, 5023), (1, 33, 92), (1, 74, 1964), (1, 34, 94), (1, 37, 28002), (1, 39, 172), (1, 41, 105),
    (1, 48, 28058), (1, 43, 28059), (1, 42, 28052), (1, 73, 28054), (1, 69, 28037), (1, 115, 28055)
on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[24, 26, 33, 74, 34, 37, 39, 41]) program on conflict do nothing;
