insert into modul (modul_no, modul_ad) values (7, 35161) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (7, 3, 35150), (9, 3, 35149) on conflict do nothing;
