-- The default series of requests and offers.
insert into program (modul_no, program_no, program_ad) values (40, 73, 28054) on conflict do nothing;
