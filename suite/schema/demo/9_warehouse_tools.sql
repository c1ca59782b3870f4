-- Warehouse tools: approval and reversal of transfers, receipts of issue slips, the depot control, the list of slips. For the clerk too.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[46, 47, 53, 55, 125]) program on conflict do nothing;
