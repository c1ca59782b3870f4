-- Documents can be posted that have freight, withheld VAT, special consumption tax, a recycling contribution or expenses that may not be deducted.
-- What a company has chosen stays; one with a chart of its own chooses on 22/994.
insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz)
select detail.code, account.name, detail.kind, main.hs_grkod, main.calis_tip, 'H', 'H'
from (values ('360-03-001', 'Sorumlu sıfatıyla ödenecek KDV'), ('360-05-001', 'Ödenecek GEKAP, ürün'), ('360-05-002', 'Ödenecek GEKAP, ambalaj'),
        ('689-02-001', 'Kanunen kabul edilmeyen giderler'), ('689-02-002', 'Kabul edilmeyen KDV'), ('760-05-001', 'GEKAP giderleri'),
        ('770-04-001', 'Taşıt giderleri')) as account (code, name)
    join tblmuplan main on main.hesap_kodu = left(account.code, 3) and main.agm = 'A',
    lateral (values (left(account.code, 6), 'G'), (account.code, 'M')) as detail (code, kind)
where exists (select from tblmuplan where hesap_kodu = '153-01-001' and agm = 'M')
on conflict do nothing;

-- A return keeps the side of its kind: what a sales invoice gives back was bought.
create or replace function pg_temp.usual(chosen text, code text) returns text language sql as
$$ select coalesce(nullif(chosen, ''), (select hesap_kodu from tblmuplan where hesap_kodu = code and agm = 'M')) $$;
update tblparam set
    satism_hes_kod_1 = pg_temp.usual(satism_hes_kod_1, '602-01-001'), alismiad_hes_kod_1 = pg_temp.usual(alismiad_hes_kod_1, '602-01-001'),
    alism_hes_kod_1 = pg_temp.usual(alism_hes_kod_1, '760-03-001'), satismiad_hes_kod_1 = pg_temp.usual(satismiad_hes_kod_1, '760-03-001'),
    satotvkod = pg_temp.usual(satotvkod, '360-01-001'), aliadeotvkod = pg_temp.usual(aliadeotvkod, '360-01-001'),
    alotvkod = pg_temp.usual(alotvkod, '153-01-001'), satiadeotvkod = pg_temp.usual(satiadeotvkod, '153-01-001'),
    kkeggider = pg_temp.usual(kkeggider, '770-04-001'), kkegkdv = pg_temp.usual(kkegkdv, '689-02-001'), kkegdetaykdv = pg_temp.usual(kkegdetaykdv, '689-02-002'),
    gekapsatishes = pg_temp.usual(gekapsatishes, '360-05-001'), gekapalisiadehes = pg_temp.usual(gekapalisiadehes, '360-05-001'),
    gekapsatisambalajhes = pg_temp.usual(gekapsatisambalajhes, '360-05-002'), gekapalisiadeambalajhes = pg_temp.usual(gekapalisiadeambalajhes, '360-05-002'),
    gekapalishes = pg_temp.usual(gekapalishes, '760-05-001'), gekapsatisiadehes = pg_temp.usual(gekapsatisiadehes, '760-05-001'),
    gekapalisambalajhes = pg_temp.usual(gekapalisambalajhes, '760-05-001'), gekapsatisiadeambalajhes = pg_temp.usual(gekapsatisiadeambalajhes, '760-05-001');
-- The second cost may be something else than the VAT that a buyer withholds.
update tblparam p set satism_hes_kod_2 = pg_temp.usual(satism_hes_kod_2, '136-01-001'), alismiad_hes_kod_2 = pg_temp.usual(alismiad_hes_kod_2, '136-01-001'),
    alism_hes_kod_2 = pg_temp.usual(alism_hes_kod_2, '360-03-001'), satismiad_hes_kod_2 = pg_temp.usual(satismiad_hes_kod_2, '360-03-001')
where not exists (select from tblsfatuprm s
    where s.sube_kodu = p.sube_kodu and s.fat_altm2_varmi = 'E' and coalesce(s.fat_altm2_tanim, '') <> 'TEVKİFAT')
    and not exists (select from tblafatuprm a where a.sube_kodu = p.sube_kodu and a.fat_altm2_varmi = 'E' and coalesce(a.fat_altm2_tanim, '') <> 'TEVKİFAT');

-- The limits of passenger cars (2025); the authority renews them each year.
update tblafatuprm set kkegkirasinir = 37000 where kkegkirasinir = 5500;
update tblafatuprm set kkegkdvotvsinir = 990000 where kkegkdvotvsinir = 140000;
