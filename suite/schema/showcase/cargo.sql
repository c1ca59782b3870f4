-- Saved invoices and waybills can be handed to a carrier.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'FATURA', 'KARGO_KULLANIM', '1') on conflict do nothing;
update tblcasabit set cari_tel = '0216 555 01 01' where cari_kod = '120001' and cari_tel is null;
