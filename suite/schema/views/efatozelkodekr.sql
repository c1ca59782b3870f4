-- Codes of the tax authority with the name of their kind, for pickers.
create view efatozelkodekr as
    select kod, aciklama, tip,
        case tip when 1 then 'Özel Matrah' when 2 then 'İstisna' when 3 then 'Kısmi İstisna' when 4 then 'Tevkifat' when 5 then 'ÖTV İstisna' end tipack
    from tblefatozelkod;
