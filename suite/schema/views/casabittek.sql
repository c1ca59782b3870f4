-- Customers, also those of potential sales; offers and requests are made out to them.
create view casabittek as select * from casabit;
