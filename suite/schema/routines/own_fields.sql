-- A field that a company assigns to a table of values becomes a column there; no column ever goes. TBLSIPAMASSAHAEK_6 is TBLSIPAMASSAHAEK,
-- whose columns for documents of that kind end with _6. The column follows the field's definition as long as no value is lost, and refuses
-- any other: what is typed next would be. Tables are the program's to change, so this works with its rights.
create or replace function k_fit_own_column(place text, field text) returns void language plpgsql security definer as $$
declare
    tab text := substring(lower(place collate "C") from '^tbl[a-z]+');
    col text := lower(field collate "C") || coalesce(substring(lower(place collate "C") from '_[0-9a-z]+$'), '');
    wanted text;
    present text;
    loses boolean;
begin
    select case alantipi when 0 then 'varchar(1)' when 1 then 'varchar(' || greatest(coalesce(nullif(uzunluk, 0), 100), 1) || ')' when 2 then 'integer'
        when 3 then 'numeric' when 4 then 'smallint' else 'timestamp' end into wanted
    from tblurtyenialan f where f.alanadi = field and f.tip = (select tip from tblurtyenialantablo p where p.tabloadi = place and p.alanadi = field limit 1);
    if wanted is null or field !~ '^[A-Z][A-Z0-9]*$' or not exists (select from sahatablolari where tabloadi = place) then
        return;                                             -- whoever wrote it has a table of his own
    end if;
    select replace(replace(format_type(atttypid, atttypmod), 'character varying', 'varchar'), ' without time zone', '') into present
    from pg_attribute where attrelid = to_regclass(tab) and attname = col collate "C" and attnum > 0 and not attisdropped;
    if present = wanted then
        return;
    end if;
    if present is null then
        execute format('alter table %I add column %I %s', tab, col, wanted || case when wanted ~ 'varchar' then ' collate "tr-x-icu"' else '' end);
        return;
    end if;
    begin
        execute format('select exists (select from %1$I where %2$I::%3$s::text is distinct from %2$I::text)', tab, col, wanted) into loses;
    exception when data_exception then
        loses := true;
    end;
    if loses then
        raise exception '% alanında, yeni türüne ya da uzunluğuna sığmayan değerler var. Başka adla yeni bir alan açın.', field;
    end if;
    execute format('drop view %I', substr(tab, 4));         -- a column keeps its type while a view shows it
    execute format('alter table %1$I alter column %2$I type %3$s using %2$I::%4$s', tab, col,
        wanted || case when wanted ~ 'varchar' then ' collate "tr-x-icu"' else '' end, wanted);
    execute format('create view %I as select * from %I', substr(tab, 4), tab);
end $$;
create or replace function k_own_column() returns trigger language plpgsql security definer as $$
begin
    if tg_table_name = 'tblurtyenialantablo' then
        perform k_fit_own_column(new.tabloadi, new.alanadi);
    else
        perform k_fit_own_column(tabloadi, alanadi) from tblurtyenialantablo where tip = new.tip and alanadi = new.alanadi;
    end if;
    return null;
end $$;
-- or anybody's trigger on a table of his own would run them
revoke execute on function k_own_column() from public;
revoke execute on function k_fit_own_column(text, text) from public;
do $$ begin
    execute format('alter function k_own_column() set search_path = %I, korvan, public, pg_temp', current_schema);
    execute format('alter function k_fit_own_column(text, text) set search_path = %I, korvan, public, pg_temp', current_schema);
end $$;
create or replace trigger k_own_column after insert or update on tblurtyenialantablo for each row execute function k_own_column();
create or replace trigger k_own_column after update on tblurtyenialan for each row execute function k_own_column();
