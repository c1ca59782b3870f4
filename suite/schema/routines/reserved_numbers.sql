-- A number is reserved once, and a session may hold several of a series: databases from before have another key.
do $$ begin
    if exists (select from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = any(c.conkey)
               where c.conrelid = 'tbldocnumber'::regclass and c.contype = 'p' and a.attname = 'ipsno') then
        delete from tbldocnumber;
        alter table tbldocnumber drop constraint tbldocnumber_pkey, add primary key (fonksiyon, numara);
    end if;
end $$;
