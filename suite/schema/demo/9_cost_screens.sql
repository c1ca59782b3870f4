-- Programs that distribute costs.
insert into program (modul_no, program_no, program_ad) values (1, 78, 40300), (1, 79, 40301) on conflict do nothing;
