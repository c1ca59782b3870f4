-- The special consumption tax of a line that says nothing of it is that of its card: another computer may still run a version that does not know these columns.
create or replace function k_special_tax_of_card(stock varchar) returns table (kind smallint, value numeric, code varchar, bands text)
language sql stable set search_path from current as $$
    select e.b_yedek1, e.f_yedek1, e.otvkod, (select string_agg(trim_scale(altlimit::numeric) || ' ' || trim_scale(ustlimit::numeric) || ' ' || trim_scale(oran::numeric), ' ' order by altlimit)
        from tblstokotvkodtra b where b.otvkod = e.otvkod)
    from tblstsabitek e where e.stok_kodu = stock and e.b_yedek1 in (1, 2)
$$;

create or replace function k_special_tax() returns trigger language plpgsql set search_path from current as $$
begin
    select kind, value, code, bands into new.otvturu, new.otvdegeri, new.otvdilimkodu, new.otvdilimleri from k_special_tax_of_card(new.stok_kodu);
    new.otvturu := coalesce(new.otvturu, 0);
    return new;
end $$;
create or replace trigger k_special_tax before insert on tblsthar for each row when (new.otvturu is null) execute function k_special_tax();
