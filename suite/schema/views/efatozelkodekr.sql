-- Exemption codes with the name of their kind, for pickers.
create view efatozelkodekr as
    select kod, aciklama, tip, case tip when 1 then 'İstisna' when 2 then 'İhraç Kayıtlı' when 3 then 'Özel Matrah' when 4 then 'Tevkifat' end tipack from tblefatozelkod;
