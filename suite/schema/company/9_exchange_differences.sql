-- Lines of this group are in lira also on an account that is kept in a foreign currency: they bill what its rate has made of it.
insert into tblstgrup (grup_kod, grup_isim) values ('KURFARKI', 'Kur farkı') on conflict do nothing;
