-- Requests and offers are entered in programs of their own module.
insert into modul (modul_no, modul_ad) values (40, 9219) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (40, 1, 9220), (40, 2, 9221), (40, 3, 9222), (40, 4, 9223)
on conflict do nothing;
