-- Delivery customers, each with the customer who pays for his goods.
create view fattescarirehber as
select t.cari_kod, t.cari_isim, e.baglicarikod as bagcarikod, b.cari_isim as bagcarisim
from casabitteslim t
left join casabitek e on e.cari_kod = t.cari_kod
left join casabit b on b.cari_kod = e.baglicarikod;
