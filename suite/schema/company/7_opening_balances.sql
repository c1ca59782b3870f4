-- Opening balances, and an account that balances them: the capital, where the chart has none that takes postings.
insert into program (modul_no, program_no, program_ad) values (11, 990, 34840) on conflict do nothing;
insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz)
select main.hesap_kodu || detail.rest, 'Sermaye', detail.kind, main.hs_grkod, main.calis_tip, 'H', 'H'
from tblmuplan main, (values ('-01', 'G'), ('-01-001', 'M')) as detail (rest, kind)
where main.hesap_kodu = '500' and not exists (select from tblmuplan where hesap_kodu like '500%' and agm = 'M')
    and exists (select from tblmuplan where hesap_kodu = '153-01-001')
on conflict do nothing;
