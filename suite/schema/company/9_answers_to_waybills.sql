-- An accepted waybill has the answer 0, as an invoice has.
update tblefatyanit y set durum = 0 where durum = 2 and exists (select from tblefatura e where e.uuid = y.refzarfid and e.yedek4 = 3);
