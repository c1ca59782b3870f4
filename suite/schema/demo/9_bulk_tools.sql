-- Corrections and the end of a period: for administrators only.
insert into program (modul_no, program_no, program_ad) values (1, 19, 36001), (1, 20, 36002), (1, 14, 36003), (1, 16, 36004), (1, 133, 36005) on conflict do nothing;
