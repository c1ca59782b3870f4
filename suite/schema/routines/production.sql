-- State of a work order. tur R, its reservations: A some are open, K all were used; I there is nothing to say.
create or replace function isemristatusgetir(p_isemri text, p_2 text, p_3 text, p_4 text, p_tur text) returns text
language sql stable set search_path from current as $$
    select case when p_tur <> 'R' or count(*) = 0 then 'I'
                when bool_and(coalesce(uretim_miktari, 0) + coalesce(cikis_miktari, 0) >= coalesce(rezerve_miktar, 0) + coalesce(yoldaki_miktar, 0)) then 'K' else 'A' end
    from tblisemristokbakiye where isemri_no = p_isemri
$$;
-- Goods for a line of a customer order: reserved by its work orders, and free ones in the warehouse.
create or replace function ksf_mussiprezervemamulbakiye(p_stok text, p_yapkod text, p_siparis text, p_depo int, p_sipkont int) returns table (rezerve_miktar numeric, serbest_miktar numeric)
language sql stable set search_path from current as $$
    select coalesce((select sum(greatest(r.rezerve_miktar - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0)) from tblisemristokbakiye r join tblisemri i on i.isemrino = r.isemri_no
                     where i.siparis_no = p_siparis and i.sipkont = p_sipkont and r.stok_kodu = p_stok and coalesce(r.yapkod, '') = p_yapkod and r.depo_kodu = p_depo), 0),
           coalesce((select sum(coalesce(top_giris_mik, 0) - coalesce(top_cikis_mik, 0)) from tblstokph where stok_kodu = p_stok and coalesce(yapkod, '') = p_yapkod and depo_kodu = p_depo), 0)
         - coalesce((select sum(greatest(rezerve_miktar - coalesce(uretim_miktari, 0) - coalesce(cikis_miktari, 0), 0)) from tblisemristokbakiye
                     where stok_kodu = p_stok and coalesce(yapkod, '') = p_yapkod and depo_kodu = p_depo), 0)
$$;
