-- Districts with their cities.
create view ilcesabitotr as
select i.ilceadi, i.ilcekodu, i.sehirkodu, s.sehiradi, s.ulkekodu, u.ulkeadi
from korvan.ilcesabit i left join korvan.sehirsabit s using (sehirkodu) left join korvan.ulkesabit u using (ulkekodu);
