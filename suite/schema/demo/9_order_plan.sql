-- The production plan report of orders, a program of the production module.
insert into modul (modul_no, modul_ad) values (16, 39605) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (16, 97, 39603) on conflict do nothing;
