-- Headers, notes and files of waybills whose lines were set aside for an invoice, given back or deleted. The lines that invoices took have a kind of
-- their own, "aside". Each kind has a header while it has lines; what hangs on a waybill belongs to the open one while there is one.
-- One plan for all calls: planned for its values, each statement would walk through the index of the lines set aside, which grows with every call of a run.
create or replace procedure k_settle_waybills(branch int, customer varchar, opened bpchar, aside bpchar, numbers varchar[]) language plpgsql
set plan_cache_mode = force_generic_plan as $$
#variable_conflict use_variable
declare
    h tblfatuirs;
    kind bpchar;
    other bpchar;
    still_open varchar[];  -- those with an open header, at the end
    closed varchar[];      -- those without
    gone varchar[];        -- those without any
    taken varchar[];       -- whose header is set aside just now, as it is
begin
    for kind, other in values (opened, aside), (aside, opened) loop  -- lines whose kind has no header get that of the other kind, or a copy
        with moved as (
            update tblfatuirs o
            set ftirsip = kind, s_yedek1 = case kind when aside then (select min(l.irsaliye_no || '') from tblsthar l
                                                                      where l.sube_kodu = branch and l.sthar_ftirsip = aside and l.fisno = o.fatirs_no and l.sthar_aciklama = customer) end
            where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip = other
                and not exists (select from tblfatuirs p where p.sube_kodu = branch and p.ftirsip = kind and p.fatirs_no = o.fatirs_no and p.cari_kodu = customer)
                and exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = kind and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
                and not exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = other and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
            returning o.fatirs_no)
        select array_agg(fatirs_no) into taken from moved;
        for h in select o.* from tblfatuirs o
                 where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip = other
                     and not exists (select from tblfatuirs p where p.sube_kodu = branch and p.ftirsip = kind and p.fatirs_no = o.fatirs_no and p.cari_kodu = customer)
                     and exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = kind and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
        loop
            h.ftirsip := kind;
            h.s_yedek1 := null;
            if kind = aside then
                h.update_kodu := null;  -- what an invoice took of a waybill is finished, whatever becomes of the rest
            end if;
            insert into tblfatuirs values (h.*);
        end loop;
    end loop;
    delete from tblfatuirs o
    where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip in (opened, aside)
        and not exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = o.ftirsip and l.fisno = o.fatirs_no and l.sthar_aciklama = customer);
    -- A header that was set aside names its invoice; an open one may name an invoice that bills it without its lines. Whoever has the open one on his
    -- screen must read it again before he changes it. (The empty text keeps the server from walking through all invoices for the first.)
    update tblfatuirs o
    set s_yedek1 = case o.ftirsip when aside then (select min(l.irsaliye_no || '') from tblsthar l
                                                   where l.sube_kodu = branch and l.sthar_ftirsip = aside and l.fisno = o.fatirs_no and l.sthar_aciklama = customer)
                   else o.s_yedek1 end,
        surum = case o.ftirsip when opened then coalesce(o.surum, 0) + 1 else o.surum end
    where o.sube_kodu = branch and o.cari_kodu = customer and o.fatirs_no = any(numbers) and o.ftirsip in (opened, aside)
        and not (o.ftirsip = aside and o.fatirs_no = any(coalesce(taken, '{}')));

    select array_agg(n) filter (where is_open), array_agg(n) filter (where not is_open), array_agg(n) filter (where not is_open and not is_aside) into still_open, closed, gone
    from unnest(numbers) n,
         lateral (select coalesce(bool_or(o.ftirsip = opened), false) as is_open, coalesce(bool_or(o.ftirsip = aside), false) as is_aside
                  from tblfatuirs o where o.sube_kodu = branch and o.ftirsip in (opened, aside) and o.fatirs_no = n and o.cari_kodu = customer) headers;

    update tblfatuek e set fkod = opened where e.sube_kodu = branch and e.fkod = aside and e.fatirsno = any(still_open) and e.ckod = customer;
    update tblfatuek e set fkod = aside where e.sube_kodu = branch and e.fkod = opened and e.fatirsno = any(closed) and e.ckod = customer;
    update tblfatuvade v set fkod = opened where v.sube_kodu = branch and v.fkod = aside and v.fatirsno = any(still_open) and v.ckod = customer;
    update tblfatuvade v set fkod = aside where v.sube_kodu = branch and v.fkod = opened and v.fatirsno = any(closed) and v.ckod = customer;
    -- The code of files begins with the kind; number and customer follow.
    update tblevrak f set kod = opened || substr(f.kod, 2) where f.tablotipi = 11 and f.kod in (select aside || n || customer from unnest(still_open) n);
    update tblevrak f set kod = aside || substr(f.kod, 2) where f.tablotipi = 11 and f.kod in (select opened || n || customer from unnest(closed) n);
    -- The notes of a line stay where some of its goods are open.
    for kind, other in values (opened, aside), (aside, opened) loop
        update tblssatirac a set bgtip = kind
        where a.sube_kodu = branch and a.bgtip = other and a.fatno = any(numbers) and a.ckod = customer
            and (kind = opened) = exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = opened and l.fisno = a.fatno and l.sthar_aciklama = customer and l.sira = a.sirano);
    end loop;

    if gone is not null then  -- a waybill that is gone leaves nothing
        delete from tblfatuek e where e.sube_kodu = branch and e.fkod = aside and e.fatirsno = any(gone) and e.ckod = customer;
        delete from tblfatuvade v where v.sube_kodu = branch and v.fkod = aside and v.fatirsno = any(gone) and v.ckod = customer;
        delete from tblssatirac a where a.sube_kodu = branch and a.bgtip = aside and a.fatno = any(gone) and a.ckod = customer;
        delete from tblevrak f where f.tablotipi = 11 and f.kod in (select aside || n || customer from unnest(gone) n);
        delete from tblbelgebaglanti b where b.hedef_belge_tipi = opened::int and b.hedef_carikodu = customer and b.hedef_belge_no = any(gone);
    end if;
