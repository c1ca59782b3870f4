-- An administrator and a clerk, their group, and the programs of the invoice module.
insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, isim_soyad, adminmi, grupkodu, sifre) values
    (-2, 0, 'SATIS', 'Satış', 'H', null, null),
    (1, 0, 'DEMO', 'Demo Yönetici', 'E', '-2', '$y$j9T$5pMVIpG21FpHXwQwFDkJb.$fHbGbpZSIN6B.tk1nXCPXykwOdEOHsZ2WkEfH1kdy9B'),
    (2, 0, 'MEMUR', 'Demo Memur', 'H', '-2', '$y$j9T$qHyN.ey7o9sfUwnp7xnNc0$WWhfAXZXRB7HKTD5ciAGzumh16k1ld1b79fe7QIxdv5');

insert into modul (modul_no, modul_ad) values (1, 10000) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values
    (1, 1, 18), (1, 2, 20), (1, 3, 22), (1, 4, 24),             -- invoices and waybills
    (1, 7, 30), (1, 8, 32), (1, 11, 34),                        -- orders, depot transfer
    (1, 12, 1176), (1, 75, 1177)                                -- warehouse slips
on conflict do nothing;

insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, modul_no, program_no, 'E', 'E', 'E', 'E', 'E', 'E' from program where modul_no = 1 and program_no in (1, 2, 3, 4, 7, 8, 11, 12, 75);
