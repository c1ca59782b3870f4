-- A field that a company assigns to a table of values becomes a column there; no column ever goes. TBLSIPAMASSAHAEK_6 is TBLSIPAMASSAHAEK,
-- whose columns for documents of that kind end with _6. Tables are the program's to change, so this works with its rights.
create or replace function k_own_column() returns trigger language plpgsql security definer as $$
declare
    place text[] := regexp_match(lower(new.tabloadi), '^(tbl[a-z]+)(_[0-9a-z]+)?$');
    type text;
begin
    select case alantipi when 0 then 'varchar(1)' when 1 then 'varchar(' || greatest(coalesce(nullif(uzunluk, 0), 100), 1) || ')' when 2 then 'integer'
        when 3 then 'numeric' when 4 then 'smallint' else 'timestamp' end into type
    from tblurtyenialan where tip = new.tip and alanadi = new.alanadi;
    if type is null or new.alanadi !~ '^[A-Z][A-Z0-9]*$' or not exists (select from sahatablolari where tabloadi = new.tabloadi) then
        return null;                                        -- whoever wrote it has a table of his own
    end if;
    if not exists (select from pg_attribute where attrelid = to_regclass(place[1]) and attname = lower(new.alanadi) || coalesce(place[2], '') and attnum > 0) then
        execute format('alter table %I.%I add column %I %s', tg_table_schema, place[1], lower(new.alanadi) || coalesce(place[2], ''), type);
    end if;
    return null;
end $$;
revoke execute on function k_own_column() from public;  -- or anybody's trigger on a table of his own would run it
do $$ begin
    execute format('alter function k_own_column() set search_path = %I, korvan, public, pg_temp', current_schema);
end $$;
create or replace trigger k_own_column after insert or update on tblurtyenialantablo for each row execute function k_own_column();
