-- Programs of the planning module.
insert into modul (modul_no, modul_ad) values (30, 39502) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (30, 28, 39503) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (30, 990, 39701) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (30, 993, 39850) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (30, 992, 39800) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (30, 991, 39750) on conflict do nothing;
