-- Default series were once kept for the whole company: those become the first branch's, and the branch joins the key.
do $$ begin
    if (select indnatts from pg_index where indrelid = 'tblfatuseri'::regclass and indisprimary) = 1 then
        alter table tblfatuseri drop constraint tblfatuseri_pkey, add primary key (sube_kodu, tip);
    end if;
end $$;
