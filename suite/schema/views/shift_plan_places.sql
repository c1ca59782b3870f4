-- Whose shifts a plan can tell, as URETVARDIYAPLANI names them: the factory, a station, a machine.
create view vardiyayerleri as
select distinct 'F-' || isletme_kodu as yer, 'Fabrika' as aciklama, 'F' as ilgitipi, isletme_kodu::text as ilgikodu from tblsubeler
union all select 'I-' || istkodu, istisim, 'I', istkodu from tblistasyon
union all select 'M-' || demir_kodu, demir_ismi, 'M', inckeyno::text from tblmrpmakine;
