-- Where fields of a company's own can stand, as URTYENIALANTABLO names the places.
create view sahatablolari as
select place.tabloadi || '_' || kind.letter as tabloadi, kind.name || ', ' || place.name as aciklama
from (values ('1', 'Satış faturası', 'TBLFATUIRSSAHAEK', 'TBLSTHARSAHAEK'), ('2', 'Alış faturası', 'TBLFATUIRSSAHAEK', 'TBLSTHARSAHAEK'),
    ('3', 'Satış irsaliyesi', 'TBLFATUIRSSAHAEK', 'TBLSTHARSAHAEK'), ('4', 'Alış irsaliyesi', 'TBLFATUIRSSAHAEK', 'TBLSTHARSAHAEK'),
    ('6', 'Müşteri siparişi', 'TBLSIPAMASSAHAEK', 'TBLSIPATRASAHAEK'), ('7', 'Satıcı siparişi', 'TBLSIPAMASSAHAEK', 'TBLSIPATRASAHAEK'),
    ('8', 'Depolar arası transfer', 'TBLFATUIRSSAHAEK', 'TBLSTHARSAHAEK')) as kind (letter, name, headers, lines),
    lateral (values (kind.headers, 'üst bilgiler'), (kind.lines, 'kalemler')) as place (tabloadi, name);
