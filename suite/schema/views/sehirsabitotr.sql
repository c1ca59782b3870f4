-- Countries with their cities; a country without any has one row.
create view sehirsabitotr as
select u.ulkekodu, u.ulkeadi, s.sehirkodu, s.sehiradi from korvan.ulkesabit u left join korvan.sehirsabit s using (ulkekodu);
