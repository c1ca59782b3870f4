-- Which extra cost is withheld VAT, and which is withheld income tax: 0 for none. Orders for several branches (-1) follow the session's.
create or replace function k_withheld_costs(kind bpchar, branch int, out vat int, out income int) language sql stable as $$
    select case p.fat_altm2_tanim when 'TEVKİFAT' then 2 else 0 end, coalesce(p.stopajuygulamasi, 0)
    from (select sube_kodu, fat_altm2_tanim, stopajuygulamasi from tblsfatuprm where kind = any('{1,3,6,G,H}')
          union all select sube_kodu, fat_altm2_tanim, stopajuygulamasi from tblafatuprm where kind = any('{2,4,7,C,D}')) p
    where sube_kodu = case branch when -1 then k_sube() else branch end
$$;

-- A document's total before VAT and rounding. What is withheld of it is below 0 among its extra costs, and was sold or bought all the same.
create or replace function k_net_total(kind bpchar, branch int, total numeric, vat numeric, rounding numeric, costs numeric[]) returns numeric language sql stable as $$
    select coalesce(total, 0) - coalesce(vat, 0) - coalesce(rounding, 0) - case when 0 > any(costs)
        then coalesce((select sum(least(costs[i], 0)) from k_withheld_costs(kind, branch) w cross join generate_series(1, 3) i where i in (w.vat, w.income)), 0)
        else 0 end
$$;
