-- Banks: some of their branches, the company's accounts, and those of a customer and a supplier.
insert into tcmbsubesabit (bankakodu, subekodu, subeadi, sehiradi) values
    ('0010', '00640', 'Kızılay', 'Ankara'), ('0046', '00012', 'Konak', 'İzmir'), ('0062', '00123', 'Kadıköy', 'İstanbul'),
    ('0062', '00456', 'Levent', 'İstanbul'), ('0064', '01042', 'Şişli', 'İstanbul');
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select kod, ad, 'M', 'H', 'H' from (values
    ('102-01-002', 'Garanti masraf hesabı'), ('102-01-003', 'İş Bankası ticari hesap'),
    ('102-02-001', 'Garanti dolar hesabı'), ('102-03-001', 'Garanti vadeli mevduat')) as hesap(kod, ad)
    where not exists (select 1 from tblmuplan where hesap_kodu = kod);
update tblmuplan set hs_adi = 'Garanti ticari hesap' where hesap_kodu = '102-01-001';
insert into tblbnkhessabit (sube_kodu, korheskodu, aciklama, hesaptipi, doviztipi, kormuhkodu, tcmbbankakodu, tcmbsubekodu, bankahesno, ibanno) values
    (0, 'GAR-TL', 'Garanti ticari hesap', 0, 0, '102-01-001', '0062', '00123', '6290001', 'TR650006200000000006290001'),
    (0, 'GAR-TL2', 'Garanti masraf hesabı', 0, 0, '102-01-002', '0062', '00123', '6290002', 'TR380006200000000006290002'),
    (0, 'GAR-USD', 'Garanti dolar hesabı', 0, 1, '102-02-001', '0062', '00123', '9090001', 'TR220006200000000009090001'),
    (0, 'GAR-VADE', 'Garanti vadeli mevduat', 1, 0, '102-03-001', '0062', '00123', '7700001', 'TR430006200000000007700001'),
    (0, 'IS-TL', 'İş Bankası ticari hesap', 0, 0, '102-01-003', '0064', '01042', '1042001', 'TR020006400000000001042001'),
    (0, 'POS-TL', 'Demo Bank POS hesabı', 14, 0, '108-01-001', '0062', '00123', '6290003', 'TR110006200000000006290003'),
    (0, 'KART-TL', 'Demo Bank firma kartı', 19, 0, '309-01-001', '0062', '00123', '6290004', 'TR810006200000000006290004')
    on conflict do nothing;
insert into tblcabnksabit (carikodu, bankakodu, subekodu, bankahesno, ibanno, defaultmu) values
    ('120001', '0062', '00456', '6655443', 'TR680006200000000006655443', 'E'),
    ('120001', '0010', '00640', '55001234', 'TR850001000000000055001234', 'H'),
    ('320001', '0046', '00012', '880123', 'TR230004600000000000880123', 'E');
