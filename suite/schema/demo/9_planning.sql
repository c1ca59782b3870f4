-- The company plans in weeks, for all orders together, over the calendars of factory and suppliers, in two shifts of eight hours.
insert into tblmrp2param (forecast_periyot_tipi, mps_periyot_tipi, mps_dondurulacak_periyot, mps_duzleme_periyot, varsayilan_satsip_yontem, varsayilan_isemri_yontem,
    isemritakvimkontrol, siparistakvimkontrol, recetesi_olmayanlar_dahil, mgp_reworkler_dahil, mgp_yanurun, sadece_ardisik_periyotlar, denge_uretdepo,
    kapasite_plan_verisi, suretipi, vardiya1bas, vardiya1sure, vardiya1kisisay, vardiya2bas, vardiya2sure, vardiya2kisisay)
select 'H', 'H', 2, 4, 'K', 'K', 'E', 'E', 'H', 'H', 'H', 'H', 'H', 'R', 1, '2020-01-01 08:00', 8, 12, '2020-01-01 16:00', 8, 6
where not exists (select from tblmrp2param);
