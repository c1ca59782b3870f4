-- What links to the web document service are enciphered with. A company may have values of its own.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), 'DOKUMAN', key, value from (values
    ('ANAHTAR', 'Tr7wQz4Hn2Xk9VbM'),
    ('VEKTOR', '5d0ac38e71f4b92607ce1b6fa8d3429e')) as setting (key, value)
on conflict do nothing;
