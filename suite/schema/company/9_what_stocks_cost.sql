-- Movements of earlier versions become what they are for the cost of their stocks.

-- Transfers inside a branch that were typed had no type, or that of production. Their type is B.
update tblsthar set sthar_htur = 'B' where sthar_ftirsip in ('8', '9') and c_yedek6 = 'D' and coalesce(sthar_htur, ' ') in (' ', 'C');
update tblseritra s set belgetip = 'B' from tblsthar t
where t.inckeyno = s.stra_inc and t.sthar_ftirsip in ('8', '9') and t.c_yedek6 = 'D' and t.sthar_htur = 'B' and s.belgetip is distinct from 'B';
update tblfatuirs set c_yedek6 = 'B' where ftirsip = '8' and yedek = 'D' and coalesce(c_yedek6, ' ') in (' ', 'C');
update tblfatuirs set yedek22 = 'B' where ftirsip = '9' and yedek = 'D' and coalesce(yedek22, ' ') in (' ', 'C');

-- The freight of goods that were delivered went with them.
update tblsthar f set sthar_gckod = 'C'
where f.sthar_ftirsip is null and f.sthar_htur = 'E' and f.sthar_gckod = 'G' and f.sthar_nf <> 0 and exists (
    select from tblnakliyebelgelink l
    join tblsthar h on h.sube_kodu = l.sube_kodu and h.sthar_ftirsip = any(k_stored_kinds(l.belgetipi)) and h.fisno = l.belgeno
        and (coalesce(h.sthar_aciklama, '000000000000000') = l.cari_kod or h.c_yedek6 = 'D')
    where l.sube_kodu = f.sube_kodu and l.nakliyeno = f.fisno and h.stok_kodu = f.stok_kodu and h.depo_kodu is not distinct from f.depo_kodu
    having bool_and(h.sthar_gckod = 'C' and h.c_yedek6 is distinct from 'D'));
