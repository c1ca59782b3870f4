-- The parts of a list, in their order.
create or replace function fn_split(p_liste text, p_ayrac text) returns table (value text)
language sql immutable as $$ select parca from unnest(string_to_array(p_liste, p_ayrac)) with ordinality as parcalar (parca, sira) order by sira $$;

-- From the lowest to the highest movement of a list such as "1201,-1305". By it the lists that can name a movement are found.
create or replace function k_movement_range(p_liste text) returns int4range
language sql immutable as $$ select int4range(min(abs(k::int)), max(abs(k::int)), '[]') from unnest(string_to_array(p_liste, ',')) k $$;
create index if not exists tblhizmetmaliyettra_hareketler on tblhizmetmaliyettra using gist (k_movement_range(stokhareketler));

-- What earlier premiums gave for a stock movement: for each premium line that lists it, the premium and the turnover of all
-- the movements that earned it, less returns (those with a minus). Gross (p_brut 1) or net, in the price's currency or in lira.
-- Premiums whose document was cancelled gave nothing.
-- A premium run asks for all of its movements at once (module/costing/engine/premium).
create or replace function ksf_getoncekiprimyansimalari(p_hareket int, p_brut int, p_dovizli int)
returns table (sthartoplam numeric, ptutar numeric)
language sql stable set search_path from current as $$
    select sum(case when k.value like '-%' then -1 else 1 end * t.sthar_gcmik
               * case when p_dovizli = 0 and p_brut = 1 then t.sthar_bf
                      when p_dovizli = 0 then n.price
                      when p_brut = 1 then t.sthar_dovfiat
                      else n.price * t.sthar_dovfiat / nullif(t.sthar_bf, 0) end),
           p.tutar
    from tblhizmetmaliyettra p
    cross join lateral fn_split(p.stokhareketler, ',') k
    join tblsthar t on t.inckeyno = abs(k.value::int)
    left join tblkalemdetay d on d.refinckeyno = t.inckeyno and d.tablotipi = 1
    cross join lateral (select k_net_price(t.sthar_nf, t.sthar_bf, t.sthar_dovtip, t.sthar_dovfiat, d.sthar_dovnf, t.sthar_gcmik, t.sthar_malfisk,
        t.sthar_satisk, t.sthar_satisk2, t.stra_satisk3, t.stra_satisk4, t.stra_satisk5, t.stra_satisk6) as price) n
    where k_movement_range(p.stokhareketler) @> p_hareket
      and exists (select from tblhizmetprimmaliyet m where m.inckeyno = p.masinckeyno and m.belgevar)
      and p_hareket::text = any (string_to_array(replace(p.stokhareketler, '-', ''), ','))
    group by p.inckeyno, p.tutar
$$;
