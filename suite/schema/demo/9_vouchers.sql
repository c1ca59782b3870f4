-- General vouchers: their series, and the accounts of what they withhold.
insert into modul (modul_no, modul_ad) values (11, 34002) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (11, 2, 34717) on conflict do nothing;
insert into tbldekseri (seri_no, aciklama) values ('GD', 'Genel dekont'), ('FT', 'Hizmet faturası'), ('SM', 'Serbest meslek makbuzu');
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select kod, ad, 'M', 'H', 'H' from (values
    ('360-02-001', 'Ödenecek stopaj'), ('360-02-002', 'Ödenecek SSDF'), ('770-03-001', 'Müşavirlik giderleri')) as hesap(kod, ad)
    where not exists (select 1 from tblmuplan where hesap_kodu = kod);
insert into tbldekoprm (isletme_kodu, st_kod, sf_kod) values (1, '360-02-001', '360-02-002');
