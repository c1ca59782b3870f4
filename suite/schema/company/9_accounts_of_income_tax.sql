-- Income tax that is withheld of a fee stands among the extra costs of its invoice, but is none: what the company withholds it owes to the state, and what its
-- customers withhold it has paid in advance. Who posts it already keeps the account that he has chosen for that cost.
insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz)
select detail.code, 'Peşin ödenen gelir vergisi stopajı', detail.kind, main.hs_grkod, main.calis_tip, 'H', 'H'
from tblmuplan main, (values ('193-01', 'G'), ('193-01-001', 'M')) as detail (code, kind)
where main.hesap_kodu = '193' and main.agm = 'A' and exists (select from tblmuplan where hesap_kodu = '360-02-001' and agm = 'M')
on conflict do nothing;

insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), 'FATURA', key, account
from (values ('ALISSTOPAJHESABI', '360-02-001'), ('SATISSTOPAJHESABI', '193-01-001')) as chosen (key, account)
where current_schema not in ('demo', 'ortak') and exists (select from tblmuplan where hesap_kodu = account and agm = 'M')
    and not exists (select from tblsfatuprm where stopajuygulamasi <> 0) and not exists (select from tblafatuprm where stopajuygulamasi <> 0)
on conflict do nothing;
