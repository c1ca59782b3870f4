-- Lines of e-invoices that earlier versions have entered: their supplier has said what they cost.
alter table tblsthar disable trigger user;
update tblsthar l set soyleyen = 'S' || substr(l.soyleyen, 2)
from (select sube_kodu, fatirs_no, cari_kodu from tblefatura where ftirsip = '2' union select sube_kodu, fatirs_no, cari_kodu from tblearsiv where ftirsip = '2') e
where l.sube_kodu = e.sube_kodu and l.sthar_ftirsip = '2' and l.fisno = e.fatirs_no and l.sthar_aciklama = e.cari_kodu and l.soyleyen = 'EEEEEEEE' and l.ekalan <> '';
alter table tblsthar enable trigger user;
