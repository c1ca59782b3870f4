-- Of what all companies share, each reads and changes its own rows alone. That holds for the companies' users of the server (platform/database/roles.h)
-- and not for the program's own, to whom the tables belong.
create or replace function public.k_company() returns text language sql stable parallel safe as
    $$select upper(substr(current_user::text, length('korvan_works_') + 1))$$;
-- Of a notification that is being written with its recipients: none yet.
create or replace function public.k_company_of_notification(int) returns text language sql stable security definer set search_path = pg_catalog, pg_temp as
    $$select company from korvan.tblnotifications where id = $1$$;
do $$
declare
    part record;
    mark text;
begin
    for part in select * from (values
        ('tblnotifications', false, 'coalesce(company, k_company()) = k_company()', 'company = k_company()'),  -- old ones are everybody's
        ('tblrecipients', false, 'coalesce(k_company_of_notification(notificationid), k_company()) = k_company()', null),
        ('tblnotifyattachment', false, 'coalesce(k_company_of_notification(notificationid), k_company()) = k_company()', null),
        ('rapfordata', false, 'sirket = k_company()', null),
        ('prgozelprm', false, 'sirket_kodu = k_company()', null),
        ('tbledefter', false, 'sirket = k_company()', null),
        -- settings of the machine, and those of a user: COMPANY_BRANCH_USER, on desktops behind the server's name. NEW_ACME's are not ACME's
        ('korvanregistry', false, $own$split_part(regkey, '\', 3) ~ ('^(MACHINE|-|(.*_)?' || k_company() || '_-?\d+_-?\d+)$')
            and not exists (select from korvan.sirketler30 where right(sirket, length(k_company()) + 1) = '_' || k_company()
                and split_part(regkey, '\', 3) ~ ('(^|_)' || sirket || '_-?\d+_-?\d+$'))$own$, null),
        -- which version a company has is the program's to say: it refuses older programs in all of them
        ('schema_files', true, $own$company = lower(k_company()) and file !~ '^(version|generation|view) '$own$, null),
        ('sirketler30', true, 'false', null), ('modul', true, 'false', null), ('program', true, 'false', null))
        as parts(name, everybody_reads, own, written)
    loop
        mark := 'own_' || md5(part::text);
        continue when exists (select from pg_policy where polrelid = ('korvan.' || part.name)::regclass and polname = mark);
        execute coalesce((select string_agg(format('drop policy %I on korvan.%I;', polname, part.name), '') from pg_policy
                          where polrelid = ('korvan.' || part.name)::regclass), '');
        execute format('alter table korvan.%1$I enable row level security; create policy %2$I on korvan.%1$I using (%3$s) with check (%4$s)',
            part.name, mark, part.own, coalesce(part.written, part.own));
        if part.everybody_reads then
            execute format('create policy read on korvan.%I for select using (true)', part.name);
        end if;
    end loop;
end $$;
