-- The last receipts of a stock are found by the day on which their goods came.
create index if not exists tblsthar_goods_day on tblsthar (stok_kodu, k_goods_day(sthar_tarih, sthar_ftirsip, irsaliye_no, irsaliye_tarih)) where sthar_gckod = 'G';