end $$;

-- What an invoice takes of a waybill line is set aside: the line itself, or a row of its own, which remembers the line in IRS_INCKEYNO. F_YEDEK3 and F_YEDEK4
-- hold its pieces with the free ones, and those alone.

-- The pieces of a line that is not set aside, and how many of them are free. Parcels are counted in columns of their own.
create or replace function k_open_pieces(l tblsthar, out whole numeric, out free numeric) language sql immutable as $$
    select coalesce(case when l.l_yedek9 = -1 then l.sthar_gcmik2 else l.sthar_gcmik + coalesce(l.exportmik, 0) end, 0),
        coalesce(case when l.l_yedek9 = -1 then l.kkmalf else l.sthar_malfisk end, 0)
$$;

-- Some pieces of a line that is not set aside, and what they bear of it. Free goods bear no costs beside others, and make the pieces cheaper where they lie.
create or replace function k_pieces_of_line(l tblsthar, pieces numeric, free numeric, digits int, amount_digits int, out whole numeric, out whole_free numeric,
    out second numeric, out cost1 numeric, out cost2 numeric, out cost3 numeric, out net numeric, out discount numeric) language plpgsql immutable as $$
declare
    part numeric;
    paid numeric;
begin
    select o.whole, o.free into whole, whole_free from k_open_pieces(l) o;
    part := pieces / nullif(whole, 0);
    paid := coalesce((pieces - free) / nullif(whole - nullif(whole_free, 0), 0), part);
    second := round(coalesce(l.sthar_gcmik2, 0) * part, digits);
    cost1 := round(coalesce(l.masrafpayi1, 0) * paid, amount_digits);
    cost2 := round(coalesce(l.masrafpayi2, 0) * paid, amount_digits);
    cost3 := round(coalesce(l.masrafpayi3, 0) * paid, amount_digits);
    net := coalesce(k_net_of_part(l.sthar_nf, whole, whole_free, pieces, free), l.sthar_nf);
    discount := case when l.isktipi = 'T' then coalesce(k_net_of_part(l.sthar_satisk, whole, whole_free, pieces, free), l.sthar_satisk) else l.sthar_satisk end;
end $$;

-- Parts are invoiced and given back with what stands beside the line. One that has its levies already keeps them.
create or replace procedure k_copy_details(lines int[], parts int[]) language plpgsql as $$
declare
    levies jsonb;
begin
    select jsonb_object_agg(refinckeyno, jsonb_build_object('gekaptutar', gekaptutar, 'gekapambalajtutar', gekapambalajtutar)) into levies
    from tblkalemdetay where refinckeyno = any(parts) and tablotipi = 1;
    delete from tblkalemdetay where refinckeyno = any(parts) and tablotipi = 1;
    insert into tblkalemdetay select made.*
    from unnest(lines, parts) t (line, part) join tblkalemdetay d on d.refinckeyno = line and d.tablotipi = 1
        cross join lateral jsonb_populate_record(d, jsonb_build_object('refinckeyno', part, 'inckeyno', nextval('kalemdetay_seq')) || coalesce(levies->(part::text), '{}')) made;
    delete from tblstharsahaek where refinckeyno = any(parts);
    insert into tblstharsahaek select made.*
    from unnest(lines, parts) t (line, part) join tblstharsahaek d on d.refinckeyno = line cross join lateral jsonb_populate_record(d, jsonb_build_object('refinckeyno', part)) made;
