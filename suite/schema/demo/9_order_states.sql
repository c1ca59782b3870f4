-- Closing, re-pricing and approving orders. The clerk may close them; the rest is for those who answer for prices and credit.
insert into program (modul_no, program_no, program_ad) values (1, 22, 32003), (1, 15, 32004), (1, 49, 32005), (1, 70, 32006) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
values (2, 0, 1, 22, 'E', 'E', 'E', 'E', 'E', 'E') on conflict do nothing;
