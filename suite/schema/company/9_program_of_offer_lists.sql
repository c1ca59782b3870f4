-- the lists of requests, offers and orders
insert into program (modul_no, program_no, program_ad) values (40, 27, 36202) on conflict do nothing;
