-- The record log: every change of a table that KORVANLOG_MAPPING lists, in branches that keep a log.
do $$ begin
    if (select array_length(conkey, 1) from pg_constraint where conrelid = 'korvanlog_mapping'::regclass and contype = 'p') = 2 then
        alter table korvanlog_mapping drop constraint korvanlog_mapping_pkey, add primary key (modul_no, program_no, tablename);
    end if;
end $$;

-- What an update has changed (name, value before, value after), where the row stands, and all that it holds. Lines change by the hundred: turning
-- theirs into JSON whole took half the time of such an update, and a quarter of that of an insert, so they are read column by column. A column that came
-- since then leads back to the long way.
create or replace function k_changes(was anyelement, now anyelement) returns jsonb[] language plpgsql stable as $$
declare
    before jsonb := to_jsonb(was);
begin
    return (select array_agg(jsonb_build_array(n.key, before->n.key, n.value)) from jsonb_each(to_jsonb(now)) n where n.value is distinct from before->n.key);
end $$;
create or replace function k_place(line anyelement) returns jsonb language sql stable as $$ select to_jsonb(line) $$;
create or replace function k_content(line anyelement, place jsonb) returns text language sql stable as $$ select jsonb_strip_nulls(place)::text $$;
do $do$
declare
    line record;
begin
    for line in
        select c.relname, c.relnatts, string_agg(format('case when was.%1$I%2$s is distinct from now.%1$I%2$s then jsonb_build_array(%1$L, was.%1$I, now.%1$I) end', a.attname,
            case when exists (select from pg_operator where oprname = '=' and oprleft = a.atttypid and oprright = a.atttypid) then '' else '::text' end), ', ') as changes,
            -- in the order of jsonb
            string_agg(format(case when a.atttypid in ('int2'::regtype, 'int4'::regtype, 'int8'::regtype, 'numeric'::regtype) then '%L || line.%I' else '%L || to_json(line.%I)' end,
                '"' || a.attname || '": ', a.attname), ', ' order by length(a.attname), a.attname collate "C") as content
        from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
        where c.oid in ('tblsthar'::regclass, 'tblsipatra'::regclass) group by c.oid
    loop
        execute format($body$
            create or replace function k_changes(was %1$I, now %1$I) returns jsonb[] language plpgsql stable as $$
            begin
                if (select relnatts from pg_class where oid = %1$L::regclass) <> %2$s then
                    return k_changes(to_jsonb(was), to_jsonb(now));
                end if;
                return array_remove(array[%3$s], null);
            end $$;
            create or replace function k_place(line %1$I) returns jsonb language plpgsql stable as $$
            begin
                return jsonb_build_object('sube_kodu', line.sube_kodu, 'stok_kodu', line.stok_kodu, 'fisno', line.fisno, 'sthar_aciklama', line.sthar_aciklama,
                    'sthar_ftirsip', line.sthar_ftirsip);
            end $$;
            create or replace function k_content(line %1$I, place jsonb) returns text language plpgsql stable as $$
            begin
                if (select relnatts from pg_class where oid = %1$L::regclass) <> %2$s then
                    return jsonb_strip_nulls(to_jsonb(line))::text;
                end if;
                return '{' || array_to_string(array[%4$s], ', ') || '}';
            end $$
            $body$, line.relname, line.relnatts, line.changes, line.content);
    end loop;
end $do$;

-- Arguments: the column that names the row, then the columns of its key.
create or replace function k_audit() returns trigger language plpgsql as $$
declare
    before text;
    after text;
    place jsonb;
    changes jsonb[];
    program text[] := string_to_array(nullif(current_setting('k.program', true), ''), '/');
begin
    if not exists (select from tbllogparam where logtutulsun = '1' and sube_kodu = current_setting('k.sube')::smallint) then
        return null;
    end if;
    if tg_op = 'UPDATE' then                            -- only what differs; who wrote last says nothing
        changes := k_changes(old, new);
        select jsonb_object_agg(change->>0, change->1)::text, jsonb_object_agg(change->>0, change->2)::text into before, after
            from unnest(changes) change
            where change->>0 not in ('duzeltmeyapankul', 'duzeltmetarihi', 'kayityapankul', 'kayittarihi', 'surum',
                'cm_borct', 'cm_alact');        -- a customer's totals follow his movements
        if after is null then
            return null;
        end if;
    end if;
    if tg_op = 'DELETE' then
        place := k_place(old);
        before := k_content(old, place);
    else
        place := k_place(new);
        if tg_op = 'INSERT' then
            after := k_content(new, place);
        end if;
    end if;
    if not place ?& array_remove(tg_argv[0:5], '') then  -- the mapping names other columns
        place := case tg_op when 'DELETE' then to_jsonb(old) else to_jsonb(new) end;
    end if;
    insert into tblkorvanlog (sira, sube_kodu, tarih, kullanici, modno, prgno, tablo, islem, etiket, key1, key2, key3, key4, key5, eski, yeni)
        values (extract(epoch from clock_timestamp()), coalesce((place->>'sube_kodu')::smallint, current_setting('k.sube')::smallint), localtimestamp, k_kullanici(),
                program[1]::int, program[2]::int, tg_table_name, left(tg_op, 1), left(place->>tg_argv[0], 100),
                left(place->>tg_argv[1], 50), left(place->>tg_argv[2], 50), left(place->>tg_argv[3], 50), left(place->>tg_argv[4], 50),
                left(place->>tg_argv[5], 50), before, after);
    return null;
end $$;

-- A row of the mapping puts the trigger on its table; the last one to go takes it away. Tables are the program's to change, so this works with its rights.
create or replace function k_audit_tables() returns trigger language plpgsql security definer as $$
declare
    old_table regclass := case when tg_op <> 'INSERT' then to_regclass(format('%I.%I', tg_table_schema, lower(old.tablename collate "C"))) end;
    new_table regclass := case when tg_op <> 'DELETE' then to_regclass(format('%I.%I', tg_table_schema, lower(new.tablename collate "C"))) end;
    arguments text;
begin
    if old_table is not null and not exists (select from korvanlog_mapping where lower(tablename collate "C") = lower(old.tablename collate "C")) then
        execute format('drop trigger if exists k_audit on %s', old_table);
    end if;
    if new_table is not null then
        select string_agg(quote_literal(lower(split_part(coalesce(name, ''), '=', 1) collate "C")), ',' order by place) into arguments
            from unnest(array[new.etiket, new.column1, new.column2, new.column3, new.column4, new.column5]) with ordinality as part(name, place);
        execute format('create or replace trigger k_audit after insert or update or delete on %s for each row execute function k_audit(%s)', new_table, arguments);
    end if;
    return null;
end $$;
revoke execute on function k_audit_tables() from public;  -- or anybody's trigger on a table of his own would run it
do $$ begin
    execute format('alter function k_audit_tables() set search_path = %I, korvan, public, pg_temp', current_schema);
end $$;
create or replace trigger k_audit_tables after insert or update or delete on korvanlog_mapping for each row execute function k_audit_tables();
