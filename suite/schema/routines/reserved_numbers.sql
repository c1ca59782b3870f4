-- Document numbers are reserved by locks here. Programs of before write rows instead and do not see the locks: beside this one they would give a number
-- twice.
create or replace function k_older_program() returns trigger language plpgsql as $$
begin
    raise exception 'Bu bilgisayardaki program eski bir sürüm ve belge numarası veremez. Programı güncelleyip yeniden başlatın.';
end $$;
create or replace trigger k_older_program before insert on tbldocnumber for each statement execute function k_older_program();
