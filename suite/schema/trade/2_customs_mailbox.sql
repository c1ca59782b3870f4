-- Export invoices go to the customs.
insert into tblefatcari (identifier, alias, title, efattype, tarih, profileid, aktif)
values ('1460415308', 'urn:mail:ihracatpk@gumruk.example', 'Ticaret Bakanlığı', 'KAMU', date '2020-01-01', 0, 'E') on conflict do nothing;
