-- Waybills that invoices of earlier versions bill beside their lines. Where no such line has their goods, it was the line of the waybill that was corrected.
alter table tblsthar disable trigger user;
update tblsthar w set yedek13 = -1
from k_tied_rows tied
where tied.inckeyno = w.inckeyno and coalesce(w.yedek13, 0) = 0
    and exists (select from tblsthar i where i.sube_kodu = w.sube_kodu and i.sthar_ftirsip = translate(w.sthar_ftirsip, 'AB', '12') and i.fisno = w.irsaliye_no
        and i.sthar_aciklama = w.sthar_aciklama and i.stok_kodu = w.stok_kodu and coalesce(i.irs_inckeyno, 0) = 0);
alter table tblsthar enable trigger user;
