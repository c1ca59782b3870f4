-- Stocks and customers as the restrictions of sales conditions see them.
create view stsabitkosiliski as select * from stsabit left join stsabitek using (stok_kodu);
create view casabitkosiliski as
select c.*, e.kull1s, e.kull2s, e.kull3s, e.kull4s, e.kull5s, e.kull6s, e.kull7s, e.kull8s, e.kull1n, e.kull2n, e.kull3n, e.kull4n, e.kull5n, e.kull6n
from casabit c left join casabitek e using (cari_kod);
