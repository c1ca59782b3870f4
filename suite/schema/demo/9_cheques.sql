-- Cheques and notes: their numbers, how slips are posted, and the accounts of the portfolio.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select kod, ad, 'M', 'H', 'H' from (values
    ('101-01-001', 'Portföydeki çekler'), ('121-01-001', 'Portföydeki senetler'), ('103-01-001', 'Verilen çekler'), ('321-01-001', 'Borç senetleri'))
    as hesap(kod, ad) where not exists (select 1 from tblmuplan where hesap_kodu = kod);
update tblparam set mcek_ent = 'E', mcek_hes_kod = '101-01-001', msen_ent = 'E', msen_hes_kod = '121-01-001',
    bcek_ent = 'E', bcek_hes_kod = '103-01-001', bsen_ent = 'E', bsen_hes_kod = '321-01-001' where coalesce(mcek_hes_kod, '') = '';
insert into tblmcekno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'A', 'A00000000000001', 'A00000000000001', 'A00000000000001') on conflict do nothing;
insert into tblmsenno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'S', 'S00000000000001', 'S00000000000001', 'S00000000000001') on conflict do nothing;
insert into tblbcekno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'B', 'B00000000000001', 'B00000000000001', 'B00000000000001') on conflict do nothing;
insert into tblbsenno (sube_kodu, seri, sira_no, alb_no, verb_no) values (0, 'D', 'D00000000000001', 'D00000000000001', 'D00000000000001') on conflict do nothing;
insert into tblmcekpar (sube_kodu, sadece_tl, sc_caridetay, kars_cek, kayit_tar, bord_sat, sc_albor_gcik, yedek2, yedek4) values (0, 'H', 'E', 'E', 'E', 'E', 'E', 'E', 'E') on conflict do nothing;
insert into tblmsenpar (sube_kodu, sadece_tl, sc_caridetay, matbu_cek, kayit_tar, bord_sat, sc_albor_gcik, yedek4) values (0, 'H', 'E', 'H', 'E', 'E', 'E', 'E') on conflict do nothing;
insert into tblbcekpar (sube_kodu, banka_kod) values (0, 'E') on conflict do nothing;
insert into tblbsenpar (sube_kodu) values (0) on conflict do nothing;
insert into tblcsislemtip (islemturu, islemacik) values (1, 1231), (2, 548), (3, 1233), (4, 1234), (5, 1235) on conflict do nothing;
