-- Price of one value of a feature: of the stock before all stocks, of the price group before all customers, the newest first.
create or replace function ksp_ensfiyatgetir(p_stok text, p_as text, p_tarih text, p_ozkod text, p_degerkod text, p_no int, p_doviz int, p_grup text) returns numeric
language sql stable set search_path from current as $$
    select coalesce((select case p_no when 2 then fiyat2 when 3 then fiyat3 when 4 then fiyat4 else fiyat1 end from tblesnyapfiyat
                     where ozkod = p_ozkod and degerkod = p_degerkod and a_s = p_as and coalesce(stokkodu, p_stok) = p_stok and coalesce(fiyatgrubu, p_grup) = p_grup
                       and coalesce(dovtip, 0) = p_doviz and (bastar is null or bastar <= k_date(p_tarih))
                     order by stokkodu nulls last, fiyatgrubu nulls last, bastar desc nulls last limit 1), 0)
$$;
