-- What goods leave the warehouse for.
insert into tblmasraf (mkod, aciklama, muhkod) values
    ('OFIS', 'Ofis kullanımı', '770-01-010'),
    ('TANITIM', 'Tanıtım', '760-01-010');
