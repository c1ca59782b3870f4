-- What was answered to an e-waybill: nothing yet, 0 accepted, 1 refused, 3 accepted in part; 2 is one that nobody refused in time. Our own
-- answer to one that we received (4) is none while it is a draft, nor is an answer whose envelope failed.
create or replace function eirsdurum(p_zarf text, p_uuid text, p_ftirsip text) returns text
language sql stable set search_path from current as $$
    select coalesce(
        (select case when count(*) = 0 then null when count(k.durum) = 0 then coalesce(max(y.durum), 0)::text
                     when bool_and(k.durum = 0) then '0' when bool_and(k.durum = 1) then '1' else '3' end
         from tblefatyanit y left join tbleirsyanitkalem k on k.refyanitid = y.yanitid
         where y.refzarfid = p_uuid and coalesce(y.durum, 0) <= 3 and (p_ftirsip <> '4' or y.yedek3 is not null)),
        (select '2' from tblefatura e join tblefatzarf z on z.zarfid = e.zarfid
         where e.uuid = p_uuid and e.zarfid = p_zarf and z.durum in (1200, 1220, 1300) and z.tarih < current_date - 7 limit 1), '')
$$;
