-- Production can be entered on the first day: its slips name a cost centre, which holds what is being made. A company that has some of its own keeps them.
create temp table made on commit drop as select '151-01-001' account, 'Yarı mamuller, üretim' as name
where current_schema not in ('demo', 'ortak') and not exists (select from tblmasraf where mkod not in ('SAYIM-EKSIK', 'SAYIM-FAZLA'))
    and exists (select from tblmuplan where hesap_kodu = '153-01-001' and agm = 'M');
insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz)
select detail.code, made.name, detail.kind, main.hs_grkod, main.calis_tip, 'H', 'H'
from made join tblmuplan main on main.hesap_kodu = left(made.account, 3) and main.agm = 'A',
    lateral (values (left(made.account, 6), 'G'), (made.account, 'M')) as detail (code, kind)
on conflict do nothing;
insert into tblmasraf (mkod, aciklama, muhkod) select 'URETIM', 'Üretim', account from made;
drop table made;
