-- A received line keeps the code of its unit while its card lacks that unit. Lines that wait from before have counted already.
update tblkalemdetay d set diibno = null
from tblsthar l join tblfatuirs f on f.sube_kodu = l.sube_kodu and f.ftirsip = l.sthar_ftirsip and f.fatirs_no = l.fisno
    and f.cari_kodu = l.sthar_aciklama
where d.tablotipi = 1 and d.refinckeyno = l.inckeyno and l.sthar_ftirsip in ('2', '4') and l.stok_kodu <> 'EFATURA_STOK'
    and f.update_kodu = 'Y' and length(d.diibno) < 4
    and l.olcubr > 1;  -- the others are of a unit that their card still lacks
