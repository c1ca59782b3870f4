-- The program of the recycling contribution.
insert into program (modul_no, program_no, program_ad) values (4, 364, 23035) on conflict do nothing;
