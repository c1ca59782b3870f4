insert into program (modul_no, program_no, program_ad) values (1, 993, 40110) on conflict do nothing;
