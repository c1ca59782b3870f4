-- Bought services stand in a warehouse, as each line does: without one no line of a service could be typed.
update tblafatuprm p set hizmetdepo = d.first
from (select sube_kodu, min(depo_kodu) as first from tblstokdp where depo_kilitle is distinct from 'E' group by sube_kodu) d
where d.sube_kodu = p.sube_kodu and p.c_yedek1 = 'E' and coalesce(p.hizmetdepo, 0) = 0;
