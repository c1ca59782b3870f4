-- Whoever was signed off elsewhere is told so by the next program that he opens, unless this right is taken from him.
insert into program (modul_no, program_no, program_ad) values (5, 12, 42034) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (-1, -1, 5, 12, 'E') on conflict do nothing;
