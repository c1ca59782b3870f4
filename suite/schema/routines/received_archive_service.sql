-- How this program is known to the service of received e-archive invoices. A company may have values of its own.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), 'GELENEARSIV', key, value from (values
    ('CLIENT_ID', 'c3f19e27-b8d4-4a6c-8e05-71d9b2f04a3e'),
    ('CLIENT_SECRET', '8b4d2f61-0e9a-4c37-a2f8-5c60e9d1b7a4')) as setting (key, value)
on conflict do nothing;
