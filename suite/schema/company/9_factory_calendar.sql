-- The factory rests on Sundays and on the public holidays whose day is fixed, for the next twenty years. A company that has entered a calendar keeps it,
-- and one that has made work orders without any works every day.
insert into tblgenel_takvim (tarih, vardiyasayi, aciklama)
select day, 0, coalesce(name, 'Pazar')
from generate_series(date_trunc('year', localtimestamp), date_trunc('year', localtimestamp) + interval '20 years - 1 day', interval '1 day') day
    left join (values ('01-01', 'Yılbaşı'), ('04-23', 'Ulusal Egemenlik ve Çocuk Bayramı'), ('05-01', 'Emek ve Dayanışma Günü'),
        ('05-19', 'Atatürk''ü Anma, Gençlik ve Spor Bayramı'), ('07-15', 'Demokrasi ve Millî Birlik Günü'), ('08-30', 'Zafer Bayramı'),
        ('10-29', 'Cumhuriyet Bayramı')) as holiday (month_and_day, name) on month_and_day = to_char(day, 'MM-DD')
where (extract(isodow from day) = 7 or name is not null) and current_schema not in ('demo', 'ortak')
    and not exists (select from tblgenel_takvim) and not exists (select from tblisemri);
