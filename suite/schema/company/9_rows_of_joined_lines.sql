-- Invoices of earlier versions: a line that holds more than the row of a waybill that it names was made of several, which name that one from now on.
alter table tblsthar disable trigger user;
update tblsthar w set yedek13 = first.inckeyno
from k_tied_rows tied, tblsthar i, tblsthar first
where tied.inckeyno = w.inckeyno and first.inckeyno = i.irs_inckeyno
    and i.sube_kodu = w.sube_kodu and i.sthar_ftirsip = translate(w.sthar_ftirsip, 'AB', '12') and i.fisno = w.irsaliye_no and i.sthar_aciklama = w.sthar_aciklama
    and i.sthar_gcmik + coalesce(i.exportmik, 0) > first.f_yedek3
    and (first.stok_kodu, coalesce(first.yapkod, ''), first.depo_kodu, first.sthar_bf, first.sthar_kdv, coalesce(first.sthar_sipnum, ''))
        = (w.stok_kodu, coalesce(w.yapkod, ''), w.depo_kodu, w.sthar_bf, w.sthar_kdv, coalesce(w.sthar_sipnum, ''));
alter table tblsthar enable trigger user;
