-- Capacity is planned by the shift plans that a company enters, unless it keeps a calendar of its stations; and an approved failure gets an order at once.
update tblmrp2param set kapasite_plan_verisi = 'C'
where coalesce(kapasite_plan_verisi, 'R') = 'R' and current_schema not in ('demo', 'ortak') and not exists (select from tblistasyon_genel_takvim);
insert into tblbkmdurum (drmkodu, aciklama, isdefault, aktif)
select 'ACIK', 'Açık', 'E', 'E' where current_schema not in ('demo', 'ortak') and not exists (select from tblbkmdurum);
