-- How much of a document is still open, 1 for all of it, by the value of its lines: what was delivered of an order, and what was invoiced of a
-- waybill, stands on the customer's account. Rows A and E are the parts of a waybill that became invoices. The head alone counts whole.
create or replace function k_open_share(p_kind text, p_branch smallint, p_number text, p_customer text, p_mark text) returns numeric
language sql stable set search_path from current as $$
    select coalesce(case p_kind
        when '6' then (select sum(case when sthar_htur = 'K' then 0 else greatest(held - k_got_of_order(firma_dovtut, firma_dovmal, sthar_malfisk), 0) end * sthar_nf) / nullif(sum(held * sthar_nf), 0)
                       from tblsipatra, lateral (select coalesce(sthar_gcmik, 0) + coalesce(exportmik, 0) as held) goods
                       where l_yedek9 is distinct from -1 and sube_kodu = any(k_branches_of_lines(p_kind, p_branch, p_mark)) and sthar_ftirsip = '6' and fisno = p_number and sthar_aciklama = p_customer)
        else (select sum(case when sthar_ftirsip = '3' then held else 0 end * sthar_nf) / nullif(sum(held * sthar_nf), 0)
              from tblsthar, lateral (select case when sthar_ftirsip = '3' then coalesce(sthar_gcmik, 0) + coalesce(exportmik, 0) else coalesce(f_yedek3, 0) end as held) goods
              where l_yedek9 is distinct from -1 and sube_kodu = p_branch and sthar_ftirsip in ('3', 'A', 'E') and fisno = p_number and sthar_aciklama = p_customer) end, 1)
$$;
