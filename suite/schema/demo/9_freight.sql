-- The reports of transports, for the clerk too, and the counter of what a cash register pays for them.
insert into program (modul_no, program_no, program_ad) values (1, 67, 37103), (1, 68, 37104) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[67, 68]) program on conflict do nothing;
insert into tblkasanum (sube_kodu, ksmas_kod, io, tip) select sube_kodu, ksmas_kod, 'G', 'F' from tblkasamas on conflict do nothing;
