-- The card of a shift plan names places as people do, and the shifts of a day in their order. Those who calculate read ILGITIPI, ILGIKODU and
-- URETVARDIYAPLANIVARDIYA.
create or replace function k_shift_place() returns trigger language plpgsql set search_path from current as $$
begin
    select ilgitipi, ilgikodu into new.ilgitipi, new.ilgikodu from vardiyayerleri where yer = new.yer;
    return new;
end $$;
create or replace trigger k_shift_place before insert or update of yer on tbluretvardiyaplani
    for each row when (new.yer is not null) execute function k_shift_place();

create or replace function k_shifts_of_plan() returns trigger language plpgsql set search_path from current as $$
begin
    if tg_op <> 'INSERT' then
        delete from tbluretvardiyaplanivardiya where vardiyaplani_id = old.inckeyno;
    end if;
    if tg_op <> 'DELETE' then
        insert into tbluretvardiyaplanivardiya (vardiyaplani_id, vardiya_kod, sira, toplam_miktar)
        select new.inckeyno, btrim(code), place, 0 from regexp_split_to_table(new.vardiyalar, ';') with ordinality as shift (code, place)
        where btrim(code) <> '';
    end if;
    return null;
end $$;
create or replace trigger k_shifts_of_plan after insert or delete on tbluretvardiyaplani for each row execute function k_shifts_of_plan();
create or replace trigger k_other_shifts_of_plan after update of vardiyalar on tbluretvardiyaplani
    for each row when (old.vardiyalar is distinct from new.vardiyalar) execute function k_shifts_of_plan();

-- Plans from before the card learn both.
update tbluretvardiyaplani p set yer = v.yer,
    vardiyalar = (select string_agg(s.vardiya_kod, ';' order by s.sira) from tbluretvardiyaplanivardiya s where s.vardiyaplani_id = p.inckeyno)
from vardiyayerleri v where v.ilgitipi = p.ilgitipi and v.ilgikodu = p.ilgikodu and p.yer is null;
