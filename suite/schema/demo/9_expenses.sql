-- What goods leave the warehouse for.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values
    ('770-01-010', 'Genel yönetim giderleri', 'M', 'H', 'H'),
    ('760-01-010', 'Pazarlama giderleri', 'M', 'H', 'H');
insert into tblmasraf (mkod, aciklama, muhkod) values
    ('OFIS', 'Ofis kullanımı', '770-01-010'),
    ('TANITIM', 'Tanıtım', '760-01-010');
