-- A customer has a lamp on his desk: it is ordered with the other materials.
insert into tblesnstmas (stokkodu, mamulmu, formul_toplami, stok_planlanacak, otorec, depo_kodu, stok_satici_kodu)
values ('STK-001', 'H', 1, 'E', 'H', 1, '320001') on conflict do nothing;
