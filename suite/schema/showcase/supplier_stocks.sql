-- "Satıcı Stokları" in the grid view of the lines lists them.
update tblstsabit set satici_kodu = '320001' where stok_kodu like 'STK-%';
