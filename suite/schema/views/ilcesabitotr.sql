-- Districts with their cities.
create view ilcesabitotr as
select i.ilceadi, i.ilcekodu, i.sehirkodu, s.sehiradi, s.ulkekodu from korvan.ilcesabit i left join korvan.sehirsabit s using (sehirkodu);
