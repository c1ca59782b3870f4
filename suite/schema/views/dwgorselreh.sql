-- Visuals that can be put on a form: widgets (0) and report drafts (1), whose code is their number.
create view dwgorselreh as
select inckeyno as gorselid, kod, gorseladi, 0::smallint as datatipi from dwgorsel
union all
select t.inckeyno, t.rapfordata_sirano::varchar(20), d.aciklama, 1::smallint
from tblraportaslak t join rapfordata d on d.sirano = t.rapfordata_sirano and d.sirket = upper(current_schema) collate "tr-x-icu";
