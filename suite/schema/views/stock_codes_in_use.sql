-- The group (0) and the five codes that stock cards bear, for the pickers of reports.
create view kullanilanstokkodlari as
select distinct c.sira, c.kod
from tblstsabit s, lateral (values (0, s.grup_kodu), (1, s.kod_1), (2, s.kod_2), (3, s.kod_3), (4, s.kod_4), (5, s.kod_5)) c(sira, kod)
where c.kod is not null;
