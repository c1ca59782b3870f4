-- Who can get a cheque or note: customers, and ledger accounts that take postings.
create view carimuhrehber as
    select cari_kod kod, cari_isim isim from casabit union all select hesap_kodu, hs_adi from muplan where agm = 'M';

-- Lines of ledger vouchers with the names of their accounts.
create view muhfisekr as
    select f.*, (select max(p.hs_adi) from muplan p where p.hesap_kodu = f.hes_kod) clc_accountname from muhfis f;
