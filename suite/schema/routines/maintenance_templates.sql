-- Workers, materials and times of a template's operation go with it.
create or replace function k_template_operation() returns trigger language plpgsql set search_path from current as $$
begin
    delete from tblbkmsbispertra where ref_islem_id = old.inckeyno;
    delete from tblbkmsbisstoktra where ref_islem_id = old.inckeyno;
    delete from tblbkmsbisdetay where ref_islem_id = old.inckeyno;
    return null;
end $$;
create or replace trigger k_template_operation after delete on tblbkmsbis for each row when (old.reftip = 1) execute function k_template_operation();
