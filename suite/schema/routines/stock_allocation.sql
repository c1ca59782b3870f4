-- Goods that dispatch or loading lines set aside (C_YEDEK2 'S') stand in STOK_DAGITIM of the stock totals until they are delivered.
-- A closed dispatch line keeps only what was loaded of it. One statement changes lines of one kind only.
do $do$
declare event record;
begin
    for event in select * from (values
        ('insert', 'new table as new_rows', 'select 1 as way, * from new_rows'),
        ('delete', 'old table as old_rows', 'select -1 as way, * from old_rows'),
        ('update', 'old table as old_rows new table as new_rows', 'select 1 as way, * from new_rows union all select -1 as way, * from old_rows')) as e (name, tables, rows)
    loop
        execute format($body$
            create or replace function k_allocated_%1$s() returns trigger language plpgsql set search_path from current as $$
            begin
                with changed as (%2$s),
                held as (
                    select d.stokkodu, d.sube_kodu, d.depo, d.yapkod, d.way * (case d.c_yedek1 when 'K' then l.loaded else d.miktar end - l.delivered) as quantity
                    from changed d,
                         lateral (select coalesce(sum(miktar), 0) as loaded, coalesce(sum(miktar) filter (where irsflag > 0), 0) as delivered
                                  from tblsevktra l where l.tip = 3 and l.sipno = d.belgeno and l.sipkont = d.sira) l
                    where d.tip = 1 and d.c_yedek2 = 'S'
                    union all
                    select d.stokkodu, d.sube_kodu, d.depo, d.yapkod, l.way * l.miktar * ((d.c_yedek1 is not distinct from 'K')::int - (coalesce(l.irsflag, 0) > 0)::int)
                    from changed l, lateral (select * from tblsevktra d where d.tip = 1 and d.belgeno = l.sipno and d.sira = l.sipkont limit 1) d
                    where l.tip = 3 and d.c_yedek2 = 'S'
                    union all
                    select stokkodu, sube_kodu, depo, yapkod, way * miktar from changed where tip = 3 and c_yedek2 = 'S' and coalesce(irsflag, 0) = 0)
                insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, yapkod, top_giris_mik, top_cikis_mik, stok_dagitim)
                select stokkodu, sube_kodu, place.depo, yapkod, 0, 0, sum(quantity)
                from held, lateral (select 0 as depo union select coalesce(held.depo, 0)) place          -- warehouse 0 is the total of all
                group by stokkodu, sube_kodu, place.depo, yapkod
                having sum(quantity) <> 0
                order by stokkodu, sube_kodu, place.depo, yapkod
                on conflict (stok_kodu, sube_kodu, depo_kodu, yapkod) do update set stok_dagitim = coalesce(tblstokph.stok_dagitim, 0) + excluded.stok_dagitim;
                return null;
            end $$;
            create or replace trigger k_allocated_%1$s after %1$s on tblsevktra referencing %3$s for each statement execute function k_allocated_%1$s();
            $body$, event.name, event.rows, event.tables);
    end loop;
end $do$;
