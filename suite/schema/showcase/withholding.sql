-- A sale may have half of its VAT withheld by the buyer; the ledger gets the half that is collected.
update tblsfatuprm set fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT', tevkifatoranipay = 5, tevkifatoranipayda = 10
where coalesce(fat_altm2_varmi, 'H') <> 'E';
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'FATURA', 'SATISTEVKIFAT', 'K') on conflict do nothing;
