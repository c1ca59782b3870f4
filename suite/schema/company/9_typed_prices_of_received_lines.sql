-- Prices of received lines had a mark of their own for a while: they count as typed.
alter table tblsthar disable trigger user;
update tblsthar set soyleyen = 'E' || substr(soyleyen, 2) where soyleyen like 'S%';
alter table tblsthar enable trigger user;
