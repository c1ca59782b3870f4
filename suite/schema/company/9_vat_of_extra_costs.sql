-- Invoices of earlier versions keep the rates that their extra costs bear today.
alter table tblfatuirs disable trigger user;
update tblfatuirs h set fat_altm1_kdvoran = case when h.fat_altm1 <> 0 then first end, fat_altm2_kdvoran = case when h.fat_altm2 <> 0 then second end,
    fat_altm3_kdvoran = case when h.fat_altm3 <> 0 then third end
from (select '1'::bpchar as kind, sube_kodu, coalesce(nakliye_kdv_orani, 0) as first, coalesce(sigorta_fon_kdv_oran, 0) as second, coalesce(fat_altm3_kdvoran, 0) as third from tblsfatuprm
      union all select '2', sube_kodu, coalesce(nakliye_kdv_orani, 0), coalesce(sigorta_fon_kdv_oran, 0), coalesce(fat_altm3_kdvoran, 0) from tblafatuprm) p
where h.ftirsip = p.kind and h.sube_kodu = p.sube_kodu and h.kdv <> 0 and (h.fat_altm1 <> 0 or h.fat_altm2 <> 0 or h.fat_altm3 <> 0);
alter table tblfatuirs enable trigger user;
