-- An administrator and a clerk, their group, and what the clerk may do.
insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, isim_soyad, adminmi, grupkodu, sifre) values
    (-2, 0, 'SATIS', 'Satış', 'H', null, null),
    (1, 0, 'DEMO', 'Demo Yönetici', 'E', '-2', '$y$j9T$5pMVIpG21FpHXwQwFDkJb.$fHbGbpZSIN6B.tk1nXCPXykwOdEOHsZ2WkEfH1kdy9B'),
    (2, 0, 'MEMUR', 'Demo Memur', 'H', '-2', '$y$j9T$qHyN.ey7o9sfUwnp7xnNc0$WWhfAXZXRB7HKTD5ciAGzumh16k1ld1b79fe7QIxdv5');

insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, modul_no, program_no, 'E', 'E', 'E', 'E', 'E', 'E' from program where modul_no = 1 and program_no in (1, 2, 3, 4, 7, 8, 11, 12, 75);
