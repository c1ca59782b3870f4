-- Whoever stores a line or a header holds its card until he commits, so the card's deletion waits and then finds his
-- rows. Where the deletion came first he is refused. A code that never had a card passes: that is the program's to judge.
-- Triggers run in the order of their names: these come after those of the totals.
do $do$
declare
    use record;
    event record;
begin
    for use in select * from (values
        ('tblsthar', 'stok_kodu', 'STSABIT', 'stok_kodu'), ('tblsipatra', 'stok_kodu', 'STSABIT', 'stok_kodu'),
        ('tbltekliftra', 'stok_kodu', 'STSABIT', 'stok_kodu'), ('tblfatuirs', 'cari_kodu', 'CASABIT', 'cari_kod'),
        ('tblsipamas', 'cari_kodu', 'CASABIT', 'cari_kod'), ('tblteklifmas', 'cari_kodu', 'CASABIT', 'cari_kod'),
        ('tblcahar', 'cari_kod', 'CASABIT', 'cari_kod')) as u (tab, col, card, key)
    loop
        for event in select * from (values
            ('insert', format('select %s from new_rows', use.col),
                format('insert on %s referencing new table as new_rows for each statement', use.tab)),
            ('update', 'new.' || use.col,
                format('update of %2$s on %1$s for each row when (old.%2$s is distinct from new.%2$s)', use.tab, use.col))) as e (name, codes, firing)
        loop
            execute format($body$
                create or replace function k_use_%1$s_%2$s() returns trigger language plpgsql set search_path from current as $$
                declare gone text;
                begin
                    perform from tbl%3$s where %4$s in (%5$s) order by %4$s for key share;
                    select kod into gone from silinenkart where tablo = %3$L and kod in (%5$s) and not exists (select from tbl%3$s where %4$s = kod) limit 1;
                    if found then
                        raise exception '%% kodlu kart bu arada başka bir kullanıcı tarafından silinmiş.', gone;
                    end if;
                    return null;
                end $$;
                create or replace trigger k_use_%2$s after %6$s execute function k_use_%1$s_%2$s();
                $body$, use.tab, event.name, use.card, use.key, event.codes, event.firing);
        end loop;
    end loop;
end $do$;
