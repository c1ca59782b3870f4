-- The summary reports, for the clerk too, and the groups of customers that their first page offers.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select 2, 0, 1, program, 'E', 'E', 'E', 'E', 'E', 'E' from unnest(array[25, 35]) program on conflict do nothing;
-- The right to see the user-defined columns of a draft.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 22, 92, 'E');
insert into tblcagrup (grup_kod, grup_isim)
select distinct grup_kodu, grup_kodu from tblcasabit where grup_kodu is not null on conflict do nothing;

-- A draft for everybody: this month's sales, customer by customer.
with saved as (
    insert into rapfordata (prgno, sirket, sube, rapno, kulno, tarih, aciklama, ytl1, ytl2, onsorgu)
    values (0, 'DEMO', '0', '3.0_67940999-95DA-449F-BF2A-63D23818B18D', 1, now(), 'Bu ayın satışları, cari bazında', 'E', 'E',
        convert_to('{"version":1,"order":[{"column":"CARI_KODU","sum":true}],"heading":"CARI_ISIM","counts":true}', 'UTF8'))
    returning sirano)
insert into tblraportaslak (kulno, rapfordata_sirano, yetki_tipi, modul_no, program_no, taslak_tipi, modul_raporuna_ekle, sube_kodu, dinamiktarih)
select 1, sirano, 1, 1, 25, 0, 'H', -1,
    '{"DINAMIKTARIH":[{"ControlName":"xTrh__1","DatePolicy":3,"KisitLbIndx":-1},{"ControlName":"xTrh__2","DatePolicy":4,"KisitLbIndx":-1}]}'
from saved;
