-- The manager hears of new, changed and cancelled sales invoices and customer orders.
insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid, mobil_sso_userid)
select 0, deed, '1', '1' from unnest(array['34', '35', '36', '43', '44', '45']) deed on conflict do nothing;

-- Once SMS is switched on, the customer's buyer is told of invoices and waybills. No network gives out these numbers.
update tblcariemail set ceptel = '0500 000 00 01', smsislemtipi = 'ST' where cari_kod = '120001' and yetkilikisi = 'Ayşe Yılmaz';
update tblkullanp set ceptel = '0500 000 01 0' || kullanici_no where kullanici_no in (1, 2) and ceptel is null;
