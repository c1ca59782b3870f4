-- The freight of goods that went to another branch belongs to them there (I_YEDEK8: the branch of the transport).
update tblsthar f set sthar_gckod = 'G', i_yedek8 = f.sube_kodu, sube_kodu = t.branch, depo_kodu = t.warehouse
from (
    select l.sube_kodu, l.nakliyeno, h.stok_kodu, h.depo_kodu, min(u.gelsube_kodu) as branch, coalesce(nullif(min(h.i_yedek8), 0), h.depo_kodu) as warehouse
    from tblnakliyebelgelink l
    join tblsthar h on h.sube_kodu = l.sube_kodu and h.sthar_ftirsip = any(k_stored_kinds(l.belgetipi)) and h.fisno = l.belgeno
        and (coalesce(h.sthar_aciklama, '000000000000000') = l.cari_kod or h.c_yedek6 = 'D')
    left join tblfatuirs u on h.sthar_ftirsip = '8' and u.sube_kodu = h.sube_kodu and u.ftirsip = '8' and u.fatirs_no = h.fisno and u.cari_kodu = h.sthar_aciklama
        and coalesce(u.yedek, ' ') = ' ' and coalesce(h.c_yedek6, ' ') = ' '
    group by l.sube_kodu, l.nakliyeno, h.stok_kodu, h.depo_kodu
    having bool_and(u.gelsube_kodu is not null) and min(u.gelsube_kodu) = max(u.gelsube_kodu)) t
where f.sthar_ftirsip is null and f.sthar_htur = 'E' and f.sthar_gckod = 'C' and f.sthar_nf <> 0
    and f.sube_kodu = t.sube_kodu and f.fisno = t.nakliyeno and f.stok_kodu = t.stok_kodu and f.depo_kodu is not distinct from t.depo_kodu;
