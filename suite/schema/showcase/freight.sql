-- Documents may charge freight, which a transport can take as its cost.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select '602-01-001', 'Nakliye gelirleri', 'M', 'H', 'H'
    where not exists (select 1 from tblmuplan where hesap_kodu = '602-01-001');
update tblparam set satism_hes_kod_1 = '602-01-001' where coalesce(satism_hes_kod_1, '') = '';
update tblparam set alism_hes_kod_1 = '760-03-001' where coalesce(alism_hes_kod_1, '') = '';
update tblsfatuprm set fat_altm1_varmi = 'E', fat_altm1_tanim = 'Nakliye', nakliye_kdv_orani = 20 where coalesce(fat_altm1_varmi, 'H') <> 'E';
update tblafatuprm set fat_altm1_varmi = 'E', fat_altm1_tanim = 'Nakliye', nakliye_kdv_orani = 20 where coalesce(fat_altm1_varmi, 'H') <> 'E';