end $$;

-- An invoice may have lots of its own, typed with lines that were made of no waybill. Of the serials of these waybill lines: how many pieces it means, beside those
-- that "whole" lines bring, or others have brought.
create or replace function k_typed_lots(lines int[], whole int[], invoice varchar, kind bpchar, aside bpchar) returns table (serial int, pieces numeric) language sql stable as $$
    with typed as (
        select stok_kodu, seri_no, sum(pieces) as pieces
        from (select distinct sube_kodu, sthar_aciklama from tblsthar where inckeyno = any(lines)) l
            cross join lateral (select s.stok_kodu, s.seri_no, s.miktar as pieces from tblsthar i join tblseritra s on s.stra_inc = i.inckeyno
                                where i.sube_kodu = l.sube_kodu and i.sthar_ftirsip = kind and i.fisno = invoice and i.sthar_aciklama = l.sthar_aciklama
                                    and coalesce(i.irs_inckeyno, 0) = 0
                                union all
                                select s.stok_kodu, s.seri_no, -s.miktar - coalesce(s.aktarilan_miktar, 0) from tblsthar w join tblseritra s on s.stra_inc = w.inckeyno
                                where w.sube_kodu = l.sube_kodu and w.sthar_ftirsip = aside and w.irsaliye_no = invoice and w.sthar_aciklama = l.sthar_aciklama
                                    and (w.yedek13 = -1 or w.inckeyno = any(whole))) lots
        group by 1, 2)
    select s.inckeyno, greatest(least(s.miktar, t.pieces + s.miktar - sum(s.miktar) over (partition by s.stok_kodu, s.seri_no order by s.inckeyno)), 0)
    from tblseritra s join typed t using (stok_kodu, seri_no)
    where s.stra_inc = any(lines)
$$;

-- "whole" lines, and pieces of other "lines", each with the row whose line of the invoice holds its goods, too, or 0. The line of the invoice, if it has a kind
-- here, names what it took: where several name the same, that of as many pieces. Answers the rows of the parts with these lines, and whether there are serial
-- numbers or cells to move.
drop function if exists k_set_aside(int[], int[], int[], numeric[], numeric[], int[], varchar, bpchar, bpchar, int, int);
create function k_set_aside(whole int[], whole_joined int[], lines int[], quantities numeric[], frees numeric[], joined int[], invoice varchar, kind bpchar,
    aside bpchar, digits int, amount_digits int, out parts int[], out bearers int[], out serials bool, out cells bool) language plpgsql set plan_cache_mode = force_generic_plan as $$
