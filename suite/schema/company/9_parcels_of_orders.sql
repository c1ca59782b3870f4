-- What a delivered parcel holds named it by its line in the order. Corrected, the document would have held its goods twice.
update tblsthar held set l_yedek9 = parcel.inckeyno
from tblsipatra ordered join tblsthar parcel on parcel.l_yedek9 = -1 and parcel.sthar_sipnum = ordered.fisno and parcel.stra_sipkont = ordered.stra_sipkont
where ordered.l_yedek9 = -1 and held.l_yedek9 = ordered.inckeyno
    and (parcel.sube_kodu, parcel.sthar_ftirsip, parcel.fisno, parcel.sthar_aciklama)
        = (held.sube_kodu, held.sthar_ftirsip, held.fisno, held.sthar_aciklama)
    and not exists (select from tblsthar own where own.inckeyno = held.l_yedek9 and own.fisno = held.fisno and own.sthar_ftirsip = held.sthar_ftirsip);
