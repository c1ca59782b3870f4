-- Which extra cost is withheld VAT, and which is withheld income tax: 0 for none. A return (type 4 or 5) withholds the income tax as its invoice did, which
-- is one of the other side. Orders for several branches (-1) follow the session's.
drop function if exists k_withheld_costs(bpchar, int);
create or replace function k_withheld_costs(kind bpchar, type int, branch int, out vat int, out income int) language sql stable as $$
    select case case when sells then s.fat_altm2_tanim else p.fat_altm2_tanim end when 'TEVKİFAT' then 2 else 0 end,
        coalesce(nullif(case when sells then s.stopajuygulamasi else p.stopajuygulamasi end, 0),
            case when type in (4, 5) then case when sells then p.stopajuygulamasi else s.stopajuygulamasi end end, 0)
    from (select kind = any('{1,3,6,G,H}') as sells) side, tblsfatuprm s full join tblafatuprm p using (sube_kodu)
    where sube_kodu = case branch when -1 then k_sube() else branch end and kind = any('{1,2,3,4,6,7,C,D,G,H}')
$$;

-- A document's total before VAT and rounding. What is withheld of it is below 0 among its extra costs, and was sold or bought all the same.
drop function if exists k_net_total(bpchar, int, numeric, numeric, numeric, numeric[]);
create or replace function k_net_total(kind bpchar, type int, branch int, total numeric, vat numeric, rounding numeric, costs numeric[]) returns numeric language sql stable as $$
    select coalesce(total, 0) - coalesce(vat, 0) - coalesce(rounding, 0) - case when 0 > any(costs)
        then coalesce((select sum(least(costs[i], 0)) from k_withheld_costs(kind, type, branch) w cross join generate_series(1, 3) i where i in (w.vat, w.income)), 0)
        else 0 end
$$;