begin
    update tblsthar set f_yedek3 = case when l_yedek9 = -1 then sthar_gcmik2 else sthar_gcmik + coalesce(exportmik, 0) end,
        f_yedek4 = case when l_yedek9 = -1 then kkmalf else sthar_malfisk end, sakliexportmik = nullif(exportmik, 0),
        sthar_gcmik2 = case when l_yedek9 = -1 then 0 else sthar_gcmik2 end, kkmalf = case when l_yedek9 = -1 then 0 else kkmalf end, sthar_gcmik = 0, exportmik = 0,
        sthar_malfisk = 0, sthar_htur = 'N', irsaliye_no = invoice, sthar_ftirsip = aside, yedek13 = coalesce(nullif(other, 0), yedek13)
    from unnest(whole, whole_joined) t (line, other)
    where inckeyno = line;
    if cardinality(lines) > 0 then
        -- An invoice may give more free ones than the waybill has, or fewer: what it takes and what is left are pieces of the waybill, as that has them.
        frees := array(select greatest(least(t.free, o.free), pieces - (o.whole - o.free)) from unnest(lines, quantities, frees) with ordinality t (line, pieces, free, n)
                           join tblsthar l on l.inckeyno = line cross join lateral k_open_pieces(l) o order by n);
        parts := array(select nextval('sthar_seq') from unnest(lines));
        insert into tblsthar select part.*  -- while customs hold the goods, only the free ones stand in the quantity
        from unnest(lines, parts, quantities, frees, joined) t (line, key, pieces, free, other) join tblsthar l on l.inckeyno = line
            cross join lateral k_pieces_of_line(l, pieces, free, digits, amount_digits) p
            cross join lateral jsonb_populate_record(l, jsonb_build_object('inckeyno', key, 'irs_inckeyno', line, 'f_yedek3', pieces, 'f_yedek4', free, 'yedek13', other,
                'sakliexportmik', case when l.exportmik <> 0 then pieces - free end, 'sthar_gcmik', 0, 'exportmik', 0, 'sthar_malfisk', 0, 'kkmalf', null,
                'sthar_htur', 'N', 'irsaliye_no', invoice, 'sthar_ftirsip', aside, 'sthar_gcmik2', case when l.l_yedek9 = -1 then 0 else p.second end,
                'masrafpayi1', p.cost1, 'masrafpayi2', p.cost2, 'masrafpayi3', p.cost3, 'sthar_nf', p.net, 'sthar_satisk', p.discount)) part;
        call k_copy_details(lines, parts);
        update tblkalemdetay d  -- levies, and prices in foreign currency
        set sthar_dovnf = coalesce(k_net_of_part(d.sthar_dovnf, r.whole, r.whole_free, r.pieces, r.free), d.sthar_dovnf),
            isk1dovtut = coalesce(k_net_of_part(d.isk1dovtut, r.whole, r.whole_free, r.pieces, r.free), d.isk1dovtut),
            gekaptutar = case when is_part then levy else d.gekaptutar - levy end, gekapambalajtutar = case when is_part then packing else d.gekapambalajtutar - packing end
        from (select own, is_part, p.whole, p.whole_free, case when is_part then pieces else p.whole - pieces end as pieces, case when is_part then free else p.whole_free - free end as free,
                  round(o.gekaptutar * pieces / nullif(p.whole, 0), amount_digits) as levy, round(o.gekapambalajtutar * pieces / nullif(p.whole, 0), amount_digits) as packing
              from unnest(lines, parts, quantities, frees) t (line, key, pieces, free) join tblsthar l on l.inckeyno = line
                  join tblkalemdetay o on o.refinckeyno = line and o.tablotipi = 1 cross join lateral k_pieces_of_line(l, pieces, free, digits, amount_digits) p
                  cross join lateral (values (line, false), (key, true)) of (own, is_part)) r
        where d.refinckeyno = own and d.tablotipi = 1 and 0 <> any(array[d.sthar_dovnf, d.isk1dovtut, d.gekaptutar, d.gekapambalajtutar]);
        update tblsthar o set sthar_gcmik2 = coalesce(o.sthar_gcmik2, 0) - p.second, masrafpayi1 = coalesce(o.masrafpayi1, 0) - p.cost1,
            masrafpayi2 = coalesce(o.masrafpayi2, 0) - p.cost2, masrafpayi3 = coalesce(o.masrafpayi3, 0) - p.cost3, sthar_nf = rest.net, sthar_satisk = rest.discount,
            sthar_gcmik = o.sthar_gcmik - case when o.l_yedek9 = -1 then 0 when o.exportmik <> 0 then free else pieces end,
            exportmik = case when o.exportmik <> 0 then o.exportmik - (pieces - free) else o.exportmik end,
            sthar_malfisk = coalesce(o.sthar_malfisk, 0) - case when o.l_yedek9 = -1 then 0 else free end, kkmalf = case when o.l_yedek9 = -1 then o.kkmalf - free else o.kkmalf end
        from unnest(lines, quantities, frees) t (line, pieces, free) join tblsthar l on l.inckeyno = line
            cross join lateral k_pieces_of_line(l, pieces, free, digits, amount_digits) p
            cross join lateral k_pieces_of_line(l, p.whole - pieces, p.whole_free - free, digits, amount_digits) rest
        where o.inckeyno = line;
        bearers := array(select bearer
                         from (select distinct on (n) n, i.inckeyno as bearer
                               from unnest(lines, quantities) with ordinality t (line, pieces, n) join tblsthar l on l.inckeyno = line
                                   left join tblsthar i on i.irs_inckeyno = line and i.sube_kodu = l.sube_kodu and i.sthar_ftirsip = kind and i.fisno = invoice
                                       and i.sthar_aciklama = l.sthar_aciklama
                                   cross join lateral k_open_pieces(i) p
                               order by n, abs(p.whole - pieces), i.inckeyno) b
                         order by n);
        update tblsthar set irs_inckeyno = key from unnest(bearers, parts) t (bearer, key) where inckeyno = bearer;
        update tblsthar c set l_yedek9 = (select max(p.inckeyno) from tblsthar p  -- what parcels hold goes with them
                                          where p.irs_inckeyno = c.l_yedek9 and p.irsaliye_no = invoice and p.sthar_ftirsip in ('A', 'B', 'E', 'F', 'Z'))
        where c.inckeyno = any(parts) and c.l_yedek9 > 0;
        with lots as (select s.*, key, t.pieces as wanted, coalesce(n.pieces, 0) as named
                      from unnest(lines, parts, quantities) t (line, key, pieces) join tblseritra s on s.stra_inc = line
                          left join k_typed_lots(lines, whole, invoice, kind, aside) n on n.serial = s.inckeyno),
        dealt as (select inckeyno, key, miktar, sum(greatest(taken, 0)) as taken  -- those that were typed go first, then the others in their order; a lot is divided
                  from (select l.*, least(slice, wanted + slice - sum(slice) over (partition by stra_inc order by turn, seri_no, inckeyno)) as taken
                        from lots l cross join lateral (values (1, named), (2, miktar - named)) t (turn, slice)) d
                  group by 1, 2, 3),
        rest as (insert into tblseritra select made.* from dealt join tblseritra s using (inckeyno) cross join lateral jsonb_populate_record(s, jsonb_build_object(
                     'inckeyno', nextval('seritra_seq'), 'miktar', s.miktar - taken, 'init_miktar', s.miktar - taken)) made where taken > 0 and taken < s.miktar)
        update tblseritra s set stra_inc = key, miktar = taken, init_miktar = taken from dealt d where d.inckeyno = s.inckeyno and taken > 0;
        with dealt as (select inckey, netmiktar, key, least(netmiktar, pieces + netmiktar - sum(netmiktar) over (partition by stharinc order by inckey)) as taken
                       from unnest(lines, parts, quantities) t (line, key, pieces) join tbldephar on stharinc = line),
        rest as (insert into tbldephar select made.* from dealt join tbldephar c using (inckey) cross join lateral jsonb_populate_record(c, jsonb_build_object(
                     'inckey', nextval('dephar_seq'), 'netmiktar', c.netmiktar - taken, 'brutmiktar', c.brutmiktar * (c.netmiktar - taken) / c.netmiktar)) made
                 where taken > 0 and taken < c.netmiktar)
        update tbldephar c set netmiktar = taken, brutmiktar = c.brutmiktar * taken / d.netmiktar, stharinc = key from dealt d where d.inckey = c.inckey and taken > 0;
    end if;
    serials := exists (select from tblseritra where stra_inc = any(whole || parts));
    cells := exists (select from tbldephar where stharinc = any(whole || parts));
