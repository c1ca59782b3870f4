-- Customers that goods are delivered to.
create view casabitteslim as select * from casabit;
