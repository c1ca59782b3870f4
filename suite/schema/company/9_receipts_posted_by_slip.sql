-- A month of warehouse slips that is posted slip by slip has its receipts, too: without them production would keep the material that became products.
-- Companies that have slips already stay as they are.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), 'FATURA', 'AMBARGIRIS', '1'
where current_schema not in ('demo', 'ortak') and not exists (select from tblsthar where sthar_ftirsip in ('8', '9'))
on conflict do nothing;
