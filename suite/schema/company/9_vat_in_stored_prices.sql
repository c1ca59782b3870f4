-- Where VAT is part of the cost, invoices have it in their prices, and the rate 0. Earlier versions did not keep the rate beside it: it is that of the waybill
-- line, else that of the stock's card. Lines with an exemption, and what left the country or came from abroad, bore none.
alter table tblkalemdetay disable trigger user;
insert into tblkalemdetay (sube_kodu, tablotipi, refinckeyno, f_yedek6)
select l.sube_kodu, 1, l.inckeyno, rate
from (select '1' as kind, sube_kodu, kdveklensin from tblsfatuprm union all select '2', sube_kodu, kdveklensin from tblafatuprm) p
    join tblfatuirs h on h.ftirsip = p.kind and h.sube_kodu = p.sube_kodu and coalesce(h.kdv, 0) = 0 and h.tipi is distinct from 6 and coalesce(h.exporttype, 0) = 0
    join tblsthar l on l.sthar_ftirsip = h.ftirsip and l.fisno = h.fatirs_no and l.sthar_aciklama = h.cari_kodu
        and l.sube_kodu = any(k_branches_of_lines(h.ftirsip, h.sube_kodu, h.kapatilmis)) and coalesce(l.sthar_kdv, 0) = 0
    left join tblsthar w on w.inckeyno = l.irs_inckeyno
    left join tblstsabit s on s.stok_kodu = l.stok_kodu
    cross join lateral (select coalesce(w.sthar_kdv, case p.kind when '1' then s.kdv_orani else s.alis_kdv_kodu end) as rate) r
where p.kdveklensin = 'E' and rate > 0
on conflict (sube_kodu, tablotipi, refinckeyno) do update set f_yedek6 = excluded.f_yedek6
where coalesce(tblkalemdetay.f_yedek6, 0) = 0 and coalesce(tblkalemdetay.kalemistisna, 0) = 0 and coalesce(tblkalemdetay.i_yedek1, 0) = 0;
alter table tblkalemdetay enable trigger user;
