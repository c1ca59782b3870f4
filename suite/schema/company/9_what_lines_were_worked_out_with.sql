-- Lines of earlier versions begin to keep what they were worked out with. Stocks and deliveries stay as they are, and the record log has nothing to tell.
alter table tblsthar disable trigger user;
alter table tblsipatra disable trigger user;
alter table tbltekliftra disable trigger user;
alter table tblproformatra disable trigger user;
alter table tblkalemdetay disable trigger user;

-- Invoices say what tax fell on a piece (REDMIK): so much it stays, whatever the card asks for today.
update tblsthar l set otvturu = t.b_yedek1, otvdilimkodu = t.otvkod,
    otvdegeri = case when t.otvkod is null and t.f_yedek1 >= 0.01 and taxed and weight in (0, 1) then l.redmik else t.f_yedek1 end,
    otvdilimleri = case when t.otvkod is null then null when taxed and net > 0 then '0 1000000000000 ' || trim_scale(round((l.redmik / net * 100)::numeric, 6))
        else (select string_agg(trim_scale(altlimit::numeric) || ' ' || trim_scale(ustlimit::numeric) || ' ' || trim_scale(oran::numeric), ' ' order by altlimit) from tblstokotvkodtra b where b.otvkod = t.otvkod) end
from (select o.inckeyno, e.b_yedek1, e.f_yedek1, e.otvkod, coalesce(s.birim_agirlik, 0) as weight, o.redmik > 0 and o.sthar_ftirsip in ('1', '2', '3', '4') as taxed,
          o.sthar_nf - case when e.b_yedek1 = 2 then o.redmik else 0 end as net
      from tblsthar o join tblstsabitek e on e.stok_kodu = o.stok_kodu join tblstsabit s on s.stok_kodu = o.stok_kodu where e.b_yedek1 in (1, 2)) t
where t.inckeyno = l.inckeyno;

-- Goods in a parcel bear the share that its card says; what it holds no longer has what it was sold for.
create or replace procedure pg_temp.k_shares_of_parcels(lines text) language plpgsql as $$
begin
    execute format('update %1$I l set kolipayi = coalesce((select case when k.bilesenozelfiyat = ''E'' then coalesce(k.oran, 0) else -1 end from tblstokkoli k
                        where k.kolistok_kodu = p.stok_kodu and k.bilesenstok_kodu = l.stok_kodu limit 1),
                        l.sthar_bf * l.sthar_gcmik / nullif(p.sthar_bf * p.sthar_gcmik2, 0) * 100, -1)
                    from %1$I p where p.inckeyno = l.l_yedek9 and l.l_yedek9 > 0', lines);
end $$;
call pg_temp.k_shares_of_parcels('tblsthar');
call pg_temp.k_shares_of_parcels('tblsipatra');
call pg_temp.k_shares_of_parcels('tbltekliftra');
call pg_temp.k_shares_of_parcels('tblproformatra');

-- What came back in a parcel counts against the invoice that the parcel names.
update tblkalemdetay d set iadefaturano = w.iadefaturano, iadefaturatarihi = w.iadefaturatarihi
from tblsthar l join tblkalemdetay w on w.refinckeyno = l.l_yedek9 and w.tablotipi = 1
where l.l_yedek9 > 0 and d.refinckeyno = l.inckeyno and d.tablotipi = 1 and w.iadefaturano <> '' and coalesce(d.iadefaturano, '') = '';

alter table tblsthar enable trigger user;
alter table tblsipatra enable trigger user;
alter table tbltekliftra enable trigger user;
alter table tblproformatra enable trigger user;
alter table tblkalemdetay enable trigger user;
