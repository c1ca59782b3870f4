-- Where nobody has decided otherwise: goods that are priced in dollars are sold beside those that are priced in lira, whoever takes back goods that
-- have left again is warned, and a barcode is found wherever it was entered. None of it changes what stands in the books.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), 'FATURA', kind || 'FARKLIDOVKONTYAPMA', '1' from unnest(array['SFAT', 'SIRS', 'AFAT', 'AIRS']) kind
where current_schema not in ('demo', 'ortak') on conflict do nothing;
update tblstokparam set gir_ipt_eksibakiyekontrol = 'E' where gir_ipt_eksibakiyekontrol is null and current_schema not in ('demo', 'ortak');
update tblsfatuprm set barkoddosyadanmi = 'E' where barkoddosyadanmi is null and current_schema not in ('demo', 'ortak');
update tblafatuprm set barkoddosyadanmi = 'E' where barkoddosyadanmi is null and current_schema not in ('demo', 'ortak');
update tblteklifprm set barkoddosyadanmi = 'E' where barkoddosyadanmi is null and current_schema not in ('demo', 'ortak');
