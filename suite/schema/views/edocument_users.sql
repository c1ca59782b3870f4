-- Customers by the numbers that the tax authority knows them by.
create view cariverginolari as
    select cari_kod, cari_isim, vergi_numarasi vergino from tblcasabit
    union all
    select c.cari_kod, c.cari_isim, e.tckimlikno from tblcasabit c join tblcasabitek e on e.cari_kod = c.cari_kod
    where e.tckimlikno is distinct from c.vergi_numarasi;

-- The active users of e-invoices, once for each of our customers with their number; KORCARI is NULL where there is none.
create view efatcariekr as
    select korcari, korcariisim, identifier efatvergi, title efattitle, alias efatalias, tarih efattarih, profileid from (
        select c.cari_kod korcari, c.cari_isim korcariisim, u.* from tblefatcari u join cariverginolari c on c.vergino = u.identifier
        union all
        select null::varchar(15), null, u.* from tblefatcari u where not exists (select from cariverginolari where vergino = u.identifier)) users
    where aktif is distinct from 'H';

-- The active users of e-waybills, once for each of our customers with their number; KORCARI is NULL where there is none.
create view eirscariekr as
    select korcari, korcariisim, identifier eirsvergi, title eirstitle, alias eirsalias, tarih eirstarih, profileid from (
        select c.cari_kod korcari, c.cari_isim korcariisim, u.* from tbleirscari u join cariverginolari c on c.vergino = u.identifier
        union all
        select null::varchar(15), null, u.* from tbleirscari u where not exists (select from cariverginolari where vergino = u.identifier)) users
    where aktif is distinct from 'H';

-- Delivery customers that are registered for e-invoices.
create view efattescariekr as select * from efatcariekr where korcari in (select cari_kod from casabitteslim);
