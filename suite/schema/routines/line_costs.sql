-- What each line of an offer, an order, a waybill or an invoice bears of the extra costs in its header (MASRAFPAYI). All lines together, also those that
-- invoices hold of a waybill, bear what the header says, and the costs of a line go where its goods go.

-- How many decimals amounts have: the special parameter NDS TUTAR.
create or replace function k_amount_decimals(branch int) returns int language sql stable as $$
    select coalesce((select deger::int from prgozelprm
                     where paketno = 0 and sirket_kodu = upper(current_schema) collate "tr-x-icu" and grupkod = 'NDS' and anahtar = 'TUTAR' and sube_kodu in (-1, branch)
                     order by sube_kodu desc, isletme_kodu desc limit 1), 2)
$$;

-- The net price of a line counts the free goods that lie beside the paid ones. So it is another one for a part of the line that has more or fewer of them. Free
-- goods alone do not tell it.
create or replace function k_net_of_part(net numeric, pieces numeric, free numeric, part numeric, free_of_part numeric) returns numeric language sql immutable as $$
    select case when coalesce(free, 0) = 0 and coalesce(free_of_part, 0) = 0 then net
        else net * pieces / nullif(pieces - coalesce(free, 0), 0) * (part - coalesce(free_of_part, 0)) / nullif(part, 0) end
$$;

-- One procedure a table. It takes documents by their keys, with the kind of their open lines. What invoices hold keeps what it took, and the open lines bear
-- the rest, to the last kurus. Lines of one source bear together what they brought; among themselves their value counts, and of what is withheld the part that
-- is theirs. What is typed on a delivery settles the costs of its order: beside ordered goods, and those that brought costs from their waybill, others bear none.
-- Withheld VAT follows the prices of today: when it changes all lines share it anew, and so they do where none is open that could bear a difference. An update
-- says itself whether all share anew (korvan.share_anew).
do $make$
declare
    lines text;
    headers text;
    details int;
