-- A line that says nothing of its special consumption tax has that of its card (routines/special_tax.sql), and not none. Those of a version that did not
-- know it say only what fell on a piece.
alter table tblsthar alter column otvturu drop default;
alter table tblsthar disable trigger user;
update tblsthar l set otvturu = t.kind, otvdegeri = t.value, otvdilimkodu = t.code, otvdilimleri = t.bands
from tblsthar o cross join lateral k_special_tax_of_card(o.stok_kodu) t
where o.inckeyno = l.inckeyno and o.otvturu = 0 and o.redmik > 0 and o.sthar_ftirsip in ('1', '2', '3', '4');
alter table tblsthar enable trigger user;
