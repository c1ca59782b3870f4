-- A customer whose account is kept in lira has no currency, or nothing could be sold to him in lira.
update tblcasabit set doviz_tipi = 0 where dovizlimi is distinct from 'E' and doviz_tipi <> 0;
