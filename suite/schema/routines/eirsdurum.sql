-- What was answered to an e-waybill: 0 nothing yet, 1 refused, 2 accepted, 3 accepted in part. Our own answer to one that
-- we received (4) is none while it is a draft, nor is an answer whose envelope failed.
create or replace function eirsdurum(p_zarf text, p_uuid text, p_ftirsip text) returns text
language sql stable set search_path from current as $$
    select case when count(k.durum) = 0 then coalesce(max(y.durum)::text, '0')
                when bool_and(k.durum = 0) then '2' when bool_and(k.durum = 1) then '1' else '3' end
    from tblefatyanit y left join tbleirsyanitkalem k on k.refyanitid = y.yanitid
    where y.refzarfid = p_uuid and coalesce(y.durum, 0) <= 3 and (p_ftirsip <> '4' or y.yedek3 is not null)
$$;
