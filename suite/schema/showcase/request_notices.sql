-- The newcomer hears of failure requests (reported 4, decided on 5, deleted 6) and of maintenance orders (opened 1, closed 2, deleted 3).
insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid)
select 0, kind, '1' from unnest(array['1', '2', '3', '4', '5', '6']) kind on conflict do nothing;