end $$;

-- Rows that were set aside give up some of their pieces for good.
create or replace procedure k_shorten_parts(lines int[], quantities numeric[], frees numeric[], digits int, amount_digits int) language plpgsql as $$
begin
    update tblkalemdetay d set gekaptutar = round(d.gekaptutar * pieces / whole, amount_digits), gekapambalajtutar = round(d.gekapambalajtutar * pieces / whole, amount_digits),
        sthar_dovnf = k_net_of_part(d.sthar_dovnf, whole, whole_free, pieces, free), isk1dovtut = k_net_of_part(d.isk1dovtut, whole, whole_free, pieces, free)
    from (select line, pieces, free, f_yedek3 as whole, f_yedek4 as whole_free from unnest(lines, quantities, frees) t (line, pieces, free) join tblsthar on inckeyno = line) l
    where d.refinckeyno = line and d.tablotipi = 1;
    update tblsthar set sthar_nf = coalesce(k_net_of_part(sthar_nf, f_yedek3, f_yedek4, pieces, free), sthar_nf),
        sthar_satisk = case when isktipi = 'T' then coalesce(k_net_of_part(sthar_satisk, f_yedek3, f_yedek4, pieces, free), sthar_satisk) else sthar_satisk end,
        sthar_gcmik2 = round(sthar_gcmik2 * part, digits), masrafpayi1 = round(masrafpayi1 * paid, amount_digits), masrafpayi2 = round(masrafpayi2 * paid, amount_digits),
        masrafpayi3 = round(masrafpayi3 * paid, amount_digits), sakliexportmik = case when sakliexportmik <> 0 then pieces - free end, f_yedek3 = pieces, f_yedek4 = free
    from (select line, pieces, free, pieces / f_yedek3 as part, coalesce((pieces - free) / nullif(f_yedek3 - coalesce(f_yedek4, 0), 0), pieces / f_yedek3) as paid
          from unnest(lines, quantities, frees) t (line, pieces, free) join tblsthar on inckeyno = line) l
    where inckeyno = line;
