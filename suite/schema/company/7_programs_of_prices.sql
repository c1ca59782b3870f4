insert into program (modul_no, program_no, program_ad) values (4, 993, 30711) on conflict do nothing;
