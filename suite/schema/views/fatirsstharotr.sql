-- Lines of invoices and waybills with their prices: where the base of the special consumption tax is picked from.
create view fatirsstharotr as
select inckeyno, fisno, stok_kodu, sthar_ftirsip as ftirsip, sthar_aciklama, sthar_tarih, sthar_bf from sthar where sthar_ftirsip in ('1', '2', '3', '4');
