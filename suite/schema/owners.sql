-- Run by the server's administrator: what he owns in this database, the server's own things aside, goes to the role korvan.
set lock_timeout = '30s';
set search_path = pg_catalog;
do $$
declare
    change text;
begin
    for change in
        select format('database %I', datname) from pg_database where datname = current_database() and datdba = 10
        union all
        select format('schema %I', nspname) from pg_namespace where oid >= 16384 and nspowner = 10 and nspname !~ '^pg_'
        union all  -- a view's rules and a table's indexes and numbers follow it
        select format('%s %s', case relkind when 'v' then 'view' when 'm' then 'materialized view' when 'S' then 'sequence' else 'table' end, c.oid::regclass)
        from pg_class c
        where oid >= 16384 and relowner = 10 and relkind in ('r', 'p', 'v', 'm', 'S') and relnamespace::regnamespace::text !~ '^pg_'
            and not exists (select from pg_depend d where d.classid = 'pg_class'::regclass and d.objid = c.oid and d.deptype in ('a', 'i') and relkind = 'S')
        union all
        select 'routine ' || oid::regprocedure from pg_proc where oid >= 16384 and proowner = 10
        union all
        select 'operator ' || oid::regoperator from pg_operator where oid >= 16384 and oprowner = 10
        union all
        select 'large object ' || oid from pg_largeobject_metadata where lomowner = 10
        union all
        select 'type ' || oid::regtype from pg_type where oid >= 16384 and typowner = 10 and typtype in ('d', 'e')
    loop
        execute 'alter ' || change || ' owner to korvan';
    end loop;
end $$;
