-- A customer or a stock belongs to all branches (-1) or to one. The head office knows those of its branches, too: it invoices their waybills,
-- gets their goods, and alone can share their cards. (Its branches are read only where a card is not its own.) A business unit may keep its cards.
create or replace view stsabit as select * from tblstsabit
where (sube_kodu in (-1, k_sube()) or sube_kodu = any((select k_branches_of_cards(k_sube()))::smallint[]))
    and coalesce(isletme_kodu, -1::smallint) <> all((select k_foreign_units(k_sube()))::smallint[]);
-- Delivery customers lie in the customer master too, in the hidden business unit -3; they are no ordinary customers.
create or replace view casabit as select * from tblcasabit
where (sube_kodu in (-1, k_sube()) or sube_kodu = any((select k_branches_of_cards(k_sube()))::smallint[]))
    and coalesce(isletme_kodu, -1::smallint) <> all((select k_foreign_units(k_sube()))::smallint[]) and isletme_kodu is distinct from -3;
