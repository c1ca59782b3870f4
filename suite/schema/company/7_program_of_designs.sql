-- What users write designs with.
insert into program (modul_no, program_no, program_ad) values (1, 963, 26070) on conflict do nothing;
