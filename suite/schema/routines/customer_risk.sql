-- How far a customer is beyond the risk limit; below 0 is the room that is left. What he owes counts whole, what is open of waybills and orders by
-- their shares. With haric 'S' the order of that number is left out.
create or replace function cariskbul(p_kullan text, p_tur text, p_cari text, p_tarih text, p_haric text, p_no text) returns numeric
language sql stable set search_path from current as $$
    select coalesce((select coalesce(cm_borct, 0) - coalesce(cm_alact, 0) from tblcasabit where cari_kod = p_cari), 0)
         + case when r.irsrisko > 0 then coalesce((select sum(geneltoplam * k_open_share('3', sube_kodu, fatirs_no, cari_kodu, null))
               from tblfatuirs where ftirsip = '3' and cari_kodu = p_cari and tarih <= k_date(p_tarih)), 0) * r.irsrisko / 100 else 0 end
         + case when r.siprisko > 0 then coalesce((select sum(geneltoplam * k_open_share('6', sube_kodu, fatirs_no, cari_kodu, kapatilmis))
               from tblsipamas where ftirsip = '6' and cari_kodu = p_cari and tipi is distinct from 1 and (p_haric = 'S' and fatirs_no = p_no) is not true), 0) * r.siprisko / 100 else 0 end
         - coalesce(r.risklimiti, 0)
    from (select 1) one left join tblcarisk r on r.carikod = p_cari
$$;
-- What one stored document adds to the risk of its customer. tur: SIP order, IRS waybill, FAT invoice.
create or replace function dinamiksipirscariskbul(p_kullan text, p_tur text, p_cari text, p_tarih text, p_haric text, p_no text) returns numeric
language sql stable set search_path from current as $$
    select coalesce(case p_tur
        when 'SIP' then (select sum(geneltoplam * k_open_share('6', sube_kodu, fatirs_no, cari_kodu, kapatilmis)) from tblsipamas where ftirsip = '6' and cari_kodu = p_cari and fatirs_no = p_no)
        when 'IRS' then (select sum(geneltoplam * k_open_share('3', sube_kodu, fatirs_no, cari_kodu, null)) from tblfatuirs where ftirsip = '3' and cari_kodu = p_cari and fatirs_no = p_no)
        else (select sum(geneltoplam) from tblfatuirs where ftirsip = '1' and cari_kodu = p_cari and fatirs_no = p_no) end, 0)
$$;
