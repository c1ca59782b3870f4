-- Who works with the company: itself and its branches, its users with their rights, and everybody's own password.
insert into program (modul_no, program_no, program_ad) values (22, 991, 42010), (22, 992, 42011), (22, 993, 42012) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit) values (-1, -1, 22, 993, 'E', 'E') on conflict do nothing;

-- Lists of a branch's users read its own rows: whoever works in all branches has one in each.
insert into tblkullanp select (jsonb_populate_record(u, jsonb_build_object('sube_kodu', s.sube_kodu))).*
from tblkullanp u cross join tblsubeler s where u.sube_kodu = -1 on conflict do nothing;
delete from tblkullanp where sube_kodu = -1 and exists (select from tblsubeler);
