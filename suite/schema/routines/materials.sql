-- What goes into products is planned, wherever it is named: in a recipe, in that of a work order, as an alternative, or by a revision. Planning passes
-- over stocks without a row here.
do $do$
declare part record; event text;
begin
    for part in select * from (values
        ('stokurm', 'ham_kodu', 'hamyapkod', $$coalesce(opr_bil, 'B') = 'B' and coalesce(gec_flag, 0) = 0$$),
        ('altrec', 'ham_kodu', 'hamyapkod', $$coalesce(opr_bil, 'B') = 'B' and coalesce(gec_flag, 0) = 0$$),
        ('isemrirec', 'ham_kodu', 'hamyapkod', $$coalesce(opr_bil, 'B') = 'B' and coalesce(gec_flag, 0) = 0$$),
        ('stokurmalt', 'altkodu', 'altyapkod', 'true'),
        ('bildeg', 'yenibil', 'yenibilyapkod', 'true')) as t (tab, code, variant, condition)
    loop
        execute format($body$
            create or replace function k_material_%1$s() returns trigger language plpgsql set search_path from current as $$
            begin
                insert into tblesnstmas as m (stokkodu, yapkod, bilesenmi)
                select distinct %2$s, nullif(%3$s, ''), 'E' from new_rows where %2$s is not null and %4$s order by 1, 2
                on conflict (stokkodu, yapkod) do update set bilesenmi = 'E' where m.bilesenmi is distinct from 'E';
                return null;
            end $$;
            insert into tblesnstmas (stokkodu, yapkod, bilesenmi)  -- of recipes from before
            select distinct %2$s, nullif(%3$s, ''), 'E' from tbl%1$s where %2$s is not null and %4$s on conflict do nothing;
            $body$, part.tab, part.code, part.variant, part.condition);
        foreach event in array array['insert', 'update'] loop
            execute format('create or replace trigger k_material_%2$s after %2$s on tbl%1$s referencing new table as new_rows'
                ' for each statement execute function k_material_%1$s()', part.tab, event);
        end loop;
    end loop;
end $do$;