end $$;

-- Rows that were set aside are the waybill's again, with their serial numbers and cells. Lines that only correct a price, and samples, have movement types of their own.
create or replace procedure k_open_parts(lines int[], opened bpchar, movement bpchar) language plpgsql as $$
begin
    update tblseritra set miktar = init_miktar, aktarilan_miktar = 0  -- of those that the invoice billed beside its lines
    where miktar = 0 and aktarilan_miktar <> 0 and yedek4 = any(lines::text[]) and stra_inc = yedek4::int;
    update tblseritra s set stra_inc = w.inckeyno, belgeno = w.fisno, yedek4 = null, parent_id = null
    from unnest(lines) line join tblsthar w on w.inckeyno = line where s.yedek4 = line::text;
    update tbldephar c set stharinc = w.inckeyno, depoharfisno = w.fisno, f_yedek7 = 0
    from unnest(lines) line join tblsthar w on w.inckeyno = line where c.f_yedek7 = line;
    update tblsthar set sthar_gcmik2 = case when l_yedek9 = -1 then f_yedek3 else sthar_gcmik2 end, kkmalf = case when l_yedek9 = -1 then f_yedek4 else kkmalf end,
        sthar_malfisk = case when l_yedek9 = -1 then 0 else f_yedek4 end, sthar_gcmik = case when l_yedek9 = -1 then 0 else f_yedek3 - coalesce(sakliexportmik, 0) end,
        exportmik = coalesce(sakliexportmik, 0), sthar_htur = case when c_yedek6 = 'M' or f_yedek3 = 0 then 'E' when c_yedek6 in ('1', '2') then 'F' else movement end,
        f_yedek3 = 0, f_yedek4 = null, sakliexportmik = null, irsaliye_no = fisno, yedek13 = 0, sthar_ftirsip = opened
    where inckeyno = any(lines);
end $$;

-- Parts that are open again join the line that they were taken from, or the first of them.
create or replace procedure k_join_parts(branch int, customer varchar, opened bpchar, numbers varchar[]) language plpgsql as $$
declare
    firsts int[];
    lines int[];  -- these themselves, and what joins them
begin
    select array_agg(first), array_agg(inckeyno) into firsts, lines
    from (select *, count(*) over (partition by first) as parts
          from (select inckeyno, irs_inckeyno, min(inckeyno) over (partition by fisno, sira, stok_kodu) as first
                from tblsthar where sube_kodu = branch and sthar_ftirsip = opened and sthar_aciklama = customer and fisno = any(numbers)) l
          where inckeyno = first or irs_inckeyno > 0) l
    where parts > 1;
    if lines is null then
        return;
    end if;
    update tblkalemdetay d set gekaptutar = levy, gekapambalajtutar = packing, sthar_dovnf = coalesce(net, d.sthar_dovnf), isk1dovtut = coalesce(discount, d.isk1dovtut)
    from (select first, sum(coalesce(gekaptutar, 0)) as levy, sum(coalesce(gekapambalajtutar, 0)) as packing, sum(pieces * sthar_dovnf) / nullif(sum(pieces), 0) as net,
              sum(pieces * isk1dovtut) / nullif(sum(pieces), 0) as discount
          from unnest(firsts, lines) t (first, line) join tblsthar l on l.inckeyno = line cross join lateral k_open_pieces(l) p (pieces, free_pieces)
              left join tblkalemdetay on refinckeyno = line and tablotipi = 1
          group by first) j
    where d.refinckeyno = first and d.tablotipi = 1;
    update tblsthar l set sthar_gcmik = j.quantity, exportmik = j.export, sthar_malfisk = j.free, sthar_gcmik2 = j.second, masrafpayi1 = j.cost1, masrafpayi2 = j.cost2,
        masrafpayi3 = j.cost3, kkmalf = case when l.kkmalf is not null then j.free_parcels end, sthar_nf = coalesce(j.net, l.sthar_nf),
        sthar_satisk = case when l.isktipi = 'T' then round(coalesce(j.discount, l.sthar_satisk), 8) else l.sthar_satisk end
    from (select first, sum(coalesce(sthar_gcmik, 0)) as quantity, sum(coalesce(exportmik, 0)) as export, sum(coalesce(sthar_malfisk, 0)) as free,
              sum(coalesce(sthar_gcmik2, 0)) as second, sum(coalesce(masrafpayi1, 0)) as cost1, sum(coalesce(masrafpayi2, 0)) as cost2,
              sum(coalesce(masrafpayi3, 0)) as cost3, sum(coalesce(kkmalf, 0)) as free_parcels, sum(sthar_nf * pieces) / nullif(sum(pieces), 0) as net,
              sum(sthar_satisk * pieces) / nullif(sum(pieces), 0) as discount
          from unnest(firsts, lines) t (first, line) join tblsthar l on l.inckeyno = line cross join lateral k_open_pieces(l) p (pieces, free_pieces)
          group by first) j
    where l.inckeyno = first;
    update tblseritra set stra_inc = first from unnest(firsts, lines) t (first, line) where stra_inc = line and line <> first;
    update tbldephar set stharinc = first from unnest(firsts, lines) t (first, line) where stharinc = line and line <> first;
    lines := array(select line from unnest(lines) line where line <> all(firsts));
    delete from tblsthar where inckeyno = any(lines);
    delete from tblkalemdetay where refinckeyno = any(lines) and tablotipi = 1;
    delete from tblstharsahaek where refinckeyno = any(lines);
