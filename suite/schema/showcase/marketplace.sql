-- Two cargo firms carry for the marketplace, whose calls are logged. Its address and accounts are a company's own.
insert into tblpazaryerikargofirma (sube_kodu, kargofirma, kargosube, korsubeler, varsayilan, aktif)
values (0, 'Hızlı Kargo', 'hizli', '0,5,6', 'E', 'E'), (0, 'Anadolu Kargo', 'anadolu', '0', 'H', 'E');
insert into tblpazaryeriparam (sube_kodu, logatilsin) values (0, 'INFO;ERROR;REQUEST;RESPONSE')
on conflict (sube_kodu) do update set logatilsin = excluded.logatilsin;
-- Parcels need whole addresses.
update tblcasabit c set ulke_kodu = coalesce(ulke_kodu, 'TR'), postakodu = coalesce(postakodu, place.postcode), cari_tel = coalesce(cari_tel, place.phone),
    email = coalesce(email, place.mail)
from (values ('120001', '34394', '0212 555 01 01', 'depo@demomusteri.example'), ('120002', '06680', '0312 555 02 02', 'depo@denemeticaret.example'))
    as place (code, postcode, phone, mail)
where c.cari_kod = place.code;
