-- What production has received of a work order's product.
create or replace function ksf_isemriuretimmiktar(p_isemri text, p_stok text, p_yapkod text) returns numeric
language sql stable set search_path from current as $$
    select coalesce(sum(sthar_gcmik), 0) from tblsthar
    where sthar_sipnum = p_isemri and stok_kodu = p_stok and coalesce(yapkod, '') = coalesce(p_yapkod, '')
          and k_produced(sthar_gckod, sthar_htur, sthar_ftirsip)
$$;
-- State of a work order: A some is open, K it is complete, I there is nothing to say. tur U: its production; R: its reservations.
create or replace function isemristatusgetir(p_isemri text, p_2 text, p_3 text, p_4 text, p_tur text) returns text
language sql stable set search_path from current as $$
    select case when p_tur = 'U' then
                coalesce((select case when ksf_isemriuretimmiktar(isemrino, stok_kodu, yapkod) >= coalesce(miktar, 0) then 'K' else 'A' end
                          from tblisemri where isemrino = p_isemri), 'I')
                when p_tur <> 'R' or count(*) = 0 then 'I'
                when bool_and(coalesce(uretim_miktari, 0) + coalesce(cikis_miktari, 0) >= coalesce(rezerve_miktar, 0) + coalesce(yoldaki_miktar, 0)) then 'K' else 'A' end
    from tblisemristokbakiye where isemri_no = p_isemri
$$;
-- Whose recipe makes a variant of a product: its own, or ('') that of the product.
create or replace function k_recipe_variant(p_stok text, p_yapkod text) returns text
language sql stable set search_path from current as $$
    select case when p_yapkod <> '' and exists (select from tblstokurm where mamul_kodu = p_stok and mamyapkod = p_yapkod and coalesce(gec_flag, 0) = 0)
                then p_yapkod else '' end
$$;
-- Materials for one piece of a product, by the recipe that the work order keeps, else by the usual one. A line with a fixed quantity
-- is scrap of the lot. Operations, by-products and lines that count for the cost alone need none.
create or replace function ksf_mamulgerekmikgetir(p_stok text, p_yapkod text, p_isemri text, p_4 text, p_5 text, p_6 int)
returns table (ham_kodu text, hamyapkod text, miktar numeric, sabitfiremiktari numeric)
language sql stable set search_path from current as $$
    with kept as (select ham_kodu, hamyapkod, miktar, miktarsabitle, f_yedek2, opr_bil, stok_maliyet, gec_son_durum, gecerlilik_tarihi from tblisemrirec
                  where isemrino = p_isemri and mamul_kodu = p_stok and coalesce(mamyapkod, '') = coalesce(p_yapkod, '') and coalesce(gec_flag, 0) = 0),
         lines as (select * from kept
                   union all
                   select ham_kodu, hamyapkod, miktar, miktarsabitle, f_yedek2, opr_bil, stok_maliyet, gec_son_durum, gecerlilik_tarihi from tblstokurm
                   where mamul_kodu = p_stok and coalesce(mamyapkod, '') = k_recipe_variant(p_stok, p_yapkod) and coalesce(gec_flag, 0) = 0
                         and not exists (select from kept)),
         total as (select coalesce(nullif(max(formul_toplami), 0), 1) as pieces from tblesnstmas
                   where stokkodu = p_stok and coalesce(yapkod, '') = k_recipe_variant(p_stok, p_yapkod))
    select ham_kodu, coalesce(hamyapkod, ''), sum(case miktarsabitle when 'E' then 0 else miktar end) / max(pieces),
           sum(coalesce(f_yedek2, 0) + case miktarsabitle when 'E' then miktar else 0 end)
    from lines, total
    where coalesce(opr_bil, 'B') = 'B' and coalesce(stok_maliyet, 'S') <> 'M'
          and case gec_son_durum when 'I' then coalesce(gecerlilik_tarihi > current_date, true)     -- it ends on that day
                                 when 'K' then coalesce(gecerlilik_tarihi <= current_date, false)   -- it begins then
                                 else true end
    group by ham_kodu, coalesce(hamyapkod, '')
$$;
-- Goods for a line of a customer order: reserved by its work orders, and free ones in the warehouse.
create or replace function ksf_mussiprezervemamulbakiye(p_stok text, p_yapkod text, p_siparis text, p_depo int, p_sipkont int) returns table (rezerve_miktar numeric, serbest_miktar numeric)
language sql stable set search_path from current as $$
    select coalesce((select sum(greatest(r.rezerve_miktar - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0)) from tblisemristokbakiye r join tblisemri i on i.isemrino = r.isemri_no
                     where i.siparis_no = p_siparis and i.sipkont = p_sipkont and r.stok_kodu = p_stok and coalesce(r.yapkod, '') = p_yapkod and r.depo_kodu = p_depo), 0),
           coalesce((select sum(coalesce(top_giris_mik, 0) - coalesce(top_cikis_mik, 0)) from tblstokph where stok_kodu = p_stok and coalesce(yapkod, '') = p_yapkod and depo_kodu = p_depo
                     and sube_kodu = k_sube()), 0)
         - coalesce((select sum(greatest(r.rezerve_miktar - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0)) from tblisemristokbakiye r
                     where r.stok_kodu = p_stok and coalesce(r.yapkod, '') = p_yapkod and r.depo_kodu = p_depo
                     and (p_depo <> 0 or exists (select from tblisemri i where i.isemrino = r.isemri_no and coalesce(i.subekodu, k_sube()) = k_sube()))), 0)
$$;
