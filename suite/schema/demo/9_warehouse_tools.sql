-- Warehouse tools: approval and reversal of transfers, receipts of issue slips, the depot control, the list of slips. For the clerk too.
insert into program (modul_no, program_no, program_ad) values (1, 46, 37306), (1, 47, 1941), (1, 53, 2096), (1, 55, 2161), (1, 125, 37312) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[46, 47, 53, 55, 125]) program on conflict do nothing;