end $$;

-- A row of a waybill gets another key, which no row has any more.
create or replace procedure k_rename_line(source int, target int) language sql as $$
    update tblsthar set inckeyno = target, irs_inckeyno = coalesce(nullif(irs_inckeyno, 0), target) where inckeyno = source;  -- it is a part, maybe not the first
    update tblsthar p set irs_inckeyno = target from tblsthar l
    where l.inckeyno = target and p.sube_kodu = l.sube_kodu and p.sthar_ftirsip in ('3', '4', 'A', 'B', 'E', 'F') and p.fisno = l.fisno
        and p.sthar_aciklama = l.sthar_aciklama and p.irs_inckeyno = source;
    update tblkalemdetay set refinckeyno = target where refinckeyno = source and tablotipi = 1;
    update tblstharsahaek set refinckeyno = target where refinckeyno = source;
$$;

-- Goods that are open again may be billed already: by an invoice that got fewer than its line says, or fewer free ones, while another one held them. It takes them
-- now. Rows keep their keys, by which the lines of invoices name them. What has lots, cells or parcels stays open.
create or replace procedure k_take_missing(branch int, customer varchar, opened bpchar, asides bpchar[], billed bpchar, movement bpchar, numbers varchar[], digits int,
    amount_digits int) language plpgsql as $$
declare
    h record;
    first int;  -- holds the goods of both
    pieces numeric;
    part int;
begin
    call k_join_parts(branch, customer, opened, numbers);
    loop
        select p.inckeyno as part, l.inckeyno as line, p.irsaliye_no, p.sthar_ftirsip as aside, i.whole as wanted, i.free, p.f_yedek3 as held, o.whole + p.f_yedek3 as whole into h
        from tblsthar l cross join lateral k_open_pieces(l) o
            join tblsthar p on p.sube_kodu = branch and p.sthar_ftirsip = any(asides) and p.fisno = l.fisno and p.sthar_aciklama = customer and p.sira = l.sira and p.stok_kodu = l.stok_kodu
                and coalesce(p.yedek13, 0) = 0 and case when p.inckeyno < l.inckeyno then l.irs_inckeyno else p.irs_inckeyno end > 0
            cross join lateral (select sum(b.whole) as whole, sum(b.free) as free from tblsthar i cross join lateral k_open_pieces(i) b
                                where i.sube_kodu = branch and i.sthar_ftirsip = billed and i.fisno = p.irsaliye_no and i.sthar_aciklama = customer
                                    and i.irs_inckeyno = p.inckeyno and i.stok_kodu = p.stok_kodu) i
        where l.sube_kodu = branch and l.sthar_ftirsip = opened and l.sthar_aciklama = customer and l.fisno = any(numbers) and coalesce(l.l_yedek9, 0) = 0
            and o.whole > 0 and (i.whole > p.f_yedek3 or (i.free > coalesce(p.f_yedek4, 0) and o.free > 0))
            and not exists (select from tblsthar j where j.irsaliye_no = p.irsaliye_no and j.sthar_ftirsip in ('A', 'B', 'E', 'F', 'Z') and j.yedek13 = p.inckeyno)
            and not exists (select from tblseritra where stra_inc = l.inckeyno) and not exists (select from tbldephar where stharinc = l.inckeyno)
        order by p.inckeyno limit 1;
        exit when not found;
        call k_open_parts(array[h.part], opened, movement);
        call k_join_parts(branch, customer, opened, numbers);
        first := (select inckeyno from tblsthar where inckeyno in (h.part, h.line));
        pieces := least(greatest(h.wanted, h.held), h.whole);
        if pieces = h.whole then
            perform k_set_aside(array[first], array[0], '{}', '{}', '{}', '{}', h.irsaliye_no, '', h.aside, digits, amount_digits);
            part := first;
        else
            select parts[1] into part from k_set_aside('{}', '{}', array[first], array[pieces], array[h.free], array[0], h.irsaliye_no, '', h.aside, digits, amount_digits);
            if first = h.part then
                call k_rename_line(first, h.line);
            end if;
        end if;
        if part <> h.part then
            call k_rename_line(part, h.part);
        end if;
    end loop;