begin
    for lines, headers, details in values ('tblsthar', 'tblfatuirs', 1), ('tblsipatra', 'tblsipamas', 2), ('tbltekliftra', 'tblteklifmas', 3) loop
        execute replace(replace(replace($text$
create or replace procedure k_share_costs_of_LINES(branches int[], kinds bpchar[], numbers varchar[], customers varchar[]) language plpgsql as $$
begin
    with document as materialized (  -- once, and not for each of its lines
        select place, d.kind, number, customer, h.*, w.vat, w.income, k_amount_decimals(branch) as decimals
        from unnest(branches, kinds, numbers, customers) with ordinality d (branch, kind, number, customer, place)
            cross join lateral (
                select array[coalesce(fat_altm1, 0), coalesce(fat_altm2, 0), coalesce(fat_altm3, 0)] as costs, tipi, k_branches_of_lines(ftirsip, sube_kodu, kapatilmis) as stores
                from HEADERS where sube_kodu = branch and ftirsip = any(k_stored_kinds(d.kind)) and fatirs_no = number and cari_kodu = customer
                order by ftirsip <> d.kind limit 1) h
            left join lateral k_withheld_costs(d.kind, h.tipi, branch) w on true),
    line as (
        select place, n, l.inckeyno, l.sira, decimals, cost, share, is_open,
            l.sthar_nf * case when l.l_yedek9 = -1 then 0 when is_open then coalesce(l.sthar_gcmik, 0) + coalesce(l.exportmik, 0) else l.f_yedek3 end as value,
            case DETAILS when 1 then concat_ws(' ', nullif(l.irsaliye_no, l.fisno), ordered, offer) else concat_ws(' ', l.irsaliye_no, l.ambar_kabulno) end as source,
            cost > 0 and DETAILS = 1 and (ordered is not null or share <> 0 and nullif(l.irsaliye_no, l.fisno) is not null) as settles,
            cost < 0 and n = vat as follows, case when cost < 0 and n = vat then l.sthar_kdv else 1 end as taxed,
            coalesce(case when cost >= 0 then 0 when n = vat and d.sthar_tevkifat <> 0 then l.sthar_kdv * d.f_yedek1 / nullif(d.f_yedek2, 0) when n = income then d.stopajoran end, 0) as withheld
        from document join LINES l on l.sube_kodu = any(stores) and l.sthar_ftirsip = any(k_stored_kinds(kind)) and l.fisno = number and l.sthar_aciklama = customer
            left join tblkalemdetay d on d.refinckeyno = l.inckeyno and d.tablotipi = DETAILS
            cross join lateral (  -- what an invoice delivers for its waybill is not of that order
                select case when l.sthar_ftirsip in ('1', '2') and l.yedek13 > 0 then null else l.sthar_sipnum end as ordered) r
            left join lateral (  -- the one behind its order, which may hold several
                select concat_ws(' ', o.irsaliye_no, o.ambar_kabulno) as offer from tblsipatra o
                where DETAILS = 1 and o.fisno = ordered and o.stra_sipkont = l.stra_sipkont and o.sthar_ftirsip = (case l.sthar_gckod when 'C' then '6' else '7' end)::bpchar
                    and o.sube_kodu in (l.sube_kodu, -1)
                order by o.sube_kodu desc limit 1) o on true
            cross join generate_series(1, 3) n
            cross join lateral (select costs[n] as cost, coalesce((array[l.masrafpayi1, l.masrafpayi2, l.masrafpayi3])[n], 0) as share, l.sthar_ftirsip = kind as is_open) c
        where cost <> 0 or share <> 0),
    changed as (
        select *, sum(share) over d <> cost and (coalesce(nullif(current_setting('korvan.share_anew', true), '')::boolean, follows) or not bool_or(is_open) over d) as anew,
            -cost - sum(value * withheld) over d / 100 as beyond, 0.01 * count(*) over d as rounding, sum(value) over d as all_value
        from line window d as (partition by place, n)),
    sharing as (
        select *, is_open or anew as shares, (is_open or anew) and (settles or not bool_or(settles and (is_open or anew)) over d) as bears
        from changed window d as (partition by place, n)),
    bearing as (
        select *, cost - sum(case when shares then 0 else share end) over d as amount, sum(case when anew and follows or not bears then 0 else share end) over d as brought
        from sharing window d as (partition by place, n)),
    weighed as (  -- beyond what is withheld of the goods it is that of the other costs, which they bear by their value
        select *, value * withheld + case when withheld <> 0 and beyond > rounding then 100 * beyond * value / nullif(all_value, 0) else 0 end as owed from bearing),
    part as (
        select *, coalesce(owed / nullif(sum(owed) over s, 0), value * taxed / nullif(sum(value * taxed) over s, 0), 1.0 / count(*) over s)
            * case brought when 0 then 1 else sum(share) over s / brought end as part
        from weighed where bears
        window s as (partition by place, n, case brought when 0 then '' else source end)),
    reached as (
        select *, case when lead(inckeyno) over w is null then amount else round(amount * sum(part) over w, decimals) end as upto
        from part window w as (partition by place, n order by source, sira, inckeyno)),  -- each source to the kurus, too
    given as (
        select inckeyno, n, upto - coalesce(lag(upto) over (partition by place, n order by source, sira, inckeyno), 0) as share from reached
        union all select inckeyno, n, 0 from sharing where shares and not bears),
    shares as (
        select inckeyno, max(share) filter (where n = 1) as first, max(share) filter (where n = 2) as second, max(share) filter (where n = 3) as third
        from given group by inckeyno)
    update LINES l set masrafpayi1 = coalesce(first, masrafpayi1), masrafpayi2 = coalesce(second, masrafpayi2), masrafpayi3 = coalesce(third, masrafpayi3)
    from shares s where l.inckeyno = s.inckeyno and (first <> coalesce(masrafpayi1, 0) or second <> coalesce(masrafpayi2, 0) or third <> coalesce(masrafpayi3, 0));
end $$;

-- Whoever changes the costs in a header, the lines follow. At the commit, since those that were brought shares of a source may still have to be written.
create or replace function k_header_costs_of_LINES() returns trigger language plpgsql set search_path from current as $$
begin
    call k_share_costs_of_LINES(array[new.sube_kodu], array[k_open_kind(new.ftirsip)], array[new.fatirs_no], array[new.cari_kodu]);
    return null;
end $$;
drop trigger if exists k_header_costs on HEADERS;
create constraint trigger k_header_costs after update of fat_altm1, fat_altm2, fat_altm3 on HEADERS deferrable initially deferred for each row
when ((new.fat_altm1, new.fat_altm2, new.fat_altm3) is distinct from (old.fat_altm1, old.fat_altm2, old.fat_altm3))
execute function k_header_costs_of_LINES();
$text$, 'LINES', lines), 'HEADERS', headers), 'DETAILS', details::text);
    end loop;
end $make$;

-- An invoice charges other costs than the goods brought that it took of a waybill, other levies, or has another second quantity: the open lines get the
-- difference, as long as they can bear it; else all bear their part again. Of withheld VAT each withholds its own. True: something moved.
create or replace function k_charge_rest(branch int, billing bpchar, number varchar, customer varchar, opened bpchar, aside bpchar, has_second boolean) returns boolean language plpgsql as $$
#variable_conflict use_variable
declare
    waybills varchar[];
