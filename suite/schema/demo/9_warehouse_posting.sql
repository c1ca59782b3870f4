-- Warehouse slips and depot transfers go to the ledger by period, not as they are saved.
insert into program (modul_no, program_no, program_ad) values (1, 21, 175), (1, 54, 2269) on conflict do nothing;
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select kod, ad, 'M', 'H', 'H' from (values
    ('157-02-001', 'Yoldaki ve şubedeki mallar'), ('393-01-001', 'Merkez ve şubeler cari hesabı')) as hesap(kod, ad)
    where not exists (select 1 from tblmuplan where hesap_kodu = kod);
