-- Rows of waybills that an invoice bills without a line for them: it has lines of its own and was tied to them afterwards ("beside"), or
-- the lines that were made of them are gone. One that was made of several names the first, and the others name that one.
create view k_tied_rows as
select w.inckeyno, w.sube_kodu, w.sthar_ftirsip, w.fisno, w.sthar_aciklama, w.irsaliye_no, w.stok_kodu,
    coalesce(w.yedek13, 0) = -1 as beside
from tblsthar w
where w.sthar_ftirsip in ('A', 'B')
    and not exists (select from tblsthar i where i.sube_kodu = w.sube_kodu and i.sthar_ftirsip = translate(w.sthar_ftirsip, 'AB', '12')::bpchar
        and i.fisno = w.irsaliye_no and i.sthar_aciklama = w.sthar_aciklama and (i.irs_inckeyno in (w.inckeyno, nullif(w.yedek13, 0)) or i.irsaliye_no = w.fisno));
