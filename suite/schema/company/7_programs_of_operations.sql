insert into program (modul_no, program_no, program_ad) values (16, 51, 30718) on conflict do nothing;
