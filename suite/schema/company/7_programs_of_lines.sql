insert into program (modul_no, program_no, program_ad) values (4, 994, 30806) on conflict do nothing;
