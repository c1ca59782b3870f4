insert into program (modul_no, program_no, program_ad) values (1, 971, 33460), (1, 972, 33550), (1, 973, 33650)
on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 1, 971, 'E');
