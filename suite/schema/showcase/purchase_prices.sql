-- What the suppliers ask. Later purchases of the demo were dearer, so a price difference against the list finds some.
insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyatdoviztipi, olcubr)
select code, 'A', date '2020-01-01', -1, price, 0, 1
from (values ('STK-001', 60), ('STK-002', 160), ('STK-003', 52), ('STK-005', 6.5)) as list (code, price);
