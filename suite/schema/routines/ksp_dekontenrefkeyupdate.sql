-- Older programs marked the posting keys of vouchers with "é" where "$" stands now.
create or replace procedure ksp_dekontenrefkeyupdate() language plpgsql as $$
declare keyed regclass;
begin
    for keyed in select c.oid from pg_class c join pg_attribute a on a.attrelid = c.oid
                 where c.relnamespace = current_schema()::regnamespace and c.relkind = 'r' and a.attname = 'entegrefkey' loop
        execute format('update %s set entegrefkey = replace(entegrefkey, %2$L, %3$L) where strpos(entegrefkey, %2$L) > 0',
                       keyed, 'é', '$');
    end loop;
    update dekontupdateresult set upresult = 2;
end $$;
