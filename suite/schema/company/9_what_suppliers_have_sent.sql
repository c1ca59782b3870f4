-- Lines of received e-invoices from before: what they cost is what their supplier asks for.
update tblkalemdetay d set gelenmiktar = l.sthar_gcmik + coalesce(l.exportmik, 0),
    gelenfiyat = case when l.sthar_dovtip > 0 then l.sthar_dovfiat else l.sthar_bf end
from tblsthar l join (select sube_kodu, fatirs_no, cari_kodu from tblefatura where ftirsip = '2'
    union select sube_kodu, fatirs_no, cari_kodu from tblearsiv where ftirsip = '2') e
    on e.sube_kodu = l.sube_kodu and e.fatirs_no = l.fisno and e.cari_kodu = l.sthar_aciklama
where d.tablotipi = 1 and d.refinckeyno = l.inckeyno and l.sthar_ftirsip = '2' and l.ekalan <> '' and d.gelenmiktar is null;
