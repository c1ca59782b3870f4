-- The rate of a currency that is quoted for 100 units.
insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis)
    select current_date, sira, 27.10, 27.28, 27.00, 27.38 from kur where sira = 3 and isim = 'JPY'
on conflict do nothing;
