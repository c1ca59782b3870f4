-- Delivery customers that are registered for e-invoices.
create view efattescariekr as select * from efatcariekr where korcari in (select cari_kod from casabitteslim);
