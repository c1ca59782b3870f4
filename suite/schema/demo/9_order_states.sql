-- The clerk may close orders; the rest is for those who answer for prices and credit.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
values (2, 0, 1, 22, 'E', 'E', 'E', 'E', 'E', 'E') on conflict do nothing;