begin
    with merged as (  -- some of its lines stand for several rows, and say nothing of each
        select w.fisno from tblsthar w left join tblsthar i on i.sube_kodu = branch and i.sthar_ftirsip = billing and i.fisno = number and i.sthar_aciklama = customer
            and i.irs_inckeyno = w.inckeyno
        where w.sube_kodu = branch and w.sthar_ftirsip = aside and w.irsaliye_no = number and w.sthar_aciklama = customer and i.inckeyno is null),
    held as (  -- costs lie with the whole waybill, the other amounts with the line
        select w.inckeyno, w.fisno, n, case when n > 3 then concat(w.sira, ' ', w.stok_kodu) else '' end as place, coalesce(brought, 0) as brought, sum(coalesce(says, 0)) as says,
            w.sthar_nf * w.f_yedek3 as value
        from tblsthar w join tblsthar i on i.sube_kodu = branch and i.sthar_ftirsip = billing and i.fisno = number and i.sthar_aciklama = customer and i.irs_inckeyno = w.inckeyno
            left join tblkalemdetay b on b.refinckeyno = w.inckeyno and b.tablotipi = 1 left join tblkalemdetay s on s.refinckeyno = i.inckeyno and s.tablotipi = 1
            cross join unnest(array[w.masrafpayi1, w.masrafpayi2, w.masrafpayi3, w.sthar_gcmik2, b.gekaptutar, b.gekapambalajtutar],
                array[i.masrafpayi1, i.masrafpayi2, i.masrafpayi3, i.sthar_gcmik2, s.gekaptutar, s.gekapambalajtutar]) with ordinality amounts (brought, says, n)
        where w.sube_kodu = branch and w.sthar_ftirsip = aside and w.irsaliye_no = number and w.sthar_aciklama = customer and w.l_yedek9 is distinct from -1 and (has_second or n <> 4)
            and w.fisno not in (select fisno from merged)
        group by 1, 2, 3, 4, 5, w.sthar_nf, w.f_yedek3),
    other as (
        select fisno, n, place, sum(says - brought) as more, sum(brought) as brought, sum(value) as value from held group by 1, 2, 3 having sum(says) <> sum(brought)),
    rest as (
        select fisno, n, case when n > 3 then concat(l.sira, ' ', l.stok_kodu) else '' end as place, min(l.inckeyno) as open_line, sum(coalesce(amount, 0)) as amount,
            sum(l.sthar_nf * (coalesce(l.sthar_gcmik, 0) + coalesce(l.exportmik, 0))) as open_value
        from tblsthar l left join tblkalemdetay d on d.refinckeyno = l.inckeyno and d.tablotipi = 1
            cross join unnest(array[l.masrafpayi1, l.masrafpayi2, l.masrafpayi3, l.sthar_gcmik2, d.gekaptutar, d.gekapambalajtutar]) with ordinality amounts (amount, n)
        where l.sube_kodu = branch and l.sthar_ftirsip = opened and l.sthar_aciklama = customer and l.fisno in (select fisno from other)
        group by 1, 2, 3),
    moving as (
        select fisno, n, place, open_line, amount - more as left_open
        from other join rest using (fisno, n, place)
        where (n > 3 or amount + brought <> 0)  -- its waybill has such costs
            and (amount - more) * (amount + brought) >= 0 and (brought + more) * (amount + brought) >= 0
            and not (brought < 0 and n = (select vat from k_withheld_costs(opened, 0, branch)))),
    part as (  -- whatever the invoice had charged before
        select h.inckeyno, fisno, n, round((o.brought + r.amount) * h.value / (o.value + r.open_value), k_amount_decimals(branch)) as amount
        from held h join other o using (fisno, n, place) join rest r using (fisno, n, place) left join moving m using (fisno, n, place)
        where n <= 3 and m.fisno is null and o.brought + r.amount > 0 and o.brought >= 0 and o.value + r.open_value > 0),
    amount as (
        select inckeyno, n, says as amount from held join moving using (fisno, n, place) union all select open_line, n, left_open from moving where n > 3
        union all select inckeyno, n, amount from part),
    line as (
        select inckeyno, max(amount) filter (where n = 1) as first, max(amount) filter (where n = 2) as second, max(amount) filter (where n = 3) as third,
            max(amount) filter (where n = 4) as pieces, max(amount) filter (where n = 5) as levy, max(amount) filter (where n = 6) as packing
        from amount group by 1),
    levies as (
        update tblkalemdetay set gekaptutar = coalesce(levy, gekaptutar), gekapambalajtutar = coalesce(packing, gekapambalajtutar)
        from line where refinckeyno = line.inckeyno and tablotipi = 1 and coalesce(levy, packing) is not null),
    written as (
        update tblsthar l set masrafpayi1 = coalesce(first, masrafpayi1), masrafpayi2 = coalesce(second, masrafpayi2), masrafpayi3 = coalesce(third, masrafpayi3),
            sthar_gcmik2 = coalesce(pieces, sthar_gcmik2)
        from line where l.inckeyno = line.inckeyno)
    select array_agg(distinct fisno) into waybills from (select fisno from moving union all select fisno from part) m;
    if waybills is not null then
        call k_share_costs_of_tblsthar(array_fill(branch, array[cardinality(waybills)]), array_fill(opened, array[cardinality(waybills)]), waybills,
            array_fill(customer, array[cardinality(waybills)]));
    end if;
    return waybills is not null;
end $$;
