-- What was answered to an e-invoice: '' nothing, 0 accepted, 1 refused, 2 a commercial one that counts as accepted
-- because 8 days have passed. A draft of an answer, and one whose envelope failed, is none.
create or replace function efatdurum(p_zarf text, p_uuid text, p_ftirsip text) returns text
language sql stable set search_path from current as $$
    select coalesce(
        (select max(durum)::text from tblefatyanit where refzarfid = p_uuid and yedek3 is not null and durum in (0, 1)),
        (select '2' from tblefatura e join tblefatzarf z on z.zarfid = e.zarfid
         where e.uuid = p_uuid and e.zarfid = p_zarf and e.profileid = 1 and z.durum in (1200, 1220, 1300)
             and z.tarih < current_date - 7 limit 1), '')
$$;

-- Rows that belong to a deleted row go with it. The arguments: its key, their column that names it, their tables.
create or replace function k_delete_dependents() returns trigger
language plpgsql set search_path from current as $$
begin
    for i in 2 .. tg_nargs - 1 loop
        execute format('delete from %I where %I in (select %I from gone)', tg_argv[i], tg_argv[1], tg_argv[0]);
    end loop;
    return null;
end $$;

create or replace trigger dependents after delete on tblefatmas referencing old table as gone for each statement
execute function k_delete_dependents(inckeyno, efatmasinc, tblefatkalem, tblefatmastax, tblefatkalemtax, tblefatnotes,
    tblefatkalemnotes, tblefatdocref, tblefatkalemdelivery);
create or replace trigger dependents after delete on tblearsivmas referencing old table as gone for each statement
execute function k_delete_dependents(inckeyno, earsmasinc, tblearsivkalem, tblearsivmastax, tblearsivkalemtax, tblearsivnotes,
    tblearsivkalemnotes, tblearsivdocref);
create or replace trigger dependents after delete on tbleirsmas referencing old table as gone for each statement
execute function k_delete_dependents(inckeyno, eirsmasinc, tbleirskalem, tbleirsnotes);
create or replace trigger dependents after delete on tblefatyanit referencing old table as gone for each statement
execute function k_delete_dependents(yanitid, refyanitid, tbleirsyanitkalem);

-- The header of a received e-archive invoice is only a copy. One that another program handed in outlives its draft.
create or replace function k_delete_received_archive() returns trigger
language plpgsql set search_path from current as $$
begin
    delete from tblearsivmas where ftirsip = '2' and earsinckeyno in (select inckeyno from gone);
    return null;
end $$;
create or replace trigger dependents after delete on tblearsiv referencing old table as gone for each statement
execute function k_delete_received_archive();

-- Older databases have the e-document's key as the key of these headers; those that wait to be converted have none.
do $$
declare
    old record;
begin
    for old in select c.conrelid::regclass tab, c.conname from pg_constraint c
        join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
        where c.contype = 'p' and a.attname = 'efatinckeyno' and c.conrelid in ('tblefatmas'::regclass, 'tbleirsmas'::regclass)
    loop
        execute format('alter table %s drop constraint %I, add primary key (inckeyno)', old.tab, old.conname);
        execute format('alter table %s alter efatinckeyno drop not null', old.tab);
    end loop;
end $$;
