-- How much of each movement on an account is closed: the sum of the pairs that it stands in. The database keeps it by itself.
create or replace function k_closing() returns trigger language plpgsql set search_path from current as $$
begin
    if tg_op <> 'INSERT' then
        update tblcahar set kapatilmis_tutar = coalesce(kapatilmis_tutar, 0) - coalesce(old.tutar, 0) where inc_key_number = old.borcno;
        update tblcahar set kapatilmis_tutar = coalesce(kapatilmis_tutar, 0) - coalesce(old.tutar_alacak, 0) where inc_key_number = old.alacakno;
    end if;
    if tg_op <> 'DELETE' then
        update tblcahar set kapatilmis_tutar = coalesce(kapatilmis_tutar, 0) + coalesce(new.tutar, 0) where inc_key_number = new.borcno;
        update tblcahar set kapatilmis_tutar = coalesce(kapatilmis_tutar, 0) + coalesce(new.tutar_alacak, 0) where inc_key_number = new.alacakno;
    end if;
    return null;
end $$;
create or replace trigger k_closing after insert or update or delete on tblozelhesap for each row execute function k_closing();

-- A movement that goes takes its pairs along: what it had closed is open again.
create or replace function k_closed_movement() returns trigger language plpgsql set search_path from current as $$
begin
    delete from tblozelhesap where borcno in (select inc_key_number from gone where kapatilmis_tutar <> 0);
    delete from tblozelhesap where alacakno in (select inc_key_number from gone where kapatilmis_tutar <> 0);
    return null;
end $$;
create or replace trigger k_closed_movement after delete on tblcahar referencing old table as gone for each statement execute function k_closed_movement();
