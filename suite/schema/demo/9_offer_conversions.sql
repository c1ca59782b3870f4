-- From request to offer to order, and the programs that follow an order. The clerk has the latter.
insert into program (modul_no, program_no, program_ad)
values (40, 6, 32770), (40, 7, 32771), (40, 8, 32772), (40, 9, 32773), (40, 10, 32774), (40, 11, 32775), (1, 32, 32808), (1, 123, 32809), (1, 241, 32810)
on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[32, 123, 241]) program on conflict do nothing;