end $$;

-- A waybill was corrected. All parts of a line have its terms, whichever of them is open: they may come together again. The open lines took their places as if there
-- were no others; those go behind them, with their notes.
create or replace procedure k_correct_parts(branch int, customer varchar, opened bpchar, asides bpchar[], number varchar, day timestamp) language plpgsql as $$
declare
    lines int[];
    parts int[];
    last int;
    terms text := (select string_agg(attname, ', ') from pg_attribute where attrelid = 'tblsthar'::regclass and attnum > 0 and not attisdropped
                   and attname <> all('{inckeyno,f_yedek3,f_yedek4,sakliexportmik,sthar_gcmik,exportmik,sthar_malfisk,sthar_htur,irsaliye_no,sthar_ftirsip,irs_inckeyno,yedek13,sthar_gcmik2,sthar_nf,sthar_satisk,masrafpayi1,masrafpayi2,masrafpayi3,kkmalf,l_yedek9}'));
begin
    select array_agg(line), array_agg(part) into lines, parts
    from (select distinct on (p.inckeyno) l.inckeyno as line, p.inckeyno as part
          from tblsthar l join tblsthar p on p.stok_kodu = l.stok_kodu and (p.irs_inckeyno in (l.inckeyno, nullif(l.irs_inckeyno, 0)) or l.irs_inckeyno = p.inckeyno)
          where l.sube_kodu = branch and l.sthar_ftirsip = opened and l.fisno = number and l.sthar_aciklama = customer
              and p.sube_kodu = branch and p.sthar_ftirsip = any(asides) and p.fisno = number and p.sthar_aciklama = customer) k;
    execute format($terms$
        update tblsthar p set (%1$s, sthar_nf, sthar_satisk) = (
            select %1$s, coalesce(k_net_of_part(sthar_nf, whole, free, p.f_yedek3, p.f_yedek4), p.sthar_nf),
                case when isktipi = 'T' then coalesce(k_net_of_part(sthar_satisk, whole, free, p.f_yedek3, p.f_yedek4), p.sthar_satisk) else sthar_satisk end
            from tblsthar l cross join lateral k_open_pieces(l) where l.inckeyno = line)
        from unnest($1, $2) t (line, part) where p.inckeyno = part$terms$, terms) using lines, parts;
    call k_copy_details(lines, parts);
    update tblkalemdetay d set sthar_dovnf = coalesce(k_net_of_part(d.sthar_dovnf, whole, free, p.f_yedek3, p.f_yedek4), d.sthar_dovnf),
        isk1dovtut = coalesce(k_net_of_part(d.isk1dovtut, whole, free, p.f_yedek3, p.f_yedek4), d.isk1dovtut)
    from unnest(lines, parts) t (line, part) join tblsthar l on l.inckeyno = line join tblsthar p on p.inckeyno = part
        cross join lateral k_open_pieces(l)
    where d.refinckeyno = part and d.tablotipi = 1 and 0 <> any(array[d.sthar_dovnf, d.isk1dovtut]);

    last := (select max(sira) from tblsthar where sube_kodu = branch and sthar_ftirsip = any(asides || opened) and fisno = number and sthar_aciklama = customer);
    with moved as (
        update tblsthar p set sira = sira + last
        where sube_kodu = branch and sthar_ftirsip = any(asides) and fisno = number and sthar_aciklama = customer
            and exists (select from tblsthar l where l.sube_kodu = branch and l.sthar_ftirsip = opened and l.fisno = number and l.sthar_aciklama = customer
                        and l.sira = p.sira and l.stra_irskont <> p.stra_irskont)
        returning sira)
    update tblssatirac set sirano = sira from moved
    where sube_kodu = branch and bgtip = any(asides) and fatno = number and ckod = customer and sirano = sira - last;
    update tblsthar set sthar_tarih = day
    where sthar_tarih <> day and sube_kodu = branch and sthar_ftirsip = any(asides) and fisno = number and sthar_aciklama = customer;
end $$;
