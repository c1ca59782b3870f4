-- The whole sets of an assortment that a warehouse holds in one value of its first feature: as many as its scarcest
-- variant allows. Warehouse 0 is all of them.
create or replace function asortibakiyebul(p_stok text, p_asorti text, p_deger text, p_depo int) returns numeric
language sql stable set search_path from current as $$
    select coalesce(min(floor(coalesce(b.bakiye, 0) / a.asorti_miktar)), 0)
    from tblstokasortiyapkod a,
         lateral (select sum(top_giris_mik - top_cikis_mik) as bakiye from tblstokph
                  where stok_kodu = a.stok_kodu and yapkod = a.yapkod and depo_kodu = p_depo
                    and sube_kodu = current_setting('k.sube')::int) b
    where a.stok_kodu = p_stok and a.asortikod = p_asorti and a.aozdegerkod = p_deger and a.asorti_miktar > 0
$$;
