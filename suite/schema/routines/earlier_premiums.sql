-- The parts of a list, in their order.
create or replace function fn_split(p_liste text, p_ayrac text) returns table (value text)
language sql immutable as $$ select parca from unnest(string_to_array(p_liste, p_ayrac)) with ordinality as parcalar (parca, sira) order by sira $$;

-- From the lowest to the highest movement of a list such as "1201,-1305". By it the lists that can name a movement are found.
create or replace function k_movement_range(p_liste text) returns int4range
language sql immutable as $$ select int4range(min(abs(k::int)), max(abs(k::int)), '[]') from unnest(string_to_array(p_liste, ',')) k $$;
create index if not exists tblhizmetmaliyettra_hareketler on tblhizmetmaliyettra using gist (k_movement_range(stokhareketler));

-- What earlier premiums gave: each premium whose movements lie among these (the first and the last key), and the turnover of
-- all the movements that earned it, less returns. Gross and net, in the price's currency or in lira.
create or replace function k_earlier_premiums(p_ilk int, p_son int, p_dovizli int)
returns table (hareketler text, ptutar numeric, bruttoplam numeric, nettoplam numeric)
language sql stable set search_path from current as $$
    select p.stokhareketler, p.tutar, toplam.brut, toplam.net
    from tblhizmetmaliyettra p
    cross join lateral (
        select sum(h.mik * case when p_dovizli = 0 then h.bf else h.dov end) as brut,
               sum(h.mik * case when p_dovizli = 0 then h.nf else h.nf * h.dov / nullif(h.bf, 0) end) as net
        from (select case when k < 0 then -1 else 1 end * t.sthar_gcmik as mik, t.sthar_bf as bf, t.sthar_nf as nf, t.sthar_dovfiat as dov
              from unnest(string_to_array(p.stokhareketler, ',')::int[]) k
              join tblsthar t on t.inckeyno = abs(k)) h) toplam
    where k_movement_range(p.stokhareketler) && int4range(p_ilk, p_son, '[]')
$$;

-- The same for a single movement: for each premium line that lists it.
create or replace function ksf_getoncekiprimyansimalari(p_hareket int, p_brut int, p_dovizli int)
returns table (sthartoplam numeric, ptutar numeric)
language sql stable set search_path from current as $$
    select case p_brut when 1 then p.bruttoplam else p.nettoplam end, p.ptutar
    from k_earlier_premiums(p_hareket, p_hareket, p_dovizli) p
    where p_hareket in (select abs(k::int) from unnest(string_to_array(p.hareketler, ',')) k)
$$;
