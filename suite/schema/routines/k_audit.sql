-- The record log: every change of a table that KORVANLOG_MAPPING lists, in branches that keep a log.
do $$ begin
    if (select array_length(conkey, 1) from pg_constraint where conrelid = 'korvanlog_mapping'::regclass and contype = 'p') = 2 then
        alter table korvanlog_mapping drop constraint korvanlog_mapping_pkey, add primary key (modul_no, program_no, tablename);
    end if;
end $$;

-- Arguments: the column that names the row, then the columns of its key.
create or replace function k_audit() returns trigger language plpgsql as $$
declare
    before jsonb := case when tg_op <> 'INSERT' then to_jsonb(old) end;
    after jsonb := case when tg_op <> 'DELETE' then to_jsonb(new) end;
    full_row jsonb := coalesce(after, before);
    program text[] := string_to_array(nullif(current_setting('k.program', true), ''), '/');
    branch smallint := coalesce((full_row->>'sube_kodu')::smallint, current_setting('k.sube')::smallint);
begin
    if not exists (select from tbllogparam where logtutulsun = '1' and sube_kodu = current_setting('k.sube')::smallint) then
        return null;
    end if;
    if tg_op = 'UPDATE' then                            -- only what differs; who wrote last says nothing
        select jsonb_object_agg(n.key, before->n.key), jsonb_object_agg(n.key, n.value) into before, after
            from jsonb_each(after) n
            where n.value is distinct from before->n.key and n.key not in ('duzeltmeyapankul', 'duzeltmetarihi', 'kayityapankul', 'kayittarihi', 'surum',
                'cm_borct', 'cm_alact');        -- a customer's totals follow his movements
        if after is null then
            return null;
        end if;
    else
        before := jsonb_strip_nulls(before);
        after := jsonb_strip_nulls(after);
    end if;
    insert into tblkorvanlog (sira, sube_kodu, tarih, kullanici, modno, prgno, tablo, islem, etiket, key1, key2, key3, key4, key5, eski, yeni)
        values (extract(epoch from clock_timestamp()), branch, localtimestamp, k_kullanici(), program[1]::int, program[2]::int, tg_table_name, left(tg_op, 1), left(full_row->>tg_argv[0], 100),
                left(full_row->>tg_argv[1], 50), left(full_row->>tg_argv[2], 50), left(full_row->>tg_argv[3], 50), left(full_row->>tg_argv[4], 50),
                left(full_row->>tg_argv[5], 50), before::text, after::text);
    return null;
end $$;

-- A row of the mapping puts the trigger on its table; the last one to go takes it away.
create or replace function k_audit_tables() returns trigger language plpgsql as $$
declare
    arguments text;
begin
    if tg_op <> 'INSERT' and to_regclass(lower(old.tablename)) is not null
        and not exists (select from korvanlog_mapping where lower(tablename) = lower(old.tablename)) then
        execute format('drop trigger if exists k_audit on %I', lower(old.tablename));
    end if;
    if tg_op <> 'DELETE' and to_regclass(lower(new.tablename)) is not null then
        select string_agg(quote_literal(lower(split_part(coalesce(name, ''), '=', 1))), ',' order by place) into arguments
            from unnest(array[new.etiket, new.column1, new.column2, new.column3, new.column4, new.column5]) with ordinality as part(name, place);
        execute format('create or replace trigger k_audit after insert or update or delete on %I for each row execute function k_audit(%s)',
                       lower(new.tablename), arguments);
    end if;
    return null;
end $$;
create or replace trigger k_audit_tables after insert or update or delete on korvanlog_mapping for each row execute function k_audit_tables();
