-- Customers by the numbers that the tax authority knows them by: tax number and identity number. Plain joins, here and
-- below, so that whoever asks for a customer or a number comes by the indexes and never through the whole list of users.
create view cariverginolari as
    select c.cari_kod, c.cari_isim, n.vergino from tblcasabit c join (
        select cari_kod, vergi_numarasi vergino, true istax from tblcasabit
        union all
        select cari_kod, tckimlikno, false from tblcasabitek) n on n.cari_kod = c.cari_kod
    where n.istax or n.vergino is distinct from c.vergi_numarasi;

-- The active users of e-invoices, once for each of our customers with their number; KORCARI is NULL where there is none.
create view efatcariekr as
    select c.cari_kod korcari, c.cari_isim korcariisim, identifier efatvergi, title efattitle, alias efatalias, tarih efattarih, profileid
    from tblefatcari left join cariverginolari c on c.vergino = identifier where aktif is distinct from 'H';

-- The active users of e-waybills, once for each of our customers with their number; KORCARI is NULL where there is none.
create view eirscariekr as
    select c.cari_kod korcari, c.cari_isim korcariisim, identifier eirsvergi, title eirstitle, alias eirsalias, tarih eirstarih, profileid
    from tbleirscari left join cariverginolari c on c.vergino = identifier where aktif is distinct from 'H';

-- Delivery customers that are registered for e-invoices.
create view efattescariekr as select * from efatcariekr where korcari in (select cari_kod from casabitteslim);
