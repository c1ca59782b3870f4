-- The administrator posts warehouse slips and depot transfers as vouchers at once, and so sees the list of them. All
-- other documents leave rows, of which the ledger makes its vouchers.
update tblparam set muhenteg = 1;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim, yedek3)
select 1, branch, 1, program, 'E', 'E', 'E', 'E', 'E', 'H', 'E' from (values (0), (5)) b(branch), (values (21), (54)) p(program)
on conflict do nothing;
