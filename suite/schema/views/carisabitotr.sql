-- Customers as pickers list them, with their identity numbers.
create view carisabitotr as
select c.*, e.tckimlikno from casabit c left join casabitek e on e.cari_kod = c.cari_kod;
