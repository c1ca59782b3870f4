-- Documents of earlier versions: their lines begin to bear what the headers say. Stocks and deliveries stay as they are, and the record log has nothing to tell.
alter table tblsthar disable trigger user;
alter table tblsipatra disable trigger user;
alter table tbltekliftra disable trigger user;
alter table tblkalemdetay disable trigger user;

-- Each row that an invoice took of a waybill line had levy and second quantity of the whole line. It gets what its invoice says, and the last one the rest.
with billed as (
    select l.irs_inckeyno, sum(l.sthar_gcmik2) as second, sum(d.gekaptutar) as levy, sum(d.gekapambalajtutar) as packing
    from tblsthar l left join tblkalemdetay d on d.refinckeyno = l.inckeyno and d.tablotipi = 1
    where l.sthar_ftirsip in ('1', '2') and l.irs_inckeyno > 0 group by 1),
part as (
    select l.inckeyno, n, whole, coalesce(says, round(whole * pieces / nullif(sum(pieces) over g, 0), case n when 1 then 4 else 2 end), 0) as share,
        count(*) over g > 1 and bool_or(l.sthar_ftirsip not in ('3', '4')) over g as divided,
        lead(l.inckeyno) over (g order by l.sthar_ftirsip in ('3', '4'), l.inckeyno) is null as is_last, k_open_kind(l.sthar_ftirsip) as kind, l.sube_kodu, l.fisno, l.sthar_aciklama, l.sira, l.stok_kodu
    from tblsthar l left join tblkalemdetay d on d.refinckeyno = l.inckeyno and d.tablotipi = 1 left join billed on billed.irs_inckeyno = l.inckeyno and l.sthar_ftirsip not in ('3', '4')
        cross join unnest(array[l.sthar_gcmik2, d.gekaptutar, d.gekapambalajtutar], array[second, levy, packing]) with ordinality amount (whole, says, n)
        cross join lateral (select case when l.sthar_ftirsip in ('3', '4') then coalesce(l.sthar_gcmik, 0) + coalesce(l.exportmik, 0) else l.f_yedek3 end as pieces) held
    where l.sthar_ftirsip in ('3', '4', 'A', 'B', 'E', 'F') and l.l_yedek9 is distinct from -1 and whole <> 0
    window g as (partition by l.sube_kodu, k_open_kind(l.sthar_ftirsip), l.fisno, l.sthar_aciklama, l.sira, l.stok_kodu, n)),
given as (
    select inckeyno, n, case when is_last then whole - sum(share) over g + share else share end as share
    from part where divided window g as (partition by sube_kodu, kind, fisno, sthar_aciklama, sira, stok_kodu, n)),
line as (
    select inckeyno, max(share) filter (where n = 1) as second, max(share) filter (where n = 2) as levy, max(share) filter (where n = 3) as packing from given group by 1),
written as (update tblsthar l set sthar_gcmik2 = second from line where l.inckeyno = line.inckeyno and second is not null)
update tblkalemdetay set gekaptutar = coalesce(levy, gekaptutar), gekapambalajtutar = coalesce(packing, gekapambalajtutar) from line where refinckeyno = line.inckeyno and tablotipi = 1;

create or replace procedure pg_temp.k_share_stored(headers text, lines text, stored bpchar[]) language plpgsql as $$
declare
    branches int[];
    kinds bpchar[];
    numbers varchar[];
    customers varchar[];
begin
    execute format('select array_agg(sube_kodu), array_agg(kind), array_agg(number), array_agg(customer) from (
                        select sube_kodu, k_open_kind(ftirsip) as kind, fatirs_no as number, cari_kodu as customer from %I
                        where ftirsip = any($1) and (fat_altm1 <> 0 or fat_altm2 <> 0 or fat_altm3 <> 0)
                        union select sube_kodu, k_open_kind(sthar_ftirsip), fisno, sthar_aciklama from %I
                        where sthar_ftirsip = any($1) and (masrafpayi1 <> 0 or masrafpayi2 <> 0 or masrafpayi3 <> 0)) d', headers, lines) into branches, kinds, numbers, customers using stored;
    execute format('call k_share_costs_of_%s($1, $2, $3, $4)', lines) using branches, kinds, numbers, customers;
end $$;
call pg_temp.k_share_stored('tblteklifmas', 'tbltekliftra', '{C,D,G,H}');
call pg_temp.k_share_stored('tblsipamas', 'tblsipatra', '{6,7}');

-- What was made of orders brought along what its pieces bore there.
with taken as (
    select l.inckeyno, o.masrafpayi1, o.masrafpayi2, o.masrafpayi3, paid / nullif(coalesce(o.sthar_gcmik, 0) + coalesce(o.exportmik, 0) - coalesce(o.sthar_malfisk, 0), 0) as part
    from tblsipatra o join tblsthar l on l.sthar_sipnum = o.fisno and l.stra_sipkont = o.stra_sipkont and l.sthar_aciklama = o.sthar_aciklama and l.sube_kodu = o.sube_kodu
        cross join lateral (select case when l.sthar_ftirsip in ('A', 'B', 'E', 'F') then l.f_yedek3 - coalesce(l.f_yedek4, 0)
            else coalesce(l.sthar_gcmik, 0) + coalesce(l.exportmik, 0) - coalesce(l.sthar_malfisk, 0) end as paid) p
    where l.sthar_ftirsip in ('1', '2', '3', '4', 'A', 'B', 'E', 'F') and (o.masrafpayi1 <> 0 or o.masrafpayi2 <> 0 or o.masrafpayi3 <> 0))
update tblsthar l set masrafpayi1 = t.masrafpayi1 * part, masrafpayi2 = t.masrafpayi2 * part, masrafpayi3 = t.masrafpayi3 * part
from taken t where l.inckeyno = t.inckeyno;

-- Waybills hand it on to their invoices. These may charge something else: then that is what they hold, and the rest is open.
set korvan.share_anew = 'on';
call pg_temp.k_share_stored('tblfatuirs', 'tblsthar', '{3,4,A,B,E,F}');
set korvan.share_anew = 'off';
update tblsthar i set masrafpayi1 = w.masrafpayi1, masrafpayi2 = w.masrafpayi2, masrafpayi3 = w.masrafpayi3
from tblsthar w where w.inckeyno = i.irs_inckeyno and i.sthar_ftirsip in ('1', '2') and w.sthar_ftirsip in ('A', 'B', 'E', 'F')
    and (w.masrafpayi1, w.masrafpayi2, w.masrafpayi3) is distinct from (i.masrafpayi1, i.masrafpayi2, i.masrafpayi3);
call pg_temp.k_share_stored('tblfatuirs', 'tblsthar', '{1,2}');
update tblsthar w set masrafpayi1 = i.first, masrafpayi2 = i.second, masrafpayi3 = i.third
from (select irs_inckeyno, sum(masrafpayi1) as first, sum(masrafpayi2) as second, sum(masrafpayi3) as third from tblsthar where sthar_ftirsip in ('1', '2') and irs_inckeyno > 0 group by 1) i
where w.inckeyno = i.irs_inckeyno and w.sthar_ftirsip in ('A', 'B', 'E', 'F') and (w.masrafpayi1, w.masrafpayi2, w.masrafpayi3) is distinct from (i.first, i.second, i.third);
call pg_temp.k_share_stored('tblfatuirs', 'tblsthar', '{3,4,A,B,E,F}');
reset korvan.share_anew;

alter table tblsthar enable trigger user;
alter table tblsipatra enable trigger user;
alter table tbltekliftra enable trigger user;
alter table tblkalemdetay enable trigger user;
