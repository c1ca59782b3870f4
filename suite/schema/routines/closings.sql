-- How much of each movement on an account is closed: the sum of the pairs that it stands in. The database keeps it by itself.
drop function if exists k_closing() cascade;
do $do$
declare
    event record;
begin
    for event in select * from (values
        ('insert', 'select 1 as way, * from came', 'new table as came'),
        ('delete', 'select -1 as way, * from gone', 'old table as gone'),
        ('update', 'select 1 as way, * from came union all select -1, * from gone', 'old table as gone new table as came')) as events (name, rows, tables)
    loop
        execute format($body$
            create or replace function k_closing_%1$s() returns trigger language plpgsql set search_path from current as $$
            begin
                update tblcahar set kapatilmis_tutar = coalesce(kapatilmis_tutar, 0) + moved.amount
                from (select side.movement, sum(way * coalesce(side.amount, 0)) as amount
                      from (%2$s) pair, lateral (values (borcno, tutar), (alacakno, tutar_alacak)) as side (movement, amount) group by 1) moved
                where inc_key_number = moved.movement;
                return null;
            end $$;
            create or replace trigger k_closing_%1$s after %1$s on tblozelhesap referencing %3$s for each statement execute function k_closing_%1$s();
            $body$, event.name, event.rows, event.tables);
    end loop;
end $do$;

-- Whoever makes or undoes pairs, or deletes movements, begins here: the customers by code, then by key the movements and those that close them.
-- While he holds the customers nobody adds a pair to their movements.
create or replace function k_hold_movements(movements int[]) returns void
language plpgsql set search_path from current set plan_cache_mode = force_generic_plan as $$
declare customer varchar;
begin
    for customer in select distinct cari_kod from tblcahar where inc_key_number = any(movements) order by cari_kod loop
        perform 1 from tblcasabit where cari_kod = customer for no key update;
    end loop;
    perform 1 from tblcahar where inc_key_number = any(movements || array(select alacakno from tblozelhesap where borcno = any(movements))
            || array(select borcno from tblozelhesap where alacakno = any(movements)))
        order by inc_key_number for no key update;
end $$;

-- A movement that goes takes its pairs along: what it had closed is open again.
create or replace function k_closed_movement() returns trigger language plpgsql set search_path from current as $$
begin
    if exists (select 1 from gone where kapatilmis_tutar <> 0) then
        delete from tblozelhesap where borcno in (select inc_key_number from gone);
        delete from tblozelhesap where alacakno in (select inc_key_number from gone);
    end if;
    return null;
end $$;
create or replace trigger k_closed_movement after delete on tblcahar referencing old table as gone for each statement execute function k_closed_movement();
