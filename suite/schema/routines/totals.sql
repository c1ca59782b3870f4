-- Totals that the database keeps by itself: what came in and went out of each stock, and what each customer owes.
-- They are corrected once a statement, always in the order of the keys, so that two saves wait for each other instead of blocking one another.
-- Each table has three triggers with the same body; "way" is 1 for rows that a statement added and -1 for rows that it took away.
do $do$
declare event record;
begin
    for event in select * from (values
        ('insert', 'new table as new_rows', 'select 1 as way, * from new_rows'),
        ('delete', 'old table as old_rows', 'select -1 as way, * from old_rows'),
        ('update', 'old table as old_rows new table as new_rows', 'select 1 as way, * from new_rows union all select -1 as way, * from old_rows')) as e (name, tables, rows)
    loop
        execute format($body$
            create or replace function k_stock_%1$s() returns trigger language plpgsql set search_path from current as $$
            begin
                insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, yapkod, top_giris_mik, top_cikis_mik, stok_dagitim)
                select stok_kodu, sube_kodu, depo, yapkod, sum(giris), sum(cikis), 0
                from (select *, case sthar_gckod when 'G' then way * sthar_gcmik else 0 end as giris, case sthar_gckod when 'C' then way * sthar_gcmik else 0 end as cikis
                      from (%2$s) moved where stok_kodu is not null) line,
                     lateral (select 0 as depo union select coalesce(depo_kodu, 0)) place              -- warehouse 0 is the total of all
                group by stok_kodu, sube_kodu, depo, yapkod
                having sum(giris) <> 0 or sum(cikis) <> 0
                order by stok_kodu, sube_kodu, depo, yapkod
                on conflict (stok_kodu, sube_kodu, depo_kodu, yapkod) do update set
                    top_giris_mik = tblstokph.top_giris_mik + excluded.top_giris_mik, top_cikis_mik = tblstokph.top_cikis_mik + excluded.top_cikis_mik;
                return null;
            end $$;
            create or replace trigger k_stock_%1$s after %1$s on tblsthar referencing %3$s for each statement execute function k_stock_%1$s();

            create or replace function k_customer_%1$s() returns trigger language plpgsql set search_path from current as $$
            declare moved record;
            begin
                for moved in
                    select cari_kod, sum(way * coalesce(borc, 0)) as borc, sum(way * coalesce(alacak, 0)) as alacak from (%2$s) line group by cari_kod
                    having sum(way * coalesce(borc, 0)) <> 0 or sum(way * coalesce(alacak, 0)) <> 0 order by cari_kod
                loop
                    -- First the lock, then the update, which sees the row as it is by then. One statement for both would ask twice for a row that somebody
                    -- has changed meanwhile, and two users could wait for each other.
                    perform 1 from tblcasabit where cari_kod = moved.cari_kod for no key update;
                    update tblcasabit set cm_borct = coalesce(cm_borct, 0) + moved.borc, cm_alact = coalesce(cm_alact, 0) + moved.alacak
                        where cari_kod = moved.cari_kod;
                end loop;
                return null;
            end $$;
            create or replace trigger k_customer_%1$s after %1$s on tblcahar referencing %3$s for each statement execute function k_customer_%1$s();
            $body$, event.name, event.rows, event.tables);
    end loop;
end $do$;
