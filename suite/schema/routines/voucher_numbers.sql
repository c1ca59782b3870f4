-- The next number of a month's ledger vouchers: what all of a series begin with, and a running number, 15 digits together.
-- Nobody waits: a number that another open transaction took is passed over.
create or replace function k_fisno(p_yil int, p_ay int, p_seri text) returns text language plpgsql set search_path from current as $$
declare
    number text;
begin
    select mas_fisno into number from tblmuhmas
        where yil_kodu = p_yil and ay_kodu = p_ay and mas_fisno between rpad(p_seri, 15, '0') and rpad(p_seri, 15, '9') order by mas_fisno desc limit 1;
    number := coalesce(number, rpad(p_seri, 15, '0'));
    loop
        number := lpad((number::bigint + 1)::text, 15, '0');
        continue when not pg_try_advisory_xact_lock(hashtextextended(current_schema || p_yil || '/' || p_ay || '/' || number, 0));
        -- A statement of its own: it sees what was committed before the lock was free.
        if not exists (select from tblmuhmas where yil_kodu = p_yil and ay_kodu = p_ay and mas_fisno = number) then
            return number;
        end if;
    end loop;
end $$;
