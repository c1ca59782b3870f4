-- A purchase may be a commission invoice of the produce market; its expenses are the third extra amount.
update tblafatuprm set halfaturasi = 'E', fat_altm3_varmi = 'E', fat_altm3_tanim = 'Hal Masrafları';
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz)
select '649-05-001', 'Hal komisyonu ve masrafları', 'M', 'H', 'H' where not exists (select 1 from tblmuplan where hesap_kodu = '649-05-001');
update tblparam set alism_hes_kod_3 = '649-05-001', alismiad_hes_kod_3 = '649-05-001';
