-- The factory works in two shifts, on Saturdays in one, and never on Sundays: from last year to the end of the year after next.
insert into tblgenel_takvim (tarih, vardiyasayi)
select day, case extract(isodow from day) when 7 then 0 when 6 then 1 else 2 end
from generate_series(date_trunc('year', localtimestamp) - interval '1 year', date_trunc('year', localtimestamp) + interval '3 years - 1 day', interval '1 day') day
on conflict do nothing;
-- A supplier's works holidays, of which the factory hears in time: what falls on them is delivered before.
insert into takvimmas (kod, aciklama) values (1, 'Satıcı tatilleri') on conflict do nothing;
insert into takvimtra (kod, tarih, aciklama, islemturu)
select 1, day, 'Bakım tatili', 1 from generate_series(current_date + 14, current_date + 20, interval '1 day') day on conflict do nothing;
