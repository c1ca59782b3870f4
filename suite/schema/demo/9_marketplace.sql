insert into program (modul_no, program_no, program_ad) values (1, 174, 37599) on conflict do nothing;
