-- Users and groups for pickers, with the name of the group.
create view rehkullanp as
select u.kullanici_no, u.kullanici_isim, u.isim_soyad, u.grupkodu as grup_kodu, g.isim_soyad as grup_isim, u.email, u.ceptel, u.ssouserid, u.sube_kodu
from tblkullanp u
left join tblkullanp g on g.kullanici_no::text = u.grupkodu and g.sube_kodu = u.sube_kodu;
create view rehkullanpall as select * from rehkullanp;
