-- A table file only adds columns. What an older installation holds under a name that has since changed moves to the new
-- one here, and is emptied in its old place, so that it moves once.
do $$
declare renamed record;
begin
    for renamed in select * from (values
        ('tblbaglanti', 'cari_kodu', 'cari_kod'), ('tblbnkhessabit', 'hesapadi', 'aciklama'), ('tblkrtsozmas', 'sozkodu', 'sozkod')) r(tab, old, new)
        where (select count(*) from pg_attribute where attrelid = to_regclass(tab) and attname in (old, new)) = 2
    loop
        execute format('update %1$I set %3$I = coalesce(%3$I, %2$I), %2$I = null where %2$I is not null', renamed.tab, renamed.old, renamed.new);
    end loop;

    -- Terms held for one number of instalments (none or 0 is one); now they hold for a range. Cards were picked from their terms.
    if exists (select from pg_attribute where attrelid = 'tblkrtsoztra'::regclass and attname = 'taksitsay') then
        update tblkrtsoztra set taksitbas = case when taksitsay > 1 then taksitsay else 0 end, taksitbit = greatest(taksitsay, 1), taksitsay = null
        where taksitbas is null and taksitbit is null;
        insert into tblkrtmas (sube_kodu, krtkodu, aciklama, c_yedek1) select sube_kodu, krtkodu, aciklama, 'E' from tblkrtmasfirma
        on conflict do nothing;
    end if;

    if to_regclass('tblbankaparam') is not null then
        insert into tblbnkparamsube (sube_kodu, yedek1, yedek6, krtmsrfent, krtmsrftopluent)
        select sube_kodu, yedek1, yedek6, krtmsrfent, krtmsrftopluent from tblbankaparam on conflict do nothing;
        drop table tblbankaparam;
    end if;

    -- A factory held depots only; now it holds branches, too.
    if exists (select from pg_attribute where attrelid = 'tblurmsubedepo'::regclass and attname = 'depo_kodu') then
        alter table tblurmsubedepo drop constraint if exists tblurmsubedepo_pkey, alter sube_kodu drop not null, alter depo_kodu drop not null;
        update tblurmsubedepo set subedepo = 1, sdkod = depo_kodu where sdkod is null;
    end if;

    -- Terms of a stock are kept for each variant, and days off for each calendar: the narrower keys go.
    for renamed in select i.indexrelid::regclass as old from pg_index i
                   where i.indrelid = 'tblcaristok'::regclass and i.indisunique and i.indnatts = 3 loop
        execute format('drop index %s', renamed.old);
    end loop;
    if exists (select from pg_index where indrelid = 'korvan.takvimtra'::regclass and indisprimary and indnatts = 1) then
        alter table korvan.takvimtra drop constraint takvimtra_pkey;
        update korvan.takvimtra set kod = 0 where kod is null;
        alter table korvan.takvimtra add primary key (kod, tarih);
    end if;
end $$;
