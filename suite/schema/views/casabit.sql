-- Delivery customers lie in the customer master too, in the hidden business unit -3; they are no ordinary customers.
create or replace view casabit as select * from tblcasabit where sube_kodu in (-1, k_sube()) and isletme_kodu is distinct from -3;
