-- Rows of waybills that an invoice with lines of its own was tied to afterwards: none of its lines was made of them. One that was
-- made of several names the first, and the others name that one.
create view k_tied_rows as
select w.inckeyno, w.sube_kodu, w.sthar_ftirsip, w.fisno, w.sthar_aciklama, w.irsaliye_no, w.stok_kodu
from tblsthar w
where w.sthar_ftirsip in ('A', 'B')
    and not exists (select from tblsthar i where i.sube_kodu = w.sube_kodu and i.sthar_ftirsip = translate(w.sthar_ftirsip, 'AB', '12')
        and i.fisno = w.irsaliye_no and i.sthar_aciklama = w.sthar_aciklama and (i.irs_inckeyno in (w.inckeyno, nullif(w.yedek13, 0)) or i.irsaliye_no = w.fisno));
