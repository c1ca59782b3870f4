-- What the customer answered to an e-waybill: 0 nothing yet, 1 refused, 2 accepted, 3 accepted in part.
create or replace function eirsdurum(p_zarf text, p_uuid text, p_ftirsip text) returns text
language sql stable set search_path from current as $$
    select case when count(k.durum) = 0 then coalesce(max(case y.durum when 1 then '1' when 2 then '2' when 3 then '3' end), '0')
                when bool_and(k.durum = 0) then '2' when bool_and(k.durum = 1) then '1' else '3' end
    from tblefatyanit y left join tbleirsyanitkalem k on k.refyanitid = y.yanitid where y.refzarfid = p_uuid
$$;
