-- Whose price difference was billed bears an F in the place of one of its own codes or of its text, which its link keeps meanwhile.
create or replace function k_own_text(stored text, place text, branch integer, kind text, number text, customer text) returns text language sql stable as $$
    select case when stored = 'F' then coalesce((select coalesce(m.eskiisaret, '') from tblfiyfarkmas m where m.sube_kodu = branch and m.ftirsip = k_open_kind(kind)
        and m.fatirs_no = number and m.cari_kodu = customer and coalesce(m.isaretsahasi, 'kod2') = place limit 1), stored) else stored end
$$;

-- Lines of invoices whose waybill had its price difference before they billed it: that is the difference of the invoice, too.
-- An invoice that replaced its waybill has the link, which names these lines.
create view k_billed_after_difference as
select b.inckeyno as line, b.sube_kodu, b.sthar_ftirsip, b.fisno, b.sthar_aciklama, m.inckeyno as difference
from tblfiyfarkmas m
    join tblsthar w on w.sube_kodu = m.sube_kodu and w.sthar_ftirsip in ('A', 'B', 'E', 'F') and k_open_kind(w.sthar_ftirsip) = m.ftirsip
        and w.fisno = m.fatirs_no and w.sthar_aciklama = m.cari_kodu
    join tblsthar b on b.sube_kodu = w.sube_kodu and b.sthar_ftirsip = translate(m.ftirsip, '34', '12')::bpchar and b.fisno = w.irsaliye_no
        and b.sthar_aciklama = m.cari_kodu and b.irsaliye_no = m.fatirs_no
where b.inckeyno > (select min(d.inckeyno) from tblsthar d where d.sube_kodu = m.sube_kodu and d.sthar_ftirsip = any(k_stored_kinds(m.farkftirsip))
    and d.fisno = m.farkfatno and d.sthar_aciklama = coalesce(m.farkcari_kodu, m.cari_kodu))
union
select b.inckeyno, b.sube_kodu, b.sthar_ftirsip, b.fisno, b.sthar_aciklama, m.inckeyno
from tblfiyfarkmas m
    join k_tied_rows w on w.sube_kodu = m.sube_kodu and w.sthar_ftirsip = translate(m.ftirsip, '34', 'AB')::bpchar and w.fisno = m.fatirs_no
        and w.sthar_aciklama = m.cari_kodu
    join tblsthar b on b.sube_kodu = w.sube_kodu and b.sthar_ftirsip = translate(m.ftirsip, '34', '12')::bpchar and b.fisno = w.irsaliye_no
        and b.sthar_aciklama = m.cari_kodu and b.stok_kodu = w.stok_kodu and coalesce(b.irsaliye_no, '') = ''
where m.ftirsip in ('3', '4')
union
select b.inckeyno, b.sube_kodu, b.sthar_ftirsip, b.fisno, b.sthar_aciklama, m.inckeyno
from tblfiyfarkmas m
    join tblfiyfarktra t on t.masinckeyno = m.inckeyno
    join tblsthar b on b.inckeyno = t.stharinckeyno
where m.ftirsip in ('1', '2');
