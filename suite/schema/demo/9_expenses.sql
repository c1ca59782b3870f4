-- What goods leave the warehouse for.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values
    ('770-01-001', 'Genel yönetim giderleri', 'M', 'H', 'H'),
    ('760-01-001', 'Pazarlama giderleri', 'M', 'H', 'H');
insert into tblmasraf (mkod, aciklama, muhkod) values
    ('OFIS', 'Ofis kullanımı', '770-01-001'),
    ('NUMUNE', 'Müşteriye numune', '760-01-001');
