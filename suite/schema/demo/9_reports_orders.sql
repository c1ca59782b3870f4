-- The reports of orders and deliveries, for the clerk too.
insert into program (modul_no, program_no, program_ad)
values (1, 27, 28500), (1, 28, 28501), (1, 30, 87), (1, 31, 88), (1, 36, 1210), (1, 40, 100), (1, 52, 2085), (1, 156, 5415)
on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[27, 28, 30, 31, 36, 40, 52, 156]) program on conflict do nothing;
