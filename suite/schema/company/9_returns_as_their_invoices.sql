-- Where nobody has decided otherwise, a return is posted as its invoice was: it keeps the account of returns, whatever its special code 1 chooses for sales
-- and purchases, and its discounts stand apart only where those of the invoice do, on the same accounts.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), 'FATURA', key, '0'
from unnest(array['IADE_ISE_OZEL_KOD1_OLDUGUNDA_HESAP_DEGISMESIN', 'ALISIADEISKENTEGRE', 'SATISIADEISK', 'ALISIADEISK']) key
where current_schema not in ('demo', 'ortak') on conflict do nothing;
