-- Where the user reads how backups are made.
insert into program (modul_no, program_no, program_ad) values (1, 964, 33757) on conflict do nothing;
