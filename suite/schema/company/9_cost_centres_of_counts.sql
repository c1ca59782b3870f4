-- A count of the warehouse can be entered on the first day: its slips name a cost centre. A company that has some of its own keeps them.
create temp table counted on commit drop as select * from (values
    ('SAYIM-EKSIK', '197-01-001', 'Sayım noksanları'), ('SAYIM-FAZLA', '397-01-001', 'Sayım fazlaları')) as difference (code, account, name)
where current_schema not in ('demo', 'ortak') and not exists (select from tblmasraf)
    and exists (select from tblmuplan where hesap_kodu = '153-01-001' and agm = 'M');
insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz)
select detail.code, counted.name, detail.kind, main.hs_grkod, main.calis_tip, 'H', 'H'
from counted join tblmuplan main on main.hesap_kodu = left(counted.account, 3) and main.agm = 'A',
    lateral (values (left(counted.account, 6), 'G'), (counted.account, 'M')) as detail (code, kind)
on conflict do nothing;
insert into tblmasraf (mkod, aciklama, muhkod) select code, name, account from counted;
drop table counted;
