-- Documents and vouchers name a warehouse and a bank account by the code alone, so no two branches may have the same. The cards
-- see to it; data that came from elsewhere are told about each time that the database is brought up to date.
do $$
declare repeated record;
begin
    for repeated in
        select 'warehouse' as what, depo_kodu::text as code, string_agg(sube_kodu::text, ', ' order by sube_kodu) as branches
        from tblstokdp where depo_kodu <> 0 group by depo_kodu having count(*) > 1
        union all
        select 'bank account', korheskodu, string_agg(sube_kodu::text, ', ' order by sube_kodu)
        from tblbnkhessabit group by korheskodu having count(*) > 1
        order by 1, 2
    loop
        raise warning 'The branches % have the same % code %. Give each its own: documents name it without a branch.',
            repeated.branches, repeated.what, repeated.code;
    end loop;
end $$;
