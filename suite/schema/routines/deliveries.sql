-- What was delivered of each order line, and what was ordered of each line of a request or an offer. FIRMA_DOVTUT holds it with the free goods,
-- FIRMA_DOVMAL the free goods alone; F_YEDEK3 and F_YEDEK4 the same of depot transfers and slips. Nobody else writes these columns, so that two
-- users who deliver from one order see each other: the second one waits for the line, then finds what the first one left.
do $do$
declare event record;
begin
    for event in select * from (values
        ('insert', 'new table as new_rows', 'select 1 as way, * from new_rows'),
        ('delete', 'old table as old_rows', 'select -1 as way, * from old_rows'),
        ('update', 'old table as old_rows new table as new_rows', 'select 1 as way, * from new_rows union all select -1 as way, * from old_rows')) as e (name, tables, rows)
    loop
        execute format($body$
            -- Parcels count in their second quantity. Goods that came back against their order (I_YEDEK8 255) are open again.
            -- The receiving side of a transfer repeats the issuing one. A head office may deliver the orders of its branches. Where older data repeat
            -- an order's number, each branch delivers its own.
            create or replace function k_delivered_%1$s() returns trigger language plpgsql set search_path from current as $$
            declare
                branches smallint[] := k_branches();
                head_offices smallint[] := array(select sube_kodu from tblsubeler where merkezmi = 'E');
            begin
                if current_setting('korvan.deliveries_stay', true) = 'on' then  -- the order has another number, and all else is as it was
                    return null;
                end if;
                with moved as (
                    select sube_kodu, (sthar_gckod = 'C') <> back as sale, sthar_sipnum as fisno, stra_sipkont as line, sum(sign * quantity) as quantity, sum(sign * free) as free,
                        sum(sign * quantity) filter (where inside) as quantity_inside, sum(sign * free) filter (where inside) as free_inside
                    from (%2$s) m,
                         lateral (select coalesce(i_yedek8, 0) = 255 and sthar_ftirsip in ('1', '2', '3', '4') as back, sthar_ftirsip in ('8', '9') as inside) kind,
                         lateral (select case when back then -way else way end as sign,
                                         case when l_yedek9 = -1 then coalesce(sthar_gcmik2, 0) else coalesce(sthar_gcmik, 0) + coalesce(exportmik, 0) end as quantity,
                                         coalesce(case when l_yedek9 = -1 then kkmalf else sthar_malfisk end, 0) as free) amount
                    where sthar_sipnum is not null and stra_sipkont > 0 and not (sthar_ftirsip = '9' and coalesce(c_yedek6, '') <> 'X')
                    group by 1, 2, 3, 4
                    having sum(sign * quantity) <> 0 or sum(sign * free) <> 0),
                locked as (
                    select o.inckeyno, moved.* from tblsipatra o join moved on o.sube_kodu = any(branches) and o.sthar_ftirsip = (case when moved.sale then '6' else '7' end)::bpchar
                        and o.fisno = moved.fisno and o.stra_sipkont = moved.line
                    where o.sube_kodu in (moved.sube_kodu, -1) or moved.sube_kodu = any(head_offices) and not exists
                        (select from tblsipatra own where own.sube_kodu = moved.sube_kodu and own.sthar_ftirsip = o.sthar_ftirsip and own.fisno = o.fisno)
                    order by o.inckeyno for no key update of o)
                update tblsipatra o set firma_dovtut = coalesce(o.firma_dovtut, 0) + d.quantity, firma_dovmal = coalesce(o.firma_dovmal, 0) + d.free,
                    f_yedek3 = coalesce(o.f_yedek3, 0) + coalesce(d.quantity_inside, 0), f_yedek4 = coalesce(o.f_yedek4, 0) + coalesce(d.free_inside, 0)
                from (select inckeyno, sum(quantity) as quantity, sum(free) as free, sum(quantity_inside) as quantity_inside, sum(free_inside) as free_inside
                      from locked group by inckeyno) d
                where o.inckeyno = d.inckeyno;
                return null;
            end $$;
            create or replace trigger k_delivered_%1$s after %1$s on tblsthar referencing %3$s for each statement execute function k_delivered_%1$s();

            -- An order names its offer in IRSALIYE_NO and I_YEDEK8, and the request behind it in AMBAR_KABULNO and STRA_IRSKONT. Offers are promises: they take nothing.
            create or replace function k_ordered_%1$s() returns trigger language plpgsql set search_path from current as $$
            begin
                if current_setting('korvan.offers_stay', true) = 'on' then  -- old orders are cleared away: what they took stays taken
                    return null;
                end if;
                with moved as (
                    select sube_kodu, source.kind, source.fisno, source.line, sum(way * quantity) as quantity, sum(way * free) as free
                    from (%2$s) m,
                         lateral (values (case sthar_ftirsip when '6' then 'H' else 'D' end, irsaliye_no, i_yedek8::int),
                                         (case sthar_ftirsip when '6' then 'G' else 'C' end, ambar_kabulno, stra_irskont)) as source (kind, fisno, line),
                         lateral (select coalesce(case when l_yedek9 = -1 then sthar_gcmik2 else sthar_gcmik end, 0) as quantity,
                                         coalesce(case when l_yedek9 = -1 then kkmalf else sthar_malfisk end, 0) as free) amount
                    where source.fisno is not null and source.line > 0
                    group by 1, 2, 3, 4
                    having sum(way * quantity) <> 0 or sum(way * free) <> 0),
                locked as (
                    select o.inckeyno, moved.* from tbltekliftra o join moved on o.sube_kodu = moved.sube_kodu and o.sthar_ftirsip = moved.kind and o.fisno = moved.fisno
                        and o.stra_sipkont = moved.line
                    order by o.inckeyno for no key update of o)
                update tbltekliftra o set firma_dovtut = coalesce(o.firma_dovtut, 0) + locked.quantity, firma_dovmal = coalesce(o.firma_dovmal, 0) + locked.free
                from locked where o.inckeyno = locked.inckeyno;
                return null;
            end $$;
            create or replace trigger k_ordered_%1$s after %1$s on tblsipatra referencing %3$s for each statement execute function k_ordered_%1$s();
            $body$, event.name, event.rows, event.tables);
    end loop;
end $do$;

-- What dispatch and loading orders hold of an order line: field 1 the quantity, 2 the free goods. Once a waybill was made of a loading, the order knows it.
create or replace function ksf_sevkyukkalmikgetir(sipno text, sipkont int, field int) returns numeric language sql stable set search_path from current as $$
    select coalesce(sum(case field when 1 then waiting else waiting_free end), 0) from sevkbekleyen d where d.sipno = $1 and d.sipkont = $2
$$;
